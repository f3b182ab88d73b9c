// The memory of one battle. Everything in it is made by New, linked by plain pointers and freed together at
// the end, so a frame never frees and seldom asks the system for more. The battle's scene owns the region;
// views and scripts that hold anything inside keep the scene. Main thread only.
//   auto* aggro = battle.New<ChiefAggro>(role);
#pragma once

#include <algorithm>
#include <cstddef>
#include <memory_resource>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/type.h"

namespace BattleSystem {

class Region : public std::pmr::memory_resource {
 public:
  explicit Region(platform::SharedObject& keeper) : keeper_(keeper) {}
  Region(const Region&) = delete;
  Region& operator=(const Region&) = delete;
  ~Region();  // destroys what it made, the newest first: destructors must not touch each other

  template <class T, class... Arguments>
  T* New(Arguments&&... arguments) {
    static_assert(alignof(T) <= kAlignment);
    const Building building(this);
    if constexpr (std::is_trivially_destructible_v<T>) {
      return new (Take(sizeof(T))) T(std::forward<Arguments>(arguments)...);
    } else {
      auto* made = static_cast<Made*>(Take(sizeof(Made) + sizeof(T)));
      T* object;
      if constexpr (sizeof...(Arguments))
        object = new (made + 1) T(std::forward<Arguments>(arguments)...);
      else
        object = new (made + 1) T;  // not T(), which blanks it all first: members have their initialisers
      newest_ = new (made) Made{platform::DestroyValue<T>, newest_};
      return object;
    }
  }

  void* Take(std::size_t bytes) {
    bytes = (bytes + kAlignment - 1) & ~(kAlignment - 1);
    if (bytes > std::size_t(end_ - at_)) [[unlikely]]
      Renew(bytes);
    // Memory is never reused, so none of it is cached: prefetch as much further on as is taken now.
    for (std::size_t i = 0; i < bytes; i += kCacheLine)
      __builtin_prefetch(at_ + std::min(kAhead + i, std::size_t(end_ - at_)), 1);
    return std::exchange(at_, at_ + bytes);
  }

  // The region whose New is running a constructor, else null. Member lists find their region by it.
  static Region* BeingFilled() { return beingFilled_; }
  static Region& OfNew() {  // like BeingFilled, but throws outside New
    if (!beingFilled_) RefuseOutsider();
    return *beingFilled_;
  }
  platform::SharedObject& Keeper() const { return keeper_; }

 private:
  static constexpr std::size_t kAlignment = 8, kCacheLine = 64, kAhead = 4096;
  struct Block;
  struct Made {  // the object follows in memory
    void (*destroy)(void*);
    Made* older;
  };
  struct Building {
    Region* outer;
    explicit Building(Region* region) : outer(std::exchange(beingFilled_, region)) {}
    ~Building() { beingFilled_ = outer; }
  };
  void* do_allocate(std::size_t bytes, std::size_t) override { return Take(bytes); }
  void do_deallocate(void*, std::size_t, std::size_t) override {}
  bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }
  void Renew(std::size_t bytes);
  [[noreturn]] static void RefuseOutsider();

  static inline Region* beingFilled_ = nullptr;
  platform::SharedObject& keeper_;
  char *at_ = nullptr, *end_ = nullptr;  // free memory of the newest block
  Block* blocks_ = nullptr;
  Made* newest_ = nullptr;
};

template <class T>
struct RegionAllocator {
  using value_type = T;
  using propagate_on_container_swap = std::true_type;
  Region* region = Region::BeingFilled();

  RegionAllocator() = default;
  explicit RegionAllocator(Region& home) : region(&home) {}
  template <class U>
  RegionAllocator(RegionAllocator<U> other) : region(other.region) {}
  RegionAllocator select_on_container_copy_construction() const { return {}; }
  T* allocate(std::size_t count) {
    return static_cast<T*>(region ? region->Take(count * sizeof(T)) : ::operator new(count * sizeof(T)));
  }
  void deallocate(T* items, std::size_t) {
    if (!region) ::operator delete(items);
  }
  bool operator==(const RegionAllocator&) const = default;
};

// As a member of something made by New it grows in the region; anywhere else it is an ordinary vector.
template <class T>
using List = std::vector<T, RegionAllocator<T>>;

// Null when `keeper` is destroyed and only waits for the end of the frame to be freed: too late to keep.
inline platform::SharedObject* UnlessGone(platform::SharedObject& keeper) {
  return keeper.Id() ? &keeper : nullptr;
}

// What events carry, delegates call and scripts see. Only New makes one.
class BattleObject : public platform::Object {
 public:
  static constexpr bool kLivesInRegion = true;
  platform::SharedObject* Keeper() override { return UnlessGone(keeper_); }

 private:
  platform::SharedObject& keeper_ = Region::OfNew().Keeper();
};

// Keeps something of a battle, and so the whole battle, from outside. A member inside would keep it for ever.
template <class T>
class Held {
 public:
  Held() = default;
  Held(T* object) : keeper_(object ? object->Keeper() : nullptr), object_(keeper_ ? object : nullptr) {}

  T* Get() const { return object_; }
  T* operator->() const {
    if (!object_) platform::ThrowNull(typeid(T));
    return object_;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return object_; }

 private:
  platform::Shared<platform::SharedObject> keeper_;
  T* object_ = nullptr;
};

}  // namespace BattleSystem

template <class T>
struct platform::Form<BattleSystem::List<T>> {
  static constexpr Type Make() { return SequenceType<BattleSystem::List<T>, T, Kind::List>(); }
};
