// A header that opens and closes a block. In laid-out code:
//   if (FoldoutGroup::DrawHeader("Sound")) {
//     FoldoutGroup::BeginContents(); ... FoldoutGroup::EndContents();
//   }
// or as an object that is drawn into a rectangle. Minimalistic: a plain label over indented content. No panel
// has one yet.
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

  struct Flag {  // a bool that no literal text and no pointer to a style is taken for
    Flag(std::same_as<bool> auto given) : value(given) {}
    operator bool() const { return value; }
    bool value;
  };

  // All return whether it is open. These keep that in the preferences: under `key`, or under the text. The
  // short ones are open at first.
  static bool DrawHeader(std::string_view key, std::string_view text, Flag defaultExpand, Flag minimalistic,
                         OptionalStyle style = {});
  static bool DrawHeader(std::string_view key, std::string_view text, Flag minimalistic,
                         OptionalStyle style = {});
  static bool DrawHeader(std::string_view key, std::string_view text, OptionalStyle style = {});
  static bool DrawHeader(std::string_view text, OptionalStyle style = {});
  // The caller keeps it.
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
