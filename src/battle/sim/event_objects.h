// Casts the objects that events carry, and remembers the result by class: a dynamic_cast to a base class
// compares class names, and would take a tenth of a busy frame. Main thread only.
//   if (auto* hit = ObjectAs<DamageEffect>(args[1])) ...
#pragma once

#include <typeinfo>

#include "base/any.h"

namespace BattleSystem {

// Returns what `argument.As<T>()` does: null when it holds no T.
template <class T>
T* ObjectAs(const platform::Any& argument) {
  struct Answer {
    const std::type_info* kind;
    bool isT;
  };
  static Answer answers[31];  // a cache: one class may displace another

  auto* object = argument.As<platform::Object>();
  if (!object) return nullptr;
  const std::type_info* kind = &typeid(*object);
  Answer& answer = answers[reinterpret_cast<std::uintptr_t>(kind) % std::size(answers)];
  if (answer.kind != kind) answer = {kind, dynamic_cast<T*>(object) != nullptr};
  return answer.isT ? static_cast<T*>(object) : nullptr;
}

}  // namespace BattleSystem
