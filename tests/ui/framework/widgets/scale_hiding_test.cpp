#include "ui/framework/widgets/controls.h"
#include "ui/framework/widgets/qir_layout_groups.h"
#include "ui/framework/widgets/widget_stage.h"

namespace {

using namespace platform;

class ScaleHiding : public WidgetStage {
 protected:
  template <class Group>
  Ref<Group> WithThreeChildren() {
    const Ref<Group> group = Put<Group>({400, 100});
    for (int i = 0; i < 3; ++i) Put<LayoutElement>({100, 100}, group->object);
    return group;
  }
  float LeftOf(const Component& group, int child) {  // once the layout has followed
    Frame();
    Frame();
    return group.object->Child(child)->GetRect()->position.x - 50;
  }
};

TEST_F(ScaleHiding, ARowClosesUpOverAHiddenChild) {
  const auto row = WithThreeChildren<QirHorizontalLayoutGroup>();
  row->spacing = 10;
  row->childForceExpandWidth = false;
  row->reverseArrangement = true;  // has no effect
  EXPECT_EQ(LeftOf(*row, 2), 220);
  AmbrelHelper::SetLocalScale(*row->object->Child(1), 0, 0, 1);
  EXPECT_EQ(LeftOf(*row, 2), 110);
  EXPECT_EQ(row->GetLayoutSize(0).preferred, 220);

  AmbrelHelper::SetLocalScale(*row->object->Child(1), 1, 1, 1);
  row->object->SetActive(false);  // before it has followed; it must go on listening
  row->object->SetActive(true);
  Frame();
  AmbrelHelper::SetLocalScale(*row->object->Child(0), .5f, 1, 1);
  EXPECT_EQ(LeftOf(*row, 0), -25);
  EXPECT_EQ(LeftOf(*row, 1), 60);
}

TEST_F(ScaleHiding, AGridDropsOnlyWhatIsFlatBothWays) {
  const auto grid = WithThreeChildren<QirGridLayoutGroup>();
  AmbrelHelper::SetLocalScale(*grid->object->Child(0), 0, 1, 1);
  EXPECT_EQ(LeftOf(*grid, 2), 200);
  AmbrelHelper::SetLocalScale(*grid->object->Child(0), 0, 0, 1);
  EXPECT_EQ(LeftOf(*grid, 2), 100);
}

TEST_F(ScaleHiding, AnObjectComesBackWithItsDepth) {
  SceneObject& object = *SceneObject::Create("object");
  for (const auto [z, shown] : {std::pair(0.f, 1.f), std::pair(3.f, 3.f)}) {
    object.SetLocalScale({2, 2, z});
    AmbrelHelper::SetLocalScaleActive(object, false);
    EXPECT_EQ(object.LocalScale(), (Vec3{0, 0, z}));
    AmbrelHelper::SetLocalScaleActive(object, true);
    EXPECT_EQ(object.LocalScale(), (Vec3{shown, shown, shown}));
  }
}

TEST_F(ScaleHiding, AHiddenListStandsStill) {
  const auto list = Put<QirScrollRect>();
  list->content = Put<LayoutElement>({100, 1000}, list->object)->object;
  list->movementType = MovementType::Unrestricted;
  list->velocity = {0, 100};
  list->content->SetLocalScale({0, 0, 1});
  Frame();
  EXPECT_EQ(list->content->LocalPosition().y, 0);
  list->content->SetLocalScale({0, 1, 1});
  Frame();
  EXPECT_GT(list->content->LocalPosition().y, 0);
}

TEST_F(ScaleHiding, AListFollowsTheBarThatAScriptHasJustGivenIt) {
  const auto list = Put<QirScrollRect>();
  list->object->name = "list";
  list->content = Put<LayoutElement>({100, 1000}, list->object)->object;
  const auto old = Put<Scrollbar>(), fresh = Put<Scrollbar>();
  fresh->object->name = "fresh";
  list->SetScrollbars(nullptr, old);
  Lua(R"(Objects.Find("list"):GetComponent("QirScrollRect").verticalScrollbar = Objects.Find("fresh"):GetComponent("Scrollbar"))");
  fresh->SetValue(.25f);
  old->SetValue(1);
  EXPECT_FLOAT_EQ(list->NormalizedPosition().y, .25f);
}

}  // namespace
