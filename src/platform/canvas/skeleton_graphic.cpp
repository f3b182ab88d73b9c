#include "platform/canvas/skeleton_graphic.h"

#include "base/methods.h"
#include "platform/scene/time.h"

namespace platform {

bool SkeletonGraphic::Play(int track, std::string_view animation, bool loop) {
  const auto index = std::size_t(InRange(track, {0, 15}, "track"));
  if (!skeleton || !skeleton->Find(animation)) return false;
  if (index >= tracks.size()) tracks.resize(index + 1);
  tracks[index] = {std::string(animation), 0, loop};
  SetVerticesDirty();
  return true;
}

void SkeletonGraphic::OnFrame() {
  for (SkeletonTrack& track : tracks) {
    const SkeletonAnimation* animation = skeleton ? skeleton->Find(track.animation) : nullptr;
    if (!IsFinite(track.trackTime)) track.trackTime = 0;
    track.trackTime += Time::Delta();
    if (!animation) continue;
    const WrapMode wrap = track.loop ? WrapMode::Loop : WrapMode::ClampForever;
    track.trackTime = float(WrapTime(track.trackTime, animation->Length(), wrap));
  }
  SetVerticesDirty();  // also without tracks: scripts may have changed the figure
}

Shared<Texture> SkeletonGraphic::MainTexture() const {
  const Shared<Texture> own = skeleton ? skeleton->GetTexture() : nullptr;
  return own ? own : Graphic::MainTexture();
}

Shared<Material> SkeletonGraphic::DefaultMaterial() const {
  static const Shared<Material> common = [] {
    const Shared<Shader> own = Shader::Find("UI/Skeleton");
    return own ? Make<Material>(own) : DefaultUiMaterial();
  }();
  return common;
}

void SkeletonGraphic::Populate(UiMesh& mesh) {
  if (skeleton) skeleton->Draw(tracks, color, mesh);
}

DESCRIBE(SkeletonGraphic, Graphic) {
  FIELDS(skeleton, tracks);
  METHODS(Play);
}

}  // namespace platform
