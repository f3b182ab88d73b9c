#include "devtools/remote/capture/log_files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "base/clock.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "sdk/bridge/net_monitor.h"
#include "support/caught_log.h"
#include "support/new_phone.h"
#include "support/secret_keys.h"

using namespace RemoteNetDebug;
using platform::LogKind, platform::Preferences;
namespace fs = std::filesystem;

namespace {

struct LogFiles : testing::Test {
  LogFiles() {
    Preferences::SetInt(RemoteNetHelper::kSaveDelayKey, 3'600'000);
    platform::OpenScripts();
  }
  ~LogFiles() override { platform::CloseScripts(); }

  RuntimeSaveToLocal& Start() {
    app.emplace();
    RuntimeSaveToLocal::Instance()->Startup();
    day = Days().empty() ? "" : *Days().rbegin();
    return *RuntimeSaveToLocal::Instance();
  }
  static void Lua(const std::string& chunk) {
    platform::RunScript("local files = CS.RemoteNetDebug.RuntimeSaveToLocal.Instance\n" + chunk);
  }
  std::set<std::string> Days() const {
    std::set<std::string> names;
    std::error_code none;
    for (const auto& entry : fs::directory_iterator(root, none)) names.insert(entry.path().filename());
    return names;
  }
  std::string Path(const std::string& name) const { return root + "/" + day + "/" + name + ".txt"; }
  std::string Batches(const std::string& name) const {  // without the times
    static const std::regex time(R"("Time":"\d\d/\d\d/\d{4} \d\d:\d\d:\d\d",)");
    return std::regex_replace(platform::ReadFile(Path(name)).value_or("none"), time, "");
  }
  std::string Lines(const std::string& name) const {  // without the gaps between batches
    return std::regex_replace(Batches(name), std::regex("\n\n"), "\n");
  }

  NewPhone phone;
  CaughtLog log;
  SecretKeys secrets{"token"};
  const std::string root = phone.saved / "AmbrelLogs";
  std::string day;
  std::optional<platform::App> app;
};

TEST_F(LogFiles, TakeErrorsMessagesAndSdkTrafficUntilTheProgramEnds) {
  Start();
  EXPECT_EQ(log.Text(), "canWriteLocalLog     True\n");
  for (const LogKind kind :
       {LogKind::Error, LogKind::Assert, LogKind::Warning, LogKind::Log, LogKind::Exception}) {
    platform::WriteLog(kind, "m", "s");
  }
  SDKNetMonitor::AddSendRecord(1201, "{}");
  Lua(R"(files:WriteConsoleInFile('h?token=abc', 3, nil)
         files:WriteNetInFile('login', 'return {{"token","abc"}}', '')
         files:WriteNetInFile(nil, 'returned', '')
         files:WriteSDKInFile(5, '{"token":"abc"}', false, 's')
         files:AddSDKIgnoreCMD(-1))");
  SDKNetMonitor::AddHttpRevRecord("ignored", "");
  app.reset();

  EXPECT_EQ(Lines("Log_DefaultName"), R"({"Type":0,"Message":"m","StackTrack":"s"}
{"Type":1,"Message":"m","StackTrack":"s"}
{"Type":4,"Message":"m","StackTrack":"s"}
{"Type":3,"Message":"h?token=***","StackTrack":null}
)");
  EXPECT_EQ(Lines("NetLog_DefaultName"),
            R"({"Cmd":"login","ExtraData":"{{\"token\",\"***\"}}","StackTrace":""}
{"Cmd":null,"ExtraData":"returned","StackTrace":""}
)");
  EXPECT_EQ(Lines("SDKLog_DefaultName"),
            R"({"CMD":null,"JsonData":"{}","IsUpMessage":true,"cmd":1201,"StackTrace":""}
{"CMD":null,"JsonData":"{\"token\":\"***\"}","IsUpMessage":false,"cmd":5,"StackTrace":"s"}
)");
  EXPECT_FALSE(SDKNetMonitor::WriteSDKInFile);
}

TEST_F(LogFiles, GrowByBatchesAndAreEmptiedWhenFull) {
  Preferences::SetInt(RemoteNetHelper::kSizeLimitKey, 200);
  RuntimeSaveToLocal& files = Start();
  const std::string batch = R"({"Type":0,"Message":"m","StackTrack":""})"
                            "\n\n";
  for (const std::string& expected : {batch, batch + batch, std::string(), batch}) {
    platform::LogError("m");
    files.Flush();
    EXPECT_EQ(Batches("Log_DefaultName"), expected);
  }
  EXPECT_EQ(Batches("NetLog_DefaultName"), "none");
}

TEST_F(LogFiles, AreWrittenInTheBackgroundWhichOutlastsAFailure) {
  Preferences::SetInt(RemoteNetHelper::kSaveDelayKey, 2);
  RuntimeSaveToLocal& files = Start();
  fs::create_directory(Path("NetLog_DefaultName"));
  std::jthread([&] { files.WriteNetInFile("lost", "", ""); }).join();
  const auto await = [&](auto holds) {
    for (const double end = platform::SteadySeconds() + 60; !holds() && platform::SteadySeconds() < end;) {
      platform::PumpLog();
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  };
  await([&] { return log.Count(LogKind::Error) > 0; });
  files.WriteNetInFile("lost again", "", "");
  platform::LogError("m");
  await([&] { return Batches("Log_DefaultName") != "none"; });
  EXPECT_EQ(log.Count(LogKind::Error), 2) << log.Text();
  EXPECT_EQ(Batches("Log_DefaultName").find("NetLog_"), std::string::npos)
      << "the failure is no line of its own";
}

TEST_F(LogFiles, KeepTheNewestDaysAndFollowTheirName) {
  for (const char* old : {"2020-01-03", "2019-12-31", "2020-01-01", "2020-01-02"})
    platform::ReplaceFile(root + "/" + old + "/Log_a.b.txt", "");
  RuntimeSaveToLocal& files = Start();
  EXPECT_EQ(Days(), (std::set<std::string>{"2020-01-01", "2020-01-02", "2020-01-03", day}));
  Lua("assert(not pcall(files.SetFileName, files, '/../../x'))  files:SetFileName('p1')  files:OnCrossDay()");
  EXPECT_FALSE(Days().contains("2020-01-01"));
  day = *Days().rbegin();
  platform::LogError("m");
  files.Flush();
  EXPECT_NE(Batches("Log_p1"), "none");

  const LocalDirector tree = files.GetLocalSaveFileNames();
  EXPECT_EQ(tree.DirectorName + tree.DirectorFullName, "Root...");
  const auto found = std::ranges::find(tree.ChildDirectorList, "2020-01-03", &LocalDirector::DirectorName);
  ASSERT_NE(found, tree.ChildDirectorList.end());
  const LocalFile& file = found->ChildFileList.at(0);
  EXPECT_EQ(file.FileName + "|" + file.FileExtend + "|" + file.FullName,
            "Log_a.b|.txt|" + root + "/2020-01-03/Log_a.b.txt");
}

TEST_F(LogFiles, AreSwitchedOffFromTheNextStart) {
  Start();
  Lua("files:SetWriteLocalFileOff()  assert(not files.CanWriteLocalLog)");
  platform::LogError("m");
  app.reset();
  EXPECT_NE(Batches("Log_DefaultName"), "none");

  fs::remove_all(root);
  Start();
  platform::LogError("m");
  Lua("files:WriteConsoleInFile('m', 0, '')  files:SetFileName('p1')");
  EXPECT_FALSE(fs::exists(root));
  Lua("assert(files:GetLocalSaveFileNames().DirectorName == 'Root')");
  EXPECT_TRUE(fs::is_empty(root));
}

TEST_F(LogFiles, EndWhenAScriptSaysSo) {
  Start();
  Lua("files:OnDestory()  files:WriteConsoleInFile('m', 0, '')");
  app->Quit();
  app.reset();
  EXPECT_EQ(Batches("Log_DefaultName"), "none");
  EXPECT_EQ(log.entries.back().message, "RuntimeSaveToLocal OnDestory");
}

}  // namespace
