// Paints what the debug window's toolkit adds to the platform's skin, in that skin's colours: rows of lists,
// frames of groups, joined buttons. Two texels make a unit.
//   ninja -C build window_skin && build/window_skin demo/gui
#include <iostream>

#include "painting.h"

namespace {

constexpr float kSide = 32, kRound = 6, kEdge = 2;

// A rounded box with an edge. On a side where it reaches beyond the picture, it joins its neighbour.
Painting Frame(const Ink& fill, Color edge, float beyondLeft = 0, float beyondRight = 0) {
  Painting picture{int(kSide), int(kSide)};
  const Vec2 low{-beyondLeft, 0}, high{kSide + beyondRight, kSide}, in{kEdge, kEdge};
  picture.Box(low, high, edge, kRound);
  picture.Box(low + in, high - in, fill, kRound - kEdge);
  return picture;
}

Painting Plain(const Ink& ink) {
  Painting picture{int(kSide), int(kSide)};
  picture.Wash(ink);
  return picture;
}

Ink Shaded(unsigned top, unsigned bottom) { return Upwards(0, Rgb(bottom), kSide, Rgb(top)); }

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: window_skin FOLDER\n";
    return 2;
  }
  const auto save = [&](const std::string& name, const Painting& picture) {
    picture.Save(std::string(arguments[1]) + "/Images.GameSkin." + name + ".png", true);
  };
  save("list.even", Plain(Rgb(0x191d26, .92f)));
  save("list.odd", Plain(Rgb(0x242a36, .92f)));
  save("list.select", Plain(Shaded(0x34659f, 0x2a568c)));
  save("group.title", Frame(Shaded(0x3d4555, 0x323947), Rgb(0x171b24)));
  save("group.content", Frame(Rgb(0x1b1f29), Rgb(0x39414f)));

  const struct {
    const char* name;
    float beyondLeft, beyondRight;
  } places[] = {{"left", 0, kSide}, {"mid", kSide, kSide}, {"right", kSide, 0}};
  const struct {
    const char* name;
    unsigned top, bottom;
  } states[] = {{"", 0x4c5668, 0x3d4555},
                {" on", 0x4286d6, 0x2f6bb4},
                {" on focus", 0x5698e8, 0x3d7cc8},
                {" onact", 0x25548e, 0x2f6bb4}};
  for (const auto& place : places) {
    for (const auto& state : states) {
      const Color edge = Rgb(0x171b24);
      Painting button = Frame(Shaded(state.top, state.bottom), edge, place.beyondLeft, place.beyondRight);
      if (place.beyondLeft > 0) button.Box({0, 0}, {kEdge, kSide}, edge);
      save(std::string("button.") + place.name + ".btn " + place.name + state.name, button);
    }
  }
}
