// Paints the chat's atlas, 33 faces and a flame in four frames, and writes the index of the faces.
//   ninja -C build faces && build/faces demo/assets/Chat
#include <fmt/format.h>

#include <iostream>

#include "painting.h"

namespace {

// Fills a square atlas of 8 by 8 cells, first the faces, then the frames of the flame in the cells
// right after them. CornerOf is the one source of places for Face, Flame and the index that main
// writes, so picture and index agree. The flame has no row in the index, so whoever shows it must
// know that it follows the last face.
constexpr int kFaces = 33, kFlames = 4, kCell = 32, kPerRow = 8;
const Color kDark = Rgb(0x4a2a10);

Vec2 CornerOf(int cell) { return {float(cell % kPerRow * kCell), float(cell / kPerRow * kCell)}; }

// A line from `reach` left to `reach` right of `middle`, whose ends bend up by `rise`.
void Bow(Painting& picture, Vec2 middle, float reach, float rise) {
  picture.Fill(
      middle - Vec2{reach + 2, 8}, middle + Vec2{reach + 2, 8},
      [=](Vec2 p) {
        // The clamp rounds the ends. Between them only the height above or below the curve counts,
        // so the line is 2.2 thick in the middle and slightly thinner where it is steep.
        const float along = std::clamp((p.x - middle.x) / reach, -1.f, 1.f);
        return std::hypot(p.x - middle.x - along * reach, p.y - middle.y - rise * along * along) - 1.1f;
      },
      kDark);
}

void Eye(Painting& picture, Vec2 at, bool shut) {
  shut ? Bow(picture, at + Vec2{0, 1}, 2.4f, -2)
       : picture.Box(at - Vec2{1.7f, 2.6f}, at + Vec2{1.7f, 2.6f}, kDark, 1.7f);
}

void Mouth(Painting& picture, Vec2 at, int kind) {
  if (kind == 0) Bow(picture, at + Vec2{0, -2}, 6.5f, 4);
  if (kind == 2) Bow(picture, at + Vec2{0, 1}, 5, -3);
  if (kind == 3) picture.Disc(at, 3.4f, kDark);
  // Only the open, laughing mouth goes on from here.
  if (kind != 1) return;
  const Vec2 lip = at + Vec2{0, 3};
  picture.Fill(
      lip - Vec2{8, 8}, lip + Vec2{8, 1},
      [=](Vec2 p) { return std::max(std::hypot(p.x - lip.x, p.y - lip.y) - 7.5f, p.y - lip.y); },
      Upwards(lip.y - 7, Rgb(0xe0504a), lip.y - 3, kDark));
}

// Four mouths, three pairs of eyes, three skins.
void Face(Painting& picture, int number) {
  constexpr unsigned kSkins[][2] = {{0xf5a623, 0xffe566}, {0x58b87a, 0xb8f0a0}, {0xe0503a, 0xffa070}};
  const Vec2 middle = CornerOf(number) + Vec2{16, 16};
  const auto& [low, high] = kSkins[number / 12];
  // 0 is both open, 1 a wink, 2 both shut. Face 22 has skin 22 / 12 = 1, eyes 22 / 4 % 3 = 2 and
  // mouth 22 % 4 = 2, a frown. The three skins last for 36 faces.
  const int eyes = number / 4 % 3;
  picture.Disc(middle, 14, Upwards(middle.y - 14, Rgb(low), middle.y + 10, Rgb(high)));
  Eye(picture, middle + Vec2{-5, 4}, eyes == 2);
  Eye(picture, middle + Vec2{5, 4}, eyes >= 1);
  Mouth(picture, middle + Vec2{0, -6}, number % 4);
}

void Flame(Painting& picture, int frame) {
  const Vec2 foot = CornerOf(kFaces + frame) + Vec2{16, 2};
  for (const auto& [size, ink] : {std::pair{1.f, 0xf0502au}, {.68f, 0xffa030u}, {.38f, 0xfff0a0u}}) {
    // A quarter turn per frame, so the fourth leads back to the first; `size` shifts the phase so
    // that the three tongues don't sway as one.
    const float sway = std::sin(float(frame) * 1.571f + size * 3) * 5;
    const Vec2 belly = foot + Vec2{0, 10 * size};
    picture.Disc(belly, 10 * size, Rgb(ink));
    picture.Triangle(belly + Vec2{-8.8f, 4.6f} * size, belly + Vec2{8.8f, 4.6f} * size,
                     belly + Vec2{sway, 19} * size, Rgb(ink));
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: faces FOLDER\n";
    return 2;
  }
  constexpr int kSide = kCell * kPerRow;
  Painting atlas(kSide, kSide);
  std::string index = "Name\tKey\tFrames\tX\tY\tSize\n";
  for (int face = 0; face < kFaces; ++face) {
    Face(atlas, face);
    // The index holds parts of the atlas, not pixels: face 9 is at 32, 32 and gets .125 for both.
    const Vec2 corner = CornerOf(face) * (1.f / kSide);
    index += fmt::format("face{0}\t{0}\t1\t{1}\t{2}\t{3}\n", face, corner.x, corner.y, 1.f / kPerRow);
  }
  for (int frame = 0; frame < kFlames; ++frame) Flame(atlas, frame);
  atlas.Save(std::string(arguments[1]) + "/faces.png", true);
  platform::ReplaceFile(std::string(arguments[1]) + "/face_index.txt", index);
}
