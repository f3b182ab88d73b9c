// Loads a texture by path and makes it a material's main texture, for as long as this component lives.
#pragma once

#include <string>

#include "assets/asset_binding.h"
#include "platform/gpu/material.h"
#include "platform/scene/component.h"

class LoadTextureToMaterial : public platform::Component {
 public:
  std::string assetPath;
  platform::Shared<platform::Material> material;

  void LoadTexture(std::string_view path);  // the old texture stays until the new one is there

  void OnCreate() override;

 private:
  void Load();

  Engine::Ambrel::AssetBinding binding_;
};
