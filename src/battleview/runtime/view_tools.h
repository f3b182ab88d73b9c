// Small tools of a shown battle: its two cameras, turning points, and the drawing order of effects.
#pragma once

#include <vector>

#include "battleview/runtime/battle_env.h"
#include "platform/scene/component.h"

namespace platform {
class Camera;
class Canvas;
class Renderer;
}  // namespace platform

namespace BattleNew {

class GlobalTools {
 public:
  // Looked up while null.
  static platform::Ref<platform::Camera> uiCamera();
  static platform::Ref<platform::Camera> sceneCamera();
  static platform::Vec3 SceneToUIPosition(platform::Vec3 point);  // z is 0

  // The object of a UIGoTable's first node with this key; null if it isn't a T.
  template <class T, class Table>
  static platform::Ref<T> GetUIGoTable(const Table& gotable, std::string_view key) {
    for (const auto& node : gotable.uiNodeArray)
      if (node.KeyName == key) return node.Obj.template As<T>();
    return {};
  }

 private:
  static inline platform::Ref<platform::Camera> _uiCamera, _sceneCamera;
};

struct BattleNewUtils {
  static inline platform::Vec3 UIFollowOffset{0, 1.5f, 0};

  // Counter-clockwise, in degrees. The offset from the centre is cut to whole numbers.
  static platform::Vec2 RotatePoint(platform::Vec2 startPos, platform::Vec2 cirPos, float angle);
  static platform::Array<float> LuaRotatePoint(const platform::Array<float>& startPos,
                                               const platform::Array<float>& cirPos, float angle);
  static int GetArmyNum(EShowArmyType armsType);  // its highest bit, counted from 1
};

// When enabled, puts an effect above the canvas of its parent.
class BattleEffectComponent : public platform::Component {
 public:
  std::vector<platform::Ref<platform::Canvas>> EffectCanvas;
  std::vector<int> CanvasSortingOrders;  // relative to the parent's
  std::vector<platform::Ref<platform::Renderer>> EffectRenderers;
  std::vector<int> RenderersSortingOrders;

  void AutoGetSortlayerComponent();  // fills the four lists from what is below, as it is now
  void AutoAddSortlayer(int addOrder);
  void OnEnable() override;
};

}  // namespace BattleNew
