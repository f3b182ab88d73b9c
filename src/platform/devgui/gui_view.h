// Immediate windows: a component whose OnGui runs again for every event, draws the window with plain calls
// and takes part in the event by the same calls. There is nothing to register. y grows down, and a unit is a
// pixel unless the window is transformed.
#pragma once

#include <memory>

#include "platform/gpu/frame.h"
#include "platform/input/input.h"

namespace platform {

struct GuiEvent {
  enum Type : std::uint8_t {
    Layout,  // before every other event: layouts learn what there is
    Repaint,  // the picture is made; the only event that draws
    MouseDown,  // a finger counts as the left button
    MouseDrag,
    MouseUp,
    Wheel,
    KeyDown,
    Text,  // typed characters
    Used,
    Ignored  // somebody else's: the pointer is outside the group, or caught by another control
  };
  Type type = Layout;
  Vec2 position;  // of the pointer, in the innermost group
  Vec2 delta;  // way of the pointer or turn of the wheel, in the same units; but y grows up, as on the screen
  int button = 0, clicks = 0;  // 0 left, 1 right; clicks: 2 for the second of a double click
  Key key = Key::None;
  const InputEvent* input = nullptr;  // what was pressed or typed

  void Use() { type = Used; }  // nobody else reacts to it
};

struct GuiExit {};  // thrown by OnGui to abandon the rest of an event

// The newest window lies on top, until another one is pressed.
class GuiView : public Visible {
 public:
  virtual void OnGui() = 0;

  void Prepare() final;
  void Draw(DrawList& draws) final;

 protected:
  GuiView();
  ~GuiView() override;

 private:
  friend class Gui;
  void Run(GuiEvent& event);
  static void HandleInput();
  std::unique_ptr<class GuiPainter> painter_;
  std::vector<int> ids_[2];  // control ids by focus, in calling order
};

}  // namespace platform
