/*
 * Implements four independent scene helpers: one shows templates in turn, one logs what lies under
 * the pointer, one animates a card, and one counts objects and measures a distance. The first
 * works as a routine started by OnStart, while the others do their work in OnFrame, two of them on
 * a key press. They share no state, and results go to the log, the clipboard or described fields.
 */
#include "devtools/remote/tools/developer_components.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "assets/asseter.h"
#include "base/log.h"
#include "base/methods.h"
#include "core/text.h"
#include "platform/assets/kinds.h"
#include "platform/assets/object_archive.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/effects.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/layout.h"
#include "platform/canvas/mask.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/input/input.h"
#include "platform/input/text_entry.h"
#include "platform/motion/tween.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"

using namespace platform;
using Engine::Ambrel::Asseter;

// Shows one template at a time under root, waits, destroys it and goes on. A null list ends the
// run before the time scale is touched.
Routine MatVariantFind::Check() {
  if (!files) {
    LogInfo("没有需要采集的资源,files = null");
    co_return;
  }
  constexpr int kBetweenUnloads = 21;
  // The routine is suspended between templates; its own copy keeps the loop on the same paths if
  // files is reassigned meanwhile.
  const Array<std::string> paths = files;
  Time::SetScale(10);
  LogInfo(fmt::format("准备采集总量:{}", paths.size()));
  int index = 0;
  for (int i = 0; i < paths.size(); ++i) {
    const Ref<SceneObject> original = AssetAs<SceneObject>(BuiltInResources().Load(paths[i]));
    if (!original) continue;
    const Ref<SceneObject> shown = Instantiate(original, root);
    shown->SetLocalScale({1, 1, 1});
    shown->SetLocalPosition({});
    co_await Seconds(2);
    DestroyNow(shown);
    // index counts the templates really shown, not the paths tried, so paths that fail to load
    // don't bring the next unload closer. It comes after the 21st, the 42nd and so on.
    if (++index % kBetweenUnloads == 0 && Asseter::Loader()) Asseter::ForceAssetRecyleCheck();
    LogInfo(fmt::format("当前采集序号:{}", i));
  }
  Time::SetScale(1);
  // With 50 paths of which 3 gave no object, this logs 47 and 3.
  LogInfo(fmt::format("[Shader采集完成] 实际采集:{}  未采集到的{}可能由于报错或者为NULL", index,
                      paths.size() - index));
  files = Array<std::string>();
}

Ref<SceneObject> GetUIPathHelper::GetOverUI() const {
  const Ref<EventSystem> events = EventSystem::Current();
  if (!events) return {};
  const std::vector<RaycastHit> hits = events->RaycastAll(Input::MousePosition());
  return hits.empty() ? Ref<SceneObject>() : hits[0].object;
}

void GetUIPathHelper::OnFrame() {
  if (!Input::Pressed(Key::G)) return;
  if (const Ref<SceneObject> over = GetOverUI()) LogInfo(over->Path());
}

void RazarRotateTest::OnFrame() {
  const Ref<SceneObject> card = object;
  if (Input::Pressed(Key::Space)) {
    const auto angles = [card] {  // so that x and z turn the short way
      const Vec3 now = ToEuler(card->Rotation());
      // remainder maps an angle to -180..180: 350 becomes -10, so the turn to 0 takes 10 degrees
      // instead of 350. y stays as it is, since it makes the flip to 180.
      return Vec3{std::remainder(now.x, 360.f), now.y, std::remainder(now.z, 360.f)};
    };
    TweenTo<Vec3>(
        angles, [card](Vec3 to) { card->SetRotation(FromEuler(to)); }, {0, 180, 0}, rotateTime)
        ->SetEase(Ease::OutQuad)
        ->SetTarget(card);
    MoveToX(0, rotateTime);
    if (effectObj && effectTransform) Instantiate(effectObj, effectTransform);
  }
  if (card && Input::Pressed(Key::B)) {
    card->SetRotation({});
    MoveToX(-437, 0);
  }
}

void RazarRotateTest::MoveToX(float x, float seconds) {
  const Ref<SceneObject> card = object;
  // Reads y and z afresh at each step and replaces x alone, so that other changes to the position
  // during the move survive.
  const auto move = [card](float to) {
    const Vec3 now = card->LocalPosition();
    card->SetLocalPosition({to, now.y, now.z});
  };
  TweenTo<float>([card] { return card->LocalPosition().x; }, move, x, seconds)
      ->SetEase(Ease::OutQuad)
      ->SetTarget(card);
}

template <class... Kinds>
static bool IsOneOf(Component* component) {
  return (SceneObject::As<Kinds>(component) || ...);
}

static bool IsUIBehaviour(Component* component) {
  return IsOneOf<Graphic, GraphicEffect, Selectable, ToggleGroup, ScrollRect, Mask, RectMask, LayoutSource,
                 LayoutController, CanvasScaler, Raycaster, EventSystem>(component);
}

int TestObjectNumber::Count() const {
  // With one flag on, only objects in that state pass. With both on, or both off, each state
  // satisfies one of the two comparisons, so everything passes.
  const auto counts = [&](bool active) { return active == seeActive || active != seeNotActive; };
  int count = 0;
  if (!seeInChildrenAll) {
    for (const Ref<SceneObject>& child : object->Children()) count += counts(child->IsActive());
    return count;
  }
  object->Visit([&](const SceneObject& each) {
    // Leaves the callback for this object alone; it doesn't end the count.
    if (!counts(each.ActiveSelf())) return;
    // Counts components, not objects: an object with a Graphic and a Mask adds 2, and one without
    // UI components adds 0.
    count += isUIBehaviour ? int(std::ranges::count_if(each.Components(), IsUIBehaviour)) : 1;
  });
  return count;
}

void TestObjectNumber::OnFrame() {
  WordPosition = object->Position();
  number = Count();
  // Without a target, distance keeps its last value.
  if (distanceTarget) distance = Length(distanceTarget->Position() - WordPosition);
}

void TestObjectNumber::Copy() const {
  const auto rounded = [](float value) {
    // Rounds to two decimals: 1.234 becomes 123.4, then 123, then 1.23. Adding 0.0 turns a
    // negative zero, as from -0.001, into plain 0, so that no "-0" is copied.
    return TolvekCore::ToText(std::nearbyint(value * 100.0) / 100 + 0.0);
  };
  const Vec3 at = object->Position();
  SetClipboardText(fmt::format("{}+{}+{}", rounded(at.x), rounded(at.y), rounded(at.z)));
  LogInfo(fmt::format("({}, {}, {})", at.x, at.y, at.z));
}

DESCRIBE(MatVariantFind, Component) { FIELDS(files, root); }
DESCRIBE(GetUIPathHelper, Component) {
  FIELDS(canvas);
  METHODS(GetOverUI);
}
DESCRIBE(RazarRotateTest, Component) { FIELDS(rotateTime, effectObj, effectTransform); }
DESCRIBE(TestObjectNumber, Component) {
  FIELDS(number, seeInChildrenAll, seeActive, seeNotActive, isUIBehaviour, WordPosition, lineTarget,
         distanceTarget, distance);
  METHODS(Copy);
}
