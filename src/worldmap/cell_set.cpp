/*
 * Empties the set by a new round number; the table stays over half free, so probing ends.
 */
#include "worldmap/cell_set.h"

#include <bit>

void CellSet::Clear(std::size_t room) {
  if (++round_ != 0 && slots_.size() > 2 * room) return;
  slots_.assign(std::bit_ceil(2 * room + 1), {});
  mask_ = slots_.size() - 1;
  round_ = 1;
}
