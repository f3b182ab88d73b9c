// Fields of immediate windows in which text is edited.
#include <cmath>

#include "base/utf.h"
#include "platform/canvas/text_editor.h"
#include "platform/devgui/gui_pass.h"
#include "platform/input/text_entry.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

constexpr double kBlinkSeconds = 1;

int typing = 0;  // the field for which the system sends text

// What a field keeps from event to event.
struct Editing {
  TextEditor editor;
  Vec2 scroll;  // of the text, in units
  double movedAt = 0;  // when the caret last moved
};

class EditField {
 public:
  EditField(const Area& place, int control, const Gui::TextOptions& options, const GuiStyle& style)
      : pass_(GuiPass::Get()),
        editing_(Gui::StateOf<Editing>(control)),
        control_(control),
        options_(options),
        style_(style),
        place_(place),
        room_(style.ContentArea(place)),
        scale_(pass_.painter.space.Scale()) {}

  void Run(std::string& text) {
    if (ToUtf8(editing_.editor.Text()) != text) editing_.editor.SetText(ToUtf16(text));
    const GuiEvent::Type type = Gui::TypeFor(control_);
    const bool focused = Gui::enabled && Gui::keyboardControl == control_;
    if (type == GuiEvent::Repaint) return Paint(focused);
    if (type == GuiEvent::MouseDown || type == GuiEvent::MouseDrag || type == GuiEvent::MouseUp)
      return Point(type);
    if (!focused || (type != GuiEvent::KeyDown && type != GuiEvent::Text)) return;
    Press(*pass_.event.input);
    std::string now = ToUtf8(editing_.editor.Text());
    if (now == text) return;
    text = std::move(now);
    Gui::changed = true;
  }

 private:
  // ---- events ----

  void Point(GuiEvent::Type type) {
    const bool down = type == GuiEvent::MouseDown;
    if (down ? !place_.Contains(pass_.event.position) : Gui::hotControl != control_) return;
    if (down) {
      Gui::hotControl = control_;
      if (std::exchange(Gui::keyboardControl, control_) != control_) Begin();
    }
    if (type == GuiEvent::MouseUp) {
      Gui::hotControl = 0;
    } else if (pass_.event.clicks > 1) {
      editing_.editor.SelectAll();
    } else {
      LayOut(Shown({}));
      editing_.editor.MoveTo(PositionAt(pass_.event.position), !down || Input::Held(Key::Shift));
    }
    editing_.movedAt = Time::Real();
    pass_.event.Use();
  }

  void Begin() {
    TextEditor& editor = editing_.editor;
    editor.multiline = options_.multiline;
    editor.secret = options_.mask;
    editor.limit = std::max(options_.maxLength, 0);
    typing = control_;
    const Matrix& m = pass_.painter.space.place;
    const Vec2 min = place_.Min(), max = place_.Max();
    const platform::Box box = Moved({{min.x, min.y, 0}, {max.x, max.y, 0}}, m);
    BeginTextEntry({box.min.x, box.min.y}, {box.max.x, box.max.y});
  }

  void Press(const InputEvent& input) {
    const bool isKey = input.kind == InputEvent::KeyDown;
    if (isKey && input.key == Key::Back) Input::Take(Key::Back);  // the key only ends typing
    if (isKey && !Input::CompositionText().empty()) return;  // the input method has the keys
    editing_.movedAt = Time::Real();
    if (isKey && (input.key == Key::Back || (input.key == Key::Return && !options_.multiline))) {
      Gui::keyboardControl = 0;
    } else if (isKey && options_.multiline && (input.key == Key::Up || input.key == Key::Down)) {
      LayOut(Shown({}));
      editing_.editor.MoveTo(LineBeside(input.key == Key::Up ? -1 : 1), input.shift);
    } else if (!editing_.editor.Handle(input)) {
      return;
    }
    pass_.event.Use();
  }

  // ---- the text, laid out in pixels ----

  std::u16string Shown(std::u16string_view composed) const {
    const std::u16string& text = editing_.editor.Text();
    std::u16string shown = options_.mask ? std::u16string(text.size(), options_.mask) : text;
    return shown.insert(std::size_t(editing_.editor.Caret()), composed);
  }

  void LayOut(std::u16string_view text) {
    const bool wraps = options_.multiline && style_.wordWrap;
    layout_.Generate(ToUtf8(text),
                     {.font = DefaultFont(),
                      .size = style_.fontSize,
                      .bold = style_.bold,
                      .color = ToColor32(style_.TextColor({.focused = Gui::keyboardControl == control_})),
                      .rich = false,
                      .wrap = wraps,
                      .extents = {wraps ? room_.width : 0, 0},
                      .scale = scale_});
  }

  Vec2 Corner() const {  // of the text, in the window
    const float spare = options_.multiline ? 0 : std::max(0.f, room_.height - layout_.preferred.y / scale_);
    return Vec2{room_.x, room_.y + spare * float(int(style_.alignment) / 3) / 2} - editing_.scroll;
  }

  int PositionAt(Vec2 point) const {
    const Vec2 pixel = (point - Corner()) * scale_;
    int line = 0;
    while (line + 1 < int(layout_.lines.size()) && -layout_.lines[std::size_t(line) + 1].top < pixel.y)
      ++line;
    return layout_.PositionOn(line, pixel.x);
  }

  int LineBeside(int way) const {
    const int caret = editing_.editor.Caret(), line = layout_.LineOf(caret) + way;
    if (line < 0 || line >= int(layout_.lines.size()))
      return way < 0 ? 0 : int(editing_.editor.Text().size());
    return layout_.PositionOn(line, layout_.characters[std::size_t(caret)].cursor.x);
  }

  // ---- the picture ----

  void Paint(bool focused) {
    const TextEditor& editor = editing_.editor;
    const std::u16string composed = focused ? ToUtf16(Input::CompositionText()) : u"";
    const int caret = editor.Caret() + int(composed.size());
    LayOut(Shown(composed));
    if (focused) ScrollTo(caret);
    if (!focused && !options_.multiline) editing_.scroll = {};

    GuiPainter& painter = pass_.painter;
    style_.DrawBackground(place_,
                          {.hover = !focused && place_.Contains(pass_.event.position), .focused = focused});
    const Area clip = painter.space.clip;
    painter.space.clip = Overlap(clip, {room_.x - 1, room_.y, room_.width + 2, room_.height});
    if (focused && composed.empty()) Mark(editor.Start(), editor.End(), 0, {74, 134, 214, 160});
    painter.AddText(layout_.quads, layout_.preferred, Corner(), GuiTint(Gui::contentColor));
    if (focused) {
      Mark(editor.Caret(), caret, 1, {255, 255, 255, 200});
      const double blinks = (Time::Real() - editing_.movedAt) / kBlinkSeconds;
      if (blinks - std::floor(blinks) < .5) painter.AddRectangle(CaretArea(caret), {235, 240, 250, 255});
    }
    painter.space.clip = clip;
  }

  Area CaretArea(int position) const {
    const TextGenerator::Line& line = layout_.lines[std::size_t(layout_.LineOf(position))];
    const Vec2 corner = Corner();
    return {corner.x + layout_.characters[std::size_t(position)].cursor.x / scale_,
            corner.y - line.top / scale_, std::max(1.f, 1 / scale_), line.height / scale_};
  }

  void ScrollTo(int caret) {
    const Area area = CaretArea(caret);
    const Vec2 whole = layout_.preferred * (1 / scale_);
    const auto follow = [](float& scroll, float from, float to, float low, float high, float most) {
      scroll += std::max(0.f, to - high) - std::max(0.f, low - from);
      scroll = std::clamp(scroll, 0.f, std::max(0.f, most));
    };
    follow(editing_.scroll.x, area.x, area.MaxX(), room_.x, room_.MaxX(), whole.x + area.width - room_.width);
    if (options_.multiline)
      follow(editing_.scroll.y, area.y, area.MaxY(), room_.y, room_.MaxY(), whole.y - room_.height);
  }

  // Draws a box behind the characters [from, to) or, with a `thickness`, a line under them.
  void Mark(int from, int to, float thickness, Color32 color) {
    const Vec2 corner = Corner();
    for (int line = layout_.LineOf(from); from < to && line <= layout_.LineOf(to); ++line) {
      const TextGenerator::Line& lying = layout_.lines[std::size_t(line)];
      const int end = std::min(to, layout_.LineEnd(line));
      const float left = layout_.characters[std::size_t(std::max(from, lying.first))].cursor.x / scale_;
      const TextGenerator::Character& last = layout_.characters[std::size_t(std::max(end - 1, lying.first))];
      const float right = end > lying.first ? (last.cursor.x + last.width) / scale_ : left;
      const float height = lying.height / scale_, shown = thickness > 0 ? thickness : height;
      pass_.painter.AddRectangle(
          {corner.x + left, corner.y - lying.top / scale_ + height - shown, right - left, shown}, color);
    }
  }

  GuiPass& pass_;
  Editing& editing_;
  const int control_;
  const Gui::TextOptions& options_;
  const GuiStyle& style_;
  const Area place_, room_;  // the whole field, and where its text is seen
  const float scale_;
  static inline TextGenerator layout_;  // of the current field
};

}  // namespace

void UpdateTextEntry() {
  if (!typing || Gui::keyboardControl == typing) return;
  typing = 0;
  EndTextEntry();
}

void Gui::EditText(const Area& place, int control, std::string& text, const TextOptions& options,
                   const GuiStyle& style) {
  EditField(place, control, options, style).Run(text);
}

std::string Gui::TextField(const Area& place, std::string_view text, int maxLength, const GuiStyle* style) {
  std::string now(text);
  EditText(place, ControlId(GuiFocus::Keyboard), now, {.maxLength = maxLength}, Or(style, skin->textField));
  return now;
}

std::string Gui::TextArea(const Area& place, std::string_view text, int maxLength, const GuiStyle* style) {
  std::string now(text);
  EditText(place, ControlId(GuiFocus::Keyboard), now, {.multiline = true, .maxLength = maxLength},
           Or(style, skin->textArea));
  return now;
}

}  // namespace platform
