// Behaviour attached to a scene object. Override the hooks you need: there is nothing to register, and a
// component costs a frame only what it overrides. An exception in a hook is logged; the others run.
#pragma once

#include <cstdint>
#include <vector>

#include "base/object.h"

namespace platform {

class Routine;
class Running;
class SceneObject;

class Component : public Object {
 public:
  SceneObject* const object;  // its scene object; never null

  bool Enabled() const { return enabled_; }
  void SetEnabled(bool on);
  bool IsRunning() const { return running_; }  // enabled, and its object active in the hierarchy

  // Runs the routine to its first wait; on an inactive object, logs an error and starts none. It ends early
  // when its object is switched off (unless `Ends::Destroyed`), when this component is destroyed, or by
  // StopRoutine; its locals are cleaned up.
  enum class Ends : std::uint8_t { Inactive, Destroyed };
  Ref<Running> StartRoutine(Routine routine, Ends ends = Ends::Inactive);
  static void StopRoutine(Ref<Running> running);  // harmless when it has ended
  void StopRoutines();

  virtual void OnCreate() {}  // once, inside Add when the object is active, else at its first activation
  virtual void OnEnable() {}
  virtual void OnStart() {}  // once, before the first step or picture
  virtual void OnFixedStep() {}
  virtual void OnFrame() {}
  virtual void OnLateFrame() {}
  virtual void OnPause(bool /*paused*/) {}  // the program goes to the background or returns
  virtual void OnFocus(bool /*focused*/) {}
  virtual void OnQuit() {}
  virtual void OnAnimated() {}  // an animation or a script has written stored fields
  virtual void OnParentChanged() {}  // its object, or one above it, was moved to another parent
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  // only if OnCreate ran; every Ref to this still works here

 protected:
  Component();

 private:
  friend struct World;
  friend class ComponentList;
  friend class SceneObject;
  std::uint16_t class_ = 0;  // from detail::ClassIndex
  std::uint8_t hooks_ = 0;
  bool enabled_ = true, created_ = false, started_ = false, running_ = false, dying_ = false;
  std::int32_t routines_ = 0;
  std::uint32_t added_ = 0;  // ascends in the order of adding
  std::uint32_t stepIndex_ = ~0u;  // in the world's list of steppers
};

// Hooks that the world calls only on classes that override them.
enum Hook : std::uint8_t {
  kFixedStep = 1,
  kFrame = 2,
  kLateFrame = 4,
  kPause = 8,
  kFocus = 16,
  kQuit = 32,
  kParentChanged = 64
};

namespace detail {

// Finds the hooks that T overrides: the type of &T::OnFrame names the class that wrote it. A private override
// can't be named here, and rightly counts as one, too.
template <class T>
constexpr std::uint8_t HooksOf() {
  using Plain = void (Component::*)();
  using Telling = void (Component::*)(bool);
  std::uint8_t hooks = 0;
  if (!requires { requires std::is_same_v<decltype(&T::OnFixedStep), Plain>; }) hooks |= kFixedStep;
  if (!requires { requires std::is_same_v<decltype(&T::OnFrame), Plain>; }) hooks |= kFrame;
  if (!requires { requires std::is_same_v<decltype(&T::OnLateFrame), Plain>; }) hooks |= kLateFrame;
  if (!requires { requires std::is_same_v<decltype(&T::OnPause), Telling>; }) hooks |= kPause;
  if (!requires { requires std::is_same_v<decltype(&T::OnFocus), Telling>; }) hooks |= kFocus;
  if (!requires { requires std::is_same_v<decltype(&T::OnQuit), Plain>; }) hooks |= kQuit;
  if (!requires { requires std::is_same_v<decltype(&T::OnParentChanged), Plain>; }) hooks |= kParentChanged;
  return hooks;
}

// Numbers component classes as they are first used.
std::uint16_t NewClassIndex();
template <class T>
std::uint16_t ClassIndex() {
  static const std::uint16_t index = NewClassIndex();
  return index;
}

// Offsets of the T inside components, by ClassIndex, for SceneObject::As.
constexpr std::ptrdiff_t kNotAsked = PTRDIFF_MAX, kIsNone = PTRDIFF_MIN;
template <class T>
inline std::vector<std::ptrdiff_t> castOffsets;

// While this exists, a new component belongs to `object`.
struct Attaching {
  SceneObject* outer;
  explicit Attaching(SceneObject* object);
  ~Attaching();
};

}  // namespace detail
}  // namespace platform
