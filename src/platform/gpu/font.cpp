#include "platform/gpu/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cstring>
#include <stdexcept>

#include "base/methods.h"
#include "platform/device/packaged_files.h"

namespace platform {

unsigned Font::restarts_ = 0;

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
    if (FT_New_Memory_Face(library, start, FT_Long(file.size()), 0, &face)) {
      throw std::runtime_error("not a font");
    }
    if (!FT_IS_SCALABLE(face)) {
      FT_Done_Face(face);
      throw std::runtime_error("not a font that can be scaled");
    }
  }
  ~Face() { FT_Done_Face(face); }
};

Font::Font(std::string file, int pictureSize)
    : face_(std::make_unique<Face>(std::move(file))),
      picture_(Make<Texture>(pictureSize, pictureSize, Format::Alpha8)) {
  const float unit = 1.f / face_->face->units_per_EM;
  ascent_ = face_->face->ascender * unit;
  lineHeight_ = face_->face->height * unit;
  name = face_->face->family_name ? face_->face->family_name : "";
  picture_->name = "font";
  picture_->keep = true;
}
Font::~Font() = default;

bool Font::Has(char32_t character) const { return FT_Get_Char_Index(face_->face, character); }

Font::Strike& Font::FindStrike(int pixels, bool bold) {
  const auto found = std::ranges::find_if(
      strikes_, [&](const auto& strike) { return strike->pixels == pixels && strike->bold == bold; });
  if (found == strikes_.end()) {
    strikes_.insert(strikes_.begin(), std::make_unique<Strike>(Strike{pixels, bold, {}, {}}));
  } else {
    std::rotate(strikes_.begin(), found, found + 1);
  }
  return *strikes_.front();
}

const Glyph& Font::Get(char32_t character, int pixels, bool bold) {
  if (character > 0x10FFFF) character = 0xFFFD;
  Strike* strike = strikes_.empty() ? nullptr : strikes_.front().get();
  if (!strike || strike->pixels != pixels || strike->bold != bold) strike = &FindStrike(pixels, bold);
  const std::size_t page = character >> 8, place = character & 0xFF;
  if (page < strike->pages.size() && strike->pages[page] && strike->pages[page][place]) {
    return strike->glyphs[strike->pages[page][place] - 1u];
  }

  const unsigned before = generation_;
  const Glyph glyph = Draw(character, pixels, bold);
  if (generation_ != before) strike = &FindStrike(pixels, bold);  // all were forgotten
  if (strike->pages.size() <= page) strike->pages.resize(page + 1);
  if (!strike->pages[page]) strike->pages[page] = std::make_unique<std::uint16_t[]>(256);
  strike->glyphs.push_back(glyph);
  strike->pages[page][place] = std::uint16_t(strike->glyphs.size());
  return strike->glyphs.back();
}

// Takes the next place in the picture; empties it when it is full.
bool Font::MakeRoom(int width, int height) {
  const int size = picture_->Width();
  if (width + 2 > size || height + 2 > size) return false;
  if (x_ + width + 1 > size) {
    x_ = 1;
    y_ += rowHeight_ + 1;
    rowHeight_ = 0;
  }
  if (y_ + height + 1 > size) {
    ++generation_;
    ++restarts_;
    strikes_.clear();
    const std::vector<std::uint8_t> nothing(std::size_t(size) * std::size_t(size));
    picture_->Write(0, 0, size, size, nothing.data());
    x_ = y_ = 1;
    rowHeight_ = 0;
  }
  return true;
}

Glyph Font::Draw(char32_t character, int pixels, bool bold) {
  const FT_Face face = face_->face;
  if (FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels)) || FT_Load_Char(face, character, FT_LOAD_TARGET_LIGHT))
    return {};
  const FT_Pos strength = bold ? pixels * 64 / 24 : 0;
  if (strength) FT_Outline_Embolden(&face->glyph->outline, strength);
  if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_LIGHT)) return {};

  const FT_Bitmap& bitmap = face->glyph->bitmap;
  const int width = int(bitmap.width), height = int(bitmap.rows);
  Glyph glyph;
  glyph.advance = float(face->glyph->advance.x + strength) / 64;
  if (!width || !height || !MakeRoom(width, height)) return glyph;

  std::vector<std::uint8_t> upward(std::size_t(width) * std::size_t(height));  // FreeType goes downward
  for (int row = 0; row < height; ++row) {
    std::memcpy(&upward[std::size_t((height - 1 - row) * width)], bitmap.buffer + row * bitmap.pitch,
                std::size_t(width));
  }
  picture_->Write(x_, y_, width, height, upward.data());
  const float texel = 1.f / float(picture_->Width());
  glyph.uv = {float(x_) * texel, float(y_) * texel, float(width) * texel, float(height) * texel};
  glyph.box = {float(face->glyph->bitmap_left), float(face->glyph->bitmap_top - height), float(width),
               float(height)};
  x_ += width + 1;
  rowHeight_ = std::max(rowHeight_, height);
  return glyph;
}

Shared<Font> DefaultFont() {
  static const Shared<Font> font = PackagedFiles("fonts").Read("default.ttf", Make<Font, std::string>);
  return font;
}

std::size_t Font::Bytes() const {
  std::size_t bytes = face_->file.size();
  for (const auto& strike : strikes_) bytes += strike->glyphs.size() * sizeof(Glyph);
  return bytes;
}

DESCRIBE(Font, SharedObject) {
  LOCALS(name);
  METHODS(Has, LineHeight);
}

}  // namespace platform
