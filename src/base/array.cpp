#include "base/array.h"

#include <algorithm>

namespace platform {

void ArrayChunks::Renew(std::size_t bytes) {
  Drop();
  const std::size_t size = std::max(kSize, 8 + bytes + kSlack);
  chunk_ = static_cast<char*>(::operator new(size));
  *reinterpret_cast<std::int32_t*>(chunk_) = 1;  // the first holder: this object
  at_ = chunk_ + 8;
  end_ = chunk_ + size - kSlack;
}

void ArrayChunks::Drop() {
  if (chunk_ && --*reinterpret_cast<std::int32_t*>(chunk_) == 0) ::operator delete(chunk_);
  chunk_ = at_ = end_ = nullptr;
}

}  // namespace platform
