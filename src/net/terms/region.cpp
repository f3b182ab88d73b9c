#include "net/terms/region.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

namespace {

constexpr std::size_t kMessageBytes = 4 << 10;  // of a new region
constexpr std::size_t kMostToReuse = 256 << 10;
std::atomic<ErlRegion*> spares[8];

void* Allocate(std::size_t bytes) {
  void* memory = std::malloc(bytes);
  if (!memory) throw std::bad_alloc();
  return memory;
}

}  // namespace

ErlRegion::Holder ErlRegion::New(std::size_t bytes, bool forMessages) {
  return Holder(new (Allocate(sizeof(ErlRegion) + bytes)) ErlRegion(bytes, forMessages));
}

ErlRegion::Holder ErlRegion::Create(std::size_t bytes) { return New((bytes + 7) & ~std::size_t(7), false); }

ErlRegion::Holder ErlRegion::CreateForMessage() {
  for (std::atomic<ErlRegion*>& spare : spares) {
    if (!spare.load(std::memory_order_relaxed)) continue;
    if (ErlRegion* region = spare.exchange(nullptr, std::memory_order_acquire)) return Holder(region);
  }
  return New(kMessageBytes, true);
}

std::string_view ErlRegion::TakeCopy(std::string_view text) {
  if (text.empty()) return {};
  return {static_cast<char*>(std::memcpy(Take(text.size()), text.data(), text.size())), text.size()};
}

void ErlRegion::Keep(ErlRegion& other) {
  if (&other == this) return;
  kept_ = new (Take(sizeof(Kept))) Kept{&other, kept_};
  other.Hold();
}

void ErlRegion::Renew(std::size_t bytes) {
  if (!open_->next || open_->next->size < bytes) {
    const std::size_t size = std::max(bytes, 2 * open_->size);
    open_->next = new (Allocate(sizeof(Chunk) + size)) Chunk{open_->next, size};
  }
  Open(*open_->next);
}

// Without recursion, since scripts may nest tuples as deeply as they like.
void ErlRegion::Free(ErlRegion* dead) {
  while (dead) {
    ErlRegion* region = std::exchange(dead, dead->next_);
    for (const Kept* kept = region->kept_; kept; kept = kept->next)
      if (kept->region->Drop()) kept->region->next_ = std::exchange(dead, kept->region);
    if (region->forMessages_ && region->PutBack()) continue;
    for (Chunk* chunk = region->first_.next; chunk;) std::free(std::exchange(chunk, chunk->next));
    std::free(region);
  }
}

bool ErlRegion::PutBack() {
  std::size_t size = 0;
  for (const Chunk* chunk = &first_; chunk; chunk = chunk->next) size += chunk->size;
  if (size > kMostToReuse) return false;
  holders_ = 1;
  kept_ = nullptr;
  next_ = nullptr;
  Open(first_);
  for (std::atomic<ErlRegion*>& spare : spares) {
    ErlRegion* none = nullptr;
    if (spare.compare_exchange_strong(none, this, std::memory_order_release)) return true;
  }
  return false;
}
