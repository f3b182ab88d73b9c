// Flip-book units that face where they go. A package holds one clip for each direction, from down over right
// to up, and the left side is the right one mirrored; only a set of 16 goes all the way round.
#pragma once

#include <span>

#include "presentation/animation/animation_2d.h"

enum class eDirectionType { three, five, seven, nine, thirty, end };  // thirty has 16; end counts as five

struct DirectionInfo {
  char dirChar = 'a';  // 'a' is the first clip
  bool isFlip = false;  // mirrored, the clip also serves `flipDirVec`
  platform::Vec3 dirVec, flipDirVec;
};

class RoleDirectionAnim : public platform::Component {
 public:
  static constexpr float ANGLE360 = 360, ANGLE180 = 180;
  static constexpr int DIRECTION_COUNT_3 = 3, DIRECTION_COUNT_5 = 5, DIRECTION_COUNT_7 = 7,
                       DIRECTION_COUNT_9 = 9, DIRECTION_COUNT_16 = 16;

  bool IgnoreRotation = false;  // only scripts read it
  eDirectionType _directionType = eDirectionType::end;  // read once, at creation
  platform::Ref<RazavOvudodaze2V::Animation2D> animation2D;  // null: the one on this object
  platform::Shared<RazavOvudodaze2V::ClipPackage> defaultPackage;

  static int GetDirectionTypeCount(eDirectionType type);
  void RefreshInfo();
  void InitDirection(platform::Shared<RazavOvudodaze2V::ClipPackage> package);

  // The direction nearest to the way from source to target, in the x-y plane. `zAngle`: degrees from it to
  // the true way, counter-clockwise.
  DirectionInfo CalculateSpriteDir(platform::Vec3 targetPos, platform::Vec3 sourcePos,
                                   platform::Out<bool> isFlip, platform::Out<float> zAngle) const;
  // Without a clip for that direction, the old one plays on.
  void PlayForPos(float end_x, float end_y, float start_x, float start_y);
  void PlayAnimation(std::string_view clipName) { animation2D->Play(clipName); }
  void Stop() { animation2D->Stop(); }

  void OnCreate() override;

 private:
  eDirectionType _direction = eDirectionType::end;
  float aveAngle = 45;
  std::span<const DirectionInfo> directionInfoList;
  std::vector<RazavOvudodaze2V::Clip> _clipDataChars;
};

// Starts every clip at a random frame, so that equal units don't move in step.
class RandomPlayFirstFrameAnim2D : public platform::Component {
 public:
  platform::Ref<RazavOvudodaze2V::Animation2D> animation2D;  // null: the one on this object

  void OnCreate() override;
  void OnDestroy() override;

 private:
  void OnPlayAnimation(RazavOvudodaze2V::Clip clip);
};
