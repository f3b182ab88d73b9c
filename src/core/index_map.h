// Handles: small numbers that are reused once they are free. Scripts rely on their order: first the one freed
// last, then those never used, from 1 upwards; 0 means none. Main thread only.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "base/log.h"
#include "base/type.h"

// Gives out the numbers, and lists those in use: indexPool[1] to indexPool[indexPoolCount].
class IndexArray {
 public:
  // Order of unused numbers. Highest: from 15 down to 0, then from 31 down to 16 and so on.
  enum class Order { Lowest, Highest };
  explicit IndexArray(Order order = Order::Lowest);

  std::vector<int> indexPool;  // from position 1 on: numbers in use, then free ones, the next one first
  int indexPoolCount = 0;  // how many are in use
  int maxCount = 0;  // every number is below it

  int SpawnIndex();
  void DeSpawnIndex(int index);  // the last in use takes its position; a number not in use is ignored
  bool Has(int index) const { return PositionOf(index) > 0; }
  void Clear();

  // These take positions in indexPool, from 1 to indexPoolCount, and throw for others.
  void RemoveAt(int arrayIndex);  // frees it; the others keep their order
  void MoveBottomIndex(int arrayIndex);  // moves the last number in use here
  void SwapIndex(int sIndex, int tIndex);
  void TrimMap();  // call after changing indexPool by hand

 private:
  friend void Describe(platform::Describer<IndexArray>);
  int PositionOf(int index) const;  // 0: not in use
  void CheckPosition(int arrayIndex) const;
  void Extend(int capacity);

  std::vector<int> _map;  // position of each number; may be out of date after loading: PositionOf checks it
  Order order_;
};

// Objects by handle: store them at data[SpawnIndex()].
template <class T = void>
class IndexMap {
 public:
  std::vector<T> data = std::vector<T>(16);

  T& operator[](int index) {
    if (unsigned(index) >= data.size()) [[unlikely]]
      platform::Range{0, double(data.size()) - 1}.Check(index, "a handle");
    return data[unsigned(index)];
  }
  int Count() const { return numbers_.indexPoolCount; }

  int SpawnIndex() {
    const int index = numbers_.SpawnIndex();
    data.resize(std::size_t(numbers_.maxCount));
    return index;
  }
  void DeSpawnIndex(int index) {
    if (!numbers_.Has(index)) return;
    numbers_.DeSpawnIndex(index);
    data[unsigned(index)] = T();
  }
  bool DeSpawnIndex_s(int index) {  // warns about a number that is not in use
    const bool used = numbers_.Has(index);
    if (!used) {
      platform::LogWarning("重复回收索引" + std::string(platform::TypeOf<T>().FullName()) + ", " +
                           std::to_string(index));
    }
    DeSpawnIndex(index);
    return used;
  }
  bool Has(int index) const { return index >= 0 && index < numbers_.maxCount; }  // true for free numbers, too
  void Clear() {
    numbers_.Clear();
    data.assign(data.size(), T());
  }

 private:
  IndexArray numbers_;
};

template <>
class IndexMap<void> : public IndexArray {};  // numbers alone

// The numbers in use as a list. Adding takes the next free number, whatever the item.
template <class T>
class IndexList {
 public:
  explicit IndexList(IndexArray& numbers) : indexMap(numbers) {}

  int Count() const { return indexMap.indexPoolCount; }
  int operator[](int position) const { return indexMap.indexPool.at(std::size_t(position)); }
  int Add(const T&) {
    indexMap.SpawnIndex();
    return Count();
  }
  void Insert(int, const T&) {
    platform::LogInfo("插入");
    indexMap.SpawnIndex();
  }
  void RemoveAt(int position) { indexMap.RemoveAt(position); }

 private:
  IndexArray& indexMap;
};
