#include "battleview/scene/bullets/bullet_service.h"

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "battle/altconfig/bullets.h"
#include "battleview/runtime/scene_manager.h"
#include "battleview/scene/bullets/arc.h"
#include "battleview/scene/services/pool_service.h"
#include "config/registry.h"
#include "platform/scene/facing.h"

using namespace platform;

namespace BattleNew::Views::Services {

static float HeightOf(const Array<double>& offset) { return offset.size() == 3 ? float(offset[1]) : 0; }

void BulletService::Create(std::int64_t id, std::int64_t localId, Vec2 position, Vec2 direction) {
  HOTFIX(this, id, localId, position, direction);
  const auto* row = dynamic_cast<const ::TrackBulletConfig*>(
      TolvekCore::ConfigManager2::GetTableRow<BattleSystemConfig::BulletConfig>(localId, false));
  if (!row) return LogError("未找到子弹配置:" + std::to_string(localId));
  const BulletInfo info{float(row->Angle), HeightOf(row->Offset), HeightOf(row->EndOffset),
                        row->ParabolicEnable};
  if (!bulletInfoMap.emplace(id, info).second)
    throw std::invalid_argument("this bullet exists already: " + std::to_string(id));
}

void BulletService::Update(std::int64_t id, Vec2 position, Vec2 direction, float distance, float progress) {
  HOTFIX(this, id, position, direction, distance, progress);
  const auto node = bulletMap.find(id);
  if (node == bulletMap.end() || !node->second) return;
  const BulletInfo& info = bulletInfoMap.at(id);
  const Arc arc{Arc::SlopeOf(info.Angle), info.StartHeight, 0, distance};
  const float height = info.ParabolicEnable
                           ? float(arc.Height(progress))
                           : info.StartHeight + (info.EndHeight - info.StartHeight) * progress;
  node->second->SetPosition({position.x, height, position.y});
  SetForward(*node->second,
             {direction.x, info.ParabolicEnable ? float(arc.SlopeAt(progress)) : 0, direction.y});
}

void BulletService::Destroy(std::int64_t id, std::int64_t localId, Vec2 position, Vec2 direction) {
  HOTFIX(this, id, localId, position, direction);
  bulletInfoMap.erase(id);
  if (const auto entry = bulletMap.extract(id)) RecycleBullectEffect(entry.mapped());
}

void BulletService::RecycleBullectEffect(Node trans) {
  HOTFIX(this, trans);
  if (!trans) return;
  std::erase(delayRecycleBullect, trans);
  SceneManager->PoolService->BattlePoolDespawn(trans);
}

float BulletService::GetParabolicHeight(double selta, double range, double h0, double distance) const {
  HOTFIX(this, selta, range, h0, distance);
  return float(Arc{selta, h0, 0, 1}.Height(range) * distance);
}

void BulletService::Release() {
  SceneService::Release();
  Reset();
}

void BulletService::Reset() {
  bulletInfoMap.clear();
  for (const auto& [id, node] : std::exchange(bulletMap, {})) RecycleBullectEffect(node);
  for (const Node& node : std::exchange(delayRecycleBullect, {})) RecycleBullectEffect(node);
}

DESCRIBE(BulletService, SceneService) {
  HIDDEN(bulletMap, delayRecycleBullect, bulletInfoMap);
  CONSTRUCTORS(());
  METHODS(Create, Update, RecycleBullectEffect, GetParabolicHeight);
  METHOD("Destroy", [](BulletService& self) { self.Destroy(); });
  METHOD("Destroy", [](BulletService& self, std::int64_t id, std::int64_t localId, Vec2 position,
                       Vec2 direction) { self.Destroy(id, localId, position, direction); });
}

}  // namespace BattleNew::Views::Services
