// For the game inside a messenger's mini-game host, which draws its own controls over the screen: the free
// area, and a component that moves elements out of the way. No host reports its controls yet, so
// `boundingArea` is empty, and the adaptor does nothing.
#pragma once

#include "base/delegate.h"
#include "platform/gpu/camera.h"
#include "platform/scene/routine.h"

namespace MiniGame {

enum class SafeAreaType : int { Original, RightEqualsLeft };

struct XScreen {  // in pixels
  static inline SafeAreaType SAFE_AREA_TYPE = SafeAreaType::Original;
  static void Init(SafeAreaType safeAreaType) { SAFE_AREA_TYPE = safeAreaType; }

  static int width();
  static int height();
  static platform::Area safeArea();
  static platform::Area boundingArea() { return {}; }  // of the host's controls
};

struct YBInitor {
  static void InitSDK(platform::Delegate<void(int code)> callback, SafeAreaType safeAreaType);  // 0, at once
};

class BoundingRectAdaptor : public platform::Component {
 public:
  enum class Direction : int {
    InsertOfObj = 0,  // before the neighbour, which moves to the right
    LeftOfObj = 1,
    Left = 11,  // of the host's controls
    Down = 12,
    Position = 21
  };
  struct Entry {
    Direction direction = Direction::InsertOfObj;
    platform::Ref<platform::SceneObject> gameObject;
    platform::Vec2 position;  // added, in the parent's units
    platform::Vec2 sizeScale{1, 1};  // (0, 0) counts as (1, 1)
    float alpha = 1;  // of its image
    platform::Ref<platform::SceneObject> insertOfObj;  // the neighbour
  };

  std::vector<Entry> mList;
  const std::vector<Entry>& Entries() const { return mList; }

  // Not started automatically. Both wait for the UI's camera, then place every entry once.
  platform::Routine DoStart() { return PlaceBeside(XScreen::boundingArea()); }
  platform::Routine PlaceBeside(platform::Area controls);

  // `i` is an entry's index; an unknown one throws.
  void InsertOfObj(platform::Ref<platform::Camera> uiCamera, int i);
  void ScaleObj(int i);  // an element listed twice is scaled by its first entry only
  void AlphaObj(int i);

  platform::Ref<platform::Camera> GetCamera();  // this and GetUICanvas may return null
  platform::Ref<platform::SceneObject> GetUICanvas() const;

 private:
  Entry At(int i) const;
  void Place(int i, platform::Area controls);

  platform::Ref<platform::Camera> mUICamera;
};

// Mark the fields whose typing the host takes over.
class InputFieldAdaptor : public platform::Component {};
class RichInputFieldAdaptor : public platform::Component {};

}  // namespace MiniGame
