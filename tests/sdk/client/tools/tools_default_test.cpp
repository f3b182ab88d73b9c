// The tools without the native half, and the web view of both back ends.
#include "platform/device/browser.h"
#include "sdk/client/log.h"
#include "sdk/client/timer_manager.h"
#include "sdk/client/tools/tool_sdk.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;

namespace {

class DefaultTools : public SdkClient {
 protected:
  DefaultTools() {
    sdk.java.RemoveNativeHalf();
    VandTimmer::Instance()->StartTimmer();
  }
  static ToolSDK& Tools() { return ToolSDK::GetInstance(); }
};

TEST_F(SdkClient, AWebViewIsToldWhoOpensIt) {
  cache.vand_uid = "u";
  cache.vand_token = " ";
  cache.channel_uid = "c";
  const auto config = WebViewManager::Config::Builder()
                          .SetUrl("h?channel_id=5")
                          .ShowBtnBack(false)
                          .ShowBtnBack(true)
                          .SetSize(3, 2.5)
                          .Build();
  ToolSDK& tools = ToolSDK::GetInstance();
  TakeCalls();
  tools.ShowWebview(config).Create();
  EXPECT_EQ(
      TakeCalls(),
      R"(setWebViewConfig({"url":"h?channel_id=5&vand_uid=u&channel_uid=c","tittle":"","isModal":false,)"
      R"("orientation":2,"isNeedShowBar":true,"displayBtns":["FORWARD","REFRESH","CANCEL"],"absoluteWidth":3.0,)"
      R"("absoluteHeight":2.5,"widthScale":0.0,"heightScale":0.0,"presetSize":"MEDIUM"}))"
      "\ncreateWebView()");
}

TEST_F(DefaultTools, OnlyWebPagesReachTheBrowser) {
  std::string opened;
  otherBrowser = [&](const std::string& url) { opened += url; };
  for (const char* url : {"HTTPS://h/$(a)", "file:///etc/passwd", "--help"})
    Tools().ShowWebview({.Url = url}).Create();
  otherBrowser = {};
  EXPECT_EQ(opened, "HTTPS://h/$(a)");
}

TEST_F(DefaultTools, PermissionsAreGrantedAtOnceAndTheNotchIsPreparedOnce) {
  Tools().RequestPermissions({.other = {{"o"}}, .must = {"m"}});
  EXPECT_EQ(Heard(), R"(801 {"allGranted":true,"grantedList":["o","m"],"deniedList":[]};)");
  sdk.java.failing = {"com.vand.defaultnotch.Notch"};
  EXPECT_THROW(Tools().GetNotchScreen(), JavaError);
  sdk.java.failing = {};
  Tools().GetNotchScreen();
  Tools().OpenNotchScreen();
  EXPECT_EQ(TakeCalls(),
            "getInstance()\nhasNotch()\nsetCenterURl(http://sdk-development.invalid/phone/phone_model/"
            "get_by_code)\n"
            "getNotchScreen()\nopenNotchScreen()");
}

TEST_F(DefaultTools, ARecordingIsUploadedOnceUnlessItIsCancelled) {
  GetFolders().data = "demo/data";
  const auto record = [&] {
    Tools().StartRecord(server.Url("/voice"), VoiceQuality::Low, 2);
    EXPECT_EQ(Heard(), "505 Recording....;");
  };
  record();
  Tools().CancelRecord();
  RunFor(3);
  EXPECT_EQ(Heard(), "502 cancel record audio;");
  Serve("/voice", "success~http://h/a~b!");
  record();
  Tools().StopRecord();
  EXPECT_EQ(AwaitTurn(), R"(500 {"url":"http://h/a~b","time":2};)");
  Serve("/voice", "full");
  record();
  RunFor(3);
  EXPECT_EQ(Await(), "501 full;");
}

TEST_F(DefaultTools, TheFirstSoundThatLoadsIsPlayedEverAfter) {
  Log::EnableLog(true);
  Serve("/voice", "no sound");
  Tools().PlayVideo(server.Url("/voice"));
  Tools().StopPlayingVideo();
  EXPECT_TRUE(RunUntil([&] { return Logged("Load Audio Error: "); }));
  Log::EnableLog(false);
  Serve("/sound", ReadFile("demo/assets/Music/town.ogg").value());
  Tools().PlayVideo(server.Url("/sound"));
  EXPECT_EQ(Await(), "503 Start Play;");
  Tools().StopPlayingVideo();
  RunFor(6);
  EXPECT_EQ(Heard(), "504 Stop Play;");
  Tools().PlayVideo("another");
  RunFor(6);
  EXPECT_EQ(Heard(), "503 Start Play;506 Complete!;");
}

}  // namespace
