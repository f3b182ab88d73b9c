#include "application/utility/app_information.h"

#include "application/fixture.h"
#include "application/global_cache.h"

TEST_F(ApplicationTest, ScriptsAskAboutTheDevice) {
  platform::Device().reachability = platform::Reachability::CarrierNetwork;
  platform::Device().addresses = {"10.0.0.7", "192.168.1.2"};
  Lua(R"(local U = CS.GameUtility
         assert(U.NetAvailable == true and U.IsWifi == false and U.GetInternetReachability() == 1)
         assert(U.GetLocalIP() == "10.0.0.7" and U.GetNetWorkIp() == "192.168.1.2")
         assert(U.GetNowTimeString():match("^%d%d%d%d/%d%d/%d%d %d%d:%d%d:%d%d$"))
         assert(U.stopwatch.ElapsedMilliseconds >= 0)
         U.SetClipboardData("金")
         U.GetClipboardData(print)
         U.SetFrameRate(30)
         CS.GuidTool.GUID_STR())");
  EXPECT_TRUE(Logged("金\n"));
  EXPECT_EQ(platform::Requests().frameRate, 30);
  const std::string guid = GuidTool::GUID_STR();
  EXPECT_EQ(guid.substr(10), "2");
  EXPECT_NEAR(std::stod(guid.substr(0, 10)), double(platform::UnixMilliseconds() / 1000), 2 * 3600);
}

TEST(AppInformation, ComparesVersions) {
  const struct {
    const char *current, *target;
    bool atLeast;
  } cases[] = {{"1.2.0", "1.2", true}, {"1.2", "1.2.0", false}, {"1.10", "1.9.9", true}, {"1.2", "1.2", true},
               {"", "1.0", false},     {"1.0", "", true},       {"", "", false}};
  for (const auto& c : cases)
    EXPECT_EQ(GameUtility::CompareVersion(c.current, c.target), c.atLeast) << c.current << " " << c.target;
  EXPECT_THROW(GameUtility::CompareVersion("1.x", "1.0"), std::invalid_argument);
}

TEST(AppInformation, SignsARequest) {  // expected value from Python's base64 and hashlib
  EXPECT_EQ(GameUtility::GetHarvelMD5String("???"
                                            ">>>金x",
                                            "key"),
            "Pz8_Pj4-6YeReA2c1aac384494b749");
}

TEST_F(ApplicationTest, TheCacheForgetsOnlyWhenTold) {
  GlobalCacheData::Set(eCacheDefine::SDKInit, "address");
  EXPECT_TRUE(Logged("GlobalCacheData 设置 Key = SDKInit，value = address"));
  EXPECT_EQ(GlobalCacheData::Get(eCacheDefine::SDKInit, false).ToString(), "address");
  EXPECT_EQ(GlobalCacheData::Get(eCacheDefine::SDKInit, true).ToString(), "address");
  EXPECT_FALSE(GlobalCacheData::Get(eCacheDefine::SDKInit, false));
}
