#include "platform/gpu/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <cstring>
#include <stdexcept>

#include "base/methods.h"
#include "platform/device/packaged_files.h"
#include "platform/gpu/driver.h"

namespace platform {
namespace {

constexpr int kFinest = 256;  // pixels; larger characters are stretched from this size
constexpr unsigned kLong = 600;  // frames after which another screen is probably shown
constexpr char32_t kBox = 0xFFFF;  // no real character: gives the box for what no font has

// Control characters: they only steer the text round them.
bool HasNoPicture(char32_t c) {
  constexpr std::pair<char32_t, char32_t> kRanges[] = {
      {0, 0x1F},        {0x7F, 0x9F},     {0xAD, 0xAD},     {0x200B, 0x200F},  {0x2028, 0x202E},
      {0x2060, 0x206F}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xE0000, 0xE0FFF}};
  return std::ranges::any_of(kRanges, [c](const auto& r) { return r.first <= c && c <= r.second; });
}

float Strength(int pixels, bool bold) { return bold ? float(pixels * 64 / 24) / 64 : 0; }

Shared<Texture> MakePicture(int width, int height) {
  auto picture = Make<Texture>(width, height, Format::Alpha8);
  picture->name = "font";
  picture->keep = true;
  return picture;
}

}  // namespace

Ref<Font> Font::full_;

struct Font::Face {
  std::string file;  // read by the face as long as it lives
  FT_Face face = nullptr;

  explicit Face(std::string bytes) : file(std::move(bytes)) {
    static const FT_Library library = [] {
      FT_Library made;
      if (FT_Init_FreeType(&made)) throw std::runtime_error("no font library");
      return made;
    }();
    const auto* start = reinterpret_cast<const FT_Byte*>(file.data());
    if (FT_New_Memory_Face(library, start, FT_Long(file.size()), 0, &face))
      throw std::runtime_error("not a font");
    if (!FT_IS_SCALABLE(face)) {
      FT_Done_Face(face);
      throw std::runtime_error("not a font that can be scaled");
    }
  }
  ~Face() { FT_Done_Face(face); }
};

Font::Font(std::string file, int pictureWidth) : picture_(MakePicture(pictureWidth, pictureWidth / 2)) {
  AddFace(std::move(file));
  const FT_Face face = faces_[0]->face;
  const float unit = 1.f / face->units_per_EM;
  ascent_ = face->ascender * unit;
  lineHeight_ = face->height * unit;
  name = face->family_name ? face->family_name : "";
}
Font::~Font() = default;

void Font::AddFace(std::string file) { faces_.push_back(std::make_unique<Face>(std::move(file))); }

Shared<Font> DefaultFont() {
  static const Shared<Font> font = [] {
    const PackagedFiles files("fonts");
    const auto made = files.Read("default.ttf", Make<Font, std::string>);
    for (const std::string& name : files.Names())
      if (name.ends_with(".ttf") && name != "default.ttf")
        files.Read(name, [&](std::string file) { return made->AddFace(std::move(file)), true; });
    return made;
  }();
  return font;
}

// ---- characters ----

Font::Source Font::Find(char32_t character) const {
  for (const auto& face : faces_)
    if (const FT_UInt glyph = FT_Get_Char_Index(face->face, character)) return {face.get(), glyph};
  const Shared<Font> packaged = DefaultFont();
  return this == packaged.Get() ? Source{faces_[0].get(), 0} : packaged->Find(character);
}

bool Font::Has(char32_t character) const { return Find(character).glyph; }

float Font::Measure(char32_t character) const {
  if (HasNoPicture(character)) return character == '\t';
  const auto [source, glyph] = Find(character);
  FT_Fixed units = 0;
  FT_Get_Advance(source->face, glyph, FT_LOAD_NO_SCALE, &units);
  return std::max(float(units), 0.f) / float(source->face->units_per_EM);
}

float Font::Advance(char32_t character, int pixels, bool bold) {
  if (character > 0x10FFFF) character = 0xFFFD;
  const std::size_t page = character >> 8;
  if (advances_.size() <= page) advances_.resize(page + 1);
  if (!advances_[page]) {
    advances_[page] = std::make_unique<float[]>(256);
    std::fill_n(advances_[page].get(), 256, -1.f);
  }
  float& advance = advances_[page][character & 0xFF];
  if (advance < 0) advance = Measure(character);
  if (advance == 0) return 0;  // an accent stays over its letter
  // Whole pixels, so that letters are sharp; by way of 64ths, as the letters themselves are scaled.
  const int fine = int(advance * float(pixels) * 64 + .5f);
  return float((fine + 32) / 64) + Strength(pixels, bold);
}

Font::Strike& Font::FindStrike(int pixels, bool bold) {
  const auto found = std::ranges::find_if(
      strikes_, [&](const auto& strike) { return strike->pixels == pixels && strike->bold == bold; });
  if (found == strikes_.end())
    strikes_.insert(strikes_.begin(), std::make_unique<Strike>(Strike{pixels, bold, {}, {}}));
  else
    std::rotate(strikes_.begin(), found, found + 1);
  return *strikes_.front();
}

const Glyph& Font::Get(char32_t character, int pixels, bool bold) {
  static Glyph other;  // for glyphs that aren't kept
  if (character > 0x10FFFF) character = 0xFFFD;
  if (pixels > kFinest) {
    other = Get(character, kFinest, bold);
    const float scale = float(pixels) / kFinest;
    other.box = AreaBetween(other.box.Min() * scale, other.box.Max() * scale);
    return other;
  }
  Strike* strike = strikes_.empty() ? nullptr : strikes_.front().get();
  if (!strike || strike->pixels != pixels || strike->bold != bold) strike = &FindStrike(pixels, bold);
  const std::size_t page = character >> 8, place = character & 0xFF;
  if (page < strike->pages.size() && strike->pages[page] && strike->pages[page][place])
    return strike->glyphs[strike->pages[page][place] - 1u];

  Glyph glyph;
  if (!Draw(character, pixels, bold, glyph)) return other = {};  // not kept: there may be room later
  strike = &FindStrike(pixels, bold);  // Draw may have emptied all strikes
  if (strike->pages.size() <= page) strike->pages.resize(page + 1);
  if (!strike->pages[page]) strike->pages[page] = std::make_unique<std::uint32_t[]>(256);
  strike->glyphs.push_back(glyph);
  strike->pages[page][place] = std::uint32_t(strike->glyphs.size());
  return strike->glyphs.back();
}

// False when the picture has no room for it.
bool Font::Draw(char32_t character, int pixels, bool bold, Glyph& glyph) {
  if (HasNoPicture(character)) return true;
  const Source source = Find(character);
  if (!source.glyph && character != kBox) {
    glyph = Get(kBox, pixels, bold);
    return !glyph.box.IsEmpty();
  }
  const FT_Face face = source.face->face;
  if (FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels)) || FT_Load_Glyph(face, source.glyph, FT_LOAD_TARGET_LIGHT))
    return true;
  if (bold) FT_Outline_Embolden(&face->glyph->outline, FT_Pos(Strength(pixels, true) * 64));
  if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_LIGHT)) return true;

  const FT_Bitmap& bitmap = face->glyph->bitmap;
  const int width = int(bitmap.width), height = int(bitmap.rows);
  if (!width || !height) return true;
  Row* const row = MakeRoom(width, height);
  if (!row) return false;

  std::vector<std::uint8_t> upward(std::size_t(width) * std::size_t(height));  // FreeType goes downward
  for (int line = 0; line < height; ++line) {
    std::memcpy(&upward[std::size_t((height - 1 - line) * width)], bitmap.buffer + line * bitmap.pitch,
                std::size_t(width));
  }
  picture_->Write(row->x, row->y, width, height, upward.data());
  const Vec2 texel{1.f / float(picture_->Width()), 1.f / float(picture_->Height())};
  glyph.uv = {float(row->x) * texel.x, float(row->y) * texel.y, float(width) * texel.x,
              float(height) * texel.y};
  glyph.box = {float(face->glyph->bitmap_left), float(face->glyph->bitmap_top - height), float(width),
               float(height)};
  row->x += width + 1;
  return true;
}

// ---- the picture ----

// The flattest row with room, or a new one where that would be much too high.
Font::Row* Font::FindRow(int width, int height) {
  constexpr int kStep = 4;  // of the rows' heights, so that more characters share one
  if (width + 2 > picture_->Width()) return nullptr;
  Row* best = nullptr;
  for (Row& row : rows_) {
    const bool fits = row.height >= height && row.x + width < picture_->Width();
    if (fits && (!best || row.height < best->height)) best = &row;
  }
  if (best && best->height < height + height / 4 + kStep) return best;
  const int y = rows_.empty() ? 1 : rows_.back().y + rows_.back().height + 1;
  const int rounded = (height + kStep - 1) / kStep * kStep;
  return y + rounded < picture_->Height() ? &rows_.emplace_back(Row{y, rounded}) : best;
}

// A full picture begins anew if most of it has probably left the screen, at most once a frame; else it grows.
// Both make all texts anew. Returns null when it can't grow any more.
Font::Row* Font::MakeRoom(int width, int height) {
  Row* row = FindRow(width, height);
  const bool mostHasGone = shown_ < picture_->Height() / 4 || frames_ - begun_ > kLong;
  if (!row && frames_ != begun_ && mostHasGone) {
    BeginAnew();
    row = FindRow(width, height);
  }
  while (!row && Grow()) row = FindRow(width, height);
  if (frames_ == begun_ && !rows_.empty()) shown_ = rows_.back().y + rows_.back().height;
  if (!row) full_ = this;
  return row;
}

// Unchanged texts never ask again for characters that found no room. So a full picture begins anew after a
// while.
void Font::CountFrame() {
  ++frames_;
  if (full_ && frames_ - full_->begun_ > kLong) std::exchange(full_, nullptr)->BeginAnew();
}

void Font::BeginAnew() {
  begun_ = frames_;
  ++generation_;
  ++restarts_;
  strikes_.clear();
  rows_.clear();
  picture_ = MakePicture(picture_->Width(), picture_->Height());
}

bool Font::Grow() {
  const int width = picture_->Width(), height = picture_->Height();
  if (2 * height > std::min(8 * width, Driver::largestTexture)) return false;
  const Shared<Texture> old = std::exchange(picture_, MakePicture(width, 2 * height));
  if (!old->Pixels().empty()) picture_->Write(0, 0, width, height, old->Pixels().data());
  for (const auto& strike : strikes_)
    for (Glyph& glyph : strike->glyphs) glyph.uv.y /= 2, glyph.uv.height /= 2;
  ++generation_;
  ++restarts_;
  return true;
}

std::size_t Font::Bytes() const {
  std::size_t bytes = 0;
  for (const auto& face : faces_) bytes += face->file.size();
  for (const auto& strike : strikes_) bytes += strike->glyphs.size() * sizeof(Glyph);
  return bytes;
}

DESCRIBE(Font, SharedObject) {
  LOCALS(name);
  METHODS(Has, LineHeight);
}

}  // namespace platform
