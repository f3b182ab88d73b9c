// What the scripts' helpers work on: a scene object, or any of its components.
//   void SetActive(const Target& target, bool on) { ObjectOf(target, "GoHelp.GetTrans").SetActive(on); }
#pragma once

#include "base/any.h"
#include "platform/scene/scene.h"

using Target = platform::Any;  // whatever the script passed; what was destroyed is none

enum class Complaint {
  Exact,  // "OPERATION 不能传递null", or "OPERATION 无法转化对象" and the target's class
  Short  // "OPERATION 无法转化对象" for both
};

// Throws std::invalid_argument for none, and for what is neither.
platform::SceneObject& ObjectOf(const Target& target, std::string_view operation,
                                Complaint complaint = Complaint::Exact);

// The target when it is a T, else the T on its object, which may be none.
template <class T>
platform::Ref<T> ComponentOf(const Target& target, std::string_view operation,
                             Complaint complaint = Complaint::Exact) {
  if (T* itself = target.As<T>()) return itself;
  return ObjectOf(target, operation, complaint).Get<T>();
}
