// Memory of terms that live and die together: those of one message, or of a tuple made by hand. Inside it
// terms refer to each other by plain pointers; whoever keeps one of them keeps the whole region.
// One thread at a time uses a region. Holding and releasing may happen on any.
#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <string_view>
#include <utility>

class ErlRegion {
 public:
  struct Releaser {
    void operator()(ErlRegion* region) const { region->Release(); }
  };
  using Holder = std::unique_ptr<ErlRegion, Releaser>;

  static Holder Create(std::size_t bytes);
  static Holder CreateForMessage();  // serves a later message once nobody holds it

  void Hold() { holders_.fetch_add(1, std::memory_order_relaxed); }
  void Release() {
    if (Drop()) Free(this);
  }

  void* Take(std::size_t bytes) {  // aligned to 8
    bytes = (bytes + 7) & ~std::size_t(7);
    if (bytes > std::size_t(end_ - at_)) [[unlikely]]
      Renew(bytes);
    return std::exchange(at_, at_ + bytes);
  }
  std::string_view TakeCopy(std::string_view text);

  void Keep(ErlRegion& other);  // as long as this one lives

 private:
  struct Chunk {  // its memory follows
    Chunk* next;
    std::size_t size;
  };
  struct Kept {
    ErlRegion* region;
    Kept* next;
  };

  ErlRegion(std::size_t bytes, bool forMessages) : forMessages_(forMessages), first_{nullptr, bytes} {
    Open(first_);
  }
  static Holder New(std::size_t bytes, bool forMessages);
  static void Free(ErlRegion* region);
  bool Drop() { return holders_.fetch_sub(1, std::memory_order_acq_rel) == 1; }
  bool PutBack();
  void Renew(std::size_t bytes);
  void Open(Chunk& chunk) {
    open_ = &chunk;
    at_ = reinterpret_cast<char*>(&chunk + 1);
    end_ = at_ + chunk.size;
  }

  std::atomic<int> holders_{1};
  const bool forMessages_;
  char *at_, *end_;  // free memory of the open chunk
  Chunk* open_;
  Kept* kept_ = nullptr;
  ErlRegion* next_ = nullptr;  // while waiting to be freed
  Chunk first_;  // last: its memory follows
};
