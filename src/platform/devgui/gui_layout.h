// Finds the places of controls by itself: side by side, one below the other, in scrolled views. In the layout
// event each call only says how much room it needs; in every other event it gets its place, so a window makes
// the same calls in both. The whole screen is one column. Styles must live until the event is over.
#pragma once

#include <initializer_list>
#include <span>

#include "platform/devgui/gui.h"

namespace platform {

struct GuiOption {
  enum Kind : std::uint8_t {
    Width,
    Height,
    MinWidth,
    MaxWidth,
    MinHeight,
    MaxHeight,
    ExpandWidth,
    ExpandHeight
  };
  Kind kind;
  float value = 1;  // in units; ExpandWidth and ExpandHeight: 0 means no
};

class GuiOptions {  // a list written in braces, or any other one
 public:
  GuiOptions() = default;
  GuiOptions(std::initializer_list<GuiOption> list) : list_(list.begin(), list.size()) {}
  GuiOptions(std::span<const GuiOption> list) : list_(list) {}
  auto begin() const { return list_.begin(); }
  auto end() const { return list_.end(); }

 private:
  std::span<const GuiOption> list_;
};

class GuiLayout {
 public:
  static void BeginHorizontal(const GuiStyle* style = nullptr, GuiOptions options = {});
  static void EndHorizontal() { End(); }
  static void BeginVertical(const GuiStyle* style = nullptr, GuiOptions options = {});
  static void EndVertical() { End(); }
  static Vec2 BeginScrollView(Vec2 scroll, const GuiStyle* style = nullptr, GuiOptions options = {});
  static void EndScrollView();

  static void Space(float size);  // along the group
  // The place for a content; empty in the layout event.
  static Area Reserve(const GuiContent& content, const GuiStyle& style, GuiOptions options = {});

 private:
  friend class GuiView;
  static void Begin(bool layout);  // before each event
  static void Solve();  // once the layout event is over
  static void End();
};

}  // namespace platform
