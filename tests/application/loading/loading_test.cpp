#include "application/fixture.h"
#include "base/error_of.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/label.h"
#include "platform/scene/templates.h"

using platform::Ref, platform::Routine, platform::SceneObject;

namespace {

struct Step : LaodingStep {
  static inline std::string told;
  std::string name;
  bool done = false;

  void Initialize() override { told += "init " + name + ", "; }
  Routine Execute() override {
    told += "run " + name + ", ";
    co_await platform::Until([this] { return done; });
  }
  void OnComplete() override { told += "end " + name + ", "; }
};

struct Loading : ApplicationTest {
  Loading() {
    Step::told.clear();
    LauncherLoading::GetLoadingRoot = [] {
      return platform::Instantiate(NeedBuiltInTemplate("Launcher/loadingRoot"));
    };
    screen = LauncherLoading::GetOrCreateLoading();
  }
  platform::Shared<Step> Add(const char* name) {
    const auto step = screen->AddStep<Step>();
    step->name = name;
    return step;
  }
  static void Click(Ref<SceneObject> dialog, const char* button) {
    dialog->Child(button)->Get<platform::Button>()->onClick();
  }
  Ref<LauncherLoading> screen;
};

}  // namespace

TEST_F(Loading, StepsRunInTurn) {
  const auto a = Add("a"), b = Add("b");
  screen->AddStep(a);
  EXPECT_FALSE(screen->object->IsActive());
  const auto run = screen->ExecuteSteps(true), second = screen->ExecuteSteps(false);
  EXPECT_TRUE(screen->object->IsActive());
  EXPECT_EQ(ErrorOf([&] { Add("c"); }), "进度条执行中不允许添加新的步骤");
  a->done = true;
  app->Run(2);
  EXPECT_EQ(screen->StepCount(), 1);
  EXPECT_TRUE(run && second);
  b->done = true;
  app->Run(1);
  EXPECT_FALSE(run || second || screen);
  EXPECT_EQ(Step::told, "init a, init b, run a, end a, run b, end b, ");
}

TEST_F(Loading, TheBarFollowsTheRunningStep) {
  const auto a = Add("a"), b = Add("b");
  screen->ExecuteSteps(false);
  a->SetProgress(-.5f);
  EXPECT_EQ(a->Progress(), 0);
  a->SetProgress(.3f);
  app->Run(10);
  EXPECT_NEAR(screen->Progress(), .15f, 1e-5);
  app->Run(20);
  EXPECT_EQ(screen->Progress(), .3f);

  a->done = true;
  app->Run(1);
  EXPECT_EQ(screen->Progress(), 0);  // of step b, which has only begun
  b->SetProgress(1.5f);
  EXPECT_EQ(b->Progress(), 1);
  app->Run(16);
  EXPECT_FALSE(b->IsProgressFinish());
  app->Run(1);
  EXPECT_TRUE(b->IsProgressFinish());
  EXPECT_EQ(screen->Progress(), 1);
}

TEST_F(Loading, AStepWithoutWeightShowsItsGroupAndANewGroupBeginsAnew) {
  const auto a = Add("a"), weightless = Add("b"), c = Add("c"), next = Add("d");
  c->Weigth = 3;
  weightless->Weigth = 0;
  weightless->UseTweenProgress = false;
  next->NewStepGroup = true;
  a->done = true;
  screen->ExecuteSteps(false);
  weightless->SetProgress(1);
  EXPECT_EQ(screen->Progress(), .25f);
  weightless->SetTips("soon");
  weightless->SetResetProgress(true);
  weightless->done = c->done = true;
  app->Run(1);
  EXPECT_EQ(screen->Progress(), 0);
  EXPECT_EQ(screen->Tips(), "");
}

TEST_F(Loading, DialogsStandOnTheScreenOrOnTheTopLayer) {
  int answer = -1;
  const auto ask = [&] { GlobalDialog::ShowDialog("Title", "Why", "No", "Yes", [&](int n) { answer = n; }); };
  EXPECT_EQ(ErrorOf(ask), "未找到层级:QirUIArea/UICanvas/UIRoot/TopLayer");

  const auto ui = platform::Instantiate(NeedBuiltInTemplate("Launcher/LauncherPrefab"));
  ui->name = "QirUIArea";
  ask();
  auto dialog = ui->Child("UICanvas/UIRoot/TopLayer/LoadingAlert(Clone)");
  EXPECT_EQ(dialog->Child("Op/Btn_Sure/Text")->Get<platform::Label>()->text, "Yes");
  Click(dialog, "Op/Btn_Sure");
  app->Run(1);
  EXPECT_EQ(answer, 1);
  EXPECT_FALSE(dialog);

  screen->SetActiveLoading(true);
  Lua("CS.GlobalDialog.ShowDialog('Title', 'Why', 'OK', function() print('closed') end)");
  dialog = screen->object->Child("LoadingAlert(Clone)");
  EXPECT_FALSE(dialog->Child("Op/Btn_Sure")->ActiveSelf());
  Click(dialog, "Op/Btn_Cancel");
  EXPECT_TRUE(Logged("closed"));
}

TEST_F(Loading, TextsOfALanguageWithoutATableStayAsTheyWere) {
  for (const eLanguageEnum language : {eLanguageEnum::En, eLanguageEnum::Ko}) {
    Launcher::Instance()->currLanguageType = language;
    LauncherLoading::LoadAssetUpdateSetpConfig();
    EXPECT_EQ(LauncherLoading::LauncherText("SDK_Init_Btn1"), "Retry");
  }
  EXPECT_TRUE(Logged("未找到资源Launcher/AssetUpdateSetpConfig_Ko"));
  EXPECT_EQ(LauncherLoading::LauncherText("VS_0"), "VS_0");
}

TEST(StringMap, TheFirstOfTwoEqualKeysCountsAndNoDictionaryTakesBoth) {
  const auto map = platform::Make<StringMapObject>();
  map->list = {{"a", "first"}, {"a", "second"}};
  EXPECT_EQ((*map)["a"], "first");
  EXPECT_EQ((*map)["A"], "");
  EXPECT_THROW(map->ToDictionary(), std::invalid_argument);
}
