/*
 * Passes requests for textures, by path or from the web, to the loading hooks and draws the
 * texture as one quad. Both kinds of request take their numbers from one counter, so whichever
 * came last owns `loadId`.
 */
#include "ui/framework/widgets/qir_raw_image.h"

#include "base/script_calls.h"
#include "ui/framework/widgets/gray_effect.h"

using namespace platform;

void QirRawImage::LoadImage(std::string_view path) {
  if (path.data() && _lastPath == path) return;
  _lastPath = path;
  loadId = ++loadIdCache;
  if (LoadQirRawImage) LoadQirRawImage(path, this, nullptr);
}

void QirRawImage::LoadWebImage(std::string_view url) {
  // Otherwise a LoadImage of the path requested before this one would pass for a repeat and leave
  // the web image in place.
  _lastPath = {};
  loadId = ++loadIdCache;
  if (LoadWebQirRawImage) LoadWebQirRawImage(url, this, nullptr);
}

void QirRawImage::ForgetRequest() {
  _lastPath = {};
  loadId = 0;
}

void QirRawImage::RefreshNativeSize() {
  if (_autoNativeSize) SetNativeSize();
}

bool QirRawImage::IsGray() { return QirGrayEffectHelper::IsGray(this); }
void QirRawImage::SetGray(bool isGray) { QirGrayEffectHelper::SetGray(this, isGray); }

// Populate tests this colour, so a missing texture counts as clear there, while `color` keeps the
// alpha that was set.
Color QirRawImage::ShownColor() const { return texture ? color : QirMesh::WithAlpha(color, 0); }

void QirRawImage::Populate(UiMesh& mesh) {
  if (!QirMesh::IsClear(ShownColor()))
    mesh.AddQuad(GetPixelAdjustedRect(), uvRect, QirMesh::Truncated(color));
}

DESCRIBE(QirRawImage, RawImage) {
  STATICS(LoadQirRawImage, LoadWebQirRawImage, LoadQirRawImageMat);
  FIELDS(IsWaitCombiner, _autoNativeSize, _use2DMaskClip);
  LOCALS(SpriteBindId, MatBindId, loadId);
  PROPERTY(IsGray, IsGray);
  // Scripts read the colour as shown, with alpha 0 while there is no texture, but set the stored
  // one.
  PROPERTY(color, ShownColor, SetColor);
  PROPERTY(Alpha, Alpha, SetAlpha);
  METHODS(SetGray, RefreshNativeSize);
  METHOD("LoadImage", [](QirRawImage& self, Text path) { self.LoadImage(path); });  // scripts may pass nil
  METHOD("LoadWebImage", [](QirRawImage& self, Text url) { self.LoadWebImage(url); });
  LetScriptsCall(QirRawImage::LoadQirRawImage);
  LetScriptsCall(QirRawImage::LoadQirRawImageMat);
}
