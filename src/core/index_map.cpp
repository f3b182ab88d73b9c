#include "core/index_map.h"

#include <algorithm>

IndexArray::IndexArray(Order order) : order_(order) { Clear(); }

void IndexArray::Extend(int capacity) {
  for (int i = maxCount; i < capacity; ++i)
    indexPool.push_back(order_ == Order::Lowest ? i : maxCount + capacity - 1 - i);
  maxCount = capacity;
  _map.resize(std::size_t(capacity));
}

void IndexArray::Clear() {
  const int capacity = std::max(std::exchange(maxCount, 0), 16);
  indexPoolCount = 0;
  indexPool.assign(order_ == Order::Highest, -1);  // with Lowest, number 0 fills position 0
  for (int size = 16; size <= capacity; size *= 2) Extend(size);
}

int IndexArray::SpawnIndex() {
  if (int(_map.size()) != maxCount) TrimMap();  // true after loading
  if (++indexPoolCount == int(indexPool.size())) Extend(maxCount * 2);
  const int index = indexPool[unsigned(indexPoolCount)];
  _map.at(std::size_t(index)) = indexPoolCount;
  return index;
}

void IndexArray::DeSpawnIndex(int index) {
  if (int(_map.size()) != maxCount) TrimMap();
  const int position = PositionOf(index);
  if (!position) return;
  const int last = indexPool[unsigned(indexPoolCount)];
  std::swap(indexPool[unsigned(position)], indexPool[unsigned(indexPoolCount--)]);
  _map[unsigned(last)] = position;
}

int IndexArray::PositionOf(int index) const {
  if (index < 0 || index >= maxCount) return 0;
  const int position = index < int(_map.size()) ? _map[unsigned(index)] : 0;
  if (position > 0 && position <= indexPoolCount && indexPool[unsigned(position)] == index) return position;
  const auto end = indexPool.begin() + indexPoolCount + 1;
  const auto found = std::find(indexPool.begin() + 1, end, index);
  return found == end ? 0 : int(found - indexPool.begin());
}

void IndexArray::CheckPosition(int arrayIndex) const {
  if (arrayIndex < 1 || arrayIndex > indexPoolCount) throw std::out_of_range("IndexArray: no such position");
}

void IndexArray::RemoveAt(int arrayIndex) {
  CheckPosition(arrayIndex);
  const auto at = indexPool.begin();
  std::rotate(at + arrayIndex, at + arrayIndex + 1, at + indexPoolCount + 1);
  --indexPoolCount;
  TrimMap();
}

void IndexArray::MoveBottomIndex(int arrayIndex) {
  CheckPosition(arrayIndex);
  const auto at = indexPool.begin();
  std::rotate(at + arrayIndex, at + indexPoolCount, at + indexPoolCount + 1);
  TrimMap();
}

void IndexArray::SwapIndex(int sIndex, int tIndex) {
  CheckPosition(sIndex);
  CheckPosition(tIndex);
  std::swap(indexPool[unsigned(sIndex)], indexPool[unsigned(tIndex)]);
  TrimMap();
}

void IndexArray::TrimMap() {
  _map.assign(std::size_t(maxCount), 0);
  for (int i = 1; i <= indexPoolCount; ++i) _map.at(std::size_t(indexPool.at(std::size_t(i)))) = i;
}

DESCRIBE(IndexArray) {
  FIELDS(indexPool, indexPoolCount, maxCount);
  HIDDEN(_map, order_);
}
