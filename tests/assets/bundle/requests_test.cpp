// Asynchronous loads, from files and through the fetch hook LoadImp.
#include <random>

#include "assets/bundle/small_game.h"
#include "platform/scene/time.h"

namespace Engine::Bundle {
namespace {

struct Monitor : Ambrel::IAssetLoadMonitor {
  std::string told;
  void AssetLoadComplete(std::string_view path, std::string_view, bool sync, Asset asset, double,
                         double) override {
    told += fmt::format("{} {} {}; ", path, sync ? "now" : "later", int(bool(asset)));
  }
  void SubAssetsLoadComplete(std::string_view path, bool sync, Assets assets, double, double) override {
    told += fmt::format("{} {} [{}]; ", path, sync ? "now" : "later", assets.size());
  }
  void BeforeInstantiate(Asset) override {}
  void AfterInstantiate() override {}
};

using BundleRequests = SmallGame;

TEST_F(BundleRequests, CallersShareARequestAndAreAnsweredInOrder) {
  Start();
  const auto monitor = Make<Monitor>();
  Asseter::AssetLoadMonitor = monitor;
  Asseter::LoadAssetAsync("icons", holder, Note());
  Asseter::LoadAssetAsync("icons", nullptr, [](Asset, BindId) { throw std::runtime_error("a caller's"); });
  Asseter::LoadAssetAsync("icons", "wood", holder, Note());  // now it loads sub-assets too
  Asseter::LoadAssetAsync("icons", "stone", holder, Note());
  Asseter::LoadAllSubAssetsAsync("icons", holder, NoteAll());
  EXPECT_EQ(loader->loadingAssetRequests.size(), 1u);
  EXPECT_EQ(answers, "");
  EXPECT_EQ(Answers(), "icons#1 wood#2 #-1 [gold wood]#4 ");
  EXPECT_EQ(log.entries.at(1).message, "资源加载失败:icons->stone");
  EXPECT_EQ(loader->FindOpenBundle(0)->WeakBindCount(), 3);
  EXPECT_EQ(std::exchange(monitor->told, ""),
            "icons later 1; icons later 1; icons later 1; icons later 0; icons later [2]; ");

  Asseter::LoadAssetAsync("icons", "gold", holder, Note());
  Asseter::LoadAllSubAssetsAsync("icons", nullptr, NoteAll());
  Asseter::LoadAssetAsync("nothing", holder, Note());
  Asseter::LoadAllSubAssetsAsync("nothing", holder, NoteAll());
  EXPECT_EQ(answers, "gold#5 [gold wood]#-1 #-1 absent#-1 ");
  TextOf("hello");
  EXPECT_EQ(monitor->told, "icons now 1; icons now [2]; nothing now 0; nothing now [0]; hello now 1; ");
}

TEST_F(BundleRequests, AnEmptyTableKeepsTheBindingOnlyFromTheCache) {
  Packed("texts").assets.push_back({"lost", "not packed"});
  Start();
  for (const char* expected : {"[]#-1 ", "[]#2 "}) {
    Asseter::LoadAllSubAssetsAsync("lost", holder, NoteAll());
    EXPECT_EQ(Answers(), expected);
  }
}

TEST_F(BundleRequests, TwentyLoadAtOnceAndWaitersHoldTheirBundles) {
  AddTexts(23);
  Start();
  for (int i = 0; i < 23; ++i) Asseter::LoadAssetAsync(std::to_string(i), nullptr, Note());
  EXPECT_EQ(loader->loadingAssetRequests.size(), 20u);
  EXPECT_EQ(loader->waitLoadAssetRequests.front()->assetPath, "20");
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(loader->loadedBundleMap.size(), 23u);
  const std::string all = " " + Answers();
  for (int i = 0; i < 23; ++i) EXPECT_NE(all.find(fmt::format(" {}#", i)), all.npos) << i;
}

TEST_F(BundleRequests, ACallbackMayRecycleOrReleaseTheLoader) {
  Start();
  Asseter::LoadAssetAsync("hello", nullptr, [](Asset, BindId) { Asseter::ForceAssetRecyleCheck(); });
  Asseter::LoadAssetAsync("hello", nullptr, Note());
  Asseter::LoadAssetAsync("hello", nullptr, [](Asset, BindId) { Asseter::Release(); });
  Asseter::LoadAssetAsync("hello", nullptr, Note());
  EXPECT_EQ(Answers(), "hello#-1 ");
  app.Run(3);
  EXPECT_EQ(answers + log.Text(), "");
}

TEST_F(BundleRequests, AMonitorThatThrowsCostsNoCallerItsAnswer) {
  struct Failing : Monitor {
    void AssetLoadComplete(std::string_view, std::string_view, bool, Asset, double, double) override {
      throw std::runtime_error("a monitor's");
    }
  };
  Start();
  Asseter::AssetLoadMonitor = Make<Failing>();
  for (const char* expected : {"hello#1 ", "hello#2 "}) {  // from the archive, then from the cache
    Asseter::LoadAssetAsync("hello", holder, Note());
    EXPECT_EQ(Answers(), expected);
  }
}

TEST_F(BundleRequests, ARecordCanOpenItsFileInTheBackground) {
  Packed("texts").decryptor = BundleDefaultDecryptor::kTypeName;
  Start();
  const auto bundle = Make<RuntimeBundleInfo>(*loader, loader->database->bundleInfos[1], false);
  const auto opening = loader->brige->StartRoutine(bundle->LoadAssetBundleAsync([&] { story += "done"; }));
  while (opening) app.Step(0);
  EXPECT_EQ(TextOf("hello") + " " + Story(), "shipped +texts done");
}

class FetchedBundles : public SmallGame {
 protected:
  void StartWithHook() {
    AssetBundleLoaderEx::LoadImp = [this](std::string_view file, AssetBundleLoaderEx::Fetched done) {
      asked += std::string(file) + " ";
      fetches[std::string(file.substr(0, file.find('.')))] = done;
      if (atOnce) Deliver(std::string(file.substr(0, file.find('.'))));
    };
    Install(ObjectArchive::FromBytes(PackDatabase(bundles)));
  }
  void Deliver(const std::string& name) {
    fetches.extract(name).mapped()(true, ObjectArchive::FromBytes(Packed(name).archive));
  }

  bool atOnce = false;
  std::string asked;
  std::map<std::string, AssetBundleLoaderEx::Fetched> fetches;
};

TEST_F(FetchedBundles, OverlappingLoadsFetchAndCountOnceAndWaitForAll) {
  StartWithHook();
  Asseter::LoadAssetAsync("town", nullptr, Note());
  Asseter::LoadAssetAsync("town", holder, Note());
  EXPECT_EQ(asked, "texts.bundle icons.bundle town.bundle ");
  Deliver("town");
  Deliver("texts");
  Asseter::LoadAssetAsync("town", holder, Note());  // its bundle is open, but "icons" isn't
  Asseter::ForceAssetRecyleCheck();
  app.Run(3);
  EXPECT_TRUE(answers.empty() && loader->uncompleteLoadAssetsMap.empty());

  Deliver("icons");
  app.Step(0);
  EXPECT_EQ(Answers(), "House#-1 House#1 House#2 ");
  EXPECT_EQ(Open(), "icons:1 texts:1 town:0 ");
  DestroyNow(holder);
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Open() + log.Text(), "");
}

TEST_F(FetchedBundles, ALoadAtOnceNeedsAnAnswerAtOnce) {
  StartWithHook();
  EXPECT_EQ(TextOf("hello", holder), "none");
  Deliver("texts");
  EXPECT_EQ(TextOf("hello"), "shipped");
  atOnce = true;
  EXPECT_TRUE(Asseter::LoadAsset("town", nullptr));
  EXPECT_EQ(asked, "texts.bundle town.bundle icons.bundle ");
  Asseter::ForceAssetRecyleCheck();
  EXPECT_EQ(Open(), "");
}

TEST_F(FetchedBundles, FailedRepeatedAndLateAnswers) {
  StartWithHook();
  Asseter::LoadAssetAsync("hello", holder, Note());
  const AssetBundleLoaderEx::Fetched done = fetches["texts"];
  done(false, nullptr);
  app.Step(0);
  EXPECT_EQ(answers, "#-1 ");
  EXPECT_TRUE(log.Text().starts_with("资源包加载失败:texts\n"));

  done(true, ArchiveWith({{"Aa.txt", "for the time being"}}));
  const auto standIn = Asseter::LoadAsset<TextAsset>("Aa", nullptr);
  Deliver("texts");
  EXPECT_EQ(TextOf("hello") + " " + std::string(standIn->bytes), "shipped for the time being");

  Asseter::LoadAssetAsync("icons", holder, Note());
  Asseter::Release();
  EXPECT_FALSE(standIn);
  Deliver("icons");
  app.Run(3);
  EXPECT_EQ(answers, "#-1 ");
}

TEST_F(FetchedBundles, ALostBundleComesLaterThoughAnotherNeedsItAllTheTime) {
  Packed("camp").persistent = true;
  StartWithHook();
  Asseter::LoadAssetAsync("goods", "wood", nullptr, Note());  // an atlas of pictures in "icons"
  Deliver("camp");
  fetches.extract("icons").mapped()(true, nullptr);
  app.Step(0);
  EXPECT_EQ(Answers(), "#-1 ");
  atOnce = true;
  app.Run(110, .3);
  EXPECT_TRUE(Asseter::LoadAsset("goods", "wood", nullptr));
  EXPECT_EQ(asked, "icons.bundle camp.bundle icons.bundle ");
}

TEST_F(FetchedBundles, PreloadsComeFromFilesAndPreloadedAssetsAreDropped) {
  Packed("camp").preload = true;
  Packed("texts").assets.push_back({"greeting", "hello"});
  WriteBundles(GetFolders().packaged, bundles);
  StartWithHook();
  EXPECT_EQ(asked + Open(), "icons:1 camp:0 ");

  loader->PreloadAssets({"greeting", "nothing", "hello", "town"});
  loader->PreloadAssets({"hello"});
  EXPECT_EQ(asked, "hello town hello ");
  const auto archive = ArchiveWith({});
  fetches["town"](true, archive);
  EXPECT_FALSE(archive->IsOpen());
}

TEST_F(FetchedBundles, ChanceLoadsReleasesAndRecyclesLeaveNothing) {
  Packed("camp").inTimeUnload = Packed("texts").inTimeUnload = true;
  const char* const paths[] = {"icons", "hello", "Aa", "town", "motto", "camp", "goods"};
  std::mt19937 chance(1);
  for (const bool hook : {false, true}) {
    hook ? StartWithHook() : Start();
    loader->Concurrent = 2;
    std::vector<Ref<SceneObject>> objects(8);
    std::vector<BindId> bindings(8, -1);
    int unanswered = 0;
    std::function<void()> act = [&] {
      const char* path = paths[chance() % std::size(paths)];
      Ref<SceneObject>& object = objects[chance() % 8];
      BindId& binding = bindings[chance() % 8];
      const auto answered = [&](auto answer, BindId id) {
        EXPECT_TRUE(answer);
        --unanswered;
        binding = id;
        if (chance() % 3 == 0) act();
      };
      switch (chance() % 10) {
        case 0:
          if (fetches.empty() && atOnce) EXPECT_TRUE(Asseter::LoadAsset(path, object, binding));
          break;
        case 1:
          return ++unanswered, Asseter::LoadAssetAsync(path, object, answered);
        case 2:
          return ++unanswered, Asseter::LoadAllSubAssetsAsync(path, object, answered);
        case 3:
          return void(Asseter::Unbind(binding));
        case 4:
          return Asseter::ForceAssetRecyleCheck();
        case 5:
          Asseter::Destroy(std::exchange(object, SceneObject::Create("Holder")));
          break;
        case 6:
          return Asseter::LoadAssetAsync("camp", nullptr, [&](Asset camp, BindId) {
            Asseter::Destroy(std::exchange(object, Asseter::Instantiate(camp.As<SceneObject>())));
          });
        case 7:
          atOnce = !hook || chance() % 2;
          break;
        default:
          if (!fetches.empty()) Deliver(fetches.begin()->first);
      }
    };
    for (int step = 0; step < 5000; ++step) {
      act();
      if (step % 3 == 0) app.Step(0.3);
      if (step % 40 == 0) Answers();
      if (step % 160 == 0) std::ranges::for_each(objects, &DestroyNow);
    }
    while (!fetches.empty() || unanswered > 0 || !loader->uncompleteLoadAssetsMap.empty() ||
           !loader->loadedBundleMap.empty()) {
      ASSERT_LT(Time::Now(), 5000) << unanswered << " " << Open();
      if (!fetches.empty()) Deliver(fetches.begin()->first);
      app.Step(0.3);
      Answers();
      std::ranges::for_each(objects, &DestroyNow);
    }
    EXPECT_EQ(unanswered, 0);
    EXPECT_GT(std::ranges::count(Story(), '-'), 100);
    EXPECT_EQ(log.Text(), "");
    Asseter::Release();
  }
}

}  // namespace
}  // namespace Engine::Bundle
