// Plays and encodes the two pieces of music. What rings past a piece's end is heard at its beginning, so it
// loops.
//   ninja -C build music && build/music demo/assets/Music
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <iostream>
#include <numbers>
#include <utility>
#include <vector>

#include "base/files.h"
#include "ogg.h"

namespace {

// Renders each piece into a float buffer of fixed length and hands it to the encoder. An
// Instrument is a plain function of pitch, time and held length. Play samples it and mixes the
// result into the buffer, Tune places notes one after another, and Town and Battle lay
// accompaniment and melody over the same bars. Playing only adds to the buffer, so the parts can
// be laid down in any order.
constexpr double kTurn = 2 * std::numbers::pi;

// A sound at `time`, of a note that is held for `length`.
using Instrument = double (*)(double hertz, double time, double length);

// Climbs in a straight line for `rise` seconds and decays once `length` is over: .1 seconds later
// it is at exp(-1.4), about a quarter.
double Held(double time, double length, double rise) {
  return std::min(time / rise, 1.0) * std::exp(-std::max(time - length, 0.0) * 14);
}
double Lute(double hertz, double time, double) {
  double sum = 0;
  // Overtones fade faster, at 4 a second for the first and 11.5 for the sixth, so the tone dulls
  // as it rings.
  for (int n = 1; n <= 6; ++n)
    sum += std::sin(kTurn * hertz * n * time) * std::exp(-time * (2.5 + n * 1.5)) / n;
  return sum * std::min(time / .004, 1.0);
}
double Flute(double hertz, double time, double length) {
  // The vibrato's depth grows to .4 radians during the first .4 seconds, so short notes stay
  // nearly straight.
  const double phase = kTurn * hertz * time + std::sin(kTurn * 5 * time) * std::min(time, .4);
  return (std::sin(phase) + .2 * std::sin(2 * phase) + .07 * std::sin(3 * phase)) * Held(time, length, .05);
}
double Horn(double hertz, double time, double length) {
  double sum = 0;
  for (int n = 1; n <= 7; ++n)
    sum += std::sin(kTurn * hertz * n * time) / n * Held(time, length, .02 + .012 * n);
  return sum;
}
double Drum(double hertz, double time, double) {
  // The added phase starts the pitch at about 2.05 times `hertz` and lets it sink to `hertz`.
  return std::sin(kTurn * hertz * (time + .03 * (1 - std::exp(-time * 35)))) * std::exp(-time * 11);
}

struct Note {
  int key;  // 69 is 440 Hz
  double beats;
};

struct Piece {
  double beat;  // seconds
  std::vector<float> samples;

  // `beat` must stay declared before `samples`, whose size needs it: 96 beats a minute and 24
  // beats give .625 * 24 * 32000 = 480000.
  Piece(double beatsPerMinute, int beats)
      : beat(60 / beatsPerMinute), samples(std::size_t(beat * beats * kRate)) {}

  void Play(Instrument instrument, double at, Note note, double loudness) {
    const double hertz = 440 * std::exp2((note.key - 69) / 12.0), length = note.beats * beat * .9;
    // After 1.2 seconds more, Held is down to exp(-16.8), so the cut is not heard.
    for (int i = 0; i < (length + 1.2) * kRate; ++i) {
      const double sound = instrument(hertz, double(i) / kRate, length) * loudness;
      for (const auto& [delay, part] : {std::pair{0.0, 1.0}, {.13, .2}, {.29, .1}})  // and the hall's echoes
        samples[(std::size_t((at * beat + delay) * kRate) + std::size_t(i)) % samples.size()] +=
            float(sound * part);
    }
  }
  void Tune(Instrument instrument, double loudness, std::initializer_list<Note> notes) {
    double at = 0;
    for (const Note note : notes) {
      Play(instrument, at, note, loudness);
      at += note.beats;
    }
  }
};

Piece Town() {
  // Eight bars of three beats fill the 24, and the tune's lengths add up to 24 too; a longer part
  // would wrap onto the beginning.
  Piece piece(96, 24);
  double bar = 0;
  for (const auto& [root, third] :
       {std::pair{55, 4}, {52, 3}, {48, 4}, {50, 4}, {55, 4}, {48, 4}, {50, 4}, {55, 4}}) {
    double at = bar;
    for (const int step : {0, 7, 12, 12 + third, 12, 7})
      piece.Play(Lute, std::exchange(at, at + .5), {root + step, .5}, .13);
    bar += 3;
  }
  piece.Tune(Flute, .17,
             {{71, 1}, {74, 1}, {79, 1}, {76, 1.5}, {74, .5}, {71, 1}, {72, 1}, {76, 1}, {72, 1}, {69, 3},
              {71, 1}, {74, 1}, {79, 1}, {81, 1.5}, {79, .5}, {76, 1}, {74, 1}, {72, 1}, {69, 1}, {67, 3}});
  return piece;
}

Piece Battle() {
  Piece piece(132, 32);
  double bar = 0;
  for (const int root : {38, 38, 34, 36, 38, 41, 34, 33}) {
    for (int i = 0; i < 8; ++i) piece.Play(Lute, bar + i * .5, {root + (i % 4 == 2 ? 19 : 12), .5}, .13);
    for (const double at : {0.0, 1.5, 2.0, 3.0, 3.5}) piece.Play(Drum, bar + at, {at < 3 ? 36 : 43, .5}, .24);
    bar += 4;
  }
  piece.Tune(Horn, .13,
             {{62, 1.5}, {62, .5}, {69, 2}, {67, .5}, {65, .5},  {64, 1},  {62, 2}, {65, 1.5}, {65, .5},
              {70, 2},   {67, 1},  {64, 1}, {60, 2},  {62, 1.5}, {69, .5}, {74, 2}, {72, 1},   {69, 1},
              {65, 2},   {70, 1},  {69, 1}, {67, 1},  {65, 1},   {64, 2},  {61, 2}});
  return piece;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: music FOLDER\n", 2;
  const std::filesystem::path folder = arguments[1];
  platform::ReplaceFile(folder / "town.ogg", EncodeOgg(Town().samples));
  platform::ReplaceFile(folder / "battle.ogg", EncodeOgg(Battle().samples));
}
