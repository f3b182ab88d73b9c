// A view of an array that others may still write to; empty for an absent array.
#pragma once

#include <vector>

#include "base/array.h"

namespace TolvekCore {

template <class T>
class ReadonlyArray {
 public:
  ReadonlyArray() = default;
  explicit ReadonlyArray(platform::Array<T> source) : _array(std::move(source)) {}
  static ReadonlyArray Empty() { return {}; }

  const T& operator[](int index) const { return _array[index]; }
  int Length() const { return _array.size(); }
  std::vector<T> ToArray() const { return {begin(), end()}; }
  const T* begin() const { return _array.begin(); }
  const T* end() const { return _array.end(); }

 private:
  platform::Array<T> _array;
};

}  // namespace TolvekCore
