#include "presentation/views/object_view.h"

#include <fmt/core.h>

#include "application/application.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/gpu/renderer.h"
#include "platform/gpu/shadows.h"
#include "platform/scene/layers.h"
#include "presentation/audio/audio_manager.h"
#include "presentation/views/resources_manager.h"

namespace TolvekAmbrel {

DESCRIBE(IViewController, platform::SharedObject) {}

namespace View {

using platform::Ref, platform::SceneObject, Resource::ResourcesManager;
static constexpr std::string_view kPool = Resource::PoolManager::DEFAULTPOOL;

void ObjectView::OnCreate() { EffectRoot(); }

void ObjectView::OnFrame() {
  if (const Controller active = ActiveController) active->Update();
}

// ---- looks ----

void ObjectView::SetVisible(bool b) {
  if (std::exchange(IsVisible, b) == b) return;
  for (const auto renderer : object->GetInChildren<platform::Renderer>())
    if (renderer) renderer->SetEnabled(b);
  for (const auto shadow : object->GetInChildren<platform::ShadowCaster>())
    if (shadow) shadow->SetEnabled(b);
}

void ObjectView::SetLayer(std::string_view name) { SetLayer(platform::NeedLayer(name)); }
void ObjectView::SetLayer(int layer) {
  _SetLayer(*object, platform::CheckedLayer(layer), _layerCache.empty());
}

void ObjectView::_SetLayer(SceneObject& o, int layer, bool record) {
  if (record) _layerCache.emplace_back(&o, o.layer);
  o.layer = layer;
  for (int i = 0; i < o.ChildCount(); ++i) _SetLayer(*o.Child(i), layer, record);
}

void ObjectView::ResetLayer() {
  for (const auto& [node, layer] : _layerCache)
    if (node) node->layer = layer;
  _layerCache.clear();
}

// ---- controllers ----

void ObjectView::AddControllers(const std::vector<Controller>& controllers) {
  for (const Controller& added : controllers) {
    const IViewController& one = *added;
    if (const platform::Type* type = platform::FindType(one)) RemoveController(*type);
    std::erase_if(_controllers, [&](const Controller& held) {  // also of a class that is not described
      const IViewController& other = *held;
      return typeid(other) == typeid(one);
    });
  }
  _controllers.insert(_controllers.end(), controllers.begin(), controllers.end());
}

void ObjectView::RemoveController(const platform::Type& type) {
  std::erase_if(_controllers, [&](const Controller& held) {
    const platform::Type* its = platform::FindType(*held);
    return its && its->Is(type);
  });
}

void ObjectView::Activate(Controller controller) {
  if (controller == ActiveController) return;
  SetControllerDisable();
  ActiveController = controller;
  controller->SetView(this);
  controller->OnEnable();
}

void ObjectView::SetControllerDisable() {
  if (const Controller active = std::exchange(ActiveController, nullptr)) active->OnDisable();
}

// ---- sounds and effects ----

void ObjectView::PlaySound(std::string_view sound) {
  try {
    if (!_audio) _audio = App::QNApplication::Instance()->GetManager<Audio::AudioManager>();
    _audio->PlaySound(sound, 0, 1);
  } catch (const std::exception&) {
    platform::LogWarning(fmt::format("ObjectView:{} could not find Sound:{}!", object->name, sound));
  }
}

ObjectView::Node ObjectView::PlayClip(std::string_view clipPath) {
  ResourcesManager::RegisteredPools()->LoadObjectFromPool(clipPath, [](Node) {}, kPool);
  return {};
}

ObjectView::Node ObjectView::EffectRoot() {
  if (!_effectRoot) _effectRoot = SceneObject::Create("EffectManager");
  return _effectRoot;
}

ObjectView::Node ObjectView::PlayEffect(std::string_view effect, platform::Delegate<void(Node)> callBack) {
  const auto pools = ResourcesManager::RegisteredPools();
  const Node root = SceneObject::Create(effect, EffectRoot());
  root->SetPosition(object->Position());
  root->SetRotation(object->Rotation());

  const auto arrived = [handle = root->Add<DummyEffectHandle>(), path = std::string(effect),
                        view = object->name, callBack](Node instance) {
    if (!instance) return platform::LogInfo("加载失败:" + path);
    try {
      if (!handle) return ResourcesManager::RegisteredPools()->PutInPool(instance, kPool);  // nobody waits
      instance->SetParent(handle->object);
      handle->Init(*instance->GetOrAdd<EffectDescript>());
      if (callBack) callBack(instance);
    } catch (const std::exception&) {
      platform::LogWarning(fmt::format("ObjectView:{} could not find Effect:{}!", view, path));
    }
  };
  pools->LoadObjectFromPool(effect, arrived, kPool);
  return root;
}

void ObjectView::DisposeEffect(Node effect) {
  if (!effect) return;
  const auto handles = effect->GetInChildren<DummyEffectHandle>(true);
  if (!handles.empty()) handles[0]->IsDispose = true;
}

void DummyEffectHandle::Init(EffectDescript& effectHandler) {
  _effectHandler = &effectHandler;
  effectHandler.object->SetActive(true);
  _isInit = true;
}

void DummyEffectHandle::OnFrame() {
  if (_isInit && (IsDispose || object->ChildCount() == 0)) Dispose();
}

void DummyEffectHandle::Dispose() {
  const Ref<SceneObject> root = object;
  if (_effectHandler && root->ChildCount() > 0)
    EffectUtil::EffectDispose(*_effectHandler, std::string(kPool));
  platform::Destroy(root);
}

DESCRIBE(ObjectView, platform::Component) {
  using platform::WrapMode;
  using Name = std::string_view;
  READ_ONLY_LOCALS(IsVisible, ActiveController);
  PROPERTY(Animtations, Animtations);
  PROPERTY(CurrentAnimtation, CurrentAnimtation);
  METHODS(SetVisible, Fade, ResetLayer, SetControllerDisable, RemoveControllers, PlaySound, PlayClip,
          PlayEffect, DisposeEffect);
  METHOD("SetLayer", static_cast<void (ObjectView::*)(int)>(&ObjectView::SetLayer));
  METHOD("SetLayer", static_cast<void (ObjectView::*)(Name)>(&ObjectView::SetLayer));
  METHOD("PlayAnimtation",
         static_cast<void (ObjectView::*)(Name, WrapMode, float)>(&ObjectView::PlayAnimtation));
  METHOD("PlayAnimtation",
         static_cast<void (ObjectView::*)(Name, WrapMode, float, float)>(&ObjectView::PlayAnimtation));
}
DESCRIBE(DummyEffectHandle, platform::Component) {
  LOCALS(IsDispose);
  PROPERTY(IsInit, IsInit);
  METHODS(Dispose);
  METHOD("Init", [](DummyEffectHandle& self) { self.Init(); });
  METHOD("Init", [](DummyEffectHandle& self, EffectDescript& effectHandler) { self.Init(effectHandler); });
}

}  // namespace View
}  // namespace TolvekAmbrel
