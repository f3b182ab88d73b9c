#include "presentation/animation/clip_data.h"

#include <algorithm>

#include "base/methods.h"

namespace RazavOvudodaze2V {

void ClipData::OnAfterLoad() {
  if (!std::exchange(init, true)) ClipName = name;
}

void ClipData::CollectFrameEvents(int frameIndex, std::vector<AnimationClipEventData>& list) const {
  for (const AnimationClipEventData& event : Events)
    if (event.Index == frameIndex) list.push_back(event);
}

Clip FindClip(const std::vector<Clip>& clips, std::string_view name) {
  const auto found =
      std::ranges::find_if(clips, [&](const Clip& clip) { return clip && clip->ClipName == name; });
  return found == clips.end() ? nullptr : *found;
}

void ClipPackage::AddClip(Clip clip) {
  if (clip) clips.push_back(std::move(clip));
}

void ClipPackage::RemoveClip(Clip clip) {
  if (const auto found = std::ranges::find(clips, clip); found != clips.end()) clips.erase(found);
}

void ClipPackage::RemoveAt(int index) {
  clips.erase(clips.begin() + platform::InRange(index, {0, Count() - 1.0}, "index"));
}

DESCRIBE_ENUM(WrapMode, Clamp, PingPong, Reverse)
DESCRIBE_ENUM(FilpDirection, Disable, None, Horizontal, Vertical, Both)
DESCRIBE(AnimationClipEventData) { FIELDS(Index, Name, ParamString, ParamUObject, ParamObject); }
DESCRIBE(UVData) { FIELDS(Tiling, Offset); }

DESCRIBE(ClipData, platform::DataAsset) {
  FIELDS(WrapMode, FPS, LoopMode, Events, init, ClipName);
  PROPERTY(FrameCount, FrameCount);
  PROPERTY(name, GetName, SetName);
  METHODS(CollectFrameEvents);
}
DESCRIBE(SpriteClipData, ClipData) {
  FIELDS(Frames, AdjustPivot);
  CONSTRUCTORS(());
}
DESCRIBE(UVClipData, ClipData) {
  FIELDS(PixelsPerUnit, Texture, Frames);
  CONSTRUCTORS(());
}
DESCRIBE(ClipPackage, platform::DataAsset) {
  FIELDS(clips);
  CONSTRUCTORS(());
  PROPERTY(Count, Count);
  METHODS(Item, GetClip, AddClip, RemoveClip, RemoveAt, Clear);
  METHOD("Item", &ClipPackage::GetClip);
}

}  // namespace RazavOvudodaze2V
