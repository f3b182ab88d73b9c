// Components that templates carry for one small thing each.
#pragma once

#include <vector>

#include "platform/motion/animation.h"

// Sets a clip to the game's time whenever it is enabled, so that all of its kind run in step.
class AnimationTimeSync : public platform::Component {
 public:
  platform::Ref<platform::Animation> _animation;  // null: the one beside it
  std::string _playAnimationName;  // empty: its last clip

  void OnCreate() override;
  void OnEnable() override;
  void OnLateFrame() override;

 private:
  platform::Shared<platform::AnimationState> _currentAnimationState;
  bool justEnabled_ = false;
};

// For objects that are only there while a scene is being edited: the game destroys them at once.
class RunTimeDestory : public platform::Component {
 public:
  void OnCreate() override;
};

class RealParticleSystem
    : public platform::Component {  // the particles on and below it ignore the time scale
 public:
  void IgoreTimeScale();
  void OnCreate() override { IgoreTimeScale(); }
};

// While enabled, logs the path of each missing sprite or sheet of sprites.
class SpriteAtlasBinding : public platform::Component {
 public:
  void OnEnable() override;
  void OnDisable() override;

 private:
  void OnFileMissing(const platform::Type& wanted, std::string_view path);
};

class UObjectArray : public platform::Component {  // for scripts to read
 public:
  std::vector<platform::Ref<platform::Object>> value;
};

// These do nothing in the game.
class DrawGizmos : public platform::Component {
 public:
  platform::Ref<platform::SceneObject> m_Transform;
  float m_Radius = 1, m_Theta = .1f;
  platform::Color m_Color{0, 1, 0, 1};
};
class ReloadLayoutOnExitGame : public platform::Component {};
class YobrelCheckComponent : public platform::Component {};
