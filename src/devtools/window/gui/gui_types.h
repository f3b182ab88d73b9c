// The small values that all calls of the toolkit take: what a control shows, how it looks, how much room it
// wants. Caption, OptionalStyle and LayoutOptions are views, made implicitly from an argument; they must not
// outlive the call.
//   XGUILayout::Button("Close", {}, {LayoutOption::Width(60), LayoutOption::Height(40)});
#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/devgui/gui.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Area;
using platform::GuiContent;
using platform::GuiEvent;
using platform::GuiStyle;
using platform::Vec2;

// A text, an image or a whole content. Showing it allocates nothing.
class Caption {
 public:
  Caption() = default;
  Caption(std::string_view text) : text_(text) {}
  Caption(const std::string& text) : text_(text) {}
  Caption(const char* text) : text_(text ? text : "") {}
  Caption(const platform::Shared<platform::Texture>& image) : image_(&image) {}
  Caption(const GuiContent& content) : content_(&content) {}

  bool IsEmpty() const { return content_ ? content_->IsEmpty() : text_.empty() && !(image_ && *image_); }
  const GuiContent& Content() const;  // may be XGUI's temporary content: valid until its next use

 private:
  std::string_view text_;
  const platform::Shared<platform::Texture>* image_ = nullptr;
  const GuiContent* content_ = nullptr;
};

// A style, or null for the skin's own style of the control.
class OptionalStyle {
 public:
  OptionalStyle(const GuiStyle* style = nullptr) : style_(style) {}
  OptionalStyle(const GuiStyle& style) : style_(&style) {}
  OptionalStyle(const platform::Shared<GuiStyle>& style) : style_(style.Get()) {}

  const GuiStyle* Get() const { return style_; }
  const GuiStyle& Or(const platform::Shared<GuiStyle>& common) const { return style_ ? *style_ : *common; }

 private:
  const GuiStyle* style_;
};

struct LayoutOption {
  enum class Type : std::int32_t {
    FixedWidth,
    FixedHeight,
    MinWidth,
    MaxWidth,
    MinHeight,
    MaxHeight,
    StretchWidth,
    StretchHeight,
    WidthOffset,
    HeightOffset
  };
  Type type;
  float value;

  static constexpr LayoutOption Width(float width) { return {Type::FixedWidth, width}; }
  static constexpr LayoutOption Height(float height) { return {Type::FixedHeight, height}; }
  static constexpr LayoutOption MinWidth(float minWidth) { return {Type::MinWidth, minWidth}; }
  static constexpr LayoutOption MaxWidth(float maxWidth) { return {Type::MaxWidth, maxWidth}; }
  static constexpr LayoutOption MinHeight(float minHeight) { return {Type::MinHeight, minHeight}; }
  static constexpr LayoutOption MaxHeight(float maxHeight) { return {Type::MaxHeight, maxHeight}; }
  static constexpr LayoutOption ExpandWidth() { return {Type::StretchWidth, 1}; }
  static constexpr LayoutOption ExpandHeight() { return {Type::StretchHeight, 1}; }
  // WidthOffset is added to the width, in horizontal groups only; HeightOffset has no effect.
  static constexpr LayoutOption WidthOffset(float offset) { return {Type::WidthOffset, offset}; }
  static constexpr LayoutOption HeightOffset(float offset) { return {Type::HeightOffset, offset}; }
};

// Options in braces or any other list. Later options override earlier ones.
class LayoutOptions {
 public:
  LayoutOptions() = default;
  LayoutOptions(std::initializer_list<LayoutOption> list) : list_(list.begin(), list.size()) {}
  LayoutOptions(std::span<const LayoutOption> list) : list_(list) {}
  LayoutOptions(const std::vector<LayoutOption>& list) : list_(list) {}

  auto begin() const { return list_.begin(); }
  auto end() const { return list_.end(); }
  bool Has(LayoutOption::Type type) const {
    for (const LayoutOption& option : list_)
      if (option.type == type) return true;
    return false;
  }

 private:
  std::span<const LayoutOption> list_;
};

// What becomes of content that is larger than its group: it is drawn all the same, cut off, or scrolled.
enum class LayoutOverflowMode : std::int32_t { None, Hidden, Scroll };

struct RectOffset {
  float Left = 0, Right = 0, Top = 0, Bottom = 0;

  static const RectOffset Zero;
  static RectOffset From(const platform::GuiSides& sides) {
    return {float(sides.left), float(sides.right), float(sides.top), float(sides.bottom)};
  }
  float Horizontal() const { return Left + Right; }
  float Vertical() const { return Top + Bottom; }
};
inline constexpr RectOffset RectOffset::Zero{};

struct GUIPoint {  // a scroll position, as the state of a control
  float X = 0, Y = 0;
};

}  // namespace Engine::Ambrel::GUIExtensions
