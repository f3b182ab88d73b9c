#include "battle/sim/region.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "base/methods.h"

namespace BattleSystem {

struct Region::Block {  // its memory follows
  static constexpr std::size_t kSize = 256 << 10;
  // Blocks of ended battles wait for the next one, which so needn't have fresh pages handed to it. The
  // sanitizer sees more when they are freed.
  static constexpr int kMaxSpare = __has_feature(address_sanitizer) ? 0 : 64;
  static inline Block* spare = nullptr;
  static inline int spareCount = 0;

  Block* older;
  std::size_t size;
};

Region::~Region() {
  for (Made* made = newest_; made; made = made->older) made->destroy(made + 1);
  while (Block* block = blocks_) {
    blocks_ = block->older;
    if (block->size == Block::kSize && Block::spareCount < Block::kMaxSpare) {
      block->older = std::exchange(Block::spare, block);
      ++Block::spareCount;
    } else {
      ::operator delete(block);
    }
  }
}

void Region::Renew(std::size_t bytes) {
  const std::size_t size = std::max(bytes, Block::kSize);
  void* memory;
  if (size == Block::kSize && Block::spare) {
    memory = std::exchange(Block::spare, Block::spare->older);
    --Block::spareCount;
  } else {
    memory = ::operator new(sizeof(Block) + size);
  }
  blocks_ = new (memory) Block{blocks_, size};
  at_ = reinterpret_cast<char*>(blocks_ + 1);
#if __has_feature(address_sanitizer)
  std::memset(at_, 0xAA, size);  // so that a member without initialiser changes the battle
#endif
  end_ = at_ + size;
}

void Region::RefuseOutsider() { throw std::logic_error("what belongs to a battle is made by its New"); }

DESCRIBE(BattleObject, platform::Object) {}

}  // namespace BattleSystem
