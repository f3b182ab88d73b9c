// Controls that are objects. Their owner sets data and callbacks once and has them draw themselves in every
// event, at a given place or at one that the layout finds. The base builds their styles anew when the skin
// changes, and resets the toolkit's state when their drawing fails.
#pragma once

#include <optional>

#include "base/delegate.h"
#include "devtools/window/gui/gui_pool.h"
#include "devtools/window/gui/xgui.h"

namespace Engine::Ambrel::GUIExtensions {

class GUIControl : public platform::Object, public IGUIPoolItem {
 public:
  bool UseKeyboardControl = true;  // catching the pointer takes the keys too
  platform::Ref<const GuiStyle> Style;  // of the last draw that named one
  platform::Delegate<void()> StylesInitialized;

  const Area& Position() const { return position_; }  // of the last draw

  // A failure comes out nested in a std::runtime_error.
  void Draw(const Area& rect);
  void Draw(const Area& rect, OptionalStyle style);
  // Returns Position. Without a margin the style's counts; without a style, the empty one.
  Area DrawLayout(LayoutOptions options = {});
  Area DrawLayout(OptionalStyle style, LayoutOptions options);
  Area DrawLayout(const RectOffset& margin, OptionalStyle style, LayoutOptions options);
  float GetHeight() { return OnGetHeight(); }
  void ForceInitStyle();

 protected:
  virtual bool IsDynamicHeight() const { return false; }  // its own height overrides the options
  virtual void InitStyle() {}
  virtual void OnDraw(const Area& rect) = 0;
  virtual float OnGetHeight() = 0;
  virtual void Reset() {}  // it leaves or enters a pool

  void UseControlID(int controlID);  // catches the pointer and uses the event
  void ResetControlID();  // lets go of it and uses the event
  static void ResetAllControlID();  // lets go of the pointer and the keys

 private:
  void OnSpawned() final;
  void OnRecycled() final { OnSpawned(); }
  void CheckStyle();
  Area ReserveWithoutArea(const GuiStyle& style, LayoutOptions options);

  bool isInitStyles = false;
  SkinTarget skinType = SkinTarget::Dark;  // for which they were built
  Area position_;
};

// A control made of callbacks; with none, just room in a layout.
class ManualHandleControl final : public GUIControl {
 public:
  platform::Delegate<void(const Area&)> DrawCallback;
  platform::Delegate<float()> GetHeightCallBack;
  std::optional<float> MeasuredHeight;  // counts where that is unset; without both it is one line high

 protected:
  void OnDraw(const Area& rect) override;
  float OnGetHeight() override;
};

namespace EventEx {

inline Vec2 GetDelta(const GuiEvent& e) { return {e.delta.x, -e.delta.y}; }  // with y down, like all places
void UseAndResetControlId(GuiEvent& e);

}  // namespace EventEx
}  // namespace Engine::Ambrel::GUIExtensions
