// Paints the launcher's pictures: the loading screen's backdrop, the crest of the splash, and the frames.
//   ninja -C build launcher_pictures && build/launcher_pictures demo/resources/Launcher
#include <iostream>

#include "dawn.h"

namespace {

// Each painter here fills a canvas of its own and saves it as one picture, sharing no state with
// the others, so their order is free. The single argument is the folder, to which main adds the
// file names; with any other count it prints the usage and returns 2 before painting.
void Backdrop(const std::string& path) {
  Painting picture(kDawnWidth, kDawnHeight);
  PaintDawn(picture);
  picture.Save(path, false);
}

void Crest(const std::string& path) {
  Painting picture(400, 400);
  const Vec2 middle{200, 200};
  const Ink gold = Upwards(20, Rgb(0xB87A28), 380, Rgb(0xFFE9A8));
  const Color blue = Rgb(0x1A2548);
  // Largest first, since each disc covers the middle of the one before: 196 - 186 leaves a ring of
  // 10 in gold, then 10 in blue, then 3 in gold.
  picture.Disc(middle, 196, gold);
  picture.Disc(middle, 186, blue);
  picture.Disc(middle, 176, gold);
  picture.Disc(middle, 173, Upwards(30, Rgb(0x10162E), 370, Rgb(0x2A3C74)));
  Castle(picture, {200, 100}, 8.4f, gold, Rgb(0xFFE9A8), blue, Rgb(0xD8402F));
  picture.Box({92, 84}, {308, 94}, gold, 5);
  picture.Save(path, true);
}

// Placed where frames.picture.json cuts them.
void Frames(const std::string& path) {
  Painting picture(256, 52);
  const auto frame = [&](float left, float height, float round, Color edge, unsigned low, unsigned high) {
    const Vec2 from{left, 2}, to{left + 48, 2 + height}, rim{2, 2};
    picture.Box(from, to, edge, round);
    // Rounding 2 less, as the rim is 2 wide, keeps both outlines parallel.
    picture.Box(from + rim, to - rim, Upwards(from.y, Rgb(low), to.y, Rgb(high)), round - 2);
  };
  // Starts lie 50 apart for a width of 48, so gaps of 2 remain.
  frame(2, 48, 11, Rgb(0xD9AE5B), 0x171D2B, 0x232C40);  // panel
  frame(52, 48, 11, Rgb(0xF4DC8C), 0x2560B4, 0x4C90E2);  // button
  frame(102, 48, 11, Rgb(0x7C8AA4), 0x2A3448, 0x3E4B64);  // plain button
  frame(152, 48, 12, Rgb(0xB08A48), 0x141828, 0x080A14);  // track
  frame(202, 48, 8, Rgb(0xF2B84C), 0xE08A22, 0xFFE9A0);  // fill
  picture.Save(path, true);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: launcher_pictures FOLDER\n";
    return 2;
  }
  const std::string folder = arguments[1];
  Backdrop(folder + "/backdrop.png");
  Crest(folder + "/crest.png");
  Frames(folder + "/frames.png");
}
