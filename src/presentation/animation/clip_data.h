// Flip-book clips, whose frames are sprites or parts of one texture, and packages of clips. All are data
// assets:
//   {"class": "RazavOvudodaze2V::SpriteClipData", "FPS": 12, "Frames": ["Units/scout:a0", ...]}
#pragma once

#include <vector>

#include "platform/assets/data_assets.h"
#include "platform/gpu/sprite.h"

namespace RazavOvudodaze2V {

enum class WrapMode { Clamp, PingPong, Reverse };  // forward; there and back; backward

// None resets a widget's mirroring, Disable leaves it as it is. Elsewhere both mean unmirrored.
enum class FilpDirection { Disable = 0, None = 2, Horizontal = 4, Vertical = 8, Both = 12 };
inline bool MirrorsX(FilpDirection flip) { return int(flip) & int(FilpDirection::Horizontal); }
inline bool MirrorsY(FilpDirection flip) { return int(flip) & int(FilpDirection::Vertical); }

struct AnimationClipEventData {
  int Index = 0;  // the frame that raises the event
  std::string Name, ParamString;
  platform::Shared<platform::SharedObject> ParamUObject, ParamObject;
};

class ClipData : public platform::DataAsset {
 public:
  RazavOvudodaze2V::WrapMode WrapMode = RazavOvudodaze2V::WrapMode::Clamp;
  int FPS = 30;
  bool LoopMode = false;
  std::vector<AnimationClipEventData> Events;
  bool init = false;  // false: loading sets ClipName to the asset's name
  std::string ClipName;

  virtual int FrameCount() const = 0;
  const std::string& GetName() const { return ClipName; }
  void SetName(std::string_view value) { name = ClipName = value; }
  void CollectFrameEvents(int frameIndex, std::vector<AnimationClipEventData>& list) const;  // appends

  void OnAfterLoad() override;
};

class SpriteClipData : public ClipData {
 public:
  std::vector<platform::Shared<platform::Sprite>> Frames;
  bool AdjustPivot = true;  // widgets take each sprite's pivot

  int FrameCount() const override { return int(Frames.size()); }
};

struct UVData {  // in texture coordinates
  platform::Vec2 Tiling;  // the frame's corner
  platform::Vec2 Offset;  // its extent
};

class UVClipData : public ClipData {
 public:
  int PixelsPerUnit = 100;
  platform::Shared<platform::Texture> Texture;
  std::vector<UVData> Frames;

  int FrameCount() const override { return int(Frames.size()); }
};

using Clip = platform::Shared<ClipData>;
Clip FindClip(const std::vector<Clip>& clips, std::string_view name);  // the first of that name, or null

class ClipPackage : public platform::DataAsset {
 public:
  std::vector<Clip> clips;

  int Count() const { return int(clips.size()); }
  Clip Item(int index) const { return clips.empty() ? nullptr : clips.at(std::size_t(index)); }
  Clip GetClip(std::string_view clipName) const { return FindClip(clips, clipName); }
  void AddClip(Clip clip);  // ignores null
  void RemoveClip(Clip clip);
  void RemoveAt(int index);
  void Clear() { clips.clear(); }
};

}  // namespace RazavOvudodaze2V
