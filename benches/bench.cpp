/*
 * Measures the registered figures and prints them, only those whose name contains the first
 * argument if there is one. A figure that throws is reported on stderr and the rest still run, but
 * the exit code becomes 1.
 */
#include "benches/bench.h"

#include <cstdio>
#include <cstring>
#include <exception>

// Set at compile time, so it is null before any Figure's constructor runs, in whatever order the
// files are initialized.
Figure* Figure::first = nullptr;

int main(int count, char** arguments) {
  std::vector<Figure*> figures;
  for (Figure* figure = Figure::first; figure; figure = figure->next) figures.push_back(figure);
  // Each Figure puts itself at the front of the list, so reversing restores the order of
  // definition within a file.
  std::reverse(figures.begin(), figures.end());
  bool allMeasured = true;
  for (const Figure* figure : figures) {
    if (count > 1 && !std::strstr(figure->name, arguments[1])) continue;
    try {
      std::printf("%s %.4g %s\n", figure->name, figure->measure(), figure->unit);
      std::fflush(stdout);
    } catch (const std::exception& error) {
      std::fprintf(stderr, "%s: %s\n", figure->name, error.what());
      allMeasured = false;
    }
  }
  return allMeasured ? 0 : 1;
}
