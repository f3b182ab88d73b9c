/*
 * Turns rectangles, pictures, nine-part frames and laid-out text into triangles in screen pixels.
 * An Add method limits its shape to space.clip and opens a batch before it appends indices to the
 * newest submesh; Draw later hands over one draw for each batch. The caller sets space beforehand,
 * since place and clip are read at the moment of adding. Reset starts the next picture and empties
 * mesh and textures together. Laid-out texts live outside the painters, in a table they share, so
 * they outlast a Reset.
 */
#include "platform/devgui/gui_painter.h"

#include <bit>
#include <cmath>
#include <unordered_map>

#include "platform/gpu/font.h"

namespace platform {
namespace {

// The table's key is only a hash, so text and settings are kept too and compared on each hit. Two
// texts with the same hash then replace each other instead of showing the wrong one.
struct KeptText : GuiText {
  std::string text;
  std::uint64_t settings[3];
  // Holds the generation plus one, so that 0 marks an entry not filled yet, even while the font is
  // at generation 0.
  unsigned font = 0;  // its generation
  int usedAt = 0;  // number of the last picture with it
};
std::unordered_map<std::uint64_t, KeptText> keptTexts;  // by hash of text and settings
int pictures = 0;  // begun so far, of all windows

// Once there are many, frees texts that no window showed in its last picture.
void ForgetOldTexts(int windows) {
  constexpr std::size_t kFew = 1500;
  static std::size_t most = kFew;
  if (keptTexts.size() < most) return;
  // Each window's Reset counts as one picture, so a text must be older than one round of windows
  // to go. With 3 windows at picture 10, a text last used in 6 is freed and one used in 7 stays.
  std::erase_if(keptTexts, [=](const auto& entry) { return entry.second.usedAt + windows < pictures; });
  // Waits until the table has doubled, so a big table in steady use isn't searched at each Reset:
  // 2000 survivors put the next search at 4000.
  most = std::max(kFew, keptTexts.size() * 2);
}

// Cuts a quad and its texture coordinates to the clip; false when nothing is left.
bool Cut(Area& box, Area& uv, const Area& clip) {
  const Area seen = Overlap(box, clip);
  if (seen.IsEmpty()) return false;
  if (seen == box) return true;
  // Texture coordinates per unit of the box; the width and height can't be 0 here, as something is
  // left to see. Either may be negative: a box 10 high with uv.y 1 and height -1, cut by 4 at its
  // top, gets uv.y 0.6 and height -0.6.
  const Vec2 texels{uv.width / box.width, uv.height / box.height};
  uv = {uv.x + (seen.x - box.x) * texels.x, uv.y + (seen.y - box.y) * texels.y, seen.width * texels.x,
        seen.height * texels.y};
  box = seen;
  return true;
}

}  // namespace

int GuiPainter::count_ = 0;
GuiPainter::GuiPainter() { ++count_; }
GuiPainter::~GuiPainter() { --count_; }

// The count goes up before old texts are looked for, so the new picture is already part of the
// age. References from LayOut must not be held across this call, since their entries may be
// erased.
void GuiPainter::Reset() {
  ++pictures;
  ForgetOldTexts(count_);
  mesh_->Clear();
  textures_.clear();
}

// Text and plain rectangles fit into any batch.
void GuiPainter::OpenBatch(const Shared<Texture>& texture) {
  // An empty texture joins whatever batch is open, and a batch begun without one takes the first
  // texture that comes. Textures A, B, A make three batches, not two: merging them would break the
  // drawing order. This must run before Triangles is asked for the last submesh, or its index
  // would be -1.
  if (textures_.empty()) {
    textures_.push_back(texture);
  } else if (texture && textures_.back() != texture) {
    if (textures_.back())
      textures_.push_back(texture);
    else
      textures_.back() = texture;
  }
}

// uv: from the upper left of the box, as y grows down here; its height is negative for upright pictures.
void GuiPainter::AddQuad(const Area& box, const Area& uv, Color32 color, Kind kind) {
  const Float4 corner = space.place.origin + space.place.x * box.x + space.place.y * box.y;
  const Float4 across = space.place.x * box.width, down = space.place.y * box.height;
  // Taken before the vertices are added, as the indices count from here.
  const auto first = std::uint32_t(mesh_->VertexCount());
  UiVertex* vertices = mesh_->AddVertices<UiVertex>(4);
  const auto put = [&](Float4 at, float u, float v) {
    *vertices++ = {{at[0], at[1], 0}, color, {u, v}, {float(kind), 0}};
  };
  put(corner, uv.x, uv.y);
  put(corner + across, uv.MaxX(), uv.y);
  put(corner + across + down, uv.MaxX(), uv.MaxY());
  put(corner + down, uv.x, uv.MaxY());
  std::vector<std::uint32_t>& triangles = mesh_->Triangles(int(textures_.size()) - 1);
  triangles.insert(triangles.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

void GuiPainter::AddRectangle(const Area& box, Color32 color) {
  const Area seen = Overlap(box, space.clip);
  if (seen.IsEmpty()) return;
  OpenBatch({});
  AddQuad(seen, {}, color, Plain);
}

void GuiPainter::AddPicture(const Shared<Texture>& texture, const Area& part, const Area& box, Color32 color,
                            bool opaque) {
  // Texture coordinates grow upward but the box grows downward, so this starts at the part's upper
  // edge and goes back: the whole texture, {0, 0, 1, 1}, becomes {0, 1, 1, -1}.
  Area seen = box, uv{part.x, part.MaxY(), part.width, -part.height};
  if (!texture || !Cut(seen, uv, space.clip)) return;
  OpenBatch(texture);
  AddQuad(seen, uv, color, opaque ? OpaquePicture : Picture);
}

void GuiPainter::AddFrame(const Sprite& sprite, const GuiSides& border, const Area& box, Color32 color) {
  if (!box.Overlaps(space.clip) || !sprite.texture) return;
  const Area out = sprite.OuterUv();
  const float units = 100 / sprite.pixelsPerUnit;  // units per texel
  // Texture coordinates per unit of the border. At 200 pixels per unit a unit is 2 texels, so a
  // border of 4 units takes 8 texels, a third of a part 24 texels wide.
  const Vec2 texel = Vec2{out.width / sprite.part.width, out.height / sprite.part.height} * (1 / units);
  // A border that does not fit shrinks.
  const float wide = std::min(1.f, box.width / std::max(1.f, float(border.Horizontal()))),
              tall = std::min(1.f, box.height / std::max(1.f, float(border.Vertical())));
  const auto left = float(border.left), right = float(border.right), top = float(border.top),
             bottom = float(border.bottom);
  // Only the places shrink with the box, not the texture coordinates, so corners get squeezed
  // rather than cut. A box 6 wide with borders of 4 and 4 gives a factor of 0.75: two sides of 3
  // and no middle.
  const float x[] = {box.x, box.x + left * wide, box.MaxX() - right * wide, box.MaxX()};
  const float y[] = {box.y, box.y + top * tall, box.MaxY() - bottom * tall, box.MaxY()};
  const float u[] = {out.x, out.x + left * texel.x, out.MaxX() - right * texel.x, out.MaxX()};
  const float v[] = {out.MaxY(), out.MaxY() - top * texel.y, out.y + bottom * texel.y, out.y};
  OpenBatch(sprite.texture);

  // Once cut, neighbouring parts may no longer share corners, so each of the nine gets a quad of
  // its own.
  if (!space.clip.Contains(box)) {
    for (int row = 0; row < 3; ++row) {
      for (int column = 0; column < 3; ++column) {
        Area part = AreaBetween({x[column], y[row]}, {x[column + 1], y[row + 1]});
        Area uv = AreaBetween({u[column], v[row]}, {u[column + 1], v[row + 1]});
        if (Cut(part, uv, space.clip)) AddQuad(part, uv, color, Picture);
      }
    }
    return;
  }

  // Frames that aren't cut, the common case, share the 16 points of their grid.
  const auto first = std::uint32_t(mesh_->VertexCount());
  UiVertex* vertices = mesh_->AddVertices<UiVertex>(16);
  for (int row = 0; row < 4; ++row) {
    const Float4 start = space.place.origin + space.place.y * y[row];
    for (int column = 0; column < 4; ++column) {
      // The empty last member leaves the kind at 0, which is Picture.
      const Float4 at = start + space.place.x * x[column];
      *vertices++ = {{at[0], at[1], 0}, color, {u[column], v[row]}, {}};
    }
  }
  std::vector<std::uint32_t>& triangles = mesh_->Triangles(int(textures_.size()) - 1);
  const std::size_t end = triangles.size();
  // Nine parts of two triangles each take 54 indices. Points lie in rows of four, so from a part's
  // upper left corner the next one is +1, the one below +4 and the one across +5.
  triangles.resize(end + 54);
  std::uint32_t* index = triangles.data() + end;
  for (std::uint32_t row = 0; row < 3; ++row) {
    for (std::uint32_t column = 0; column < 3; ++column) {
      const std::uint32_t corner = first + row * 4 + column;
      for (const std::uint32_t offset : {0, 1, 5, 5, 4, 0}) *index++ = corner + offset;
    }
  }
}

void GuiPainter::AddText(std::span<const TextQuad> quads, Vec2 size, Vec2 at, Color32 tint) {
  if (quads.empty()) return;
  const float scale = space.Scale(), unit = 1 / scale;
  const Matrix& m = space.place;
  Float4 origin = m.origin + m.x * at.x + m.y * at.y;
  origin = {std::round(origin[0]), std::round(origin[1]), 0, 0};  // whole pixels: sharp
  // Steps of one pixel, with up turned against the window's y: the quads are already in pixels and
  // must not be scaled again.
  const Float4 right = m.x * unit, up = m.y * -unit;
  // The clip as the text sees it, in pixels from its origin, upward.
  const Area clip{(space.clip.x - at.x) * scale, (at.y - space.clip.MaxY()) * scale, space.clip.width * scale,
                  space.clip.height * scale};
  // Depending on the alignment, lines reach left or right of x = 0, so the test allows the full
  // width on both sides and one unit more around. When it fails, the quads are merely cut one by
  // one.
  const bool whole =
      clip.Contains({-size.x - scale, -size.y - scale, 2 * (size.x + scale), size.y + 2 * scale});
  OpenBatch({});

  const auto first = std::uint32_t(mesh_->VertexCount());
  UiVertex* const begin = mesh_->AddVertices<UiVertex>(quads.size() * 4);
  UiVertex* vertices = begin;
  const bool tinted = tint != Color32{};
  const auto times = [](std::uint8_t a, std::uint8_t b) { return std::uint8_t((a * b + 127) / 255); };
  for (const TextQuad& quad : quads) {
    Area box = quad.box, uv = quad.uv;
    if (!whole && !Cut(box, uv, clip)) continue;
    Color32 color = quad.color;
    if (tinted)
      color = {times(color.r, tint.r), times(color.g, tint.g), times(color.b, tint.b),
               times(color.a, tint.a)};
    const auto put = [&](float x, float y, float u, float v) {
      const Float4 point = origin + right * x + up * y;
      *vertices++ = {{point[0], point[1], 0}, color, {u, v}, {float(Text), 0}};
    };
    put(box.x + quad.slant, box.MaxY(), uv.x, uv.MaxY());
    put(box.MaxX() + quad.slant, box.MaxY(), uv.MaxX(), uv.MaxY());
    put(box.MaxX(), box.y, uv.MaxX(), uv.y);
    put(box.x, box.y, uv.x, uv.y);
  }
  const auto used = std::size_t(vertices - begin);
  // Room was taken for each quad before it was known which ones the clip leaves out; the rest goes
  // back, so that the next shape's vertices follow directly.
  mesh_->DropVertices(quads.size() * 4 - used);

  std::vector<std::uint32_t>& triangles = mesh_->Triangles(int(textures_.size()) - 1);
  const std::size_t end = triangles.size();
  triangles.resize(end + used / 4 * 6);
  std::uint32_t* index = triangles.data() + end;
  for (std::uint32_t corner = first; corner < first + used; corner += 4)
    for (const std::uint32_t offset : {0, 1, 2, 2, 3, 0}) *index++ = corner + offset;
}

void GuiPainter::Draw(DrawList& draws, const Showing& showing) const {
  static const Shared<Material> material = Make<Material>("Windows/Default");
  material->Set("_FontTex", DefaultFont()->Picture());
  for (std::size_t i = 0; i < textures_.size(); ++i) {
    draws.Add({.mesh = mesh_, .material = material, .submesh = int(i), .texture = textures_[i]}, Matrix(),
              showing);
  }
}

// ---- text ----

const GuiText& GuiPainter::LayOut(std::string_view text, const GuiStyleValues& style, Color32 color,
                                  float width) {
  const float scale = space.Scale();
  const int column = int(style.alignment) % 3;
  // Whole pixels let tiny changes of width find the same kept text: 100.2 units at scale 1.5 is
  // 150. At least 1, because 0 stands for no wrapping.
  const float room = style.wordWrap && width > 0 ? std::max(1.f, std::round(width * scale)) : 0;
  // Whatever changes the layout besides the text and the font must be packed in here, or a kept
  // text would be shown with outdated settings.
  const std::uint64_t settings[] = {
      std::uint64_t(style.fontSize) << 32 | std::bit_cast<std::uint32_t>(scale),
      std::uint64_t(std::bit_cast<std::uint32_t>(color)) << 32 | std::bit_cast<std::uint32_t>(room),
      std::uint64_t(column << 2 | style.bold << 1 | style.richText)};
  std::uint64_t hash = std::hash<std::string_view>()(text);
  for (const std::uint64_t part : settings) hash = (hash ^ part) * 0x9E3779B97F4A7C15ull, hash ^= hash >> 29;

  KeptText& kept = keptTexts[hash];
  kept.usedAt = pictures;
  const Shared<Font> font = DefaultFont();
  const unsigned current = font->Generation() + 1;
  if (kept.font == current && kept.text == text && std::ranges::equal(kept.settings, settings)) return kept;

  static TextGenerator generator;
  generator.Generate(text, {.font = font,
                            .size = style.fontSize,
                            .bold = style.bold,
                            .color = color,
                            .anchor = TextAnchor(column),
                            .rich = style.richText,
                            .wrap = room > 0,
                            .extents = {room / scale, 0},
                            .pivot = {float(column) / 2, 0},
                            .scale = scale});
  kept.text = text;
  std::ranges::copy(settings, kept.settings);
  // Read again after generating, so that a generation that changed on the way is the one
  // remembered.
  kept.font = font->Generation() + 1;
  kept.size = generator.preferred;
  kept.quads.clear();
  kept.quads.reserve(generator.quads.size());
  std::ranges::remove_copy_if(generator.quads, std::back_inserter(kept.quads), &TextQuad::IsEmpty);
  return kept;
}

}  // namespace platform
