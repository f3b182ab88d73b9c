// A raw image whose texture keeps its size and repeats across the rectangle, however large that is. The
// texture's `repeat` must be set.
#pragma once

#include "application/ovo_switch.h"
#include "platform/canvas/image.h"
#include "platform/canvas/size_listener.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

class TiledRawImage : public platform::RawImage, public IOvoSwitch, public platform::SizeListener {
 public:
  // In size and scale, 0 counts as 1.
  platform::Vec2 TexUnitSize() const { return _TexUnitSize; }  // of one repeat, in pixels of the screen
  void SetTexUnitSize(platform::Vec2 value) { Change(_TexUnitSize, value); }
  platform::Vec2 TexUnitScale() const { return _TexUnitScale; }
  void SetTexUnitScale(platform::Vec2 value) { Change(_TexUnitScale, value); }
  platform::Vec2 Offset() const { return _Offset; }  // in repeats
  void SetOffset(platform::Vec2 value) { Change(_Offset, value); }
  void useNativeTexSize() { SetTexUnitSize(texture->Size()); }

  void DrawUI();  // nothing while it is on no canvas

  void OnCreate() override { App::OvoSwitch::PublicStaticProcess(*this); }
  void OnFrame() override;
  void OnSizeChanged() override { DrawUI(); }

  // The rest of IOvoSwitch does nothing here.
  platform::Ref<platform::SceneObject> gameObject() const override { return object; }
  std::string ExportData() override { return {}; }
  void ImportData(std::string_view /*stringData*/) override {}
  void SetOtherParma(std::string_view /*target*/, std::string_view /*stringData*/) override {}
  void RemoveCall(std::string_view /*className*/) override {}
  void OnEditorAwake() override {}
  void OnAwake() override {}

 private:
  friend void Describe(platform::Describer<TiledRawImage>);
  void Change(platform::Vec2& setting, platform::Vec2 value);

  platform::Vec2 _TexUnitScale{1, 1}, _Offset, _TexUnitSize;
  bool isDirty = false;
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
