#include "ui/framework/pieces/tiled_raw_image.h"

#include "application/application.h"
#include "base/methods.h"
#include "base/same_place.h"
#include "platform/canvas/canvas.h"
#include "ui/framework/widgets/qir_graphic.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Components {

void TiledRawImage::Change(Vec2& setting, Vec2 value) {
  if (IsSamePoint(setting, value)) return;
  setting = value;
  isDirty = true;
}

void TiledRawImage::OnFrame() {
  if (isDirty && App::QNApplication::IsInited) DrawUI();
}

void TiledRawImage::DrawUI() {
  const Ref<Canvas> canvas = GetCanvas();
  if (!canvas) return;
  const auto orOne = [](Vec2 v) { return Vec2{v.x != 0 ? v.x : 1, v.y != 0 ? v.y : 1}; };
  const Vec2 repeat = orOne(_TexUnitSize) * orOne(_TexUnitScale),
             pixels = object->Size() * canvas->ScaleFactor();
  uvRect = {_Offset.x, _Offset.y, pixels.x / repeat.x, pixels.y / repeat.y};
  SetVerticesDirty();
  isDirty = false;
}

DESCRIBE(TiledRawImage, RawImage) {
  FIELDS(_TexUnitScale, _Offset, _TexUnitSize);
  READ_ONLY_LOCALS(isDirty);
  INTERFACES(IOvoSwitch);
  PROPERTY(TexUnitScale, TexUnitScale, SetTexUnitScale);
  PROPERTY(Offset, Offset, SetOffset);
  PROPERTY(TexUnitSize, TexUnitSize, SetTexUnitSize);
  METHODS(useNativeTexSize, DrawUI, ExportData, ImportData, SetOtherParma, RemoveCall, OnAwake);
}

}  // namespace TolvekAmbrel::GUI::QirUI::Components
