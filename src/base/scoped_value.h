// Gives a variable another value until the end of the block, however that ends. The variable must live on.
//   const ScopedValue updating(updating_, true);
#pragma once

#include <type_traits>
#include <utility>

namespace platform {

template <class T>
class [[nodiscard]] ScopedValue {
 public:
  ScopedValue(T& variable, std::type_identity_t<T> value)
      : variable_(variable), before_(std::exchange(variable, std::move(value))) {}
  ~ScopedValue() { variable_ = std::move(before_); }
  ScopedValue(const ScopedValue&) = delete;
  ScopedValue& operator=(const ScopedValue&) = delete;

 private:
  T& variable_;
  T before_;
};

}  // namespace platform
