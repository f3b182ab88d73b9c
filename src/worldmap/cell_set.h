// The grid cells that are taken in this frame, by their keys. Clearing costs nothing, and once the set has
// grown it allocates no more.
#pragma once

#include <cstdint>
#include <vector>

class CellSet {
 public:
  void Clear(std::size_t room);  // at most `room` keys may be added until the next call
  bool Has(std::uint32_t key) const { return slots_[Find(key)].round == round_; }
  bool Add(std::uint32_t key) {  // false if `key` was in the set
    Slot& slot = slots_[Find(key)];
    if (slot.round == round_) return false;
    slot = {key, round_};
    return true;
  }

 private:
  struct Slot {
    std::uint32_t key = 0, round = 0;
  };
  std::size_t Find(std::uint32_t key) const {  // the key's slot, or the free one that Add would fill
    std::size_t at = std::size_t((key * 0x9E3779B97F4A7C15ull) >> 32) & mask_;
    while (slots_[at].round == round_ && slots_[at].key != key) at = (at + 1) & mask_;
    return at;
  }

  std::vector<Slot> slots_;
  std::size_t mask_ = 0;
  std::uint32_t round_ = 0;
};
