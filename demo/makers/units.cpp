// Makes the units: a baked soldier with three clips, and a scout drawn as a flip-book in five directions.
//   ninja -C build units && build/units demo/assets
#include <iostream>

#include "baking.h"

using namespace baking;
using platform::Bitmap, platform::Color, platform::Color32;

namespace {

// Colours are written as 0xRRGGBB. The cloth's colour is left out here because each figure passes
// its own to the constructor.
constexpr unsigned kSkin = 0xE8B48C, kSteel = 0xC4CCD6, kLeather = 0x6B4628, kGold = 0xE6B84A,
                   kDark = 0x2E2A30;

// The constructor builds the body from boxes, each tied to one bone, and the clips then move only
// bones. Arms and head hang from the body and follow its lean, while the legs hang from the root
// and do not.
struct Figure : Model {  // a person, 1.7 high
  int body, head, leftArm, rightArm, leftLeg, rightLeg;

  explicit Figure(unsigned cloth) {
    body = AddBone(kRoot, {0, .7f, 0});
    head = AddBone(body, {0, 1.24f, 0});
    Box(body, {0, .98f, 0}, {.4f, .52f, .28f}, cloth, 1.2f);
    Box(body, {0, .66f, 0}, {.5f, .2f, .36f}, cloth, .82f);
    Box(body, {0, .78f, 0}, {.44f, .07f, .32f}, kLeather);
    Box(head, {0, 1.4f, 0}, {.32f, .32f, .3f}, kSkin);
    for (const float side : {-1.f, 1.f}) {
      // The conditional picks the member to set, so one pass of the loop fills the left bone (side
      // -1) and the next the right one, and `arm` keeps the same index for the boxes below.
      const int arm = (side < 0 ? leftArm : rightArm) = AddBone(body, {side * .31f, 1.17f, 0});
      const int leg = (side < 0 ? leftLeg : rightLeg) = AddBone(kRoot, {side * .12f, .62f, 0});
      const float eye = side * .075f;
      Face(head,
           {{eye + .025f, 1.38f, .152f},
            {eye + .025f, 1.44f, .152f},
            {eye - .025f, 1.44f, .152f},
            {eye - .025f, 1.38f, .152f}},
           kDark);
      Box(arm, {side * .31f, 1.05f, 0}, {.13f, .34f, .15f}, cloth, 1.25f);
      Box(arm, {side * .31f, .81f, 0}, {.12f, .14f, .13f}, kSkin);
      Box(leg, {side * .12f, .41f, 0}, {.15f, .42f, .17f}, kDark);
      Box(leg, {side * .12f, .1f, .03f}, {.18f, .2f, .27f}, kLeather, .85f);
    }
  }

  void AddRun() {
    // The clip keeps a pointer to this figure, so the figure must stay where it is for as long as
    // its clips are played.
    AddClip("run", .6f, Wrap::Loop, [this](Pose& pose, float part) {
      const float stride = Wave(part);
      // The absolute value gives two bobs in a loop, one for each step, and keeps the shift from
      // sinking below -.05.
      pose[kRoot].shift.y = std::abs(Wave(part + .25f)) * .07f - .05f;
      pose[std::size_t(body)].angles = {10, stride * -8, 0};
      pose[std::size_t(leftLeg)].angles.x = stride * 42;
      pose[std::size_t(rightLeg)].angles.x = stride * -42;
      // Each arm swings against the leg on its side. At stride 1 the left leg is at 42 and the
      // left arm at -45; at stride -1 they are at -42 and 5.
      pose[std::size_t(leftArm)].angles.x = stride * -25 - 20;
      pose[std::size_t(rightArm)].angles.x = stride * 30 - 35;
    });
  }
};

// The clips refer to the local figure and to `joint`, so Bake has to run before this function
// returns.
void MakeSoldier(const std::filesystem::path& assets) {
  Figure f(0xE4E0D8);  // pale, so that a tint makes it any side's
  f.Round(f.head, {0, 1.47f, 0}, {0, 1.62f, 0}, .25f, .19f, kSteel);
  f.Round(f.head, {0, 1.62f, 0}, {0, 1.76f, 0}, .19f, 0, kSteel);
  f.Round(f.leftArm, {-.3f, .92f, .1f}, {-.33f, .92f, .16f}, .3f, .27f, kLeather, 8);
  f.Round(f.leftArm, {-.33f, .92f, .16f}, {-.37f, .92f, .24f}, .1f, 0, kGold);
  f.Box(f.rightArm, {.31f, .81f, .1f}, {.05f, .22f, .04f}, kGold);
  f.Round(f.rightArm, {.31f, .81f, .12f}, {.31f, .81f, .85f}, .055f, .015f, kSteel, 4);
  const auto joint = [](Pose& pose, int bone) -> Vec3& { return pose[std::size_t(bone)].angles; };
  f.AddClip("idle", 2, Wrap::Loop, [&](Pose& pose, float part) {
    pose[std::size_t(f.body)].shift.y = Wave(part) * .012f;
    joint(pose, f.head).y = Wave(part + .2f) * 10;
    joint(pose, f.rightArm).x = Wave(part) * 3 - 25;
  });
  f.AddRun();
  f.AddClip("attack", .8f, Wrap::Once, [&](Pose& pose, float part) {
    // With Ease going from 0 to 1 between its bounds, `raised` peaks at .4 and is gone by .55,
    // just as `struck` becomes full. The right arm thus goes from -25 to -150, down to -5, and
    // back to -25 at the end.
    const float raised = Ease(part, 0, .4f) - Ease(part, .4f, .55f),
                struck = Ease(part, .4f, .55f) - Ease(part, .7f, 1);
    joint(pose, f.rightArm).x = -25 - raised * 125 + struck * 20;
    joint(pose, f.body) = {struck * 20 - raised * 8, raised * 22 - struck * 25, 0};
    joint(pose, f.leftLeg).x = struck * 18;
    joint(pose, f.rightLeg).x = struck * -24;
  });
  Bake(f, assets, "Units/soldier");
}

// ---- the flip-book ----

constexpr int kCell = 64, kFine = 4;  // pixels of a frame; samples along each
// kFeet is the height of the model's origin as a share of the cell, about 9 of 64 pixels.
// Photograph places the model by it and the sprites' pivots repeat it, so a unit stands on its
// position.
constexpr float kPixelsPerUnit = 30, kFeet = .14f;

// The posed model as seen from the front and a little above, in samples.
std::vector<Color> Photograph(const Model& model, const std::vector<Move>& moves, float heading) {
  constexpr int kSide = kCell * kFine;
  // The right factor applies first: the model turns to its heading, and only then is the view
  // tilted, by the same angle for every direction.
  const Quat view = platform::FromEuler({-25, 0, 0}) * platform::FromEuler({0, heading, 0});
  std::vector<Color> samples(kSide * kSide, Color{0, 0, 0, 0});
  std::vector<float> depths(samples.size(), 1e9f);
  for (std::size_t first = 0; first < model.triangles.size(); first += 3) {
    const Model::Vertex& vertex = model.vertices[model.triangles[first]];
    // The first corner's bone, normal and colour serve the whole triangle, so its three corners
    // must share them.
    const Move& move = moves[std::size_t(vertex.bone)];
    const auto corner = [&](std::size_t i) {
      return view * move(model.vertices[model.triangles[first + i]].position) * (kPixelsPerUnit * kFine) +
             Vec3{kSide * .5f, kSide * kFeet, 0};
    };
    const Vec3 a = corner(0), b = corner(1), c = corner(2);
    const float area = Cross(b - a, c - a).z;
    // This is twice the signed area. Triangles facing away are dropped along with those seen
    // edge-on, whose zero area would be divided by below.
    if (area >= 0) continue;
    // The light's direction is fixed in view space, so a figure is lit from the same side of the
    // picture whatever its heading. The factor runs from .62 to about 1.12.
    const float light =
        .62f + .5f * std::max(0.f, Dot(view * (move.turn * vertex.normal), {-.4f, .65f, -.65f}));
    Color color = platform::ToColor(model.colors[vertex.color]) * light;
    // Shrink counts covered samples by adding up their alpha, so each must hold exactly 1.
    color.a = 1;
    for (std::size_t i = 0; i < samples.size(); ++i) {
      const Vec3 p{float(i % kSide), float(i / kSide), 0};
      // These are the weights of a, b and c, which sum to 1. The area is negative here, so
      // dividing by it makes all three positive inside the triangle.
      const float u = Cross(c - b, p - b).z / area, v = Cross(a - c, p - c).z / area, w = 1 - u - v;
      const float depth = a.z * u + b.z * v + c.z * w;
      // Smaller z is nearer. At equal depth the triangle drawn first stays.
      if (u >= 0 && v >= 0 && w >= 0 && depth < depths[i]) depths[i] = depth, samples[i] = color;
    }
  }
  return samples;
}

void Shrink(const std::vector<Color>& samples, Bitmap& sheet, int left, int bottom) {
  for (int y = 0; y < kCell; ++y) {
    for (int x = 0; x < kCell; ++x) {
      Color sum{0, 0, 0, 0};
      for (int i = 0; i < kFine * kFine; ++i)
        sum = sum + samples[std::size_t((y * kFine + i / kFine) * kCell * kFine + x * kFine + i % kFine)];
      // The sum's alpha is the number of covered samples. Dividing by it rather than by 16 keeps
      // outlines from darkening: with 4 of 16 covered, the colour is the mean of those 4 and alpha
      // is .25. The lower bound of 1 is for empty pixels.
      Color pixel = sum * (1 / std::max(sum.a, 1.f));
      pixel.a = sum.a / (kFine * kFine);
      sheet.pixels[std::size_t((bottom + y) * sheet.width + left + x)] = platform::ToColor32(pixel);
    }
  }
}

void MakeScout(const std::filesystem::path& assets) {
  constexpr int kDirections = 5, kFrames = 6;
  Figure f(0x4E9A48);
  f.Round(f.head, {0, 1.54f, 0}, {0, 1.6f, 0}, .32f, .22f, 0x35702F);
  f.Round(f.head, {0, 1.6f, 0}, {0, 1.82f, -.06f}, .2f, 0, 0x35702F);
  f.Box(f.body, {0, 1, -.24f}, {.32f, .38f, .18f}, kLeather);
  f.AddRun();

  const auto write = [&](const std::string& name, const std::string& bytes) {
    platform::ReplaceFile(assets / "Units" / name, bytes);
  };
  Bitmap sheet{kCell * kFrames, kCell * kDirections,
               std::vector<Color32>(kCell * kCell * kFrames * kDirections)};
  std::string sprites, clips;
  for (int row = 0; row < kDirections; ++row) {  // from down over right to up
    const char letter = char('a' + row);
    std::string frames;
    for (int frame = 0; frame < kFrames; ++frame) {
      // Headings go 180, 135, 90, 45, 0. Frames are taken at 0, 1/6 and on to 5/6, since part 1
      // would repeat the first one. The run must be the figure's first clip.
      Shrink(Photograph(f, f.Posed(f.clips[0], float(frame) / kFrames), float(180 - 45 * row)), sheet,
             frame * kCell, row * kCell);
      sprites += fmt::format(
          R"({0}  {{"name": "{1}{2}", "part": [{3}, {4}, {5}, {5}], "pivot": [0.5, {6}], "pixelsPerUnit": {7}}})",
          sprites.empty() ? "\n" : ",\n", letter, frame, frame * kCell, row * kCell, kCell, kFeet,
          kPixelsPerUnit);
      frames += fmt::format(R"({}"Units/scout_frames:{}{}")", frame ? ", " : "", letter, frame);
    }
    // Six frames at 10 a second last .6 seconds, the length of the run clip they were taken from.
    write(fmt::format("scout_{}.data.json", letter),
          R"({"class": "RazavOvudodaze2V::SpriteClipData", "FPS": 10, "LoopMode": true,)"
          "\n \"Frames\": [" +
              frames + "]}\n");
    clips += fmt::format(R"({}"Units/scout_{}")", row ? ", " : "", letter);
  }
  write("scout_frames.png", platform::EncodePng(sheet));
  write("scout_frames.picture.json", R"({"sprites": [)" + sprites + "]}\n");
  write("scout_run.data.json", R"({"class": "RazavOvudodaze2V::ClipPackage", "clips": [)" + clips + "]}\n");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: units ASSETS_FOLDER\n", 2;
  MakeSoldier(arguments[1]);
  MakeScout(arguments[1]);
}
