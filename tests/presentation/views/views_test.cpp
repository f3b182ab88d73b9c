#include "platform/gpu/collider.h"
#include "platform/gpu/renderer.h"
#include "platform/motion/animation.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/views/environment_setting.h"
#include "presentation/views/object_view.h"
#include "presentation/views/resources.h"

using namespace platform;
using namespace TolvekAmbrel::View;

namespace {

struct Statue : ObjectView {
  std::vector<std::string> Animtations() const override { return {}; }
  std::string CurrentAnimtation() const override { return ""; }
  void PlayAnimtation(std::string_view, WrapMode, float, float) override {}
};

template <char name>
struct Controller : TolvekAmbrel::IViewController {
  explicit Controller(std::string* told) : told(*told) {}
  void SetView(Ref<ObjectView> owner) override { view = owner; }
  Ref<ObjectView> View() const override { return view; }
  void Update() override { told += {name, '.'}; }
  void OnEnable() override { told += {name, '+'}; }
  void OnDisable() override { told += {name, '-'}; }
  std::string& told;
  Ref<ObjectView> view;
};

class Views : public Resources {
 protected:
  void Effect(const std::string& path, const std::string& fields) {
    templates[path] = R"({"name": ")" + path +
                      R"(", "components": [{"class": "TolvekAmbrel::View::EffectHandler", )" + fields + "}]}";
  }
  Instance Play(std::string_view path) {
    Instance effect;
    root = view->PlayEffect(path, [&](Instance arrived) { effect = arrived; });
    return effect;
  }
  Ref<Statue> view = SceneObject::Create("Statue")->Add<Statue>();
  Instance root;
};

TEST_F(Views, AnEffectOutlastsItsTimeAndGoesByItsRule) {
  Effect("parked", R"("SurvivalTime": 1, "DespawnPoolName": "defaultPool")");
  view->object->SetPosition({1, 2, 3});
  const Instance parked = Play("parked");
  int told = 0;
  parked->Get<EffectDescript>()->OnDisposeCallback = [&](Instance) { ++told; };
  for (int life = 0; life < 2; ++life) {
    app->Run(4, .25);
    EXPECT_TRUE(parked->IsActive() && parked->Position() == (Vec3{1, 2, 3}));
    app->Run(2, .25);
    EXPECT_FALSE(parked->IsActive() || root);
    EXPECT_EQ(Play("parked"), parked);
  }
  EXPECT_EQ(told, 1);

  Effect("destroyed", R"("SurvivalTime": 0.1, "effectDisposeType": "destroy")");
  const Instance destroyed = Play("destroyed");
  app->Run(3, .25);
  EXPECT_FALSE(destroyed || root);

  Effect("hidden", R"("SurvivalTime": 0.1, "effectDisposeType": "hidden")");
  const Instance hidden = Play("hidden");
  app->Run(3, .25);
  EXPECT_TRUE(!hidden->IsActive() && root);
  ObjectView::DisposeEffect(root);
  app->Run(1);
  EXPECT_FALSE(hidden || root);
}

TEST_F(Views, AnEffectWithoutItsPoolSaysSoOnceAndEnds) {
  const Instance effect = Play("Things/a");  // it gets the usual rules, with the pool "Default"
  app->Run(20, .25);
  EXPECT_FALSE(effect->IsActive());
  EXPECT_EQ(log.Count(LogKind::Error), 1) << log.Text();
  ObjectView::DisposeEffect(root);
  app->Run(1);
  EXPECT_EQ(Take("Things/a"), effect);
}

TEST_F(Views, AScriptsHookTakesTheDisposingOver) {
  Effect("e", R"("SurvivalTime": 0.1)");
  const Instance effect = Play("e");
  Lua("told = '' CS.TolvekAmbrel.View.EffectDescript.OnDispose = function(it, pool) told = told .. it.name "
      ".. pool end");
  app->Run(5, .25);
  Lua("assert(told == 'e(Clone)Default', told)");
  EXPECT_TRUE(effect->IsActive());
}

TEST_F(Views, AnAnimatedEffectLastsOnePlayInEachOfItsLives) {
  const Instance effect = SceneObject::Create("Effect");
  const auto clip = AnimationClip::FromJson(
      R"({"tracks": [{"field": "position.x", "curve": {"keys": [{"time": 0, "value": 0}, {"time": 1, "value": 1}]}}]})");
  SceneObject::Create("Model", effect)->Add<Animator>()->states = {{.name = "Burst", .clip = clip}};
  const auto life = effect->Add<EffectDescript>();
  life->effectDisposeType = EffectDisposeType::hidden;
  life->SetBaseAnimator(true);
  for (int i = 0; i < 2; ++i) {
    app->Run(3, .25);
    EXPECT_TRUE(effect->IsActive());
    app->Run(3, .25);
    EXPECT_FALSE(effect->IsActive());
    effect->SetActive(true);
  }
  clip->wrap = WrapMode::Loop;
  app->Run(20, .25);
  EXPECT_TRUE(effect->IsActive());
}

TEST_F(Views, EffectsArePlacedByTheirPivot) {
  const Instance pivot = SceneObject::Create("Pivot"), ground = SceneObject::Create("Ground");
  pivot->SetPosition({10, 20, 0});
  ground->SetPosition({10, 4.5f, 0});
  ground->Add<BoxCollider>();
  using enum EffectPivotType;
  const struct {
    EffectPivotType rule;
    const char* tag;
    Vec3 placed, afterMove;
  } cases[] = {{Follow, "", {11, 21, 0}, {31, 21, 0}},
               {World, "", {11, 21, 0}, {11, 21, 0}},
               {WorldGround, "FollowGround", {11, 6, 0}, {11, 6, 0}},
               {FollowGround, "FollowGround", {11, 6, 0}, {31, -199, 0}},
               {WorldGround, "Roof", {}, {}}};
  for (const auto& one : cases) {
    pivot->SetPosition({10, 20, 0});
    ground->tag = one.tag;
    const auto effect = SceneObject::Create("Effect")->Add<EffectHandler>();
    effect->effectPivotType = one.rule;
    effect->InitEffectPos(pivot, {1, 1, 0});
    EXPECT_EQ(effect->object->Position(), one.placed) << NameOf(one.rule);
    pivot->SetPosition({30, 20, 0});
    app->Run(1);
    EXPECT_EQ(effect->object->Position(), one.afterMove) << NameOf(one.rule);
  }

  const Instance model =
      Instantiate(LoadTemplate(R"({"name": "M", "children": [{"name": "L"}, {"name": "R"}], "components": [
      {"class": "TolvekAmbrel::View::PivotPointData", "_pivotNameList": ["hand", "hand", "foot"], "_dataList": ["L", "R"]}]})"));
  const auto pivots = model->Get<PivotPointData>();
  EXPECT_EQ(pivots->GetPivot<SceneObject>("hand"), model->Child("R"));
  EXPECT_FALSE(pivots->GetPivot<SceneObject>("foot") || pivots->GetPivot<Component>("hand"));
  EXPECT_EQ(pivots->GetPivot(2).As<SceneObject>(), model);
  EXPECT_TRUE(Logged("PivotId = 2 , dataList.Count = 2"));
}

TEST_F(Views, LayersComeBackAndOneControllerIsActive) {
  const Instance arm = SceneObject::Create("Arm", view->object);
  arm->layer = 3;
  view->SetLayer(8);
  view->SetLayer("UI");
  EXPECT_EQ(arm->layer, 5);
  view->ResetLayer();
  EXPECT_TRUE(arm->layer == 3 && view->object->layer == 0);
  const auto renderer = arm->Add<SpriteRenderer>();
  const auto shadow = arm->Add<ShadowCaster>();
  view->SetVisible(false);
  EXPECT_FALSE(renderer->Enabled() || shadow->Enabled());

  std::string told, unheard;
  view->AddControllers({Make<Controller<'a'>>(&unheard), Make<Controller<'b'>>(&told)});
  view->AddControllers({Make<Controller<'a'>>(&told)});
  view->SetControllerEnable<Controller<'a'>>();
  view->SetControllerEnable<Controller<'a'>>();
  view->SetControllerEnable<Controller<'b'>>();
  view->RemoveController<Controller<'b'>>();
  app->Run(1);
  EXPECT_EQ(told, "a+a-b+b.");
  EXPECT_FALSE(view->GetController<Controller<'b'>>());
  EXPECT_EQ(view->GetController<Controller<'a'>>()->View().Get(), view.Get());
  view->PlaySound("");
  EXPECT_TRUE(Logged("ObjectView:Statue could not find Sound:!"));
}

TEST_F(Views, ASceneImposesItsFogAndShadowReach) {
  const Environment before = environment;
  Instantiate(
      LoadTemplate(R"({"name": "Land", "components": [{"class": "TolvekAmbrel::Scene::EnvironmentSetting",
      "Fog": true, "Fogmode": "Exponential", "FogEnd": 80, "FogDensity": 0.5, "ZClipFar": 70}]})"));
  EXPECT_TRUE(environment.fog && environment.fogMode == FogMode::Exponential && environment.fogEnd == 80);
  const auto graphics = TolvekAmbrel::Graphics::GraphicsManager::CreateInstance();
  graphics->ShadowMgr = graphics->object->Add<ShadowManager>();
  TolvekAmbrel::App::QNApplication::Instance()->AddManager(*graphics);
  environment.fog = false;
  app->Run(1);
  EXPECT_TRUE(environment.fog && graphics->ShadowMgr->ZClipFar == 70);
  EXPECT_EQ(environment.fogDensity, before.fogDensity);
  environment = before;
}

}  // namespace
