// The heroes of the shown battle from the waist up, facing the viewer: 0 is the waist, 66 the eyes, and a
// figure with its weapon fills about 125 each way.
#pragma once

#include "brush.h"

// Paints a hero in layers from back to front, each part covering the joints of the parts below it,
// so the order of the calls is what makes the figure whole. PaintHero picks the parts by the
// Likeness: its calling decides weapon, clothes and headgear, its colours tint them. Mirrored
// outlines and BothSides describe one half of what is symmetric; whatever is painted without them
// is meant to be uneven. The giant shares only the weapon step with the others and has a body and
// head of his own.
enum class Calling { General, Lancer, Knight, Archer, Mage, Giant };
enum class Beard { None, Moustache, Pointed, Full };

// The giant's body uses only `skin`; his fire, horns and moss have fixed colours, so `cloth`,
// `metal`, `hair` and `beard` change nothing for him.
struct Likeness {
  Calling calling;
  Color cloth, metal, hair, skin;
  Beard beard = Beard::None;

  // Decides more than the face: PaintHero also chooses robe or armour and hair or helmet by it. A
  // new calling counts as a man until it is added here.
  bool IsWoman() const { return calling == Calling::Archer || calling == Calling::Mage; }
};

inline const Color kGold = Rgb(0xf0c050), kSteel = Rgb(0xcdd8e6), kWood = Rgb(0x8a5a34), kInk = Rgb(0x24141c);
inline const Color kTassel = Rgb(0xe0402e);
inline const Likeness kPlayer{Calling::General, Rgb(0x3474d0), kSteel,
                              Rgb(0x3a3044),    Rgb(0xecbc94), Beard::Pointed};

// ---- weapons: upright, from -40 to 45 ----

inline void PaintSword(const Brush& b) {
  b.Solid(Polygon(Mirrored({{0, 45}, {4.4f, 36}, {4, -18}})), kSteel, 3.6f);
  b.Solid(Stroke({{0, -20}, {0, -35}}, 2), Rgb(0x6a2c24), 1);
  // The guard covers both the end of the blade at -18 and the start of the grip at -20.
  b.Solid(Blob(Mirrored({{0, -15}, {6, -17.5f}, {12, -15}, {10, -21}, {0, -23}})), kGold, 1.4f);
  b.Solid(Circle({0, -37}, 3.2f), kGold, 1.2f);
}

inline void PaintSpear(const Brush& b, float foot) {
  b.Solid(Stroke({{0, foot}, {0, 22}}, 1.5f), kWood, 1);
  b.Solid(Blob({{0, 21}, {5, 16}, {7, 5}, {3, 8}, {0, 3}, {-3, 8}, {-7, 6}, {-5, 16}}), kTassel);
  b.Solid(Polygon(Mirrored({{0, 46}, {5.5f, 28}, {1.6f, 20}})), kSteel, 3.4f);
  // The ring hides where the shaft, which ends at 22, meets the head, which starts at 20.
  b.Solid(Oval({0, 20}, 3.4f, 2), kGold, 1);
}

inline void PaintPennant(const Brush& b, Color cloth, float foot) {
  // The corners at the pole and at the two tails are listed twice, the bends between them once;
  // keep the pairs when moving a corner.
  b.Solid(Blob({{0, 29},
                {0, 29},
                {10, 29},
                {26, 22},
                {26, 22},
                {16, 19},
                {24, 11},
                {24, 11},
                {10, 12},
                {0, 10},
                {0, 10}}),
          cloth);
  b.Solid(Circle({8, 20}, 3.4f), kGold, 1);
  // After the cloth, so that the shaft covers its edge at 0.
  b.Solid(Stroke({{0, foot}, {0, 32}}, 1.6f), kWood, 1);
  b.Solid(Polygon(Mirrored({{0, 46}, {3.2f, 33}, {1.4f, 30}})), kSteel, 2);
}

inline void PaintBow(const Brush& b) {
  b.Flat(Stroke({{-5, 41}, {-5, -39}}, .5f), Rgb(0xf4ecd8));
  // The limbs mirror top to bottom, which BothSides, made for left and right, can't do. The grip
  // painted after them hides where they meet.
  for (const float way : {1.f, -1.f}) {
    b.Solid(Stroke({{8, 0}, {10, 14 * way}, {3, 30 * way}, {-5, 39 * way}, {-3, 44 * way}}, 2.6f, 1.1f),
            kWood, 1.2f);
  }
  b.Solid(Stroke({{8, -5}, {8, 5}}, 2.9f), kGold, 1.2f);
}

inline void PaintStaff(const Brush& b, Color light, float foot) {
  // The glow goes first, so it shines behind the shaft and the prongs; the orb comes after the
  // prongs that hold it.
  b.Glow({0, 30}, 21, light);
  b.Solid(Stroke({{0, foot}, {0, 19}}, 1.5f), kWood, 1);
  b.BothSides(
      [](const Brush& side) { side.Solid(Stroke({{0, 18}, {8, 23}, {10, 32}, {5, 42}}, 2, .6f), kGold, 1); });
  b.Solid(Circle({0, 30}, 6), Lighter(light, .35f));
  b.Flat(Circle({-2, 32}, 1.6f), Rgb(0xffffff));
}

inline void PaintClub(const Brush& b) {
  b.Solid(Stroke({{0, -40}, {0, 15}}, 2.6f, 4), kWood);
  b.Solid(Polygon({{-6, 6}, {8, 8}, {14, 22}, {10, 39}, {-2, 44}, {-13, 34}, {-13, 17}}), Rgb(0x9a9a98), 4);
  b.Flat(Stroke({{-4, 36}, {1, 28}, {1, 28}, {-2, 22}, {-2, 22}, {5, 15}}, 1, .4f), Rgb(0xffa030));
}

// `foot` is where a shaft ends, so it matters only for spear, pennant and staff; sword, bow and
// club have a fixed length. A calling without a case here would get no weapon at all.
inline void PaintWeapon(const Brush& b, const Likeness& who, float foot = -40) {
  switch (who.calling) {
    case Calling::General:
      return PaintSword(b);
    case Calling::Lancer:
      return PaintSpear(b, foot);
    case Calling::Knight:
      return PaintPennant(b, who.cloth, foot);
    case Calling::Archer:
      return PaintBow(b);
    case Calling::Mage:
      return PaintStaff(b, Lighter(who.cloth, .35f), foot);
    case Calling::Giant:
      return PaintClub(b);
  }
}

// ---- bodies ----

inline void PaintCape(const Brush& b, const Likeness& who) {
  b.Solid(Blob(Mirrored({{0, 52}, {22, 49}, {39, 36}, {47, 10}, {52, -12}, {0, -14}})),
          Darker(who.cloth, .25f), 5);
}

inline void PaintArm(const Brush& b, const Likeness& who) {
  b.Solid(Stroke({{27, 32}, {32, 10}, {32, -12}}, 8.5f), who.cloth, 4);
}

inline void PaintMail(const Brush& b, const Likeness& who) {
  b.Solid(Blob(Mirrored({{0, 49}, {12, 47}, {24, 40}, {26, 26}, {22, 6}, {23, -12}, {0, -14}})), who.metal,
          4);
  for (int row = 0; row < 5; ++row) {
    // Even rows have 7 scales, from -18.6 to 18.6, odd ones 6, from -15.5 to 15.5, so both are
    // centred and the scales sit in the gaps of the row below. Rows go upwards and are closer than
    // a scale is high, so each overlaps the one beneath.
    for (int column = -3; column < 4 - row % 2; ++column) {
      const Vec2 place{float(column) * 6.2f + float(row % 2) * 3.1f, float(row) * 4.6f - 2};
      b.Solid(Oval(place, 3, 3.9f), Darker(who.metal, .15f), 1);
    }
  }
  b.BothSides([&](const Brush& side) {
    side.Solid(Blob({{1, 40}, {13, 43}, {22, 37}, {22, 24}, {12, 18}, {1, 22}}), who.metal, 2.6f);
    // From the lowest plate up, so that each lies over the next lower one. The offset is taken
    // from `side`, so on the other half it is mirrored too and still points outwards.
    for (int plate = 2; plate >= 0; --plate) {
      const Brush lower = side.At(Vec2{1.6f, -6.5f} * float(plate));
      lower.Solid(Blob({{17, 46}, {28, 47}, {37, 40}, {40, 31}, {30, 30}, {21, 36}}), who.metal, 2.2f);
      lower.Solid(Stroke({{22, 35}, {30, 30.4f}, {39.6f, 30.6f}}, .9f), kGold, .6f);
    }
  });
  b.Solid(Circle({0, 27}, 6.4f), kGold, 1.6f);
  b.Solid(Circle({0, 27}, 3.2f), Lighter(who.cloth, .15f), 1.2f);
  b.Solid(Stroke({{0, 56}, {0, 47}}, 6.6f), Darker(who.skin, .2f));
  // The collar covers the lower end of the neck, which was painted just before; the face will
  // cover the upper end.
  b.Solid(Blob(Mirrored({{0, 46}, {7, 48.5f}, {11, 52}, {16, 47}, {10, 40}, {0, 36}})), who.cloth);
}

inline void PaintArmour(const Brush& b, const Likeness& who) {
  PaintCape(b, who);
  // The arms lie over the cape but under the mail, whose shoulder plates hide the tops of the
  // sleeves.
  b.BothSides([&](const Brush& side) { PaintArm(side, who); });
  PaintMail(b, who);
}

inline void PaintRobe(const Brush& b, const Likeness& who) {
  const bool mage = who.calling == Calling::Mage;
  // The mage wears white trimmed with her colour, the archer her colour trimmed with white.
  const Color robe = mage ? Rgb(0xf2eee6) : who.cloth, trim = mage ? who.cloth : Rgb(0xf2eee6);
  b.BothSides([&](const Brush& side) {
    // The second width is at the cuff: the mage's sleeves widen from 6.5 to 14, the archer's stay
    // narrow.
    side.Solid(Stroke({{18, 35}, {24, 14}, {27, -12}}, 6.5f, mage ? 14 : 7), robe, 4);
  });
  b.Solid(Blob(Mirrored({{0, 48}, {9, 46}, {19, 41}, {20, 26}, {15, 8}, {18, -12}, {0, -14}})), robe, 3.4f);
  b.Solid(Blob(Mirrored({{0, 58}, {4.4f, 56}, {4.8f, 47}, {7, 44}, {0, 34}})), Darker(who.skin, .12f));
  b.Solid(Stroke({{-7, 46}, {-3, 37}, {3, 30}}, 2), trim, 1);
  // Not mirrored: this edge runs on across the middle and over the first one, as one side of the
  // robe is folded over the other.
  b.Solid(Stroke({{7, 46}, {2, 34}, {-8, 20}, {-11, 12}}, 2.1f), trim, 1);
  b.Solid(Blob(Mirrored({{0, 14}, {15, 15}, {15, 15}, {15.5f, 4}, {15.5f, 4}, {0, 3}})), mage ? trim : kWood);
  b.Solid(Circle({0, 9}, 3.6f), kGold, 1);
  if (mage) return;
  // The archer's single shoulder plate, on the side where PaintHero puts the bow.
  b.Solid(Blob({{-11, 46}, {-20, 45}, {-27, 37}, {-28, 29}, {-20, 30}, {-14, 37}}), who.metal);
  b.Solid(Stroke({{-15, 36}, {-20, 30.4f}, {-27.6f, 29}}, .9f), kGold, .6f);
}

// ---- heads ----

inline void PaintFace(const Brush& b, const Likeness& who, bool asleep = false) {
  const bool woman = who.IsWoman();
  const float jaw = woman ? 7.6f : 10.4f, open = woman ? 2.3f : 1.5f;
  // The ears come before the head, which covers their inner halves.
  b.BothSides([&](const Brush& side) { side.Solid(Oval({12.8f, 64.5f}, 2.1f, 3.8f), who.skin, 1); });
  b.Solid(Blob(Mirrored(
              {{0, 84}, {9, 82}, {12.8f, 73}, {12.4f, 63}, {jaw, 55}, {jaw * .45f, 50.6f}, {0, 49.8f}})),
          who.skin, 1.5f);
  b.BothSides([&](const Brush& side) {
    if (woman) side.Glow({7.4f, 60}, 4.2f, Rgb(0xf07878, .5f));
    // A sleeping eye is one line that sags in the middle; white, iris and lid are left out, and so
    // are the glints further down.
    if (asleep) {
      side.Flat(Stroke({{2.7f, 64.8f}, {6, 63.7f}, {9.8f, 65.2f}}, .35f, .6f), kInk);
    } else {
      side.Flat(Blob({{2.8f, 65}, {5.6f, 65 + open}, {9.2f, 66.2f}, {6, 63.7f}}), Rgb(0xfffaf2));
      // The iris follows the opening: 2.3 * .8 + .2 = 2.04 for a woman, 1.4 for a man, so it stays
      // lower than the lid.
      side.Flat(Oval({5.7f, 65.3f}, 1.55f, open * .8f + .2f), Darker(who.cloth, .65f));
      side.Flat(Stroke({{2.7f, 65.1f}, {5.6f, 65 + open}, {9.8f, 66.4f}}, .35f, .6f), kInk);
    }
    const Points brow{{2.6f, woman ? 69.8f : 68.2f}, {6.4f, woman ? 70.9f : 70}, {10.6f, 70.6f}};
    side.Flat(Stroke(brow, woman ? .5f : 1.1f, .35f), Darker(who.hair, .3f));
  });
  // Outside BothSides because the light comes from one side: both glints sit .5 to the left of
  // their iris, at -5.7 and 5.7.
  for (const float x : {-6.2f, 5.2f})
    if (!asleep) b.Flat(Circle({x, 65.9f}, .5f), Rgb(0xffffff));
  b.Flat(Stroke({{.9f, woman ? 61.5f : 64}, {1.7f, 59.6f}, {-.4f, 58.7f}}, .25f, .45f),
         Darker(who.skin, .45f));
  if (woman) b.Flat(Blob(Mirrored({{0, 55.7f}, {1.2f, 56}, {3, 55.3f}, {0, 53.7f}})), Rgb(0xd8505a));
  b.Flat(Stroke({{-3.1f, 55.2f}, {0, 55.1f}, {3.1f, 55.4f}}, woman ? .2f : .42f), Rgb(0x7a3430));
}

inline void PaintBeard(const Brush& b, const Likeness& who) {
  // All beards but None share the moustache at the end. Needs the face to be painted already, as
  // the beards hang over the chin.
  if (who.beard == Beard::None) return;
  if (who.beard == Beard::Pointed)
    b.Solid(Blob(Mirrored({{0, 52.8f}, {3.6f, 52}, {3.4f, 46}, {0, 38}})), who.hair, 1.4f);
  if (who.beard == Beard::Full) {
    b.Solid(
        Blob(Mirrored({{0, 53.2f}, {5, 53.8f}, {9.6f, 57}, {12.6f, 62}, {12.4f, 53}, {7.6f, 45}, {0, 41}})),
        who.hair);
  }
  b.BothSides(
      [&](const Brush& side) { side.Flat(Stroke({{1, 57.3f}, {4, 56.7f}, {7, 53.6f}}, 1, .3f), who.hair); });
}

inline void PaintPlume(const Brush& b) {
  b.Solid(
      Blob({{-1.6f, 94}, {-3, 104}, {5, 112}, {17, 109}, {26, 97}, {16, 102}, {21, 91}, {9, 100}, {2, 94}}),
      kTassel, 2.6f);
}

inline void PaintHelmet(const Brush& b, const Likeness& who) {
  // Before the dome, which rises to 96 for a lancer and so covers the foot of the spike at 91.
  if (who.calling == Calling::Lancer) b.Solid(Polygon(Mirrored({{0, 108}, {2.2f, 91}})), kGold, 1.4f);
  b.BothSides([&](const Brush& side) {
    if (who.calling == Calling::Knight) {
      side.Solid(
          Blob({{13, 76}, {21, 79}, {26, 87}, {22, 86}, {28, 96}, {23, 93}, {25, 104}, {16, 93}, {12, 84}}),
          Rgb(0xf4f0e8), 1.8f);
    }
    side.Solid(Blob({{11.6f, 75}, {16, 75}, {18.4f, 64}, {20, 54}, {15, 54}, {12.2f, 63}}), who.metal, 1.6f);
  });
  const float top = who.calling == Calling::Lancer ? 96 : 92;
  // The lower edge, 73 to 74.4, stays just above the brows, so the helmet can be painted after the
  // face without hiding it.
  b.Solid(Blob(Mirrored({{0, top}, {8, 90}, {14, 83}, {15.6f, 74}, {8, 74.4f}, {0, 73}})), who.metal, 4);
  b.Solid(Stroke({{-15.4f, 74.6f}, {-8, 75}, {0, 73.4f}, {8, 75}, {15.4f, 74.6f}}, 1.6f), kGold, 1);
  b.Solid(Oval({0, top + .6f}, 3.4f, 2.4f), who.calling == Calling::Lancer ? kTassel : kGold, 1);
  b.Solid(Polygon(Mirrored({{0, 87}, {4.4f, 78.5f}, {0, 70.6f}})), kGold, 1.6f);
  b.Solid(Circle({0, 78.4f}, 1.7f), Lighter(who.cloth, .15f), .6f);
}

inline void PaintHairBehind(const Brush& b, const Likeness& who) {
  if (who.calling == Calling::Archer) {
    b.Solid(Blob({{0, 88}, {3, 99}, {14, 101}, {24, 90}, {26, 70}, {33, 50}, {21, 58}, {16, 78}, {9, 88}}),
            who.hair, 3);
    // The back of the head, over the root of the ponytail, which hangs to one side only.
    b.Solid(Oval({0, 72}, 15, 16), who.hair);
    return;
  }
  b.Solid(Blob(Mirrored({{0, 88}, {12, 84}, {17, 70}, {19, 52}, {25, 32}, {0, 30}})), who.hair, 3);
  b.Solid(Stroke({{-16, 97}, {16, 91}}, .7f, 1.1f), kGold, .6f);
  // The bun comes after the pin and is 8 wide to each side, so both ends of the pin stick out by
  // about 8.
  b.Solid(Oval({0, 93}, 8, 7.4f), who.hair, 2.6f);
}

inline void PaintHair(const Brush& b, const Likeness& who) {
  b.BothSides([&](const Brush& side) {
    side.Solid(
        Blob({{-1, 88}, {9, 86.4f}, {15, 77}, {14.8f, 64}, {12.6f, 51}, {11.8f, 66}, {8, 74.4f}, {1, 79.4f}}),
        who.hair, 1.6f);
  });
  if (who.calling == Calling::Archer) {
    b.Solid(Stroke({{-14, 76}, {-7, 79.4f}, {0, 80.2f}, {7, 79.4f}, {14, 76}}, 1.3f), who.cloth, .8f);
    // The clasp sits on the root of the ponytail that PaintHairBehind painted.
    b.Solid(Oval({4, 90}, 3.6f, 2.2f), kGold, 1);
  } else {
    b.Solid(Polygon(Mirrored({{0, 94}, {2.6f, 88.6f}, {7.6f, 91}, {5.6f, 84.6f}, {0, 83}})), kGold, 1.2f);
    b.Flat(Polygon(Mirrored({{0, 75.6f}, {1, 73.6f}, {0, 71.6f}})), who.cloth);
  }
}

inline void PaintGiant(const Brush& b, const Likeness& who) {
  const Color fire = Rgb(0xffa030), horn = Rgb(0xe8dcc0);
  b.Solid(Polygon(Mirrored({{0, 64}, {22, 60}, {34, 40}, {28, 8}, {26, -12}})), who.skin, 5);
  b.BothSides([&](const Brush& side) {
    side.Solid(Polygon({{32, 34}, {50, 34}, {55, 10}, {52, -12}, {33, -12}}), who.skin, 4);
    side.Solid(Polygon({{1, 42}, {22, 44}, {28, 26}, {18, 15}, {2, 19}}), Lighter(who.skin, .08f), 3);
    side.Solid(Polygon({{22, 54}, {34, 64}, {50, 56}, {56, 38}, {44, 27}, {27, 34}}), who.skin, 5);
    side.Solid(Blob({{27, 58}, {35, 65}, {47, 59}, {50, 52}, {42, 55}, {37, 51}, {33, 56}}), Rgb(0x6a9a48),
               1.5f);
    side.Flat(Stroke({{4, 13}, {12, 8}, {12, 8}, {11, 1}, {11, 1}, {19, -6}}, 1, .3f), fire);
    // The horns come before the head, which hides their roots.
    side.Solid(Stroke({{12, 79}, {23, 83}, {28, 93}, {24, 106}}, 5, .6f), horn, 2.4f);
  });
  b.Glow({0, 27}, 15, fire);
  b.Solid(Polygon(Mirrored({{0, 35}, {5, 27}, {0, 19}})), fire);
  b.Solid(Polygon(Mirrored({{0, 88}, {11, 86}, {17, 76}, {16, 62}, {18, 54}, {11, 44}})),
          Lighter(who.skin, .1f), 3);
  b.Flat(Polygon(Mirrored({{0, 56}, {10, 55.6f}, {11, 51}, {0, 51.6f}})), kInk);
  b.BothSides([&](const Brush& side) {
    // The sockets are larger than the eyes and are painted first, so that the glow shows against
    // the dark.
    side.Flat(Polygon({{2, 69}, {13.4f, 72}, {12, 63.6f}, {4, 63}}), kInk);
    side.Glow({7.6f, 66}, 7, fire);
    side.Flat(Oval({7.6f, 66}, 2.6f, 1.5f), Rgb(0xfff0a0));
    // Covers the upper part of the socket and sinks towards the middle, from 71.6 to 67, which
    // makes the scowl.
    side.Solid(Polygon({{0, 67}, {16, 71.6f}, {16, 76.6f}, {0, 72.6f}}), who.skin, 1.4f);
    side.Solid(Polygon({{6, 50.6f}, {10.6f, 50.4f}, {9.6f, 60}}), horn, 1);
  });
  // The nose comes last and covers the seam where the two halves of the brow meet.
  b.Solid(Polygon(Mirrored({{0, 67}, {2, 66}, {4, 59}})), who.skin, 1.2f);
}

inline void PaintHero(const Brush& b, const Likeness& who) {
  const bool giant = who.calling == Calling::Giant;
  // First, so that the body stands before the weapon. The giant's is farther out because he is
  // broader, and the bow is held lower. With its foot at -85 a shaft ends around 66 - 85 = -19,
  // below the lower edge of the clothes.
  PaintWeapon(b.At({giant ? -42.f : -35.f, who.calling == Calling::Archer ? 54.f : 66.f}, 15), who, -85);
  if (giant) return PaintGiant(b, who);
  // Hair behind the head must come before the clothes, while the front locks and the helmet come
  // after the face.
  if (who.IsWoman()) PaintHairBehind(b, who);
  who.IsWoman() ? PaintRobe(b, who) : PaintArmour(b, who);
  PaintFace(b, who);
  PaintBeard(b, who);
  // Before the helmet, whose knob covers the root of the plume.
  if (who.calling == Calling::General) PaintPlume(b);
  who.IsWoman() ? PaintHair(b, who) : PaintHelmet(b, who);
}
