// The objects that events carry. A dynamic_cast to a base class compares class names, and would take a tenth
// of a busy frame; here each class is asked once. Main thread only.
//   if (auto* hit = ObjectAs<DamageEffect>(args[1])) ...
#pragma once

#include <typeinfo>

#include "base/any.h"

namespace BattleSystem {

// What `argument.As<T>()` answers: null when it is none or no T.
template <class T>
T* ObjectAs(const platform::Any& argument) {
  struct Answer {
    const std::type_info* kind;
    bool isT;
  };
  static Answer answers[31];  // kinds that meet in one place displace each other

  auto* object = argument.As<platform::Object>();
  if (!object) return nullptr;
  const std::type_info* kind = &typeid(*object);
  Answer& answer = answers[reinterpret_cast<std::uintptr_t>(kind) % std::size(answers)];
  if (answer.kind != kind) answer = {kind, dynamic_cast<T*>(object) != nullptr};
  return answer.isT ? static_cast<T*>(object) : nullptr;
}

}  // namespace BattleSystem
