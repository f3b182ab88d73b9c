/*
 * Turns a way across the x-y plane into a clip and a mirroring for a flip-book unit, and can start
 * clips at a random frame. OnCreate fixes the direction type, from which RefreshInfo derives the
 * step in degrees and a shared table of directions; CalculateSpriteDir throws until that table is
 * there. PlayForPos sends the way through CalculateSpriteDir, sets the flip and plays the clip
 * whose place in the package matches the direction's letter. RandomPlayFirstFrameAnim2D works
 * apart from this, on the player's own play event.
 */
#include "presentation/animation/role_direction.h"

#include <array>
#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "base/random.h"

using platform::Vec3;
using namespace RazavOvudodaze2V;

namespace {

constexpr double kRadians = std::numbers::pi / 180;

// Both ends count, hence `count - 1`: 5 directions over 180 degrees are 45 apart. 16 over 360 are
// 24 apart, and there the first and the last both point down.
float StepOf(int count) {
  const bool round = count == RoleDirectionAnim::DIRECTION_COUNT_16;
  return (round ? RoleDirectionAnim::ANGLE360 : RoleDirectionAnim::ANGLE180) / float(count - 1);
}

std::span<const DirectionInfo> DirectionsOf(int count) {
  // One table for each count, filled on first use and then shared by all components. Their spans
  // stay valid because a full table doesn't grow again.
  static std::array<std::vector<DirectionInfo>, RoleDirectionAnim::DIRECTION_COUNT_16 + 1> directionInfos;
  std::vector<DirectionInfo>& table = directionInfos[std::size_t(count)];
  for (int i = int(table.size()); i < count; ++i) {
    const double angle = (StepOf(count) * float(i) - 90) * kRadians;
    const float x = float(std::cos(angle)), y = float(std::sin(angle));
    // Down and up are their own mirror images, so only the entries between them get a twin: in a
    // set of 5, entry 1 at -45 degrees also serves -135.
    const bool twin = count % 2 == 1 && i != 0 && i != count - 1;
    table.push_back({char('a' + i), twin, {x, y, 0}, twin ? Vec3{-x, y, 0} : Vec3{}});
  }
  return table;
}

float SignedAngle(Vec3 from, Vec3 to) {  // in degrees; 0 when a vector has no length, or holds NaN
  const double cross = double(to.y) * from.x - double(to.x) * from.y;
  const double dot = double(to.x) * from.x + double(to.y) * from.y;
  const float angle = float(std::atan2(std::abs(cross), dot) / kRadians);
  // hypot gives infinity even when its other argument is NaN, so the angle needs a NaN test of its
  // own.
  if (!(std::hypot(cross, dot) >= 1e-15) || std::isnan(angle)) return 0;
  return cross >= 0 ? angle : -angle;
}

}  // namespace

int RoleDirectionAnim::GetDirectionTypeCount(eDirectionType type) {
  constexpr int kCounts[] = {DIRECTION_COUNT_3, DIRECTION_COUNT_5, DIRECTION_COUNT_7, DIRECTION_COUNT_9,
                             DIRECTION_COUNT_16};
  // A negative value becomes a huge index in the cast, and so falls back to 5 as well.
  return std::size_t(type) < std::size(kCounts) ? kCounts[std::size_t(type)] : DIRECTION_COUNT_5;
}

void RoleDirectionAnim::OnCreate() {
  if (!animation2D) animation2D = object->Get<Animation2D>();
  // RefreshInfo works from this copy, and needs the player found above if there is a default
  // package.
  _direction = _directionType;
  RefreshInfo();
}

void RoleDirectionAnim::RefreshInfo() {
  const int count = GetDirectionTypeCount(_direction);
  aveAngle = StepOf(count);
  directionInfoList = DirectionsOf(count);
  if (defaultPackage) InitDirection(defaultPackage);
}

void RoleDirectionAnim::InitDirection(platform::Shared<ClipPackage> package) {
  animation2D->RemoveAllPackage();
  animation2D->AddPackage(std::move(package));
  // PlayForPos finds clips by position, so the package must list them in the order of the
  // directions, down first.
  _clipDataChars = animation2D->animations;
}

DirectionInfo RoleDirectionAnim::CalculateSpriteDir(Vec3 targetPos, Vec3 sourcePos,
                                                    platform::Out<bool> isFlip,
                                                    platform::Out<float> zAngle) const {
  if (directionInfoList.empty()) throw std::logic_error("RoleDirectionAnim has never been active");
  const Vec3 way = targetPos - sourcePos;
  const bool round = _direction == eDirectionType::thirty, left = way.x < 0;
  const float fromDown = std::abs(SignedAngle({0, -1, 0}, way));
  // Due left in a set of 16: fromDown is 90, (360 - 90) / 24 = 11.25, so entry 11, at 174 degrees,
  // and `zAngle` is 6. In a set of 5, left and right both give 90 / 45 = 2 and differ only in the
  // flip. No movement gives entry 0, down.
  const float steps = (round && left ? ANGLE360 - fromDown : fromDown) / aveAngle;
  const DirectionInfo& info = directionInfoList[std::size_t(std::nearbyint(steps))];  // halves go to even
  isFlip = !round && left;
  zAngle = !round && way.x == 0
               ? 0
               : SignedAngle(!round && left && info.isFlip ? info.flipDirVec : info.dirVec, way);
  return info;
}

void RoleDirectionAnim::PlayForPos(float end_x, float end_y, float start_x, float start_y) {
  bool isFlip;
  float zAngle;
  const auto clip =
      std::size_t(CalculateSpriteDir({end_x, end_y, 0}, {start_x, start_y, 0}, isFlip, zAngle).dirChar - 'a');
  // The flip is set even if the new direction has no clip.
  animation2D->SetFlip(isFlip ? FilpDirection::Horizontal : FilpDirection::None);
  if (clip < _clipDataChars.size() && _clipDataChars[clip]) animation2D->Play(_clipDataChars[clip]);
}

void RandomPlayFirstFrameAnim2D::OnCreate() {
  if (!animation2D) animation2D = object->Get<Animation2D>();
  if (animation2D) animation2D->OnPlayAnimation += {this, &RandomPlayFirstFrameAnim2D::OnPlayAnimation};
}

void RandomPlayFirstFrameAnim2D::OnDestroy() {
  if (animation2D) animation2D->OnPlayAnimation -= {this, &RandomPlayFirstFrameAnim2D::OnPlayAnimation};
}

void RandomPlayFirstFrameAnim2D::OnPlayAnimation(Clip clip) {
  // An empty clip has no frame to choose from.
  if (animation2D && clip->FrameCount() > 0)
    animation2D->SetCurrentFrameIndex(platform::Random::Below(0, clip->FrameCount()));
}

DESCRIBE_ENUM(eDirectionType, three, five, seven, nine, thirty, end)
DESCRIBE(DirectionInfo) { FIELDS(dirChar, isFlip, dirVec, flipDirVec); }
DESCRIBE(RoleDirectionAnim, platform::Component) {
  FIELDS(IgnoreRotation, _directionType, animation2D, defaultPackage);
  METHODS(GetDirectionTypeCount, RefreshInfo, InitDirection, CalculateSpriteDir, PlayForPos, PlayAnimation,
          Stop);
}
DESCRIBE(RandomPlayFirstFrameAnim2D, platform::Component) { FIELDS(animation2D); }
