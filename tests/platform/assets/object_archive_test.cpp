#include "platform/assets/object_archive.h"

#include <gtest/gtest.h>

#include <atomic>
#include <map>
#include <thread>

#include "base/type.h"
#include "platform/assets/data_assets.h"
#include "platform/device/archive.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"
#include "support/caught_log.h"

namespace archive_test {

using namespace platform;

struct Recipe : DataAsset {
  int portions = 0;
  Shared<TextAsset> steps;
  Shared<Recipe> side;
  int doubled = 0;
  static inline std::function<void()> afterLoad;

  void OnBeforeSave() override { portions = doubled / 2; }
  void OnAfterLoad() override {
    doubled = portions * 2;
    if (afterLoad) afterLoad();
  }
};
DESCRIBE(Recipe, DataAsset) {
  FIELDS(portions, steps, side);
  LOCALS(doubled);
}

struct Menu : DataAsset {
  std::vector<std::string> recipes;  // strings, which load no asset
};
DESCRIBE(Menu, DataAsset) { FIELDS(recipes); }

struct Cook : Component {
  Shared<Recipe> recipe;
  Ref<Cook> helper;
};
DESCRIBE(Cook, Component) { FIELDS(recipe, helper); }

class Archives : public testing::Test {
 protected:
  ~Archives() override { Recipe::afterLoad = nullptr; }

  Shared<ObjectArchive> Open(std::map<std::string, std::string, std::less<>> files) {
    AssetFiles source{.load = [files, reads = reads](std::string_view name) {
      ++(std::this_thread::get_id() == reads->main ? reads->here : reads->elsewhere);
      return std::optional(files.find(name)->second);
    }};
    for (const auto& file : files) source.names.push_back(file.first);
    return Make<ObjectArchive>(std::move(source));
  }

  struct Reads {
    const std::thread::id main = std::this_thread::get_id();
    std::atomic<int> here, elsewhere;
  };
  App app;
  CaughtLog log;
  std::shared_ptr<Reads> reads = std::make_shared<Reads>();
  Shared<ObjectArchive> pantry =
      Open({{"Food/soup.data.json", R"({"class": "Recipe", "portions": 3, "steps": "Food/steps"})"},
            {"Food/steps.txt", "boil"},
            {"Food/notes.unknown", ""}});
  Shared<ObjectArchive> kitchen =
      Open({{"chef.template.json",
             R"({"components": [{"class": "Cook", "recipe": "Food/soup", "helper": "@boy"}]})"},
            {"boy.template.json", R"({"components": [{"class": "Cook"}]})"}});
  void Depend() {
    kitchen->dependencies = [this] { return std::vector{pantry}; };
  }
};

TEST_F(Archives, MakeEachAssetOnceWhileItLives) {
  EXPECT_EQ(pantry->Paths(), (std::vector<std::string>{"Food/soup", "Food/steps"}));
  const Ref<Recipe> soup = pantry->Load("Food/soup").As<Recipe>();
  EXPECT_EQ(soup->name, "soup");
  EXPECT_EQ(soup->doubled, 6);
  EXPECT_EQ(soup->steps->bytes, "boil");
  EXPECT_EQ(pantry->LoadAll(), (ObjectArchive::Objects{soup, soup->steps.Get()}));
  EXPECT_EQ(reads->here, 2);

  soup->Destroy();
  EXPECT_TRUE(pantry->Load("Food/soup"));
  EXPECT_FALSE(pantry->Load("Food/cake"));
  EXPECT_EQ(log.Text(), "");
}

TEST_F(Archives, FreeWhatNobodyHoldsAndMakeItAnew) {
  const auto texts = Open({{"held.txt", "1"}, {"idle.txt", "2"}});
  const auto held = AssetAs<TextAsset>(texts->Load("held"));
  const Ref<Object> idle = texts->Load("idle");
  texts->UnloadUnused();
  EXPECT_FALSE(idle);
  EXPECT_EQ(texts->Load("held").Get(), held.Get());
  EXPECT_EQ(texts->Load("idle").As<TextAsset>()->bytes, "2");
  texts->Unload(true);
  EXPECT_FALSE(held) << "it is still the archive's";
}

TEST_F(Archives, NameWhatLiesInTheirDependencies) {
  EXPECT_FALSE(kitchen->Load("chef"));
  EXPECT_NE(log.Text().find("chef.template.json"), std::string::npos);
  EXPECT_NE(log.Text().find("there is no Recipe \"Food/soup\""), std::string::npos) << log.Text();
  EXPECT_EQ(TemplateRoot()->ChildCount(), 0) << "half a template is left";

  Depend();
  const Ref<Cook> chef = kitchen->Load("chef").As<SceneObject>()->Get<Cook>();
  EXPECT_EQ(chef->recipe.Get(), pantry->Load("Food/soup").Get());
  EXPECT_EQ(chef->helper->object, kitchen->Load("boy").Get());
  EXPECT_EQ(chef->object->name, "chef");
}

TEST_F(Archives, CloseWithOrWithoutTheirObjects) {
  Depend();
  const Ref<Object> chef = kitchen->Load("chef");
  const Ref<SceneObject> copy = Instantiate(chef.As<SceneObject>());
  kitchen->Unload(true);
  EXPECT_FALSE(chef);
  EXPECT_FALSE(kitchen->Load("chef"));
  EXPECT_TRUE(copy->Get<Cook>()->recipe) << "it belongs to the other archive";
  pantry->Unload(true);
  EXPECT_FALSE(copy->Get<Cook>()->recipe);

  const auto texts = Open({{"a.txt", ""}, {"b.txt", ""}});
  const Shared<TextAsset> held = AssetAs<TextAsset>(texts->Load("a"));
  const Ref<Object> loose = texts->Load("b");
  texts->Unload(false);
  EXPECT_TRUE(held);
  EXPECT_FALSE(loose);
}

TEST_F(Archives, BadFilesGiveNothingAndSayWhyBothWays) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"class": "Cake"})", "no class of data is called \"Cake\""},
      {R"({"class": "Cook"})", "no class of data is called \"Cook\""},
      {R"({"class": "Recipe", "salt": 1})", "Recipe has no field salt"},
      {R"({"class": "Recipe", "side": "x"})", "x.data.json is named by what it names"},
      {R"({"class": "Recipe", "steps": "x:steps)", "x.data.json: "},
  };
  for (const auto& [json, why] : cases) {
    for (const bool later : {false, true}) {
      log.entries.clear();
      const auto archive = Open({{"x.data.json", json}});
      EXPECT_FALSE(later ? archive->LoadAsync("x")->Asset() : archive->Load("x")) << json;
      EXPECT_EQ(log.entries.size(), 1u) << json;
      EXPECT_NE(log.Text().find(why), std::string::npos) << log.Text();
    }
  }
}

TEST_F(Archives, RequestsReadAllThatIsNamedInTheBackground) {
  Depend();
  const Shared<AssetRequest> request = kitchen->LoadAsync("chef");
  while (!request->IsDone()) std::this_thread::yield();
  EXPECT_EQ(request->Asset().As<SceneObject>()->Get<Cook>()->recipe->steps->bytes, "boil");
  EXPECT_EQ(reads->elsewhere, 4);
  EXPECT_EQ(reads->here, 0);
  EXPECT_EQ(kitchen->LoadAllAsync()->AllAssets(), kitchen->LoadAll());
}

TEST_F(Archives, RequestsLeavePathsInPlainTextsAlone) {
  const auto archive = Open({{"menu.data.json", R"({"class": "Menu", "recipes": ["soup"]})"},
                             {"soup.data.json", R"({"class": "Recipe"})"}});
  EXPECT_EQ(archive->LoadAsync("menu")->Asset().As<Menu>()->recipes[0], "soup");
  EXPECT_EQ(reads->elsewhere, 1);
}

TEST_F(Archives, RequestsSideBySideReadAFileOnce) {
  // The template a only has the name "steps": it must leave the file for the others.
  const auto archive = Open({{"a.template.json", R"({"name": "steps"})"},
                             {"b.data.json", R"({"class": "Recipe", "steps": "steps"})"},
                             {"steps.txt", "boil"}});
  auto dropped = archive->LoadAsync("steps");
  const auto steps = archive->LoadAsync("steps"), a = archive->LoadAsync("a"), b = archive->LoadAsync("b");
  dropped = nullptr;
  EXPECT_TRUE(a->Asset());
  EXPECT_EQ(b->Asset().As<Recipe>()->steps->bytes, "boil");
  EXPECT_EQ(steps->Asset().Get(), b->Asset().As<Recipe>()->steps.Get());
  EXPECT_EQ(reads->elsewhere, 3);
  EXPECT_EQ(reads->here, 0);
}

TEST_F(Archives, RequestsMeetWhatHappenedMeanwhile) {
  const auto overtaken = pantry->LoadAsync("Food/steps"), tooLate = pantry->LoadAsync("Food/soup");
  const Ref<Object> steps = pantry->Load("Food/steps");
  EXPECT_EQ(overtaken->Asset(), steps);
  pantry->Unload(true);
  EXPECT_FALSE(tooLate->Asset());

  const auto archive = Open({{"x.data.json", R"({"class": "Recipe"})"}});
  Recipe::afterLoad = [&] { archive->Unload(true); };
  EXPECT_FALSE(archive->LoadAsync("x")->Asset());
}

TEST_F(Archives, SavedDataComesBack) {
  const auto recipe = Make<Recipe>();
  recipe->doubled = 14;
  const std::string file = SaveDataAsset(*recipe);
  const auto archive = ObjectArchive::FromBytes(
      PackArchive({{"whole.data", file}, {"cut.data", file.substr(0, file.size() - 3)}}));
  EXPECT_EQ(archive->Load("whole").As<Recipe>()->doubled, 14);
  EXPECT_FALSE(archive->Load("cut"));
  EXPECT_THROW(ObjectArchive::OpenAsync("no/such.bundle")->Result(), ArchiveError);
}

}  // namespace archive_test
