#include "platform/gpu/text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <span>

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

constexpr float kMost = 10000;  // of a tag's number, and of a <quad>'s pixels: players write these texts, too

float ReadNumber(std::string_view text, float otherwise) {
  float number = otherwise;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number >= 0 ? std::min(number, kMost) : otherwise;
}

// What follows `name` in a tag with several values; empty without it.
std::string_view Part(std::string_view tag, std::string_view name) {
  const std::size_t at = tag.find(name);
  if (at == tag.npos) return {};
  tag.remove_prefix(at + name.size());
  return tag.substr(0, tag.find(' '));
}

// The name of a styling tag in lower case, however it was written; empty for any other.
std::string_view TagName(std::string_view written) {
  for (const std::string_view name : {"b", "i", "size", "color"})
    if (EqualsInAnyCase(written, name)) return name;
  return {};
}

float Whole(float x) { return float(int(x < 0 ? x - .5f : x + .5f)); }  // the nearest pixel, quickly

// Lines may break before and after Chinese characters.
bool IsWide(char32_t c) { return c >= 0x2E80; }

// Marks that never begin a line (Closes) or never end one (Opens). A straight quotation mark opens after a
// space, and stays with both its neighbours elsewhere.
enum class Mark : std::uint8_t { None, Closes, Opens, Quotes };

template <std::size_t N>
consteval std::array<char32_t, N - 1> Sorted(const char32_t (&marks)[N]) {
  std::array<char32_t, N - 1> sorted;
  std::copy_n(marks, N - 1, sorted.begin());
  std::ranges::sort(sorted);
  return sorted;
}

constexpr Mark FindMark(char32_t c) {
  constexpr auto kClosing = Sorted(
      U"!%),.:;?]}"
      U"¢°·»’”–—―‥…‰′″›℃∶、。〃々〉》」』】〕〗〙〛〞〟ーゝゞ・ヽヾ゛゜ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャ"
      U"ュョヮヵヶ"
      U"︰︱︶︸︺︼︾﹀﹂﹄﹏﹐﹑﹒﹔﹕﹖﹗﹚﹜﹞！％），．：；？］｝～｠｡｣､･ｰﾞﾟ￠ฯๆ");
  constexpr auto kOpening = Sorted(U"$([{£¥«‘“‹€〈《「『【〔〖〘〚〝︵︷︹︻︽︿﹁﹃﹙﹛﹝＄（［｛｟｢￡￥");
  if (c == '"' || c == '\'' || c == U'＂' || c == U'＇') return Mark::Quotes;
  if (std::ranges::binary_search(kClosing, c)) return Mark::Closes;
  return std::ranges::binary_search(kOpening, c) ? Mark::Opens : Mark::None;
}

Mark MarkOf(char32_t c) {
  static constexpr auto kAscii = [] {
    std::array<Mark, 128> marks{};
    for (char32_t i = 0; i < marks.size(); ++i) marks[i] = FindMark(i);
    return marks;
  }();
  if (c < kAscii.size()) return kAscii[c];
  return c >= 0x3100 && c < 0xFE30 ? Mark::None : FindMark(c);  // spares the search for Chinese characters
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

// Lays out a text. The constructor reads units, breaks them into lines and stacks these, which tells whether
// the text fits. PlaceIn draws the letters and moves them into place.
class TextLayout {
 public:
  TextLayout(std::string_view text, const TextSettings& settings, int size)
      : settings_(settings),
        room_(settings.extents * settings.scale),
        size_(size),
        style_{settings.color, size, settings.bold, settings.italic} {
    open_.clear();
    units_.clear();
    lines_.clear();
    SetPixels();
    for (std::size_t at = 0; at < text.size();) {
      if (text[at] == '<' && settings_.rich && ReadTag(text, at)) continue;
      AddCharacter(NextCodePoint(text, at));
    }
    BreakLines();
    StackLines();
  }

  Vec2 Preferred() const { return preferred_; }
  bool Fits() const {
    return (room_.x <= 0 || preferred_.x <= room_.x + kSlack) && !wordBroken_ &&
           (room_.y <= 0 || preferred_.y <= room_.y + kSlack);
  }

  void PlaceIn(TextGenerator& out) const {
    out.preferred = preferred_;
    out.scale_ = settings_.scale;
    out.usedSize = size_;
    out.quads.resize(units_.size());
    out.characters.resize(units_.size() + 1);
    out.lines.clear();
    const int column = int(settings_.anchor) % 3, row = int(settings_.anchor) / 3;
    const Vec2 corner = room_ * Vec2{0, 1} - room_ * settings_.pivot;  // upper left of the rectangle
    float shown = 0;
    std::size_t first = 0;
    for (const Line& line : lines_) {
      const std::span quads = std::span(out.quads).subspan(first, line.end - first);
      const bool hidden =
          !settings_.overflow && room_.y > 0 && first && line.top + line.height > room_.y + kSlack;
      for (std::size_t i = 0; i < quads.size(); ++i) Draw(units_[first + i], !hidden, quads[i]);
      const auto [from, to] =
          settings_.alignByGeometry && !hidden ? Drawn(first, quads) : std::pair(0.f, line.width);
      const float left = corner.x + std::round((room_.x - (to - from)) * float(column) / 2 - from);
      const float top = corner.y - std::round(line.top);  // whole pixels: sharp
      out.lines.push_back({int(first), top, line.height, top - line.ascent});
      PlaceLine(out, first, line.end, {left, top}, top - std::round(line.ascent));
      first = line.end;
      if (!hidden) shown = line.top + line.height, out.shownCount = int(first);
    }
    if (row) MoveDown(out, std::round((room_.y - shown) * float(row) / 2));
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
  struct Unit {
    char32_t character = 0;  // 0: it draws none
    float advance = 0;
    float room = 0;  // the height of a <quad>
    Color32 color;
    std::uint16_t pixels = 0;  // font size
    bool bold = false, italic = false;
    bool newLine = false, space = false, tag = false;
    bool wide = false, breaks = false;  // a line may begin with it; may begin after it
    Mark mark = Mark::None;
  };
  struct Line {
    std::size_t end;  // after its last unit
    float width;
    float top = 0, height = 0, ascent = 0;  // `top`: downwards; `ascent`: from there to the base line
  };
  static constexpr float kSlack = .5f;  // pixels by which rounding may make a fitting text too large

  void SetPixels() {
    constexpr float kLargest = 2000;
    pixels_ = int(std::lround(std::clamp(float(style_.size) * settings_.scale, 1.f, kLargest)));
  }

  // ---- reading ----

  void AddCharacter(char32_t c) {
    const auto pixels = std::uint16_t(pixels_);
    if (c == '\n' || c == '\r') return units_.push_back({.pixels = pixels, .newLine = c == '\n'});
    const bool wide = IsWide(c), space = c == ' ' || c == '\t' || c == 0x3000;
    Unit& unit = units_.emplace_back();
    unit.character = c;
    unit.advance = settings_.font->Advance(c, pixels_, style_.bold);
    unit.color = style_.color;
    unit.pixels = pixels;
    unit.bold = style_.bold;
    unit.italic = style_.italic;
    unit.space = space;
    unit.wide = wide;
    unit.breaks = wide || space || c == '-';
    unit.mark = MarkOf(c);
    if (c > 0xFFFF) AddRest(1);
  }

  // Empty units for the rest of a character or <quad>.
  void AddRest(std::size_t count) { units_.insert(units_.end(), count, {.pixels = std::uint16_t(pixels_)}); }

  bool ReadTag(std::string_view text, std::size_t& at) {
    constexpr std::size_t kLongest = 128;
    const std::size_t end = text.substr(at, kLongest).find('>');
    if (end == text.npos) return false;
    const std::string_view whole = text.substr(at, end + 1), tag = whole.substr(1, end - 1);
    float room = 0;
    if (tag.starts_with("quad"))
      room = std::min(ReadNumber(Part(tag, "size="), float(style_.size)) * settings_.scale, kMost);
    else if (!(tag.starts_with('/') ? CloseTag(TagName(tag.substr(1))) : OpenNewTag(tag)))
      return false;
    at += whole.size();
    // Each unit of a tag has an empty quad; only the first of a <quad> takes room.
    const auto pixels = std::uint16_t(pixels_);
    const std::size_t length = Utf16Length(whole);
    if (room > 0) {
      const float width = std::min(room * ReadNumber(Part(tag, "width="), 1), kMost);
      units_.push_back({.advance = width, .room = room, .pixels = pixels, .wide = true, .breaks = true});
      AddRest(length - 1);
    } else {
      units_.insert(units_.end(), length, {.pixels = pixels, .tag = true});
    }
    return true;
  }

  bool OpenNewTag(std::string_view tag) {
    const std::size_t equals = std::min(tag.find('='), tag.size());
    const std::string_view name = TagName(tag.substr(0, equals));
    const std::string_view value = tag.substr(std::min(equals + 1, tag.size()));
    const Style before = style_;
    if (name == "b" && tag.size() == 1)
      style_.bold = true;
    else if (name == "i" && tag.size() == 1)
      style_.italic = true;
    else if (name == "size" && ReadNumber(value, 0) > 0)
      style_.size = int(ReadNumber(value, 0));
    else if (name != "color" || !ReadColor(value, style_.color))
      return false;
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

  // A line ends right after a character, and so before the tags of the next one.
  void BreakLines() {
    constexpr char32_t kBreakHere = 0x200B;  // a space without width
    const float limit = settings_.wrap && room_.x > 0 ? room_.x + kSlack : 1e30f;
    std::size_t start = 0, breakAt = 0;  // of this line; where the next one may begin
    std::size_t behind = 0;  // index after the last character
    float x = 0, breakX = 0;  // the pen now, and at `breakAt`
    float inked = 0, breakInk = 0;  // as x and breakX, without trailing spaces
    Mark mark = Mark::None;  // of the last character but spaces
    bool breaks = false, spaced = false;  // the last character may end a line; it is a space
    const auto end = [&](std::size_t at, float width, float carried) {
      lines_.push_back({at, width});
      start = breakAt = at;
      x = inked = carried;
    };
    for (std::size_t i = 0; i < units_.size(); ++i) {
      const Unit& unit = units_[i];
      if (unit.tag) continue;
      if (unit.newLine) {
        end(i + 1, x, 0);
        behind = i + 1;
        mark = Mark::None;
        breaks = spaced = false;
        continue;
      }
      if (unit.advance <= 0) {  // an accent, or the rest of the character before it
        behind = i + 1;
        breaks |= unit.character == kBreakHere;
        continue;
      }
      const bool held = unit.mark == Mark::Closes || mark == Mark::Opens ||
                        (!spaced && (unit.mark == Mark::Quotes || mark == Mark::Quotes));
      if (behind > start && (unit.wide || breaks) && !unit.space && !held) {
        breakAt = behind;
        breakX = x;
        breakInk = inked;
      }
      while (x > 0 && x + unit.advance > limit && !unit.space) {  // twice when what moves down is too long
        if (breakAt > start) {
          end(breakAt, breakInk, x - breakX);
        } else {
          wordBroken_ = true;
          end(behind, x, 0);
        }
      }
      x += unit.advance;
      behind = i + 1;
      breaks = unit.breaks;
      spaced = unit.space;
      if (!spaced) inked = x, mark = unit.mark;
    }
    lines_.push_back({units_.size(), x});
  }

  void StackLines() {
    float top = 0;
    std::size_t first = 0;
    for (Line& line : lines_) {
      const std::span units = std::span(units_).subspan(first, line.end - first);
      int pixels = 0;
      float room = 0;
      for (const Unit& unit : units) {
        if (unit.character || unit.room > 0) pixels = std::max<int>(pixels, unit.pixels);
        room = std::max(room, unit.room);
      }
      if (!pixels) pixels = line.end ? units_[line.end - 1].pixels : pixels_;  // a line without characters
      const float letters = settings_.font->LineHeight(pixels);
      const float lowered = std::ceil(std::max(room - letters, 0.f));  // a tall <quad> pushes them down
      line.top = top;
      line.height = letters * settings_.lineSpacing + lowered;
      line.ascent = settings_.font->Ascent(pixels) + lowered;
      top += line.height;
      first = line.end;
      preferred_ = {std::max(preferred_.x, line.width), top};
    }
  }

  // ---- places ----

  // The unit's glyph, placed as if the pen stood at 0.
  void Draw(const Unit& unit, bool shown, TextQuad& quad) const {
    if (!shown || !unit.character) {
      quad = {};
      if (shown && unit.room > 0) quad = {{0, 0, unit.advance, unit.room}, {}, {0, 0, 0, 0}, 0};
      return;
    }
    const Glyph& glyph = settings_.font->Get(unit.character, unit.pixels, unit.bold);
    quad.box = glyph.box;
    quad.uv = glyph.uv;
    quad.color = unit.color;
    quad.slant = unit.italic ? glyph.box.height * .2f : 0;
  }

  // Where the visible part of a line begins and ends, counted from the line's start.
  std::pair<float, float> Drawn(std::size_t first, std::span<const TextQuad> quads) const {
    float pen = 0, from = 0, to = 0;
    bool any = false;
    for (const TextQuad& quad : quads) {
      if (!quad.IsEmpty()) {
        if (!std::exchange(any, true)) from = pen + quad.box.x;
        to = pen + quad.box.MaxX();
      }
      pen += units_[first++].advance;
    }
    return {from, to};
  }

  // A <quad> stands on the base line, or lower where it would stick out at the top.
  static void PlaceLine(TextGenerator& out, std::size_t first, std::size_t end, Vec2 corner, float base) {
    float pen = 0;
    const Unit* unit = units_.data() + first;
    TextGenerator::Character* character = out.characters.data() + first;
    for (TextQuad& quad : std::span(out.quads).subspan(first, end - first)) {
      *character++ = {{corner.x + pen, corner.y}, unit->advance, unit->pixels};
      quad.box.x = corner.x + Whole(pen + quad.box.x);
      quad.box.y += base;
      if (unit->room > 0) quad.box.y = std::min(base, corner.y - unit->room);
      pen += unit++->advance;
    }
    *character = {{corner.x + pen, corner.y}};  // the next line's start, or the end of the text
  }

  static void MoveDown(TextGenerator& out, float way) {
    for (TextQuad& quad : out.quads) quad.box.y -= way;
    for (TextGenerator::Character& character : out.characters) character.cursor.y -= way;
    for (TextGenerator::Line& line : out.lines) line.top -= way, line.base -= way;
  }

  const TextSettings& settings_;
  const Vec2 room_;  // in pixels
  const int size_;
  Style style_;
  int pixels_ = 1;
  bool wordBroken_ = false;
  Vec2 preferred_;
  // One text is laid out at a time, so all share these, and a warm layout allocates nothing.
  static inline std::vector<OpenTag> open_;
  static inline std::vector<Unit> units_;
  static inline std::vector<Line> lines_;
};

static int FittingSize(std::string_view text, const TextSettings& settings) {
  const auto fits = [&](int size) { return TextLayout(text, settings, size).Fits(); };
  if (settings.smallest <= 0 || fits(settings.size)) return settings.size;
  int good = std::min(settings.smallest, settings.size), bad = settings.size;
  while (bad - good > 1) {
    const int middle = good + (bad - good) / 2;
    (fits(middle) ? good : bad) = middle;
  }
  return good;
}

void TextGenerator::Generate(std::string_view text, const TextSettings& settings) {
  if (!settings.font) throw std::invalid_argument("text without font");
  const TextLayout layout(text, settings, FittingSize(text, settings));
  unsigned generation;
  do {
    generation = settings.font->Generation();
    layout.PlaceIn(*this);
  } while (generation != settings.font->Generation());  // the font's picture ran full on the way
}

Vec2 TextGenerator::Measure(std::string_view text, const TextSettings& settings) {
  return TextLayout(text, settings, settings.size).Preferred();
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

bool TextGenerator::IsLetter(int position) const {
  return characters[std::size_t(position)].width > 0 || !quads[std::size_t(position)].IsEmpty();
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
