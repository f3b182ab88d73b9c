// Baked units without scene objects: with `supportsInstancing` on, the manager keeps one hidden copy of each
// template and draws its units in batches. The manager owns the groups, a group its batches and units.
// What a unit plays, and its speed and colour, reach the screen a frame after they are set.
#pragma once

#include <map>

#include "platform/scene/singleton.h"
#include "presentation/animation/gpu_animation.h"

namespace GPUAnim {

class GPUAnimGroup;
class InstancingBatch;

class MaterialProperty {  // shader values with one entry for each unit of a batch
 public:
  explicit MaterialProperty(int entries) : length(entries) {}

  const int length;
  std::map<platform::Name, std::vector<float>> floatProperty;
  std::map<platform::Name, std::vector<platform::Vec4>> Vector4Property;
  const platform::Shared<platform::Properties> block = platform::Make<platform::Properties>();

  std::span<float> RegistFloatProperty(platform::Name name);  // made at first use
  std::span<platform::Vec4> RegistVector4Property(platform::Name name);
  void UnregistFloatProperty(platform::Name name) { floatProperty.erase(name); }
  void UnregistVector4Property(platform::Name name) { Vector4Property.erase(name); }
  void UpdateProperty();  // copies all values into `block`
  void Dispose();
};

class GPUAnimObj : public platform::SharedObject, public IGPUAnim {
 public:
  platform::Ref<GPUAnimGroup> group;
  platform::Ref<InstancingBatch> manager;

  GPUAnimObj(platform::Vec3 pos, platform::Quat rot) : _position(pos), _rotation(rot) {}

  platform::Vec3 position() const override { return _position; }
  void SetPosition(platform::Vec3 value) override;
  platform::Quat rotation() const override { return _rotation; }
  void SetRotation(platform::Quat value) override;
  platform::Vec3 scale() const override { return _scale; }
  void SetScale(platform::Vec3 value) override;
  float speed() const override { return _speed; }
  void SetSpeed(float value) override;
  platform::Color color() const override { return _color; }
  void SetColor(platform::Color value) override;
  int Index() const override { return _index; }
  void SetIndex(int value) override { _index = value; }
  bool IsActive() const override { return isActive; }
  void SetActive(bool value) override { isActive = value; }

  // Always loops. `startTime` is the Time::Now at which the clip begins.
  void Play(std::string_view animName, int wrap, float speed, float startTime) override;
  void Stop() override { SetSpeed(0); }
  void Destory() override;
  void HideSelf() override;
  void ShowSelf() override;
  bool IsPlaying(std::string_view name) const override;
  std::vector<std::string> GetAllAnimClipNmae() const override;

  void SetBounds(const platform::Box& unscaled) {
    size_ = unscaled.IsEmpty() ? platform::Vec3() : unscaled.Size();
  }
  platform::Box Bounds() const;
  bool IsVisible() const { return _isVisible; }
  // Write the unit's entries in its batch.
  void UpdateProperty();
  void UpdateTransform();

 private:
  friend class InstancingBatch;
  platform::Vec3 _position;
  platform::Quat _rotation;
  platform::Vec3 _scale{1, 1, 1}, size_;
  float _speed = 1, currentAnim = 0, basis = 0;
  platform::Color _color;
  int _index = 0;
  bool isActive = true, _isVisible = true, _needUpdateProperty = true, _needUpdateTransform = true;
};

// One draw. The visible units are the first `visibleCount`, and each unit's index is its place in `objs`.
class InstancingBatch : public platform::SharedObject {
 public:
  static constexpr int MAXBATCHCOUNT = 1023;

  platform::Ref<GPUAnimGroup> group;
  MaterialProperty property{MAXBATCHCOUNT};
  std::vector<platform::Matrix> matrices{MAXBATCHCOUNT};
  platform::ShadowCasting shadowCastingMode = platform::ShadowCasting::Off;
  bool receiveShadows = false;
  int layer = 0;
  int visibleCount = 0;
  bool isfull = false, isValid = true;  // an invalid one is not drawn
  std::vector<platform::Shared<GPUAnimObj>> objs;

  void AddObject(platform::Shared<GPUAnimObj> obj);
  void RemoveObject(GPUAnimObj& obj);
  // No effect on a unit that is already shown, or hidden.
  void ShowObject(GPUAnimObj& obj);
  void HideObject(GPUAnimObj& obj);
  void SwapObj(int currentIdx, int dstIdx);
  void CombineBatch(InstancingBatch& other);  // takes the visible units of `other`, if all fit
  void SetValid(bool valid) { isValid = valid; }
  void DrawBatch();
  void Dispose();

 private:
  void OfferForCombining(bool offer);
};

class GPUAnimGroup : public platform::SharedObject {  // all units of one template
 public:
  using Batch = platform::Shared<InstancingBatch>;

  platform::Ref<platform::SceneObject> prefab;
  platform::Shared<platform::Mesh> mesh;
  platform::Shared<platform::Material> material;
  platform::Shared<GPUAnimCfg> animCfg;
  std::vector<Batch> batches, combineList;  // combineList: batches that fell below half full
  std::vector<platform::Shared<GPUAnimObj>> objs;

  explicit GPUAnimGroup(const GPUAnimation& model);

  void AddObject(platform::Shared<GPUAnimObj> obj);
  void RemoveObject(GPUAnimObj& obj);
  std::vector<std::string> GetAllAnim() const { return animCfg->Names(); }
  const AnimClipInfo* GetAnimInfo(std::string_view name) const;  // may be null
  int GetAnimID(std::string_view name) const { return animCfg ? animCfg->IndexOf(name) : -1; }

  void Render();
  void Culling();  // hides units outside the manager's `camPlanes`; the manager never calls it
  void TryCombineBatch();
  void RemoveBatch(InstancingBatch& batch);
  void ZSort() {}
  void Dispose();
};

class GPUAnimManager : public OvoSingleton<GPUAnimManager> {
 public:
  std::map<std::string, platform::Shared<GPUAnimGroup>> GroupDic;  // by the template's name
  bool supportsInstancing = false;  // off: each unit is a copy of its template
  platform::Ref<platform::Camera> _mainCamera;  // null: the scene's main camera
  std::array<platform::Plane, 6> camPlanes;

  platform::Ref<IGPUAnim> Instantiate(platform::Ref<platform::SceneObject> prefab, platform::Vec3 pos,
                                      platform::Quat rot);

  void Dispose() override;
  void OnLateFrame() override;

 private:
  GPUAnimGroup& GroupOf(platform::Ref<platform::SceneObject> prefab);
};

class InfoDisplayer : public platform::Component {};

}  // namespace GPUAnim
