// Units that a shader animates, by bones baked into their material (demo/makers/baking.h). The code here only
// tells the shader which clip began when: a playing unit costs the processor nothing, and units of one mesh
// and material are drawn together.
#pragma once

#include <unordered_set>

#include "core/singleton.h"
#include "platform/assets/data_assets.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/renderer.h"
#include "platform/motion/animation.h"
#include "platform/scene/routine.h"

// A unit with baked animation: a component, or one entry of an instanced batch.
class IGPUAnim {
 public:
  static constexpr int kOnce = 1;  // a value for `wrap`; any other loops

  virtual platform::Vec3 position() const = 0;
  virtual void SetPosition(platform::Vec3 value) = 0;
  virtual platform::Quat rotation() const = 0;
  virtual void SetRotation(platform::Quat value) = 0;
  virtual platform::Vec3 scale() const = 0;
  virtual void SetScale(platform::Vec3 value) = 0;
  virtual float speed() const = 0;
  virtual void SetSpeed(float value) = 0;
  virtual platform::Color color() const = 0;
  virtual void SetColor(platform::Color value) = 0;
  virtual int Index() const = 0;
  virtual void SetIndex(int value) = 0;
  virtual bool IsActive() const = 0;
  virtual void SetActive(bool value) = 0;  // sets only the flag: HideSelf hides

  virtual void Play(std::string_view animName, int wrap, float speed, float startTime) = 0;
  virtual void Stop() = 0;
  virtual void Destory() = 0;
  virtual void HideSelf() = 0;
  virtual void ShowSelf() = 0;
  virtual bool IsPlaying(std::string_view name) const = 0;  // true for the clip started last, even if over
  virtual std::vector<std::string> GetAllAnimClipNmae() const = 0;

 protected:
  virtual ~IGPUAnim() = default;
};

namespace GPUAnim {

struct AnimClipInfo {
  std::string clipName;
  float animLength = 0;  // seconds
  int startFrame = 0, frameCount = 0;  // in the baked data
};

class GPUAnimCfg : public platform::DataAsset {
 public:
  std::vector<AnimClipInfo> AnimClips;  // a clip's index is its id

  int IndexOf(std::string_view clipName) const;  // -1 for an unknown name
  std::vector<std::string> Names() const;
};

struct GPUAnimationData : AnimClipInfo {  // a clip while it is baked
  platform::Shared<platform::AnimationClip> animClip;
  platform::AnimatorState stateClip;
  std::vector<std::vector<platform::Color>> cols;
  std::vector<std::vector<platform::Matrix>> boneMatrices;  // by frame, then by bone

  explicit GPUAnimationData(platform::Shared<platform::AnimationClip> clip);
  explicit GPUAnimationData(const platform::AnimatorState& state);
};

class GPUAnimUtility : public Singleton<GPUAnimUtility> {
 public:
  static constexpr std::size_t kMostClips = 12;
  static inline std::unordered_set<int> meshes, materials;  // ids of the prepared ones

  void SetupAnimInfo(platform::Material& material, const GPUAnimCfg* cfg);  // ignores a null `cfg`
  void SetupMesh(platform::Mesh& mesh);  // puts bones and weights where the shader reads them, once per mesh
  static void CalculateFrustumPlanes(const platform::Camera& camera, std::span<platform::Plane> planes);

  void OnDispose();
  void Dispose() override { OnDispose(); }

 private:
  std::vector<platform::Vec4> animInfo{kMostClips};
};

// A unit that is a component, beside a MeshRenderer and a MeshFilter. OnStart prepares material and mesh, and
// makes the colour white.
class GPUAnimation : public platform::Component, public IGPUAnim {
 public:
  platform::Shared<GPUAnimCfg> animCfg;
  platform::Ref<platform::SceneObject> _gameObject;  // used by HideSelf, ShowSelf and Destory; may be null

  // Starts a clip `basisTime` seconds in, modulo half its length. Unknown clips change nothing. Before
  // OnStart, a play by name waits and one by index is ignored.
  void Play(std::string_view animName, int wrap, float speed, float basisTime) override;
  void Play(int index, int wrap, float speed, float basisTime);
  void Stop() override { SetSpeed(0); }
  bool IsPlaying(std::string_view name) const override { return !currentAnim.empty() && currentAnim == name; }
  std::vector<std::string> GetAllAnimClipNmae() const override { return animCfg->Names(); }
  void SetPetrifyEffect(bool isEnable);  // ignored before OnStart

  platform::Vec3 position() const override { return object->Position(); }
  void SetPosition(platform::Vec3 value) override { object->SetPosition(value); }
  platform::Quat rotation() const override { return object->Rotation(); }
  void SetRotation(platform::Quat value) override { object->SetRotation(value); }
  platform::Vec3 scale() const override { return object->LocalScale(); }
  void SetScale(platform::Vec3 value) override { object->SetLocalScale(value); }
  float speed() const override { return _speed; }
  void SetSpeed(float value) override;
  platform::Color color() const override { return _color; }
  void SetColor(platform::Color value) override;
  int Index() const override { return _index; }
  void SetIndex(int value) override { _index = value; }
  bool IsActive() const override { return isActive; }
  void SetActive(bool value) override { isActive = value; }
  void HideSelf() override;
  void ShowSelf() override;
  void Destory() override { platform::Destroy(_gameObject); }

  platform::Ref<platform::MeshRenderer> render() const { return _render; }
  const platform::Shared<platform::Material>& material() const { return _material; }
  const platform::Shared<platform::Mesh>& mesh() const { return _mesh; }
  const platform::Shared<platform::Properties>& block() const { return _block; }

  void ReTransport();  // prepares material and mesh again
  platform::Routine InitComplete();  // does so within two frames; the caller starts it

  void OnCreate() override;
  void OnStart() override;
  void OnPause(bool paused) override;

 private:
  platform::Routine PlayWhenReady(std::string animName, int wrap, float speed, float basisTime);
  void PlayAnim(int index, int wrap, float speed, float basisTime);
  platform::Properties& Block();

  platform::Shared<platform::Mesh> _mesh;
  platform::Shared<platform::Material> _material;
  platform::Ref<platform::MeshRenderer> _render;
  float _speed = 1;
  platform::Color _color;
  const platform::Shared<platform::Properties> _block = platform::Make<platform::Properties>();
  std::string currentAnim;
  int _index = 0;
  bool isActive = false, _isInit = false;
  platform::Ref<platform::Running> doPlayCoroutine;
  int pauseCount = 0;
};

}  // namespace GPUAnim
