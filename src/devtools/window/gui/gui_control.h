// The base of controls that are objects. The owner sets data and callbacks once and draws the control in
// every event, at a given place or where the layout puts it. The base rebuilds the styles when the skin
// changes, and resets the toolkit's state when drawing fails.
#pragma once

#include <optional>

#include "base/delegate.h"
#include "devtools/window/gui/gui_pool.h"
#include "devtools/window/gui/xgui.h"

namespace Engine::Ambrel::GUIExtensions {

class GUIControl : public platform::Object, public IGUIPoolItem {
 public:
  bool UseKeyboardControl = true;  // a control that catches the pointer gets the keys, too
  platform::Ref<const GuiStyle> Style;  // of the last draw that named one
  platform::Delegate<void()> StylesInitialized;

  const Area& Position() const { return position_; }  // of the last draw

  // An exception of the drawing leaves these nested in a std::runtime_error.
  void Draw(const Area& rect);
  void Draw(const Area& rect, OptionalStyle style);
  // Returns the control's place. By default the margin is that of `style`, and `style` is the empty one.
  Area DrawLayout(LayoutOptions options = {});
  Area DrawLayout(OptionalStyle style, LayoutOptions options);
  Area DrawLayout(const RectOffset& margin, OptionalStyle style, LayoutOptions options);
  float GetHeight() { return OnGetHeight(); }
  void ForceInitStyle();

 protected:
  virtual bool IsDynamicHeight() const { return false; }  // true: GetHeight overrides the options
  virtual void InitStyle() {}
  virtual void OnDraw(const Area& rect) = 0;
  virtual float OnGetHeight() = 0;
  virtual void Reset() {}  // called when the control leaves or enters a pool

  void UseControlID(int controlID);  // catches the pointer and uses the event
  void ResetControlID();  // releases the pointer and uses the event
  static void ResetAllControlID();  // releases the pointer and the keys

 private:
  void OnSpawned() final;
  void OnRecycled() final { OnSpawned(); }
  void CheckStyle();
  Area ReserveWithoutArea(const GuiStyle& style, LayoutOptions options);

  bool isInitStyles = false;
  SkinTarget skinType = SkinTarget::Dark;  // for which the styles were built
  Area position_;
};

// A control made of callbacks; with none, just room in a layout.
class ManualHandleControl final : public GUIControl {
 public:
  platform::Delegate<void(const Area&)> DrawCallback;
  platform::Delegate<float()> GetHeightCallBack;
  std::optional<float> MeasuredHeight;  // used while GetHeightCallBack is unset; by default one line

 protected:
  void OnDraw(const Area& rect) override;
  float OnGetHeight() override;
};

namespace EventEx {

inline Vec2 GetDelta(const GuiEvent& e) { return {e.delta.x, -e.delta.y}; }  // with y down, like all places
void UseAndResetControlId(GuiEvent& e);

}  // namespace EventEx
}  // namespace Engine::Ambrel::GUIExtensions
