#include "application/screen_adaptation.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "application/game_system_config.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/canvas/canvas.h"
#include "platform/device/device.h"
#include "platform/gpu/screen.h"

using platform::LogInfo, platform::Rect, platform::SafeArea, platform::ScreenSize;

static float ScreenRatio() { return ScreenSize().x / ScreenSize().y; }

static Rect RectOf(platform::SceneObject& object) {
  platform::NeedRect(object);
  return *object.GetRect();
}

void CanvasAdaptation::OnCreate() {
  const auto& config = GameSystemConfig::Config;
  CheckHasNotch(screenType, config ? config->globalMobileNotch : std::vector<std::string>());
  ScreenAdaptation();
}

void CanvasAdaptation::CheckHasNotch(bool ignoreModels, const std::vector<std::string>& globalMobileNotch) {
  constexpr float kLongScreen = 2.05f;
  const auto isThisModel = [](const std::string& part) {
    return platform::Device().model.find(part) != std::string::npos;
  };
  hasNotch |= ScreenRatio() >= kLongScreen || SafeArea().height != ScreenSize().y ||
              (!ignoreModels && std::ranges::any_of(globalMobileNotch, isThisModel));
}

void CanvasAdaptation::CheckMobileSafeArea() {
  if (!hasNotch) return LogInfo("没有检测到刘海屏信息");
  const platform::Area safe = SafeArea();
  const float height = ScreenSize().y;
  LogInfo(fmt::format("safe area: x {}, y {}, width {}, height {}; screen height: {}", safe.x, safe.y,
                      safe.width, safe.height, height));
  OffsetX = std::fabs(height - safe.height - safe.y) / height * standardHight;
  LogInfo(fmt::format("移动端刘海信息： OffsetX = {}", OffsetX));
}

void CanvasAdaptation::ScreenAdaptation() {
  CheckMobileSafeArea();
  platform::LogWarning(
      fmt::format("屏幕类型检测结果..hasNotch: {}，OffsetX: {}", hasNotch ? "True" : "False", OffsetX));
  if (!uiRoot || !hasNotch) return;
  offsetRate = (OffsetX + OffsetX) / object->Get<platform::CanvasScaler>()->referenceResolution.x;
  Rect rect = RectOf(*uiRoot);
  rect.SetOffsets({rect.OffsetMin().x, IPHONE_HOMEINDICATOR_OFFSET}, {rect.OffsetMax().x, -OffsetX});
  uiRoot->SetRect(rect);
}

void CanvasAdaptation::CheckYbSafeArea() {
  OffsetX = GetYBNotchOffset();
  LogInfo(fmt::format("yb胶囊屏 OffsetX = {}", OffsetX));
  hasNotch = OffsetX > 0;
  OffsetX = std::min(OffsetX, float(OFF_MAX));
}

void CanvasAdaptation::GetYBCapsuleBodyRect(platform::Out<float> offsetX, platform::Out<float> offsetY) {
  offsetX = 175;
  offsetY = 75;
}

void BackgroundAdaptation::OnStart() {
  if (!(CanvasAdaptation::offsetRate > 0)) return;
  baselocalScale = object->LocalScale();
  object->SetLocalScale(baselocalScale * (1 + CanvasAdaptation::offsetRate));
}

void CGCanvasAdaptation::OnCreate() {
  const bool notched = CanvasAdaptation::hasNotch && CanvasAdaptation::offsetRate > 0;
  const platform::Vec2 pivot = RectOf(*object).pivot;
  if (ScreenRatio() < standardWidth / standardHight) {
    object->SetRect({.anchorMin{0, .5f}, .anchorMax{1, .5f}, .pivot = pivot, .sizeDelta{0, standardHight}});
  } else {
    const float width = notched ? standardWidth - OffsetX : standardWidth;
    object->SetRect({.anchorMin{.5f, 0}, .anchorMax{.5f, 1}, .pivot = pivot, .sizeDelta{width, 0}});
  }
  if (notched) object->SetLocalScale(object->LocalScale() * (1 - CanvasAdaptation::offsetRate + .05f));
}

void YBCapsuleBodyAdaptation::OnCreate() {
  if (!std::exchange(isInit, true)) CanvasAdaptation::GetYBCapsuleBodyRect(offsetX, offsetY);
}

DESCRIBE(CanvasAdaptation, platform::Component) {
  FIELDS(uiRoot);
  STATICS(DEFAULT_OFFSET, standardWidth, standardHight, OFF_MAX, OFF_MIN, IPHONE_HOMEINDICATOR_OFFSET,
          screenType, hasNotch, OffsetX, OffsetY, offsetRate);
  METHODS(Init, CheckHasNotch, CheckMobileSafeArea, ScreenAdaptation, CheckYbSafeArea, GetYBNotchOffset,
          GetYBCapsuleBodyOffset, GetYBCapsuleBodyRect, CheckHasCapsuleBody);
}
DESCRIBE(BackgroundAdaptation, platform::Component) { LOCALS(baselocalScale); }
DESCRIBE(CGCanvasAdaptation, platform::Component) { STATICS(standardWidth, standardHight, OffsetX); }

DESCRIBE_ENUM(YBCapsuleBodyAdaptation::Direction, Left, Down, LeftAndDown)
DESCRIBE(YBCapsuleBodyAdaptation::Entry) { FIELDS(direction, gameObject, offsetPosition); }
DESCRIBE(YBCapsuleBodyAdaptation, platform::Component) {
  FIELDS(entryList);
  STATICS(isInit, offsetX, offsetY);
  PROPERTY(Entries, Entries);
  METHODS(Start);
}
