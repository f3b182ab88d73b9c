// Where the lines of a long list begin. All have the usual length, and cost no memory, until Set gives one
// another; after that, reading and changing take logarithmic time.
#pragma once

#include <vector>

namespace platform {

class LineLengths {
 public:
  void Reset(float usual);  // gives all lines this length, above 0
  void Resize(int count);  // the lines that stay keep their lengths
  float Set(int line, float length);  // returns by how much the line grew

  int Count() const { return count_; }
  float Usual() const { return usual_; }
  double Start(int line) const { return double(usual_) * line + ExtraBefore(line); }  // of Count(): the end
  int LineAt(double place) const;  // outside the list: the nearest line

 private:
  double ExtraBefore(int line) const;

  int count_ = 0;
  float usual_ = 1;
  std::vector<double>
      extras_;  // a Fenwick tree, counted from 1, of lengths beyond the usual; empty while all are usual
};

}  // namespace platform
