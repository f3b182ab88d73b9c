/*
 * Passes sprite requests to the loading hook and builds the mesh for the sprite that is shown.
 * Requests are numbered from a counter shared by all images, so an answer can be checked against
 * `loadId`. Populate picks the mesh by image type and draws nothing without a sprite.
 */
#include "ui/framework/widgets/qir_image.h"

#include "base/script_calls.h"
#include "ui/framework/widgets/gray_effect.h"

using namespace platform;

void QirImage::LoadImage(std::string_view path, std::string_view spName) {
  // A null path or name never counts as a repeat, so such a request always gets a new number.
  if (path.data() && spName.data() && _lastPath == path && _spName == spName) return;
  const Text newPath = path, newName = spName;  // copies: the hook may call LoadImage again
  // The state is stored before the hook runs, so that a nested LoadImage is compared with this
  // request and its newer number stays in place.
  _lastPath = newPath;
  _spName = newName;
  loadId = ++loadIdCache;
  if (LoadQirImage) LoadQirImage(newPath, newName, this, nullptr);
}

void QirImage::ForgetRequest() {
  _lastPath = _spName = {};
  loadId = 0;
}

bool QirImage::IsGray() { return QirGrayEffectHelper::IsGray(this); }
void QirImage::SetGray(bool isGray) { QirGrayEffectHelper::SetGray(this, isGray); }

void QirImage::RefreshNativeSize() {
  if (_autoNativeSize) SetNativeSize();
}

void QirImage::SetNativeSize() {
  if (!ActiveSprite()) return;
  Rect rect = *object->GetRect();
  rect.pivot = ActiveSprite()->pivot;
  object->SetRect(rect);
  Image::SetNativeSize();
  SetAllDirty();
}

bool QirImage::IsRaycastLocationValid(Vec2 screenPoint, Ref<Camera> eventCamera) {
  return CanRaycast && Image::IsRaycastLocationValid(screenPoint, eventCamera);
}

void QirImage::Populate(UiMesh& mesh) {
  const Shared<Sprite>& shown = ActiveSprite();
  if (!shown || QirMesh::IsClear(color)) return;
  if (type == ImageType::Filled) return AddFilled(mesh);
  if (type == ImageType::Tiled) return AddTiled(mesh, PixelsPerUnit());
  // Without a border a sliced sprite falls through to the single quad at the end.
  if (type == ImageType::Sliced && shown->border != Border{}) {
    const Area area = GetPixelAdjustedRect();
    const Vec2 plain = object->Size();
    // The adjusted size relative to the plain one: 101 over 100 gives 1.01. A side of length 0
    // counts as 1, which avoids dividing by zero.
    const Vec2 stretch{plain.x ? area.width / plain.x : 1, plain.y ? area.height / plain.y : 1};
    // WriteFrame writes 36 or 32 vertices, so the number of quads asked for must follow the same
    // flag.
    return QirMesh::WriteFrame(mesh.AddQuads(fillCenter ? 9 : 8), {*shown, area, PixelsPerUnit(), stretch},
                               fillCenter, QirMesh::Truncated(color));
  }
  mesh.AddQuad(DrawingArea(preserveAspect && type == ImageType::Simple), shown->OuterUv(),
               QirMesh::Truncated(color));
}

DESCRIBE(QirImage, Image) {
  STATICS(LoadQirImage, LoadQirImageMat);
  FIELDS(CanRaycast, _autoNativeSize, _use2DMaskClip);
  LOCALS(SpriteBindId, MatBindId, loadId);
  PROPERTY(IsGray, IsGray);
  PROPERTY(Alpha, Alpha, SetAlpha);
  METHODS(SetGray, RefreshNativeSize, IsRaycastLocationValid);
  METHOD("LoadImage",
         [](QirImage& self, Text path, Text spName) { self.LoadImage(path, spName); });  // Text may be nil
  LetScriptsCall(QirImage::LoadQirImage);
  LetScriptsCall(QirImage::LoadQirImageMat);
}
