#include "platform/canvas/skeleton.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

#include "base/methods.h"

namespace platform {
namespace {

// What the playing curves change on one bone or slot, indexed by SkeletonValue.
using Changes = std::array<float, 10>;
constexpr Changes kRest{0, 0, 0, 1, 1, 1, 1, 1, 1, 0};

bool MovesBone(SkeletonValue value) { return value <= SkeletonValue::Height; }
bool Adds(SkeletonValue value) { return value <= SkeletonValue::Angle; }

template <class T>
std::size_t IndexOf(const std::vector<T>& all, std::string_view name) {  // all.size() when there is none
  return std::size_t(std::ranges::find(all, name, &T::name) - all.begin());
}

void Check(bool found, std::string_view by, std::string_view name) {
  if (!found)
    throw std::runtime_error(std::string(by) + " names \"" + std::string(name) + "\", which is not there");
}

const Sprite* PictureAt(const SkeletonSlot& slot, float choice) {  // null: no picture
  const bool exists = choice > -.5f && choice < float(slot.pictures.size()) - .5f;
  return exists ? slot.pictures[std::size_t(std::lround(choice))].Get() : nullptr;
}

void AddPicture(UiMesh& mesh, const Sprite& picture, const Matrix& place, Color32 color) {
  const Area uv = picture.OuterUv();
  const Vec2 low = Vec2{picture.padding.left, picture.padding.bottom} - picture.Size() * picture.pivot,
             high = low + picture.part.Size();
  UiVertex* to = mesh.AddQuads(1);
  const auto corner = [&](float x, float y, float u, float v) {
    *to++ = {place * Vec3{x, y}, color, {u, v}, {}};
  };
  corner(low.x, low.y, uv.x, uv.y);
  corner(low.x, high.y, uv.x, uv.MaxY());
  corner(high.x, high.y, uv.MaxX(), uv.MaxY());
  corner(high.x, low.y, uv.MaxX(), uv.y);
}

}  // namespace

float SkeletonAnimation::Length() const {
  if (length > 0) return length;
  float last = 0;
  for (const SkeletonCurve& one : curves) last = std::max(last, one.curve.Length());
  return last;
}

const SkeletonAnimation* Skeleton::Find(std::string_view animation) const {
  const auto found = std::ranges::find(animations, animation, &SkeletonAnimation::name);
  return found == animations.end() ? nullptr : &*found;
}

Shared<Texture> Skeleton::GetTexture() const {
  for (const SkeletonSlot& slot : slots) {
    for (const Shared<Sprite>& picture : slot.pictures)
      if (picture) return picture->texture;
  }
  return nullptr;
}

void Skeleton::OnAfterLoad() {
  const Shared<Texture> texture = GetTexture();
  for (std::size_t i = 0; i < bones.size(); ++i)
    Check(bones[i].parent.empty() || IndexOf(bones, bones[i].parent) < i, "the bone " + bones[i].name,
          bones[i].parent);
  for (const SkeletonSlot& slot : slots) {
    Check(IndexOf(bones, slot.bone) < bones.size(), "the slot " + slot.name, slot.bone);
    for (const Shared<Sprite>& picture : slot.pictures)
      if (picture && picture->texture != texture)
        throw std::runtime_error("the pictures of the slot " + slot.name + " lie in another texture");
  }
  for (const SkeletonAnimation& animation : animations) {
    for (const auto& [of, value, curve] : animation.curves) {
      const bool found =
          MovesBone(value) ? IndexOf(bones, of) < bones.size() : IndexOf(slots, of) < slots.size();
      Check(found, "the animation " + animation.name, of);
    }
  }
}

void Skeleton::Draw(std::span<const SkeletonTrack> tracks, Color color, UiMesh& mesh) const {
  // Names are looked up each time: there are a dozen, and scripts may have changed them. The extra last
  // elements are for names that don't exist.
  std::vector<Changes> ofBones(bones.size() + 1, kRest), ofSlots(slots.size() + 1, kRest);
  for (const SkeletonTrack& track : tracks) {
    const SkeletonAnimation* animation = Find(track.animation);
    if (!animation) continue;
    for (const auto& [of, value, curve] : animation->curves) {
      Changes& changes = MovesBone(value) ? ofBones[IndexOf(bones, of)] : ofSlots[IndexOf(slots, of)];
      float& number = changes[std::size_t(value)];
      const float change = curve.Evaluate(track.trackTime);
      number = value == SkeletonValue::Picture ? change : Adds(value) ? number + change : number * change;
    }
  }

  std::vector<Matrix> places;
  for (const SkeletonBone& bone : bones) {
    const auto& [x, y, angle, width, height, r, g, b, a, picture] = ofBones[places.size()];
    const std::size_t parent = bone.parent.empty() ? places.size() : IndexOf(bones, bone.parent);
    places.push_back(Placed(parent < places.size() ? places[parent] : Matrix(),
                            {bone.position.x + x, bone.position.y + y}, FromEuler({0, 0, bone.angle + angle}),
                            {bone.scale.x * width, bone.scale.y * height, 1}));
  }
  const Shared<Texture> texture = GetTexture();
  if (!texture) return;
  for (std::size_t i = 0; i < slots.size(); ++i) {
    const auto& [x, y, angle, width, height, r, g, b, a, choice] = ofSlots[i];
    const std::size_t bone = IndexOf(bones, slots[i].bone);
    const Sprite* picture = PictureAt(slots[i], choice);
    if (bone < places.size() && picture && picture->texture == texture)
      AddPicture(mesh, *picture, places[bone], ToColor32(slots[i].color * Color{r, g, b, a} * color));
  }
}

DESCRIBE_ENUM(SkeletonValue, X, Y, Angle, Width, Height, Red, Green, Blue, Alpha, Picture)
DESCRIBE(SkeletonBone) { FIELDS(name, parent, position, angle, scale); }
DESCRIBE(SkeletonSlot) { FIELDS(name, bone, pictures, color); }
DESCRIBE(SkeletonCurve) {
  FIELDS(of, value, curve);
  RANGE(value, 0, 9);
}
DESCRIBE(SkeletonAnimation) {
  FIELDS(name, length, curves);
  METHODS(Length);
}
DESCRIBE(SkeletonTrack) { FIELDS(animation, trackTime, loop); }
DESCRIBE(Skeleton, DataAsset) { FIELDS(bones, slots, animations); }

}  // namespace platform
