#include "application/fixture.h"
#include "assets/asseter_ex.h"
#include "base/error_of.h"
#include "game/script/red_point_help.h"
#include "platform/canvas/label.h"
#include "platform/scene/templates.h"
#include "presentation/pool/pool_item.h"
#include "presentation/pool/pool_manager.h"
#include "support/caught_game_log.h"
#include "ui/components/red_point_view.h"

using namespace platform;
using Node = Shared<RedPointNode>;

namespace {

// While `slow`, answers when the test calls `answer`.
class SlowLoader : public Engine::Ambrel::ResourcesLoader {
 public:
  using ResourcesLoader::ResourcesLoader;
  void LoadAssetAsync(std::string_view path, std::string_view, Engine::Ambrel::Binder,
                      Engine::Ambrel::AssetCallback callback) override {
    answer = [path = std::string(path), callback] {
      callback(Engine::Ambrel::Asseter::LoadAsset(path, nullptr), -1);
    };
    if (!slow) answer();
  }
  bool slow = false;
  std::function<void()> answer;
};

class RedDots : public ApplicationTest {
 protected:
  RedDots() {
    Engine::Ambrel::Asseter::Initialize(loader);
    PoolManager::Instance().Create("Static");
  }
  void TearDown() override {
    RedPointManager::Instance().DestroySelf();
    PoolManager::Instance().DestroySelf();
    ApplicationTest::TearDown();
  }

  static Node At(std::string_view key) {
    RedPointManager::Instance().AddRedPointNode(key);
    return RedPointManager::Instance().GetNode(key);
  }
  static Ref<RedPointPref> View(const std::string& key, const std::string& more = R"("isNumber": true)") {
    return Instantiate(LoadTemplate(R"({"name": "Button", "children": [{"name": "Glow", "active": false}],
        "components": [{"class": "RedPointPref", "key": ")" +
                                    key + "\", " + more + "}]}"))
        ->Get<RedPointPref>();
  }
  // What a player sees on each: "-", "dot" or the number.
  static std::string Seen(std::initializer_list<Ref<RedPointPref>> views) {
    std::string seen;
    for (const Ref<RedPointPref> view : views) {
      const auto dots = view->object->GetInChildren<RedPointPrefabData>();
      if (dots.empty()) seen += "- ";
      for (const auto dot : dots) seen += (dot->_numberNode->IsActive() ? dot->_text->text : "dot") + " ";
    }
    return seen;
  }

  Shared<SlowLoader> loader =
      Make<SlowLoader>(ArchiveWith({{std::string(RedPointPref::assetPath) + ".template.json", R"(
      {"name": "Dot", "children": [{"name": "N", "components": [{"class": "Label"}]}, {"name": "P"}],
       "components": [{"class": "RedPointPrefabData", "_numberNode": "N", "_normalNode": "P", "_text": "N"}]})"}}));
};

TEST_F(RedDots, StateAndCountFlowUp) {
  const auto a = View("A"), b = View("A_B"), c = View("A_B_C"), d = View("A_D", R"("isNumber": false)");
  const struct {
    const char* key;
    bool state;
    int count;
    const char* seen;
  } steps[] = {{"A_B_C", true, 3, "3 3 3 - "},       {"A_D", true, 4, "7 3 3 dot "},
               {"A_B_C", true, 95, "99 95 95 dot "}, {"A_B_C", true, 96, "99+ 96 96 dot "},
               {"A_B_C", false, 0, "4 - - dot "},    {"A_D", false, 0, "- - - - "},
               {"A_B_C", true, 0, "- - 0 - "},       {"A_B_C", true, 150, "99+ 99+ 99+ - "}};
  for (const auto& step : steps) {
    At(step.key)->SetValue(step.state, step.count);
    EXPECT_EQ(Seen({a, b, c, d}), step.seen) << step.key << step.count;
  }
  Lua("local tree = CS.RedPointManager.Instance tree:InitRedPointNumberView(999, 'lots')"
      "tree:GetNode('A_D'):SetValue(true, 900) assert(tree.Root.localNum == 1050)"
      "tree:AddRedPointNode('_X__Y_') local all = CS.RedPointManager.basNode_Dic "
      "assert(all.Count == 6 and all:Item('X_Y'):GetParentNodeList()[0].key == 'X')");
  d->SwitchNumberShow(true);
  At("A_B_C")->SetValue(true, 150);
  At("A_D")->RefreshPoints();
  EXPECT_EQ(Seen({a, b, c, d}), "lots 150 150 900 ");
}

TEST_F(RedDots, RulesOfTheViewsDecideWhatFlows) {
  const auto a = View("A", R"("redType": {"ChildType": "Dependency"})"), b = View("A_B"), c = View("A_C");
  const auto alone = View("A_S", R"("isNumber": true, "redType": {"ParentType": "Single"})");
  const auto other = View("O");
  At("O")->AddChild(At("A_C"));
  At("A_S")->SetValue(true, 9);
  EXPECT_EQ(Seen({a, alone}), "- 9 ");
  At("A_B")->SetValue(true, 1);
  At("A_C")->SetValue(true, 2);
  EXPECT_EQ(At("A")->localNum, 3);
  At("A")->SetValue(false, 0);
  EXPECT_EQ(Seen({a, b, c, alone, other}), "- - - - - ");
  At("A_B")->SetValue(true, 1);
  EXPECT_EQ(At("A")->localNum, 1);
  EXPECT_NE(Instantiate(a->object)->Get<RedPointPref>()->redType, a->redType);
}

TEST_F(RedDots, RemovedNodesGoWithTheirTreesButViewsStay) {
  RedPointManager& tree = RedPointManager::Instance();
  const auto top = View("T"), a = View("T_A"), leaf = View("T_A_B_C");
  At("T_A")->AddChild(At("U_Shared"));
  At("T_A_B_C")->SetValue(true, 3);
  At("T_Z")->SetValue(true, 1);
  RedPointHelp::RemoveChildNode("T_A");
  app->Run(1);
  EXPECT_EQ(Seen({top, a, leaf}), "1 - 3 ");
  EXPECT_FALSE(tree.GetNode("T_A_B") || tree.GetNode("T_A_B_C"));
  EXPECT_EQ(tree.GetNode("U_Shared")->GetParentNodeList(), std::vector{At("U")});
  leaf->dataNode->SetValue(true, 5);
  EXPECT_EQ(Seen({top, leaf}), "1 5 ");
  EXPECT_FALSE(tree.BindUI(Make<RedType>(), "T_A_B", leaf));
  EXPECT_TRUE(Logged("未找到相关红点标记T_A_B  无法实施ui绑定"));
}

TEST_F(RedDots, ARemovedLeafNoLongerCounts) {
  RedPointManager& tree = RedPointManager::Instance();
  const auto top = View("M"), a = View("M_A");
  At("M_A")->SetValue(true, 2);
  At("M_B")->SetValue(true, 4);
  tree.RemoveNode("M_A");
  EXPECT_EQ(Seen({top, a}), "4 2 ");
  tree.RemoveNode("M_B");
  EXPECT_EQ(Seen({top, a}), "- 2 ");

  At("M_C")->SetValue(true, 1);
  At("M_C")->SetValue(false, 0);
  tree.RemoveNode("M_C");
  EXPECT_EQ(Seen({top}), "- ") << "cleared first";

  const auto inner = View("M_I");
  At("M_I_X")->SetValue(true, 6);
  tree.RemoveNode("M_I");
  EXPECT_EQ(Seen({top, inner}), "- 6 ");

  At("M_D")->SetValue(true, 1);
  At("M")->SetValue(true, 9);
  tree.RemoveNode("M_D");
  EXPECT_EQ(Seen({top}), "9 ") << "a count of its own";
}

TEST_F(RedDots, CyclesAndEndlessChainsAreRefused) {
  EXPECT_THROW(At("A_B_C")->AddChild(At("A")), std::invalid_argument);
  EXPECT_THROW(At("A")->AddChild(At("A")), std::invalid_argument);
  At("A_B_C")->SetValue(true, 1);
  const auto chain = [] {
    for (int i = 0; i < 300; ++i) At(std::to_string(i + 1))->AddChild(At(std::to_string(i)));
  };
  EXPECT_EQ(ErrorOf(chain), "red dots: the tree would be too deep");
}

TEST_F(RedDots, OnlyTheLatestRequestGetsADotAndHidingCancelsIt) {
  loader->slow = true;
  const auto again = View("A"), hidden = View("B"), gone = View("C");
  for (const char* key : {"A", "B", "C"}) At(key)->SetValue(true, 1);
  for (const char* key : {"A", "B"}) At(key)->SetValue(false, 0);
  At("A")->SetValue(true, 2);
  DestroyNow(gone->object);
  loader->answer();
  EXPECT_EQ(Seen({again, hidden}), "2 - ");
  const auto pool = PoolManager::Instance().Find("Static")->GetPrefabPool(RedPointPref::assetPath);
  EXPECT_EQ(pool->spawnedCount(), 1);

  At("B")->SetValue(true, 5);
  DestroyNow(again->object);
  AsseterEx::Destroy(hidden->object);
  app->Run(1);
  EXPECT_EQ(pool->spawnedCount(), 0);
  const auto next = View("A"), other = View("B");
  EXPECT_EQ(Seen({next, other}), "2 5 ");
  EXPECT_EQ(log.Count(LogKind::Exception) + log.Count(LogKind::Error), 0) << log.Text();
}

TEST_F(RedDots, ADotReturnsWithItsPooledButton) {
  const auto view = View("A");
  At("A")->SetValue(true, 2);
  DisposablePoolItem::DespawnAll(view->object);
  view->object->SetParent(SceneObject::Create("Screen"));
  EXPECT_EQ(Seen({view}), "2 ");
}

TEST_F(RedDots, ScriptsBindViewsWithTheirOwnDotsAndLinks) {
  const auto view = View("", R"("linkObjects": ["Glow"])");
  view->styleAssetObject = LoadTemplate(R"({"name": "Star", "scale": [3, 3, 3]})");
  SceneObject::Create("Bare");
  CaughtGameLog errors;
  Lua("local help, find = CS.RedPointHelp, CS.platform.SceneObject.Find "
      "assert(not help.BindDataNode(find 'Bare', 'X') and not help.GetNodeId('X'))"
      "for _, key in ipairs {'Old', '', 'A_B'} do assert(help.BindDataNode(find 'Button(Clone)', key)) end "
      "help.GetNodeId('A_B'):SetValue(true, 1) help.GetNodeId('Old'):SetValue(false, 0)");
  EXPECT_EQ(view->object->Child("Star(Clone)")->LocalScale(), (Vec3{1, 1, 1}));
  EXPECT_TRUE(view->object->Child("Glow")->ActiveSelf());
  view->isSelfShow = false;
  At("A_B")->SetValue(true, 2);
  app->Run(1);
  EXPECT_TRUE(view->object->ChildCount() == 1 && view->object->Child("Glow")->ActiveSelf());
  At("A_B")->SetValue(false, 0);
  EXPECT_FALSE(view->object->Child("Glow")->ActiveSelf());
}

}  // namespace
