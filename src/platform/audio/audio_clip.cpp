#include "platform/audio/audio_clip.h"

#include <SDL2/SDL.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "base/methods.h"
#include "platform/assets/kinds.h"

namespace platform {
namespace {

constexpr double kLongSeconds = 10;  // longer sounds are decoded while they play, which saves time and memory

struct SdlFree {
  void operator()(void* memory) const { SDL_free(memory); }
};

// Throws for a wrong size: the decoder would believe it, and take memory for it.
void CheckWavSizes(std::string_view file) {
  constexpr std::size_t kHead = 12, kChunkHead = 8;
  for (std::size_t at = kHead; at + kChunkHead <= file.size();) {
    std::uint32_t size;
    std::memcpy(&size, file.data() + at + 4, sizeof size);
    if (size > file.size() - at - kChunkHead)
      throw std::runtime_error("no sound: it is shorter than it says");
    if (file.substr(at, 4) == "data") return;
    at += kChunkHead + size + size % 2;
  }
}

// The library keeps an error text for each thread, and frees it only for threads of its own.
struct SdlThreadEnd {
  ~SdlThreadEnd() { SDL_TLSCleanup(); }
};

AudioData DecodeWav(std::string_view file) {
  thread_local const SdlThreadEnd threadEnd;
  CheckWavSizes(file);
  SDL_AudioSpec spec;
  Uint8* bytes = nullptr;
  Uint32 size = 0;
  SDL_RWops* in = SDL_RWFromConstMem(file.data(), int(file.size()));
  if (!SDL_LoadWAV_RW(in, 1, &spec, &bytes, &size))
    throw std::runtime_error(std::string("no sound: ") + SDL_GetError());
  const std::unique_ptr<Uint8, SdlFree> owner(bytes);
  if (spec.channels < 1 || spec.channels > 2) throw std::runtime_error("no sound: neither mono nor stereo");

  AudioData data;
  data.rate = spec.freq;
  data.channels = spec.channels;
  if (!size) return data;

  SDL_AudioCVT convert;
  if (SDL_BuildAudioCVT(&convert, spec.format, spec.channels, spec.freq, AUDIO_S16SYS, spec.channels,
                        spec.freq) < 0) {
    throw std::runtime_error(std::string("no sound: ") + SDL_GetError());
  }
  std::vector<Uint8> buffer(std::size_t(size) * std::size_t(std::max(convert.len_mult, 1)));
  std::memcpy(buffer.data(), bytes, size);
  convert.buf = buffer.data();
  convert.len = convert.len_cvt = int(size);
  if (convert.needed) SDL_ConvertAudio(&convert);

  data.frames = convert.len_cvt / (2 * spec.channels);
  data.samples.resize(std::size_t(data.frames * data.channels));
  if (data.frames) std::memcpy(data.samples.data(), buffer.data(), data.samples.size() * 2);
  return data;
}

// The bytes of an Ogg file as the decoder wants to read them.
struct OggMemory {
  std::string_view bytes;
  std::size_t at = 0;

  static std::size_t Read(void* to, std::size_t size, std::size_t count, void* self) {
    auto& memory = *static_cast<OggMemory*>(self);
    const std::size_t take = std::min(size * count, memory.bytes.size() - memory.at);
    std::memcpy(to, memory.bytes.data() + memory.at, take);
    memory.at += take;
    return size ? take / size : 0;
  }
  static int Seek(void* self, ogg_int64_t offset, int whence) {
    auto& memory = *static_cast<OggMemory*>(self);
    const ogg_int64_t from =
        whence == SEEK_SET ? 0 : ogg_int64_t(whence == SEEK_CUR ? memory.at : memory.bytes.size());
    if (from + offset < 0 || from + offset > ogg_int64_t(memory.bytes.size())) return -1;
    memory.at = std::size_t(from + offset);
    return 0;
  }
  static long Tell(void* self) { return long(static_cast<OggMemory*>(self)->at); }
};

}  // namespace

class OggStream {
 public:
  explicit OggStream(std::string_view ogg) : memory{ogg} {
    const ov_callbacks callbacks{OggMemory::Read, OggMemory::Seek, nullptr, OggMemory::Tell};
    if (ov_open_callbacks(&memory, &file, nullptr, 0, callbacks) != 0)
      throw std::runtime_error("no sound: bad Ogg");
  }
  ~OggStream() { ov_clear(&file); }
  OggStream(const OggStream&) = delete;

  int Read(float* stereo, int frames) {
    int done = 0;
    while (done < frames) {
      float** channels;
      int section;
      const long got = ov_read_float(&file, &channels, frames - done, &section);
      if (got == OV_HOLE) continue;  // damage in the middle: go on after it
      if (got <= 0) break;
      const int right = ov_info(&file, -1)->channels > 1 ? 1 : 0;
      for (long i = 0; i < got; ++i, ++done) {
        stereo[2 * done] = channels[0][i];
        stereo[2 * done + 1] = channels[right][i];
      }
    }
    return done;
  }
  void Seek(std::int64_t frame) { ov_pcm_seek(&file, frame); }
  int Rate() { return int(ov_info(&file, -1)->rate); }
  std::int64_t Frames() { return std::max<std::int64_t>(ov_pcm_total(&file, -1), 0); }

 private:
  OggMemory memory;
  OggVorbis_File file;
};

std::shared_ptr<const AudioData> LoadOgg(std::shared_ptr<const std::string> file) {
  auto data = std::make_shared<AudioData>();
  data->ogg = std::move(file);
  data->channels = 2;
  {
    OggStream stream(*data->ogg);
    data->rate = stream.Rate();
    data->frames = stream.Frames();
  }
  if (double(data->frames) / data->rate > kLongSeconds) return data;

  std::vector<float> stereo(std::size_t(data->frames) * 2);
  data->frames = AudioReader(data).Read(stereo.data(), int(data->frames));
  stereo.resize(std::size_t(data->frames) * 2);
  for (const float value : stereo)
    data->samples.push_back(std::int16_t(std::clamp(value * 32768, -32768.f, 32767.f)));
  data->ogg = nullptr;
  return data;
}

AudioReader::AudioReader(std::shared_ptr<const AudioData> data) : data_(std::move(data)) {
  if (data_->ogg) stream_ = std::make_unique<OggStream>(*data_->ogg);
}
AudioReader::~AudioReader() = default;

int AudioReader::Read(float* stereo, int frames) {
  if (stream_) return stream_->Read(stereo, frames);
  const int count = int(std::min<std::int64_t>(frames, data_->frames - at_));
  const std::int16_t* from = data_->samples.data() + at_ * data_->channels;
  constexpr float kUnit = 1 / 32768.f;
  if (data_->channels == 2)
    for (int i = 0; i < 2 * count; ++i) stereo[i] = float(from[i]) * kUnit;
  else
    for (int i = 0; i < count; ++i) stereo[2 * i] = stereo[2 * i + 1] = float(from[i]) * kUnit;
  at_ += count;
  return count;
}

void AudioReader::Seek(std::int64_t frame) {
  at_ = std::clamp<std::int64_t>(frame, 0, data_->frames);
  if (stream_) stream_->Seek(at_);
}

static std::shared_ptr<const AudioData> DecodeAudio(std::string_view file) {
  return file.starts_with("OggS") ? LoadOgg(std::make_shared<const std::string>(file))
                                  : std::make_shared<AudioData>(DecodeWav(file));
}

AudioClip::AudioClip(std::string_view file) : data(DecodeAudio(file)) {}

static const AssetKind sounds({".ogg", ".wav"}, [](AssetFile file) -> MakeAsset {
  return [name = file.name, data = DecodeAudio(file.bytes)](Links&) {
    return Named(Make<AudioClip>(data), name);
  };
});

DESCRIBE(AudioClip, SharedObject) {
  LOCALS(name);
  METHODS(Seconds);
}

}  // namespace platform
