// The manager's layers, floating layers and floating items.
#include "base/hotfix.h"
#include "platform/canvas/canvas.h"
#include "ui/framework/manager/ui_asset_loader.h"
#include "ui/framework/manager/ui_builder.h"
#include "ui/framework/manager/ui_log.h"
#include "ui/framework/manager/ui_manager.h"
#include "ui/framework/pieces/floating_item.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI {
namespace {

using Components::FloatingItemHandler, Core::QirUiRuntimeUtility, Debug::UiLog;
using Transform = QirUIManager::Transform;
using Handler = QirUIManager::Handler;

// Any index from 0 to ChildCount() - 1 gives a child and any other gives null: with three
// children, 2 is the last that works, while 3 and -1 give null.
Transform ChildAt(Transform parent, int index) {
  return index >= 0 && index < parent->ChildCount() ? parent->Child(index) : nullptr;
}

// Makes a child even when the parent already has one of that name; NeedChild is the variant that
// looks first.
Transform NewChild(Transform parent, std::string_view name) {
  const Transform child = SceneObject::Create(name, &*parent);
  NeedRect(*child);
  return child;
}

Transform NeedChild(Transform parent, std::string_view name) {
  const Transform child = parent->Child(name);
  return child ? child : NewChild(parent, name);
}

// Passes null through, so the result of a failed lookup can be handed straight in. A layer may
// also lack a group, so test the result before using it.
Ref<CanvasGroup> GroupOf(Transform layer) { return layer ? layer->Get<CanvasGroup>() : nullptr; }

// A layer is destroyed at the end of the frame, but a new one may have its name at once.
void Remove(Transform layer) {
  // With the name emptied, a lookup by the old name no longer finds the dying layer, so NeedChild
  // makes a fresh one instead of returning it.
  if (layer) layer->name.clear();
  Destroy(layer);
}

void LogBadName(std::string_view name) {
  UiLog::Error("QirUIManager.RemoveLayer Error :: invalid layerName = " + std::string(name));
}

}  // namespace

// ---- layers ----

Transform QirUIManager::NeedLayer(int layerId, Name caller) const {
  // A layer ID is the layer's current position under `_Stage`, not a stored number, so it can
  // change when layers before it are removed or reordered. `caller` serves only the message; a bad
  // ID is logged and gives null.
  const Transform layer = ChildAt(_Stage, layerId);
  if (!layer)
    UiLog::Error("QirUIManager." + std::string(caller) +
                 " Error :: invalid layerID = " + std::to_string(layerId));
  return layer;
}

Transform QirUIManager::GetLayerById(int layerId) const {
  HOTFIX(this, layerId);
  return NeedLayer(layerId, "GetLayerById");
}
Transform QirUIManager::GetLayerByName(Name layerName) const {
  HOTFIX(this, layerName);
  // An unknown name gives null without a log, unlike a bad ID; callers that treat it as an error
  // log it themselves.
  return _Stage->Child(layerName);
}

Ref<CanvasGroup> QirUIManager::GetLayerCanvasGroupById(int layerId) const {
  HOTFIX(this, layerId);
  return GroupOf(NeedLayer(layerId, "GetLayerCanvasGroupById"));
}

Ref<CanvasGroup> QirUIManager::GetLayerCanvasGroupByName(Name layerName) const {
  HOTFIX(this, layerName);
  return GroupOf(GetLayerByName(layerName));
}

// Does not look for an existing layer, so calling it twice with one name makes two layers. The
// result is the new layer's sibling index, which the methods that take a layer ID accept until the
// order changes.
int QirUIManager::AddLayer(Name layerName) {
  HOTFIX(this, layerName);
  const Transform layer = NewChild(_Stage, layerName);
  // Takes over the current setting, so a layer added after SetCanRaycast matches the layers that
  // were there when it ran.
  layer->Add<CanvasGroup>()->ignoreParentGroups = _canRaycast;
  return layer->SiblingIndex();
}

void QirUIManager::RemoveLayer(int layerId) {
  HOTFIX(this, layerId);
  Remove(NeedLayer(layerId, "RemoveLayer"));
}

void QirUIManager::RemoveLayer(Name layerName) {
  HOTFIX(this, layerName);
  // The lookup by name is silent, so the error has to be logged here; in the overload by ID,
  // NeedLayer has already done it.
  const Transform layer = GetLayerByName(layerName);
  layer ? Remove(layer) : LogBadName(layerName);
}

void QirUIManager::ClearLayerChildren(int layerId) {
  HOTFIX(this, layerId);
  // The layer itself stays, with its ID and its CanvasGroup; only its children go to the pool.
  if (const Transform layer = NeedLayer(layerId, "ClearLayerChildren")) PutAllGameObjectInPool(layer);
}

void QirUIManager::ClearLayerChildren(Name layerName) {
  HOTFIX(this, layerName);
  const Transform layer = GetLayerByName(layerName);
  layer ? PutAllGameObjectInPool(layer) : LogBadName(layerName);
}

// Accepts any object, not just a child of `_Stage`. Null is logged with an empty name, since there
// is none to show.
void QirUIManager::ClearLayerChildren(Transform layer) {
  HOTFIX(this, layer);
  layer ? PutAllGameObjectInPool(layer) : LogBadName("");
}

Transform QirUIManager::GetUIObject(Name objectName, int layerID) const {
  HOTFIX(this, objectName, layerID);
  // Uses ChildAt rather than NeedLayer, so a bad layer ID gives null without an error, just as a
  // missing object does.
  const Transform layer = ChildAt(_Stage, layerID);
  return layer ? layer->Child(objectName) : nullptr;
}

Transform QirUIManager::GetUIObject(Name objectName, Name layerName) const {
  HOTFIX(this, objectName, layerName);
  const Transform layer = GetLayerByName(layerName);
  return layer ? layer->Child(objectName) : nullptr;
}

// Hands over direct children only; whatever lies deeper goes along with its parent. `t` is used
// without a test, so it must not be null.
void QirUIManager::PutAllGameObjectInPool(Transform t) {
  HOTFIX(t);
  for (const Transform child : t->Children())
    if (child) Core::QirUIAssetLoader::PutPrefabInPool(child);
}

void QirUIManager::SetCanRaycast(bool on) {
  HOTFIX(this, on);
  // The exchange stores the new value and yields the old one, so repeating a value changes
  // nothing. Before there is a stage the value is still kept, and AddLayer applies it to the
  // layers made later.
  if (std::exchange(_canRaycast, on) == on || !_Stage) return;
  // On stage layers this decides only whether the groups above them count; their own raycast flags
  // are left as they are.
  for (const Transform layer : _Stage->Children())
    if (const Ref<CanvasGroup> group = GroupOf(layer)) group->ignoreParentGroups = on;
  // The floating layers are switched directly instead, through both flags of their own group. A
  // layer that is not set or has no group is skipped.
  for (const Transform layer : {_FloatingLayerB, _FloatingLayerT})
    if (const Ref<CanvasGroup> group = GroupOf(layer)) group->blocksRaycasts = group->interactable = on;
}

// ---- floating layers ----

void QirUIManager::ClearFloatingLayer(bool isTopFloating) {
  HOTFIX(this, isTopFloating);
  // Sub layers are direct children too, so they go to the pool with their contents.
  // ClearSubFloatingLayer empties one and keeps it in place.
  PutAllGameObjectInPool(FloatingLayer(isTopFloating));
}

Transform QirUIManager::AddSubFloatingLayer(Name LayerName, bool isTopFloating) {
  HOTFIX(this, LayerName, isTopFloating);
  // Repeated calls with one name return the same sub layer, so callers need not check whether it
  // exists.
  return NeedChild(FloatingLayer(isTopFloating), LayerName);
}

Transform QirUIManager::GetSubFloatingLayer(Name LayerName, bool isTopFloating) const {
  HOTFIX(this, LayerName, isTopFloating);
  return FloatingLayer(isTopFloating)->Child(LayerName);
}

Transform QirUIManager::GetSubFloatingLayer(int LayerId, bool isTopFloating) const {
  HOTFIX(this, LayerId, isTopFloating);
  return ChildAt(FloatingLayer(isTopFloating), LayerId);
}

void QirUIManager::RemoveSubFloatingLayer(Name LayerName, bool isTopFloating) {
  HOTFIX(this, LayerName, isTopFloating);
  // Nothing is logged when no sub layer has this name.
  Remove(GetSubFloatingLayer(LayerName, isTopFloating));
}

void QirUIManager::RemoveSubFloatingLayer(int LayerId, bool isTopFloating) {
  HOTFIX(this, LayerId, isTopFloating);
  Remove(GetSubFloatingLayer(LayerId, isTopFloating));
}

void QirUIManager::ClearSubFloatingLayer(Name SubFloatingLayerName, bool isTopFloating) {
  HOTFIX(this, SubFloatingLayerName, isTopFloating);
  if (const Transform layer = GetSubFloatingLayer(SubFloatingLayerName, isTopFloating))
    PutAllGameObjectInPool(layer);
}

void QirUIManager::ClearSubFloatingLayer(int SubFloatingLayerId, bool isTopFloating) {
  HOTFIX(this, SubFloatingLayerId, isTopFloating);
  if (const Transform layer = GetSubFloatingLayer(SubFloatingLayerId, isTopFloating))
    PutAllGameObjectInPool(layer);
}

void QirUIManager::ClearSubFloatingLayer(Transform SubFloatingLayer, bool isTopFloating) {
  HOTFIX(this, SubFloatingLayer, isTopFloating);
  const Transform parent = SubFloatingLayer ? SubFloatingLayer->Parent() : nullptr;
  // A direct child of either floating layer qualifies, whichever `isTopFloating` says; anything
  // else is left untouched. The test for a parent comes first because a root object's null parent
  // would otherwise equal a floating layer that is not set.
  if (parent && (parent == _FloatingLayerT || parent == _FloatingLayerB))
    PutAllGameObjectInPool(SubFloatingLayer);
}

Transform QirUIManager::AddSubFloatingLayerToUIBackLayer(Name LayerName) {
  HOTFIX(this, LayerName);
  // Without a back layer the result is null, so callers must test it, unlike that of
  // AddSubFloatingLayer.
  return _UIBackLayer ? NeedChild(_UIBackLayer, LayerName) : nullptr;
}

Transform QirUIManager::GetSubFloatingLayerFromUIBackLayer(Name LayerName) const {
  HOTFIX(this, LayerName);
  return _UIBackLayer ? _UIBackLayer->Child(LayerName) : nullptr;
}

void QirUIManager::AddToFloatingLayer(Transform displayUIObject, bool isTopFloating) {
  HOTFIX(this, displayUIObject, isTopFloating);
  AddToFloatingLayer(displayUIObject, nullptr, isTopFloating);
}

void QirUIManager::AddToFloatingLayer(Transform displayUIObject, Transform SubFloatingLayer,
                                      bool isTopFloating) {
  HOTFIX(this, displayUIObject, SubFloatingLayer, isTopFloating);
  SceneObject& layer = *ItemLayer(isTopFloating);
  // Without a sub layer the item hangs directly on the layer.
  if (!SubFloatingLayer) return displayUIObject->SetParent(&layer);
  // The sub layer is stretched and given the item, then moved under the layer itself, so one that
  // lay elsewhere ends up there with everything it holds.
  displayUIObject->SetParent(QirUiRuntimeUtility::ResetRectTransform(SubFloatingLayer));
  SubFloatingLayer->SetParent(&layer);
}

// ---- floating items ----

Transform QirUIManager::OtherNameLayer() {
  // Made on first use and found by its name from then on, so renaming it would lead to a second
  // one. `_UIBackLayer` must be set.
  constexpr Name kName = "OtherNameLayer";
  if (const Transform layer = _UIBackLayer->Child(kName)) return layer;
  const Transform layer =
      QirUiRuntimeUtility::CreatePrefab_UIBase(_UIBackLayer, QirUiRuntimeUtility::kStretched);
  layer->name = kName;
  // The first sibling is drawn first, so the other children of the back layer appear over this
  // one.
  layer->SetSiblingIndex(0);
  return layer;
}

Handler QirUIManager::Float(Transform target, Transform item, Ref<Camera> camera, Vec2 offset,
                            Vec3 worldOffset, bool byDistance, float itemScale, ScaleModeType scaleType) {
  // An item that has floated before may still carry its handler; that one is pointed at the new
  // target instead of adding a second that would also move the item.
  const Handler handler = item->Get<FloatingItemHandler>();
  if (!handler) {
    return FloatingItemHandler::createFloatingItemHandler(this, target, item, camera, offset, worldOffset,
                                                          byDistance, itemScale, scaleType);
  }
  handler->SetFloatingTarget(target);
  handler->SrceenOffset = offset;
  handler->WorkCamera = camera;
  handler->UseScaleByZDistance = byDistance;
  handler->ItemScaleDef = itemScale;
  return handler;
}

Handler QirUIManager::AddFloatingUiItem(Transform posTarget, Transform displayUIObject,
                                        Ref<Camera> workCamera, bool UseScaleByZDistance, float ItemScaleDef,
                                        bool isTopFloating) {
  HOTFIX(this, posTarget, displayUIObject, workCamera, UseScaleByZDistance, ItemScaleDef, isTopFloating);
  // The empty braces stand for no screen offset and no world offset.
  return AddFloatingUiItem(posTarget, displayUIObject, workCamera, {}, {}, UseScaleByZDistance, ItemScaleDef,
                           isTopFloating, ScaleModeType::widthBase, false);
}

Handler QirUIManager::AddFloatingUiItem(Transform posTarget, Transform displayUIObject,
                                        Ref<Camera> workCamera, Vec2 offset, Vec2 world_offset,
                                        bool UseScaleByZDistance, float ItemScaleDef, bool isTopFloating,
                                        ScaleModeType _ScaleType, bool isCityKey) {
  HOTFIX(this, posTarget, displayUIObject, workCamera, offset, world_offset, UseScaleByZDistance,
         ItemScaleDef, isTopFloating, _ScaleType, isCityKey);
  // `isCityKey` wins over `isTopFloating`. Its layer is only looked up and must already exist,
  // whereas OtherNameLayer is made when needed.
  if (isCityKey)
    displayUIObject->SetParent(_UIBackLayer->Child("CityKeyLayer"));
  else
    displayUIObject->SetParent(isTopFloating ? _FloatingLayerT : OtherNameLayer());
  // The flat world offset gets a depth of zero: (3, 4) becomes (3, 4, 0).
  return Float(posTarget, displayUIObject, workCamera, offset, {world_offset.x, world_offset.y, 0},
               UseScaleByZDistance, ItemScaleDef, _ScaleType);
}

Handler QirUIManager::AddFloatingUiItem(Transform posTarget, Transform displayUIObject,
                                        Transform SubFloatingLayer, Ref<Camera> workCamera, Vec2 offset,
                                        Vec3 world_offset, bool UseScaleByZDistance, float ItemScaleDef,
                                        bool isTopFloating) {
  HOTFIX(this, posTarget, displayUIObject, SubFloatingLayer, workCamera, offset, world_offset,
         UseScaleByZDistance, ItemScaleDef, isTopFloating);
  // The item gets its parent before Float attaches or updates the handler. A null sub layer is
  // allowed and puts the item directly on the layer.
  AddToFloatingLayer(displayUIObject, SubFloatingLayer, isTopFloating);
  return Float(posTarget, displayUIObject, workCamera, offset, world_offset, UseScaleByZDistance,
               ItemScaleDef, ScaleModeType::widthBase);
}

Handler QirUIManager::AddFloatingUiItem(Transform posTarget, Transform displayUIObject,
                                        Name SubFloatingLayerName, Ref<Camera> workCamera, Vec2 offset,
                                        Vec3 world_offset, bool UseScaleByZDistance, float ItemScaleDef,
                                        bool isTopFloating) {
  HOTFIX(this, posTarget, displayUIObject, SubFloatingLayerName, workCamera, offset, world_offset,
         UseScaleByZDistance, ItemScaleDef, isTopFloating);
  // The sub layer is made on the first call with its name, so later items with that name and the
  // same `isTopFloating` share it.
  return AddFloatingUiItem(posTarget, displayUIObject,
                           AddSubFloatingLayer(SubFloatingLayerName, isTopFloating), workCamera, offset,
                           world_offset, UseScaleByZDistance, ItemScaleDef, isTopFloating);
}

}  // namespace TolvekAmbrel::GUI::QirUI
