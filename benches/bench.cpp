#include "benches/bench.h"

#include <cstdio>
#include <cstring>

Figure* Figure::first = nullptr;

int main(int count, char** arguments) {
  std::vector<Figure*> figures;
  for (Figure* figure = Figure::first; figure; figure = figure->next) figures.push_back(figure);
  std::reverse(figures.begin(), figures.end());
  for (const Figure* figure : figures) {
    if (count > 1 && !std::strstr(figure->name, arguments[1])) continue;
    std::printf("%s %.4g %s\n", figure->name, figure->measure(), figure->unit);
    std::fflush(stdout);
  }
}
