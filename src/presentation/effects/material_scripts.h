// Components that artists put on effects to move textures and shader values without a clip. Each writes to
// its renderer's own copy of the material, unless it says otherwise.
#pragma once

#include "platform/canvas/skeleton_graphic.h"
#include "platform/gpu/renderer.h"
#include "platform/motion/curve.h"

// Shows the cells of a sheet in reading order, for ever.
class EffectScript_TextureLoop : public platform::Component {
 public:
  int tileX = 1, tileY = 1, framerate = 16;

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  std::vector<platform::Vec2> offsetArray;
  float secPerFrame = 0, cd = 0;  // cd: seconds since the last change
  platform::Ref<platform::Renderer> _render;
  std::size_t _currentIndex = 0;
};

class EffectScript_TextureScale : public platform::Component {  // scales a texture about its centre
 public:
  platform::AnimationCurve curveX, curveY;  // over seconds since OnEnable
  platform::Shared<platform::Material> mat;

  void OnEnable() override;
  void OnFrame() override;

 private:
  double mTime = 0;
};

class EffectScript_TextureOffset : public platform::Component {  // scrolls by the game's clock
 public:
  float SpeedX = .25f, SpeedY = .25f;
  platform::Vec2 offset;
  platform::Shared<platform::Material> mat;

  void OnDestory();  // destroys the material; not a hook
  void OnFixedStep() override;
};

class EffectScale : public platform::Component {  // repeats a texture as its object is stretched
 public:
  platform::Ref<platform::Renderer> ma;
  platform::Vec4 v4{1, 1, 0, 0};  // x and z follow the object's scale

  void OnCreate() override;
  void OnLateFrame() override;
};

class FrameAnimationOnce : public platform::Component {  // restarts a shader's animation when it is enabled
 public:
  std::vector<platform::Ref<platform::Renderer>> renders;  // those beside it when it was created

  void OnCreate() override;
  void OnEnable() override;
};

class DiKuaiMianZhanPerRendererData : public platform::Component {  // sets these values for one renderer
 public:
  platform::Ref<platform::MeshRenderer> mr;
  float Max = 0, Mix = 0, LightAlpha = 0, Interval = 0, StartTime = 0, LoopTime = 0;

  void OnStart() override;
};

// Draws a mesh in a fixed order, without writing its depth.
class MeshSortLayer : public platform::Component {
 public:
  int _sortLayer = 0;

  void OnStart() override;
};

class TempMaterialAnimation : public platform::Component {  // lets clips move the shine of a skeletal graphic
 public:
  float _specuIntensity = 0;
  platform::Color _specuColor{0, 0, 0, 0};
  float _specuRange = 0;

  void OnCreate() override { _skeletonGraphic = object->Get<platform::SkeletonGraphic>(); }
  void OnFrame() override;

 private:
  platform::Ref<platform::SkeletonGraphic> _skeletonGraphic;
};

// ---- switches of shaders ----
// Set a value for all materials, or for one shared one. Entries without a name are skipped.

struct ShaderFloatList {
  std::string ShaderFloatName = "_DebugSwitch";
  float Switch = 0;
  void Set() const;
};
struct ShaderVectorList {
  std::string ShaderVectorName = "_DebugDir";
  platform::Vec4 Vector;
  void Set() const;
};
struct ShaderColorList {
  std::string ShaderColorName = "_DebugColor";
  platform::Color Color{0, 0, 0, 0};
  void Set() const;
};
struct MaterialFloatList {
  platform::Shared<platform::Material> Material;
  std::string MaterialFloatName = "_CloseSwitch";
  float Switch = 0;
  void Set() const;
};

class ControllerMatetialShader : public platform::Component {  // sets all its entries in every frame
 public:
  std::vector<ShaderFloatList> ShaderFloatName;
  std::vector<ShaderVectorList> ShaderVectorName;
  std::vector<ShaderColorList> ShaderColorName;
  std::vector<MaterialFloatList> MaterialFloatName;

  void OnFrame() override;
};
