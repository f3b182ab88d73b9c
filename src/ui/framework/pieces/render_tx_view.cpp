#include "ui/framework/pieces/render_tx_view.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/scene/time.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Components {

void RenderTXView::Initialization() {
  _isStarted = true;
  RenderInit();
}

void RenderTXView::OnDestroy() {
  if (_renderCamera) {
    _renderCamera->SetEnabled(false);  // without its texture it would draw on the screen
    Destroy(std::exchange(_renderCamera, nullptr)->object);
  }
  ReleaseTexture();
}

// ---- the texture ----

void RenderTXView::RenderTexInit(Vec2 size, int antiAliasing, int depth, TextureWrapMode twm, FilterMode fm,
                                 int anisoLevel) {
  _tx_size = size;
  _tx_antiAliasing = antiAliasing;
  _tx_depth = depth;
  _tx_wrapMode = twm;
  _tx_filterMode = fm;
  _tx_anisoLevel = anisoLevel;
  if (m_RotateModel && m_Model) {
    m_QirUIEventListener = object->GetOrAdd<events::QirUIEventListener>();
    m_QirUIEventListener->Down = m_QirUIEventListener->Drag = true;
    m_QirUIEventListener->onEventDrag = {this, &RenderTXView::onEventDrag};
    m_QirUIEventListener->onEventDown = {this, &RenderTXView::onEventDown};
  }
  RenderInit();
}

void RenderTXView::RenderInit() {
  if (!_renderCamera) return;
  // Without a size the texture is one pixel large: a camera without a texture draws on the screen.
  const auto pixels = [](float side) { return int(InRange(std::max(1.f, side), {1, 16384}, "size")); };
  const auto fresh = Make<Texture>(pixels(_tx_size.x), pixels(_tx_size.y), Format::Rgba8, _tx_depth > 0);
  ReleaseTexture();
  _renderTex = fresh;
  _renderTex->repeat = _tx_wrapMode == TextureWrapMode::Repeat || _tx_wrapMode == TextureWrapMode::Mirror;
  _renderTex->mirror = _tx_wrapMode == TextureWrapMode::Mirror || _tx_wrapMode == TextureWrapMode::MirrorOnce;
  _renderTex->smooth = _tx_filterMode != FilterMode::Point;
  _renderTex->anisotropy = _tx_anisoLevel;
  _renderTex->samples = std::clamp(_tx_antiAliasing, 1, 8);  // no device has more
  _renderTex->mipmaps = _tx_filterMode == FilterMode::Trilinear || _tx_anisoLevel > 1;
  _renderCamera->target = _renderTex;
  if (!_rawImage) _rawImage = object->GetOrAdd<RawImage>();
  _rawImage->SetTexture(_renderTex);
}

void RenderTXView::ReleaseTexture() {
  if (!_renderTex) return;
  if (_rawImage && _rawImage->texture == _renderTex) _rawImage->SetTexture(nullptr);
  std::exchange(_renderTex, nullptr)->Destroy();
}

void RenderTXView::resetRT() {
  object->SetRect({.sizeDelta = _renderTex->Size()});
  object->SetLocalPosition({});
  object->SetLocalRotation({});
  object->SetLocalScale({1, 1, 1});
}

// ---- turning ----

void RenderTXView::onEventDown(SceneObject&, PointerEventData& pd) { m_lastPosition = pd.position; }

void RenderTXView::onEventDrag(SceneObject&, PointerEventData& pd) {
  const float way = pd.position.x - std::exchange(m_lastPosition, pd.position).x;
  if (!m_Model) return;
  Vec3 angles = ToEuler(m_Model->LocalRotation());
  angles.y -= way * Time::Delta() * m_rotateSpeed;
  m_Model->SetLocalRotation(FromEuler(angles));
}

DESCRIBE_ENUM(TextureWrapMode, Repeat, Clamp, Mirror, MirrorOnce)
DESCRIBE_ENUM(FilterMode, Point, Bilinear, Trilinear)
DESCRIBE(RenderTXView, Core::QirUIComponent) {
  FIELDS(_renderCamera, _rawImage, _tx_size, _tx_antiAliasing, _tx_depth, _tx_wrapMode, _tx_filterMode,
         _tx_anisoLevel, m_RotateModel, m_Model, m_rotateSpeed);
  PROPERTY(renderCamera, renderCamera, SetRenderCamera);
  PROPERTY(rawImage, rawImage, SetRawImage);
  PROPERTY(renderTex, renderTex);
  METHODS(RenderTexInit, RenderInit, resetRT, onEventDown, onEventDrag);
}

}  // namespace TolvekAmbrel::GUI::QirUI::Components
