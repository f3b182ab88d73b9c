#include "presentation/effects/scene_pieces.h"

#include "base/log.h"
#include "base/methods.h"
#include "platform/gpu/static_batch.h"
#include "platform/scene/routine.h"
#include "presentation/splines/spline.h"

using platform::Ref, platform::Renderer, platform::Vec4;

void PrefabLightmapData::LoadLightmap() {
  const Ref<Renderer> renderer = object->Get<Renderer>();
  if (!renderer) return;
  renderer->lightmapIndex = _lightmapIndex;
  renderer->lightmapScaleOffset = _lightmapOffsetScale;
}

void PrefabLightmapData::SaveLightmap() {
  const Ref<Renderer> renderer = object->Get<Renderer>();
  if (renderer) SaveLightmap(renderer->lightmapIndex, renderer->lightmapScaleOffset);
}

void PrefabLightmapData::SaveLightmap(int index, Vec4 offsetScale) {
  _lightmapIndex = index;
  _lightmapOffsetScale = offsetScale;
}

void PrefabLightmapData::OnEnable() {
  if (AutoLoadOnEnable) LoadLightmap();
}

Ref<StaticBatchingHandler> StaticBatchingHandler::StaticBatchingCombine(platform::SceneObject& root,
                                                                        bool AutoBatchingOnAwake) {
  const Ref<StaticBatchingHandler> handler = root.GetOrAdd<StaticBatchingHandler>();
  if (!AutoBatchingOnAwake) handler->AutoCombineOnEnable = false;
  return handler;
}

void StaticBatchingHandler::CombineMesh() {
  if (!_isStarted) return platform::LogWarning("StaticBatchingHandler is not init. Ignore CombineMesh() .");
  if (DebugInfo)
    platform::LogInfo("StaticBatchingHandler :: Start StaticBatching Combine [" + object->Path() + "] .");
  platform::StaticBatch::Combine(*object);
}

void StaticBatchingHandler::CombineMesh(float delayTime) {
  MeshCombineDelayTime = delayTime;
  StartRoutine(CombineLater());
}

platform::Routine StaticBatchingHandler::CombineLater() {
  co_await platform::Seconds(MeshCombineDelayTime);
  CombineMesh();
}

void StaticBatchingHandler::OnStart() {
  _isStarted = true;
  if (AutoCombineOnEnable) StartRoutine(CombineLater());
}

void StaticBatchingHandler::OnEnable() {
  if (_isStarted && AutoCombineOnEnable) CombineMesh();
}

void WorldTrashform::OnFrame() {
  Position = object->Position();
  Rotation = object->Rotation();
  RotationEuler = ToEuler(Rotation);
  Scale = object->Scale();
}

DESCRIBE(PrefabLightmapData, platform::Component) {
  FIELDS(_lightmapIndex, _lightmapOffsetScale, AutoLoadOnEnable);
  PROPERTY(lightmapIndex, LightmapIndex);
  PROPERTY(LightmapIndex, LightmapIndex, SetLightmapIndex);
  PROPERTY(lightmapOffsetScale, lightmapOffsetScale, SetLightmapOffsetScale);
  METHODS(LoadLightmap);
  METHOD("SaveLightmap", [](PrefabLightmapData& self) { self.SaveLightmap(); });
  METHOD("SaveLightmap",
         [](PrefabLightmapData& self, int index, Vec4 part) { self.SaveLightmap(index, part); });
}
DESCRIBE(StaticBatchingHandler, platform::Component) {
  FIELDS(DebugInfo, AutoCombineOnEnable, MeshCombineDelayTime);
  METHODS(StaticBatchingCombine);
  METHOD("CombineMesh", [](StaticBatchingHandler& self) { self.CombineMesh(); });
  METHOD("CombineMesh", [](StaticBatchingHandler& self, float delayTime) { self.CombineMesh(delayTime); });
}
DESCRIBE(CameraPlusData, platform::Component) {
  FIELDS(TargetMode, TargetPos, TargetDistance, LockFocalPlane, TargetHalfConrner, TargetMoveSpline,
         TargetMoveSplineValue, FovMode, FOV);
}
DESCRIBE(WorldTrashform, platform::Component) { LOCALS(Position, RotationEuler, Rotation, Scale); }
