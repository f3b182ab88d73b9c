// A header that opens and closes a block. In laid-out code:
//   if (FoldoutGroup::DrawHeader("Sound")) {
//     FoldoutGroup::BeginContents(); ... FoldoutGroup::EndContents();
//   }
// or as an object that is drawn into a rectangle. Minimalistic: a plain label over indented content.
#pragma once

#include <concepts>
#include <string_view>

#include "devtools/window/gui/gui_control.h"

namespace Engine::Ambrel::GUIExtensions {

class FoldoutGroup : public GUIControl {
 public:
  bool Expand = true, IsMinimalistic = false;
  platform::Shared<GuiStyle> TitleStyle, ContentStyle;
  platform::Delegate<float()> GetContentHeight;
  platform::Delegate<void(const Area& rect, const GuiStyle& style)> DrawContent;

  struct Flag {  // a bool to which string literals and pointers don't convert
    Flag(std::same_as<bool> auto given) : value(given) {}
    operator bool() const { return value; }
    bool value;
  };

  // All return whether the block is open. These store that in the preferences, under `key` or else `text`.
  // Without `defaultExpand` the block is open at first.
  static bool DrawHeader(std::string_view key, std::string_view text, Flag defaultExpand, Flag minimalistic,
                         OptionalStyle style = {});
  static bool DrawHeader(std::string_view key, std::string_view text, Flag minimalistic,
                         OptionalStyle style = {});
  static bool DrawHeader(std::string_view key, std::string_view text, OptionalStyle style = {});
  static bool DrawHeader(std::string_view text, OptionalStyle style = {});
  // The caller stores whether the block is open.
  static bool DrawHeader(std::string_view text, Flag expand, Flag minimalistic, OptionalStyle style = {});
  static void BeginContents(OptionalStyle style = {}, LayoutOptions options = {});  // of the last header
  static void EndContents();

  using GUIControl::GetHeight;
  static float GetHeight(float contentHeight, bool expand, bool minimalistic, OptionalStyle titleStyle = {},
                         OptionalStyle contentStyle = {});

 protected:
  bool IsDynamicHeight() const override { return true; }
  void InitStyle() override;
  void OnDraw(const Area& rect) override;
  float OnGetHeight() override;

 private:
  float TitleHeight() const;
};

}  // namespace Engine::Ambrel::GUIExtensions
