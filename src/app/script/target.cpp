#include "app/script/target.h"

#include "core/text.h"

using namespace platform;

[[noreturn, gnu::cold]] static void Refuse(const Target& target, std::string message, Complaint complaint) {
  if (complaint == Complaint::Short) throw std::invalid_argument(message + " 无法转化对象");
  const Object* object = target.As<Object>();
  if (!target || (!object && target.GetType()->kind == Kind::Ref))
    throw std::invalid_argument(message + " 不能传递null");
  const std::string kind = object ? ReadableName(typeid(*object)) : std::string(target.GetType()->FullName());
  throw std::invalid_argument(message + " 无法转化对象" + TolvekCore::Replace(kind, "::", "."));
}

SceneObject& ObjectOf(const Target& target, std::string_view operation, Complaint complaint) {
  Object* object = target.As<Object>();
  if (object && typeid(*object) == typeid(SceneObject)) return static_cast<SceneObject&>(*object);
  if (const auto* component = dynamic_cast<Component*>(object)) return *component->object;
  Refuse(target, std::string(operation), complaint);
}
