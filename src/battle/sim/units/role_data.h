// The numbers that a unit fights with, and its cooldowns. A property is (base + fixed) × (1 + factor), so a
// buff takes back exactly what it gave; the four dynamic ones are plain values. None reads below 0.
#pragma once

#include <array>
#include <string>

#include "battle/sim/define.h"
#include "battle/sim/fast_iteration_dictionary.h"

namespace BattleSystem {

// Whose unit it is.
struct BattlePlayerInfo {
  std::int32_t Camp = 0;
  platform::Text PlayerName;
  std::int32_t PlayerLv = 0, PlayerPower = 0;
};

class BattleRoleData : public BattleObject {
 public:
  std::int64_t Uid = 0, Sid = 0;
  std::int32_t LV = 0, Stage = 0;
  std::int32_t PositionIndex = 0, RowNumber = 0;  // in the formation, from 0
  EArmsType ArmsType{};
  EBattleRoleType BattleRoleType = EBattleRoleType::Chief;
  ERolePosType PosType = ERolePosType::Near;
  std::int32_t battleIndex = 0;  // the wave of a defender
  BattlePlayerInfo PlayerInfo;
  double RealMaxHp = 0;  // hit points at the battle's start
  double CollisionRadius = 0.8f, CollisionWeight = 0;

  static constexpr bool IsDynamic(ERoleProperty p) {
    using enum ERoleProperty;
    return p == Hp || p == Rage || p == MoveSpeed || p == ChargeSpeedFactor;
  }

  // A property outside the enumeration throws.
  double Get(ERoleProperty p) const {
    return IsDynamic(p) ? TolvekCore::Larger(GetDynamicProps(p), 0.0) : Get(std::int32_t(p));
  }
  double Get(std::int32_t propIndex) const {  // from the three parts, even for a dynamic one
    const Parts& parts = props_.at(std::size_t(propIndex));
    return TolvekCore::Larger((parts.Init + parts.Fixed) * (parts.Factor + 1), 0.0);
  }
  double operator[](ERoleProperty p) const { return Get(p); }
  void Set(ERoleProperty p, double v) { IsDynamic(p) ? SetDynamicProps(p, v) : RefuseToSet(p); }

  void SetInitValue(ERoleProperty p, double v) { (IsDynamic(p) ? Of(p).Dynamic : Of(p).Init) = v; }
  double GetInitValue(ERoleProperty p) const { return Of(p).Init; }

  void AddFixedValue(ERoleProperty p, double v) { Of(p).Fixed += v; }
  void SubFixedValue(ERoleProperty p, double v) { Of(p).Fixed -= v; }
  void SetFixedValue(ERoleProperty p, double v) { Of(p).Fixed = v; }
  double GetFixedValue(ERoleProperty p) const { return Of(p).Fixed; }

  void AddFactorValue(ERoleProperty p, double v) { Of(p).Factor += v; }
  void SubFactorValue(ERoleProperty p, double v) { Of(p).Factor -= v; }
  void SetFactorValue(ERoleProperty p, double v) { Of(p).Factor = v; }
  double GetFactorValue(ERoleProperty p) const { return Of(p).Factor; }

  void AddDynamicProps(ERoleProperty p, double v) { Of(p).Dynamic += v; }
  void SubDynamicProps(ERoleProperty p, double v) { Of(p).Dynamic -= v; }
  void SetDynamicProps(ERoleProperty p, double v) { Of(p).Dynamic = v; }
  double GetDynamicProps(ERoleProperty p) const { return Of(p).Dynamic; }  // as stored: may be below 0

  double CollisionRadiusSquared() const { return CollisionRadius * CollisionRadius; }
  std::int32_t Troops() const;  // MaxTroops by the share of Hp, rounded up; 0 without MaxHp
  EFightUnitType UnitType() const;
  std::int32_t GetRoleRows() const { return PositionIndex / BattleDefine::FORMATION_LINE; }

 private:
  struct Parts {
    double Init = 0, Fixed = 0, Factor = 0, Dynamic = 0;
  };
  Parts& Of(ERoleProperty p) { return props_.at(std::size_t(p)); }
  const Parts& Of(ERoleProperty p) const { return props_.at(std::size_t(p)); }
  static void RefuseToSet(ERoleProperty p);

  std::array<Parts, std::size_t(ERoleProperty::Count)> props_;
};

// Seconds until a behaviour may run again, by the id of its row.
class CdManager {
 public:
  struct CdInfo {
    double Cd = 0;
    void Set(double v) { Cd = v; }
  };

  double GetCd(std::int64_t id) const {  // 0 for an unknown one
    const CdInfo* info = _behaviorCdMap.TryGetValue(id);
    return info ? info->Cd : 0;
  }
  void SetCd(std::int64_t id, double cd) { _behaviorCdMap.GetOrAdd(id).Set(cd); }
  void Update() {
    for (CdInfo& info : _behaviorCdMap.Values())
      info.Cd = TolvekCore::Larger(info.Cd - BattleDefine::FRAME_DELTA, 0.0);
  }
  void ClearCd() { _behaviorCdMap.Clear(); }

 private:
  FastIterationDictionary<std::int64_t, CdInfo> _behaviorCdMap;
};

}  // namespace BattleSystem
