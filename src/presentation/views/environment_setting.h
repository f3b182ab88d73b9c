// A scene's fog, and how far its projected shadows reach. Sets both anew in every frame while it is enabled.
#pragma once

#include "application/ovo_switch.h"
#include "platform/gpu/environment.h"
#include "platform/gpu/texture.h"

namespace TolvekAmbrel::Graphics {
class GraphicsManager;
}

namespace TolvekAmbrel::Scene {

class EnvironmentSetting : public App::OvoSwitch {
 public:
  bool Fog = false;
  platform::Color FogColor{0, 0, 0, 0};
  platform::FogMode Fogmode{};  // 0 unless set: no fog is seen
  float FogStart = 0, FogEnd = 0;
  float ZClipFar = 1000;

  // Only stored here: GameUtility::LoadEnviromentSetting applies the lightmaps and the density.
  std::vector<platform::Shared<platform::Texture>> LightMaps;
  platform::Color AmbientColor{0, 0, 0, 0};
  float FogDensity = 0;

  platform::Ref<Graphics::GraphicsManager> mgr();  // the application's; may be null
  virtual void UpdateEnvData(bool force);  // `force` changes nothing

  void OnEnable() override;
  void OnUpdate() override { UpdateEnvData(false); }

 private:
  platform::Ref<Graphics::GraphicsManager> _mgr;
};

}  // namespace TolvekAmbrel::Scene
