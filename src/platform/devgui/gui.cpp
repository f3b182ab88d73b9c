#include "platform/devgui/gui.h"

#include <cmath>

#include "platform/devgui/gui_pass.h"

namespace platform {
namespace {

constexpr float kWheelStep = 40;

struct Control {
  int hint = 0;
  const std::type_info* type = nullptr;
  std::shared_ptr<void> state;
};
std::vector<Control> controls(1);  // by id
std::vector<std::shared_ptr<void>> replaced;  // former states, kept until the next layout

}  // namespace

bool Gui::changed = false, Gui::enabled = true;
Color Gui::color, Gui::backgroundColor, Gui::contentColor;
Shared<GuiSkin> Gui::skin;
int Gui::hotControl = 0, Gui::keyboardControl = 0;

void GuiControls::Forget(std::span<const int> ids) {
  for (const int id : ids) {
    controls[std::size_t(id)] = {};
    if (Gui::hotControl == id) Gui::hotControl = 0;
    if (Gui::keyboardControl == id) Gui::keyboardControl = 0;
  }
}
void GuiControls::FreeReplaced() { replaced.clear(); }

GuiEvent& Gui::Event() { return GuiPass::Get().event; }
const Matrix& Gui::Transform() { return GuiPass::Get().transform; }
void Gui::SetTransform(const Matrix& transform) { GuiPass::Get().SetTransform(transform); }

// ---- controls and their state ----

int Gui::ControlId(GuiFocus focus, int hint) {
  GuiPass& pass = GuiPass::Get();
  std::vector<int>& ids = pass.view.ids_[int(focus)];
  const std::size_t turn = pass.controls[int(focus)]++;
  if (turn == ids.size()) {
    ids.push_back(int(controls.size()));
    controls.push_back({.hint = hint});
  }
  const int id = ids[turn];
  if (std::exchange(controls[std::size_t(id)].hint, hint) != hint) {
    if (hotControl == id) hotControl = 0;
    if (keyboardControl == id) keyboardControl = 0;
  }
  return id;
}

GuiEvent::Type Gui::TypeFor(int control) {
  const GuiPass& pass = GuiPass::Get();
  const GuiEvent::Type type = pass.event.type == GuiEvent::Used ? GuiEvent::Used : pass.whole.type;
  if (type < GuiEvent::MouseDown || type > GuiEvent::Text) return type;
  if (!enabled) return GuiEvent::Ignored;
  const int taker = type >= GuiEvent::KeyDown ? keyboardControl : hotControl;
  if (!taker) return pass.event.type;
  return taker == control ? type : GuiEvent::Ignored;
}

void* Gui::Find(int control, const std::type_info& type) {
  const Control& known = controls.at(std::size_t(control));
  return known.type && *known.type == type ? known.state.get() : nullptr;
}

void Gui::Keep(int control, const std::type_info& type, std::shared_ptr<void> state) {
  Control& known = controls.at(std::size_t(control));
  if (known.state) replaced.push_back(std::move(known.state));
  known.type = &type;
  known.state = std::move(state);
}

// ---- plain controls ----

namespace {

enum Hint { kButton = 1, kToggle, kGrid, kScrollBar, kScrollView };

// Handles the pointer for a control that can be clicked. True when it was clicked now.
bool Click(int control, const Area& place) {
  GuiPass& pass = GuiPass::Get();
  GuiEvent& event = pass.event;
  const bool inside = place.Contains(event.position);
  switch (Gui::TypeFor(control)) {
    case GuiEvent::MouseDown:
      if (!inside) return false;
      Gui::hotControl = control;
      event.Use();
      return false;
    case GuiEvent::MouseDrag:
      if (Gui::hotControl != control) return false;
      if (pass.IsScrolled() && pass.MovedFar())
        Gui::hotControl = 0;  // a drag is left to the views around, which may scroll
      else
        event.Use();
      return false;
    case GuiEvent::MouseUp:
      if (Gui::hotControl != control) return false;
      Gui::hotControl = 0;
      event.Use();
      return inside;
    default:
      return false;
  }
}

GuiFlags FlagsOf(int control, const Area& place, bool on = false) {
  const bool inside = Gui::enabled && place.Contains(Gui::Event().position) &&
                      GuiPass::Get().painter.space.clip.Contains(Gui::Event().position);
  return {.hover = inside && (!Gui::hotControl || Gui::hotControl == control),
          .active = inside && Gui::hotControl == control,
          .on = on,
          .focused = Gui::keyboardControl == control};
}

}  // namespace

Color32 GuiTint(Color kind) {
  Color tint = Gui::color * kind;
  if (!Gui::enabled) tint.a *= .5f;
  return tint == Color{} ? Color32{} : ToColor32(tint);
}

void Gui::Label(const Area& place, const GuiContent& content, const GuiStyle* style) {
  Or(style, skin->label).Draw(place, content);
}
void Gui::Box(const Area& place, const GuiContent& content, const GuiStyle* style) {
  Or(style, skin->box).Draw(place, content);
}

void Gui::DrawTexture(const Area& place, const Shared<Texture>& texture, ScaleToFit mode, bool blend,
                      float aspect) {
  if (!texture || place.IsEmpty()) return;
  if (aspect <= 0) aspect = texture->Size().x / texture->Size().y;
  const float wider = aspect * place.height / place.width;  // above 1: the texture is wider
  Area shown = place, part{0, 0, 1, 1};
  if (mode == ScaleToFit::Fit) {
    const Vec2 size =
        wider > 1 ? Vec2{place.width, place.height / wider} : Vec2{place.width * wider, place.height};
    const Vec2 corner = place.Center() - size * .5f;
    shown = {corner.x, corner.y, size.x, size.y};
  } else if (mode == ScaleToFit::Crop) {
    const Vec2 size = wider > 1 ? Vec2{1 / wider, 1} : Vec2{1, wider};
    part = {.5f - size.x / 2, .5f - size.y / 2, size.x, size.y};
  }
  DrawTextureWithTexCoords(shown, texture, part, blend);
}

void Gui::DrawTextureWithTexCoords(const Area& place, const Shared<Texture>& texture, const Area& part,
                                   bool blend) {
  GuiPass& pass = GuiPass::Get();
  if (pass.Paints()) pass.painter.AddPicture(texture, part, place, GuiTint({}), !blend);
}

bool Gui::Button(const Area& place, const GuiContent& content, const GuiStyle* style) {
  const int control = ControlId(GuiFocus::Passive, kButton);
  if (GuiPass::Get().Paints()) Or(style, skin->button).Draw(place, content, FlagsOf(control, place));
  return Click(control, place);
}

bool Gui::Toggle(const Area& place, bool value, const GuiContent& content, const GuiStyle* style) {
  const int control = ControlId(GuiFocus::Passive, kToggle);
  if (GuiPass::Get().Paints()) Or(style, skin->toggle).Draw(place, content, FlagsOf(control, place, value));
  if (!Click(control, place)) return value;
  changed = true;
  return !value;
}

int Gui::Toolbar(const Area& place, int selected, std::span<const GuiContent> contents,
                 const GuiStyle* style) {
  return SelectionGrid(place, selected, contents, int(contents.size()), style);
}

int Gui::SelectionGrid(const Area& place, int selected, std::span<const GuiContent> contents, int columns,
                       const GuiStyle* style) {
  static int pressed = -1;  // cell of the grid being pressed
  const int control = ControlId(GuiFocus::Passive, kGrid), count = int(contents.size());
  if (count == 0) return selected;
  if (columns < 1) throw std::invalid_argument("a grid needs columns");
  const GuiStyle& look = Or(style, skin->button);
  const int rows = (count + columns - 1) / columns;
  const Vec2 gap{float(std::max(look.margin.left, look.margin.right)),
                 float(std::max(look.margin.top, look.margin.bottom))};
  const Vec2 cell{(place.width - gap.x * float(columns - 1)) / float(columns),
                  (place.height - gap.y * float(rows - 1)) / float(rows)};
  const auto areaOf = [&](int i) {
    return Area{place.x + float(i % columns) * (cell.x + gap.x),
                place.y + float(i / columns) * (cell.y + gap.y), cell.x, cell.y};
  };
  if (GuiPass::Get().Paints()) {
    for (int i = 0; i < count; ++i) {
      GuiFlags flags = FlagsOf(control, areaOf(i), i == selected);
      flags.active &= i == pressed;
      look.Draw(areaOf(i), contents[std::size_t(i)], flags);
    }
    return selected;
  }
  int under = -1;
  for (int i = 0; i < count; ++i)
    if (areaOf(i).Contains(Event().position)) under = i;
  if (TypeFor(control) == GuiEvent::MouseDown) pressed = under;
  if (!Click(control, place) || under < 0 || under != pressed) return selected;
  changed |= under != selected;
  return under;
}

// ---- scroll bars ----

namespace {

struct Bar {
  const GuiStyle &track, &thumb;
  int axis;  // 0 across, 1 down
  float most, seen;  // how far it scrolls, and how much is in sight: both above 0
};

float DragBar(int control, const Area& place, float value, const Bar& bar) {
  static float grip = 0;  // where the thumb is held, from its start
  const int axis = bar.axis;
  const float length = axis ? place.height : place.width, start = axis ? place.y : place.x;
  const float thumb = std::min(length, std::max(length * bar.seen / (bar.most + bar.seen), 12.f));
  const float way = length - thumb;
  const auto thumbAt = [&](float at) { return std::clamp(at / bar.most, 0.f, 1.f) * way; };

  GuiEvent& event = Gui::Event();
  const float point = (axis ? event.position.y : event.position.x) - start;
  const GuiEvent::Type type = Gui::TypeFor(control);
  if (type == GuiEvent::MouseDown && place.Contains(event.position)) {
    Gui::hotControl = control;
    grip = point - thumbAt(value);
    if (grip < 0 || grip > thumb) grip = thumb / 2;  // pressed beside the thumb: it jumps there
  } else if (type == GuiEvent::Repaint) {
    Area box = place;
    (axis ? box.y : box.x) += thumbAt(value);
    (axis ? box.height : box.width) = thumb;
    bar.track.Draw(place, {});
    bar.thumb.Draw(box, {}, FlagsOf(control, box));
    return value;
  } else if (Gui::hotControl != control || (type != GuiEvent::MouseDrag && type != GuiEvent::MouseUp)) {
    return value;
  }
  const float next = way > 0 ? bar.most * std::clamp((point - grip) / way, 0.f, 1.f) : value;
  if (type == GuiEvent::MouseUp) Gui::hotControl = 0;
  event.Use();
  Gui::changed |= next != value;
  return next;
}

}  // namespace

// ---- scroll views ----

Vec2 Gui::BeginScrollView(const Area& place, Vec2 scroll, const Area& content, const GuiStyle* horizontalBar,
                          const GuiStyle* verticalBar) {
  GuiPass& pass = GuiPass::Get();
  const GuiStyle &across = Or(horizontalBar, skin->horizontalScrollbar),
                 &down = Or(verticalBar, skin->verticalScrollbar);
  const int control = ControlId(GuiFocus::Passive, kScrollView);
  const int bars[] = {ControlId(GuiFocus::Passive, kScrollBar), ControlId(GuiFocus::Passive, kScrollBar)};
  Vec2 room = place.Size();
  bool hasAcross = false, hasDown = false;
  for (int i = 0; i < 2; ++i) {  // one bar can make the other one necessary
    hasAcross = content.width > room.x && &across != GuiStyle::Empty().Get();
    hasDown = content.height > room.y && &down != GuiStyle::Empty().Get();
    room = place.Size() - Vec2{hasDown ? down.fixedWidth : 0, hasAcross ? across.fixedHeight : 0};
  }

  const Vec2 most{std::max(0.f, content.width - room.x), std::max(0.f, content.height - room.y)};
  if (pass.event.type != GuiEvent::Layout) {  // in a layout, nothing has a size yet
    scroll = scroll + std::exchange(StateOf<Vec2>(control), {});  // what the wheel added
    if (hasAcross) {
      scroll.x = DragBar(bars[0], {place.x, place.y + room.y, room.x, across.fixedHeight}, scroll.x,
                         {across, *skin->horizontalScrollbarThumb, 0, most.x, room.x});
    }
    if (hasDown) {
      scroll.y = DragBar(bars[1], {place.x + room.x, place.y, down.fixedWidth, room.y}, scroll.y,
                         {down, *skin->verticalScrollbarThumb, 1, most.y, room.y});
    }
    scroll = {std::clamp(scroll.x, 0.f, most.x), std::clamp(scroll.y, 0.f, most.y)};
  }

  const Vec2 way = content.Min() - place.Min() + Vec2{std::round(scroll.x), std::round(scroll.y)};
  Area seen = Overlap(pass.groups.back().clip, {place.x, place.y, room.x, room.y});
  seen.x += way.x;
  seen.y += way.y;
  pass.Open(
      {.corner = pass.groups.back().corner - way, .clip = seen, .scroller = most == Vec2{} ? 0 : control});
  return scroll;
}

void Gui::EndScrollView() {
  GuiPass& pass = GuiPass::Get();
  const int control = pass.groups.back().scroller;
  if (control && pass.event.type == GuiEvent::Wheel) {
    StateOf<Vec2>(control) = Vec2{pass.event.delta.x, -pass.event.delta.y} * kWheelStep;
    pass.event.Use();
  }
  pass.Close();
}

}  // namespace platform
