#include <fmt/core.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <map>

#include "base/json_tree.h"
#include "core/md5_utils.h"
#include "platform/device/disk.h"
#include "platform/device/zip.h"
#include "sdk/client/download/patch_folder.h"
#include "sdk/client/patch/game_patch.h"
#include "sdk/client/patch/game_zip.h"
#include "sdk/client/patch/zip_helper.h"
#include "sdk/client/timer_manager.h"
#include "standins/file_server.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;
using Fault = FileServer::Fault;

namespace {

using Files = std::map<std::string, std::string>;

struct Updaters : testing::Test, SdkWorld, GameZipListener {
  Updaters() {
    VandTimmer::Instance()->StartTimmer();
    server.Route("/info", [this](auto&) {
      return HttpServer::Reply{.body = JsonTree{{"status", 1}, {"msg", ""}, {"data", info}}.dump()};
    });
    first.SetListener(this);
    second.SetListener(this);
    zips.SetListener(this);
  }
  ~Updaters() { server.Unroute("/info"); }

  std::string Publish(const std::string& place, const Files& contents, std::string_view linesBegin) {
    std::string list;
    for (const auto& [name, bytes] : contents) {
      ReplaceFile(folder / ("site/" + place + name), bytes);
      list += fmt::format("{}{}|{}|{}\r\n", linesBegin, TolvekCore::Misc::MD5Utils::GetMD5(bytes), name,
                          bytes.size());
    }
    return list;
  }
  void PublishListed(const Files& contents, const std::string& moreLines = {}) {
    ReplaceFile(folder / "site/1.0.0/7/GameRes/list.settings",
                Publish("1.0.0/7/GameRes/", contents, "0|") + moreLines);
  }
  void PublishZipped(const Files& contents) {
    WriteZip(folder / "site/listsetting/7/listsetting.zip", {{"listsetting", Publish("", contents, "")}});
  }
  std::string Zip(const std::string& name, const std::string& bytes) {
    WriteZip(folder / "made.zip", {{name, bytes}});
    return *ReadFile(folder / "made.zip");
  }

  std::string Next() {
    RunUntil([&] { return !events.empty() && !events.ends_with("unpacking"); });
    return std::exchange(events, "");
  }
  std::string Ask(PatchUpdater& updater) { return updater.GetGamePatchInfo(server.Url("/info")), Next(); }
  std::string Start(PatchUpdater& updater) { return updater.StartHotUpdate(), Next(); }
  static std::string Local(std::string_view name) {
    return ReadFile(PatchFolder::Path(name)).value_or("none");
  }

  void OnGameZipGetInfoSuc(std::string_view, std::int64_t size) override {
    events += fmt::format("needs {}", size);
  }
  void OnGameZipGetInfoFail(std::string_view msg) override { events += msg; }
  void OnGameZipDownloadSuc(std::string_view) override { events += "downloaded"; }
  void OnGameZipDownloading(std::int64_t, std::int64_t, std::int64_t) override {}
  void OnGameZipDownloadFail(std::string_view) override { events += "failed"; }
  void OnResStartDecompress() override { events += ", unpacking"; }
  void OnResDecompressIng(std::int64_t, std::int64_t) override {}
  void OnResDecompressSuc(std::string_view) override { events += ", unpacked"; }
  void OnResDecompressFail(std::string_view msg) override { events += msg; }

  CaughtLog log;
  FileServer files{server, "/cdn/", folder / "site"};
  JsonTree info{{"force_update_version", ""},
                {"hot_update_url", {files.Url()}},
                {"hot_update_list", {{{"main", "0.9"}, {"sub", ""}}, {{"main", "1.0.0"}, {"sub", "7"}}}}};
  GamePatchSDK first;
  GamePatchSDK2 second;
  GameZipSDK zips;
  std::string events;
};

TEST_F(Updaters, TheFirstFetchesWhatIsMissingOrChangedAndBeginsAnewWithANewApplication) {
  EXPECT_EQ(Start(first), "开始热更新之前，请先调用获取热更新信息接口");
  EXPECT_EQ(Ask(first), "needs 0");  // no list: no patches

  PublishListed({{"a", "one"}, {"b/c", "three"}}, "0|md5|../out|4\n0|md5|b/../x|4\n0|md5|bad|size\nshort\n");
  EXPECT_EQ(Ask(first), "needs 8");
  EXPECT_EQ(Start(first), "downloaded");
  EXPECT_EQ(Local("b/c"), "three");
  EXPECT_EQ(Preferences::GetString("vand-local-hot-version"), "7");
  EXPECT_EQ(Ask(first), "needs 0");

  PublishListed({{"a", "two"}, {"b/c", "three"}});  // same length as before
  EXPECT_EQ(Ask(first), "needs 3");
  EXPECT_EQ(Start(first), "downloaded");
  EXPECT_EQ(Local("a"), "two");

  // A checked file is read again only when its time of change differs.
  const std::string file = PatchFolder::Path("b/c");
  EXPECT_EQ(Ask(first), "needs 0");
  const auto changed = std::filesystem::last_write_time(file);
  ReplaceFile(file, "wrong");
  std::filesystem::last_write_time(file, changed);
  EXPECT_EQ(Ask(first), "needs 0");
  std::filesystem::last_write_time(file, changed + std::chrono::seconds(1));
  EXPECT_EQ(Ask(first), "needs 5");

  Preferences::SetString("vand-local-version", "0.9");
  EXPECT_EQ(Ask(first), "needs 8");

  info.erase("hot_update_list");
  EXPECT_EQ(Ask(first), "GET_GAME_UPDATE_INFO_FAILED");
}

TEST_F(Updaters, QuestionsSideBySideAreAnsweredThoughTheFolderIsCleared) {
  PublishListed({{"a", "one"}, {"b", "three"}});
  std::atomic<bool> isListAsked = false;
  files.Misbehave([&](auto&) { return isListAsked = true, Fault::Delay; });
  const std::string url = server.Url("/info");
  for (int twice = 0; twice < 2; ++twice) first.GetGamePatchInfo(url);
  zips.GetGameZipInfo(url, "7");  // each answer clears the folder, for a new application
  ASSERT_TRUE(RunUntil([&] { return bool(isListAsked); }));
  GamePatchSDK::ClearCache();
  RunUntil([&] { return events.size() >= 21; });
  EXPECT_EQ(events, "needs 8needs 8needs 8");
}

TEST_F(Updaters, AnOutdatedApplicationGetsADialogInPlaceOfEvents) {
  info.update({{"force_update_version", "1.0.0.1"},
               {"force_update_url", "https://example.com/game"},
               {"force_update_type", "download"},
               {"force_update_notice", "News"}});
  first.GetGamePatchInfo(server.Url("/info"));
  ASSERT_TRUE(RunUntil([] { return bool(SdkPanels::Find("DialogPanel/LeftBtn")); }));
  app.Step(0);
  SdkPanels::Press("DialogPanel/LeftBtn");
  EXPECT_TRUE(Requests().quit);
  EXPECT_EQ(events, "");
}

TEST_F(Updaters, TheSecondRemembersFinishedFilesOnlyWhileTheyExistAndLeavesOtherPreferencesAlone) {
  Preferences::SetString("volume", "loud");
  PublishZipped({{"a", "one"}, {"volume", "four"}, {"z", "three"}});
  std::atomic<bool> breaks = false;
  files.Misbehave([&](const FileServer::Asked& asked) {
    return asked.name != "z" ? Fault::None : breaks ? Fault::Alter : Fault::Delay;
  });
  ReplaceFile(folder / "site/z", "wrong");
  EXPECT_EQ(Ask(second), "needs 12");
  second.StartHotUpdate();
  EXPECT_EQ(Start(second), "正在下载！");
  ASSERT_TRUE(RunUntil([] { return Preferences::HasKey("a"); }));
  breaks = true;
  EXPECT_EQ(Next(), "failed");
  files.Misbehave({});
  EXPECT_EQ(Ask(second), "needs 9");

  GamePatchSDK2::ClearCache();
  PublishZipped({{"a", "one"}, {"volume", "four"}, {"z", "three"}});
  EXPECT_EQ(Ask(second), "needs 12");
  EXPECT_EQ(Start(second), "downloaded");
  EXPECT_FALSE(Preferences::HasKey("a"));
  EXPECT_EQ(Preferences::GetString("volume"), "loud");

  PublishZipped({{"a", "only names count"}, {"new", "12"}});
  EXPECT_EQ(Ask(second), "needs 2");
  EXPECT_EQ(Local("z"), "none");
}

TEST_F(Updaters, TheSecondStillNeedsWhatANewListHasAddedDuringADownload) {
  PublishZipped({{"a", "one"}});
  files.Misbehave(
      [](const FileServer::Asked& asked) { return asked.name == "a" ? Fault::Delay : Fault::None; });
  Ask(second);
  second.StartHotUpdate();
  PublishZipped({{"a", "one"}, {"new", "four"}});
  EXPECT_EQ(Ask(second), "needs 7");
  EXPECT_EQ(Next(), "downloaded");
  EXPECT_EQ(Ask(second), "needs 4");
  EXPECT_EQ(Start(second), "downloaded");
  EXPECT_EQ(Ask(second), "needs 0");
}

TEST_F(Updaters, TheSecondDeletesNothingForAListThatIsStillUnpacked) {
  PublishZipped({{"a", "one"}});
  Ask(second);
  Start(second);
  const std::string filler(4'000'000, ' ');
  const std::string list =
      Publish("", {{"new", "four"}}, "") + filler + "\n" + Publish("", {{"a", "one"}}, "");
  WriteZip(folder / "site/listsetting/7/listsetting.zip", {{"listsetting", list}});
  files.Misbehave(
      [](const FileServer::Asked& asked) { return asked.name == "new" ? Fault::Delay : Fault::None; });
  EXPECT_EQ(Ask(second), "needs 4");
  second.StartHotUpdate();
  second.GetGamePatchInfo(server.Url("/info"));
  RunUntil([&] { return FileLength(PatchFolder::Path("listsetting")) < std::ssize(list); });
  while (Local("new") == "none") std::this_thread::yield();
  RunUntil([&] { return events.size() >= 17; });  // "downloaded", and what is needed
  EXPECT_EQ(Local("a"), "one");
  EXPECT_FALSE(Preferences::HasKey("new")) << "the update has not been recorded as whole";

  for (int frames = 0; frames < 24; frames += 3) {  // asked again while the list is unpacked
    events.clear();
    second.GetGamePatchInfo(server.Url("/info"));
    RunUntil([&] { return FileLength(PatchFolder::Path("listsetting")) < std::ssize(list); });
    for (int i = 0; i < frames; ++i) app.Step(0);
    second.GetGamePatchInfo(server.Url("/info"));
    RunUntil([&] { return events == "needs 0needs 0"; });
    EXPECT_EQ(Local("a"), "one") << frames;
  }
}

TEST_F(Updaters, ArchivesAreUnpackedOnceAndAgainAfterTheFolderWasCleared) {
  const auto ask = [&] { return zips.GetGameZipInfo(server.Url("/info"), "7"), Next(); };
  const auto start = [&] { return zips.StartDownloadZip(), Next(); };
  const std::string archive = Zip("picture", "pixels"), whole = fmt::format("needs {}", archive.size());
  PublishListed({{"art.zip", archive}});
  EXPECT_EQ(start(), "failed");
  EXPECT_EQ(ask(), whole);
  ReplaceFile(PatchFolder::Path("abandoned.zip"), archive.substr(0, 20));
  EXPECT_EQ(start(), "downloaded, unpacking, unpacked");
  EXPECT_EQ(Local("picture"), "pixels");
  EXPECT_EQ(Local("abandoned.zip"), "none");
  EXPECT_EQ(ask(), "needs 0");

  GamePatchSDK::ClearCache();  // another updater, the same folder
  EXPECT_EQ(ask(), whole);
  zips.StartDownloadZip();
  ASSERT_TRUE(RunUntil([&] { return events.ends_with("unpacking"); }));
  VandZipHelper::Instance()->DestroySelf();  // as if the game had been killed
  events.clear();
  EXPECT_EQ(ask(), whole);
  EXPECT_EQ(start(), "downloaded, unpacking, unpacked");
  EXPECT_EQ(Local("picture"), "pixels");
}

TEST_F(Updaters, ASecondStartWaitsForTheFirstsUnpacking) {
  const std::string picture(900'000, 'x');
  PublishListed({{"art.zip", Zip("picture", picture)}});
  zips.GetGameZipInfo(server.Url("/info"), "7"), Next();
  zips.StartDownloadZip();
  ASSERT_TRUE(RunUntil([&] { return events.ends_with("unpacking"); }));
  zips.StartDownloadZip();
  RunUntil([&] { return events.ends_with("unpacked") && events.find("unpacked") + 8 < events.size(); });
  EXPECT_TRUE(Local("picture") == picture);
}

TEST_F(Updaters, AnOutdatedArchiveGoesBeforeTheNewOneComesAlsoAfterAnInterruptedList) {
  const std::string old = Zip("picture", "pixels"), now = Zip("picture", "PIXELS");  // of the same length
  PublishListed({{"art.zip", old}});
  zips.GetGameZipInfo(server.Url("/info"), "7"), Next();
  zips.StartDownloadZip(), Next();
  PublishListed({{"art.zip", now}});
  zips.GetGameZipInfo(server.Url("/info"), "7");
  EXPECT_EQ(Next(), fmt::format("needs {}", now.size()));
  EXPECT_EQ(Local("art.zip"), "none");

  ReplaceFile(PatchFolder::Path("art.zip"),
              old);  // as if the game had been killed as soon as the list was there
  GameZipSDK restarted;
  restarted.SetListener(this);
  restarted.GetGameZipInfo(server.Url("/info"), "7");
  EXPECT_EQ(Next(), fmt::format("needs {}", now.size()));
  restarted.StartDownloadZip();
  EXPECT_EQ(Next(), "downloaded, unpacking, unpacked");
  EXPECT_EQ(Local("picture"), "PIXELS");
}

TEST_F(Updaters, ClearingTheFolderEndsTheDownloadIntoIt) {
  PublishListed({{"a", "one"}, {"b", std::string(100'000, 'x')}});
  files.Misbehave(
      [](const FileServer::Asked& asked) { return asked.name.ends_with("b") ? Fault::Stall : Fault::None; });
  Ask(first);
  first.StartHotUpdate();
  ASSERT_TRUE(RunUntil([] { return Local("a") == "one"; }));
  GamePatchSDK::ClearCache();
  EXPECT_FALSE(std::filesystem::exists(folder / "VandGamePatch"));
  EXPECT_EQ(Next(), "failed");
  files.Misbehave({});
  EXPECT_EQ(Ask(first), "needs 100003");
  EXPECT_EQ(Start(first), "downloaded");
}

TEST_F(SdkClient, EachUpdaterTellsTheGameOfTheDemosPatches) {
  Start();
  const auto codesUntil = [&](int last) {  // leaves out progress codes
    std::string codes;
    game->then = [&](int code) { codes += code == 1102 || code == 1902 ? "" : fmt::format("{} ", code); };
    RunUntil([&] { return codes.ends_with(fmt::format("{} ", last)); });
    game->then = {};
    return codes;
  };
  VandSDK::GetGameResUpdataInfo("1");
  EXPECT_EQ(codesUntil(1801), "1801 ");
  VandSDK::StartDownloadGameRes();
  EXPECT_EQ(codesUntil(2101), "1901 2102 2101 ");
  EXPECT_TRUE(ReadFile(VandSDK::GetGameResCacheDir() + "extras/proverb.txt"));

  VandSDK::ClearCache();
  Heard();
  VandSDK::GetHotUpdateInfo2();
  EXPECT_EQ(Await(), fmt::format(R"(1001 {{"path":"{}","totalSize":29}};)", VandSDK::GetHotCacheDir2()));
  VandSDK::StartHotUpdate2();
  EXPECT_EQ(codesUntil(1101), "1101 ");
  EXPECT_TRUE(ReadFile(VandSDK::GetHotCacheDir2() + "news.txt"));

  VandSDK::GetHotUpdateInfo();
  EXPECT_EQ(codesUntil(1001), "1001 ");
  VandSDK::StartHotUpdate();
  EXPECT_EQ(codesUntil(1101), "1101 ");
  EXPECT_TRUE(ReadFile(VandSDK::GetHotCacheDir() + "extras.zip"));
}

TEST(GamePatchCache, EachAnswerMovesOnToTheNextAddress) {
  GamePatchCache cache;
  std::string chosen;
  for (int answer = 0; answer < 4; ++answer) {
    cache.Init(JsonTree::array({"a/", "", "b", "c"}), "7");
    chosen += cache.GetBaseCdn();
  }
  EXPECT_EQ(chosen, "abca");
}

}  // namespace
