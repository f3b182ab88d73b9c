#include "presentation/animation/gpu_animation.h"

#include <cmath>

#include "platform/scene/time.h"
#include "presentation/animation/describe_gpu_anim.h"

using namespace platform;

DESCRIBE(IGPUAnim) {}

namespace GPUAnim {
namespace {

const Name kAnimInfo = "_AnimInfo", kSpeed = "_Speed", kAnimId = "_AnimID", kBasis = "_Basis",
           kLoop = "_Loop", kPlayOnce = "_Once", kColor = "_Color", kRockify = "_RockifySwitch";

}  // namespace

// ---- clip tables ----

int GPUAnimCfg::IndexOf(std::string_view clipName) const {
  const auto found = std::ranges::find(AnimClips, clipName, &AnimClipInfo::clipName);
  return found == AnimClips.end() ? -1 : int(found - AnimClips.begin());
}

std::vector<std::string> GPUAnimCfg::Names() const {
  std::vector<std::string> names;
  for (const AnimClipInfo& clip : AnimClips) names.push_back(clip.clipName);
  return names;
}

GPUAnimationData::GPUAnimationData(Shared<AnimationClip> clip)
    : AnimClipInfo{clip->name, clip->Length(), 0, int(clip->frameRate * clip->Length())}, animClip(clip) {}

GPUAnimationData::GPUAnimationData(const AnimatorState& state) : GPUAnimationData(state.clip) {
  clipName = state.name;
  stateClip = state;
}

// ---- preparation ----

void GPUAnimUtility::SetupAnimInfo(Material& material, const GPUAnimCfg* cfg) {
  if (!cfg) return;
  for (std::size_t i = 0; i < std::min(cfg->AnimClips.size(), kMostClips); ++i) {
    const AnimClipInfo& clip = cfg->AnimClips[i];
    animInfo[i] = {clip.animLength, float(clip.startFrame), float(clip.frameCount), 0};
  }
  material.Set(kAnimInfo, animInfo);
  material.Set(kSpeed, 1);
  materials.insert(material.Id());
}

void GPUAnimUtility::SetupMesh(Mesh& mesh) {
  if (!meshes.insert(mesh.Id()).second) return;
  const std::size_t count = mesh.VertexCount();
  std::vector<Vec2> numbers(count), firstBones(count), lastBones(count);
  std::vector<Color32> weights(count);
  for (std::size_t i = 0; i < count; ++i) {
    const auto [bone, weight] = i < mesh.weights.size() ? mesh.weights[i] : BoneWeight();
    numbers[i] = {float(i), 0};
    firstBones[i] = {float(bone[0]), float(bone[1])};
    lastBones[i] = {float(bone[2]), float(bone[3])};
    weights[i] = ToColor32({weight[0], weight[1], weight[2], weight[3]});
  }
  mesh.Set<Vec2>(Channel::Uv1, numbers);
  mesh.Set<Vec2>(Channel::Uv2, firstBones);
  mesh.Set<Vec2>(Channel::Uv3, lastBones);
  mesh.Set<Color32>(Channel::Color, weights);
}

void GPUAnimUtility::CalculateFrustumPlanes(const Camera& camera, std::span<Plane> planes) {
  const auto frustum = camera.Frustum();
  if (planes.size() < frustum.size())
    throw std::invalid_argument("planes: Output array must be at least 6 in length.");
  std::ranges::copy(frustum, planes.begin());
}

void GPUAnimUtility::OnDispose() {
  meshes.clear();
  materials.clear();
}

// ---- the component ----

void GPUAnimation::OnCreate() {
  _render = object->GetOrAdd<MeshRenderer>();
  _mesh = object->GetOrAdd<MeshFilter>()->mesh;
  if (!_render->materials.empty()) _material = _render->materials[0];
  Block();
}

void GPUAnimation::OnStart() {
  SetColor({1, 1, 1, 1});
  ReTransport();
  _isInit = true;
}

void GPUAnimation::OnPause(bool paused) {
  if (!paused && std::exchange(pauseCount, 1)) ReTransport();
}

void GPUAnimation::ReTransport() {
  if (_material) GPUAnimUtility::Instance().SetupAnimInfo(*_material, animCfg.Get());
  if (_mesh) GPUAnimUtility::Instance().SetupMesh(*_mesh);
}

Routine GPUAnimation::InitComplete() {
  co_await FrameEnd();
  ReTransport();
  co_await FrameEnd();
  _isInit = true;
}

// Returns the unit's own shader values. Another block on the renderer, as in a copied unit, is taken over and
// replaced.
Properties& GPUAnimation::Block() {
  if (_render && _render->block != _block) {
    _render->block ? _block->Assign(*_render->block) : _block->Clear();
    _render->block = _block;
  }
  return *_block;
}

void GPUAnimation::Play(std::string_view animName, int wrap, float speed, float basisTime) {
  StopRoutine(doPlayCoroutine);
  if (!_isInit) {
    doPlayCoroutine =
        StartRoutine(PlayWhenReady(std::string(animName), wrap, speed, basisTime), Ends::Destroyed);
  } else if (animCfg) {
    PlayAnim(animCfg->IndexOf(animName), wrap, speed, basisTime);
  }
}

void GPUAnimation::Play(int index, int wrap, float speed, float basisTime) {
  if (!_isInit) return;
  StopRoutine(doPlayCoroutine);
  PlayAnim(index, wrap, speed, basisTime);
}

Routine GPUAnimation::PlayWhenReady(std::string animName, int wrap, float speed, float basisTime) {
  co_await Until([this] { return _isInit; });
  co_await FrameEnd();
  if (animCfg) PlayAnim(animCfg->IndexOf(animName), wrap, speed, basisTime);
}

void GPUAnimation::PlayAnim(int index, int wrap, float speed, float basisTime) {
  if (!animCfg || std::size_t(index) >= animCfg->AnimClips.size()) return;
  const AnimClipInfo& clip = animCfg->AnimClips[std::size_t(index)];
  const float begun = clip.animLength > 0 ? std::fmod(std::abs(basisTime), clip.animLength * .5f) : 0;
  Properties& values = Block();
  values.Set(kLoop, int(wrap != kOnce));
  values.Set(kPlayOnce, int(wrap == kOnce));
  values.Set(kAnimId, index);
  values.Set(kBasis, float(Time::Now()) - begun);
  values.Set(kSpeed, speed);
  currentAnim = clip.clipName;
}

void GPUAnimation::SetSpeed(float value) { Block().Set(kSpeed, _speed = value); }
void GPUAnimation::SetColor(Color value) { Block().Set(kColor, _color = value); }

void GPUAnimation::SetPetrifyEffect(bool isEnable) {
  if (_isInit) Block().Set(kRockify, int(isEnable));
}

void GPUAnimation::HideSelf() {
  if (_gameObject) _gameObject->SetActive(false);
}

void GPUAnimation::ShowSelf() {
  if (_gameObject) _gameObject->SetActive(true);
}

DESCRIBE(AnimClipInfo) { FIELDS(clipName, animLength, startFrame, frameCount); }
DESCRIBE(GPUAnimCfg, DataAsset) { FIELDS(AnimClips); }

DESCRIBE(GPUAnimation, Component) {
  DescribeGpuAnim(d);
  FIELDS(animCfg, _gameObject);
  PROPERTY(render, render);
  PROPERTY(material, material);
  PROPERTY(mesh, mesh);
  PROPERTY(block, block);
  METHODS(SetPetrifyEffect, ReTransport);
  METHOD("Play", static_cast<void (GPUAnimation::*)(int, int, float, float)>(&GPUAnimation::Play));
  METHOD("InitComplete", [](GPUAnimation& self) { self.StartRoutine(self.InitComplete()); });
}

}  // namespace GPUAnim
