#include "presentation/views/environment_setting.h"

#include "application/application.h"
#include "base/methods.h"
#include "presentation/graphics/graphics_manager.h"

namespace TolvekAmbrel::Scene {

using App::QNApplication, Graphics::GraphicsManager, platform::environment;

platform::Ref<GraphicsManager> EnvironmentSetting::mgr() {
  if (!_mgr && QNApplication::Exists()) _mgr = QNApplication::Instance()->GetManager<GraphicsManager>();
  return _mgr;
}

void EnvironmentSetting::OnEnable() {
  WaitConditionWhenDo(*this, [] { return QNApplication::IsInited; }, [this] { UpdateEnvData(true); });
}

void EnvironmentSetting::UpdateEnvData(bool) {
  environment.fogMode = Fogmode;
  environment.fogStart = FogStart;
  environment.fogColor = FogColor;
  environment.fogEnd = FogEnd;
  environment.fog = Fog;
  if (const auto graphics = mgr(); graphics && graphics->ShadowMgr) graphics->ShadowMgr->ZClipFar = ZClipFar;
}

DESCRIBE(EnvironmentSetting, App::OvoSwitch) {
  FIELDS(LightMaps, AmbientColor, Fog, FogColor, Fogmode, FogDensity, FogStart, FogEnd, ZClipFar);
  METHODS(UpdateEnvData);
}

}  // namespace TolvekAmbrel::Scene
