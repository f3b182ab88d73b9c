// Makes the units of a shown battle, each in a folder of Battle/Units with the templates "blue" and "red":
// baked soldiers, and heroes and a giant whose bones an Animation moves.
//   ninja -C build armies && build/armies demo/assets
#include <iostream>

#include "fighters.h"
#include "platform/motion/curve.h"

using namespace baking;

namespace {

// These values are more than paint: kCamps looks colours up by them. A new colour with the value
// of a dyed one would change with the camp as well.
constexpr unsigned kCloth = 0x3C84F4, kDeepCloth = 0x2858BC, kPlume = 0x6FC4FF;  // the camp's colours
constexpr unsigned kSkin = 0xF6C69C, kSteel = 0xD5DCE6, kIron = 0x7C8694, kLeather = 0x6B4628,
                   kWood = 0x9A6A38, kGold = 0xF6C444, kDark = 0x33303A, kWhite = 0xF6F2E8, kBay = 0x96603A,
                   kHair = 0x3A2620, kStone = 0xB0A89E, kDarkStone = 0x7C7674, kMoss = 0x6E9440,
                   kEmber = 0xFFA030;

// Maps a colour to the one that a camp wears instead. Blue wears the colours as they are, so its
// map is empty; red replaces four, and skin, wood or gold stay alike in both camps.
const std::pair<const char*, std::map<unsigned, unsigned>> kCamps[] = {
    {"blue", {}},
    {"red", {{kCloth, 0xE8443A}, {kDeepCloth, 0xA82A26}, {kPlume, 0xFF6A4A}, {kSteel, 0xA9A6AE}}}};

// ---- styles ----

const Style kSword{
    .rest = {},
    .march = {.lean = 12, .right = -35, .weapon = -60, .left = -55},
    .guard = {.lean = 8, .twist = 15, .stride = 16, .right = -45, .weapon = -55, .left = -65},
    .windUp =
        {.lean = -10, .twist = 35, .stride = 16, .right = -165, .weapon = -150, .left = -60, .spread = 18},
    .strike = {.lean = 24, .twist = -30, .stride = 30, .right = -65, .weapon = 15, .left = -20, .step = .35f},
    .gather =
        {.lean = 14, .twist = 60, .stride = 25, .right = -60, .weapon = -10, .spread = 50, .rise = -.08f},
    .release = {
        .stride = 20, .right = -90, .weapon = 0, .left = -50, .spread = 45, .rise = .15f, .spin = -720}};

// The one style shared by fighters on foot (Lancer, Champion) and on horseback (Rider, Knight),
// and the one that sets `.rear`. A change here shows in four kinds, so look at it with and without
// a horse.
const Style kSpear{
    .rest = {.right = -30, .weapon = -88, .left = -10},
    .march = {.lean = 12, .right = -35, .weapon = -42, .left = -40},
    .guard = {.lean = 8, .twist = 20, .stride = 18, .right = -30, .weapon = -18, .left = -60},
    .windUp = {.lean = -6, .twist = 45, .stride = 18, .right = 35, .weapon = -8, .left = -60, .rear = 16},
    .strike = {.lean = 22, .twist = -35, .stride = 32, .right = -85, .weapon = 4, .left = 15, .step = .4f},
    .gather = {.lean = -14, .right = -165, .weapon = -90, .left = -40, .spread = 20, .rise = .5f, .rear = 48},
    .release = {.lean = 28, .twist = -35, .stride = 36, .right = -85, .weapon = 14, .left = 25, .step = .5f}};

// The bow is built on the left hand, so these poses set `.held` where the other styles set
// `.weapon`. From `.windUp` to `.strike` the left arm hardly moves (-110 to -105) while the right
// lets go (-105 to -30).
const Style kBow{
    .rest = {.right = -5, .left = -30},
    .march = {.lean = 10, .right = -10, .left = -45, .held = 20},
    .guard = {.lean = -8, .twist = 50, .stride = 16, .right = -100, .left = -105, .held = -22, .spread = 0},
    .windUp = {.lean = -14, .twist = 65, .stride = 18, .right = -105, .left = -110, .held = -32, .spread = 0},
    .strike = {.lean = -8, .twist = 60, .stride = 18, .right = -30, .left = -105, .held = -20, .spread = 14},
    .gather = {.lean = -28, .twist = 65, .stride = 26, .right = -125, .left = -130, .held = -65, .spread = 0},
    .release =
        {.lean = -22, .twist = 60, .stride = 26, .right = -20, .left = -130, .held = -60, .spread = 16},
    .shoots = true};

const Style kStaff{
    .rest = {.right = -40, .weapon = -90, .left = -8},
    .march = {.lean = 8, .right = -40, .weapon = -75, .left = 10},
    .guard = {.twist = -10, .right = -55, .weapon = -80, .left = -35},
    .windUp = {.lean = -12, .twist = 30, .right = -130, .weapon = -120, .left = -60},
    .strike = {.lean = 14, .twist = -25, .stride = 14, .right = -90, .weapon = -40, .left = 15, .step = .1f},
    .gather = {.lean = 14, .right = -60, .weapon = -85, .left = -60, .spread = -10},
    .release = {.lean = -14, .right = -160, .weapon = -90, .left = -150, .spread = 25, .rise = .45f}};

// In `.gather` both arms go up to -160 and in `.release` both come down to -75, which makes it a
// blow with both arms; `.windUp` and `.strike` use mainly the right one.
const Style kClub{
    .rest = {.lean = 4, .right = -25, .weapon = 12, .left = -18, .spread = 14},
    .march = {.lean = 8, .right = -50, .weapon = -60, .left = -20, .spread = 16},
    .guard = {.lean = 4, .stride = 12, .right = -50, .weapon = -50, .left = -35, .spread = 18},
    .windUp =
        {.lean = -14, .twist = 25, .stride = 12, .right = -160, .weapon = -150, .left = -40, .spread = 16},
    .strike = {.lean = 32, .twist = -20, .stride = 24, .right = -70, .weapon = 22, .left = 10, .step = .15f},
    .gather = {.lean = -20, .right = -160, .weapon = -130, .left = -160, .spread = 20, .rise = .45f},
    .release = {
        .lean = 42, .stride = 28, .right = -75, .weapon = 24, .left = -75, .rise = -.1f, .step = .2f}};

// ---- bodies ----

void Face(Fighter& f) {
  // Shapes take first the bone that moves them and then points in the space of the whole model.
  // `f.At(bone, offset)` gives such a point, measured from where the bone rests.
  f.Box(f.head, f.At(f.head, {0, .17f, .01f}), {.38f, .34f, .36f}, kSkin);
  for (const float x : {-.085f, .085f}) {
    // The front of the head lies at .01 + .36 / 2 = .19, so eyes at .193 sit just before it and
    // are not swallowed by the skin. `dx` is not mirrored, which keeps the corners of both eyes in
    // the same order, facing the same way.
    const auto at = [&](float dx, float y) { return f.At(f.head, {x + dx, y, .193f}); };
    f.Face(f.head, {at(.03f, .12f), at(.03f, .2f), at(-.03f, .2f), at(-.03f, .12f)}, kDark);
  }
}

void Body(Fighter& f, unsigned chest, unsigned shoulders) {
  Face(f);
  f.Box(f.body, f.At(f.body, {0, .31f, 0}), {.42f, .46f, .3f}, chest, 1.22f);
  // A Lathe's list pairs a radius with a height above the given point: this skirt is .35 wide at
  // .2 below the body's point and narrows to .27 at .08 above it.
  f.Lathe(f.body, f.At(f.body), {{.35f, -.2f}, {.27f, .08f}}, kDeepCloth);
  // At height .06 the skirt still has a radius of about .276, so a belt of .28 lies just outside
  // it and stays visible.
  f.Lathe(f.body, f.At(f.body), {{.28f, .06f}, {.28f, .14f}, {.2f, .14f}}, kGold);
  for (const auto& [arm, hand] : {std::pair{f.leftArm, f.leftHand}, {f.rightArm, f.rightHand}}) {
    f.Lathe(arm, f.At(arm), {{.09f, -.33f}, {.11f, 0}}, kCloth, 4);
    f.Lathe(arm, f.At(arm), {{.17f, -.07f}, {.13f, .08f}, {0, .12f}}, shoulders, 4);
    // Placed at the hand but bound to the arm, so a turn of the hand's bone moves only what is
    // held.
    f.Lathe(arm, f.At(hand), {{0, -.08f}, {.1f, -.04f}, {.085f, .08f}}, kSkin, 4);
  }
  // A rider's `f.legs` are those of the horse, which Horse shapes. Without this return they would
  // get trousers and boots as well.
  if (f.rides) return;
  for (const int leg : f.legs) {
    f.Lathe(leg, f.At(leg), {{.1f, -.4f}, {.13f, 0}}, kDark, 4);
    f.Box(leg, f.At(leg, {0, -.46f, .03f}), {.18f, .2f, .28f}, kLeather, .85f);
  }
}

// Apart from the legs, the points are written straight in the model's space and not measured from
// a bone, so they fit only a horse that rests where these numbers expect it.
void Horse(Fighter& f, unsigned coat, unsigned mane) {
  f.Round(f.horse, {0, .94f, -.72f}, {0, .96f, .62f}, .29f, .31f, coat);
  f.Box(f.horse, {0, 1, -.08f}, {.7f, .54f, .66f}, kCloth, .72f);
  // The cloth above reaches down to 1 - .54 / 2 = .73, so this strip edges its lower rim; it is
  // .02 wider to stand out from it.
  f.Box(f.horse, {0, .73f, -.08f}, {.72f, .07f, .68f}, kGold);
  f.Round(f.horse, {0, 1.12f, -.7f}, {0, .55f, -1.02f}, .06f, .13f, mane, 4);
  f.Round(f.neck, {0, 1, .42f}, {0, 1.58f, .78f}, .26f, .16f, coat, 5);
  f.Round(f.neck, {0, 1.58f, .68f}, {0, 1.34f, 1.2f}, .18f, .11f, coat, 4);
  f.Round(f.neck, {0, 1.2f, .27f}, {0, 1.76f, .68f}, .08f, .11f, mane, 4);
  for (const int leg : f.legs) {
    f.Lathe(leg, f.At(leg), {{.075f, -.66f}, {.15f, .05f}}, coat, 4);
    // The hoof begins at -.64, a little above the end of the leg at -.66, so no gap opens between
    // them.
    f.Lathe(leg, f.At(leg), {{.11f, -.78f}, {.08f, -.64f}}, kDark, 4);
  }
  // The rider's own legs: Body leaves them out, and bound to the horse they stay at its flanks
  // while the rider leans and twists.
  for (const float side : {-1.f, 1.f}) f.Box(f.horse, {side * .35f, .95f, .14f}, {.13f, .5f, .2f}, kDark);
}

// ---- what they wear ----

void Helmet(Fighter& f, unsigned metal, float plume) {
  f.Lathe(f.head, f.At(f.head), {{.29f, .23f}, {.25f, .38f}, {.14f, .49f}, {0, .53f}}, metal);
  f.Box(f.head, f.At(f.head, {0, .13f, -.1f}), {.46f, .26f, .24f}, kDeepCloth, .92f);
  // `plume` is the height of the plume. With .26 it is widest, about .094, at .104 above its foot.
  // The foot at .48 lies below the helmet's tip at .53, so the two join.
  f.Lathe(f.head, f.At(f.head, {0, .48f, 0}), {{0, 0}, {plume * .36f, plume * .4f}, {0, plume}}, kPlume, 4);
}

void Hat(Fighter& f, unsigned rgb) {  // wide and flat
  f.Lathe(f.head, f.At(f.head), {{.38f, .26f}, {.2f, .38f}, {.1f, .5f}}, rgb, 8);
  f.Lathe(f.head, f.At(f.head), {{.12f, .46f}, {0, .66f}}, kPlume, 4);
}

void Hood(Fighter& f) {
  f.Box(f.head, f.At(f.head, {0, .17f, -.07f}), {.46f, .38f, .34f}, kCloth);
  f.Lathe(f.head, f.At(f.head, {0, 0, -.02f}), {{.31f, .28f}, {.22f, .43f}, {0, .6f}}, kCloth);
  f.Lathe(f.head, f.At(f.head, {0, 0, -.02f}), {{.33f, .25f}, {.3f, .32f}}, kWhite);
  f.Round(f.head, f.At(f.head, {.18f, .38f, 0}), f.At(f.head, {.28f, .75f, -.22f}), .03f, .07f, kWhite, 3);
}

void LongHair(Fighter& f) {
  f.Box(f.head, f.At(f.head, {0, .14f, -.1f}), {.45f, .44f, .26f}, kHair);
  f.Lathe(f.head, f.At(f.head), {{.29f, .25f}, {.22f, .42f}, {0, .47f}}, kHair);
  f.Lathe(f.head, f.At(f.head), {{.3f, .27f}, {.285f, .33f}}, kGold);
  f.Ball(f.head, f.At(f.head, {0, .53f, -.08f}), .13f, .12f, kHair, 5);
  // A pin through the knot of hair: the ball has a radius of .13 and the pin reaches .24 to either
  // side, so .11 of it sticks out at each end.
  f.Round(f.head, f.At(f.head, {-.24f, .5f, -.08f}), f.At(f.head, {.24f, .6f, -.08f}), .03f, .03f, kGold, 4);
}

void Beard(Fighter& f) { f.Box(f.head, f.At(f.head, {0, .01f, .16f}), {.14f, .16f, .1f}, kHair, 1.9f); }

// Two mirrored halves meet in the middle, where the points lie further back than at the sides, so
// the cloth has a ridge along the back. The golden hem reuses the lower corners of the cloth; move
// them in both places or a gap opens.
void Cape(Fighter& f) {
  const auto at = [&](float x, float y, float z) { return f.At(f.cape, {x, y, z}); };
  for (const float s : {-1.f, 1.f}) {
    f.Sheet(f.cape, {at(0, 0, -.04f), at(s * .26f, 0, 0), at(s * .42f, -.8f, -.06f), at(0, -.86f, -.18f)},
            kCloth);
    f.Sheet(f.cape,
            {at(0, -.86f, -.18f), at(s * .42f, -.8f, -.06f), at(s * .44f, -.88f, -.07f), at(0, -.94f, -.19f)},
            kGold);
  }
}

void Banner(Fighter& f) {  // on the back: marks a leader from afar
  // Takes .3 off z, so that all points below are measured from a spot behind the back.
  const auto at = [&](float x, float y, float z) { return f.At(f.body, {x, y, z - .3f}); };
  f.Round(f.body, at(0, .2f, .06f), at(0, 1.95f, 0), .025f, .025f, kWood, 4);
  f.Lathe(f.body, at(0, 1.93f, 0), {{0, 0}, {.06f, .06f}, {0, .2f}}, kGold, 4);
  f.Sheet(f.body, {at(0, 1.9f, 0), at(0, 1.4f, 0), at(.07f, 1.42f, -.4f), at(.07f, 1.88f, -.4f)}, kCloth);
  // The flag's pointed end shares its edge at z = -.4 with the sheet before it; the two must
  // change together.
  f.Sheet(f.body, {at(.07f, 1.88f, -.4f), at(.07f, 1.42f, -.4f), at(-.04f, 1.62f, -.85f)}, kCloth);
  // The disc reaches from x = -.02 to .1 and the cloth hangs at about .04 there, so the disc pokes
  // through and shows on both sides.
  f.Round(f.body, at(-.02f, 1.65f, -.26f), at(.1f, 1.65f, -.24f), .12f, .12f, kGold);
}

void Quiver(Fighter& f) {
  f.Round(f.body, f.At(f.body, {-.1f, .05f, -.24f}), f.At(f.body, {.14f, .55f, -.27f}), .09f, .1f, kLeather,
          4);
  f.Round(f.body, f.At(f.body, {.14f, .55f, -.27f}), f.At(f.body, {.23f, .74f, -.28f}), .06f, .11f, kWhite,
          4);
}

// ---- what they hold ----

void Shaft(Fighter& f, float from, float to, float fromRadius, float toRadius, unsigned rgb, int sides = 4) {
  // What the right hand holds lies along z: `from` and `to` are distances from the hand, and
  // negative ones lie behind it.
  f.Round(f.rightHand, f.At(f.rightHand, {0, 0, from}), f.At(f.rightHand, {0, 0, to}), fromRadius, toRadius,
          rgb, sides);
}

void Sword(Fighter& f, float length) {
  f.Box(f.rightHand, f.At(f.rightHand, {0, 0, .11f}), {.07f, .28f, .05f}, kGold);
  // The blade starts inside the guard, which reaches from .085 to .135. Its width grows with its
  // length, from about .07 for Foot to .11 for General.
  Shaft(f, .12f, length, .085f * length, .035f, kWhite);
}

void Spear(Fighter& f, float length) {
  Shaft(f, -.62f, length, .032f, .032f, kWood, 3);
  Shaft(f, length - .2f, length, .11f, .04f, kPlume);
  // The head is added beyond `length`, so a spear of 1.45 ends at 1.83.
  Shaft(f, length, length + .38f, .075f, 0, kWhite);
}

void Shield(Fighter& f, float radius) {
  // `out` leads away from the hand and, by .4 of the way, towards -x, the left side, so the shield
  // faces forwards and outwards.
  const auto at = [&](float out) { return f.At(f.leftHand, {.04f - out * .4f, .08f, out}); };
  f.Round(f.leftHand, at(.08f), at(.13f), radius, radius, kGold, 8);
  f.Round(f.leftHand, at(.13f), at(.22f), radius * .84f, 0, kCloth, 8);
  // The boss starts inside the cone before it: at .18 the cone still measures about .37 of the
  // radius, more than the boss's .3, so its open end is hidden.
  f.Round(f.leftHand, at(.18f), at(.28f), radius * .3f, 0, kGold, 4);
}

void Bow(Fighter& f, float half, unsigned rgb) {
  for (const float side : {-1.f, 1.f}) {
    // `y` is a fraction of half the bow's length, and `side` mirrors it, so the loop makes the
    // upper and the lower limb alike.
    const auto at = [&](float y, float z) { return f.At(f.leftHand, {0, side * y * half, z}); };
    f.Round(f.leftHand, at(0, .1f), at(.55f, .04f), .045f, .04f, rgb, 3);
    f.Round(f.leftHand, at(.55f, .04f), at(1, -.2f), .04f, .025f, rgb, 3);
    // The string is part of the left hand too: it stays slightly bent at z = -.3 and does not
    // follow the right hand when that draws.
    f.Sheet(f.leftHand, {at(1, -.2f), at(0, -.3f), at(0, -.33f), at(1, -.22f)}, kWhite);
  }
}

// ---- who they are ----

void Foot(Fighter& f) { Body(f, kCloth, kSteel), Helmet(f, kSteel, .26f), Sword(f, .85f), Shield(f, .34f); }
void Lancer(Fighter& f) { Body(f, kCloth, kLeather), Hat(f, kSteel), Spear(f, 1.45f); }
void Archer(Fighter& f) { Body(f, kLeather, kCloth), Hood(f), Quiver(f), Bow(f, .62f, kWood); }
// A kind that is built with Horse must also have `rides` set in kKinds, because Body reads it to
// leave out the legs.
void Rider(Fighter& f) {
  Horse(f, kBay, kHair), Body(f, kCloth, kSteel), Helmet(f, kSteel, .3f), Spear(f, 1.4f);
}

void Leader(Fighter& f) { Body(f, kSteel, kGold), Cape(f), Banner(f); }
void General(Fighter& f) { Leader(f), Helmet(f, kGold, .45f), Beard(f), Sword(f, 1.25f), Shield(f, .36f); }
void Champion(Fighter& f) { Leader(f), Hat(f, kGold), Beard(f), Spear(f, 1.5f); }
void Knight(Fighter& f) { Horse(f, kWhite, kIron), Leader(f), Helmet(f, kGold, .45f), Spear(f, 1.6f); }
void Huntress(Fighter& f) { Leader(f), LongHair(f), Quiver(f), Bow(f, .78f, kGold); }

void Mage(Fighter& f) {
  Body(f, kWhite, kGold), Cape(f), LongHair(f);
  // The robe is bound to the body, so it hides the legs and does not swing with them. The hem
  // below starts at -.46, above the robe's end at -.48, to close the seam.
  f.Lathe(f.body, f.At(f.body), {{.46f, -.48f}, {.28f, .06f}}, kWhite, 8);
  f.Lathe(f.body, f.At(f.body), {{.5f, -.58f}, {.46f, -.46f}}, kCloth, 8);
  Shaft(f, -.7f, 1.1f, .03f, .035f, kWood);
  Shaft(f, 1, 1.16f, .04f, .15f, kGold, 5);
  // The ball's lowest point is 1.3 - .16 = 1.14, just inside the golden cup that ends at 1.16.
  f.Ball(f.rightHand, f.At(f.rightHand, {0, 0, 1.3f}), .16f, .16f, kPlume);
}

// Uses neither Body nor Face but shapes the same bones, so it takes clips like the other fighters.
// Its wider body needs the shoulders of .53 that kKinds gives it.
void Giant(Fighter& f) {
  f.Ball(f.body, f.At(f.body, {0, .36f, -.03f}), .45f, .36f, kStone, 7);
  f.Ball(f.body, f.At(f.body, {0, .06f, 0}), .3f, .24f, kDarkStone);
  f.Ball(f.body, f.At(f.body, {0, .56f, -.15f}), .32f, .2f, kMoss, 5);
  f.Lathe(f.body, f.At(f.body), {{.36f, -.26f}, {.29f, -.02f}}, kDeepCloth, 7);
  f.Lathe(f.body, f.At(f.body), {{.32f, -.04f}, {.31f, .04f}}, kGold, 7);
  f.Round(f.body, f.At(f.body, {0, .36f, .32f}), f.At(f.body, {0, .38f, .46f}), .13f, 0, kEmber, 5);
  f.Box(f.head, f.At(f.head, {0, .17f, .2f}), {.32f, .28f, .3f}, kStone, .85f);
  f.Box(f.head, f.At(f.head, {0, .04f, .25f}), {.32f, .1f, .3f}, kDarkStone, 1.15f);
  f.Box(f.head, f.At(f.head, {0, .26f, .32f}), {.32f, .05f, .08f}, kDarkStone);
  for (const float s : {-1.f, 1.f}) {
    const auto at = [&](float x, float y, float z) { return f.At(f.head, {s * x, y, z}); };
    // `s > 0` serves as an index: the left side takes leg 0 and the right side leg 1, matching the
    // arm chosen beside it.
    const int arm = s < 0 ? f.leftArm : f.rightArm, leg = f.legs[s > 0];
    f.Box(f.head, at(.075f, .195f, .33f), {.08f, .05f, .04f}, kEmber);
    f.Round(f.head, at(.11f, .06f, .39f), at(.13f, .17f, .42f), .03f, 0, kWhite, 4);
    f.Round(f.head, at(.11f, .25f, .2f), at(.29f, .35f, .22f), .07f, .055f, kWhite, 5);
    f.Round(f.head, at(.28f, .33f, .22f), at(.3f, .6f, .3f), .055f, 0, kWhite, 5);
    // Measured from the head but bound to the body: the spikes on the back stay still when the
    // head turns. This works because points are in the model's space, whichever bone they are
    // measured from.
    f.Round(f.body, at(.16f, -.05f, -.25f), at(.24f, .3f, -.45f), .11f, 0, kEmber, 4);
    f.Ball(arm, f.At(arm, {0, .03f, 0}), .23f, .2f, kDarkStone);
    f.Round(arm, f.At(arm, {s * .06f, .14f, 0}), f.At(arm, {s * .2f, .38f, 0}), .09f, 0, kStone, 4);
    f.Ball(arm, f.At(arm, {0, -.2f, 0}), .14f, .18f, kStone, 5);
    f.Ball(arm, f.At(arm, {0, -.42f, 0}), .2f, .19f, kStone);
    f.Lathe(arm, f.At(arm), {{.17f, -.32f}, {.16f, -.24f}}, kCloth);
    f.Ball(leg, f.At(leg, {s * .05f, -.2f, 0}), .16f, .24f, kStone, 5);
    f.Box(leg, f.At(leg, {s * .07f, -.46f, .04f}), {.28f, .2f, .36f}, kDarkStone, .75f);
  }
  Shaft(f, -.2f, .7f, .05f, .08f, kLeather, 5);
  Shaft(f, .55f, 1.05f, .14f, .21f, kDarkStone);
  Shaft(f, 1.05f, 1.2f, .13f, 0, kEmber);
}

// One row for each unit. `name` is also the folder's name, so it must be fit for a path. `hero`
// chooses bones moved by an Animation over baked motion, and is passed on to the clips as well.
// `style` is a reference, so it must name an object that outlives the table.
struct Kind {
  const char* name;
  void (*build)(Fighter&);
  const Style& style;
  bool hero = false, rides = false;
  float shoulders = .33f;
};

// The Giant spells out `rides` as false only to reach `shoulders` after it.
const Kind kKinds[] = {{"Foot", Foot, kSword},
                       {"Lancer", Lancer, kSpear},
                       {"Archer", Archer, kBow},
                       {"Rider", Rider, kSpear, false, true},
                       {"General", General, kSword, true},
                       {"Champion", Champion, kSpear, true},
                       {"Knight", Knight, kSpear, true, true},
                       {"Huntress", Huntress, kBow, true},
                       {"Mage", Mage, kStaff, true},
                       {"Giant", Giant, kClub, true, false, .53f}};

// ---- clips for an Animation ----

// A curve that stays near all samples with few keys.
std::string CurveJson(const std::vector<float>& samples, float seconds, float tolerance) {
  // Needs at least two samples: with a single one `last` would be 0 and the step below a division
  // by zero.
  const std::size_t last = samples.size() - 1;
  const float step = seconds / float(last);
  const auto key = [&](std::size_t i) {
    const std::size_t before = i ? i - 1 : 0, after = std::min(i + 1, last);
    // The slope between the two neighbours, or at either end between the sample and its only
    // neighbour. Samples 0, 3, 4 at steps of .1 give the middle key (4 - 0) / .2 = 20. Both
    // tangents get it, so the curve has no corner there.
    const float slope = (samples[after] - samples[before]) / (float(after - before) * step);
    return platform::CurveKey{float(i) * step, samples[i], slope, slope};
  };
  // Starts with the first sample alone and then adds a key where the curve is furthest off, until
  // no sample strays by more than the tolerance. A track that never moves therefore keeps a single
  // key.
  platform::AnimationCurve curve{{key(0)}};
  const auto error = [&](std::size_t i) { return std::abs(curve.Evaluate(float(i) * step) - samples[i]); };
  for (;;) {
    std::size_t worst = 0;
    for (std::size_t i = 0; i <= last; ++i) worst = error(i) > error(worst) ? i : worst;
    if (error(worst) <= tolerance) break;
    if (curve.keys.size() == 1) worst = last;  // a curve's second key is at its end
    // Puts the key in by its time, since the keys must stay in order while the worst sample can
    // lie anywhere.
    curve.keys.insert(std::ranges::upper_bound(curve.keys, key(worst).time, {}, &platform::CurveKey::time),
                      key(worst));
  }
  // Rounds to a tenth of the tolerance, finer than the error already allowed: with a tolerance of
  // 1, 12.34 becomes 12.3. Adding 0 turns a negative zero into a plain one, so that "-0" is not
  // written.
  const auto round = [&](float x) { return std::round(x * 10 / tolerance) * tolerance / 10 + 0.f; };
  std::string text;
  for (const platform::CurveKey& k : curve.keys) {
    // The one tangent is written twice, as the way in and the way out; `key` made them equal.
    text += fmt::format("{0}[{1:.4g}, {2:g}, {3:g}, {3:g}]", text.empty() ? "" : ", ", k.time, round(k.value),
                        round(k.inTangent));
  }
  return R"({"keys": [)" + text + "]}";
}

// Climbs from the bone to the root and names the steps, beginning with the "Body" object of the
// template. The result must match the tree that SkeletonJson and TemplateJson write, or clips and
// skin would not find their bones.
std::string PathOf(const Fighter& f, int bone) {
  const auto i = std::size_t(bone);
  return (bone == Model::kRoot ? "Body" : PathOf(f, f.bones[i].parent)) + "/" + f.names[i];
}

std::string ClipJson(const Fighter& f, const Model::Clip& clip) {
  // 30 samples a second and one more for the end: a clip of 1.2 seconds has 36 frames and 37
  // poses.
  const int frames = int(std::lround(clip.seconds * 30));
  std::vector<Pose> poses;
  // The pose is made in the list with a joint for each bone and then filled in place; `clip.pose`
  // takes the progress from 0 to 1, not seconds.
  for (int i = 0; i <= frames; ++i) clip.pose(poses.emplace_back(f.bones.size()), float(i) / float(frames));
  std::string tracks;
  // Writes three tracks, one for each axis. `part` picks the shift or the angles of a joint, so
  // the same code serves both.
  const auto add = [&](int bone, const char* field, Vec3 Joint::* part, float tolerance) {
    for (const auto& [letter, axis] : {std::pair{'x', &Vec3::x}, {'y', &Vec3::y}, {'z', &Vec3::z}}) {
      std::vector<float> samples;
      for (const Pose& pose : poses) samples.push_back(pose[std::size_t(bone)].*part.*axis);
      tracks +=
          fmt::format(R"({}  {{"path": "{}", "field": "{}.{}", "curve": {}}})", tracks.empty() ? "\n" : ",\n",
                      PathOf(f, bone), field, letter, CurveJson(samples, clip.seconds, tolerance));
    }
  };
  // Only the root gets position tracks; the other bones merely turn about their pivots. The
  // tolerance is .01 in length here and 1 in angle below.
  add(Model::kRoot, "position", &Joint::shift, .01f);
  for (int bone = 0; bone < std::ssize(f.bones); ++bone) add(bone, "angles", &Joint::angles, 1);
  return fmt::format(R"({{"name": "{}", "wrap": "{}", "tracks": [{}]}})", clip.name,
                     clip.wrap == Wrap::Loop ? "Loop" : "Once", tracks);
}

// ---- templates ----

std::string SkeletonJson(const Fighter& f, int bone, const std::string& indent) {
  // The children come first, as their text goes inside that of the bone. The loop starts at 1, so
  // bone 0 is never listed as a child.
  std::string children;
  for (int child = 1; child < std::ssize(f.bones); ++child)
    if (f.bones[std::size_t(child)].parent == bone)
      children += (children.empty() ? "\n" : ",\n") + SkeletonJson(f, child, indent + "  ");
  // Positions are relative to the parent: a bone at height 1.4 under one at .9 is written with .5.
  return fmt::format(R"({}{{"name": "{}", "position": {}{}}})", indent, f.names[std::size_t(bone)],
                     Json(f.At(bone) - f.At(f.bones[std::size_t(bone)].parent)),
                     children.empty() ? "" : R"(, "children": [)" + children + "]");
}

struct Parts {  // of a template: what differs between soldiers and heroes
  // Pieces of JSON that go into the template as they are, so they bring their own commas: `player`
  // begins with one and `skeleton` ends with one. Left empty, as for soldiers, they leave the text
  // around them valid.
  std::string player, looks, skeleton, shadow;
};

std::string TemplateJson(const Fighter& f, const Kind& kind, const Parts& parts) {
  const float wide = kind.hero ? 1.8f : 1.25f;
  // On foot the shadow is as long as it is wide. On horseback a soldier gets a long one, 1.4 by
  // 2.5, while a hero's stays even at 2.7 by 2.7.
  const Vec3 shadow = !f.rides ? Vec3{wide, wide, 1} : kind.hero ? Vec3{2.7f, 2.7f, 1} : Vec3{1.4f, 2.5f, 1};
  return fmt::format(R"({{"name": "{}", "components": [{{"class": "ShadowCaster"}}{}], "children": [
  {{"name": "Body", "components": [{}], "children": [{}
    {{"name": "ShadowPlan", "active": false, "angles": [90, 0, 0], "scale": {}, "components": [
      {{"class": "MeshFilter", "mesh": "quad"}}, {{"class": "MeshRenderer", "materials": ["Battle/Units/{}"]}}]}}]}},
  {{"name": "HitPoint", "position": {}}},
  {{"name": "ShootingPoint", "position": {}}}]}})",
                     kind.name, parts.player, parts.looks, parts.skeleton, Json(shadow), parts.shadow,
                     Json(f.At(f.body, {0, .3f, 0})), Json(f.At(f.head, {0, .1f, .5f})));
}

// Turns kinds into files below the assets folder. One palette serves the meshes of all kinds, and
// both pictures of colours are made from it at the end.
class Maker {
 public:
  explicit Maker(std::filesystem::path assets) : assets_(std::move(assets)) {}

  void Make(const Kind& kind) {
    Fighter f(kind.rides, kind.shoulders);
    kind.build(f);
    f.AddClips(kind.style, kind.hero);
    const std::string folder = fmt::format("Battle/Units/{}/", kind.name);
    std::filesystem::create_directories(assets_ / folder);
    // Written once and not for each camp: both templates use this mesh and differ in the picture
    // of colours that their material names.
    platform::ReplaceFile(assets_ / (folder + "body.mesh"), platform::ToBytes(palette_.Mesh(f)));
    for (const auto& [camp, dyes] : kCamps) {
      const Parts parts = kind.hero ? Hero(f, folder, camp) : Soldier(f, folder, camp);
      Write(folder + camp + ".template.json", TemplateJson(f, kind, parts));
    }
  }

  void WriteColors() const {
    // Each camp's picture comes from the same palette with its own dyes, which is how one mesh can
    // be worn in two colours.
    for (const auto& [camp, dyes] : kCamps)
      platform::ReplaceFile(assets_ / fmt::format("Battle/Units/{}_colors.png", camp), palette_.Png(dyes));
  }

 private:
  void Write(const std::string& path, const std::string& text) const {
    platform::ReplaceFile(assets_ / path, text + "\n");
  }

  // A soldier has no bones in its template: its motion is baked into files that both camps share,
  // read by the material and by GPUAnimation. Only the material, with the camp's colours, is the
  // camp's own.
  Parts Soldier(const Fighter& f, const std::string& folder, const std::string& camp) const {
    BakeMotion(f, assets_, folder + "baked");
    Write(folder + camp + "_look.material.json", fmt::format(R"({{"shader": "Units/Baked",
 "values": {{"_MainTex": "Battle/Units/{}_colors", "_Bones": "{}baked_bones"}}}})",
                                                             camp, folder));
    // Assets are named by their path without the ending: "Battle/Units/Foot/body" is the file
    // body.mesh. The values must follow the order of the fields in Parts.
    return {"",
            fmt::format(R"(
    {{"class": "MeshFilter", "mesh": "{0}body"}},
    {{"class": "MeshRenderer", "materials": ["{0}{1}_look"]}},
    {{"class": "GPUAnim::GPUAnimation", "animCfg": "{0}baked_clips", "_gameObject": ""}})",
                        folder, camp),
            "", "shadow"};
  }

  // A hero keeps real bones: its clips become files of curves, the template holds the skeleton,
  // and the skinned mesh lists the bones.
  Parts Hero(const Fighter& f, const std::string& folder, const std::string& camp) const {
    std::string clips, bones;
    for (const Model::Clip& clip : f.clips) {
      Write(folder + clip.name + ".clip.json", ClipJson(f, clip));
      clips += fmt::format(R"({}    "{}{}")", clips.empty() ? "\n" : ",\n", folder, clip.name);
    }
    // The list keeps the order of `f.bones`, the numbers by which shapes were bound to their
    // bones. The pivot is the bone's place at rest.
    for (int bone = 0; bone < std::ssize(f.bones); ++bone) {
      bones += fmt::format(R"({}      {{"object": "{}", "pivot": {}}})", bone ? ",\n" : "\n", PathOf(f, bone),
                           Json(f.At(bone)));
    }
    return {R"(, {"class": "Animation", "clips": [)" + clips + "]}",
            fmt::format(R"(
    {{"class": "SkinnedMeshRenderer", "mesh": "{}body", "materials": ["Battle/Units/{}_hero"],
     "bones": [{}]}})",
                        folder, camp, bones),
            "\n" + SkeletonJson(f, Model::kRoot, "    ") + ",", camp + "_ring"};
  }

  const std::filesystem::path assets_;
  Palette palette_;
};

}  // namespace

int main(int count, char** arguments) {
  // The comma operator prints the usage and then returns 2.
  if (count != 2) return std::cerr << "usage: armies ASSETS_FOLDER\n", 2;
  Maker maker(arguments[1]);
  for (const Kind& kind : kKinds) maker.Make(kind);
  // Must come last: written sooner, the pictures could lack colours that a later kind brings into
  // the palette.
  maker.WriteColors();
}
