// A flip-book player doesn't know what it animates: the syncer for its target's class writes each frame into
// the target. Syncers are pooled. A new kind is a class and a line beside it:
//   static const SyncerKind kind = SyncerKind::Of<QirImage, ImageSyncer>();
#pragma once

#include "base/type.h"
#include "core/object_pool.h"
#include "platform/gpu/renderer.h"
#include "presentation/animation/clip_data.h"

namespace RazavOvudodaze2V {

// One frame of either kind of clip. Texture and sizes are empty when the clip lacks this frame, or the frame
// a sprite.
struct Frame {
  Frame(const ClipData& clip, int index);

  const SpriteClipData* spriteClip;  // one of the two is null
  const UVClipData* uvClip;
  platform::Shared<platform::Sprite> sprite;
  platform::Shared<platform::Texture> texture;
  platform::Area uv;  // corner and extent
  platform::Vec2 pixels, units;  // the frame's size
};

class ISyncerPool;

class AnimtionSyncer : public platform::SharedObject {
 public:
  platform::Ref<ISyncerPool> pool;

  virtual void SetTarget(platform::Ref<platform::Object> target) = 0;  // null releases the old target
  virtual void SyncFrame(const ClipData& clip, int frame, bool adjustBorder, FilpDirection flip) = 0;
};

class ISyncerPool : public platform::SharedObject {
 public:
  virtual platform::Shared<AnimtionSyncer> Spawn() = 0;
  virtual void Recycle(platform::Shared<AnimtionSyncer> syncer) = 0;  // ignores those of another class
};

template <class Syncer>
class SyncerPool final : public ISyncerPool {
 public:
  platform::Shared<AnimtionSyncer> Spawn() override {
    platform::Shared<AnimtionSyncer> syncer = idle_.Take();
    if (!syncer) {
      syncer = platform::Make<Syncer>();
      syncer->pool = this;
    }
    return syncer;
  }
  void Recycle(platform::Shared<AnimtionSyncer> syncer) override {
    if (dynamic_cast<Syncer*>(syncer.Get())) idle_.Give(std::move(syncer));
  }

 private:
  TolvekCore::FreeList<AnimtionSyncer> idle_;
};

struct SyncerKind {  // a pool that every new AnimationManager registers
  const platform::Type* target;
  platform::Shared<ISyncerPool> (*makePool)();

  template <class Target, class Syncer>
  static SyncerKind Of() {
    const auto make = [] { return platform::Shared<ISyncerPool>(new SyncerPool<Syncer>); };
    return All().emplace_back(SyncerKind{&platform::TypeOf<Target>(), make});
  }
  static std::vector<SyncerKind>& All();
};

class MaterialSyncer : public AnimtionSyncer {  // writes the main texture, its scale and offset
 public:
  static constexpr std::string_view mainTextPropName = "_MainTex";

  void SetTarget(platform::Ref<platform::Object> target) override;
  void SyncFrame(const ClipData& clip, int frame, bool adjustBorder, FilpDirection flip) override;

 protected:
  bool WriteMaterial(const Frame& frame, FilpDirection flip);  // returns whether the texture has changed

 private:
  platform::Ref<platform::Material> material;
  platform::Ref<platform::Texture> textureCache;
};

class RendererSyncer : public MaterialSyncer {  // a renderer's own material; `adjustBorder` scales its object
 public:
  void SetTarget(platform::Ref<platform::Object> target) override;
  void SyncFrame(const ClipData& clip, int frame, bool adjustBorder, FilpDirection flip) override;

 private:
  platform::Ref<platform::SceneObject> transform;
};

class SpriteRendererSyncer : public MaterialSyncer {
 public:
  void SetTarget(platform::Ref<platform::Object> target) override;
  void SyncFrame(const ClipData& clip, int frame, bool adjustBorder, FilpDirection flip) override;

 private:
  platform::Ref<platform::SpriteRenderer> spriteRenderer;
  bool delaySetTarget = false;  // true until a UV clip needs the renderer's own material
};

}  // namespace RazavOvudodaze2V
