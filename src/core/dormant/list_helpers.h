// Scratch lists that save an allocation, and pairs. Main thread only.
#pragma once

#include <algorithm>
#include <iterator>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "base/array.h"

namespace Engine::Ambrel {

template <class T>
class TList {
 public:
  static inline const std::vector<T> Empty;

  // A copy of the sequence that lasts until the next call.
  template <class Sequence>
  static std::vector<T>& TempRange(const Sequence& sequence) {
    Temp.assign(std::begin(sequence), std::end(sequence));
    return Temp;
  }
  // The list as an array: the same one for every list of this size, so use it before the next call.
  static platform::Array<T> ToArray(const std::vector<T>& list) {
    platform::Array<T>& array = arrayMap[int(list.size())];
    if (!array) array.Resize(int(list.size()));
    std::copy(list.begin(), list.end(), array.begin());
    return array;
  }

 private:
  static inline std::unordered_map<int, platform::Array<T>> arrayMap;
  static inline std::vector<T> Temp;
};

template <class TKey, class TValue>
struct TPair {
  TKey Key{};
  TValue Value{};
  static const TPair Default;

  // Null stays null; an object of another class throws std::bad_cast.
  template <class ToKey, class ToValue>
  TPair<ToKey, ToValue> To() const {
    return {Cast<ToKey>(Key), Cast<ToValue>(Value)};
  }

 private:
  template <class To, class From>
  static To Cast(const From& from) {
    if constexpr (std::is_pointer_v<To>) {
      To to = dynamic_cast<To>(from);
      if (from && !to) throw std::bad_cast();
      return to;
    } else {
      return static_cast<To>(from);
    }
  }
};
template <class TKey, class TValue>
inline const TPair<TKey, TValue> TPair<TKey, TValue>::Default{};

}  // namespace Engine::Ambrel
