// Components that keep the UI clear of notches, and fit pictures to the screen. The canvas measures; the
// others read what it found when they begin, so they stand below it or come later.
#pragma once

#include "base/any.h"
#include "platform/scene/scene.h"

// On the UI's canvas, beside its scaler: draws `uiRoot` in from the top and the bottom of a notched screen.
class CanvasAdaptation : public platform::Component {
 public:
  static constexpr float DEFAULT_OFFSET = 120, standardWidth = 720, standardHight = 1280;
  static constexpr int OFF_MAX = 150, OFF_MIN = 120, IPHONE_HOMEINDICATOR_OFFSET = 20;

  static inline bool screenType = false;  // true: the list of device models is ignored
  static inline bool hasNotch = false;  // CheckHasNotch never clears it
  static inline float OffsetX = 70, OffsetY = 140;  // OffsetX: top inset on a screen `standardHight` high
  static inline float offsetRate = 0;  // twice OffsetX, as a share of the canvas's width

  platform::Ref<platform::SceneObject> uiRoot;

  static void Init(const platform::Any& /*content*/) {}  // the SDK's answer on the cut-out isn't used
  static void CheckHasNotch(bool screenType, const std::vector<std::string>& globalMobileNotch);
  static void CheckMobileSafeArea();
  void ScreenAdaptation();

  // The mini-game platform's capsule button.
  static void CheckYbSafeArea();
  static float GetYBNotchOffset() { return 0; }
  static float GetYBCapsuleBodyOffset() { return 0; }
  static void GetYBCapsuleBodyRect(platform::Out<float> offsetX, platform::Out<float> offsetY);
  static void CheckHasCapsuleBody() {}

  void OnCreate() override;
};

// Enlarges a background, so that it still reaches the edges.
class BackgroundAdaptation : public platform::Component {
 public:
  platform::Vec3 baselocalScale;

  void OnStart() override;
};

// Fits a picture of 1280 by 720, such as a film, to the screen.
class CGCanvasAdaptation : public platform::Component {
 public:
  static inline float standardWidth = 1280, standardHight = 720;
  static constexpr float OffsetX = 120;

  void OnCreate() override;
};

// Lists the objects that should make room for the capsule button.
class YBCapsuleBodyAdaptation : public platform::Component {
 public:
  enum class Direction : int { Left, Down, LeftAndDown };
  struct Entry {
    Direction direction = Direction::Left;
    platform::Ref<platform::SceneObject> gameObject;
    platform::Vec2 offsetPosition;
  };

  static inline bool isInit = false;
  static inline float offsetX = 0, offsetY = 0;  // the capsule button's size, once measured

  std::vector<Entry> entryList;
  std::vector<Entry> Entries() const { return entryList; }
  void Start() {}

  void OnCreate() override;
};
