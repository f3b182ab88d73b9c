// The events by which a shown battle calls scripts. Scripts assign them, and the view raises them, at once
// and unguarded; they outlive a battle.
//   if (BattleAmbrelCallLua::OnPlayAudio) BattleAmbrelCallLua::OnPlayAudio(id);
// The scripts' factories are described into the same namespace: script_surface.cpp, and the clips' own.
#pragma once

#include "base/any.h"
#include "platform/scene/scene.h"

namespace BattleSystem {
struct ViewBaseData;
}

namespace BattleNew::BattleAmbrelCallLua {

template <class... A>
using Event = platform::Delegate<void(A...)>;

using PlaySkillEvent = Event<std::int64_t, std::int64_t, int, std::int64_t>;
using PlayMoveEvent = Event<std::uint8_t, std::int64_t, int, bool>;
using PlayAttackEvent = Event<std::uint64_t, std::int64_t>;
using RoleDeathEvent = Event<std::uint64_t, int>;
using RoleHpChange = Event<std::uint64_t, double, double>;
using DamageEvent = Event<std::int64_t, float, double, double>;
using RageEvent = Event<std::uint8_t, double, double>;
using LongEvent = Event<std::int64_t>;
using PlaySkillPaintingEvent =
    platform::Delegate<platform::Ref<platform::SceneObject>(std::uint64_t, int, std::int64_t)>;
using InstructionAnalysisEvent = Event<std::uint8_t, BattleSystem::ViewBaseData*>;
using BattleInstructionsDataEvent = Event<platform::Text>;
using BattleInstructionsFrameEvent = Event<int>;
using AnalysisOverEvent = Event<>;
using PreLoadEvent = Event<>;
using PointArmyCreateEvent = Event<int, int, platform::Ref<platform::Object>, int>;

inline PlaySkillEvent OnPlaySkill;  // roleUUID, roleSid, soliderSid, battleBehaviorId
inline PlayMoveEvent OnMove;  // roleUUID, roleSid, soliderSid, start
inline PlayAttackEvent OnRoleAtk;  // roleUUID, roleSid
inline RoleDeathEvent OnRoleDeath;  // instanceID, roleSid
inline RoleHpChange OnRoleHpChange;  // roleUUID, curHP, maxHP
inline LongEvent OnPlayAudio;
inline PlaySkillPaintingEvent OnPlaySkillPainting;  // roleUUID, camp, battleBehaviorId; returns the node
inline BattleInstructionsDataEvent OnBattleInstructionsDataUpdated;  // a frame as Lua text, or null
inline BattleInstructionsFrameEvent OnBattleInstructionsFrameUpdated;  // the replay's frame that is due
inline PreLoadEvent OnPreLoad;
inline PointArmyCreateEvent OnPointArmyCreate;  // camp, posIndex, a SceneUnitService::PointArmy, round

// Only scripts raise these.
inline DamageEvent OnDamageTrigger;  // instanceID, num, curHP, maxHP
inline RageEvent OnRageChange;  // roleUUID, curRage, maxRage
inline LongEvent OnPlayMusic;
inline InstructionAnalysisEvent OnInstructionAnalysis;
inline AnalysisOverEvent OnAnalysisOver;

}  // namespace BattleNew::BattleAmbrelCallLua
