// The scripts' short ways to red dots, tweens and the states of sounds. Events come through one hook for each
// class, with a number that tells whose they are; without a hook they are dropped.
#pragma once

#include "platform/motion/tween.h"
#include "platform/scene/scene.h"
#include "ui/components/red_point_tree.h"

struct RedPointHelp {
  static platform::Shared<RedPointNode> GetNodeId(std::string_view key);  // the node itself; may be none
  static void AddRedPointNode(const platform::Text& key);
  static void RemoveChildNode(std::string_view key);

  // Both make the node where it is missing. False: the object has no RedPointPref.
  static bool BindDataNode(platform::SceneObject& redPointPref, std::string_view key);  // dependent both ways
  static bool BindDataNodeAndType(platform::SceneObject& redPointPref, std::string_view key, int childType,
                                  int parentType);
};

struct TweenHelp {
  using TweenCompleteAction = platform::Delegate<void(int objId)>;
  static inline TweenCompleteAction _tweenCompleteEvent;

  static void SetTweenCompleteEvent(int id, platform::Tween& tween);  // in place of its earlier callback
  static void Release();
};

struct LuaTweenUtility {
  using Tween = platform::Shared<platform::Tween>;
  template <class T>
  using Getter = platform::Delegate<T()>;
  template <class T>
  using Setter = platform::Delegate<void(T)>;
  using Vec2 = platform::Vec2;
  using Vec3 = platform::Vec3;
  using Vec4 = platform::Vec4;
  using Color = platform::Color;

  static Tween TweenVector2(Getter<Vec2> getter, Setter<Vec2> setter, Vec2 endValue, float duration);
  static Tween TweenVector3(Getter<Vec3> getter, Setter<Vec3> setter, Vec3 endValue, float duration);
  static Tween TweenVector4(Getter<Vec4> getter, Setter<Vec4> setter, Vec4 endValue, float duration);
  static Tween TweenToAlpha(Getter<Color> getter, Setter<Color> setter, float endValue, float duration);
};

struct AudioManagerHelp {
  using PlayStateAction = platform::Delegate<void(int playNumber, int state)>;  // an eAudioStateType
  static inline PlayStateAction _playStateEvent;

  static void SetMusicStateChangeEvent(int playNumber);
  static void SetSoundStateChangeEvent(int playNumber);
};
