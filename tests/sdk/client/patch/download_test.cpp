#include <fmt/core.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "core/md5_utils.h"
#include "platform/device/zip.h"
#include "sdk/client/download/download_manager.h"
#include "sdk/client/patch/zip_helper.h"
#include "standins/file_server.h"
#include "support/caught_log.h"
#include "support/sdk_world.h"

using namespace platform;
using namespace VandSpace;
using Fault = FileServer::Fault;

namespace {

struct Downloads : testing::Test, SdkWorld {
  DownloadBean Publish(const std::string& name) {
    ReplaceFile(folder / ("site/" + name), content);
    std::string md5 = TolvekCore::Misc::MD5Utils::GetMD5(content);
    std::ranges::transform(md5, md5.begin(), ::toupper);
    return {files.Url(name), folder / ("phone/" + name), md5, name, std::ssize(content)};
  }
  std::shared_ptr<DownloadTask> TaskOf(DownloadBeans beans) {
    return std::make_shared<DownloadTask>(
        "", std::move(beans),
        DownloadTask::Callbacks{.onDownloadSuc = [this](std::string_view) { outcome = "done"; },
                                .onDownloadError = [this](std::string_view msg) { outcome = msg; }});
  }
  std::string Download(DownloadBeans beans) {
    outcome.clear();
    EXPECT_TRUE(watch.Start(TaskOf(std::move(beans))));
    RunUntil([&] { return watch.Step(), !outcome.empty(); });
    return outcome;
  }
  std::string TakeOffsets() {
    std::string offsets;
    for (const FileServer::Asked& asked : files.TakeRequests()) offsets += fmt::format("{} ", asked.from);
    return offsets;
  }

  const std::string content = std::string(500, 'a') + std::string(500, 'b');
  FileServer files{server, "/cdn/", folder / "site"};
  CaughtLog log;
  DownloadWatch watch;
  std::string outcome;
};

TEST_F(Downloads, EndsWithTheRightFileWhateverLayThereAndWhateverTheFirstAnswerWas) {
  const struct {
    std::optional<std::string> local;
    Fault first;
    std::string_view offsets;
  } cases[] = {
      {content, Fault::None, ""},
      {std::string(1000, 'x'), Fault::None, "0 "},
      {content + "more", Fault::None, "0 "},
      {content.substr(0, 300), Fault::None, "300 "},
      {std::string(300, 'x'), Fault::None, "300 0 "},
      {content.substr(0, 300), Fault::IgnoreRange, "300 "},
      {{}, Fault::Cut, "0 500 "},
      {{}, Fault::Alter, "0 0 "},
      {{}, Fault::Error, "0 0 "},
  };
  for (int number = 0; const auto& [local, first, offsets] : cases) {
    const DownloadBean bean = Publish(fmt::format("a/{}", number++));
    SCOPED_TRACE(bean.name);
    if (local) ReplaceFile(bean.localPath, *local);
    files.Misbehave(
        [first](const FileServer::Asked& asked) { return asked.count == 1 ? first : Fault::None; });
    EXPECT_EQ(Download({bean, bean}), "done");  // a repeated path is fetched once
    EXPECT_EQ(ReadFile(bean.localPath), content);
    EXPECT_EQ(TakeOffsets(), offsets);
  }
}

TEST_F(Downloads, GivesUpAfterFourWrongFilesOr31NetworkErrorsAndNeverReadsThePhonesOwnFiles) {
  DownloadBean bean = Publish("a");
  files.Misbehave([](auto&) { return Fault::Alter; });
  EXPECT_EQ(Download({bean}), bean.localPath + " MD5不正确");
  EXPECT_EQ(files.TakeRequests().size(), 4u);
  EXPECT_FALSE(ReadFile(bean.localPath));

  files.Misbehave([](auto&) { return Fault::Error; });
  EXPECT_EQ(Download({bean}), bean.localPath + "网络异常");
  EXPECT_EQ(files.TakeRequests().size(), 31u);

  bean.url = "file://" + folder / "site/a";
  EXPECT_EQ(Download({bean}), bean.localPath + "网络异常");

  ReplaceFile(bean.localPath, "");
  bean.localPath += "/below a file";
  EXPECT_EQ(Download({bean}), bean.localPath + " 文件下载异常1");
  EXPECT_EQ(Download({}), "done");
}

TEST_F(Downloads, AStoppedBatchLeavesItsBytesToTheNext) {
  const DownloadBean bean = Publish("a");
  files.Misbehave(
      [](const FileServer::Asked& asked) { return asked.count == 1 ? Fault::Stall : Fault::None; });
  {
    DownloadWatch stalled;
    const auto task = TaskOf({bean});
    stalled.Start(task);
    ASSERT_TRUE(RunUntil([&] { return stalled.Step(), task->GetDownloadedSize() == 500; }));
    EXPECT_FALSE(ReadFile(bean.localPath));  // only a whole file may lie there
    EXPECT_FALSE(stalled.Start(TaskOf({bean})));
  }
  EXPECT_EQ(Download({bean}), "done");
  EXPECT_EQ(TakeOffsets(), "0 500 ");
}

TEST_F(Downloads, AFileAddedToABatchNeedNotWaitForTheOthers) {
  const DownloadBean stalls = Publish("a"), added = Publish("b");
  files.Misbehave(
      [](const FileServer::Asked& asked) { return asked.name == "a" ? Fault::Stall : Fault::None; });
  DownloadManager& manager = DownloadManager::Instance();
  manager.Download(TaskOf({stalls}));
  ASSERT_TRUE(RunUntil([&] { return manager.CountBytes(), manager.GetTask()->GetDownloadedSize() == 500; }));
  manager.AddToQueue(added);
  EXPECT_TRUE(RunUntil([&] { return ReadFile(added.localPath) == content; }));
  manager.DeleteFile(added.localPath);
  EXPECT_FALSE(ReadFile(added.localPath));
  manager.StopDownload();
}

struct Unzipping : testing::Test, SdkWorld {
  std::string Unzip(std::vector<std::string> archives, bool toTopDir) {
    std::string outcome;
    VandZipHelper::Instance()->UnZipFiles(
        std::move(archives), toTopDir,
        [&](std::int64_t done, std::int64_t) { reports.emplace_back(frames, done); },
        [&](std::string_view path) { outcome = fmt::format("in {}", path); },
        [&](std::string_view msg) { outcome = msg; });
    frames = 0;
    RunUntil([&] { return ++frames, !outcome.empty(); });
    return outcome;
  }
  CaughtLog log;
  std::vector<std::pair<int, std::int64_t>> reports;  // frame and unpacked bytes
  int frames = 0;
};

TEST_F(Unzipping, TakesASliceAFrameAndRecordsEachArchive) {
  const std::string big(600000, 'x');
  WriteZip(folder / "one.zip", {{"empty/", ""}, {"deep\\big", big}, {"small", "s"}});
  EXPECT_EQ(Unzip({folder / "one.zip"}, true), "in " + folder / "one/");
  EXPECT_EQ(reports, (decltype(reports){{0, 262144}, {1, 524288}}));
  EXPECT_EQ(ReadFile(folder / "one/deep/big"), big);
  EXPECT_TRUE(std::filesystem::is_directory(folder / "one/empty"));
  EXPECT_EQ(Preferences::GetString("decompressed_files"), "|one.zip");
  EXPECT_EQ(Unzip({}, false), "in ");
}

TEST_F(Unzipping, AnArchiveThatIsReplacedMeanwhileIsNotRecorded) {
  WriteZip(folder / "one.zip", {{"big", std::string(600'000, 'x')}});
  std::filesystem::last_write_time(folder / "one.zip", {});  // a coarse clock could give both one time
  bool done = false;
  VandZipHelper::Instance()->UnZipFiles(
      {folder / "one.zip"}, false,
      [&](std::int64_t, std::int64_t) { ReplaceFile(folder / "one.zip", "a new one"); },
      [&](std::string_view) { done = true; }, {});
  EXPECT_TRUE(RunUntil([&] { return done; }));
  EXPECT_EQ(Preferences::GetString("decompressed_files"), "");
}

TEST_F(Unzipping, RefusesDamageAndEntriesThatLeaveTheFolder) {
  WriteZip(folder / "in/leaves.zip", {{"../outside", "x"}});
  WriteZip(folder / "in/altered.zip", {{"file", "0123456789"}});
  std::string bytes = *ReadFile(folder / "in/altered.zip");
  ReplaceFile(folder / "in/cut.zip", bytes.substr(0, bytes.size() / 2));
  bytes[38] ^= 1;  // in the entry's data
  ReplaceFile(folder / "in/altered.zip", bytes);
  for (const char* name : {"in/leaves.zip", "in/altered.zip", "in/cut.zip", "in/missing.zip"})
    EXPECT_EQ(Unzip({folder / name}, false), "解压文件出错！") << name;
  EXPECT_FALSE(ReadFile(folder / "outside"));
  EXPECT_EQ(Preferences::GetString("decompressed_files"), "");
}

}  // namespace
