// The game's own lights. Enabled ones register with the light manager, which in every frame writes to the
// shader globals the first four point lights, the newest important one, and the directional light of the
// highest priority. The manager is made on first use and ends with a soft restart.
#pragma once

#include "application/ovo_switch.h"
#include "platform/gpu/material.h"
#include "platform/motion/curve.h"

namespace TolvekAmbrel::Graphics {

struct LightSetting {
  platform::Color LightColor;
  float Range = 1;
  platform::AnimationCurve LightCurve;
};

class VisualPointLight : public App::OvoSwitch {
 public:
  platform::Color LightColor;
  float Range = 1;
  platform::AnimationCurve LightCurve;  // its intensity over the game's clock; without keys it is dark
  bool Important = false;
  LightSetting OriginaSetting;  // an important light's values at its creation

  float Intensity() const;
  float CurrentRange() const { return OriginaSetting.Range; }
  void SetOriginal();

  void OnAwake() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  // How the important light fades with distance.
  static inline platform::Shared<platform::Texture> lightCurveMap;
};

class VisualDirectionalLight : public App::OvoSwitch {  // shines along its object's z
 public:
  int priority = 0;  // read when it is enabled
  float intensity = 0;
  platform::Color color{0, 0, 0, 0};
  bool UseIntensityCurve = false;
  platform::AnimationCurve IntensityCurve;  // over LifeTime; dark after a curve that plays once
  double LifeTime = 0;  // seconds since it was enabled

  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;
};

class GraphicDrawObstruction : public App::OvoSwitch {  // marks what may stand in the way of a view
 public:
  static inline std::vector<platform::Ref<GraphicDrawObstruction>> obstructions;  // the enabled ones

  void check() {}
  void OnEnable() override { obstructions.push_back(this); }
  void OnDisable() override { std::erase(obstructions, platform::Ref<GraphicDrawObstruction>(this)); }
};

class LightManager : public platform::Component {
 public:
  using PointLights = std::vector<platform::Ref<VisualPointLight>>;

  // Optional order of the point lights: returns 1 when `a` belongs after `b`.
  platform::Delegate<int(VisualPointLight& a, VisualPointLight& b)> SortComparer;

  static platform::Ref<LightManager> Instance();
  static bool Exists() { return bool(_instance); }
  void DestroySelf();  // all is dark at once; its object goes a moment later

  static platform::Ref<VisualDirectionalLight> DirectionalLight();  // the game's sun; may be null

  void AddDirectionalLight(VisualDirectionalLight& light);
  void RemoveDirectionalLight(VisualDirectionalLight& light);
  void AddPointLight(VisualPointLight& light);
  void RemoveLight(VisualPointLight& light);
  const PointLights& GetVPLights() const { return NoImportantlists; }
  static platform::Name GetShaderPropertyID(std::string_view name) { return name; }

  void OnLateFrame() override;

 private:
  void SortActiveLights();
  void SendCustomLights();
  void SendImportantLight();
  void SendDirectionalLight();
  static void ResetGlobals();

  static inline platform::Ref<LightManager> _instance;
  std::vector<platform::Ref<VisualDirectionalLight>> _directionalLights;  // from the highest priority down
  PointLights NoImportantlists;
  PointLights Importantlists;  // the newest first
  PointLights activeLights;  // lit in this frame
};

}  // namespace TolvekAmbrel::Graphics
