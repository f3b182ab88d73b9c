// Signatures, digests and small checks. The digests and the cipher text were made with md5sum, sha1sum and
// openssl.
#include "sdk/client/utils.h"

#include <gtest/gtest.h>

#include "base/error_of.h"
#include "base/files.h"
#include "base/json_tree.h"
#include "base/temporary_folder.h"
#include "sdk/client/accountsdk/web_api.h"
#include "sdk/client/net/reachability.h"
#include "sdk/client/net/signing.h"
#include "support/caught_log.h"

using namespace VandSpace;
using namespace VandSpace::VandUtils;
using namespace QNSDKSpace;

namespace {

TEST(SdkUtils, ASignatureCoversThePlainValuesInTheOrderOfTheirKeys) {
  const Dictionary param{
      {"time", 9}, {"name", "%E5%BC%A0+a%2B"}, {"sign", "old"}, {"card_id", "7"}, {"Z", 1}};
  EXPECT_EQ(GetSign(param, "key").View(),
            "5225731a8e18cb242d00b157a88006ff");  // Z=1&card_id=7&name=张 a+&time=9key
  EXPECT_EQ(GetSignNotOrder({{"b", "1"}, {"a", "2"}}, "").View(), "e85b03b2bf678bc728c273dcaf63baf0");
  EXPECT_FALSE(GetSign(nullptr, "key"));
  EXPECT_EQ(GetRequestURL("h", {{"a", "x y"}, {"b", 2}}) + GetRequestURL(" h", nullptr), "h?a=x y&b=2 h");
  EXPECT_EQ(QNUtils::GetRequestURL("h", {{"a", "x&y="}}), "h?a=x%26y%3D");
}

TEST(SdkUtils, FilesHaveDigestsOrSayWhyNot) {
  const TemporaryFolder folder;
  const CaughtLog log;
  platform::ReplaceFile(folder / "a", "abc");
  EXPECT_EQ(GetMD5HashFromFile(folder / "a", true), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(GetSHA1(folder / "a") + GetSHA1(folder / "b"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_TRUE(ErrorOf([&] { GetMD5HashFromFile(folder / "b", false); })
                  .value()
                  .starts_with("GetMD5HashFromFile() fail,error:"));
}

TEST(SdkUtils, ASavedLoginIsPlainDes) {
  const std::string plain = "13800000000,密码", cipher = "+57/XbbBrd0A3sh++cKrwPabPWztuuws";
  EXPECT_EQ(QNEncrypts::DESEncrypt(plain, "DemoKey0"), cipher);
  EXPECT_EQ(QNEncrypts::DESDecrypt(cipher, "DemoKey0"), plain);
  for (const char* bad : {"!", "YWJj", "+57/XbbBrd0A3sh++cKrwPabPWztuuws"})
    EXPECT_THROW(QNEncrypts::DESDecrypt(bad, "OtherKey"), std::invalid_argument) << bad;
}

TEST(SdkUtils, AmountsAreExact) {
  for (const auto& [cents, text] :
       {std::pair{600, "6"}, {650, "6.5"}, {29, "0.29"}, {10000, "100"}, {0, "0"}, {-5, "-0.05"}}) {
    EXPECT_EQ(DecimalOfCents(cents), text);
    EXPECT_EQ(CentsOfDecimal(text), cents);
  }
  EXPECT_EQ(CentsOfDecimal("1.2500"), 125);
  for (const char* bad : {"0.295", "", ".", "1e2", "1.-5", "99999999999"})
    EXPECT_FALSE(CentsOfDecimal(bad)) << bad;
}

TEST(SdkUtils, WhatPlayersTypeIsChecked) {
  const struct {
    bool (*check)(std::string_view);
    std::vector<const char*> good, bad;
  } cases[] = {
      {checkIdCard,
       {"11010119900101123X", "110101199001011234"},
       {"11010119900101123x", "110101199001011", "", "X"}},
      {QNUtils::checkPhone, {"13800000000"}, {"1380000000", "+3800000000", "13800000000\n"}},
      {QNUtils::checkPwd, {"ab_123", "123456789012"}, {"12345", "1234567890123", "abc 123"}},
  };
  for (const auto& c : cases) {
    for (const char* text : c.good) EXPECT_TRUE(c.check(text)) << text;
    for (const char* text : c.bad) EXPECT_FALSE(c.check(text)) << text;
  }
}

TEST(SdkUtils, PathsAndAddresses) {
  EXPECT_EQ(PathJoin({"", "a", "", "b\\c"}), "a//b\\c");
  EXPECT_EQ(Join("a\\b", {"c\\d"}), "a/b/c/d");
  EXPECT_EQ(std::ranges::count(GetIP(ADDRESSFAM::IPv4).View(), '.'), 3);  // at least the loopback
  const std::string mac = GetMacAddress();
  EXPECT_TRUE(mac.empty() || (mac[2] == ':' && mac != "00:00:00:00:00:00")) << mac;
}

}  // namespace
