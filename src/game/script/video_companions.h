// Two components for the object of a VideoPlayer: a guard against films that are stuck, and subtitles. Both
// rest while it isn't playing.
#pragma once

#include "platform/video/video_player.h"

namespace platform {
class Label;
}

// When the film stands still for long, steps it on by one picture; when that doesn't help, reports a failure.
class VideoPreventJammed : public platform::Component {
 public:
  platform::Ref<platform::VideoPlayer> videoPlayer;
  platform::Delegate<void(platform::VideoPlayer&, const std::string&)> errorEvent;  // again while it is stuck
  platform::Delegate<void(platform::VideoPlayer&)> outTimeEvent;  // the player has been stopped
  float videoTime = -1;  // a clock of its own that ends the film at its length; negative: off

  void OnFrame() override;

 private:
  friend void Describe(platform::Describer<VideoPreventJammed>);
  void WatchPosition();
  void WatchClock();

  double _checkTime = 0;  // where the film was last seen
  float _waitFrameTime = 0, _waitFrameMaxTime = 30;  // in frames
};

struct SubtitleBlock {
  int Index = 0;
  float Length = 0, From = 0, To = 0;  // seconds; both ends count
  std::string Text;

  SubtitleBlock() = default;
  SubtitleBlock(int index, float from, float to, std::string text)
      : Index(index), Length(to - from), From(from), To(to), Text(std::move(text)) {}
  std::string ToString() const;
};

class VideoSubtitle : public platform::Component {
 public:
  float offset = 0;  // added to the film's time: below 0, subtitles come later
  platform::Ref<platform::Label> subtitletext;
  platform::Ref<platform::SceneObject> TextBg;  // shown while there is a text
  std::vector<SubtitleBlock> subtitleBlockList;  // the first that fits is shown

  void AddSubtitleBlock(int index, double from, double to, std::string text);
  void Play() { SetEnabled(true); }
  void ResetVideo();  // no blocks, no text
  void Stop();

  void OnCreate() override { vp = object->Get<platform::VideoPlayer>(); }
  void OnFrame() override;

 private:
  void Show(std::string_view text);

  platform::Ref<platform::VideoPlayer> vp;
  float localTimer = 0;
};
