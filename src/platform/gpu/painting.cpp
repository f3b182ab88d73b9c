#include "platform/gpu/painting.h"

#include "base/log.h"
#include "platform/gpu/environment.h"
#include "platform/gpu/screen.h"

namespace platform {
namespace {

struct Effect {
  Component* component;
  ImageEffect* image;

  void Render(const Shared<Texture>& from, const Shared<Texture>& to) const {
    const long draws = deviceCounters.draws;
    if (component->IsRunning()) Guarded([&] { image->RenderImage(from, to); }, "image effect");
    if (deviceCounters.draws == draws) Blit(from, to);  // the effect drew nothing
  }
};

struct Paper {  // the kind of texture that a camera draws on
  int samples = 1;
  Format format = Format::Rgba8;
  friend bool operator==(const Paper&, const Paper&) = default;
};

Paper PaperOf(const Shared<Texture>& target) {
  if (!target) return {};
  return {std::max(target->samples, 1), target->Colors()};
}

struct Shot {  // what one camera does for the picture
  Ref<Camera> camera;
  std::vector<Effect> effects;
  Paper paper;

  explicit Shot(Ref<Camera> from) : camera(from) {
    for (Component* component : camera->object->Components()) {
      auto* image = component->IsRunning() ? dynamic_cast<ImageEffect*>(component) : nullptr;
      if (image) effects.push_back({component, image});
    }
  }
};

// Chooses each shot's paper. Returns how many shots can't be drawn on the target itself: up to the last that
// has effects or needs another paper. A camera that clears nothing needs the depths, and so the texture, of
// the one before it.
std::size_t ChoosePapers(const Paper& targets, std::span<Shot> shots) {
  std::size_t beside = 0;
  for (std::size_t i = 0; i < shots.size(); ++i) {
    Shot& shot = shots[i];
    shot.paper = targets;
    if (const Ref<Camera> camera = shot.camera) {  // else another picture's effects have ended it
      if (camera->allowMSAA) shot.paper.samples = std::max(targets.samples, environment.samples);
      if (camera->allowHDR) shot.paper.format = Format::Rgba16F;
      const bool goesOn = i > 0 && camera->clearFlags == ClearFlags::Nothing && shots[i - 1].effects.empty();
      if (goesOn) shot.paper = shots[i - 1].paper;
    }
    if (!shot.effects.empty() || shot.paper != targets) beside = i + 1;
  }
  return beside;
}

// Whether nothing is seen of what was there before.
bool CoversAll(const Shot& shot) {
  const Ref<Camera> camera = shot.camera;
  if (!camera || !camera->viewport.Contains({0, 0, 1, 1})) return false;
  return camera->clearFlags == ClearFlags::Skybox || camera->clearFlags == ClearFlags::SolidColor;
}

// Draws the cameras that share a target. `keep`: over what it held before.
void RenderInto(const Shared<Texture>& target, bool keep, std::span<Shot> shots, const DrawList& draws) {
  const Vec2 size = target ? target->Size() : ScreenSize();
  const std::size_t beside = ChoosePapers(PaperOf(target), shots);
  const auto newPicture = [&](const Paper& paper) {
    return Temporary(int(size.x), int(size.y), true, paper.format, paper.samples);
  };
  const auto pictureFor = [&](std::size_t shot) {
    return shot < beside ? newPicture(shots[shot].paper) : target;
  };
  Shared<Texture> now = pictureFor(0);

  const auto run = [&](auto record) {
    static CommandList list;  // keeps its memory, which is as large as the scene
    list.Reset();
    list.Target(now);
    record(list);
    list.Run();
    list.Reset();  // lets go of what it drew
  };
  const auto clear = [&](bool colors) { run([&](CommandList& list) { list.Clear({0, 0, 0, 1}, colors); }); };
  if (shots.empty() || !CoversAll(shots[0])) {
    keep &= target || !beside;  // a window can't be read
    if (keep && beside) Blit(target, now);
    if (!keep || beside) clear(!keep);
  }
  for (std::size_t i = 0; i < shots.size(); ++i) {
    const Shot& shot = shots[i];
    if (shot.camera) {  // else an effect has ended it
      run([&](CommandList& list) { shot.camera->Record(draws, list); });
      for (const Shared<CommandList>& commands : shot.camera->beforeEffects) commands->Run();
    }
    const bool goesOn = shot.effects.empty() && i + 1 < beside && shots[i + 1].paper == shot.paper;
    if (i >= beside || goesOn) continue;
    for (const Effect& effect : shot.effects) {
      const bool isLast = &effect == &shot.effects.back();
      const Shared<Texture> to = isLast ? pictureFor(i + 1) : newPicture({1, shot.paper.format});
      effect.Render(now, to);
      now = to;
    }
    if (shot.effects.empty()) {
      const Shared<Texture> to = pictureFor(i + 1);
      Blit(now, to);
      now = to;
    }
    if (i + 1 < shots.size()) clear(false);  // depths were not copied
  }
}

}  // namespace

void RenderCamera(Camera& camera, const DrawList& draws) {
  Shot shot(&camera);
  RenderInto(Shared<Texture>(camera.target), true, {&shot, 1}, draws);
}

void RenderCameras(const DrawList& draws, const Shared<Texture>& output) {
  std::vector<Shot> screen;
  std::vector<std::pair<Shared<Texture>, std::vector<Shot>>> pictures;  // drawn first: cameras may show them
  for (const Ref<Camera>& camera : Camera::Running()) {
    if (!camera->target) {
      screen.emplace_back(camera);
      continue;
    }
    auto known =
        std::ranges::find(pictures, camera->target, [](const auto& picture) { return picture.first; });
    if (known == pictures.end()) known = pictures.insert(known, {camera->target, {}});
    known->second.emplace_back(camera);
  }
  for (auto& [target, shots] : pictures) RenderInto(target, true, shots, draws);
  RenderInto(output, false, screen, draws);
}

}  // namespace platform
