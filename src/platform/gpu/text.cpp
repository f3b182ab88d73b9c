#include "platform/gpu/text.h"

#include <charconv>
#include <cmath>

#include "base/any_case.h"
#include "base/type.h"
#include "base/utf.h"

namespace platform {
namespace {

constexpr std::pair<std::string_view, std::uint32_t> kColors[] = {
    {"aqua", 0x00ffffff},   {"black", 0x000000ff},     {"blue", 0x0000ffff},    {"brown", 0xa52a2aff},
    {"cyan", 0x00ffffff},   {"darkblue", 0x0000a0ff},  {"fuchsia", 0xff00ffff}, {"green", 0x008000ff},
    {"grey", 0x808080ff},   {"lightblue", 0xadd8e6ff}, {"lime", 0x00ff00ff},    {"magenta", 0xff00ffff},
    {"maroon", 0x800000ff}, {"navy", 0x000080ff},      {"olive", 0x808000ff},   {"orange", 0xffa500ff},
    {"purple", 0x800080ff}, {"red", 0xff0000ff},       {"silver", 0xc0c0c0ff},  {"teal", 0x008080ff},
    {"white", 0xffffffff},  {"yellow", 0xffff00ff}};

bool ReadColor(std::string_view text, Color32& color) {
  std::uint32_t value = 0;
  if (text.starts_with('#')) {
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data() + 1, end, value, 16);
    if (read.ptr != end || (text.size() != 7 && text.size() != 9)) return false;
    if (text.size() == 7) value = value << 8 | 0xff;
  } else {
    const auto known = std::ranges::find(kColors, text, [](const auto& entry) { return entry.first; });
    if (known == std::end(kColors)) return false;
    value = known->second;
  }
  color = {std::uint8_t(value >> 24), std::uint8_t(value >> 16), std::uint8_t(value >> 8),
           std::uint8_t(value)};
  return true;
}

float ReadNumber(std::string_view text, float otherwise) {
  constexpr float kMost = 10000;  // players write these texts, too
  float number = otherwise;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number >= 0 ? std::min(number, kMost) : otherwise;
}

// What stands behind `name=` in a tag with several values.
std::string_view Part(std::string_view tag, std::string_view name) {
  const std::size_t at = tag.find(name);
  if (at == tag.npos) return {};
  tag.remove_prefix(at + name.size());
  return tag.substr(0, tag.find(' '));
}

// The name of a styling tag as it is known here, in whichever case it was written; empty for any other.
std::string_view TagName(std::string_view written) {
  for (const std::string_view name : {"b", "i", "size", "color"}) {
    if (EqualsInAnyCase(written, name)) return name;
  }
  return {};
}

// Lines may break before and after Chinese characters, but never before a closing mark.
bool IsWide(char32_t c) { return c >= 0x2E80; }
bool Closes(char32_t c) {
  constexpr std::u32string_view kMarks =
      U"\u3001\u3002\u300B\u300D\u300F\u3011\uFF01\uFF09\uFF0C\uFF1A\uFF1B\uFF1F";
  return kMarks.find(c) != kMarks.npos;
}

}  // namespace

void TextQuad::Write(UiVertex* corners, float scale) const {
  const float left = box.x * scale, right = box.MaxX() * scale, lean = slant * scale;
  const float low = box.y * scale, high = box.MaxY() * scale;
  corners[0] = {{left + lean, high}, color, {uv.x, uv.MaxY()}, {}};
  corners[1] = {{right + lean, high}, color, {uv.MaxX(), uv.MaxY()}, {}};
  corners[2] = {{right, low}, color, {uv.MaxX(), uv.y}, {}};
  corners[3] = {{left, low}, color, {uv.x, uv.y}, {}};
}

// First reads units, each drawn round its own pen; then breaks them into lines; then moves all into place.
class TextLayout {
 public:
  TextLayout(TextGenerator& out, const TextSettings& settings, int size)
      : out_(out),
        settings_(settings),
        room_(settings.extents * settings.scale),
        style_{settings.color, size, settings.bold, settings.italic} {
    open_.clear();
    lines_.clear();
    out.quads.clear();
    out.characters.clear();
    out.lines.clear();
    out.units_.clear();
    out.preferred = {};
    out.scale_ = settings.scale;
    out.usedSize = size;
    SetPixels();
  }

  void Run(std::string_view text) {
    for (std::size_t at = 0; at < text.size();) {
      if (text[at] == '<' && settings_.rich && ReadTag(text, at)) continue;
      AddCharacter(NextCodePoint(text, at));
    }
    BreakLines();
    Place();
  }

  bool Fits() const {
    return (room_.x <= 0 || out_.preferred.x <= room_.x + kSlack) && !wordBroken_ &&
           (room_.y <= 0 || out_.preferred.y <= room_.y + kSlack);
  }

 private:
  struct Style {
    Color32 color;
    int size;
    bool bold, italic;
  };
  struct OpenTag {
    std::string_view name;
    Style before;
  };
  struct Extent {
    int end;  // behind its last unit
    float width;
  };
  static constexpr float kSlack = .5f;  // pixels by which rounding may make a fitting text too large

  void SetPixels() {
    constexpr int kLargest = 256;  // a few more would fill the font's picture
    pixels_ = std::clamp(int(std::lround(std::fmin(float(style_.size) * settings_.scale, float(kLargest)))),
                         1, kLargest);
  }

  // ---- reading ----

  void AddUnit(const TextGenerator::Unit& unit, const TextQuad& quad) {
    out_.units_.push_back(unit);
    out_.quads.push_back(quad);
  }

  void AddCharacter(char32_t c) {
    const auto pixels = std::uint16_t(pixels_);
    if (c == '\n' || c == '\r') return AddUnit({.pixels = pixels, .newLine = c == '\n'}, {});
    const Glyph& glyph = settings_.font->Get(c, pixels_, style_.bold);
    const bool wide = IsWide(c), space = c == ' ' || c == '\t' || c == 0x3000;
    AddUnit({.advance = glyph.advance,
             .pixels = pixels,
             .space = space,
             .wide = wide,
             .breaks = wide || space || c == '-',
             .closes = Closes(c)},
            {glyph.box, glyph.uv, style_.color, style_.italic ? glyph.box.height * .2f : 0});
    if (c > 0xFFFF) AddUnit({.pixels = pixels}, {});
  }

  bool ReadTag(std::string_view text, std::size_t& at) {
    constexpr std::size_t kLongest = 128;
    const std::size_t end = text.substr(at, kLongest).find('>');
    if (end == text.npos) return false;
    const std::string_view whole = text.substr(at, end + 1), tag = whole.substr(1, end - 1);
    float room = 0;
    if (tag.starts_with("quad")) {
      room = ReadNumber(Part(tag, "size="), float(style_.size)) * settings_.scale;
    } else if (!(tag.starts_with('/') ? CloseTag(TagName(tag.substr(1))) : OpenNewTag(tag))) {
      return false;
    }
    at += whole.size();
    // Its units have no width, but each has its quad. The first one of a quad tag is as large as asked for.
    const std::size_t first = out_.quads.size();
    const auto pixels = std::uint16_t(pixels_);
    for (std::size_t i = Utf16Length(whole); i--;) AddUnit({.pixels = pixels}, {});
    if (room > 0) {
      anyRoom_ = true;
      const float width = room * ReadNumber(Part(tag, "width="), 1);
      out_.units_[first] = {.advance = width, .pixels = pixels, .wide = true, .breaks = true, .room = true};
      out_.quads[first] = {{0, 0, width, room}, {}, {0, 0, 0, 0}, 0};
    }
    return true;
  }

  bool OpenNewTag(std::string_view tag) {
    const std::size_t equals = std::min(tag.find('='), tag.size());
    const std::string_view name = TagName(tag.substr(0, equals));
    const std::string_view value = tag.substr(std::min(equals + 1, tag.size()));
    const Style before = style_;
    if (name == "b" && tag.size() == 1) {
      style_.bold = true;
    } else if (name == "i" && tag.size() == 1) {
      style_.italic = true;
    } else if (name == "size" && ReadNumber(value, 0) > 0) {
      style_.size = int(ReadNumber(value, 0));
    } else if (name != "color" || !ReadColor(value, style_.color)) {
      return false;
    }
    open_.push_back({name, before});
    SetPixels();
    return true;
  }

  bool CloseTag(std::string_view name) {
    const auto last =
        std::find_if(open_.rbegin(), open_.rend(), [&](const OpenTag& o) { return o.name == name; });
    if (last == open_.rend()) return false;
    const Style& before = last->before;
    if (name == "b") style_.bold = before.bold;
    if (name == "i") style_.italic = before.italic;
    if (name == "size") style_.size = before.size;
    if (name == "color") style_.color = before.color;
    open_.erase(std::next(last).base());
    SetPixels();
    return true;
  }

  // ---- lines ----

  void BreakLines() {
    const float limit = settings_.wrap && room_.x > 0 ? room_.x + kSlack : 1e30f;
    const int count = int(out_.units_.size());
    int start = 0, breakAt = 0;  // breakAt: where the next line may begin
    float x = 0, breakX = 0;  // the pen, here and there
    float inked = 0, breakInk = 0;  // the same without the spaces before it
    const auto end = [&](int at, float width, float carried) {
      lines_.push_back({at, width});
      start = breakAt = at;
      x = inked = carried;
    };
    for (int i = 0; i < count; ++i) {
      const TextGenerator::Unit& unit = out_.units_[std::size_t(i)];
      if (unit.newLine) {
        end(i + 1, x, 0);
        continue;
      }
      if (i > start && !unit.closes && (unit.wide || out_.units_[std::size_t(i) - 1].breaks)) {
        breakAt = i;
        breakX = x;
        breakInk = inked;
      }
      if (x > 0 && unit.advance > 0 && x + unit.advance > limit && !unit.space) {
        if (breakAt > start) {
          end(breakAt, breakInk, x - breakX);
        } else {
          wordBroken_ = true;
          end(i, x, 0);
        }
      }
      x += unit.advance;
      if (!unit.space) inked = x;
    }
    lines_.push_back({count, x});
  }

  // ---- places ----

  void Place() {
    const int column = int(settings_.anchor) % 3, row = int(settings_.anchor) / 3;
    const Vec2 corner = room_ * Vec2{0, 1} - room_ * settings_.pivot;  // upper left of the rectangle
    float top = 0, shown = 0;
    std::size_t first = 0;
    out_.characters.resize(out_.units_.size() + 1);
    for (const Extent& line : lines_) {
      const int pixels = TallestOf(first, std::size_t(line.end));
      const float letters = settings_.font->LineHeight(pixels);
      const float lowered = std::ceil(std::max(TallestRoomOf(first, std::size_t(line.end)) - letters, 0.f));
      const float height = letters * settings_.lineSpacing + lowered;
      const bool hidden = !settings_.overflow && room_.y > 0 && first && top + height > room_.y + kSlack;
      const auto [from, to] =
          settings_.alignByGeometry ? Drawn(first, std::size_t(line.end)) : std::pair(0.f, line.width);
      const float left = corner.x + std::round((room_.x - (to - from)) * float(column) / 2 - from);
      const float lineTop = corner.y - std::round(top);  // whole pixels: sharp
      out_.lines.push_back({int(first), lineTop, height, lowered});
      PlaceLine(first, std::size_t(line.end), {left, lineTop}, settings_.font->Ascent(pixels) + lowered,
                hidden);
      first = std::size_t(line.end);
      top += height;
      if (!hidden) shown = top, out_.shownCount = line.end;
      out_.preferred = {std::max(out_.preferred.x, line.width), top};
    }
    if (row) MoveDown(std::round((room_.y - shown) * float(row) / 2));
  }

  // Where the picture of a line begins and ends, counted from its first pen.
  std::pair<float, float> Drawn(std::size_t first, std::size_t end) const {
    float pen = 0, from = 0, to = 0;
    bool any = false;
    for (std::size_t i = first; i < end; pen += out_.units_[i++].advance) {
      const TextQuad& quad = out_.quads[i];
      if (quad.IsEmpty()) continue;
      if (!std::exchange(any, true)) from = pen + quad.box.x;
      to = pen + quad.box.MaxX();
    }
    return {from, to};
  }

  int TallestOf(std::size_t first, std::size_t end) const {
    if (first == end) return first ? out_.units_[first - 1].pixels : pixels_;
    int tallest = 0;
    for (std::size_t i = first; i < end; ++i) tallest = std::max<int>(tallest, out_.units_[i].pixels);
    return tallest;
  }

  float TallestRoomOf(std::size_t first, std::size_t end) const {
    float tallest = 0;
    for (std::size_t i = first; anyRoom_ && i < end; ++i) {
      if (out_.units_[i].room) tallest = std::max(tallest, out_.quads[i].box.height);
    }
    return tallest;
  }

  // A room stands on the base line, or as far below it as it would stick out at the top.
  void PlaceLine(std::size_t first, std::size_t end, Vec2 corner, float ascent, bool hidden) {
    const float base = corner.y - std::round(ascent);
    float pen = 0;
    for (std::size_t i = first; i < end; ++i) {
      const float advance = out_.units_[i].advance;
      TextQuad& quad = out_.quads[i];
      out_.characters[i] = {{corner.x + pen, corner.y}, advance};
      quad.box.x = corner.x + std::round(pen + quad.box.x);
      quad.box.y += base;
      if (out_.units_[i].room) quad.box.y = std::min(base, corner.y - quad.box.height);
      if (hidden) quad.box.width = 0;
      pen += advance;
    }
    out_.characters[end] = {{corner.x + pen, corner.y}, 0};  // the next line's start, or the end of the text
  }

  void MoveDown(float way) {
    for (TextQuad& quad : out_.quads) quad.box.y -= way;
    for (TextGenerator::Character& character : out_.characters) character.cursor.y -= way;
    for (TextGenerator::Line& line : out_.lines) line.top -= way;
  }

  TextGenerator& out_;
  const TextSettings& settings_;
  const Vec2 room_;  // in pixels
  Style style_;
  int pixels_ = 1;
  bool wordBroken_ = false, anyRoom_ = false;
  // One text is laid out at a time, so all share these, and a warm layout allocates nothing.
  static inline std::vector<OpenTag> open_;
  static inline std::vector<Extent> lines_;
};

void TextGenerator::Generate(std::string_view text, const TextSettings& settings) {
  if (!settings.font) throw std::invalid_argument("text without font");
  const auto layOut = [&](int size) {
    TextLayout layout(*this, settings, size);
    layout.Run(text);
    return layout.Fits();
  };
  const auto fits = [&](int size) {
    const unsigned generation = settings.font->Generation();
    const bool fitting = layOut(size);
    if (generation != settings.font->Generation()) layOut(size);  // the font's picture ran full on the way
    return fitting;
  };
  if (fits(settings.size) || settings.smallest <= 0) return;
  int good = std::min(settings.smallest, settings.size), bad = settings.size;
  while (bad - good > 1) {
    const int middle = good + (bad - good) / 2;
    (fits(middle) ? good : bad) = middle;
  }
  if (usedSize != good) fits(good);
}

int TextGenerator::LineOf(int position) const {
  const auto after = std::ranges::upper_bound(lines, position, {}, &Line::first);
  return std::max(0, int(after - lines.begin()) - 1);
}

int TextGenerator::LineEnd(int line) const {
  const bool last = line + 1 == int(lines.size());
  return last ? int(quads.size()) : lines[std::size_t(line) + 1].first - 1;
}

int TextGenerator::PositionOn(int line, float x) const {
  int at = lines[std::size_t(line)].first;
  const auto middle = [&](int i) {
    const Character& character = characters[std::size_t(i)];
    return character.cursor.x + character.width / 2;
  };
  while (at < LineEnd(line) && middle(at) < x) ++at;
  return at;
}

void TextGenerator::Fill(UiMesh& mesh) const {
  const float unit = 1 / scale_;
  std::size_t seen = 0;
  for (const TextQuad& quad : quads) seen += !quad.IsEmpty();
  UiVertex* corners = mesh.AddQuads(seen);
  for (const TextQuad& quad : quads) {
    if (quad.IsEmpty()) continue;
    quad.Write(corners, unit);
    corners += 4;
  }
}

DESCRIBE_ENUM(TextAnchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight,
              LowerLeft, LowerCenter, LowerRight)

}  // namespace platform
