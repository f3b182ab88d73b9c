// Components for scenes that are put together from templates while the game runs.
#pragma once

#include "base/type.h"
#include "platform/scene/scene.h"

namespace TolvekAmbrel::Splines {
class Spline;
}

// Keeps the lightmap settings of the renderer beside it, so that copies of a template get them, too.
class PrefabLightmapData : public platform::Component {
 public:
  bool AutoLoadOnEnable = true;

  int LightmapIndex() const { return _lightmapIndex; }
  void SetLightmapIndex(int index) { _lightmapIndex = index; }
  // Scale in x and y, then offset.
  platform::Vec4 lightmapOffsetScale() const { return _lightmapOffsetScale; }
  void SetLightmapOffsetScale(platform::Vec4 value) { _lightmapOffsetScale = value; }

  void LoadLightmap();  // into the renderer
  void SaveLightmap();  // from the renderer
  void SaveLightmap(int index, platform::Vec4 offsetScale);

  void OnEnable() override;

 private:
  friend void Describe(platform::Describer<PrefabLightmapData>);
  int _lightmapIndex = 0;
  platform::Vec4 _lightmapOffsetScale;
};

class StaticBatchingHandler : public platform::Component {  // merges the meshes below its object
 public:
  bool DebugInfo = false;
  bool AutoCombineOnEnable = false;  // the first time after the delay, later at once
  float MeshCombineDelayTime = .5f;

  // Returns the root's handler, added when missing. False switches its AutoCombineOnEnable off; true changes
  // nothing.
  static platform::Ref<StaticBatchingHandler> StaticBatchingCombine(platform::SceneObject& root,
                                                                    bool AutoBatchingOnAwake);
  void CombineMesh();  // before OnStart, only logs a warning
  void CombineMesh(float delayTime);

  void OnStart() override;
  void OnEnable() override;

 private:
  platform::Routine CombineLater();
  bool _isStarted = false;
};

class CameraPlusData : public platform::Component {  // an author's notes on a shot
 public:
  bool TargetMode = false;
  platform::Vec3 TargetPos;
  float TargetDistance = 500;
  bool LockFocalPlane = false;
  platform::Vec2 TargetHalfConrner;
  platform::Ref<TolvekAmbrel::Splines::Spline> TargetMoveSpline;
  float TargetMoveSplineValue = 0;
  int FovMode = -1;
  float FOV = -1;

  void Aawke() { platform::Destroy(this); }
};

class WorldTrashform : public platform::Component {  // shows inspectors where its object is in the world
 public:
  platform::Vec3 Position, RotationEuler;
  platform::Quat Rotation;
  platform::Vec3 Scale;

  void OnFrame() override;
};
