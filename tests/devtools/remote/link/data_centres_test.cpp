#include <algorithm>
#include <filesystem>
#include <set>

#include "devtools/remote/capture/log_files.h"
#include "devtools/remote/link/client_data.h"
#include "devtools/remote/link/saved_logs.h"
#include "linked.h"
#include "platform/script/scripts.h"

namespace RemoteNetDebug {
namespace {

namespace fs = std::filesystem;
using platform::ReadFile;
using platform::ToBytes;
using Saved = RemoteEditorDataTool;

constexpr std::string_view kLine =
    R"({"Time":"03/07/2024 09:05:03","Type":2,"Message":"boom","StackTrack":null})";

class DataCentres : public Linked {
 protected:
  static CSLocalFileData OnDevice(const std::string& name, std::string_view text = kLine) {
    const std::string path = RuntimeSaveToLocal::LogRoot() + "/2024-03-07/" + name;
    platform::ReplaceFile(path, text);
    return {path};
  }
  static std::string NamesIn(const std::string& folder) {
    std::set<std::string> sorted;
    for (const auto& entry : fs::directory_iterator(folder)) sorted.insert(entry.path().filename());
    std::string names;
    for (const std::string& name : sorted) names += name + " ";
    return names;
  }
};

TEST_F(DataCentres, TheToolGetsWhatWasKeptThenWhatFollows) {
  ConsoleMonitor::Initialization();
  platform::LogError("before");
  std::string calls;
  for (const CMD cmd : {CMD::ConsoleLog, CMD::NetLog, CMD::SDKLog, CMD::GetCacheData})
    Link::BindUpdateHandle(cmd, [&calls, cmd] { calls += std::to_string(int(cmd)); });
  ConnectBoth();
  platform::LogWarning("after");
  Until([] { return std::ranges::count(Tool().logInfoList, "after", &LogInfo::Message); });
  EXPECT_EQ(Tool().logInfoList[0].Message, "before");
  EXPECT_TRUE(calls.starts_with("01270")) << calls;
}

TEST_F(DataCentres, LuaRunsOnlyWhileTheSwitchIsOn) {
  platform::OpenScripts();
  ConnectBoth();
  Ask(CMD::RunLuaCode, RunLuaCodeData{"runs = (runs or 0) + 1 error('boom')"});
  EXPECT_TRUE(Logged("chunk:1: boom")) << log.Text();
  Launcher::Instance()->isOpenDebugger = false;
  Link::RemoteClientDataCenter()->OnGetData(CMD::RunLuaCode, ToBytes(RunLuaCodeData{"runs = 9"}));
  Launcher::Instance()->isOpenDebugger = true;
  Ask(CMD::RunLuaCode, RunLuaCodeData{"print('runs ' .. runs)"});
  EXPECT_TRUE(Logged("runs 1"));
  platform::CloseScripts();
}

TEST_F(DataCentres, EachConnectionIsToldOnceThatTheSwitchIsOff) {
  const auto told = [this] {
    return std::ranges::count_if(log.entries, [](const auto& entry) {
      return entry.message.find("isOpenDebugger") != std::string::npos;
    });
  };
  Launcher::Instance()->isOpenDebugger = false;
  for (int connection = 1; connection <= 2; ++connection) {
    ConnectBoth();
    for (int i = 0; i < 3; ++i)
      Link::RemoteClientDataCenter()->OnGetData(CMD::RunLuaCode, ToBytes(RunLuaCodeData{"print('ran')"}));
    EXPECT_EQ(told(), connection);
    Link::CloseServer();
  }
  EXPECT_FALSE(Logged("ran"));
}

TEST_F(DataCentres, TheSceneIsListedAndChanged) {
  const auto hero = platform::SceneObject::Create("hero");
  ConnectBoth();
  Ask(CMD::RuntimeInSceneGameObjects, CSGetRuntimeSceneInfoData());
  Ask(CMD::OnUpdateGameObjectProperties, UpdateGameObjectProperties{hero.Id(), false});
  Ask(CMD::RuntimeInSceneGameObjects, CSGetRuntimeSceneInfoData());
  EXPECT_TRUE(Tool().LastRuntimeScene->ambrelSceneList[0].gameObjectList.at(0).ActiveSelf);
  EXPECT_FALSE(Tool().RuntimeSceneData->ambrelSceneList[0].gameObjectList.at(0).ActiveSelf);

  Ask(CMD::RuntimeComponents, CSGetComponents{hero.Id()});
  Ask(CMD::RuntimeComponents, CSGetComponents{-5});
  EXPECT_EQ(Tool().UComponents->UGameObject.Name, "hero");
  EXPECT_TRUE(Logged("组件不存在或丢失"));
}

TEST_F(DataCentres, AFetchedFileIsSavedAndReadAgainWhole) {
  ConnectBoth();
  const CSLocalFileData console = OnDevice("Log_a.txt");
  for (const CSLocalFileData& file :
       {console, console, OnDevice("Other.txt"), OnDevice("Log_empty.txt", ""),
        OnDevice("NetLog_a.txt", R"({"Cmd":"march","Time":"03/07/2024 09:05:03","ExtraData":"{}"})"
                                 "\n\nnonsense"),
        OnDevice("SDKLog_a.txt", R"({"CMD":null,"JsonData":"{}","IsUpMessage":true,"cmd":7})")})
    Ask(CMD::LocalFile, file);
  EXPECT_EQ(NamesIn(desktop / "Logs/AmbrelLogs"), "Log_a.txt NetLog_a.txt SDKLog_a.txt ");
  EXPECT_EQ(ReadFile(Saved::CreateEditorFullName("Log_a.txt")),
            std::string(kLine) + "\n\n" + std::string(kLine) + "\n");
  ASSERT_EQ(Tool().logInfoList.size(), 3u);
  EXPECT_EQ(Tool().logInfoList[0].Type, LogType::Warning);
  EXPECT_EQ(Tool().netMessageRecords.at(0).Cmd + Tool().netMessageRecords[0].State, "marchr_ok");
  EXPECT_EQ(Tool().sdkDataList.at(0).cmd, 7);
  EXPECT_TRUE(Logged("解析失败:nonsense  \r"));
}

TEST_F(DataCentres, OnlyLogsLeaveTheDevice) {
  const std::string root = RuntimeSaveToLocal::LogRoot(), secret = phone.saved / "Log_secret.txt";
  platform::ReplaceFile(secret, kLine);
  platform::ReplaceFile(root + "2/Log_beside.txt", kLine);
  fs::create_directory(root);
  fs::create_symlink(secret, root + "/Log_link.txt");
  ConnectBoth();
  for (const std::string& path :
       {secret, root + "/../Log_secret.txt", root + "/Log_link.txt", root + "2/Log_beside.txt", root})
    Ask(CMD::LocalFile, CSLocalFileData{path});
  EXPECT_EQ(log.Count(platform::LogKind::Error), 5);
  EXPECT_EQ(NamesIn(Saved::EditorLogsPath()), "");
}

TEST_F(DataCentres, ADownloadEndsAlsoWithFilesThatCannotBeRead) {
  ConnectBoth();
  const CSLocalFileData gone{RuntimeSaveToLocal::LogRoot() + "/Log_gone.txt"};
  Ask(CMD::DownLoadFiles,
      DownLoadMultiFileName{desktop / "out", {OnDevice("Log_a.txt"), gone, OnDevice("SDKLog_a.txt"), gone}});
  EXPECT_EQ(NamesIn(desktop / "out"), "Log_a.txt SDKLog_a.txt ");
  EXPECT_EQ(NamesIn(Saved::EditorLogsPath()), "");
  EXPECT_EQ(log.Count(platform::LogKind::Error), 4);  // two files, on both sides
  EXPECT_TRUE(Tool().logInfoList.empty());

  Ask(CMD::DownLoadFiles, DownLoadMultiFileName{desktop / "out", {OnDevice("Log_a.txt", "newer")}});
  EXPECT_EQ(ReadFile(desktop / "out/Log_a.txt"), std::string(kLine) + "\n");
}

TEST_F(DataCentres, ADeviceChoosesNoPlaceOnTheDesktop) {
  fs::create_directories(Saved::CreateEditorFullName("Log_"));
  Tool().AddItem(RuntimeLocalSaveLog{"Log_/../../../a", ".txt", "x"});
  Tool().AddItem(RuntimeLocalFile{"Log_", "/../../../b", "x", desktop / "theirs", true});
  Tool().ExpectDownload({desktop / "ours", {{"any"}}});
  Tool().AddItem(RuntimeLocalFile{"Log_c", ".txt", "x", desktop / "theirs", true});
  EXPECT_EQ(NamesIn(desktop.Path()), "Logs ours ");
  EXPECT_EQ(NamesIn(desktop / "ours"), "Log_c.txt ");
}

TEST_F(DataCentres, WhatTheToolSavesReadsBack) {
  const Ticks time = *DateTexts::Parse("03/07/2024 09:05:03");
  const std::vector<LogInfo> lines{{time, LogType::Log, "两\n行", "at \"x\""}, {time}};
  Saved::SaveConsoleLog(lines);
  Saved::SaveNetLog({{.Size = 9}});
  Saved::SaveSDKLog({{.cmd = 7}, {}});
  std::map<char, fs::path> files;
  for (const auto& entry : fs::directory_iterator(Saved::EditorLogsPath()))
    files[entry.path().filename().native()[0]] = entry;
  EXPECT_EQ(ToBytes(Saved::ReadConsoleLogByFullPath(files['L']).value()), ToBytes(lines));
  EXPECT_FALSE(Saved::ReadConsoleNetLogByFullPath(files['L']));
  EXPECT_EQ(Saved::ReadNetLog(files['N'].filename().native()).at(0).Size, 9);
  EXPECT_EQ(Saved::ReadSDKLog(files['S'].filename().native()).size(), 2u);
  EXPECT_EQ(log.Count(platform::LogKind::Error), 0);
  EXPECT_TRUE(Saved::ReadNetLog("none").empty() && Saved::ReadConsoleLogByPath("none").empty());
  EXPECT_EQ(log.entries.back().message, "False");
}

}  // namespace
}  // namespace RemoteNetDebug
