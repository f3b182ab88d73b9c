// The classes of a shown battle by name, for headers that only point to them.
#pragma once

#include "base/delegate.h"

namespace BattleNew {

using Action = platform::Delegate<void()>;

class BattleEnv;
class BattleManager;
class IBattleSimulator;
class PreloadPlan;
class Timer;

namespace Instrction {
class InstructionAnalyzeManager;
}

namespace Views {

class BattlePlayer;
class BattleSceneManager;
class ClipActionPool;

namespace Services {
class ArmyService;
class BuffService;
class BulletControllerService;
class BulletService;
class CacheEffectService;
class CameraService;
class DummyBulletService;
class EffectService;
class FloatingService;
class GlobalAssetsService;
class GroupUIService;
class MoveService;
class PoolService;
class RoleControllerService;
class SceneAssetService;
class SceneFollowUIService;
class SceneUnitService;
class UICollisionService;
}  // namespace Services

}  // namespace Views
}  // namespace BattleNew
