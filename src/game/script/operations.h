// What scripts do to objects, written once for both ways in which they name one: by a handle (GoApi) and as a
// target (GoHelp). An operation is a method, or a function that takes its object first; a way to find the
// object makes it a function for scripts:
//   OPERATION("SetTextOftext", &Label::SetText);  // GoApi.SetTextOftext(handle, text)
// A way has a `Key`, and `template <class T> static T& Find(Key)`, which throws when there is no T.
#pragma once

#include <functional>

#include "base/methods.h"
#include "platform/canvas/rect_measures.h"

namespace Operations {

template <class Way, auto operation, class T, class R, class... A>
constexpr auto Joined() {
  return +[](typename Way::Key key, A... arguments) -> R {
    return std::invoke(operation, Way::template Find<std::remove_const_t<T>>(key), arguments...);
  };
}
template <class Way, auto operation, class T, class R, class... A>
constexpr auto Join(R (*)(T&, A...)) {
  return Joined<Way, operation, T, R, A...>();
}
template <class Way, auto operation, class T, class R, class... A>
constexpr auto Join(R (T::*)(A...)) {
  return Joined<Way, operation, T, R, A...>();
}
template <class Way, auto operation, class T, class R, class... A>
constexpr auto Join(R (T::*)(A...) const) {
  return Joined<Way, operation, T, R, A...>();
}

// For descriptions that have a `Way` in scope: adds functions of these names, whose objects it finds.
#define OPERATIONS(...) ::platform::AddMethods(d.type, {PX_EACH(PX_OPERATION, __VA_ARGS__)})
#define PX_OPERATION(f) \
  ::platform::ForScriptsAlone(::platform::MakeMethod(#f, ::Operations::Join<Way, &f>(&f))),
#define OPERATION(name, operation) METHOD(name, ::Operations::Join<Way, operation>(operation))

// ---- operations for both ways ----

using platform::SceneObject;

inline void SetActive(SceneObject& object, bool value) { object.SetActive(value); }
inline void SetPosition(SceneObject& object, float x, float y, float z) { object.SetPosition({x, y, z}); }
inline void SetLocalPosition(SceneObject& object, float x, float y, float z) {
  object.SetLocalPosition({x, y, z});
}
inline void SetLocalPositionToZero(SceneObject& object) { object.SetLocalPosition({}); }
inline void SetEulerAngles(SceneObject& object, float x, float y, float z) {
  object.SetRotation(platform::FromEuler({x, y, z}));
}
inline void SetLocalEulerAngles(SceneObject& object, float x, float y, float z) {
  object.SetLocalRotation(platform::FromEuler({x, y, z}));
}
inline void SetSizeWithCurrentAnchors(SceneObject& object, int axisType, float value) {
  platform::SetSizeAlong(object, platform::InRange(axisType, {0, 1}, "axisType"), value);
}
inline void SetBehaviourOfEnabled(platform::Component& component) { component.SetEnabled(true); }
inline void SetBehaviourOfDisable(platform::Component& component) { component.SetEnabled(false); }

template <class Way>
void DescribeCommon(auto d) {
  OPERATIONS(SetActive, SetPosition, SetLocalPosition, SetLocalPositionToZero, SetEulerAngles,
             SetLocalEulerAngles, SetSizeWithCurrentAnchors, SetBehaviourOfEnabled, SetBehaviourOfDisable);
}

}  // namespace Operations
