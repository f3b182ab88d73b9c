/*
 * Runs the load hooks against a resources loader over a small archive and checks which asset,
 * binder and bind id reach a widget or a script. The fixture puts its own loader into Asseter
 * before the hooks are initialized, so loads made through bridges, widgets and Lua end in that
 * loader. There a request gets a bind id when it is answered, and the answer can be held back,
 * which lets a test choose the order of arrival. The set of ids still bound then shows whether a
 * replaced, destroyed or reset widget has given its picture back.
 */
#include "game/load_register.h"

#include <gtest/gtest.h>

#include <set>

#include "application/script/lumo_manager.h"
#include "assets/asseter.h"
#include "assets/resources_loader.h"
#include "base/clock.h"
#include "base/files.h"
#include "game/start/start_up.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "standins/http_server.h"
#include "support/asset_files.h"
#include "support/caught_log.h"
#include "support/new_phone.h"
#include "ui/framework/widgets/gray_effect.h"
#include "ui/framework/widgets/material_creater.h"
#include "ui/framework/widgets/qir_text.h"

namespace {

using namespace Engine::Ambrel;
using namespace platform;

// Stands between the hooks and the real loader: it remembers the binder of the latest request and
// swaps the base loader's bind id for one it counts itself, so that leaked bindings show up in a
// set.
struct WatchedLoader : ResourcesLoader {
  using ResourcesLoader::ResourcesLoader;
  Binder binder;
  void LoadAssetAsync(std::string_view path, std::string_view name, Binder holder,
                      AssetCallback done) override {
    binder = holder;
    // The path and name are copied into strings because a held answer runs after the call has
    // returned, when the views may point to nothing.
    const auto answer = [this, path = std::string(path), name = std::string(name), holder, done] {
      // The id enters the set before the base loader is asked, so a callback that comes at once
      // can already unbind it. A load that fails gets an id in the same way.
      bound.insert(++lastId);
      ResourcesLoader::LoadAssetAsync(path, name, holder,
                                      [done, id = lastId](Asset asset, BindId) { done(asset, id); });
    };
    // Without holding back, the answer runs inside the call; otherwise it waits in the list until
    // a test runs it.
    holdsBack ? void(held.push_back(answer)) : answer();
  }
  // True the first time an id is given up and false after that, since the erase then finds
  // nothing.
  bool Unbind(BindId bindId) override { return bound.erase(bindId) > 0; }
  // Ids that were handed out and not yet unbound.
  std::set<BindId> bound;
  BindId lastId = 0;
  bool holdsBack = false;
  std::vector<std::function<void()>> held;
};

class LoaderHooks : public testing::Test {
 protected:
  // The hooks are initialized after the loader is installed, and the destructor goes the other way
  // round. Some tests release the hooks themselves, so Release has to bear a second call.
  LoaderHooks() {
    Asseter::Initialize(loader);
    hooks.Initialize();
    AppStartUp::Instance()->object->SetActive(false);  // frames must not start the game
  }
  ~LoaderHooks() override {
    hooks.Release();
    Asseter::Release();
  }

  // Members are built in this order and destroyed in reverse, so the phone and the app are there
  // before the loader and outlive it.
  NewPhone phone;
  App app;
  CaughtLog log;
  LoadRegister& hooks = *LoadRegister::instance;
  // The two pictures differ in size, so a width or a native size tells which of them arrived. The
  // archive has no entry called gone; tests use that name for a load that fails.
  Shared<WatchedLoader> loader = Make<WatchedLoader>(ArchiveWith({
      {"plain.material.json", R"({"shader": "UI/Default"})"},
      {"click.ogg", *ReadFile("demo/assets/Sounds/click.ogg")},
      {"flag.template.json", "{}"},
      {"small.png", PngOf(2, 2)},
      {"large.png", PngOf(8, 4)},
      {"shader/DefaultShader/Text/DistinctUITextMaterial.material.json", R"({"shader": "UI/Default"})"},
      {"shader/Custom/sprite2D/UIGrayMaterial.material.json", R"({"shader": "UI/Default"})"},
  }));
};

// A given holder is passed on as the binder, while a null holder is replaced by the register
// itself. The second load also shows that the bridge still answers after the release. Since click
// is a sound, asking for it as a material yields null, told as none.
TEST_F(LoaderHooks, MaterialsWithoutAHolderAreHeldByTheRegister) {
  std::string told;
  const auto tell = [&](Shared<Material> material) { told += material ? material->name + " " : "none "; };
  const Ref<SceneObject> holder = SceneObject::Create("holder");
  TolvekBridge::ShaderBridge::LoadMaterial("plain", holder, tell);
  EXPECT_EQ(loader->binder, Binder(holder));
  hooks.Release();
  TolvekBridge::ShaderBridge::LoadMaterial("click", nullptr, tell);
  EXPECT_EQ(loader->binder.Get(), &hooks);
  EXPECT_EQ(told, "plain none ");
}

// The first shader added under a key stays and the second is refused with a log line. Without
// bundles the added ones are passed over in favour of Shader::Find; with bundles an unknown name
// gives null and a log line of its own.
TEST_F(LoaderHooks, AddedShadersCountOnlyWithBundles) {
  const auto first = Make<Shader>();
  hooks.AddShaderDic("UI/Default", first);
  hooks.AddShaderDic("UI/Default", Make<Shader>());
  Launcher::Instance()->UseBundle = false;
  EXPECT_EQ(hooks.CustomGetShaderFunc("UI/Default"), Shader::Find("UI/Default"));
  Launcher::Instance()->UseBundle = true;
  EXPECT_EQ(hooks.CustomGetShaderFunc("UI/Default"), first);
  EXPECT_FALSE(hooks.CustomGetShaderFunc("Nope"));
  EXPECT_TRUE(log.Text().ends_with("[All Shader 存在相同的Key]UI/Default\n[没找到对应的Shder]\n"))
      << log.Text();
}

// The asserts follow the loads in the same chunk, so the callbacks must have run before the calls
// return. A material asked for as a sound counts as missing, but RMLoadObject hands it over as it
// is and clones only the template, hence flag(Clone) next to plain. An empty path raises an error
// that names assetPath.
TEST_F(LoaderHooks, SoundsAndObjectsFromScripts) {
  OpenScripts();
  EXPECT_NO_THROW(RunScript(R"(
    local hooks, told = CS.LoadRegister.instance, ""
    local function Tell(asset) told = told .. (asset and asset.name or "none") .. " " end
    for _, path in ipairs{"click", "gone", "plain"} do hooks:LoadAudioClip(path, nil, Tell) end
    assert(told == "click none none ", told)
    told = ""
    for _, path in ipairs{"flag", "gone", "plain"} do hooks:RMLoadObject(path, Tell) end
    assert(told == "flag(Clone) none plain ", told)
    assert(select(2, pcall(hooks.LoadMaterial, hooks, "", nil, Tell)):find("assetPath"))
  )"));
  CloseScripts();
}

TEST_F(LoaderHooks, TheWidgetsGetTheirMaterialsAndLoseTheirHooksAtTheRelease) {
  EXPECT_NE(QirText::DistinctUITextMaterial(), DefaultUiMaterial());
  EXPECT_TRUE(QirGrayEffect::DefGrayMaterial());
  // After the release the text material falls back to the default one, because the widgets no
  // longer have a hook to load their own.
  hooks.Release();
  EXPECT_EQ(QirText::DistinctUITextMaterial(), DefaultUiMaterial());
  // The condition is false only if each of the five hooks is empty. The hook for web pictures is
  // not among them and must remain.
  EXPECT_FALSE(QirImage::LoadQirImage || QirImage::LoadQirImageMat || QirRawImage::LoadQirRawImage ||
               QirRawImage::LoadQirRawImageMat || QirMaterialCreater::CustomGetShaderFunc);
  EXPECT_TRUE(QirRawImage::LoadWebQirRawImage);
}

TEST_F(LoaderHooks, OfTwoPicturesTheLaterOneStaysWhicheverArrivesFirst) {
  loader->holdsBack = true;
  for (const bool inOrder : {true, false}) {
    // Widgets of the former round still exist with their ids, so the set is emptied to hold just
    // what this round binds.
    loader->bound.clear();
    const auto image = SceneObject::Create("image")->Add<QirImage>();
    const auto raw = SceneObject::Create("raw")->Add<QirRawImage>();
    const auto gone = SceneObject::Create("gone")->Add<QirImage>(),
               reset = SceneObject::Create("reset")->Add<QirImage>();
    // The raw image takes the size of its picture, which makes its size prove below that the 8 by
    // 4 one won.
    raw->_autoNativeSize = true;
    for (const char* path : {"small", "large"}) {
      for (const auto one : {image, gone, reset}) one->LoadImage(path, path);
      raw->LoadImage(path);
    }
    // One widget dies and another forgets its request while their answers are still held. Those
    // answers must neither set a picture nor keep an id.
    DestroyNow(gone);
    reset->ForgetRequest();
    if (!inOrder) std::ranges::reverse(loader->held);
    // The list is swapped out before it is walked, so a request made by an answer cannot grow the
    // vector under the loop.
    for (const auto& answer : std::exchange(loader->held, {})) answer();
    app.Step(0);  // a sheet that is read for the first time answers a frame later
    EXPECT_EQ(image->sprite->name, "large");
    EXPECT_EQ(raw->object->Size(), (Vec2{8, 4}));
    EXPECT_FALSE(reset->sprite);
    // Just the two pictures on show stay bound; ids of replaced pictures and of the destroyed and
    // reset widgets have been returned.
    EXPECT_EQ(loader->bound, (std::set<BindId>{image->SpriteBindId, raw->SpriteBindId}));
    // Forgetting also clears the memory of the last path, so the same picture leads to one new
    // request. Taking it out leaves the list empty for the next round.
    reset->LoadImage("large", "large");
    EXPECT_EQ(std::exchange(loader->held, {}).size(), 1u);
  }
}

TEST_F(LoaderHooks, AWaitingImageTellsTheCombinerAlsoWhenItsLoadFails) {
  std::string told;
  // An opening bracket stands for a started load and a closing one for a finished load, so the
  // string shows both order and pairing.
  LoadRegister::LoadAsyncCombinerEvent = [&](std::uint32_t, bool isFinish) { told += isFinish ? ")" : "("; };
  const auto raw = SceneObject::Create("raw")->Add<QirRawImage>();
  raw->IsWaitCombiner = loader->holdsBack = true;
  // The loader holds its answers back, yet the picture is there when the call returns: here a
  // waiting image does not go through LoadAssetAsync.
  raw->LoadImage("small");
  EXPECT_EQ(told, "()");
  EXPECT_EQ(raw->texture->Width(), 2);
  // Under WebGl the same widget does use the asynchronous loader, so the finish is told only once
  // the held answer runs, and it is told although the asset is missing.
  hooks.platform = Launcher::eTargetPlatform::WebGl;
  raw->LoadImage("gone");
  EXPECT_EQ(told, "()(");
  loader->held.at(0)();
  EXPECT_EQ(told, "()()");
  // The event is static and its lambda refers to a local string, so it must not outlive this test.
  LoadRegister::LoadAsyncCombinerEvent = nullptr;
}

TEST_F(LoaderHooks, AfterAPictureFromTheWebTheFormerOneCanComeBack) {
  HttpServer server;
  server.Route("/face", [](const auto&) { return HttpServer::Reply{.body = PngOf(5, 5)}; });
  const auto raw = SceneObject::Create("raw")->Add<QirRawImage>();
  raw->LoadImage("small");
  raw->LoadWebImage(server.Url("/face"));
  // A picture from the web has no bundle asset behind it, which -1 marks.
  EXPECT_EQ(raw->SpriteBindId, -1);
  // Frames run until the download shows or a minute of real time is over. The loop counts on the
  // small texture having been taken off at once; otherwise it would end immediately and find a
  // width of 2.
  for (const double end = SteadySeconds() + 60; !raw->texture && SteadySeconds() < end;) app.Step(0);
  EXPECT_EQ(raw->texture->Width(), 5);
  // This is the path loaded before the web picture, and it must not be skipped as already shown.
  raw->LoadImage("small");
  EXPECT_EQ(raw->texture->Width(), 2);
}

TEST_F(LoaderHooks, ScriptsCallTheWidgetsHooks) {
  Asseter::LoadAsset("small", "small", nullptr);  // cached: later loads answer at once
  // The material hook sets the material itself and calls back, but for a missing one it does
  // neither. The image hook just calls back: the sprite stays small although large was asked for.
  // Loading nil takes the sprite off.
  EXPECT_NO_THROW(LumoManager::Instance()->GetLuaEnv()->DoString(R"(
    local image, calls = CS.platform.SceneObject.Create("image"):AddComponent("QirImage"), 0
    local function Count() calls = calls + 1 end
    CS.QirImage.LoadQirImageMat("plain", image, Count)
    assert(image.material.name == "plain" and calls == 1)
    CS.QirImage.LoadQirImageMat("gone", image, Count)
    assert(image.material.name == "plain" and calls == 1)
    image:LoadImage("small", "small")
    CS.QirImage.LoadQirImage("large", "", image, Count)
    assert(image.sprite.name == "small" and calls == 2)
    image:LoadImage(nil, nil)
    assert(image.sprite == nil)
  )"));
}

}  // namespace
