#include "presentation/animation/gpu_instancing.h"

#include <cmath>

#include "assets/asseter.h"
#include "base/hotfix.h"
#include "platform/gpu/environment.h"
#include "platform/scene/scripted_singleton.h"
#include "platform/scene/templates.h"
#include "presentation/animation/describe_gpu_anim.h"

namespace GPUAnim {

using namespace platform;

namespace {

template <class T>
void Drop(std::vector<Shared<T>>& list, const T& entry) {
  std::erase_if(list, [&](const Shared<T>& one) { return one.Get() == &entry; });
}

// Copies the template. Returns the copy's animation, with `_gameObject` set to the copy.
Ref<GPUAnimation> CopyModel(Ref<SceneObject> prefab, Ref<SceneObject> parent) {
  using Engine::Ambrel::Asseter;
  if (prefab->GetInChildren<GPUAnimation>(true).empty())
    throw std::invalid_argument(prefab->name + " has no GPUAnimation");
  const Ref<SceneObject> copy =
      Asseter::Loader() ? Asseter::Instantiate(prefab, parent) : Instantiate(prefab, parent);
  const Ref<GPUAnimation> animation = copy->GetInChildren<GPUAnimation>(true).at(0);
  animation->_gameObject = copy;
  return animation;
}

}  // namespace

// ---- values of a batch ----

std::span<float> MaterialProperty::RegistFloatProperty(Name name) {
  return floatProperty.try_emplace(name, std::size_t(length)).first->second;
}

std::span<Vec4> MaterialProperty::RegistVector4Property(Name name) {
  return Vector4Property.try_emplace(name, std::size_t(length)).first->second;
}

void MaterialProperty::UpdateProperty() {
  for (const auto& [name, values] : floatProperty) block->Set(name, values);
  for (const auto& [name, values] : Vector4Property) block->Set(name, values);
}

void MaterialProperty::Dispose() {
  floatProperty.clear();
  Vector4Property.clear();
}

// ---- a unit ----

void GPUAnimObj::SetPosition(Vec3 value) {
  _position = value;
  _needUpdateTransform = true;
}

void GPUAnimObj::SetRotation(Quat value) {
  _rotation = value;
  _needUpdateTransform = true;
}

void GPUAnimObj::SetScale(Vec3 value) {
  _scale = value;
  _needUpdateTransform = true;
}

void GPUAnimObj::SetSpeed(float value) {
  _speed = value;
  _needUpdateProperty = true;
}

void GPUAnimObj::SetColor(Color value) {
  _color = value;
  _needUpdateProperty = true;
}

Box GPUAnimObj::Bounds() const {
  const Vec3 half =
      Vec3{size_.x * std::abs(_scale.x), size_.y * std::abs(_scale.y), size_.z * std::abs(_scale.z)} * .5f;
  return {_position - half, _position + half};
}

void GPUAnimObj::Play(std::string_view animName, int, float speed, float startTime) {
  currentAnim = float(group->GetAnimID(animName));
  basis = startTime;
  SetSpeed(speed);
}

bool GPUAnimObj::IsPlaying(std::string_view name) const {
  return currentAnim == float(group->GetAnimID(name));
}

std::vector<std::string> GPUAnimObj::GetAllAnimClipNmae() const { return group->GetAllAnim(); }

void GPUAnimObj::HideSelf() {
  isActive = false;
  if (manager) manager->HideObject(*this);
}

void GPUAnimObj::ShowSelf() {
  isActive = true;
  if (manager) manager->ShowObject(*this);
}

void GPUAnimObj::Destory() {
  if (group) group->RemoveObject(*this);
}

void GPUAnimObj::UpdateProperty() {
  static const Name kAnimId = "_AnimID", kBasis = "_Basis", kSpeed = "_Speed", kColor = "_Color";
  MaterialProperty& property = manager->property;
  const auto slot = std::size_t(_index);
  property.RegistFloatProperty(kAnimId)[slot] = currentAnim;
  property.RegistFloatProperty(kBasis)[slot] = basis;
  property.RegistFloatProperty(kSpeed)[slot] = _speed;
  property.RegistVector4Property(kColor)[slot] = {_color.r, _color.g, _color.b, _color.a};
  _needUpdateProperty = false;
}

void GPUAnimObj::UpdateTransform() {
  manager->matrices.at(std::size_t(_index)) = Placed({}, _position, _rotation, _scale);
  _needUpdateTransform = false;
}

// ---- a batch ----

void InstancingBatch::AddObject(Shared<GPUAnimObj> obj) {
  if (isfull) throw std::length_error("the batch is full");
  obj->manager = this;
  obj->_index = int(objs.size());
  objs.push_back(obj);
  isfull = std::ssize(objs) == MAXBATCHCOUNT;
  if (std::exchange(obj->_isVisible, false)) ShowObject(*obj);
}

void InstancingBatch::RemoveObject(GPUAnimObj& obj) {
  if (obj.manager.Get() != this) return;
  HideObject(obj);
  SwapObj(obj._index, int(objs.size()) - 1);
  obj.manager = nullptr;
  objs.pop_back();
  isfull = false;
}

void InstancingBatch::ShowObject(GPUAnimObj& obj) {
  if (obj._isVisible) return;
  SwapObj(obj._index, visibleCount++);
  obj._isVisible = obj._needUpdateTransform = true;
  obj.UpdateProperty();  // at once: the next draw would give it the look of the unit that was here
  if (visibleCount >= MAXBATCHCOUNT / 2) OfferForCombining(false);
  SetValid(true);
}

void InstancingBatch::HideObject(GPUAnimObj& obj) {
  if (!obj._isVisible) return;
  GPUAnimObj& last = *objs[std::size_t(--visibleCount)];
  SwapObj(obj._index, visibleCount);
  last._needUpdateTransform = true;
  last.UpdateProperty();
  obj._isVisible = false;
  if (visibleCount == 0)
    SetValid(false);
  else if (visibleCount < MAXBATCHCOUNT / 2)
    OfferForCombining(true);
}

void InstancingBatch::OfferForCombining(bool offer) {
  if (!group) return;
  if (!offer) return Drop(group->combineList, *this);
  if (const Shared<InstancingBatch> self(this); !std::ranges::count(group->combineList, self))
    group->combineList.push_back(self);
}

void InstancingBatch::SwapObj(int currentIdx, int dstIdx) {
  Shared<GPUAnimObj>&one = objs.at(std::size_t(currentIdx)), &other = objs.at(std::size_t(dstIdx));
  std::swap(one->_index, other->_index);
  std::swap(one, other);
}

void InstancingBatch::CombineBatch(InstancingBatch& other) {
  if (&other == this || MAXBATCHCOUNT - visibleCount < other.visibleCount) return;
  while (other.visibleCount > 0) {
    const Shared<GPUAnimObj> shown = other.objs.front();
    other.RemoveObject(*shown);
    if (visibleCount < std::ssize(objs)) {  // a hidden unit makes room
      const Shared<GPUAnimObj> hidden = objs[std::size_t(visibleCount)];
      RemoveObject(*hidden);
      other.AddObject(hidden);
    }
    AddObject(shown);
    ShowObject(*shown);
  }
  other.SetValid(false);
  other.OfferForCombining(false);
  OfferForCombining(false);
}

void InstancingBatch::DrawBatch() {
  // Draws join only if this is equal, and single units have true.
  const bool shaded = receiveShadows || environment.shadows.type == ShadowType::None;
  property.UpdateProperty();
  for (const Shared<GPUAnimObj>& obj : std::span(objs).first(std::size_t(visibleCount))) {
    if (obj->_needUpdateProperty) obj->UpdateProperty();
    if (obj->_needUpdateTransform) obj->UpdateTransform();
  }
  FrameDraws().Add(
      {.mesh = group->mesh, .material = group->material, .block = property.block, .shaded = shaded},
      std::span<const Matrix>(matrices).first(std::size_t(visibleCount)),
      {.layer = layer, .casting = shadowCastingMode});
}

void InstancingBatch::Dispose() {
  for (const Shared<GPUAnimObj>& obj : objs) obj->manager = nullptr;
  objs.clear();
  matrices.clear();
  property.Dispose();
  visibleCount = 0;
  SetValid(false);
}

// ---- a group ----

GPUAnimGroup::GPUAnimGroup(const GPUAnimation& model)
    : prefab(model._gameObject), mesh(model.mesh()), material(model.material()), animCfg(model.animCfg) {
  GPUAnimUtility::Instance().SetupMesh(*mesh);
  // The hidden copy never has a first frame, in which it would do this itself.
  GPUAnimUtility::Instance().SetupAnimInfo(*material, animCfg.Get());
}

void GPUAnimGroup::AddObject(Shared<GPUAnimObj> obj) {
  obj->SetBounds(mesh->Bounds());
  obj->group = this;
  objs.push_back(obj);
  const auto roomy = std::ranges::find_if(batches, [](const Batch& batch) { return !batch->isfull; });
  const Batch batch = roomy != batches.end() ? *roomy : batches.emplace_back(Make<InstancingBatch>());
  batch->group = this;
  batch->AddObject(std::move(obj));
}

void GPUAnimGroup::RemoveObject(GPUAnimObj& obj) {
  const Shared<GPUAnimObj> kept(&obj);
  if (obj.manager) obj.manager->RemoveObject(obj);
  obj.group = nullptr;
  Drop(objs, obj);
}

const AnimClipInfo* GPUAnimGroup::GetAnimInfo(std::string_view name) const {
  const int id = GetAnimID(name);
  return id < 0 ? nullptr : &animCfg->AnimClips[std::size_t(id)];
}

void GPUAnimGroup::Render() {
  for (const Batch& batch : batches)
    if (batch->isValid) batch->DrawBatch();
}

void GPUAnimGroup::Culling() {
  const std::array<Plane, 6> planes = GPUAnimManager::Instance()->camPlanes;
  for (const Shared<GPUAnimObj>& obj : objs) {
    if (!obj->IsActive() || !obj->manager) continue;
    Sees(planes, obj->Bounds()) ? obj->manager->ShowObject(*obj) : obj->manager->HideObject(*obj);
  }
}

void GPUAnimGroup::TryCombineBatch() {
  const std::vector<Batch> offered = combineList;
  for (std::size_t i = 0; i + 1 < offered.size(); i += 2) offered[i]->CombineBatch(*offered[i + 1]);
}

void GPUAnimGroup::RemoveBatch(InstancingBatch& batch) {
  const Batch kept(&batch);
  Drop(combineList, batch);
  Drop(batches, batch);
}

void GPUAnimGroup::Dispose() {
  prefab = nullptr;
  mesh = nullptr;
  material = nullptr;
  batches.clear();
  combineList.clear();
  objs.clear();
}

// ---- the manager ----

Ref<IGPUAnim> GPUAnimManager::Instantiate(Ref<SceneObject> prefab, Vec3 pos, Quat rot) {
  HOTFIX(this, prefab, pos, rot);
  if (supportsInstancing) {
    const Shared<GPUAnimObj> obj = Make<GPUAnimObj>(pos, rot);
    GroupOf(prefab).AddObject(obj);
    return obj.Get();
  }
  const Ref<GPUAnimation> animation = CopyModel(prefab, nullptr);
  animation->_gameObject->SetPosition(pos);
  animation->_gameObject->SetRotation(rot);
  return animation;
}

GPUAnimGroup& GPUAnimManager::GroupOf(Ref<SceneObject> prefab) {
  if (const auto known = GroupDic.find(prefab->name); known != GroupDic.end()) return *known->second;
  const Ref<GPUAnimation> model = CopyModel(prefab, object);
  model->_gameObject->name = prefab->name;
  model->_gameObject->SetActive(true);  // runs OnCreate, which takes mesh and material
  model->_gameObject->SetActive(false);
  return *GroupDic.emplace(prefab->name, Make<GPUAnimGroup>(*model)).first->second;
}

void GPUAnimManager::OnLateFrame() {
  if (!supportsInstancing) return;
  if (!_mainCamera) _mainCamera = Camera::Main();
  if (_mainCamera) GPUAnimUtility::CalculateFrustumPlanes(*_mainCamera, camPlanes);
  for (const auto& [name, group] : GroupDic) group->Render();
}

void GPUAnimManager::Dispose() {
  HOTFIX(this);
  GroupDic.clear();
  GPUAnimUtility::Instance().OnDispose();
}

DESCRIBE(GPUAnimObj, SharedObject) {
  DescribeGpuAnim(d);
  LOCALS(manager);
  READ_ONLY(manager);
}
DESCRIBE(InstancingBatch, SharedObject) {
  LOCALS(shadowCastingMode, receiveShadows, layer);
  HIDDEN(group, property, matrices, visibleCount, isfull, isValid, objs);
  RANGE(layer, 0, 31);
}
DESCRIBE(InfoDisplayer, Component) {}
DESCRIBE(GPUAnimManager, Component) {
  DescribeSingleton(d);
  FIELDS(supportsInstancing, _mainCamera);
  METHODS(Instantiate);
}

}  // namespace GPUAnim
