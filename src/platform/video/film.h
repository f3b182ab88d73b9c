// Films: Ogg files with Theora pictures and maybe Vorbis sound. Reading is done frame after frame, always
// forward. Needs neither a window nor a sound device.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/audio/audio_clip.h"

namespace platform {

// One channel of a picture, rows from the top down.
struct FilmPlane {
  const unsigned char* pixels;
  int width, height, stride;
};

class FilmReader {
 public:
  explicit FilmReader(std::shared_ptr<const std::string> file);  // throws for what is no film
  ~FilmReader();

  bool Next();  // false at the end; throws on damage
  FilmPlane Plane(int channel) const;  // 0 to 2: brightness, blue, red; valid until Next
  int FrameIndex() const { return frame_; }  // -1 before the first

  int width = 0, height = 0;
  double frameRate = 0;
  int frameCount = 0;

 private:
  struct Decoder;
  std::unique_ptr<Decoder> decoder_;
  int frame_ = -1;
};

// A film's file and what it holds. Made on any thread.
struct Film {
  explicit Film(std::string bytes);  // throws for what is no film

  double Seconds() const { return frameRate > 0 ? frameCount / frameRate : 0; }

  std::shared_ptr<const std::string> file;
  int width = 0, height = 0, frameCount = 0;
  double frameRate = 0;
  std::shared_ptr<const AudioData> sound;  // null: silent
};

class VideoClip : public SharedObject, public Film {
 public:
  explicit VideoClip(Film film) : Film(std::move(film)) {}
  explicit VideoClip(std::string_view bytes) : Film(std::string(bytes)) {}

  std::string name;
};

}  // namespace platform
