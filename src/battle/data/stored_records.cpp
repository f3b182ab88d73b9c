#include "battle/data/stored_records.h"

namespace BattleAmbrelView {

using BattleSystem::Record, BattleSystem::TagTable;

// The demo's schema numbers the classes in this order: add new ones at the end.
TagTable& BattleInstanceHelper::Tags() {
  static TagTable tags(
      BattleSystem::BattleInstanceHelper::Tags().Entries(),
      TagTable::ClassesOf<
          SourceRoleData, PreloadBaseData, RecordData, RecordDatas, ConfigByteData, ByteArray,
          BattleViewNetData, AggroTargetChanged, AttackStart, AttackWaitStart, BattleBehaviorStart,
          BuffEffectRefresh, CameraShakeEffectTrigger, ChargeEffectResult, CounterEffectTrigger,
          DamageEffectCauseDamage, DamageTearingLinkEffectRefresh, DeathStart, DespawnEffect, EffectEnd,
          EffectLayerRefresh, EffectStart, EndWalk, HealEffectTrigger, IdleStart, InmunityEffectTrigger,
          MoveEffect, OpenSkillEnd, OpenSkillStart, PassiveEffectEnd, PassiveEffectStart, PropertyChanged,
          QuickAttackEffectDoubleHit, QuickAttackEffectStrikeBack, SalvoEffectTrigger, SetPosAndDir,
          SkillManagerLosePerform, SkipOpenSkill, SpawnEffect, StartWalk, TauntEffectTrigger,
          ThornsEffectTrigger, TimeBombTrigger, TransmitDamageEffectChoiseRole, TransmitDamageOver,
          TransmitDamageRoleChanged, UpdateWalkDir, Walk>());
  return tags;
}

DESCRIBE(SourceRoleData, Record) {
  FIELDS(Sid, Uid, SoliderSid, SoliderType, Camp, UUID, Hp, MaxHp, Stage, MountId, Pos, Dir, InitSpeed,
         MaxSpeed, CloseFactor, UnLockSecondTactical, ImageSkinSid, BgSkinSid, FrameSkinSid,
         BattleBehaviorKeys, BattleBehaviorCounts);
}
DESCRIBE(PreloadBaseData, Record) { FIELDS(PreloadType, ConfigKey, Count); }
DESCRIBE(RecordData, Record) {
  FIELDS(UUID, IsChief, SimpleDamage, SkillDamage, BearDamage, Heal, InjuredSolider, DeathSolider,
         BreakDamage, BearBreakDamage);
}
DESCRIBE(RecordDatas, Record) { FIELDS(AttackerRecordDatas, DefenderRecordDatas); }
DESCRIBE(ConfigByteData, Record) { FIELDS(Values); }
DESCRIBE(ByteArray, Record) { FIELDS(bytes); }
DESCRIBE(BattleViewNetData, Record) {
  FIELDS(SourceRoleDatas, PreloadBaseDatas, ViewFrameDatas, VictorCamp, RecordDatas, BattleId,
         ConfigByteDatas, AttackerName, DefenderName);
}

DESCRIBE_ENUM(EViewDataType, AggroTargetChanged, AttackStart, AttackWaitStart, BattleBehaviorStart,
              CameraShakeEffectTrigger, ChargeEffectResult, CounterEffectTrigger, DamageEffectCauseDamage,
              DeathStart, EffectEnd, EffectStart, EffectLayerRefresh, EndWalk, HealEffectTrigger, IdleStart,
              InmunityEffectTrigger, OpeningProcessEnd, OpeningProcessStart, OpenSkillEnd, OpenSkillStart,
              OnSpawnEffect, OnMoveEffect, OnDespawnEffect, PassiveEffectEnd, PassiveEffectStart,
              PropertyChanged, QuickAttackEffectDoubleHit, QuickAttackEffectStrikeBack, SalvoEffectTrigger,
              SkillManagerLosePerform, SkipOpenSkill, StartWalk, TauntEffectTrigger, ThornsEffectTrigger,
              TimeBombTrigger, TransmitDamageEffectChoiseRole, TransmitDamageOver, TransmitDamageRoleChanged,
              UpdateWalkDir, UpdateWalkPos, Walk)

DESCRIBE(AggroTargetChanged, ViewBaseData) { FIELDS(SenderUUID, TargetUUID); }
DESCRIBE(AttackStart, ViewBaseData) { FIELDS(SenderUUID, Pos, Dir); }
DESCRIBE(AttackWaitStart, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(BattleBehaviorStart, ViewBaseData) { FIELDS(SenderUUID, ConfigKey, Targets, Success); }
DESCRIBE(BuffEffectRefresh, ViewBaseData) { FIELDS(LogicUniqueId, ReciverUUID, ConfigKey, addLayer); }
DESCRIBE(CameraShakeEffectTrigger, ViewBaseData) { FIELDS(ConfigKey); }
DESCRIBE(ChargeEffectResult, ViewBaseData) { FIELDS(SenderUUID, ReciverUUID, ConfigKey, Success); }
DESCRIBE(CounterEffectTrigger, ViewBaseData) { FIELDS(SenderUUID, ReciverUUID, ConfigKey, Success); }
DESCRIBE(DamageEffectCauseDamage, ViewBaseData) {
  FIELDS(LogicUniqueId, SenderUUID, ReciverUUID, ConfigKey, RemoveHp, FloatingTip);
}
DESCRIBE(DamageTearingLinkEffectRefresh, ViewBaseData) {
  FIELDS(LogicUniqueId, ReciverUUID, ConfigKey, addLayer);
}
DESCRIBE(DeathStart, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(DespawnEffect, ViewBaseData) { FIELDS(LogicUniqueId); }
DESCRIBE(EffectEnd, ViewBaseData) {
  FIELDS(LogicUniqueId, ReciverUUID, ConfigKey, EffectLayer, OverlayLayer);
}
DESCRIBE(EffectLayerRefresh, ViewBaseData) {
  FIELDS(LogicUniqueId, ReciverUUID, ConfigKey, Symbol, ChangeLayer);
}
DESCRIBE(EffectStart, ViewBaseData) { FIELDS(LogicUniqueId, ReciverUUID, ConfigKey, EffectLayer); }
DESCRIBE(EndWalk, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(HealEffectTrigger, ViewBaseData) {
  FIELDS(LogicUniqueId, SenderUUID, ReciverUUID, ConfigKey, AddHp);
}
DESCRIBE(IdleStart, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(InmunityEffectTrigger, ViewBaseData) { FIELDS(LogicUniqueId, ReciverUUID); }
DESCRIBE(MoveEffect, ViewBaseData) { FIELDS(LogicUniqueId, EffectId, Pos); }
DESCRIBE(OpenSkillEnd, ViewBaseData) {}
DESCRIBE(OpenSkillStart, ViewBaseData) { FIELDS(RealPlay); }
DESCRIBE(PassiveEffectEnd, ViewBaseData) {}
DESCRIBE(PassiveEffectStart, ViewBaseData) {}
DESCRIBE(PropertyChanged, ViewBaseData) { FIELDS(SenderUUID, PropertyType, Value); }
DESCRIBE(QuickAttackEffectDoubleHit, ViewBaseData) { FIELDS(SenderUUID, IsFloating); }
DESCRIBE(QuickAttackEffectStrikeBack, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(SalvoEffectTrigger, ViewBaseData) { FIELDS(SenderUUID, ConfigKey); }
DESCRIBE(SetPosAndDir, ViewBaseData) { FIELDS(SenderUUID, Pos, Dir); }
DESCRIBE(SkillManagerLosePerform, ViewBaseData) {}
DESCRIBE(SkipOpenSkill, ViewBaseData) {}
DESCRIBE(SpawnEffect, ViewBaseData) { FIELDS(SenderUUID, LogicUniqueId, EffectId, Pos); }
DESCRIBE(StartWalk, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(TauntEffectTrigger, ViewBaseData) { FIELDS(SenderUUID, ReciverUUID, ConfigKey, Success); }
DESCRIBE(ThornsEffectTrigger, ViewBaseData) { FIELDS(SenderUUID); }
DESCRIBE(TimeBombTrigger, ViewBaseData) { FIELDS(ConfigKey, Pos); }
DESCRIBE(TransmitDamageEffectChoiseRole, ViewBaseData) {
  FIELDS(LogicUniqueId, SenderUUID, ReciverUUID, ReciverUUIDs, ConfigKey);
}
DESCRIBE(TransmitDamageOver, ViewBaseData) { FIELDS(LogicUniqueId); }
DESCRIBE(TransmitDamageRoleChanged, ViewBaseData) { FIELDS(LogicUniqueId, ReciverUUIDs); }
DESCRIBE(UpdateWalkDir, ViewBaseData) { FIELDS(SenderUUID, MoveDir); }
DESCRIBE(Walk, ViewBaseData) { FIELDS(SenderUUID, Pos, Dir); }

}  // namespace BattleAmbrelView
