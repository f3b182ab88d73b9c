#include "platform/canvas/lists/line_lengths.h"

#include <algorithm>
#include <cmath>

namespace platform {

void LineLengths::Reset(float usual) {
  usual_ = usual;
  extras_.clear();
}

void LineLengths::Resize(int count) {
  const int old = count_;
  count_ = count;
  if (extras_.empty()) return;
  extras_.resize(std::size_t(count) + 1);
  for (int node = old + 1; node <= count; ++node) {  // a new node may sum up old lines
    const int first = node & (node - 1);
    if (first < old) extras_[std::size_t(node)] = ExtraBefore(old) - ExtraBefore(first);
  }
}

float LineLengths::Set(int line, float length) {
  const double growth = length - (Start(line + 1) - Start(line));
  if (std::fabs(growth) < .001) return 0;
  extras_.resize(std::size_t(count_) + 1);
  for (int node = line + 1; node <= count_; node += node & -node) extras_[std::size_t(node)] += growth;
  return float(growth);
}

double LineLengths::ExtraBefore(int line) const {
  double sum = 0;
  if (extras_.empty()) return sum;
  for (int node = line; node > 0; node &= node - 1) sum += extras_[std::size_t(node)];
  return sum;
}

int LineLengths::LineAt(double place) const {
  int low = 0, high = std::max(count_ - 1, 0);
  while (low < high) {
    const int middle = (low + high + 1) / 2;
    if (Start(middle) <= place)
      low = middle;
    else
      high = middle - 1;
  }
  return low;
}

}  // namespace platform
