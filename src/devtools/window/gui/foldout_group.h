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

  // All return whether it is open. These two keep that in the preferences: under `key`, or under the text.
  static bool DrawHeader(std::string_view key, std::string_view text, bool defaultExpand = true,
                         bool minimalistic = false, OptionalStyle style = {});
  static bool DrawHeader(std::string_view text, OptionalStyle style = {});
  // The caller keeps it. A template, or a literal text after a key would be taken for `expand`.
  static bool DrawHeader(std::string_view text, std::same_as<bool> auto expand, bool minimalistic,
                         OptionalStyle style = {}) {
    return DrawToggle(text, expand, minimalistic, style);
  }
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
  static bool DrawToggle(std::string_view text, bool expand, bool minimalistic, OptionalStyle style);
  float TitleHeight() const;
};

}  // namespace Engine::Ambrel::GUIExtensions
