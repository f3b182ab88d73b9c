#include "assets/load_texture_to_material.h"

#include "base/hotfix.h"
#include "base/methods.h"
#include "platform/scene/scene.h"

using Engine::Ambrel::Asseter, Engine::Ambrel::BindId;
using platform::Ref, platform::Shared, platform::Texture;

void LoadTextureToMaterial::OnCreate() {
  if (!assetPath.empty()) Load();
}

void LoadTextureToMaterial::LoadTexture(std::string_view path) {
  HOTFIX(this, path);
  if (path == assetPath) return;
  assetPath = path;
  Load();
}

void LoadTextureToMaterial::Load() {
  const std::string path = assetPath;
  const std::uint32_t request = binding_.NewRequest();
  const Ref<LoadTextureToMaterial> self = this;
  Asseter::LoadAssetAsync<Texture>(path, this, [=](Shared<Texture> texture, BindId bindId) {
    if (!self) return;
    const bool overwritten = self->binding_.IsCurrent(request) && self->assetPath != path;
    if (overwritten) self->binding_.NewRequest();  // `assetPath` was set directly: this answer is outdated
    if (self->binding_.Accept(request, bindId)) self->material->Set("_MainTex", texture);
  });
}

DESCRIBE(LoadTextureToMaterial, platform::Component) {
  FIELDS(assetPath, material);
  METHODS(LoadTexture);
}
