#include "game/script/video_companions.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/methods.h"
#include "platform/canvas/label.h"
#include "platform/scene/time.h"

using namespace platform;

// ---- the guard ----

void VideoPreventJammed::OnFrame() {
  if (!videoPlayer || !videoPlayer->IsPlaying()) return;
  WatchPosition();
  if (videoPlayer && videoTime >= 0) WatchClock();
}

void VideoPreventJammed::WatchPosition() {
  if (videoPlayer->Seconds() != _checkTime) {
    _checkTime = videoPlayer->Seconds();
    _waitFrameTime = 0;
    return;
  }
  if (++_waitFrameTime <= _waitFrameMaxTime) return;
  _waitFrameTime = 0;
  videoPlayer->StepForward();
  if (videoPlayer->Seconds() != _checkTime) return;
  videoTime = -1;
  if (errorEvent) errorEvent(*videoPlayer, "视频播放卡主了");
}

void VideoPreventJammed::WatchClock() {
  videoTime += Time::Delta();
  if (videoTime < videoPlayer->Length()) return;
  videoTime = -1;
  videoPlayer->Stop();
  if (outTimeEvent) outTimeEvent(*videoPlayer);
}

// ---- subtitles ----

std::string SubtitleBlock::ToString() const {
  return fmt::format("Index: {} From: {} To: {} Text: {}", Index, From, To, Text);
}

void VideoSubtitle::AddSubtitleBlock(int index, double from, double to, std::string text) {
  subtitleBlockList.emplace_back(index, float(from), float(to), std::move(text));
}

void VideoSubtitle::ResetVideo() {
  subtitleBlockList.clear();
  Show("");
}

void VideoSubtitle::Stop() {
  ResetVideo();
  SetEnabled(false);
}

void VideoSubtitle::OnFrame() {
  if (!vp || !vp->IsPlaying()) return;
  localTimer = offset + float(vp->Seconds());
  const auto block = std::ranges::find_if(subtitleBlockList, [&](const SubtitleBlock& one) {
    return one.From <= localTimer && localTimer <= one.To;
  });
  Show(block == subtitleBlockList.end() ? std::string_view("") : block->Text);
}

void VideoSubtitle::Show(std::string_view text) {
  const bool shown = !text.empty();
  if (subtitletext->text != text) {
    subtitletext->SetText(text);
    RebuildLayout(*subtitletext->object);  // so that the background fits in this very frame
  }
  TextBg->SetActive(shown);
}

DESCRIBE(VideoPreventJammed, Component) {
  FIELDS(videoPlayer, videoTime, _waitFrameMaxTime);
  LOCALS(errorEvent, outTimeEvent);
}
DESCRIBE(SubtitleBlock) {
  FIELDS(Index, Length, From, To, Text);
  CONSTRUCTORS((int, float, float, std::string));
  METHODS(ToString);
}
DESCRIBE(VideoSubtitle, Component) {
  FIELDS(offset, subtitletext, TextBg);
  LOCALS(subtitleBlockList);
  METHODS(AddSubtitleBlock, Play, ResetVideo, Stop);
}
