// RowTable<V>: a flat hash table of values by group and row id. A lookup usually reads one place in memory.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace TolvekCore {

template <class V>
class RowTable {
 public:
  // Null when there is none; else valid until the next Add, Reserve or Remove.
  V* Find(std::int32_t group, std::int64_t id) {
    if (!count_) return nullptr;
    Slot& slot = slots_[Place(group, id)];
    return slot.used ? &slot.value : nullptr;
  }

  bool Add(std::int32_t group, std::int64_t id, V value) {  // false: there is one already, which stays
    if (slots_.size() * 2 <= count_ * 3) Reserve(count_ + 8);
    Slot& slot = slots_[Place(group, id)];
    if (slot.used) return false;
    slot = {id, group, true, std::move(value)};
    ++count_;
    return true;
  }

  void Remove(std::int32_t group, std::int64_t id) {
    if (!Find(group, id)) return;
    std::size_t hole = Place(group, id);
    for (std::size_t i = Next(hole); slots_[i].used; i = Next(i)) {
      // An entry that collisions had pushed past the hole moves into it.
      const std::size_t start = Start(slots_[i].group, slots_[i].id);
      if (Distance(start, i) < Distance(hole, i)) continue;
      slots_[hole] = std::move(slots_[i]);
      hole = i;
    }
    slots_[hole] = {};
    --count_;
  }

  void Reserve(std::size_t count) {
    std::size_t size = 16;
    int bits = 4;
    for (; size * 2 <= count * 3; size *= 2) ++bits;
    if (size <= slots_.size()) return;
    std::vector<Slot> old(size);
    old.swap(slots_);
    shift_ = 64 - bits;
    for (Slot& slot : old)
      if (slot.used) slots_[Place(slot.group, slot.id)] = std::move(slot);
  }

  std::size_t Size() const { return count_; }
  void Clear() { *this = {}; }

 private:
  struct Slot {
    std::int64_t id = 0;
    std::int32_t group = 0;
    bool used = false;
    V value{};
  };
  std::size_t Place(std::int32_t group, std::int64_t id) const {  // where it is, or would go
    std::size_t i = Start(group, id);
    while (slots_[i].used && (slots_[i].id != id || slots_[i].group != group)) i = Next(i);
    return i;
  }
  std::size_t Start(std::int32_t group, std::int64_t id) const {
    const std::uint64_t key = std::uint64_t(id) + (std::uint64_t(std::uint32_t(group)) << 32);
    return std::size_t(key * 0x9E3779B97F4A7C15u >> shift_);
  }
  std::size_t Next(std::size_t i) const { return (i + 1) & (slots_.size() - 1); }
  std::size_t Distance(std::size_t from, std::size_t to) const { return (to - from) & (slots_.size() - 1); }

  std::vector<Slot> slots_;  // a power of two, at most two thirds used
  std::size_t count_ = 0;
  int shift_ = 60;
};

}  // namespace TolvekCore
