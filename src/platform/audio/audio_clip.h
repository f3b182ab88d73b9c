// A sound that can be played: WAV or Ogg Vorbis. Short ones are decoded when loaded, long ones while they
// play.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/object.h"

namespace platform {

// What the mixer's thread reads; never changes once made.
struct AudioData {
  int rate = 0, channels = 0;
  std::int64_t frames = 0;
  std::vector<std::int16_t> samples;  // channels interleaved; empty for a long sound
  std::shared_ptr<const std::string> ogg;  // a long sound's file, decoded while it plays
};

class AudioClip : public SharedObject {
 public:
  explicit AudioClip(std::string_view file);  // the file's bytes; throws for what is no sound
  explicit AudioClip(std::shared_ptr<const AudioData> decoded) : data(std::move(decoded)) {}

  double Seconds() const { return double(data->frames) / data->rate; }

  std::string name;
  std::shared_ptr<const AudioData> data;
};

// The sound in an Ogg file, which may hold pictures too; throws when there is none.
std::shared_ptr<const AudioData> LoadOgg(std::shared_ptr<const std::string> file);

// Reads an AudioData from a place on, as stereo in -1 to 1.
class AudioReader {
 public:
  explicit AudioReader(std::shared_ptr<const AudioData> data);
  ~AudioReader();
  int Read(float* stereo, int frames);  // returns how many it read; 0 at the end
  void Seek(std::int64_t frame);

 private:
  std::shared_ptr<const AudioData> data_;
  std::int64_t at_ = 0;
  std::unique_ptr<class OggStream> stream_;
};

}  // namespace platform
