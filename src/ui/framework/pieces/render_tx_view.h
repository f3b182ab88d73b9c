// Shows what a camera of its own sees, such as a hero on a stand, in a raw image; a finger can turn the
// model. Camera and texture end with the view.
#pragma once

#include "platform/canvas/image.h"
#include "platform/gpu/camera.h"
#include "ui/framework/manager/event_listener.h"
#include "ui/framework/manager/ui_component.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

enum class TextureWrapMode : int { Repeat, Clamp, Mirror, MirrorOnce };
enum class FilterMode : int {
  Point,
  Bilinear,
  Trilinear  // also uses mipmaps
};

class RenderTXView : public Core::QirUIComponent {
 public:
  platform::Ref<platform::Camera> _renderCamera;
  platform::Ref<platform::RawImage> _rawImage;  // null: the one beside it, or a new one
  platform::Vec2 _tx_size;  // pixels; at least 1 each way
  int _tx_antiAliasing = 0;  // samples of each pixel
  int _tx_depth = 0;  // above 0: with a depth buffer
  TextureWrapMode _tx_wrapMode = TextureWrapMode::Repeat;
  FilterMode _tx_filterMode = FilterMode::Point;
  int _tx_anisoLevel = 0;  // above 1: stays sharp when seen at a slant
  bool m_RotateModel = false;  // a drag turns `m_Model`; read by RenderTexInit
  platform::Ref<platform::SceneObject> m_Model;
  float m_rotateSpeed = 10;

  platform::Shared<platform::Texture> renderTex() const { return _renderTex; }

  void RenderTexInit(platform::Vec2 size, int antiAliasing, int depth, TextureWrapMode twm, FilterMode fm,
                     int anisoLevel);
  void RenderInit();  // makes a new texture; does nothing without a camera
  void resetRT();  // puts it in the middle of its parent, as large as the texture

  void onEventDown(platform::SceneObject& go, platform::PointerEventData& pd);
  void onEventDrag(platform::SceneObject& go, platform::PointerEventData& pd);

  void Initialization() override;
  void OnEditorStart() override { RenderInit(); }
  void OnDestroy() override;

 private:
  friend void Describe(platform::Describer<RenderTXView>);
  platform::Ref<platform::Camera> renderCamera() const { return _renderCamera; }
  void SetRenderCamera(platform::Ref<platform::Camera> value) { _renderCamera = value; }
  platform::Ref<platform::RawImage> rawImage() const { return _rawImage; }
  void SetRawImage(platform::Ref<platform::RawImage> value) { _rawImage = value; }
  void ReleaseTexture();

  platform::Shared<platform::Texture> _renderTex;
  platform::Ref<events::QirUIEventListener> m_QirUIEventListener;
  platform::Vec2 m_lastPosition;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
