/*
 * Chooses a style's look for the state of a control, draws its background, image and text,
 * measures contents, and paints the default skin. Drawing and measuring go through the painter of
 * the current GuiPass, so they work only during a window's event, and drawing does nothing unless
 * that event is a repaint. Background and text colour are looked up separately along the same list
 * of looks, so a look may supply just one of them. The default skin is built on first use from
 * small boxes painted into one texture, which lets its controls share a batch.
 */
#include "platform/devgui/gui_style.h"

#include <array>
#include <cmath>

#include "platform/devgui/drawn_text.h"
#include "platform/devgui/gui_pass.h"

namespace platform {

// ---- looks ----

namespace {

constexpr Color kInk{.91f, .93f, .96f, 1};

using LookIn = GuiLook GuiStyleValues::*;

// The looks to try, from the wanted to the plainest; null ends them.
std::array<LookIn, 9> LooksFor(const GuiFlags& flags) {
  using S = GuiStyleValues;
  // Four looks for on and four for off at most, so at least one null is left at the end to stop
  // the loops.
  std::array<LookIn, 9> looks{};
  std::size_t count = 0;
  const auto add = [&](LookIn active, LookIn focused, LookIn hover, LookIn normal) {
    if (flags.active) looks[count++] = active;
    if (flags.focused) looks[count++] = focused;
    if (flags.hover) looks[count++] = hover;
    looks[count++] = normal;
  };
  // Looks for on come first, and those for off stand in for them. On with the pointer over it
  // gives onHover, onNormal, hover, normal.
  if (flags.on) add(&S::onActive, &S::onFocused, &S::onHover, &S::onNormal);
  add(&S::active, &S::focused, &S::hover, &S::normal);
  return looks;
}

}  // namespace

// One object shared by its callers, so a change to it would show wherever it is used.
const Shared<GuiStyle>& GuiStyle::Empty() {
  static const Shared<GuiStyle> empty = Make<GuiStyle>(GuiStyleValues{.stretchWidth = false});
  return empty;
}

Color GuiStyle::TextColor(const GuiFlags& flags) const {
  for (const LookIn look : LooksFor(flags)) {
    if (!look) break;
    // An alpha of 0 counts as not set, and the next look is asked; with none left the text gets
    // kInk.
    if ((this->*look).textColor.a > 0) return (this->*look).textColor;
  }
  return kInk;
}

void GuiStyle::DrawBackground(const Area& place, const GuiFlags& flags) const {
  const GuiPass& pass = GuiPass::Get();
  if (!pass.Paints()) return;
  const Sprite* sprite = nullptr;
  for (const LookIn look : LooksFor(flags))
    if (!look || (sprite = (this->*look).background.Get())) break;
  // Without a background in any of the looks tried, as with the default label, there is nothing to
  // draw.
  if (!sprite) return;
  Area box = place;
  if (!stretchBackground) {
    // Keeps the sprite's own size, at the left edge and halfway down, on a whole unit. A size of
    // 32 at 200 pixels per unit is 16 units, so in a place 24 high it starts 4 below the top.
    const Vec2 size = sprite->Size() * (100 / sprite->pixelsPerUnit);
    box = {place.x, place.y + std::round((place.height - size.y) / 2), size.x, size.y};
  }
  pass.painter.AddFrame(*sprite, border, box, GuiTint(Gui::backgroundColor));
}

void GuiStyle::Draw(const Area& place, const GuiContent& content, const GuiFlags& flags) const {
  const GuiPass& pass = GuiPass::Get();
  if (!pass.Paints() || !place.Overlaps(pass.painter.space.clip)) return;
  DrawBackground(place, flags);
  Area area = ContentArea(place);
  area.x += contentOffset.x;
  area.y += contentOffset.y;
  // Alignments count through rows of three: 5 is column 2, row 1, the right end of the middle row.
  // Half of column or row is then the share of free room that goes before the content.
  const int column = int(alignment) % 3, row = int(alignment) / 3;
  if (content.image) {
    const float aspect = content.image->Size().x / content.image->Size().y;
    // An image alone fills the area as far as its shape allows; beside text it is at most 1.2 font
    // sizes high and stays left. A square one alone in an area of 100 by 20, centred, is 20 wide
    // and starts at 40.
    const float height = content.text.empty() ? std::min(area.height, area.width / aspect)
                                              : std::min(area.height, float(fontSize) * 1.2f);
    const float width = height * aspect, spare = content.text.empty() ? area.width - width : 0;
    pass.painter.AddPicture(
        content.image, {0, 0, 1, 1},
        {area.x + spare * float(column) / 2, area.y + (area.height - height) * float(row) / 2, width, height},
        GuiTint(Gui::contentColor));
    // The text gets what the image leaves, after a gap of 4. SizeFor adds the same gap, so the two
    // must change together.
    area.x += width + 4;
    area.width -= width + 4;
  }
  if (content.text.empty()) return;

  GuiPainter& painter = pass.painter;
  if (onTextDrawn) {
    // The listener gets the middle of the whole place in screen pixels, not the middle of the
    // text.
    const Vec3 middle = painter.space.place * Vec3{place.x + place.width / 2, place.y + place.height / 2, 0};
    onTextDrawn({content.text, {middle.x, middle.y}, Gui::contentColor});
  }
  const GuiText& text = painter.LayOut(content.text, *this, ToColor32(TextColor(flags)), area.width);
  const Vec2 size = text.size * (1 / painter.space.Scale());
  // Lines align with x = 0 of the laid-out text, so this point is the left edge, middle or right
  // edge of the area, whatever the text's width. A text 12 high in the middle row of an area 20
  // high starts 4 down.
  const Vec2 at{area.x + area.width * float(column) / 2, area.y + (area.height - size.y) * float(row) / 2};
  const Area clip = painter.space.clip;
  // Text that is too large may run into the padding but not out of the control. The old clip is
  // put back below, as later calls draw with the same space.
  if (size.x > area.width || size.y > area.height) painter.space.clip = Overlap(clip, place);
  painter.AddText(text.quads, text.size, at, GuiTint(Gui::contentColor));
  painter.space.clip = clip;
}

// ---- sizes ----

Area GuiStyle::ContentArea(const Area& place) const {
  // Padding larger than the place leaves a size of 0, never a negative one.
  return {place.x + float(padding.left), place.y + float(padding.top),
          std::max(0.f, place.width - float(padding.Horizontal())),
          std::max(0.f, place.height - float(padding.Vertical()))};
}

Vec2 GuiStyle::SizeFor(const GuiContent& content) const {
  Vec2 size;
  if (!content.text.empty()) {
    GuiPainter& painter = GuiPass::Get().painter;
    // A width of 0 means the lines are not wrapped, so this is the room the text needs in one
    // piece. The colour is part of the kept text's settings, hence the one for the plain state.
    size =
        painter.LayOut(content.text, *this, ToColor32(TextColor({})), 0).size * (1 / painter.space.Scale());
  }
  if (content.image) {
    const Vec2 image = content.image->Size();
    const float height = content.text.empty() ? image.y : float(fontSize) * 1.2f;
    size = {size.x + height * image.x / image.y + (content.text.empty() ? 0 : 4), std::max(size.y, height)};
  }
  // Rounded up so that the content never gets a fraction less than it needs. With the default
  // button's padding, a text of 40.3 by 14.2 needs 41 + 16 by 15 + 6, that is 57 by 21. A fixed
  // size replaces the sum, padding included.
  size = {std::ceil(size.x) + float(padding.Horizontal()), std::ceil(size.y) + float(padding.Vertical())};
  return {fixedWidth > 0 ? fixedWidth : size.x, fixedHeight > 0 ? fixedHeight : size.y};
}

float GuiStyle::HeightFor(const GuiContent& content, float width) const {
  if (fixedHeight > 0 || !wordWrap || content.text.empty()) return SizeFor(content).y;
  GuiPainter& painter = GuiPass::Get().painter;
  // At least 1, since LayOut takes 0 as no wrapping and would report the height of unwrapped text.
  const GuiText& text = painter.LayOut(content.text, *this, ToColor32(TextColor({})),
                                       std::max(1.f, width - float(padding.Horizontal())));
  return std::ceil(text.size.y / painter.space.Scale()) + float(padding.Vertical());
}

// ---- the skin ----

Shared<GuiStyle> GuiSkin::Find(std::string_view name) const {
  // The skin's own styles come first, so a custom style that has the name of one of them isn't
  // found. What counts is the name within the style, not the member that holds it.
  for (const Shared<GuiStyle>* style :
       {&label, &box, &button, &toggle, &textField, &textArea, &horizontalScrollbar,
        &horizontalScrollbarThumb, &verticalScrollbar, &verticalScrollbarThumb}) {
    if (*style && (*style)->name == name) return *style;
  }
  for (const Shared<GuiStyle>& style : customStyles)
    if (style && style->name == name) return style;
  return {};
}

namespace {

// Rounded boxes, painted into one small picture.
class SkinPainter {
 public:
  struct Paint {
    float radius;  // in units
    std::uint32_t top, bottom, edge;  // 0xrrggbbaa; the edge is one unit wide
  };

  Shared<Sprite> Add(int size, const Paint& paint, char mark = 0) {
    const int texels = size * kDensity;
    std::vector<Color32> pixels;
    for (int y = 0; y < texels; ++y) {
      for (int x = 0; x < texels; ++x) {
        // Rows are written from the bottom, so this is near 0 in the first row and near 1 in the
        // last, where the top colour belongs.
        const float up = (float(y) + .5f) / float(texels);
        pixels.push_back(
            At({(float(x) + .5f) / kDensity, (float(y) + .5f) / kDensity}, float(size), up, paint, mark));
      }
    }
    // A row is 34 texels high: the largest box, 16 units or 32 texels, and a gap of 2. The default
    // skin needs two of the four rows; larger or many more boxes need a larger picture.
    if (x_ + texels > kWidth) x_ = 0, y_ += kRow;
    picture_->Write(x_, y_, texels, texels, pixels.data());
    auto sprite = Make<Sprite>();
    sprite->texture = picture_;
    sprite->part = {float(x_), float(y_), float(texels), float(texels)};
    // Makes up for the density: 24 texels at 200 pixels per unit are drawn as 12 units, the size
    // that was asked for.
    sprite->pixelsPerUnit = 100 * kDensity;
    x_ += texels + 2;
    return sprite;
  }

  SkinPainter() {
    picture_->name = "window skin";
    picture_->keep = true;
  }

 private:
  static constexpr int kDensity = 2, kWidth = 256, kRow = 34;  // density: texels a unit, sharp on phones too

  static Color FromCode(std::uint32_t code) {
    return ToColor(
        {std::uint8_t(code >> 24), std::uint8_t(code >> 16), std::uint8_t(code >> 8), std::uint8_t(code)});
  }
  // How much of a texel lies within an edge.
  static float Cover(float distance) { return std::clamp(.5f - distance * kDensity, 0.f, 1.f); }

  // Distance from p to the nearest point between a and b. The two must differ, as the squared
  // length of the way is a divisor.
  static float ToSegment(Vec2 p, Vec2 a, Vec2 b) {
    const Vec2 way = b - a, from = p - a;
    const float part =
        std::clamp((from.x * way.x + from.y * way.y) / (way.x * way.x + way.y * way.y), 0.f, 1.f);
    return std::hypot(from.x - way.x * part, from.y - way.y * part);
  }

  static Color32 At(Vec2 p, float size, float up, const Paint& paint, char mark) {
    const float half = size / 2, inner = half - paint.radius;
    const Vec2 out{std::max(std::fabs(p.x - half) - inner, 0.f),
                   std::max(std::fabs(p.y - half) - inner, 0.f)};
    // Distance to the rounded outline in units, negative inside. In a box of 12 with radius 3, the
    // point {11.75, 6} is 2.75 beyond the inner square, so the result is -0.25: within the box,
    // but in the edge.
    const float distance = std::hypot(out.x, out.y) - paint.radius;
    const Color top = FromCode(paint.top), bottom = FromCode(paint.bottom), edge = FromCode(paint.edge);
    const Color fill = bottom + (top - bottom) * up;
    // One unit further in, so the fill begins where the edge ends.
    const float within = Cover(distance + 1);
    Color color = edge + (fill - edge) * within;
    if (mark == 'v') {  // a tick
      // Two strokes, each reaching 1 unit to both sides of its line. Their points are meant for a
      // box of 16 units, with y upward.
      const float ink =
          Cover(std::min(ToSegment(p, {4, 8.5f}, {7, 5}), ToSegment(p, {7, 5}, {12, 11.5f})) - 1);
      color = color + (Color{} - color) * ink;
    }
    // Comes last, so that the rounded outline also fades the edge and the mark.
    color.a *= Cover(distance);
    return ToColor32(color);
  }

  Shared<Texture> picture_ = Make<Texture>(kWidth, 4 * kRow);
  int x_ = 0, y_ = 0;
};

Shared<GuiStyle> Named(const char* name, GuiStyleValues values) {
  values.name = name;
  return Make<GuiStyle>(std::move(values));
}

}  // namespace

Shared<GuiSkin> DefaultGuiSkin() {
  static Shared<GuiSkin> skin;
  // Callers share one skin for the rest of the run, so changing a style in it changes it for
  // everybody.
  if (skin) return skin;
  skin = Make<GuiSkin>();
  SkinPainter painter;
  const Color ink = kInk, white{1, 1, 1, 1};
  const auto look = [&](SkinPainter::Paint paint, Color text) {
    return GuiLook{painter.Add(12, paint), text};
  };

  const GuiLook raised = look({3, 0x4c5668f4, 0x3d4555f4, 0x171b24f4}, ink);
  const GuiLook lit = look({3, 0x5b677df4, 0x4a5468f4, 0x171b24f4}, white);
  // Darker at the top than at the bottom, the reverse of the raised look, so the button seems
  // pushed in.
  const GuiLook pressed = look({3, 0x2b313df4, 0x343b49f4, 0x171b24f4}, white);
  const GuiLook chosen = look({3, 0x4286d6f8, 0x2f6bb4f8, 0x152a46f8}, white);
  const GuiLook chosenLit = look({3, 0x5698e8f8, 0x3d7cc8f8, 0x152a46f8}, white);
  const GuiLook sunken = look({3, 0x12151ccc, 0x191d26cc, 0x424b5ccc}, ink);
  const GuiLook writing = look({3, 0x12151ce8, 0x191d26e8, 0x4f94e6ff}, white);
  const GuiLook pane = look({4, 0x0c0e1370, 0x0c0e1370, 0x525c7066}, ink);
  const GuiSides edge{4, 4, 4, 4};

  skin->label = Named(
      "label",
      {.normal = {.textColor = ink}, .margin = {4, 4, 2, 2}, .padding = {0, 0, 3, 3}, .wordWrap = true});
  skin->box = Named("box", {.normal = pane,
                            .border = {5, 5, 5, 5},
                            .margin = {4, 4, 4, 4},
                            .padding = {5, 5, 5, 5},
                            .alignment = TextAnchor::UpperCenter});
  skin->button = Named("button", {.normal = raised,
                                  .hover = lit,
                                  .active = pressed,
                                  .onNormal = chosen,
                                  .onHover = chosenLit,
                                  .onActive = pressed,
                                  .border = edge,
                                  .margin = {3, 3, 3, 3},
                                  .padding = {8, 8, 3, 3},
                                  .alignment = TextAnchor::MiddleCenter});
  // Rich text is off, so that tags somebody types stay visible as they were typed.
  skin->textField = Named("textfield", {.normal = sunken,
                                        .focused = writing,
                                        .border = edge,
                                        .margin = {4, 4, 3, 3},
                                        .padding = {6, 6, 3, 3},
                                        .alignment = TextAnchor::MiddleLeft,
                                        .richText = false});
  skin->textArea = Named("textarea", {.normal = sunken,
                                      .focused = writing,
                                      .border = edge,
                                      .margin = {4, 4, 3, 3},
                                      .padding = {6, 6, 4, 4},
                                      .richText = false,
                                      .wordWrap = true});

  const auto tick = [&](SkinPainter::Paint paint, char mark) {
    return GuiLook{painter.Add(16, paint, mark), ink};
  };
  // The box is 16 units wide and doesn't stretch, so a left padding of 21 starts the text 5 after
  // it. There is no active look; a pressed toggle falls back to hover or normal.
  skin->toggle = Named("toggle", {.normal = tick({3, 0x12151ce0, 0x191d26e0, 0x5d6880ff}, 0),
                                  .hover = tick({3, 0x1d222de0, 0x262c39e0, 0x7f8da9ff}, 0),
                                  .onNormal = tick({3, 0x4286d6ff, 0x2f6bb4ff, 0x152a46ff}, 'v'),
                                  .onHover = tick({3, 0x5698e8ff, 0x3d7cc8ff, 0x152a46ff}, 'v'),
                                  .margin = {4, 4, 3, 3},
                                  .padding = {21, 0, 2, 2},
                                  .alignment = TextAnchor::MiddleLeft,
                                  .stretchBackground = false});
  // The edge has the colour of the fill with an alpha of 0, so the rim fades out without a dark
  // line around it.
  const GuiLook grip = look({4, 0x6c7891d0, 0x6c7891d0, 0x6c789100}, ink),
                gripLit = look({4, 0x93a2c2f0, 0x93a2c2f0, 0x93a2c200}, ink);
  const GuiLook lane = look({4, 0x0c0e1360, 0x0c0e1360, 0x0c0e1300}, ink);
  const auto thumb = [&](const char* name) {
    // Borders of 6 and 6 use up the whole sprite of 12, so the round ends keep their shape and
    // just the line between them is stretched.
    return Named(name, {.normal = grip, .hover = gripLit, .active = gripLit, .border = {6, 6, 6, 6}});
  };
  skin->horizontalScrollbar =
      Named("horizontalscrollbar", {.normal = lane, .border = edge, .fixedHeight = 12});
  skin->verticalScrollbar = Named("verticalscrollbar", {.normal = lane, .border = edge, .fixedWidth = 12});
  skin->horizontalScrollbarThumb = thumb("horizontalscrollbarthumb");
  skin->verticalScrollbarThumb = thumb("verticalscrollbarthumb");
  return skin;
}

}  // namespace platform
