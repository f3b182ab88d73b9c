// The layout calls in which panels are written: an area, groups in it, and controls that find their own
// places. While no area is open, groups and controls fall back to the platform's layout. A control stretches
// in width unless a width is given, and is as high as its content.
//   XGUILayout::HorizontalScope row;
//   search = XGUILayout::Text(search);
//   if (XGUILayout::Button("Clear", {}, {LayoutOption::Width(60)})) search.clear();
#pragma once

#include <cstddef>
#include <exception>

#include "devtools/window/gui/xgui.h"
#include "platform/devgui/gui_layout.h"

namespace Engine::Ambrel::GUIExtensions {

class BasicGUILayout;

class XGUILayout {
 public:
  // ---- areas; they nest, and each begins with a vertical group ----
  static void BeginLayout(const Area& rect, LayoutOverflowMode overflowMode = LayoutOverflowMode::Hidden,
                          OptionalStyle style = {});
  static void BeginLayout(const Area& rect, OptionalStyle style);
  static void EndLayout();  // throws when there is none, or a group in it is still open
  static bool IsPrimitiveGUI();  // no area is open
  static BasicGUILayout* CurrentScope();  // the innermost open group of the innermost area, or null

  // Put one round the handling of each event: its end drops the areas that an exception has left open.
  class AreaGuard {
   public:
    AreaGuard();
    ~AreaGuard();
    AreaGuard(const AreaGuard&) = delete;

   private:
    std::size_t open_;
  };

  // ---- groups; an End closes the innermost one, whatever its kind ----
  static void BeginHorizontal(OptionalStyle style = {}, LayoutOptions options = {});
  static void BeginHorizontal(LayoutOverflowMode overflowMode, OptionalStyle style, LayoutOptions options);
  static void EndHorizontal();
  static void BeginVertical(OptionalStyle style = {}, LayoutOptions options = {});
  static void BeginVertical(LayoutOverflowMode overflowMode, OptionalStyle style, LayoutOptions options);
  static void EndVertical();
  // Returns the scroll position. In an area the view keeps that itself and ignores `scrollPos`. It scrolls
  // only when its height is fixed or expands.
  static Vec2 BeginScrollView(OptionalStyle style = {}, LayoutOptions options = {});
  static Vec2 BeginScrollView(Vec2 scrollPos, OptionalStyle style, LayoutOptions options);
  static void EndScrollView();

  // A group until the end of the block; made with the arguments of its Begin.
  template <void (*End)()>
  class GroupScope : public GUIScope<End> {
   protected:
    // After an exception other groups may still be open: AreaGuard drops them.
    ~GroupScope() noexcept(false) {
      if (std::uncaught_exceptions() == failures_) this->Dispose();
    }

   private:
    int failures_ = std::uncaught_exceptions();
  };
  struct HorizontalScope : GroupScope<EndHorizontal> {
    explicit HorizontalScope(OptionalStyle style = {}, LayoutOptions options = {}) {
      BeginHorizontal(style, options);
    }
    HorizontalScope(LayoutOverflowMode overflowMode, OptionalStyle style, LayoutOptions options) {
      BeginHorizontal(overflowMode, style, options);
    }
  };
  struct VerticalScope : GroupScope<EndVertical> {
    explicit VerticalScope(OptionalStyle style = {}, LayoutOptions options = {}) {
      BeginVertical(style, options);
    }
    VerticalScope(LayoutOverflowMode overflowMode, OptionalStyle style, LayoutOptions options) {
      BeginVertical(overflowMode, style, options);
    }
  };
  struct ScrollViewlScope : GroupScope<EndScrollView> {
    explicit ScrollViewlScope(OptionalStyle style = {}, LayoutOptions options = {}) {
      BeginScrollView(style, options);
    }
  };

  // ---- space; in the layout event GetRect returns the previous rectangle ----
  static void Space(float space);  // along the group
  static void FlexibleSpace();
  static Area GetRect(Caption content, OptionalStyle style, LayoutOptions options);
  static Area GetRect(OptionalStyle style, LayoutOptions options);  // one line high
  static Area GetRect(LayoutOptions options = {});

  // ---- the twins of XGUI's controls ----
  static bool Button(Caption content, OptionalStyle style = {}, LayoutOptions options = {});
  static void Box(Caption content, LayoutOptions options = {});  // looks like a label
  static void Box(Caption content, OptionalStyle style, LayoutOptions options);
  // As high as its wrapped lines. It takes two elements, a flat one that finds out the width and the label:
  // in a row the flat one takes a share of the width, so use a Box there.
  static void Label(Caption content, OptionalStyle style = {}, LayoutOptions options = {});
  static void DrawTexture(const XGUI::Image& image,
                          platform::ScaleToFit scaleMode = platform::ScaleToFit::Stretch,
                          bool alphaBlend = true, float imageAspect = 0, LayoutOptions options = {});
  static std::string TextArea(std::string_view text, int maxLength = -1, OptionalStyle style = {},
                              LayoutOptions options = {});
  static std::string Text(std::string_view text, int maxLength = -1, OptionalStyle style = {},
                          LayoutOptions options = {});
  static bool Toggle(Caption content, bool value, OptionalStyle style = {}, LayoutOptions options = {});
  static int Toolbar(int selected, std::span<const GuiContent> contents, OptionalStyle style = {},
                     LayoutOptions options = {});
  static int SelectionGrid(int selected, std::span<const GuiContent> contents, int xCount,
                           OptionalStyle style = {}, LayoutOptions options = {});

  static void LabelField(Caption label, Caption value, OptionalStyle style = {}, LayoutOptions options = {});
  static std::string TextField(Caption label, std::string_view value, OptionalStyle style = {},
                               LayoutOptions options = {});
  static bool ToggleField(Caption label, bool value, OptionalStyle style = {}, LayoutOptions options = {});
  static std::uint8_t ByteField(Caption label, std::uint8_t value, OptionalStyle style = {},
                                LayoutOptions options = {});
  static std::int16_t ShotField(Caption label, std::int16_t value, OptionalStyle style = {},
                                LayoutOptions options = {});
  static int IntField(Caption label, int value, OptionalStyle style = {}, LayoutOptions options = {});
  static std::int64_t LongField(Caption label, std::int64_t value, OptionalStyle style = {},
                                LayoutOptions options = {});
  static float FloatField(Caption label, float value, OptionalStyle style = {}, LayoutOptions options = {});
  static double DoubleField(Caption label, double value, OptionalStyle style = {},
                            LayoutOptions options = {});
  static Vec2 Vector2Field(Caption label, Vec2 value, OptionalStyle style = {}, LayoutOptions options = {});
  static platform::Vec3 Vector3Field(Caption label, platform::Vec3 value, OptionalStyle style = {},
                                     LayoutOptions options = {});
  static platform::Vec4 Vector4Field(Caption label, platform::Vec4 value, bool wideMode,
                                     OptionalStyle style = {}, LayoutOptions options = {});
  static Area RectField(Caption label, Area value, bool wideMode, OptionalStyle style = {},
                        LayoutOptions options = {});

  // ---- options for the platform's layout, which has no offsets ----
  static std::vector<platform::GuiOption> ConvertOptions(LayoutOptions options);
  static void ConvertOptions(LayoutOptions options, bool& hasHeight,
                             std::vector<platform::GuiOption>& results);

 private:
  static void Beginlayout(BasicGUILayout& layout, LayoutOverflowMode overflowMode, OptionalStyle style,
                          LayoutOptions options);
  static void Endlayout();
  [[noreturn]] static void ThrowScopeStackError();
};

}  // namespace Engine::Ambrel::GUIExtensions
