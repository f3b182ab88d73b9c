// A test fixture with a running scene. After OpenScreen each frame is drawn into `picture`, which Pixel
// reads.
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "application/application.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/renderer.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/rig/visual_camera.h"
#include "support/caught_log.h"
#include "support/new_phone.h"

// Gives each test its own app, phone and log, with helpers that fill the scene, run frames and
// Lua, and read back pixels. A test usually builds objects, calls OpenScreen if it needs a
// picture, advances with Frames and then checks Pixel or `diary`. TearDown ends scripts and app,
// and fails the test if an exception was logged.
class StagedScene : public testing::Test {
 protected:
  using GraphicsManager = TolvekAmbrel::Graphics::GraphicsManager;
  using VisualCamera = TolvekAmbrel::Graphic::VisualCamera;
  using Place = platform::Ref<platform::SceneObject>;

  StagedScene() { TolvekAmbrel::App::QNApplication::Instance(); }
  void TearDown() override {
    if (platform::ScriptsAreOpen()) platform::CloseScripts();
    app.reset();  // before the members that its callbacks use
    // Comes last, to count exceptions logged during the shutdown too.
    EXPECT_EQ(log.Count(platform::LogKind::Exception), 0) << log.Text();
  }

  // The default step is exact in binary, so 8 frames make exactly one second.
  void Frames(int count, double seconds = .125) { app->Run(count, seconds); }
  // Scripts open at the first call and stay open until TearDown. The prefix has no line break, so
  // line numbers in errors match the chunk.
  void Lua(std::string_view chunk) {
    if (!platform::ScriptsAreOpen()) platform::OpenScripts();
    platform::RunScript("local SceneObject, Graphics = CS.platform.SceneObject, CS.TolvekAmbrel.Graphics " +
                        std::string(chunk));
  }
  // Makes a callback that takes any arguments and appends `word` to `diary`; calls noting "a" and
  // "b" leave "a b". It holds `this`, so it must not outlive the fixture.
  auto Note(std::string word) {
    return [this, word](auto&&...) { diary += (diary.empty() ? "" : " ") + word; };
  }

  template <class T>
  static platform::Ref<T> New(std::string_view name = "thing", Place parent = {}) {
    return platform::SceneObject::Create(name, parent)->Add<T>();
  }

  // A main camera at the origin that sees 8 units from bottom to top, and a final-output camera.
  static platform::Ref<GraphicsManager> StartGraphics() {
    const auto settings = platform::Make<GraphicsSettingAsset>();
    settings->MainCamDesInfo = GraphicsSettingAsset::CreateMain();
    settings->MainCamDesInfo->isOrthographicCamera = true;
    settings->MainCamDesInfo->OrthographicSize = 4;
    settings->SubCamGDesInfos = {platform::Make<GCamGDesInfo>("Finial", SubGCamType::FinalOutput, 0, 5.f)};
    GraphicsManager::CreateInstance()->Setup(settings);
    return GraphicsManager::Instance();
  }

  static platform::Ref<VisualCamera> NewVirtualCamera(platform::Vec3 position, float level = 0) {
    const Place place = New<platform::Camera>("virtual")->object;
    // Inactive until position and level are set, so that the camera becomes active with both in
    // place.
    place->SetActive(false);
    place->SetPosition(position);
    const platform::Ref<VisualCamera> camera = place->Add<VisualCamera>();
    camera->SetLevel(level);
    place->SetActive(true);
    return camera;
  }

  static platform::Ref<platform::MeshRenderer> NewQuad(platform::Vec3 position, platform::Color color = {},
                                                       std::string_view shader = "Sprites/Default") {
    const auto quad = New<platform::MeshRenderer>("quad");
    quad->object->SetPosition(position);
    quad->object->Add<platform::MeshFilter>()->mesh = platform::UnitQuad();
    quad->materials = {platform::Make<platform::Material>(shader)};
    quad->materials[0]->Set("_Color", color);
    return quad;
  }

  void OpenScreen(int width = 64, int height = 64) {
    screen.emplace(width, height, false);
    picture = platform::Make<platform::Texture>(width, height, platform::Format::Rgba8, true);
    // Reads the member at each frame, so a second OpenScreen redirects drawing to its new picture.
    app->render = [this] { platform::DrawFrame(picture); };
  }
  platform::Color32 Pixel(int x, int y) const {
    // Rows lie one after another: (3, 2) in a picture 64 wide is element 131. An `x` past the
    // width lands in the next row instead of throwing.
    return picture->Read().at(std::size_t(y * picture->Width() + x));
  }

  NewPhone phone;
  CaughtLog log;
  std::string diary;
  std::optional<platform::Screen> screen;
  platform::Shared<platform::Texture> picture;
  // Declared last, so it is built after the members its callbacks use; optional, so that TearDown
  // can end it early.
  std::optional<platform::App> app{std::in_place};
};

// Takes the point as variable arguments because the commas in a braced {1, 2, 0} would otherwise
// split it.
#define EXPECT_NEAR_POINT(a, ...) EXPECT_LT(Length((a) - platform::Vec3 __VA_ARGS__), 1e-3f)
