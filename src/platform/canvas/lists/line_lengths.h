// Where the lines of a long list begin. All have the usual length until told otherwise, and cost no memory
// until then; after that, asking and changing take logarithmic time.
#pragma once

#include <vector>

namespace platform {

class LineLengths {
 public:
  void Reset(float usual);  // forgets what was told; lengths are above 0
  void Resize(int count);  // the lines that stay keep their lengths
  float Set(int line, float length);  // answers by how much it grew

  int Count() const { return count_; }
  float Usual() const { return usual_; }
  double Start(int line) const { return double(usual_) * line + ExtraBefore(line); }  // of Count(): the end
  int LineAt(double place) const;  // the nearest one for a place outside

 private:
  double ExtraBefore(int line) const;

  int count_ = 0;
  float usual_ = 1;
  std::vector<double>
      extras_;  // a Fenwick tree, counted from 1, of what lines have beyond the usual; or empty
};

}  // namespace platform
