/*
 * Signs and verifies a short message with a published Ed25519 key pair, then checks that changed
 * bytes or wrong keys give no message back. A signed text is the message followed by its signature
 * of 64 bytes.
 */
#include "platform/device/signature.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// The second example of RFC 8032.
constexpr std::string_view kPrivate = "4ccd089b28ff96da9db6c346ec114e0f5b8a319f35aba624da8cf6ed4fb8a6fb";
constexpr std::string_view kPublic = "3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c";

TEST(Signature, OnlyUnchangedBytesUnderTheRightKeyAreGenuine) {
  EXPECT_EQ(PublicKeyOf(kPrivate), kPublic);
  const std::string genuine = Sign("r", kPrivate);
  EXPECT_TRUE(genuine.starts_with("r\x92\xa0\x09\xa9\xf0\xd4\xca\xb8"));
  EXPECT_EQ(VerifySigned(genuine, kPublic), "r");

  // substr(2) leaves 63 bytes, fewer than a signature alone; the empty text is the extreme of
  // that.
  for (const std::string& changed :
       {"s" + genuine.substr(1), genuine + " ", genuine.substr(2), std::string()})
    EXPECT_FALSE(VerifySigned(changed, kPublic));
  // The first is a real public key, but of another pair; the others are no keys at all, one with
  // the right length but without hex digits.
  for (const std::string& key : {PublicKeyOf(kPublic), std::string(), std::string(64, 'x')})
    EXPECT_FALSE(VerifySigned(genuine, key)) << key;
}

}  // namespace
}  // namespace platform
