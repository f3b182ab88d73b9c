// A GuiWindow whose drawn texts a test reads, and whose controls it finds by caption.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/devgui/drawn_text.h"
#include "support/gui_window.h"

class ReadWindow : public GuiWindow {
 protected:
  using GuiWindow::GuiWindow;
  using Texts = std::vector<platform::DrawnText>;

  Texts Read() {  // in drawing order, once the layout has settled
    for (int i = 0; i < 3; ++i) Frame();
    Texts texts;
    platform::onTextDrawn = [&](const platform::DrawnText& text) { texts.push_back(text); };
    Frame();
    platform::onTextDrawn = nullptr;
    return texts;
  }

  // The texts drawn after `caption`, each followed by "|". Coloured ones begin with "red:", "green:" or
  // "yellow:".
  std::string After(std::string_view caption) {
    std::string page;
    bool behind = caption.empty();
    for (const platform::DrawnText& drawn : Read()) {
      if (behind) page += MarkOf(drawn.tint) + drawn.text + "|";
      behind |= drawn.text == caption;
    }
    return behind ? page : "no " + std::string(caption);
  }
  bool Shows(std::string_view part) { return After("").find(part) != std::string::npos; }

  Vec2 PlaceOf(std::string_view caption, int skipped = 0) {
    for (const platform::DrawnText& drawn : Read())
      if (drawn.text == caption && skipped-- == 0)
        return {drawn.middle.x, platform::ScreenSize().y - drawn.middle.y};
    ADD_FAILURE() << "no " << caption << " in " << After("");
    return {-1, -1};
  }
  void Tap(std::string_view caption, int skipped = 0) { Click(PlaceOf(caption, skipped)); }
  void TypeLeftOf(std::string_view caption, std::string text) {  // into the field left of this button
    Click(PlaceOf(caption) - Vec2{100, 0});
    Type(std::move(text));
  }

 private:
  static std::string MarkOf(platform::Color tint) {
    if (tint.b > .5f) return "";
    return tint.g < .5f ? "red:" : tint.r < .5f ? "green:" : "yellow:";
  }
};
