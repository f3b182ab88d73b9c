// Quads that cost one draw for each material: in every frame, the manager puts all enabled QNSprites of a
// material into one mesh.
#pragma once

#include "application/ovo_switch.h"
#include "platform/gpu/renderer.h"

namespace TolvekAmbrel {

class QNSprite : public App::OvoSwitch {
 public:
  // One entry for each corner.
  std::vector<platform::Vec3> Vertices{{-.5f, -.5f, 0}, {-.5f, .5f, 0}, {.5f, .5f, 0}, {.5f, -.5f, 0}};
  std::vector<platform::Color> Colors{4, platform::Color()};
  std::vector<platform::Vec2> TexCoords{{0, 0}, {0, 1}, {1, 1}, {1, 0}};

  const platform::Shared<platform::Material>& Material() const { return _material; }  // null: not drawn
  void SetMaterial(platform::Shared<platform::Material> material);

  void OnEnable() override;
  void OnDisable() override;

 private:
  friend void Describe(platform::Describer<QNSprite>);
  platform::Shared<platform::Material> _material;
};

class QNSpriteManager : public platform::Component {  // made on first use; goes with its scene
 public:
  static constexpr int DEFAULT_SPRITE_BUFFER_COUNT = 8;

  // One material's quads. Its mesh doubles when it is full, and halves when less than a quarter is used.
  class SpriteEntity {
   public:
    explicit SpriteEntity(const platform::Shared<platform::Material>& material);
    platform::Ref<platform::SceneObject> Entity;
    platform::Shared<platform::Mesh> Mesh;

    void AddSprite(QNSprite& sprite);
    void RemoveSprite(QNSprite& sprite);
    int Count() const { return int(_sprites.size()); }
    void Update();
    void Dispose();

   private:
    void _InitAttributes();
    std::size_t _bufferCount = DEFAULT_SPRITE_BUFFER_COUNT;
    std::vector<platform::Ref<QNSprite>> _sprites;
  };

  static platform::Ref<QNSpriteManager> Instance();
  static bool Exists() { return bool(_instance); }

  void AddSprite(QNSprite& sprite);
  void RemoveSprite(QNSprite& sprite);

  void OnLateFrame() override;
  void OnDestroy() override;

 private:
  static inline platform::Ref<QNSpriteManager> _instance;
  std::vector<std::pair<platform::Shared<platform::Material>, SpriteEntity>> _entitys;
};

}  // namespace TolvekAmbrel
