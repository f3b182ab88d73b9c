// Makes the sound that builds without the SDK's native half upload instead of a recording: a voice that sings
// four vowels.
//   ninja -C build test_recording && build/test_recording demo/data/VandSDK/Resources/VandSDK/test_Audio.wav
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iostream>
#include <numbers>
#include <string>

#include "base/files.h"

namespace {

constexpr int kRate = 8000;  // as phones record speech, a byte for each sample
constexpr double kSyllable = .38;  // seconds

struct Vowel {
  double pitch, lower, upper;  // hertz: of the voice, and of the mouth's two resonances
};
constexpr Vowel kVowels[] = {{150, 730, 1090}, {168, 570, 840}, {189, 530, 1840}, {150, 270, 2290}};

double Resonance(double hertz, double centre) { return 1 / (1 + std::pow((hertz - centre) / 90, 2)); }

double Sing(const Vowel& vowel, double t) {
  double sum = 0;
  for (double hertz = vowel.pitch; hertz < kRate / 2; hertz += vowel.pitch) {
    const double loudness = Resonance(hertz, vowel.lower) + Resonance(hertz, vowel.upper) / 2;
    sum += loudness * std::sin(2 * std::numbers::pi * hertz * t);
  }
  return sum * std::pow(std::sin(std::numbers::pi * t / kSyllable), .5);
}

std::string Little(std::uint32_t number, int bytes) {
  std::string text;
  for (int i = 0; i < bytes; ++i) text += char(number >> 8 * i);
  return text;
}

std::string EncodeWav(const std::string& samples) {
  const std::string format =
      Little(1, 2) + Little(1, 2) + Little(kRate, 4) + Little(kRate, 4) + Little(1, 2) + Little(8, 2);
  const std::string chunks = "WAVEfmt " + Little(std::uint32_t(format.size()), 4) + format + "data" +
                             Little(std::uint32_t(samples.size()), 4) + samples;
  return "RIFF" + Little(std::uint32_t(chunks.size()), 4) + chunks;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return std::cerr << "usage: test_recording FILE\n", 2;
  std::string samples;
  for (const Vowel& vowel : kVowels)
    for (int i = 0; i < int(kSyllable * kRate); ++i)
      samples += char(128 + 45 * std::clamp(Sing(vowel, double(i) / kRate), -2.8, 2.8));
  platform::ReplaceFile(arguments[1], EncodeWav(samples));
}
