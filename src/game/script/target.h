// What the scripts' helpers work on: a scene object, or any of its components.
//   void SetActive(const Target& target, bool on) { ObjectOf(target, "GoHelp.GetTrans").SetActive(on); }
#pragma once

#include "base/any.h"
#include "platform/scene/scene.h"

using Target = platform::Any;  // whatever the script passed; a destroyed object reads as null

enum class Complaint {
  Exact,  // "OPERATION 不能传递null", or "OPERATION 无法转化对象" and the target's class
  Short  // "OPERATION 无法转化对象" for both
};

// Returns the target's scene object. Throws std::invalid_argument for null, and for anything else.
platform::SceneObject& ObjectOf(const Target& target, std::string_view operation,
                                Complaint complaint = Complaint::Exact);

// Returns the target when it is a T, else the T on its object, or null.
template <class T>
platform::Ref<T> ComponentOf(const Target& target, std::string_view operation,
                             Complaint complaint = Complaint::Exact) {
  if (T* itself = target.As<T>()) return itself;
  return ObjectOf(target, operation, complaint).Get<T>();
}
