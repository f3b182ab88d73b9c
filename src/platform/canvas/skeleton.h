// A figure of flat pictures on bones, and its animations: an asset.
//   {"class": "Skeleton",
//    "bones": [{"name": "body"}, {"name": "head", "parent": "body", "position": [0, 40]}],
//    "slots": [{"name": "face", "bone": "head", "pictures": ["UI/hero:face", "UI/hero:blink"]}],
//    "animations": [{"name": "idle", "length": 3, "curves": [
//      {"of": "head", "value": "Angle", "curve": {"keys": [{"time": 0}, {"time": 1.5, "value": 4}]}}]}]}
// A parent stands before its bones, and slots are drawn in their order. A picture has its pivot on its bone;
// all lie in one texture, whose pixels are the unit. Angles are degrees, counter-clockwise.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/assets/data_assets.h"
#include "platform/gpu/sprite.h"
#include "platform/gpu/ui_mesh.h"
#include "platform/motion/curve.h"

namespace platform {

struct SkeletonBone {
  std::string name, parent;  // parent: empty for the figure's own place
  Vec2 position;
  float angle = 0;
  Vec2 scale{1, 1};
};

struct SkeletonSlot {
  std::string name, bone;
  std::vector<Shared<Sprite>> pictures;  // the first is shown, unless an animation chooses another
  Color color;
};

// What a curve changes: the first five values on a bone, the others on a slot. All playing curves act
// together: places and angles are added to the figure's resting pose, sizes and colours multiplied with it.
enum class SkeletonValue : int { X, Y, Angle, Width, Height, Red, Green, Blue, Alpha, Picture };

struct SkeletonCurve {
  std::string of;  // the bone or slot
  SkeletonValue value = SkeletonValue::X;
  AnimationCurve curve;  // for Picture, the nearest index; without a picture there, the slot is empty
};

struct SkeletonAnimation {
  std::string name;
  float length = 0;  // seconds; 0: to the last key
  std::vector<SkeletonCurve> curves;

  float Length() const;
};

struct SkeletonTrack {  // an animation that plays
  std::string animation;
  float trackTime = 0;  // seconds since the animation, or its current loop, began
  bool loop = true;  // otherwise it stays at its end
};

class Skeleton : public DataAsset {
 public:
  std::vector<SkeletonBone> bones;
  std::vector<SkeletonSlot> slots;
  std::vector<SkeletonAnimation> animations;

  const SkeletonAnimation* Find(std::string_view animation) const;  // null when there is none
  Shared<Texture> GetTexture() const;  // shared by all pictures; may be null
  void Draw(std::span<const SkeletonTrack> tracks, Color color, UiMesh& mesh) const;

  void OnAfterLoad() override;  // throws for unknown names, and pictures of several textures
};

}  // namespace platform
