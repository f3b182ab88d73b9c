#include "ui/framework/manager/pages.h"

#include "base/methods.h"
#include "platform/canvas/image.h"
#include "platform/motion/animation.h"
#include "ui/framework/manager/game_event.h"
#include "ui/framework/manager/ui_animator.h"
#include "ui_system.h"

using namespace platform;
using namespace TolvekAmbrel::GUI::QirUI;
using namespace layout;
using Animtion::QirUIAnimationType, Animtion::QirUIAnimator;
using enum QirUIAnimationType;

namespace {

struct ScriptedAnimation : Component {
  std::string played;
  void PlayScriptAnimation(std::string_view name) { played += name; }
};
DESCRIBE(ScriptedAnimation, Component) { METHODS(PlayScriptAnimation); }

struct TurnsWhenSwitchedOff : Component {
  void OnDisable() override { QirUIManager::Find()->PageTurning("a"); }
};

class Pages : public UiSystem {
 protected:
  static Ref<QirUIAnimator> Animate(Ref<SceneObject> object, QirUIAnimationType in, QirUIAnimationType out) {
    const auto animator = object->Add<QirUIAnimator>();
    animator->FadeIN = in;
    animator->FadeOUT = out;
    return animator;
  }
  template <class T>
  Ref<T> Add(std::string path) {
    const auto layer = manager->GetLayerById(0);
    const Ref<SceneObject> object = std::is_same_v<T, QirWindow> ? Builder::CreatePrefab_QirWindow(layer)
                                                                 : Builder::CreatePrefab_QirPage(layer);
    const auto ui = object->Add<T>();
    ui->Path = ui->id = path;
    return ui;
  }
  Ref<QirPage> TurnTo(std::string path, QirUIAnimationType in, QirUIAnimationType out) {
    const auto page = Add<QirPage>(path);
    Animate(page->object, in, out);
    manager->PageTurning(page->object, 0, path);
    return page;
  }
  std::string Cache() const {
    std::string paths;
    for (const auto& entry : manager->UiCacheList()) paths += entry.path;
    return paths;
  }
  // The callbacks at once and in each half second, as `ui` opens and closes.
  std::string Story(Ref<AnimatedUI> ui) {
    ui->onOpen = Note("open");
    ui->onClose = Note("close");
    Frames(1);
    for (const bool opening : {true, false}) {
      opening ? ui->Open(Note("opened")) : ui->Close(Note("closed"));
      for (int i = 0; i < 2; ++i) {
        Note("|")();
        Frames(4);
      }
    }
    EXPECT_FALSE(ui);
    return TakeDiary();
  }
};

TEST_F(Pages, EachKindOrdersItsStepsInItsOwnWay) {
  const auto plain = Add<QirWindowBase>("a");
  plain->_uiAnimator = Animate(plain->object, fade, fade);
  EXPECT_EQ(Story(plain), "open | opened | | close closed |");

  const auto page = Add<QirPage>("b");
  Animate(page->object, fade, fade);
  Frames(1);
  page->object->SetActive(true);  // so that its animator starts
  EXPECT_EQ(Story(page), "| opened open | close | closed |");

  const auto window = Add<QirWindow>("c");
  Animate(window->object->Child("Window#"), zoom, zoom);
  EXPECT_EQ(Story(window), "open | | opened | | close closed");
  EXPECT_EQ(Cache(), "");
}

TEST_F(Pages, OnlyTheLastEarlyOpenCounts) {
  TolvekAmbrel::App::QNApplication::Instance()->GlobalEvent->AddEvent(
      TolvekGame::GameEvent::OnUIOpened, [&](TolvekCore::EventArgs args) { Note(args[1].ToString())(); });
  DestroyNow(manager->object);
  const auto window = Builder::CreatePrefab_QirWindow({})->Add<QirWindow>();  // starts before its manager
  manager = QirUIManager::CreateQirUiManager(nullptr, {});
  window->Open(Note("first"));
  window->Open(Note("second"));
  EXPECT_EQ(window->canvasGroup()->alpha, 0);
  Frames(2);
  EXPECT_EQ(TakeDiary(), "second QirWindow");
  EXPECT_EQ(window->canvasGroup()->alpha, 1);
  EXPECT_TRUE(window->closeBtn());

  SceneObject::Create("Shop(Clone)(Clone)")->Add<QirPage>();
  EXPECT_EQ(TakeDiary(), "Shop");
}

TEST_F(Pages, AStaticWindowClosedBeforeItsStartCanBeOpened) {
  const auto window = Add<QirWindow>("a");
  window->isStatic = true;
  window->Close();
  Frames(1);
  window->Open(Note("opened"));
  Frames(1);
  EXPECT_EQ(diary, "opened");
}

TEST_F(Pages, AWindowThatIsClosedBeforeItsStartGoes) {
  for (const bool opensItself : {false, true}) {
    const auto layer = manager->GetLayerById(0);
    const auto animator = Animate(Builder::CreatePrefab_QirPage(layer), zoom, zoom);
    const auto window = animator->object->Add<QirWindowBase>();
    window->_uiAnimator = animator;
    window->AutoOpenOnEnable = opensItself;
    window->Open();
    window->Close(Note("closed"));
    Frames(12);
    EXPECT_FALSE(window) << opensItself;
    EXPECT_EQ(TakeDiary(), "closed");
  }
}

TEST_F(Pages, AWindowThatOnlyFadesOutShowsItsBodyEachTime) {
  const auto window = Add<QirWindow>("a");
  window->isStatic = true;
  const auto body = window->object->Child("Window#");
  Animate(body, none, zoom);
  body->Get<CanvasGroup>()->alpha = .9f;
  Frames(1);
  for (const float shown : {.9f, 1.f}) {
    window->Open();
    EXPECT_EQ(body->Get<CanvasGroup>()->alpha, shown);
    window->Close();
    Frames(9);
    EXPECT_FALSE(window->object->IsActive());
  }
  manager->Stage()->SetActive(false);
  window->Open();
  EXPECT_EQ(body->Get<CanvasGroup>()->alpha, 1) << "also when it is opened on a hidden stage";
}

TEST_F(Pages, WhatOpensItselfIsSeenEachTime) {
  const auto window = Add<QirWindow>("a");
  const auto page = Add<QirPage>("b");
  const auto body = window->object->Child("Window#");
  Animate(body, zoom, zoom);
  Animate(page->object, zoom, zoom);
  window->isStatic = page->isStatic = window->AutoOpenOnEnable = page->AutoOpenOnEnable = true;
  Frames(4);
  page->Close();  // while it comes in
  Frames(6);
  window->Close();
  Frames(10);
  manager->GetUI("a", {});
  manager->GetUI("b", {});
  Frames(6);
  EXPECT_EQ(body->Get<CanvasGroup>()->alpha, 1);
  EXPECT_EQ(page->canvasGroup()->alpha, 1);
}

TEST_F(Pages, AWindowThatIsOpenedWhileItClosesIsSeen) {
  const auto window = Add<QirWindow>("a");
  const auto body = window->object->Child("Window#");
  Animate(body, zoom, zoom);
  window->isStatic = true;
  Frames(1);
  window->Open();
  for (const int frames : {1, 6, 12}) {  // its body goes, its mask goes, its callback opens it
    Frames(12);
    window->Close([&, frames] {
      EXPECT_TRUE(window->object->IsActive()) << "it goes after its callback";
      Note("closed")();
      if (frames == 12) window->Open();
    });
    window->Close();  // a second tap
    Frames(frames);
    if (frames < 12) window->Open();
    EXPECT_EQ(TakeDiary(), "closed");
    Frames(12);
    EXPECT_TRUE(window->object->IsActive() && window->isOpend()) << frames;
    EXPECT_EQ(body->Get<CanvasGroup>()->alpha, 1) << frames;
  }
}

TEST_F(Pages, AWindowGoesThoughItsCallbackFails) {
  const auto window = Add<QirWindow>("a");
  Frames(1);
  window->Close([] { throw ScriptError("broken"); });
  Frames(1);
  EXPECT_FALSE(window) << "unseen, it would catch all taps";
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
  log.entries.clear();
}

TEST_F(Pages, WithoutAManagerNothingStarts) {
  DestroyNow(manager->object);
  const auto window = SceneObject::Create("Lost")->Add<QirWindowBase>();
  window->Open(Note("opened"));
  Frames(3);
  EXPECT_EQ(diary, "");
  EXPECT_EQ(TakeLog(), "Waining : Can not find QirUISystem Main in this scene. init fail .\n");
}

TEST_F(Pages, TheCacheKeepsTheFirstOfAPathAndWhatIsStatic) {
  const auto first = Add<QirWindow>("a"), second = Add<QirWindow>("a"), kept = Add<QirWindow>("b");
  first->AutoOpenOnEnable = second->AutoOpenOnEnable = kept->AutoOpenOnEnable = kept->isStatic = true;
  Frames(1);
  second->Close();
  kept->Close();
  Frames(1);
  EXPECT_EQ(manager->isUiExist("a"), first);
  EXPECT_FALSE(manager->isUiExist("b"));

  manager->GetUI("b", [&](Ref<Object> ui) { Note(ui == kept ? "woken" : "other")(); });
  EXPECT_EQ(diary, "woken");
  EXPECT_TRUE(kept->isOpend());

  DestroyNow(first->object);  // its path is free again
  const auto third = Add<QirWindow>("a");
  Frames(1);
  EXPECT_EQ(manager->isUiExist("a"), third);
}

TEST_F(Pages, ATurnWaitsForItsFadeAndThenEndsTheOtherPages) {
  const auto window = Add<QirWindow>("w");
  const auto home = TurnTo("h", none, none);
  home->isStatic = true;
  Frames(2);
  EXPECT_EQ(manager->CurrentPage(), home);
  EXPECT_EQ(home->canvasGroup()->alpha, 1);

  home->object->Get<QirUIAnimator>()->PageTurningInterval = .5f;
  const auto shop = TurnTo("s", move_Right, zoom);
  Frames(7);
  manager->PageTurning("h");  // ignored during a turn
  EXPECT_EQ(manager->CurrentPage(), home);
  Frames(3);
  EXPECT_EQ(manager->CurrentPage(), shop);
  EXPECT_FALSE(home->object->IsActive());
  EXPECT_EQ(Cache(), "whs");
  manager->PageTurning("s");
  Frames(4);
  EXPECT_EQ(shop->canvasGroup()->alpha, 1) << "a turn to the current page must not fade it out";

  manager->PageTurning("h");  // it has no fade-in, so the old page's fade-out decides
  Frames(3);
  EXPECT_EQ(manager->CurrentPage(), shop);
  Frames(1);
  EXPECT_EQ(manager->CurrentPage(), home);
  EXPECT_FALSE(shop);
  EXPECT_EQ(Cache(), "wh");
  EXPECT_TRUE(window->object->IsActive());

  manager->PageTurning("w");
  manager->SetCurrentPage("x");
  EXPECT_EQ(TakeLog(),
            "Waining : QirUIManager.PageTurning fail : getPageFromID fail : newPageID = w\n"
            "Waining : QirUIManager.SetCurrentPage fail : can not find [xId = x] in _pageList\n");
}

TEST_F(Pages, APageWithoutAFadeInShowsItselfAfterOneWithoutAnAnimator) {
  const auto plain = Add<QirPage>("a"), next = Add<QirPage>("b"), third = Add<QirPage>("c");
  plain->isStatic = next->isStatic = third->isStatic = true;
  manager->PageTurning(plain->object, 0, "a");
  Animate(next->object, none, fade);
  Animate(third->object, none, none);
  Frames(2);
  next->canvasGroup()->alpha = .5f;
  manager->PageTurning("b");
  Frames(2);
  EXPECT_EQ(manager->CurrentPage(), next);
  EXPECT_EQ(next->canvasGroup()->alpha, .5f);
  for (const char* id : {"c", "a", "b"}) {
    manager->PageTurning(id);
    Frames(6);
  }
  EXPECT_EQ(next->canvasGroup()->alpha, 1) << "the turn to the third page has faded it out";
}

TEST_F(Pages, ATurnLeavesAFadeInThatWaitsAlone) {
  TurnTo("a", none, none)->object->Get<QirUIAnimator>()->PageTurningInterval = .3f;
  const auto opening = Add<QirPage>("b");
  Animate(opening->object, none, none);
  Frames(2);
  opening->Open();
  for (int tap = 0; tap < 2; ++tap) manager->PageTurning("b");
  Frames(5);
  EXPECT_TRUE(opening->isOpend());

  const auto last = Add<QirPage>("c");
  const auto animator = Animate(last->object, custom, none);
  Frames(1);
  last->object->SetActive(true);
  animator->fadeIN();
  manager->PageTurning("c");
  Frames(2);
  animator->CustomFadeInEndEvent();
  EXPECT_EQ(manager->CurrentPage(), last);

  const auto playing = Add<QirPage>("d");
  const auto played = Animate(playing->object, custom, none);
  Frames(1);
  playing->Open();
  Frames(2);
  manager->PageTurning("d");
  played->CustomFadeInEndEvent();
  EXPECT_EQ(manager->CurrentPage(), playing);
  EXPECT_TRUE(playing->isOpend());
}

TEST_F(Pages, APageDestroyedWhileItComesInBlocksNoLaterTurn) {
  const auto lost = TurnTo("a", zoom, none);
  Frames(3);
  DestroyNow(lost->object);
  const auto next = TurnTo("b", none, none);
  Frames(5);
  EXPECT_EQ(manager->CurrentPage(), next);
}

TEST_F(Pages, ATurnThatGivesUpBlocksNoLaterOne) {
  enum How { OldOff, NewOff, NewClosed };
  const struct {
    QirUIAnimationType out, in;  // of the old page and the new one; no script ends a custom fade-out here
    How how;
  } cases[] = {{none, zoom, NewOff}, {none, zoom, NewClosed}, {zoom, none, NewOff}, {custom, none, OldOff}};
  for (const auto& c : cases) {
    const auto old = TurnTo("a", none, c.out), lost = Add<QirPage>("b"), next = Add<QirPage>("c");
    old->object->Get<QirUIAnimator>()->PageTurningInterval = .3f;
    lost->isStatic = next->isStatic = true;
    Animate(lost->object, c.in, zoom);
    Animate(next->object, none, none);
    Frames(2);
    manager->PageTurning("b");
    Frames(1);
    c.how == NewClosed ? lost->Close() : (c.how == OldOff ? old : lost)->object->SetActive(false);
    manager->PageTurning("c");
    lost->object->SetActive(true);  // its own turn must not end after all
    Frames(12);
    EXPECT_EQ(manager->CurrentPage(), next) << NameOf(c.out) << NameOf(c.in) << c.how;
    DestroyNow(lost->object);
    DestroyNow(next->object);
  }
}

TEST_F(Pages, APageThatIsSwitchedOffAtTheEndOfATurnBeginsNoOther) {
  const auto old = TurnTo("a", none, zoom), next = Add<QirPage>("b");
  old->isStatic = true;
  old->object->Add<TurnsWhenSwitchedOff>();
  Animate(next->object, none, none);
  Frames(2);
  manager->PageTurning("b");
  Frames(6);
  EXPECT_EQ(manager->CurrentPage(), next);
  EXPECT_FALSE(old->object->IsActive());
}

TEST_F(Pages, APageIsSeenAgainWhenTheNextOneGivesUp) {
  const auto home = TurnTo("a", none, zoom);
  home->object->Get<QirUIAnimator>()->PageTurningInterval = .5f;
  Frames(2);
  for (int time = 0; time < 2; ++time) {
    const auto lost = TurnTo("b", zoom, none);
    Frames(7);
    EXPECT_EQ(home->canvasGroup()->alpha, 0);
    DestroyNow(lost->object);
    manager->PageTurning("a");
    EXPECT_EQ(home->canvasGroup()->alpha, 1);
  }
  const auto closed = TurnTo("b", none, zoom);
  Frames(2);
  closed->Close();
  manager->PageTurning("a");
  Frames(6);
  EXPECT_TRUE(home) << "the turn that gave up must not end after all";
}

TEST_F(Pages, APageThatStillFadesOutIsSeenWhenItIsAskedFor) {
  for (const auto out : {zoom, move_Left, fade, custom}) {
    const auto page = TurnTo("a", none, out);
    page->isStatic = true;
    Frames(2);
    page->object->Get<QirUIAnimator>()->fadeOUT();  // as for another page
    Frames(1);
    page->Close(Note("closed"));
    Frames(1);
    manager->PageTurning("a");
    EXPECT_EQ(TakeDiary(), "closed");
    Frames(6);
    EXPECT_TRUE(page->object->IsActive()) << NameOf(out);
    EXPECT_EQ(page->canvasGroup()->alpha, 1) << NameOf(out);
    page->AutoOpenOnEnable = true;
    page->Close([&] { manager->PageTurning("a"); });
    page->object->Get<QirUIAnimator>()->CustomFadeOutEndEvent();
    Frames(9);
    EXPECT_TRUE(page->object->IsActive() && page->isOpend()) << "asked for by the closing's callback";
    page->Close([page] { page->openCall(); });
    page->object->Get<QirUIAnimator>()->CustomFadeOutEndEvent();
    Frames(9);
    EXPECT_TRUE(page->object->IsActive()) << "opened by the closing's callback";
    DestroyNow(page->object);
  }
}

TEST_F(Pages, APageThatHasClosedCanBeLoadedAnewAtOnce) {
  const auto page = TurnTo("a", none, zoom);
  Frames(2);
  page->Close([&] { TurnTo("a", none, zoom); });
  Frames(9);
  EXPECT_TRUE(manager->CurrentPage());
  manager->CurrentPage()->Close();
  const auto next = TurnTo("a", none, none);  // while the former still fades out
  Frames(9);
  EXPECT_TRUE(next && next->object->IsActive());
}

TEST_F(Pages, APageThatIsClosedAsItComesInLeavesNoUnseenOneBehind) {
  const auto old = TurnTo("a", none, zoom);
  old->isStatic = true;
  Frames(2);
  TurnTo("b", zoom, zoom);
  Frames(2);
  manager->getPageFromID("b")->Close();
  Frames(9);
  EXPECT_FALSE(old->object->IsActive()) << "it would take the taps";
  manager->PageTurning("a");
  EXPECT_EQ(old->canvasGroup()->alpha, 1);
}

TEST_F(Pages, APageThatClosesItselfAsItOpensLeavesTheFormerOne) {
  const auto old = TurnTo("a", none, zoom), page = Add<QirPage>("b");
  Frames(2);
  page->AutoOpenOnEnable = true;
  page->onOpen = [page](auto&&) { page->Close(); };
  manager->PageTurning("b");
  Frames(3);
  EXPECT_FALSE(page);
  EXPECT_TRUE(old->object->IsActive());
}

TEST_F(Pages, APageThatClosesItselfAsItOpensCanTurnToAnother) {
  for (const bool isStatic : {false, true}) {
    TurnTo("a", none, zoom);
    Frames(2);
    const auto next = Add<QirPage>("c");
    Animate(next->object, zoom, zoom);
    const auto object = Builder::CreatePrefab_QirPage(manager->GetLayerById(0));
    Animate(object, none, isStatic ? zoom : none);  // starts before its page
    const auto page = object->Add<QirPage>();
    page->Path = page->id = "b";
    page->isStatic = page->AutoOpenOnEnable = isStatic;
    Frames(isStatic ? 0 : 2);
    page->AutoOpenOnEnable = true;
    page->onOpen = [&](auto&&) {
      page->onOpen = nullptr;
      page->Close([&] { manager->PageTurning("c"); });
    };
    isStatic ? manager->PageTurning(object, 0, "b") : manager->PageTurning("b");
    Frames(9);
    EXPECT_EQ(manager->CurrentPage(), next) << isStatic;
    EXPECT_FALSE(page && page->object->IsActive());
    DestroyNow(next->object);
    if (page) DestroyNow(object);
  }
}

TEST_F(Pages, APageThatWasClosedBeforeItCameInComesInWhenItIsAskedForAgain) {
  const auto page = TurnTo("a", zoom, none);
  page->isStatic = true;
  Frames(3);
  page->Close();
  manager->GetUI("a", [&](auto&&) { manager->PageTurning("a"); });
  Frames(6);
  EXPECT_EQ(page->canvasGroup()->alpha, 1);
}

TEST_F(Pages, AClosingThatWaitedForTheStartHidesNoLaterOpening) {
  TurnTo("a", none, zoom)->object->Get<QirUIAnimator>()->PageTurningInterval = .5f;
  const auto page = Add<QirPage>("b"), other = Add<QirPage>("c");
  page->isStatic = other->isStatic = true;
  Animate(page->object, zoom, zoom);
  Animate(other->object, none, none);
  Frames(2);
  manager->PageTurning("b");
  page->Close();
  for (const char* id : {"c", "b"}) {
    manager->PageTurning(id);
    Frames(12);
  }
  EXPECT_TRUE(page->object->IsActive());
}

TEST_F(Pages, ATurnEndsThoughThePageOpensItselfOrAListenerThrows) {
  const auto opening = TurnTo("a", zoom, none);
  opening->AutoOpenOnEnable = true;  // its request to fade in takes the place of the turn's
  Frames(8);
  EXPECT_EQ(manager->CurrentPage(), opening);
  EXPECT_TRUE(opening->isOpend());

  const auto broken = Add<QirPage>("b");
  const auto animator = Animate(broken->object, none, none);
  animator->onFadeInEnd = [] { throw ScriptError("broken"); };
  Frames(1);
  broken->object->SetActive(true);  // so that its animator starts
  Frames(1);
  EXPECT_THROW(manager->PageTurning("b"), ScriptError);
  const auto last = TurnTo("c", none, none);
  Frames(2);
  EXPECT_EQ(manager->CurrentPage(), last);
}

TEST_F(Pages, AnyCallbackMayDestroyItsWindow) {
  for (int hook = 0; hook < 5; ++hook) {
    const auto window = Add<QirWindow>("a");
    const auto end = [window](auto&&...) { DestroyNow(window->object); };
    Animate(window->object->Child("Window#"), hook % 2 ? none : zoom, none);
    if (hook == 0) window->onEventInit = end;
    if (hook == 1) window->onOpen = end;
    if (hook == 2) window->CloseCallBack = end;
    if (hook == 3) window->onClose = end;
    window->Open([=] { hook == 4 ? end() : window->Close(); });
    Frames(20);
    EXPECT_FALSE(window) << hook;
  }
}

TEST_F(Pages, AnimatorsMoveByTheirKind) {
  const struct {
    QirUIAnimationType kind;
    Vec3 half, end;
    float scale = 1, alpha = 1;
  } cases[] = {{move_Left, {-20, 0}, {30, 0}},  {move_Right, {80, 0}, {30, 0}},
               {move_Top, {0, 70}, {0, 40}},    {move_Bottom, {0, 10}, {0, 40}},
               {zoom, {30, 40}, {30, 40}, .5f}, {fade, {30, 40}, {30, 40}, 1, .5f}};
  for (const auto& c : cases) {
    SCOPED_TRACE(NameOf(c.kind));
    const auto object = Builder::CreatePrefab_UIBase({}, {.position = {30, 40}, .sizeDelta = {100, 60}});
    const auto animator = Animate(object, c.kind, c.kind);
    Frames(1);
    animator->fadeIN(Note("in"));
    Frames(2);
    EXPECT_EQ(object->LocalPosition(), c.half);
    EXPECT_EQ(object->LocalScale().x, c.scale);
    EXPECT_EQ(object->Get<CanvasGroup>() ? object->Get<CanvasGroup>()->alpha : 1, c.alpha);
    Frames(2);
    EXPECT_EQ(object->LocalPosition(), c.end);
    animator->fadeIN(Note("again"));
    animator->fadeOUT(Note("out"));
    Frames(4);
    EXPECT_EQ(TakeDiary(), "in again out");
    EXPECT_EQ(object->LocalPosition(), (Vec3{30, 40}));
    EXPECT_EQ(object->LocalScale().x, 1);
    EXPECT_FALSE(object->Get<CanvasGroup>());
  }
}

TEST_F(Pages, ACustomAnimationWaitsForItsDelayAndTellsItsEnd) {
  const auto animator = Animate(SceneObject::Create("Tip"), custom, custom);
  const auto animation = animator->object->Add<ScriptedAnimation>();
  animator->fadeInDelayTime = .3f;
  animator->fadeIN(Note("replaced"));
  animator->fadeIN(Note("in"));
  Frames(3);
  EXPECT_EQ(animation->played, "");
  Frames(1);
  EXPECT_EQ(animation->played + diary, "fadeIn");
  animator->CustomFadeInEndEvent();
  animator->CustomFadeInEndEvent();
  EXPECT_EQ(TakeDiary(), "in");

  animator->OnEnable();
  animator->fadeInDelayTime = .3f;
  animator->fadeIN(Note("replaced"));
  for (const char* end : {"closed", "turned"}) animator->fadeOUT(Note(end));
  Frames(4);
  EXPECT_EQ(animation->played, "fadeInfadeOutfadeOut");
  animator->CustomFadeOutEndEvent();
  EXPECT_EQ(diary, "closed turned");
}

TEST_F(Pages, AnEventOfItsClipEndsACustomFade) {
  const auto animator = Animate(SceneObject::Create("Tip"), custom, custom);
  const auto ending = [](const char* event) {
    const auto clip = Make<AnimationClip>();
    clip->events = {{.45f, event}};
    return clip;
  };
  animator->object->Add<Animator>()->states = {{"idle", Make<AnimationClip>(), 1, ""},
                                               {"fadeIn", ending("CustomFadeInEndEvent"), 1, ""},
                                               {"fadeOut", ending("CustomFadeOutEndEvent"), 1, ""}};
  animator->fadeIN([&] {
    Note("in")();
    animator->fadeOUT(Note("out"));
  });
  for (const char* heard : {"", "in", "out"}) {
    Frames(3);
    EXPECT_EQ(TakeDiary(), heard);
  }
}

TEST_F(Pages, ScriptsTurnPages) {
  Lua(R"(local object = UI.Core.QirUiRuntimeUtility.CreatePrefab_QirPage(nil)
    page = object:AddComponent('QirPage')
    page.Path, page.AutoOpenOnEnable = 'UI/Home', true
    manager.onQirSwitchableUIOpen = function(ui) opened = ui end
    manager:PageTurning(object, 1, 'NOSET'))");
  Frames(1);
  Lua(R"(assert(manager.CurrentPage == page and opened == page and page.isOpend)
    assert(manager:getXidFromID('QirPage') == 'UI/Home' and manager:getXidFromID('none') == nil)
    page:Close())");
  Frames(2);
  EXPECT_EQ(manager->GetLayerById(1)->ChildCount(), 0);
}

}  // namespace
