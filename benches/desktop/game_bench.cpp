// The whole game as a finger plays it: what the main thread computes for a frame, up to the list of draws,
// and the memory of the process.
#include <fstream>
#include <string>

#include "application/launcher.h"
#include "benches/bench.h"
#include "desktop/roads.h"
#include "platform/facts/memory.h"

namespace {

using Times = std::vector<double>;  // microseconds

double Median(Times times) {
  std::ranges::sort(times);
  return times.at(times.size() / 2);
}

double GreatestResidentBytes() {
  std::ifstream status("/proc/self/status");
  for (std::string word; status >> word && word != "VmHWM:";) {
  }
  double kilobytes = 0;
  status >> kilobytes;
  return kilobytes * 1024;
}

// A tour that starts in the town, without splash, update or login. Later steps of the long road can follow.
struct GuestTour : Tour {
  GuestTour() : Tour({[](Options& options) { options.frames = 1; }, LongRoad().steps}) {
    Launcher::Instance()->ShowSplash = false;
    finger.stride = 1 / 60.0;
    refereed = false;
    finger.Await("the town", [&] { return session->game.IsRunning(); });
    finger.Pass(3);
  }
};

double BareTownBytes() {
  const GuestTour tour;
  platform::TrimHeap();
  return double(platform::ReadProcessMemory().resident.value());
}

// One play at 60 frames a second.
struct Frames {
  Times town, panned, battle;

  Frames() {
    GuestTour tour;
    Finger& finger = tour.finger;
    const auto timed = [&](auto play) {
      Times times;
      tour.afterFrame = [&](double seconds) { times.push_back(seconds * 1e6); };
      play();
      tour.afterFrame = nullptr;
      return times;
    };
    town = timed([&] { finger.Pass(10); });
    panned = timed([&] {
      for (int i = 0; i < 12; ++i) {  // six screens away, and back
        const Finger::Vec2 left{400, 300}, right{900, 450};
        finger.Stroke(i < 6 ? std::vector{right, left} : std::vector{left, right}, 15);
        finger.Pass(.5);
      }
    });
    tour.Take("battle");
    battle = timed([&] { finger.Hurry("the result", [] { return bool(Finger::Find("@_trans_Result")); }); });
  }
};

double MedianOfPlays(double (*figure)(const Frames&)) {
  static const std::vector<Frames> plays(3);
  Times figures;
  for (const Frames& play : plays) figures.push_back(figure(play));
  return Median(figures);
}

}  // namespace

// Must run first, while the process has done nothing else.
FIGURE("game.memory_growth", "times") {
  const double town = BareTownBytes();
  Tour(LongRoad()).Play();
  return GreatestResidentBytes() / town;
}

FIGURE("game.map_frame", "us") {
  return MedianOfPlays([](const Frames& frames) { return Median(frames.town); });
}
FIGURE("game.battle_frame", "us") {
  return MedianOfPlays([](const Frames& frames) { return Median(frames.battle); });
}
FIGURE("game.frame_worst", "us") {
  return MedianOfPlays([](const Frames& frames) {
    return std::max(std::ranges::max(frames.panned), std::ranges::max(frames.battle));
  });
}
