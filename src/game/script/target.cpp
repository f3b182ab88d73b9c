/*
 * Finds the scene object behind whatever a script passed. ObjectOf accepts an object or a
 * component of one and hands everything else to Refuse, which picks the message and throws.
 */
#include "game/script/target.h"

#include "base/script_words.h"

using namespace platform;

[[noreturn, gnu::cold]] static void Refuse(const Target& target, std::string message, Complaint complaint) {
  if (complaint == Complaint::Short) throw std::invalid_argument(message + " 无法转化对象");
  const Object* object = target.As<Object>();
  // An empty value of a reference type counts as null too; a plain value, such as a number, is
  // named by its type below.
  if (!target || (!object && target.GetType()->kind == Kind::Ref))
    throw std::invalid_argument(message + " 不能传递null");
  const std::string kind = object ? WithDots(ReadableName(typeid(*object))) : InWords(*target.GetType());
  throw std::invalid_argument(message + " 无法转化对象" + kind);
}

SceneObject& ObjectOf(const Target& target, std::string_view operation, Complaint complaint) {
  Object* object = target.As<Object>();
  // The exact class is compared, so the static_cast needs no further check. A null pointer fails
  // both tests and ends in Refuse.
  if (object && typeid(*object) == typeid(SceneObject)) return static_cast<SceneObject&>(*object);
  if (const auto* component = dynamic_cast<Component*>(object)) return *component->object;
  Refuse(target, std::string(operation), complaint);
}
