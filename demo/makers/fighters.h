// The body that all who fight share, on foot or on a horse, and how it moves. A clip goes through stances; a
// style is the few stances that a weapon calls for, and all clips follow from it.
#pragma once

#include <array>
#include <bit>

#include "baking.h"

namespace baking {

struct Stance {  // in degrees, forward is positive; arms and what they hold rise with negative ones
  float lean = 0, twist = 0, stride = 0;
  float right = -15, weapon = -40;  // the arm against the body; the weapon against the ground, 0 is ahead
  float left = -25, held = 0;  // likewise, for a shield or a bow
  float spread = 8;  // of the arms
  float rise = 0, step = 0;  // of the whole, in units
  float spin = 0, rear = 0, fall = 0;  // `rear`: of a horse; `fall` goes from 0 to 1
};

struct Key {
  float part;
  Stance stance;
};

inline Stance Through(const std::vector<Key>& keys, float part) {
  using Numbers = std::array<float, sizeof(Stance) / sizeof(float)>;
  auto now = std::bit_cast<Numbers>(keys[0].stance);
  for (std::size_t k = 1; k < keys.size(); ++k) {
    const auto next = std::bit_cast<Numbers>(keys[k].stance);
    for (std::size_t i = 0; i < now.size(); ++i)
      now[i] = std::lerp(now[i], next[i], Ease(part, keys[k - 1].part, keys[k].part));
  }
  return std::bit_cast<Stance>(now);
}

struct Style {
  Stance rest, march, guard, windUp, strike;
  Stance gather, release;  // of a skill
  bool shoots = false;  // then a soldier's attack begins with the shot
};

struct Fighter : Model {  // 1.7 high on foot
  static constexpr float kSaddle = .62f;  // how much higher a rider sits
  std::vector<std::string> names{"Root"};  // of the bones
  const bool rides;
  const Vec3 up;  // from places on a walker to this one's
  int horse = kRoot, neck = kRoot, body, head, cape, leftArm, rightArm, leftHand, rightHand;
  std::vector<int> legs;  // left, right; a horse's hind ones follow

  explicit Fighter(bool onHorse, float shoulders = .33f) : rides(onHorse), up{0, onHorse ? kSaddle : 0, 0} {
    if (rides) {
      horse = Add("Horse", kRoot, {0, .9f, -.45f});
      neck = Add("Neck", horse, {0, 1.05f, .5f});
    }
    for (int i = 0; i < (rides ? 4 : 2); ++i) {
      const float side = i % 2 ? 1 : -1;
      const Vec3 hip = rides ? Vec3{side * .17f, .78f, i < 2 ? .45f : -.5f} : Vec3{side * .13f, .56f, 0};
      legs.push_back(Add(fmt::format("Leg{}", i + 1), horse, hip));
    }
    body = Add("Chest", horse, up + Vec3{0, .62f, 0});
    head = Add("Head", body, up + Vec3{0, 1.16f, 0});
    cape = Add("Cape", body, up + Vec3{0, 1.14f, -.17f});
    leftArm = Add("LeftArm", body, up + Vec3{-shoulders, 1.07f, 0});
    rightArm = Add("RightArm", body, up + Vec3{shoulders, 1.07f, 0});
    leftHand = Add("LeftHand", leftArm, up + Vec3{-shoulders, .68f, 0});
    rightHand = Add("RightHand", rightArm, up + Vec3{shoulders, .68f, 0});
  }

  Vec3 At(int bone, Vec3 offset = {}) const { return bones[std::size_t(bone)].pivot + offset; }

  void AddClips(const Style& s, bool hero) {
    AddLoops(s);
    const Stance &guard = s.guard, &wind = s.windUp, &strike = s.strike;
    if (hero) {
      Once("Attack", 1, {{0, guard}, {.33f, wind}, {.45f, strike}, {.62f, strike}, {1, guard}});
      Stance done = guard;
      done.spin = s.release.spin;
      Once("Skill", 1.6f,
           {{0, guard}, {.3f, s.gather}, {.38f, s.gather}, {.55f, s.release}, {.78f, s.release}, {1, done}});
    } else if (s.shoots) {
      Once("Attack", 1.4f, {{0, wind}, {.08f, strike}, {.3f, strike}, {.65f, s.march}, {1, guard}});
    } else {
      Once("Attack", 1.4f,
           {{0, guard}, {.2f, wind}, {.3f, strike}, {.4f, strike}, {.62f, wind}, {.72f, strike}, {1, guard}});
    }
    const Stance hit{.lean = -22, .right = -70, .left = -60, .spread = 35, .step = -.1f, .rear = 25};
    const Stance down{
        .stride = 14, .right = -8, .weapon = 80, .left = -8, .held = 0, .spread = 65, .fall = 1};
    Once("Dead", 1, {{0, guard}, {.2f, hit}, {.65f, down}, {1, down}});
  }

 private:
  int Add(std::string name, int parent, Vec3 pivot) {
    names.push_back(std::move(name));
    return AddBone(parent, pivot);
  }

  void Once(std::string name, float seconds, std::vector<Key> keys) {
    AddClip(std::move(name), seconds, Wrap::Once,
            [this, keys](Pose& pose, float part) { Take(pose, Through(keys, part), part); });
  }
  void Loop(std::string name, float seconds, Stance stance, void (*sway)(Stance&, float part)) {
    AddClip(std::move(name), seconds, Wrap::Loop, [=, this](Pose& pose, float part) {
      Stance now = stance;
      sway(now, part);
      Take(pose, now, part);
    });
  }

  void AddLoops(const Style& style) {
    Loop("Idle", 2, style.rest, [](Stance& s, float part) {
      s.lean += Wave(part) * 2, s.twist += Wave(part + .2f) * 5, s.right += Wave(part) * 3;
    });
    Loop("Move", .6f, style.march, [](Stance& s, float part) {
      s.stride = Wave(part) * 44, s.twist -= Wave(part) * 8, s.right += Wave(part) * 12;
      s.rise = std::abs(Wave(part + .25f)) * .08f - .04f, s.rear = Wave(part + .25f) * 5;
    });
    Loop("Guard", .9f, style.guard, [](Stance& s, float part) {
      s.lean += Wave(part) * 4, s.step += Wave(part) * .05f, s.weapon += Wave(part + .2f) * 5;
    });
    Loop("Win", .8f, {.lean = -8, .weapon = -85, .spread = 20}, [](Stance& s, float part) {
      const float high = std::max(Wave(part), 0.f);
      s.rise = high * .3f, s.rear = 12 + Wave(part) * 12;
      s.right = -135 - Wave(part) * 30, s.left = -110 - Wave(part) * 40;
    });
  }

  void Take(Pose& pose, const Stance& s, float part) const {
    const auto turn = [&](int bone, Vec3 angles) { pose[std::size_t(bone)].angles = angles; };
    pose[kRoot].shift = {0, s.rise * (rides ? .5f : 1) + s.fall * .2f, s.step};
    turn(kRoot, rides ? Vec3{0, s.spin, s.fall * 86} : Vec3{s.fall * -88, s.spin, 0});
    turn(body, {s.lean + (rides ? s.rear * .6f : 0), s.twist, 0});
    turn(head, {-s.lean * .5f, -s.twist * .8f, 0});
    turn(cape,
         {(12 + std::abs(s.stride) * .3f + std::abs(s.lean) + Wave(part * 2) * 4) * (1 - s.fall), 0, 0});
    turn(rightArm, {s.right, -s.twist, s.spread});
    turn(leftArm, {s.left, -s.twist, -s.spread});
    turn(rightHand, {s.weapon - s.right - s.lean, 0, -s.spread});
    turn(leftHand, {s.held - s.left - s.lean, 0, s.spread});
    if (!rides) return turn(legs[0], {-s.stride, 0, 0}), turn(legs[1], {s.stride, 0, 0});
    turn(horse, {-s.rear, 0, 0});
    turn(neck, {s.rear * .6f + Wave(part) * 3, 0, 0});
    for (std::size_t i = 0; i < 4; ++i) {
      const float gallop = s.stride * (i % 2 ? 1.f : .6f);
      turn(legs[i], {i < 2 ? -gallop - s.rear * 1.4f : gallop + s.rear, 0, 0});
    }
  }
};

}  // namespace baking
