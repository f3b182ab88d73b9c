#include "battleview/runtime/view_tools.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "battleview/runtime/preload_names.h"
#include "platform/canvas/canvas.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/renderer.h"

namespace BattleNew {
namespace {

using platform::Camera, platform::Canvas, platform::Ref, platform::Renderer, platform::Vec2, platform::Vec3;

Ref<Camera> Cached(Ref<Camera>& cache, std::string_view path) {
  if (!cache) cache = platform::SceneObject::Find(path)->Get<Camera>();
  return cache;
}

int Raised(int order, int by) { return int(unsigned(order) + unsigned(by)); }

template <class T>
void Note(platform::SceneObject& root, std::vector<Ref<T>>& drawn, std::vector<int>& orders) {
  drawn = root.GetInChildren<T>(true);
  orders.clear();
  for (const Ref<T>& one : drawn) orders.push_back(one->sortingOrder);
}

template <class T>
void PutAbove(int base, const std::vector<Ref<T>>& drawn, const std::vector<int>& orders) {
  for (std::size_t i = 0; i < std::min(drawn.size(), orders.size()); ++i)
    if (drawn[i]) drawn[i]->sortingOrder = Raised(base, orders[i]);
}

}  // namespace

Ref<Camera> GlobalTools::uiCamera() { return Cached(_uiCamera, "QirUIArea/UICamera"); }
Ref<Camera> GlobalTools::sceneCamera() { return Cached(_sceneCamera, "MainCamera"); }

Vec3 GlobalTools::SceneToUIPosition(Vec3 point) {
  const Vec3 place = uiCamera()->ScreenToWorld(sceneCamera()->WorldToScreen(point));
  return {place.x, place.y, 0};
}

Vec2 BattleNewUtils::RotatePoint(Vec2 startPos, Vec2 cirPos, float angle) {
  const double radians = angle * std::numbers::pi / 180, cos = std::cos(radians), sin = std::sin(radians);
  const Vec2 arm = startPos - cirPos;
  return cirPos +
         Vec2{float(std::trunc(cos * arm.x - sin * arm.y)), float(std::trunc(sin * arm.x + cos * arm.y))};
}

platform::Array<float> BattleNewUtils::LuaRotatePoint(const platform::Array<float>& startPos,
                                                      const platform::Array<float>& cirPos, float angle) {
  const Vec2 turned = RotatePoint({startPos[0], startPos[1]}, {cirPos[0], cirPos[1]}, angle);
  return {turned.x, turned.y};
}

int BattleNewUtils::GetArmyNum(EShowArmyType armsType) { return int(std::bit_width(unsigned(armsType))); }

void BattleEffectComponent::OnEnable() {
  const auto canvas = object->Parent() ? object->Parent()->Get<Canvas>() : nullptr;
  if (!canvas) return;
  PutAbove(canvas->sortingOrder, EffectCanvas, CanvasSortingOrders);
  PutAbove(canvas->sortingOrder, EffectRenderers, RenderersSortingOrders);
}

void BattleEffectComponent::AutoGetSortlayerComponent() {
  Note(*object, EffectCanvas, CanvasSortingOrders);
  Note(*object, EffectRenderers, RenderersSortingOrders);
}

void BattleEffectComponent::AutoAddSortlayer(int addOrder) {
  const auto raise = [addOrder](const auto& one) { one->sortingOrder = Raised(one->sortingOrder, addOrder); };
  std::ranges::for_each(object->GetInChildren<Canvas>(true), raise);
  std::ranges::for_each(object->GetInChildren<Renderer>(true), raise);
}

DESCRIBE(GlobalTools) {
  PROPERTY(uiCamera, uiCamera);
  PROPERTY(sceneCamera, sceneCamera);
  METHODS(SceneToUIPosition);
}

DESCRIBE(BattleNewUtils) {
  STATICS(UIFollowOffset);
  METHODS(RotatePoint, LuaRotatePoint, GetArmyNum);
}

DESCRIBE(BattleEffectComponent, platform::Component) {
  FIELDS(EffectCanvas, CanvasSortingOrders, EffectRenderers, RenderersSortingOrders);
  METHODS(AutoGetSortlayerComponent, AutoAddSortlayer);
}

DESCRIBE(PreloadNames) { STATICS(BATTLE_PRELOAD_NAMES); }

namespace Views {
DESCRIBE(PreloadPools) { STATICS(BATTLE_PRELOAD_POOLS); }
struct BuffViewManager {};  // scripts make one; it does nothing
DESCRIBE(BuffViewManager) { CONSTRUCTORS(()); }
}  // namespace Views

}  // namespace BattleNew
