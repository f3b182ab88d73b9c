// A list whose length is set at will and whose elements are written in place: for vertices that are computed
// anew each time. Changing the length neither clears nor fills anything: elements gained hold what was there.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

template <class T>
class ReflectionList {
 public:
  explicit ReflectionList(int capacity) : storage_(std::size_t(capacity)) {}
  explicit ReflectionList(std::vector<T> list) : storage_(std::move(list)), _size(int(storage_.size())) {}

  std::span<T> list() { return {storage_.data(), std::size_t(_size)}; }
  T* array() { return storage_.data(); }  // valid until the list grows

  int Size() const { return _size; }
  void SetSize(int size) {
    if (size > int(storage_.size())) storage_.resize(std::size_t(size));
    _size = size;
  }
  void AddSize(int size, const T& defaultValue) {
    SetSize(_size + size);
    std::ranges::fill(list().last(std::size_t(size)), defaultValue);
  }
  T* RefreshArray() { return array(); }  // for whoever kept the array while the list grew
  void Clear() { _size = 0; }

 private:
  std::vector<T> storage_;  // never shrinks
  int _size = 0;
};
