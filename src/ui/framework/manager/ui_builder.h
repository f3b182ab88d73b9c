// Builds the framework's standard objects where none have been authored. All lie on the layer "UI"; the
// matching components look for the names that end in "#". Without a parent the objects are roots.
#pragma once

#include "platform/scene/scene.h"

namespace platform {
class Button;
class Camera;
class Image;
class Label;
class ScrollRect;
}  // namespace platform

namespace TolvekAmbrel::GUI::QirUI::Core {

// Scripts give a rectangle as ten numbers: x, y, w, h, anchorsMinX, anchorsMinY, anchorsMaxX, anchorsMaxY,
// pivotX, pivotY.
struct QirUiRuntimeUtility {
  using Transform = platform::Ref<platform::SceneObject>;
  using Rect = platform::Rect;
  static constexpr Rect kStretched{.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}};

  static Transform CreatePrefab_UIBase(Transform parent, const Rect& rect);
  static Transform ResetRectTransform(Transform rectTransform);  // stretches it over its parent

  static platform::Ref<platform::Camera> CreatePrefab_Camera();
  static Transform CreatePrefab_QirUIManger(bool isOrthographicCamera);  // without the QirUIManager component

  static platform::Ref<platform::Label> CreatePrefab_Text(Transform parent, const Rect& rect);
  static platform::Ref<platform::Image> CreatePrefab_Image(Transform parent, const Rect& rect);
  static platform::Ref<platform::Button> CreatePrefab_Button(Transform parent, const Rect& rect);
  static platform::Ref<platform::ScrollRect> CreatePrefab_ScrollRect(Transform parent, const Rect& rect);

  // These make only the visible parts; the caller adds the component that drives them.
  static Transform CreatePrefab_QirPage(Transform parent);
  static Transform CreatePrefab_QirWindow(Transform parent);
  static Transform CreatePrefab_BloodBar(Transform parent, const Rect& rect);
  static Transform CreatePrefab_ProgressBar(Transform parent, const Rect& rect);
  static Transform CreatePrefab_ImageMapping(Transform parent, const Rect& rect);
  static Transform CreatePrefab_NumFollow(Transform parent, const Rect& rect);
  static Transform CreatePrefab_TipBox(Transform parent, const Rect& rect);
  static Transform CreatePrefab_DialoguesSystem(Transform parent, const Rect& rect);
  static Transform CreatePrefab_GridPanel(Transform parent, const Rect& rect);
  static Transform CreatePrefab_GridPanelItem(Transform parent, const Rect& rect);
};

}  // namespace TolvekAmbrel::GUI::QirUI::Core
