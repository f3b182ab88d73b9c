// Makes the sounds of a battle from sines and filtered noise.
//   ninja -C build battle_sounds && build/battle_sounds demo/assets/Sounds
#include <cmath>
#include <filesystem>
#include <iostream>
#include <numbers>
#include <random>

#include "base/files.h"
#include "ogg.h"

namespace {

// Synthesizes the battle's sound effects sample by sample and writes each one as an Ogg file. An
// entry of the table is a function of time that multiplies tones and filtered noise by envelopes.
// Samples runs it from start to end with a fresh noise source, since the filter remembers earlier
// samples, then softens both ends and scales the result to the entry's peak.
constexpr double kTurn = 2 * std::numbers::pi;

// One filter gives both a low-passed and a band-passed output. Every call of either moves it one
// sample on, so a sound should ask only once per sample.
class Noise {
 public:
  double Below(double hertz) { return Filter(hertz), low_; }
  double Around(double hertz) { return Filter(hertz), band_; }

 private:
  void Filter(double hertz) {  // takes the next sample
    // The generator keeps its default seed, so a sound comes out the same in each run. The step is
    // the angle the filter turns in one sample.
    const double white = double(chance_()) / std::minstd_rand::max() * 2 - 1, step = kTurn * hertz / kRate;
    low_ += step * band_;
    band_ += step * (white - low_ - band_ * .7);
  }
  std::minstd_rand chance_;
  double low_ = 0, band_ = 0;
};

// Silence before time 0 is what lets Bells start its notes one after another.
double Fall(double t, double rate) { return t < 0 ? 0 : std::exp(-t * rate); }
// Rises from 0 to 1 at half the length, returns to 0 at its end and stays there.
double Swell(double t, double length) { return std::pow(std::sin(std::min(t / length, 1.0) * kTurn / 2), 2); }
double Sine(double hertz, double t) { return std::sin(kTurn * hertz * t); }
// The shifted time makes the pitch drop: at the start it runs 1 + .06 * 25 = 2.5 times as fast, so
// 52 Hz begins at 130.
double Thump(double hertz, double t) { return Sine(hertz, t + .06 * (1 - Fall(t, 25))) * Fall(t, 7); }

double Bells(double t, std::initializer_list<double> notes, double apart, double rate) {
  double sum = 0;
  for (const double hertz : notes) {
    sum += (Sine(hertz, t) + Sine(hertz * 2.76, t) * .25 * Fall(t, 9)) * Fall(t, rate);
    t -= apart;
  }
  return sum;
}

// Takes the turns made so far instead of a pitch and a time, so that a caller can bend the pitch
// without a jump in the wave.
double Buzz(double turns, int harmonics) {
  double sum = 0;
  for (int n = 1; n <= harmonics; ++n) sum += Sine(n, turns) / n;
  return sum;
}

struct Sound {
  const char* name;
  double seconds, peak;
  double (*sample)(double t, Noise&);
};

const Sound kSounds[] = {
    {"bow", .4, .35,
     [](double t, Noise& n) {
       return Buzz(190 * t, 5) * Fall(t, 28) + n.Around(3200 - t * 4000) * Swell(t, .35);
     }},
    {"whoosh", .5, .4, [](double t, Noise& n) { return n.Around(300 + 1300 * Swell(t, .5)) * Swell(t, .5); }},
    {"blast", 1, .6,
     [](double t, Noise& n) { return Thump(52, t) + n.Below(150 + 1800 * Fall(t, 9)) * 5 * Fall(t, 4); }},
    {"thunder", 1.6, .65,
     [](double t, Noise& n) {
       return n.Below(130 + 3600 * Fall(t, 11)) *
              (Fall(t, 12) + Fall(t, 2) * (2 + Sine(7, t) * Sine(2.3, t)));
     }},
    {"heal", 1.4, .4, [](double t, Noise&) { return Bells(t, {523, 659, 784, 1047, 1319}, .09, 4); }},
    {"frost", .9, .4,
     [](double t, Noise& n) {
       return Bells(t, {2637, 3136, 2349, 3520}, .05, 10) + n.Around(4200) * 1.6 * Fall(t, 7);
     }},
    {"horn", 1.7, .5,
     [](double t, Noise&) {
       // The second note takes over at .4 seconds, when the first has swelled and died away.
       return t < .4 ? Buzz(147 * t, 7) * std::sqrt(Swell(t, .4))
                     : Buzz(220 * t, 8) * std::pow(Swell(t - .4, 1.3), .3);
     }},
    {"roar", 1.4, .65, [](double t, Noise& n) {
       // The pitch is the slope of the turns, 78 - 18 * t, so the roar sinks from 78 Hz to about
       // 53, with a wobble on top.
       const double voice = Buzz(78 * t - 9 * t * t + Sine(27, t) * .12, 12) * .5 + n.Around(480) * 3;
       return voice * (1 + .5 * Sine(31, t)) * std::pow(Swell(t, 1.4), .4) + Thump(46, t) * 2;
     }}};

std::vector<float> Samples(const Sound& sound) {
  Noise noise;
  std::vector<float> samples;
  double loudest = 0;
  for (int i = 0; i < sound.seconds * kRate; ++i) {
    // Fades in over 2 milliseconds and out over the last 100, because a sudden start or stop would
    // click.
    const double t = double(i) / kRate, ends = std::min({t / .002, (sound.seconds - t) / .1, 1.0});
    samples.push_back(float(sound.sample(t, noise) * ends));
    loudest = std::max<double>(loudest, std::abs(samples.back()));
  }
  // The loudest sample ends at the sound's peak whatever its formula yields, so only the
  // proportions within a formula matter.
  for (float& sample : samples) sample *= float(sound.peak / loudest);
  return samples;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: battle_sounds FOLDER\n", 2;
  for (const Sound& sound : kSounds) {
    platform::ReplaceFile(std::filesystem::path(arguments[1]) / (std::string(sound.name) + ".ogg"),
                          EncodeOgg(Samples(sound)));
  }
}
