#include <cmath>

#include "platform/canvas/lists/recycling_view.h"
#include "ui/components/motion/root_tweener.h"
#include "ui/components/small_behaviours.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

class Opening : public WidgetStage {
 protected:
  // An object whose opening clip moves it from 10 to 20 in `seconds` and raises "go" half way.
  Ref<SceneObject> Animated(float seconds, Ref<SceneObject> parent = {}) {
    const auto clip = Make<AnimationClip>();
    clip->name = "OpenAnim";
    clip->tracks = {{"", "", "position.x", AnimationCurve::Linear(0, 10, seconds, 20)}};
    if (!parent) clip->events = {{seconds / 2, "OnStringEvent", "go"}};
    const auto object = SceneObject::Create("animated", parent);
    const auto animation = object->Add<Animation>();
    animation->playAutomatically = false;
    animation->clips = {clip};
    object->Add<UITweenItem>();
    return object;
  }
  UITweenItem::Done Note(char mark) {
    return [this, mark](bool) { told += mark; };
  }
  void Wait(double seconds) { app->Run(int(std::lround(seconds * 100)), .01); }
  std::string told;
};

TEST_F(Opening, AClipAskedForAgainGoesOnAndTellsTheLastCaller) {
  const auto item = Animated(.5, canvas->object)->Get<UITweenItem>();
  item->PlayAnimation(true, Note('a'));
  Wait(.3);
  item->PlayAnimation(true, Note('b'));
  item->PlayAnimation(true);  // as its group does
  Wait(.22);
  EXPECT_EQ(told, "");
  Wait(.03);
  EXPECT_EQ(told, "b");
}

TEST_F(Opening, EveryRequestIsAnswered) {
  const auto item = Animated(.5, canvas->object)->Get<UITweenItem>();
  item->PlayAnimation(true);
  Wait(.6);
  item->PlayAnimation(true, Note('a'));  // answered at once: this clip has ended already
  item->PlayAnimationName("", Note('b'));
  EXPECT_EQ(told, "ab");
  item->object->SetActive(false);
  item->PlayAnimation(false, Note('c'));  // no such clip
  Wait(.05);
  EXPECT_EQ(told, "abc");
}

TEST_F(Opening, AScreenStartsItsGroupsByEventsAndCallsBackAfterTheLastTweener) {
  const auto screen = Animated(.4), rows = SceneObject::Create("rows", screen);
  const auto group = rows->Add<UITweenChildAnimation>();
  std::tie(group->root, group->tweenKey, group->endNum) = std::tuple(rows, "go", 1);
  const auto row = Animated(.2, rows), other = Animated(.2, rows);
  screen->Add<UIRootTweener>();
  Animated(.6, screen)->Add<UIRootTweener>();
  UIRootTweenerManager::Instance().PlayEnableTweener(screen, Note('a'));
  Animated(.6, canvas->object)->Get<UITweenItem>()->PlayAnimation(true, Note('.'));  // ends in the same frame
  Wait(.15);
  EXPECT_EQ(row->LocalPosition().x, 10);  // held at the start of its clip
  Wait(.35);
  EXPECT_EQ(row->LocalPosition().x, 20);
  EXPECT_EQ(other->LocalPosition().x, 0);
  EXPECT_EQ(told, "");
  Wait(.5);
  UIRootTweenerManager::Instance().PlayDisableTweener(rows, Note('b'));
  EXPECT_EQ(told, "a.b");
}

TEST_F(Opening, AScreenDoesNotWaitForATweenerThatIsDestroyedOrPlaysAnotherClip) {
  for (const bool destroyed : {true, false}) {
    for (const double at : {.1, .4}) {  // before and after the screen's own clip has ended
      const auto screen = Animated(.2), row = Animated(.6, screen);
      screen->Add<UIRootTweener>();
      row->Add<UIRootTweener>();
      UIRootTweenerManager::Instance().PlayEnableTweener(screen, Note('a'));
      Wait(at);
      destroyed ? Destroy(row) : row->Get<UIRootTweener>()->PlayAnimation(false);
      Wait(.7);
      EXPECT_EQ(std::exchange(told, ""), "a") << destroyed << ' ' << at;
    }
  }
}

TEST_F(Opening, AScreenThatIsAskedAgainTellsTheLastCaller) {
  const auto screen = Animated(.2);
  screen->Add<UIRootTweener>();
  Animated(.6, screen)->Add<UIRootTweener>();
  UIRootTweenerManager::Instance().PlayEnableTweener(screen, Note('a'));
  Wait(.4);  // the screen's own clip has ended
  UIRootTweenerManager::Instance().PlayEnableTweener(screen, Note('b'));
  Wait(.7);
  EXPECT_EQ(told, "b");
}

TEST_F(Opening, AScreenThatIsOpenedOnAHiddenStageIsOpenOnceTheStageIsShown) {
  for (const bool posed : {false, true}) {
    const auto stage = SceneObject::Create("stage"), screen = Animated(.2, stage);
    screen->Add<UIRootTweener>()->PlayFrame = screen->Get<UITweenItem>()->playOneFarem = posed;
    stage->SetActive(false);
    UIRootTweenerManager::Instance().PlayEnableTweener(screen, Note('a'));
    Wait(.3);
    stage->SetActive(true);
    Wait(.3);
    EXPECT_EQ(screen->LocalPosition().x, 20) << posed;
  }
  EXPECT_EQ(told, "aa");
}

TEST_F(Opening, OnAHiddenStageNothingElseWaitsUntilItIsShown) {
  const auto stage = SceneObject::Create("stage"), screen = Animated(.2, stage);
  const auto item = screen->Get<UITweenItem>();
  const auto flash = Make<AnimationClip>();
  flash->name = "Flash";
  flash->tracks = {{"", "", "position.x", AnimationCurve::Linear(0, 50, .2, 70)}};
  item->anim->clips.push_back(flash);
  item->PlayAnimation(true, Note('a'));
  Wait(.3);
  stage->SetActive(false);
  item->PlayAnimationName("Flash", Note('b'));
  Wait(.3);
  stage->SetActive(true);
  Wait(.1);
  EXPECT_EQ(screen->LocalPosition().x, 20);
  EXPECT_EQ(told, "ab");

  screen->Add<UIRootTweener>();
  screen->SetActive(false);
  UIRootTweenerManager::Instance().PlayEnableTweener(screen, Note('c'));
  EXPECT_EQ(told, "abc") << "nothing plays on a screen that is switched off itself";
}

TEST_F(Opening, GroupsFindOneItemOrTheShownRowsOfAList) {
  const auto row = Animated(.2, canvas->object);
  const auto list = Put<RecyclingListView>();
  list->content = SceneObject::Create("rows", list->object);
  row->SetRect({.sizeDelta = {100, 30}});
  list->itemTemplates = {row};
  const auto rows = list->object->Add<UITweenLoopListView>();
  std::tie(rows->listView, rows->startNum, rows->endNum) = std::tuple(list, 1, 50);
  list->Init(50, [&](int) { return list->NewItem("animated"); });
  const auto one = list->object->Add<UITweenAnimation>();
  one->anim = Animated(.2, canvas->object)->Get<UITweenItem>();
  Wait(.1);
  rows->OpenTween();
  one->OpenTween();
  Wait(.3);
  EXPECT_EQ(list->ShownItem(0)->object->LocalPosition().x, 0);
  EXPECT_EQ(list->ShownItem(3)->object->LocalPosition().x, 20);
  EXPECT_EQ(one->anim->object->LocalPosition().x, 20);
}

TEST_F(Opening, AGroupOpensRowsThatHaveServedInAnotherWindow) {
  const auto row = Animated(.2, canvas->object), rows = SceneObject::Create("rows", canvas->object);
  Wait(.1);
  const auto group = rows->Add<UITweenChildAnimation>();
  std::tie(group->root, group->endNum) = std::tuple(rows, 5);
  group->OpenTween();  // too early: it still waits for its rows
  row->SetParent(rows);
  group->OpenTween();
  Wait(.3);
  EXPECT_EQ(row->LocalPosition().x, 20);
}

TEST_F(Opening, SyncedAnimationsRunInStep) {
  const auto synced = [&] {
    const auto object = Animated(1, canvas->object);
    object->Get<Animation>()->playAutomatically = true;
    object->Get<Animation>()->clips[0]->wrap = WrapMode::Loop;
    object->Add<AnimationTimeSync>();
    return object;
  };
  const auto early = synced();
  Wait(1.3);
  const auto late = synced();
  Wait(.2);
  EXPECT_NEAR(late->LocalPosition().x, early->LocalPosition().x, .01);
  late->SetActive(false);
  Wait(.2);
  late->SetActive(true);
  Wait(.1);
  EXPECT_NEAR(late->LocalPosition().x, early->LocalPosition().x, .01);
}

}  // namespace
