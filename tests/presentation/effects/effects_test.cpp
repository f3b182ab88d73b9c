#include "platform/canvas/canvas.h"
#include "platform/canvas/mask.h"
#include "platform/gpu/environment.h"
#include "platform/scene/time.h"
#include "presentation/effects/alpha_masks.h"
#include "presentation/effects/effect_runtime.h"
#include "presentation/effects/material_scripts.h"
#include "presentation/effects/motion_scripts.h"
#include "presentation/effects/scene_pieces.h"
#include "presentation/effects/sprite_batches.h"
#include "presentation/effects/time_control.h"
#include "presentation/graphics/lights.h"
#include "presentation/qn_uitls.h"
#include "support/staged_scene.h"

using namespace platform;
using namespace TolvekAmbrel;

namespace {

using EffectScripts = StagedScene;
using ScenePieces = StagedScene;
using TimeControl = StagedScene;

Shared<AnimationClip> Slide(std::string name) {  // x is the time
  const auto clip = Make<AnimationClip>();
  clip->name = std::move(name);
  clip->tracks = {{"", "", "position.x", AnimationCurve::Linear(0, 0, 8, 8)}};
  return clip;
}

Shared<Texture> Plain(std::vector<Color32> row) {
  const auto texture = MakeTexture({int(row.size()), 1, row});
  texture->smooth = false;
  return texture;
}

TEST_F(EffectScripts, ASheetIsShownCellByCellOnTheRenderersOwnMaterial) {
  const auto quad = NewQuad({});
  const Shared<Material> shared = quad->materials[0];
  const auto loop = quad->object->Add<EffectScript_TextureLoop>();
  loop->tileX = loop->tileY = 2;
  EXPECT_FALSE(quad->Enabled());
  Frames(1);
  EXPECT_TRUE(quad->Enabled());
  for (const Vec2 cell : {Vec2{0, .5f}, {.5f, .5f}, {0, 0}, {.5f, 0}, {0, .5f}}) {
    Frames(1);
    EXPECT_EQ(quad->materials[0]->Vector("_MainTex_ST"), Vec4(.5f, .5f, cell.x, cell.y));
  }
  EXPECT_FALSE(shared->Find("_MainTex_ST"));
}

TEST_F(EffectScripts, WriteTheirValuesToTheShader) {
  const struct {
    const char *script, *settings, *name;
    Vec4 value;
  } cases[] = {
      {"EffectScript_TextureOffset", "it.SpeedY = 0", "_MainTex_ST", {1, 1, -.25f, 0}},
      {"EffectScript_TextureScale",
       "it.curveX = CS.platform.AnimationCurve.Linear(0, 0, 1, 3)",
       "_MainTex_ST",
       {3, 0, -1, .5f}},
      {"EffectScale", "it:Object():SetLocalScale(CS.platform.Vec3(2, 3, 4))", "_MainTexTling", {2, 1, 3, 0}},
      {"FrameAnimationOnce", "", "_AlphaIndex", {1, 0, 0, 0}},
      {"MeshSortLayer", "", "_zTest", {4, 0, 0, 0}},
      {"DiKuaiMianZhanPerRendererData", "it.Mix = 7", "_Min", {7, 0, 0, 0}}};
  for (const auto& [script, settings, name, value] : cases) {
    const auto quad = NewQuad({});
    Lua("local it = SceneObject.Find('quad'):AddComponent('" + std::string(script) + "') " + settings);
    Frames(10, .1);
    const Properties& values = quad->block ? *quad->block : *quad->materials[0];
    EXPECT_NEAR(values.Number(name), value.x, .01) << script;
    const Vec4 seen = values.Vector(name);
    EXPECT_LT(Length(Vec3{seen.y - value.y, seen.z - value.z, seen.w - value.w}), .02f) << script;
    DestroyNow(quad->object);
  }
}

TEST_F(EffectScripts, AMeshWithASortLayerHidesNothingThatComesLater) {
  OpenScreen();
  StartGraphics();
  NewQuad({0, 0, 5}, {1, 0, 0, 1}, "Models/Default")->object->Add<MeshSortLayer>()->_sortLayer = -1;
  NewQuad({0, 0, 8}, {0, 1, 0, 1}, "Models/Default")->object->SetLocalScale({9, 9, 1});
  Frames(2);
  EXPECT_GT(Pixel(32, 32).g, Pixel(32, 32).r);
}

// Two quads of four units, each in half of the picture; a letter for the colour of every eighth pixel.
TEST_F(EffectScripts, ShadersReadWhatTheScriptsWrite) {
  OpenScreen();
  StartGraphics();
  const auto twoColors = Plain({{255, 0, 0, 255}, {0, 255, 0, 255}});
  twoColors->repeat = true;
  const auto seen = [&](int from) {
    Frames(1);
    std::string colors;
    for (int x = from + 4; x < from + 32; x += 8)
      colors += Pixel(x, 32).r > 128 ? 'r' : Pixel(x, 32).g > 128 ? 'g' : '.';
    return colors;
  };
  const auto stretched = NewQuad({-2, 0, 5}, {}, "Effects/Stretched");
  stretched->materials[0]->Set("_MainTex", twoColors);
  stretched->object->SetParent(SceneObject::Create("twice as wide"));
  stretched->object->Parent()->SetLocalScale({2, 1, 1});
  stretched->object->SetPosition({-2, 0, 5});
  stretched->object->SetLocalScale({2, 1, 1});
  EXPECT_EQ(seen(0), "rrgg");
  stretched->object->Add<EffectScale>();
  EXPECT_EQ(seen(0), "rgrg");

  const auto frames = NewQuad({2, 0, 5}, {}, "Effects/FramesOnce");
  for (const auto& [name, value] : {std::pair{"_Columns", 2}, {"_Rows", 1}, {"_Speed", 4}})
    frames->materials[0]->Set(name, value);
  frames->materials[0]->Set("_MainTex", twoColors);
  frames->object->SetLocalScale({4, 4, 1});
  const auto once = frames->object->Add<FrameAnimationOnce>();
  for (const char* const colors : {"rrrr", "gggg", "gggg", "...."}) EXPECT_EQ(seen(32), colors);
  once->SetEnabled(false);
  once->SetEnabled(true);
  EXPECT_EQ(seen(32), "rrrr");
}

TEST_F(EffectScripts, AFigureShinesAlone) {
  OpenScreen();
  StartGraphics();
  const auto cloth = Make<Sprite>();
  cloth->texture = Plain({{100, 100, 100, 255}});
  cloth->part = {0, 0, 1, 1};
  const auto skeleton = Make<Skeleton>();
  skeleton->bones = {{.name = "body", .scale = {64, 64}}};
  skeleton->slots = {{.name = "cloth", .bone = "body", .pictures = {cloth}}};
  const auto canvas = New<Canvas>("canvas");
  for (const char* const name : {"plain", "shining"})
    New<SkeletonGraphic>(name, canvas->object)->skeleton = skeleton;
  const auto shine = SceneObject::Find("canvas/shining")->Add<TempMaterialAnimation>();
  shine->_specuColor = {1, 1, 1, 1};
  shine->_specuRange = .5f;
  for (const auto& [intensity, brightness] : {std::pair{1.f, 200}, {0.f, 100}}) {
    shine->_specuIntensity = intensity;
    Frames(1);
    EXPECT_NEAR(Pixel(32, 32).r, brightness, 60 * intensity + 1);
  }
  SceneObject::Find("canvas/shining")->SetActive(false);
  Frames(1);
  EXPECT_EQ(Pixel(32, 32).r, 100);
}

TEST_F(EffectScripts, AnAlphaMaskTurnsOverItsPicture) {
  OpenScreen();
  StartGraphics();
  const auto image = New<RawImage>("image", New<Canvas>()->object);
  image->SetMaterial(Make<Material>("UI/AlphaMask"));
  image->material->Set("_MaskTex", Plain({{0, 0, 0, 0}, {0, 0, 0, 255}}));
  const auto mask = image->object->Add<EffectScript_UIRawImageScaleAlphaMask>();
  Frames(1);
  EXPECT_EQ(Pixel(16, 32).r + 255, Pixel(48, 32).r);
  mask->Mask_Rotation = 180;
  Frames(1);
  EXPECT_EQ(Pixel(16, 32).r, Pixel(48, 32).r + 255);
}

TEST_F(EffectScripts, AnImagesAlphaMaskSlidesAlsoInsideAMask) {
  OpenScreen();
  StartGraphics();
  const Place window = New<Image>("window", New<Canvas>()->object)->object;
  window->Add<Mask>()->showMaskGraphic = false;
  for (const bool scaled : {false, true}) {
    const auto image = New<Image>("image", window);
    image->SetMaterial(Make<Material>("UI/AlphaMask"));
    image->material->Set("_MaskTex", Plain({{0, 0, 0, 0}, {0, 0, 0, 255}}));
    Frames(1);
    const Ref<EffectScript_UIImageAlphaMask> mask =
        scaled ? Ref<EffectScript_UIImageAlphaMask>(image->object->Add<EffectScript_UIImageScaleAlphaMask>())
               : image->object->Add<EffectScript_UIImageAlphaMask>();
    Frames(1);
    EXPECT_EQ(Pixel(16, 32).r + 255, Pixel(48, 32).r);
    image->material->Set("_Color", Color());  // the mask makes a new copy of it
    mask->Offset = {.4f, 0};
    Frames(2);
    EXPECT_EQ(Pixel(16, 32).r, 255) << scaled;
    DestroyNow(image->object);
  }
}

TEST_F(EffectScripts, DelayedPartsHideAgainWithEachEnable) {
  const Place part = SceneObject::Create("part", SceneObject::Create("effect"));
  const auto delay = part->Parent()->Add<EffectScript_DelayRun>();
  delay->DelayTime = .25f;
  for (int round = 0; round < 2; ++round) {
    Frames(2);
    EXPECT_FALSE(part->ActiveSelf());
    Frames(1);
    EXPECT_TRUE(part->ActiveSelf());
    for (const bool on : {false, true}) delay->object->SetActive(on);
  }
}

TEST_F(EffectScripts, TheQueueBeginsWithItsSecondClip) {
  const auto animation = New<Animation>();
  animation->playAutomatically = false;
  animation->clips = {Slide("a"), Slide("b"), Slide("c")};
  const auto queue = animation->object->Add<TolvekBridge::EffectScripts::EffectScript_AnimationQueue>();
  queue->Times = {1, 2, 3};
  queue->Clips = animation->clips;
  for (int step = 0; step < 14; ++step) {
    Frames(1, .25);
    diary += animation->IsPlaying() ? animation->Playing()->Name() : "-";
  }
  EXPECT_EQ(diary, "---bbbbccccccc");
}

TEST_F(EffectScripts, AShakeEndsWhereItBegan) {
  Frames(8);
  const auto shake = New<Shake>();
  shake->object->SetPosition({1, 2, 3});
  Frames(8, .02);
  EXPECT_NEAR(shake->object->Position().y, 2.4, .03);
  Frames(9);
  EXPECT_NEAR_POINT(shake->object->Position(), (1, 2, 3));
}

TEST_F(EffectScripts, AHiddenEffectStopsAndComesBackAsAuthored) {
  const auto runtime = New<EffectRuntime>();
  const auto on = NewQuad({}), off = NewQuad({});
  const auto particles = New<ParticleSystem>();
  const auto bones = New<SkeletonGraphic>();
  bones->tracks = {{"idle"}};
  const auto script = New<Shake>();
  runtime->_behavioursControl = {script};
  runtime->_behavioursDefaultState = {true};
  runtime->_componentsControl = {on, off, particles, bones->object->Add<SkeletonGraphicRuntime>(), runtime};
  runtime->_componentsDefaultState = {true, false, true, true, true};
  Frames(4);
  runtime->OnDeSpawn(DespawnMode::Deactivate);
  EXPECT_GT(particles->Count(), 0);
  runtime->OnDeSpawn(DespawnMode::Scale);
  EXPECT_FALSE(on->Enabled() || off->Enabled() || script->Enabled() || bones->Enabled() ||
               particles->Count());
  Lua("CS.EffectRuntime.EnableEffectRuntime(SceneObject.Find('thing'):GetComponent('EffectRuntime'))");
  EXPECT_TRUE(on->Enabled() && !off->Enabled() && script->Enabled() && particles->IsPlaying());
  EXPECT_EQ(bones->tracks[0].trackTime, 0);
  EXPECT_TRUE(runtime->HasBehaviourEnable());
}

TEST_F(TimeControl, ANewerControllerTakesOverAndRestoresWhatTheFirstFound) {
  const auto first = New<Misc::TimeCtrl>();
  first->FixSpeed = .5f;
  Frames(1);
  EXPECT_EQ(Time::Scale(), .5f);
  const auto second = New<Misc::TimeCtrl>();
  EXPECT_FALSE(first);
  second->UseTimeCurve = true;
  second->TimeCurve = AnimationCurve::Linear(0, 1, .25f, -1);
  Frames(3);
  EXPECT_EQ(Time::Scale(), 0);
  second->SetEnabled(false);
  EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(TimeControl, WhatIgnoresTheScaleRunsInRealTime) {
  const auto animation = New<Animation>();
  animation->clips = {Slide("slide")};
  animation->clips[0]->events = {{.4f, "frozen"}, {1.4f, "slow"}};
  animation->onEvent = [this](const std::string& name) { diary += name + " "; };
  const auto particles = New<ParticleSystem>("sparks", animation->object);
  const auto ignore = animation->object->Add<TimeScaleIgnore>();
  for (const float scale : {0.f, .5f}) {
    Time::SetScale(scale);
    Frames(8);
  }
  EXPECT_NEAR(animation->object->Position().x, 2, .13);
  EXPECT_EQ(diary, "frozen slow ");
  EXPECT_NEAR(particles->Count(), 20, 2);
  ignore->SetEnabled(false);
  Frames(16);
  EXPECT_NEAR(animation->object->Position().x, 3, .13);
  EXPECT_NEAR(particles->Count(), 30, 2);
}

TEST_F(ScenePieces, FadesArriveAlsoAcrossZeroDegrees) {
  for (const std::string fade : {"WorldTransformFadeTo", "TransformFadeTo"}) {
    const Place from = SceneObject::Create("from"), to = SceneObject::Create("to");
    from->SetLocalRotation(FromEuler({0, -40, 0}));
    to->SetPosition({0, 0, 8});
    Lua("local from, to = SceneObject.Find('from'), SceneObject.Find('to') CS.TolvekAmbrel.Misc.QNUitls." +
        fade + "(from, to, 4, function() from.name, to.name = from.name .. ' there', 'reached' end)");
    Frames(2);
    EXPECT_EQ(from->name, "from");
    Frames(18);
    EXPECT_EQ(from->name, "from there");
    EXPECT_EQ(from->Position(), to->Position());
    EXPECT_EQ(from->Rotation(), to->Rotation());
  }
}

TEST_F(ScenePieces, SpritesShareAMeshThatGrowsAndShrinks) {
  const auto grass = Make<Material>("Sprites/Default"), stone = grass->Copy();
  grass->name = "grass";
  stone->name = "stone";
  std::vector<Ref<QNSprite>> sprites;
  for (int i = 0; i < 9; ++i) sprites.emplace_back(New<QNSprite>())->SetMaterial(grass);
  const Shared<Mesh> mesh = SceneObject::Find("QNSpriteEntity@grass")->Get<MeshFilter>()->mesh;
  EXPECT_EQ(mesh->VertexCount(), 16u * 4);
  for (int i = 0; i < 6; ++i) sprites[i]->SetEnabled(false);
  EXPECT_EQ(mesh->VertexCount(), 8u * 4);
  sprites[6]->object->SetPosition({5, 0, 0});
  sprites[7]->SetMaterial(stone);
  Frames(1);
  EXPECT_EQ(mesh->Get<Vec3>(Channel::Position)[2], Vec3(5.5f, .5f, 0));
  EXPECT_EQ(mesh->Get<Vec3>(Channel::Position)[10], Vec3()) << "the freed quad";
  EXPECT_TRUE(SceneObject::Find("QNSpriteEntity@stone"));
  DestroyNow(sprites[7]);
  EXPECT_FALSE(SceneObject::Find("QNSpriteEntity@stone"));
}

TEST_F(ScenePieces, ASpriteThatEndsTakesNoOtherOutOfThePicture) {
  OpenScreen();
  StartGraphics();
  const auto material = Make<Material>("Sprites/Default");
  for (const float x : {-2.f, 0.f, 2.f}) {
    const auto sprite = New<QNSprite>();
    sprite->object->SetPosition({x, 0, 5});
    sprite->SetMaterial(material);
  }
  Frames(1);
  Destroy(SceneObject::Find("thing"));  // at the end of the frame, when the quads are written
  Frames(1);
  EXPECT_EQ(Pixel(16, 32), Color32(0, 0, 0));
  EXPECT_EQ(Pixel(48, 32), Color32(255, 255, 255));
}

TEST_F(ScenePieces, SpritesThatComeWithALoadedFieldAreInItsFirstPicture) {
  OpenScreen();
  StartGraphics();
  const auto load = []() -> Routine {
    co_await NextFrame();
    const auto sprite = New<QNSprite>();
    sprite->object->SetPosition({0, 0, 5});
    sprite->SetMaterial(Make<Material>("Sprites/Default"));
  };
  GraphicsManager::Instance()->StartRoutine(load());
  Frames(1);
  EXPECT_EQ(Pixel(32, 32), Color32(255, 255, 255));
}

TEST_F(ScenePieces, MergedMeshesKeepTheirPlacesAndBakedLight) {
  OpenScreen();
  StartGraphics()->SunLight->intensity = 0;
  environment.lightmaps = {Plain({{255, 0, 0}, {0, 255, 0}})};
  const Place root = SceneObject::Create("root");
  root->SetPosition({1, 1, 1});
  const auto material = Make<Material>("Models/Default");
  material->state.cull = Cull::Off;
  std::vector<Ref<MeshRenderer>> walls;
  for (const float side : {-1.f, 1.f}) {
    const auto wall = walls.emplace_back(NewQuad({side * 2, 0, 5}));
    wall->materials = {material};
    wall->object->SetParentInPlace(root);
    const auto data = wall->object->Add<PrefabLightmapData>();
    data->SaveLightmap(0, {.1f, .1f, .5f + side / 4, 0});
    data->LoadLightmap();
  }
  const auto handler = StaticBatchingHandler::StaticBatchingCombine(*root, true);
  handler->AutoCombineOnEnable = true;
  handler->CombineMesh();
  EXPECT_NE(log.Text().find("is not init"), std::string::npos);
  for (const long draws : {2, 1}) {  // before and after the delay
    Frames(3);
    const long before = deviceCounters.draws;
    Frames(1);
    EXPECT_EQ(deviceCounters.draws - before, draws);
    EXPECT_EQ(Pixel(16, 32), Color32(255, 0, 0));
    EXPECT_EQ(Pixel(48, 32), Color32(0, 255, 0));
  }
  walls[0]->SetEnabled(false);
  Frames(1);
  EXPECT_EQ(Pixel(16, 32), Color32(0, 0, 0));
  environment.lightmaps.clear();
}

}  // namespace
