// Cuts the player's general into the pieces that demo/assets/UI/Figures/general.data.json puts on bones.
//   ninja -C build living_hero && build/living_hero demo/assets/UI/Figures
#include <filesystem>
#include <iostream>

#include "hero_painting.h"
#include "picture_sheet.h"

namespace {

// Paints each piece of the figure through a brush that the sheet hands out for a named cut, then
// saves all cuts together as general_parts. A cut gives the piece's bounds and its pivot in the
// figure's units, of which each takes this many pixels. Paint that outgrows its bounds needs a
// larger cut.
constexpr float kUnit = 4;  // pixels

void PaintSleeve(const Brush& b) { b.Solid(Stroke({{0, 2}, {0, -22}}, 8.5f, 7), kPlayer.cloth, 4); }

// From the elbow up to a gloved fist.
void PaintForearm(const Brush& b) {
  // Layers run from the sleeve outwards: cloth, metal, gold band, glove, and last the three lines
  // between its fingers.
  b.Solid(Stroke({{0, 0}, {0, 12}}, 6.4f, 5.4f), kPlayer.cloth, 3);
  b.Solid(Blob(Mirrored({{0, 20}, {5.6f, 20}, {6.4f, 12}, {5.6f, 4}, {0, 3}})), kPlayer.metal, 2.4f);
  b.Solid(Stroke({{-5.6f, 19.4f}, {0, 18.6f}, {5.6f, 19.4f}}, 1.2f), kGold, .8f);
  b.Solid(Blob({{-5, 21}, {-6, 26}, {-3, 30}, {3, 30}, {6, 26}, {5, 21}}), Rgb(0x7a4a30), 2);
  for (const float y : {23.4f, 25.6f, 27.8f})
    b.Flat(Stroke({{-1, y}, {4.6f, y + .3f}}, .25f), Darker(Rgb(0x7a4a30), .6f));
}

void PaintHead(const Brush& b, bool asleep) {
  // The helmet comes last, to lie over face and beard.
  PaintFace(b, kPlayer, asleep);
  PaintBeard(b, kPlayer);
  PaintHelmet(b, kPlayer);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: living_hero FOLDER\n";
    return 2;
  }
  std::filesystem::create_directories(arguments[1]);
  Sheet sheet(832, 672);
  PaintCape(sheet.Cut("cape", {-55, -13}, {55, 55}, {0, 46}, kUnit), kPlayer);
  PaintMail(sheet.Cut("mail", {-43, -13}, {43, 58}, {0, 0}, kUnit), kPlayer);
  PaintHead(sheet.Cut("head", {-23, 36}, {23, 97}, {0, 50}, kUnit), false);
  PaintSword(sheet.Cut("sword", {-14, -42}, {14, 47}, {0, -26}, kUnit));
  PaintPlume(sheet.Cut("plume", {-5, 89}, {28, 114}, {0, 93}, kUnit));
  PaintArm(sheet.Cut("arm", {17, -13}, {43, 42}, {27, 32}, kUnit), kPlayer);
  PaintSleeve(sheet.Cut("sleeve", {-11, -32}, {11, 13}, {0, 0}, kUnit));
  PaintForearm(sheet.Cut("forearm", {-9, -8}, {9, 32}, {0, 0}, kUnit));
  // Only a strip round the eyes, 62 to 68, is cut from each whole head. The pivot must equal that
  // of "head", so that either strip lands exactly on it.
  for (const bool asleep : {false, true})
    PaintHead(sheet.Cut(asleep ? "asleep" : "awake", {-12, 62}, {12, 68}, {0, 50}, kUnit), asleep);
  sheet.Save(arguments[1], "general_parts");
}
