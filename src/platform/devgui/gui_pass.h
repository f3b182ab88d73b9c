// One event on its way through one window: what the calls of that window work on. Inside this folder only.
#pragma once

#include <span>

#include "platform/devgui/gui.h"
#include "platform/devgui/gui_painter.h"

namespace platform {

struct GuiPass {
  GuiPass(GuiView& of, GuiPainter& with, const GuiEvent& whole);
  ~GuiPass() { current = nullptr; }
  GuiPass(const GuiPass&) = delete;

  static GuiPass* current;
  static GuiPass& Get();  // throws outside of a window's events

  GuiView& view;
  GuiPainter& painter;
  GuiEvent event;  // as the innermost group sees it
  GuiEvent whole;  // as it came, in pixels from the screen's lower left; not limited to the group

  struct Group {
    Vec2 corner;  // in the window
    Area clip;  // in the group
    int scroller = 0;  // control of a scroll view that has something to scroll
  };
  static inline std::vector<Group> groups;  // static, so that the next pass reuses its memory
  Matrix transform;
  std::size_t controls[2] = {};  // ids given out, by focus

  bool MovedFar() const;  // the pointer, since it was pressed
  void SetTransform(const Matrix& next);
  void Open(const Group& group);
  void Close();
  bool IsScrolled() const;  // in something that a drag could scroll
  bool Paints() const { return whole.type == GuiEvent::Repaint; }

 private:
  void Locate();
};

inline const GuiStyle& Or(const GuiStyle* style, const Shared<GuiStyle>& common) {
  return style ? *style : *common;
}

// Gui::color times `kind`; pale while controls are disabled.
Color32 GuiTint(Color kind);

// What controls keep from event to event.
struct GuiControls {
  static void Forget(std::span<const int> ids);  // their window is gone
  static void FreeReplaced();  // a layout begins: nobody knows the old states any more
};

// Closes the phone's keyboard when the field that opened it has lost the keys.
void UpdateTextEntry();

}  // namespace platform
