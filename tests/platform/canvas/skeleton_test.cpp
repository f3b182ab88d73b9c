#include <cmath>

#include "base/json.h"
#include "platform/canvas/skeleton_graphic.h"
#include "stage.h"

namespace platform {
namespace {

constexpr std::string_view kFigure = R"({
  "bones": [{"name": "arm", "position": [10, 0]}, {"name": "hand", "parent": "arm", "position": [20, 0]}],
  "slots": [{"name": "glove", "bone": "hand", "color": [1, 1, 1, 0.5]}],
  "animations": [
    {"name": "wave", "length": 2, "curves": [
      {"of": "arm", "value": "Angle", "curve": {"keys": [{"time": 0}, {"time": 1, "value": 90}]}}]},
    {"name": "grasp", "curves": [
      {"of": "hand", "value": "X", "curve": {"keys": [{"time": 0}, {"time": 1, "value": 5}]}},
      {"of": "hand", "value": "Height", "curve": {"keys": [{"time": 0, "value": 3}]}},
      {"of": "glove", "value": "Alpha", "curve": {"keys": [{"time": 0, "value": 0.4}]}},
      {"of": "glove", "value": "Picture", "curve": {"keys": [{"time": 0}, {"time": 1, "value": 1}]}}]}]})";

class Skeletons : public Stage {
 protected:
  Skeletons() {
    Load();
    graphic->skeleton = skeleton;
  }

  void Load() {
    ReadJson(kFigure, TypeOf<Skeleton>(), skeleton.Get());
    const auto texture = Make<Texture>(8, 2);
    for (const float x : {0.f, 4.f}) {
      const auto picture = Make<Sprite>();
      picture->texture = texture;
      picture->part = {x, 0, 4, 2};
      picture->pivot = {0, 0};
      skeleton->slots[0].pictures.push_back(picture);
    }
    skeleton->OnAfterLoad();
  }

  // The glove's lower left corner, its height, where its picture begins, and its alpha.
  std::string Glove() const {
    const UiVertices& corners = graphic->GetMesh().vertices;
    if (corners.empty()) return "none";
    const Vec3 at = corners[0].position, up = corners[1].position - at;
    char text[80];
    std::snprintf(text, sizeof text, "%.0f,%.0f %.0f %g %.1f", at.x, at.y, Length(up), corners[0].uv.x,
                  corners[0].color.a / 255.);
    return text;
  }

  const Shared<Skeleton> skeleton = Make<Skeleton>();
  const Ref<SkeletonGraphic> graphic = SceneObject::Create("figure", canvas->object)->Add<SkeletonGraphic>();
};

TEST_F(Skeletons, BonesCarryPicturesAndAllTracksActTogether) {
  Frame();
  EXPECT_EQ(Glove(), "30,0 2 0 0.5");
  EXPECT_TRUE(graphic->Play(0, "wave", true));
  Frame(1);
  EXPECT_EQ(Glove(), "10,20 2 0 0.5");
  Frame(1.5);  // a round is over
  EXPECT_EQ(Glove(), "24,14 2 0 0.5");
  EXPECT_TRUE(graphic->Play(1, "grasp", false));
  Frame(4.5);
  EXPECT_EQ(Glove(), "10,25 6 0.5 0.2") << "the one stays at its end, the other has begun again";
  EXPECT_FALSE(graphic->Play(1, "jump", false));
  EXPECT_THROW(graphic->Play(-1, "wave", false), std::out_of_range);
  graphic->Play(1, "grasp", false);
  graphic->tracks[0].trackTime = std::nanf("");
  Frame(0);
  EXPECT_EQ(Glove(), "30,0 6 0 0.2");
}

TEST_F(Skeletons, ShowChangesAtOnceAndNothingOfALostTexture) {
  skeleton->slots[0].pictures.resize(1);
  skeleton->animations[1].curves[3].curve.keys = {{0, .49999997f}};  // plus .5, a float rounds to 1
  graphic->Play(0, "grasp", false);
  Frame();
  EXPECT_EQ(Glove(), "30,0 6 0 0.2");
  graphic->tracks.clear();
  skeleton->bones[0].position.x = 50;
  graphic->SetColor({1, 1, 1, .6f});
  Frame();
  EXPECT_EQ(Glove(), "70,0 2 0 0.3");
  skeleton->GetTexture()->Destroy();
  Frame();
  EXPECT_EQ(Glove(), "none");
}

TEST_F(Skeletons, NameOnlyWhatIsThere) {
  const std::function<void()> spoil[] = {
      [&] { skeleton->bones[0].parent = "hand"; },  // a bone that comes later
      [&] { skeleton->slots[0].bone = "leg"; },
      [&] { skeleton->animations[1].curves[0].of = "glove"; },
      [&] { skeleton->slots[0].pictures[1]->texture = Make<Texture>(1, 1); },
  };
  for (const auto& act : spoil) {
    act();
    EXPECT_THROW(skeleton->OnAfterLoad(), std::runtime_error);
    graphic->Play(1, "grasp", true);
    Frame();  // draws what is left
    Load();
  }
}

}  // namespace
}  // namespace platform
