// Figures: measurements, printed as `name value unit`.
//   FIGURE("core.random", "ns") { return Nanoseconds([] { ... }); }
#pragma once

#include <algorithm>
#include <chrono>
#include <vector>

struct Figure {
  const char *name, *unit;
  double (*measure)();
  Figure* next;
  static Figure* first;
  Figure(const char* n, const char* u, double (*m)()) : name(n), unit(u), measure(m), next(first) {
    first = this;
  }
};

#define FIGURE(name, unit) FIGURE_(name, unit, __COUNTER__)
#define FIGURE_(name, unit, id) FIGURE__(name, unit, id)
#define FIGURE__(name, unit, id)                     \
  static double measure##id();                       \
  static Figure figure##id(name, unit, measure##id); \
  static double measure##id()

template <class T>
void Keep(const T& value) {  // makes the compiler compute it
  asm volatile("" : : "g"(&value) : "memory");
}

// Median time of one act, from 15 batches of at least 10 ms; one call does `per` acts.
template <class F>
double Nanoseconds(F&& call, double per = 1) {
  const auto batch = [&](int calls) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < calls; ++i) call();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count();
  };
  int calls = 1;
  while (batch(calls) < 1e7) calls *= 2;
  std::vector<double> times(15);
  for (double& time : times) time = batch(calls) / calls / per;
  std::nth_element(times.begin(), times.begin() + 7, times.end());
  return times[7];
}
