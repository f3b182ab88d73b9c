#include "ui/components/red_point_view.h"

#include "assets/asseter.h"
#include "assets/asseter_ex.h"
#include "base/hotfix.h"
#include "platform/canvas/label.h"
#include "presentation/pool/pool_manager.h"
#include "presentation/pool/pool_names.h"

using namespace platform;

// ---- binding ----

void RedPointPref::OnCreate() {
  if (!dataNode && redType) {  // copies of one template would share their rules
    const Shared<RedType> authored = std::exchange(redType, Make<RedType>());
    redType->ChildType = authored->ChildType;
    redType->ParentType = authored->ParentType;
  }
  if (key.empty()) return;
  RedPointManager& tree = RedPointManager::Instance();
  if (!tree.GetNode(key)) tree.AddRedPointNode(key);
  dataNode = tree.Register(this);
}

void RedPointPref::OnParentChanged() {
  if (_tipsActive) ShowView();
}

void RedPointPref::OnDestroy() {
  Unregister();
  HideView();
}

void RedPointPref::DynamicBind(std::string_view newKey, Shared<RedType> type) {
  HOTFIX(this, newKey, type);
  if (type == redType) return;
  if (!newKey.empty()) Unregister();
  redType = std::move(type);
  key = newKey;
  if (!key.empty()) dataNode = RedPointManager::Instance().Register(this);
}

void RedPointPref::Unregister() {
  HOTFIX(this);
  if (dataNode) RedPointManager::Instance().Unregister(this);
}

// ---- showing ----

void RedPointPref::DisplayView(bool bShowTip, int tipNum) {
  HOTFIX(this, bShowTip, tipNum);
  _tipsActive = bShowTip;
  _tipsNum = tipNum;
  SetLinkObject(bShowTip);
  (isSelfShow && _tipsActive) ? ShowView() : HideView();
}

void RedPointPref::SetLinkObject(bool value) {
  HOTFIX(this, value);
  for (std::size_t i = linkObjects.size(); (i = std::min(i, linkObjects.size())) > 0;)
    if (const Ref<SceneObject> linked = linkObjects[--i]) linked->SetActive(value);
}

void RedPointPref::ShowView() {
  HOTFIX(this);
  if (prefabGo) return RefreshView(true);
  if (!isSelfShow) return;
  if (!styleAssetObject) return AskPool();
  ++_loadNumber;
  _usePool = false;
  UpdatePrefab(Engine::Ambrel::Asseter::Instantiate(styleAssetObject, object));
  RefreshView(true);
}

void RedPointPref::AskPool() {
  if (!pool) pool = PoolManager::Instance().Find(Def::STATIC_POOL_NAME);
  if (!pool) return;
  _usePool = true;
  pool->Spawn(assetPath, object, [self = Ref<RedPointPref>(this), number = ++_loadNumber](Dot dot) {
    if (self && self->_loadNumber == number) {
      self->UpdatePrefab(dot);
      self->RefreshView(true);
    } else if (pool) {
      pool->Despawn(dot);
    }
  });
}

void RedPointPref::HideView() {
  HOTFIX(this);
  ++_loadNumber;
  const Dot dot = std::exchange(prefabGo, nullptr);
  prefabData = nullptr;
  if (!dot) return;
  if (!_usePool)
    AsseterEx::Destroy(dot);
  else if (pool)
    pool->Despawn(dot);
}

void RedPointPref::UpdatePrefab(Dot go) {
  HOTFIX(this, go);
  go->SetLocalScale({1, 1, 1});
  go->SetLocalPosition({});
  prefabData = go->Get<RedPointPrefabData>();
  if (prefabData) prefabData->parentPref = this;
  prefabGo = go;
}

void RedPointPref::RefreshView(bool bShowTip) {
  HOTFIX(this, bShowTip);
  if (prefabGo) prefabGo->SetActive(bShowTip);
  if (prefabData) prefabData->SwitchNumberShow(isNumber);
  if (prefabData && isNumber) prefabData->SetNumber(_tipsNum);
}

void RedPointPref::SwitchNumberShow(bool isNumberShow) {
  HOTFIX(this, isNumberShow);
  isNumber = isNumberShow;
  if (prefabData) prefabData->SwitchNumberShow(isNumber);
}

// ---- the dot ----

void RedPointPrefabData::SwitchNumberShow(bool isNumber) {
  if (_numberNode) _numberNode->SetActive(isNumber);
  if (_normalNode) _normalNode->SetActive(!isNumber);
}

void RedPointPrefabData::SetNumber(int number) {
  const RedPointManager& tree = RedPointManager::Instance();
  if (_text) _text->SetText(number <= tree.LimitNum() ? std::to_string(number) : tree.LimitShowStr());
}

void RedPointPrefabData::OnDeSpawn(DespawnMode) {
  const Ref<RedPointPref> view = std::exchange(parentPref, nullptr);
  if (!view || view->prefabGo != object) return;
  view->prefabGo = nullptr;
  view->prefabData = nullptr;
}

DESCRIBE(RedPointPrefabData, Component) {
  FIELDS(_numberNode, _normalNode, _text);
  LOCALS(parentPref);
  METHODS(SwitchNumberShow, SetNumber);
}
DESCRIBE(RedPointPref, Component) {
  FIELDS(key, redType, isNumber, isSelfShow, styleAssetPath, styleAssetObject, linkObjects);
  LOCALS(dataNode, prefabData, prefabGo, _tipsNum, _tipsActive);
  PROPERTY(Key, Key);
  METHODS(Unregister, DisplayView, SwitchNumberShow, ShowView, HideView, RefreshView, SetLinkObject,
          UpdatePrefab);
  METHOD("DynamicBind",
         [](RedPointPref& self, Text key, Shared<RedType> type) { self.DynamicBind(key, type); });
}
