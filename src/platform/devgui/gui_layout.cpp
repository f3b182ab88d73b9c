#include "platform/devgui/gui_layout.h"

#include <cmath>

#include "platform/devgui/gui_pass.h"

namespace platform {
namespace {

constexpr float kEndless = 1e6f;

// Sizes along one axis. Groups add up what they hold.
struct Extent {
  float min = 0, wanted = 0, max = kEndless;
  bool stretch = false, fixed = false;
  float before = 0, after = 0;  // margins
  float start = 0, size = 0;  // the result
};

struct Cell {
  enum Kind : std::uint8_t { Leaf, Row, Column, Space };
  Kind kind = Leaf;
  bool scrolls = false;
  bool styled = false;
  int end = 0;  // index after its last descendant
  Extent extent[2];  // across, down
  float padding[2][2] = {};  // by axis: before, after
  float content[2] = {};  // size of what a scrolled view holds
  const GuiStyle* style = nullptr;  // of text whose height follows from its width
  GuiContent text;
};

// The window that is drawn now: cells in calling order, groups before what they hold.
struct {
  std::vector<Cell> cells;
  std::vector<int> open;
  std::size_t next = 0;
} tree;

Cell& At(int index) { return tree.cells[std::size_t(index)]; }
bool IsGroup(const Cell& cell) { return cell.kind == Cell::Row || cell.kind == Cell::Column; }
int AxisOf(const Cell& group) { return group.kind == Cell::Row ? 0 : 1; }

template <class F>
void EachChild(int group, F act) {
  for (int i = group + 1; i < At(group).end; i = At(i).end) act(At(i), i);
}

// ---- what is asked for ----

void Apply(Cell& cell, GuiOptions options) {
  for (const GuiOption& option : options) {
    const bool down = option.kind == GuiOption::Height || option.kind == GuiOption::MinHeight ||
                      option.kind == GuiOption::MaxHeight || option.kind == GuiOption::ExpandHeight;
    Extent& extent = cell.extent[down];
    switch (option.kind) {
      case GuiOption::Width:
      case GuiOption::Height:
        extent.min = extent.wanted = extent.max = option.value;
        extent.fixed = true;
        extent.stretch = false;
        break;
      case GuiOption::MinWidth:
      case GuiOption::MinHeight:
        extent.min = option.value;
        break;
      case GuiOption::MaxWidth:
      case GuiOption::MaxHeight:
        extent.max = option.value;
        break;
      case GuiOption::ExpandWidth:
      case GuiOption::ExpandHeight:
        extent.stretch = option.value != 0;
        break;
    }
  }
}

void TakeStyle(Cell& cell, const GuiStyle& style) {
  const GuiSides &margin = style.margin, &padding = style.padding;
  cell.extent[0].before = float(margin.left), cell.extent[0].after = float(margin.right);
  cell.extent[1].before = float(margin.top), cell.extent[1].after = float(margin.bottom);
  cell.styled = true;
  if (!IsGroup(cell)) return;
  cell.padding[0][0] = float(padding.left), cell.padding[0][1] = float(padding.right);
  cell.padding[1][0] = float(padding.top), cell.padding[1][1] = float(padding.bottom);
}

bool IsAsked() { return GuiPass::Get().event.type == GuiEvent::Layout; }

// Adds a cell in the layout event and returns it in later events. Null when the window's calls differ.
Cell* Next(Cell::Kind kind) {
  if (IsAsked()) {
    tree.cells.push_back({.kind = kind, .end = int(tree.cells.size()) + 1});
    return &tree.cells.back();
  }
  if (tree.next >= tree.cells.size() || tree.cells[tree.next].kind != kind) return nullptr;
  return &tree.cells[tree.next++];
}

Area PlaceOf(const Cell& cell) {
  return {cell.extent[0].start, cell.extent[1].start, cell.extent[0].size, cell.extent[1].size};
}

// ---- solving ----

// Room for a group's children: one after the other along the axis, or side by side.
struct Sum {
  float wanted = 0, min = 0;
  float gap = 0;  // after the last child
  bool any = false, stretch = false;

  void AddAlong(const Extent& next) {
    const float between = any ? std::max(gap, next.before) : 0;
    wanted += between + next.wanted;
    min += between + next.min;
    gap = next.after;
  }
  void AddAcross(const Extent& next) {
    wanted = std::max(wanted, next.wanted);
    min = std::max(min, next.min);
  }
};

void Measure(int index, int axis) {
  Cell& cell = At(index);
  Extent& own = cell.extent[axis];
  if (cell.style && axis == 1 && !own.fixed) {
    own.min = std::min(cell.style->HeightFor(cell.text, cell.extent[0].size), own.max);
    own.wanted = own.min;
  }
  own.wanted = std::clamp(own.wanted, own.min, std::max(own.min, own.max));
  if (!IsGroup(cell)) return;
  const bool along = AxisOf(cell) == axis;
  Sum sum;
  EachChild(index, [&](Cell& child, int i) {
    Measure(i, axis);
    const Extent& extent = child.extent[axis];
    if (!cell.styled) {  // without a style, a group takes its children's margins
      if (!along || !sum.any) own.before = std::max(own.before, extent.before);
      own.after = along ? extent.after : std::max(own.after, extent.after);
    }
    along ? sum.AddAlong(extent) : sum.AddAcross(extent);
    sum.stretch |= extent.stretch;
    sum.any = true;
  });
  const float padding = cell.padding[axis][0] + cell.padding[axis][1];
  // Text in a scrolled view wraps instead of making it wider.
  cell.content[axis] = (axis ? sum.wanted : sum.min) + padding;
  if (own.fixed) return;
  if (!cell.scrolls) own.min = std::max(own.min, sum.min + padding);
  own.wanted = std::clamp(sum.wanted + padding, own.min, std::max(own.min, own.max));
  own.stretch |= sum.stretch || cell.scrolls;
}

// Each child gets what it wants, or less, down to its `min`, when room is short. Spare room goes to those
// that stretch.
void Share(int group, int axis, float room) {
  Sum sum;
  int takers = 0;
  EachChild(group, [&](Cell& child, int) {
    Extent& extent = child.extent[axis];
    sum.AddAlong(extent);
    sum.any = true;
    extent.size = extent.wanted;
    takers += extent.stretch;
  });
  float spare = room - sum.wanted;
  if (spare < 0 && sum.wanted > sum.min) {
    const float part = std::min(1.f, -spare / (sum.wanted - sum.min));
    EachChild(group, [&](Cell& child, int) {
      Extent& extent = child.extent[axis];
      extent.size -= (extent.wanted - extent.min) * part;
    });
  }
  while (spare > .01f && takers > 0) {  // again when a child has reached its `max`
    const float share = spare / float(takers);
    takers = 0;
    EachChild(group, [&](Cell& child, int) {
      Extent& extent = child.extent[axis];
      if (!extent.stretch) return;
      const float size = std::clamp(extent.size + share, extent.size, std::max(extent.size, extent.max));
      spare -= size - extent.size;
      extent.size = size;
      takers += size < extent.max;
    });
  }
}

// Places a group's children; the group itself has its place. Inside a scroll view, the room is that of the
// content, and places count from zero.
void Arrange(int index, int axis) {
  Cell& cell = At(index);
  const bool along = AxisOf(cell) == axis;
  const float padding = cell.padding[axis][0] + cell.padding[axis][1];
  float at = cell.scrolls ? 0 : cell.extent[axis].start;
  float room = cell.extent[axis].size;
  if (cell.scrolls) {
    if (axis == 0) room -= Gui::skin->verticalScrollbar->fixedWidth;
    room = cell.content[axis] = std::max(cell.content[axis], room);
  }
  at += cell.padding[axis][0];
  room -= padding;
  if (along) Share(index, axis, room);

  float gap = -1;
  EachChild(index, [&](Cell& child, int i) {
    Extent& extent = child.extent[axis];
    if (along) {
      if (gap >= 0) at += std::max(gap, extent.before);
      gap = extent.after;
    } else {
      extent.size =
          std::max(extent.stretch ? std::min(room, extent.max) : std::min(room, extent.wanted), extent.min);
    }
    extent.start = std::round(at);
    if (IsGroup(child)) Arrange(i, axis);
    if (along) at += extent.size;
  });
}

Cell* OpenGroup(Cell::Kind kind, const GuiStyle* style, GuiOptions options) {
  Cell* cell = Next(kind);
  if (IsAsked()) {
    tree.open.push_back(int(tree.cells.size()) - 1);
    if (style) TakeStyle(*cell, *style);
    Apply(*cell, options);
  }
  return cell;
}

}  // namespace

// ---- events ----

void GuiLayout::Begin(bool layout) {
  tree.next = 1;
  if (!layout) return;
  const Vec2 screen = GuiPass::Get().groups[0].clip.Size();
  tree.cells.assign(1, {.kind = Cell::Column, .end = 1});
  tree.cells[0].extent[0].size = screen.x;
  tree.cells[0].extent[1].size = screen.y;
  tree.open.assign(1, 0);
}

void GuiLayout::Solve() {
  At(0).end = int(tree.cells.size());
  for (int axis = 0; axis < 2; ++axis) {
    Measure(0, axis);
    Arrange(0, axis);
  }
}

void GuiLayout::End() {
  if (!IsAsked()) return;
  if (tree.open.size() < 2) throw std::logic_error("a layout group is closed that was not opened");
  At(tree.open.back()).end = int(tree.cells.size());
  tree.open.pop_back();
}

// ---- groups ----

void GuiLayout::BeginHorizontal(const GuiStyle* style, GuiOptions options) {
  const Cell* cell = OpenGroup(Cell::Row, style, options);
  if (cell && style) style->DrawBackground(PlaceOf(*cell), {});
}
void GuiLayout::BeginVertical(const GuiStyle* style, GuiOptions options) {
  const Cell* cell = OpenGroup(Cell::Column, style, options);
  if (cell && style) style->DrawBackground(PlaceOf(*cell), {});
}

Vec2 GuiLayout::BeginScrollView(Vec2 scroll, const GuiStyle* style, GuiOptions options) {
  static const Cell none;
  Cell* opened = OpenGroup(Cell::Column, style, options);
  if (opened) opened->scrolls = true;
  const Cell& cell = opened ? *opened : none;
  if (style) style->DrawBackground(PlaceOf(cell), {});
  return Gui::BeginScrollView(PlaceOf(cell), scroll, {0, 0, cell.content[0], cell.content[1]});
}
void GuiLayout::EndScrollView() {
  Gui::EndScrollView();
  End();
}

void GuiLayout::Space(float size) {
  Cell* cell = Next(Cell::Space);
  if (!IsAsked()) return;
  Extent& extent = cell->extent[AxisOf(At(tree.open.back()))];
  extent.min = extent.wanted = extent.max = size;
}

Area GuiLayout::Reserve(const GuiContent& content, const GuiStyle& style, GuiOptions options) {
  Cell* cell = Next(Cell::Leaf);
  if (!cell) return {};
  if (!IsAsked()) return PlaceOf(*cell);
  TakeStyle(*cell, style);
  const Vec2 size = style.SizeFor(content);
  const bool wraps = style.wordWrap && !content.text.empty();
  cell->extent[0].wanted = size.x;
  cell->extent[0].min = wraps ? std::min(size.x, 20.f) : size.x;
  cell->extent[0].stretch = style.stretchWidth && style.fixedWidth == 0;
  cell->extent[1].wanted = cell->extent[1].min = size.y;
  if (wraps) {
    cell->style = &style;
    cell->text = content;
  }
  Apply(*cell, options);
  return {};
}

}  // namespace platform
