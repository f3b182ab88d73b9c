// Plays voice messages where there is no native voice service. It loads only the first sound, and then plays
// that for every address.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "sdk/client/ui/panels.h"

namespace platform {
class AudioSource;
}

namespace VandSpace {

class VandAudioPlayer : public VandSingleUI<VandAudioPlayer> {
 public:
  static constexpr VandResPathAttr kResPath{"vand_audio_layer"};
  static constexpr VandResTypeAttr kResType{VandResType::NewObject};
  using OnPlay = platform::Delegate<void()>;
  using OnStop = platform::Delegate<void()>;

  void StartAudio(std::string url, OnPlay onPlay);  // a failure is only logged; the next call tries again
  void StopAudio(OnStop onStop);  // does nothing unless it is playing

  void OnCreate() override;

 private:
  void OnLoaded(std::string_view file, const OnPlay& onPlay);
  void Play(const OnPlay& onPlay);

  platform::Ref<platform::AudioSource> audioSource;
  bool _IsStop = false, _IsLoaded = false;
};

}  // namespace VandSpace
