#include "presentation/effects/material_scripts.h"

#include <fmt/format.h>

#include "base/log.h"
#include "base/methods.h"
#include "platform/scene/time.h"
#include "presentation/shader_fields.h"

using platform::Component, platform::Material, platform::Name, platform::Ref, platform::Renderer;
using platform::Shared, platform::Time, platform::Vec2, platform::Vec4;
using presentation::SendFields, presentation::ShaderField;

namespace {

const Name kTiling = "_MainTex_ST";  // scale, then offset

Vec4 TilingOf(const Material& material) {
  return material.Find(kTiling) ? material.Vector(kTiling) : Vec4{1, 1, 0, 0};
}

void SetTextureOffset(Material& material, Vec2 offset) {
  const Vec4 tiling = TilingOf(material);
  material.Set(kTiling, Vec4{tiling.x, tiling.y, offset.x, offset.y});
}

Shared<Material> OwnMaterialOf(Ref<Renderer> renderer) {
  return renderer ? renderer->OwnMaterial() : nullptr;
}

}  // namespace

// ---- textures that move ----

void EffectScript_TextureLoop::OnCreate() {
  _render = object->Get<Renderer>();
  if (_render) _render->SetEnabled(false);  // until OnStart, the whole sheet would be seen
}

void EffectScript_TextureLoop::OnStart() {
  if (!_render) return;
  const auto columns = float(tileX), rows = float(tileY);
  secPerFrame = 1 / float(framerate);
  if (const Shared<Material> material = _render->OwnMaterial()) {
    const Vec4 tiling = TilingOf(*material);
    material->Set(kTiling, Vec4{1 / columns, 1 / rows, tiling.z, tiling.w});
  }
  for (int row = 1; row <= tileY; ++row)
    for (int column = 0; column < tileX; ++column)
      offsetArray.push_back({float(column) / columns, 1 - float(row) / rows});
  _render->SetEnabled(true);
}

void EffectScript_TextureLoop::OnFrame() {
  if (!_render || offsetArray.empty()) return;
  if (secPerFrame <= cd) {
    if (const Shared<Material> material = _render->OwnMaterial())
      SetTextureOffset(*material, offsetArray[_currentIndex]);
    _currentIndex = (_currentIndex + 1) % offsetArray.size();
    cd = 0;
  }
  cd += Time::Delta();
}

void EffectScript_TextureScale::OnEnable() {
  mTime = 0;
  if (!mat) mat = OwnMaterialOf(object->Get<Renderer>());
}

void EffectScript_TextureScale::OnFrame() {
  mTime += Time::Delta();
  if (!mat) return;
  const float a = curveX.Evaluate(mTime), b = curveY.Evaluate(mTime);
  mat->Set(kTiling, Vec4{a, b, .5f - a * .5f, .5f - b * .5f});
}

void EffectScript_TextureOffset::OnFixedStep() {
  offset = {float(SpeedX * -Time::Now()), float(SpeedY * -Time::Now())};
  if (!mat) mat = OwnMaterialOf(object->Get<Renderer>());
  if (mat) SetTextureOffset(*mat, offset);
}

void EffectScript_TextureOffset::OnDestory() {
  if (mat) mat->Destroy();
}

void EffectScale::OnCreate() {
  if (!ma) ma = object->Get<Renderer>();
}

void EffectScale::OnLateFrame() {
  static const Name kStretch = "_MainTexTling";
  v4.x = object->LocalScale().x;
  v4.z = object->LocalScale().y;
  if (const Shared<Material> material = OwnMaterialOf(ma)) material->Set(kStretch, v4);
}

// ---- values that are written once ----

void FrameAnimationOnce::OnCreate() {
  renders.clear();
  for (Component* component : object->Components())
    if (auto* renderer = platform::SceneObject::As<Renderer>(component)) renders.push_back(renderer);
}

void FrameAnimationOnce::OnEnable() {
  for (std::size_t i = 0; i < renders.size(); ++i) {
    if (!renders[i]) {
      platform::LogError(fmt::format("FrameAnimationOnce {0}节点组件{1}丢失", object->name, i));
    } else if (const Shared<Material> material = renders[i]->OwnMaterial()) {
      material->Set("_Index", 0);
      material->Set("_AlphaIndex", 1);
      material->Set("_CustomTime", float(Time::Now()));
    } else {
      platform::LogError(fmt::format("FrameAnimationOnce {0}节点材质{1}丢失", object->name, i));
    }
  }
}

void DiKuaiMianZhanPerRendererData::OnStart() {
  using Self = DiKuaiMianZhanPerRendererData;
  static const ShaderField<Self> kValues[] = {{"_Max", &Self::Max},
                                              {"_Min", &Self::Mix},
                                              {"_LightAlpha", &Self::LightAlpha},
                                              {"_Interval", &Self::Interval},
                                              {"_StartTime", &Self::StartTime},
                                              {"_LoopTime", &Self::LoopTime}};
  if (!mr) mr = object->Get<platform::MeshRenderer>();
  if (!mr) return;
  const auto prop = platform::Make<platform::Properties>();  // copies of a template share its block
  if (mr->block) prop->SetAll(*mr->block);
  SendFields(*this, kValues, *prop);
  mr->block = prop;
}

void MeshSortLayer::OnStart() {
  const Ref<platform::MeshRenderer> renderer = object->Get<platform::MeshRenderer>();
  for (const Shared<Material>& material : renderer->OwnMaterials()) {
    if (!material) continue;
    material->Set("_zWrite", 0);
    material->Set("_zTest", 4);
    material->state.depthWrite = false;  // what the two values above ask for
    material->state.depthTest = platform::Compare::LessEqual;
  }
  renderer->sortingOrder = _sortLayer;
}

// ---- values that are written in every frame ----

void TempMaterialAnimation::OnFrame() {
  using Self = TempMaterialAnimation;
  static const ShaderField<Self> kValues[] = {{"_SpecuIntensity", &Self::_specuIntensity},
                                              {"_SpecuColor", &Self::_specuColor},
                                              {"_SpecuRange", &Self::_specuRange}};
  if (!_skeletonGraphic) return;
  if (!_skeletonGraphic->material)  // the default material is shared by all
    _skeletonGraphic->SetMaterial(_skeletonGraphic->DefaultMaterial()->Copy());
  SendFields(*this, kValues, *_skeletonGraphic->material);
}

static void SetNamed(platform::Properties& where, const std::string& name, platform::Value value) {
  if (!name.empty()) where.Set(name, std::move(value));
}

void ShaderFloatList::Set() const { SetNamed(platform::globals, ShaderFloatName, Switch); }
void ShaderVectorList::Set() const { SetNamed(platform::globals, ShaderVectorName, Vector); }
void ShaderColorList::Set() const { SetNamed(platform::globals, ShaderColorName, Color); }
void MaterialFloatList::Set() const {
  if (Material) SetNamed(*Material, MaterialFloatName, Switch);
}

void ControllerMatetialShader::OnFrame() {
  for (const auto& entry : ShaderFloatName) entry.Set();
  for (const auto& entry : ShaderVectorName) entry.Set();
  for (const auto& entry : ShaderColorName) entry.Set();
  for (const auto& entry : MaterialFloatName) entry.Set();
}

DESCRIBE(EffectScript_TextureLoop, Component) {
  FIELDS(tileX, tileY, framerate);
  RANGE(tileX, 1, 256);
  RANGE(tileY, 1, 256);
}
DESCRIBE(EffectScript_TextureScale, Component) { FIELDS(curveX, curveY, mat); }
DESCRIBE(EffectScript_TextureOffset, Component) {
  FIELDS(SpeedX, SpeedY, offset, mat);
  METHODS(OnDestory);
}
DESCRIBE(EffectScale, Component) { FIELDS(ma, v4); }
DESCRIBE(FrameAnimationOnce, Component) { LOCALS(renders); }
DESCRIBE(DiKuaiMianZhanPerRendererData, Component) {
  FIELDS(mr, Max, Mix, LightAlpha, Interval, StartTime, LoopTime);
}
DESCRIBE(MeshSortLayer, Component) {
  FIELDS(_sortLayer);
  RANGE(_sortLayer, -32768, 32767);
}
DESCRIBE(TempMaterialAnimation, Component) { FIELDS(_specuIntensity, _specuColor, _specuRange); }
DESCRIBE(ShaderFloatList) { FIELDS(ShaderFloatName, Switch); }
DESCRIBE(ShaderVectorList) { FIELDS(ShaderVectorName, Vector); }
DESCRIBE(ShaderColorList) { FIELDS(ShaderColorName, Color); }
DESCRIBE(MaterialFloatList) { FIELDS(Material, MaterialFloatName, Switch); }
DESCRIBE(ControllerMatetialShader, Component) {
  FIELDS(ShaderFloatName, ShaderVectorName, ShaderColorName, MaterialFloatName);
}
