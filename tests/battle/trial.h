// Four posts on which one row is tried: the attackers a and a2 at (-5, 0) and (-5, 3), the defenders d and d2
// at (5, 0) and (5, 3). The row has the id 7, and lasts for good unless it says otherwise. The effects 8 and
// 9 do nothing but are written down when a unit gets one: "8:d<a " is 8 on d, cast by a.
#pragma once

#include <gtest/gtest.h>

#include "battle/arena.h"
#include "battle/effects/damage.h"
#include "battle/sim/skills/skill.h"

struct Trial : Arena {
  using Role = BattleSystem::BattleRole;
  // Effects. Number 1 is a normal attack of 101; kStun is a Debuff of 4 s.
  static constexpr int kSkillHit = 2, kPassiveHit = 3, kHeal = 4, kShield = 5, kStun = 6;

  Role &a, &a2, &d, &d2;
  std::string marks;

  Trial(const std::string& table, const std::string& columns, Rows more = {})
      : Arena(With(table, columns, std::move(more))), a(Enlist()), a2(A(1)), d(D()), d2(D(1)) {
    for (Role* unit : {&a, &a2, &d, &d2}) {
      unit->AddEvent(BattleSystem::EAvatarEvent::EffectBeAdd, [this, unit](TolvekCore::EventArgs args) {
        const auto* effect = args[1].As<BattleSystem::Effect>();
        if (effect->ID == 8 || effect->ID == 9)
          marks += std::to_string(effect->ID) + ":" + NameOf(unit) + "<" + NameOf(effect->Caster) + " ";
      });
    }
  }

  std::string NameOf(const Role* unit) const {
    return unit == &a ? "a" : unit == &a2 ? "a2" : unit == &d ? "d" : unit == &d2 ? "d2" : "other";
  }
  std::string Take() { return std::exchange(marks, {}); }
  static double Hp(const Role& unit) { return unit.Get(BattleSystem::ERoleProperty::Hp); }
  static void SetHp(Role& unit, double hp) { unit.Data->Set(BattleSystem::ERoleProperty::Hp, hp); }

  // Each of these runs a frame.
  template <class T = BattleSystem::Effect>
  T& Put(Role& on, Role& by, int id = 7, int level = 1) {
    auto& effect = dynamic_cast<T&>(*Give(on, id, by, level));
    Step();
    return effect;
  }
  double Hit(Role& on, Role& by, int id = 1) {  // returns the Hp lost
    const double before = Hp(on);
    Put(on, by, id);
    return before - Hp(on);
  }
  void Kill(Role& unit) {
    SetHp(unit, 0);
    Step();
  }
  void Cast(Role& unit, int behavior = 3, bool isAttack = false);
  BattleSystem::BattleSkill& MakeSkill(int id = 7) {
    return *battle->BattleCreater.CreateSkill(&Row<BattleSystem::BattleSkillConfig>(id), {});
  }
  void Fire(Role& unit, int skill = 7);

 private:
  static Rows With(const std::string& table, const std::string& columns, Rows rows);
  Role& Enlist();
};

struct TrialCase {
  const char *table, *columns;
  void (*check)(Trial& t);
  Arena::Rows more = {};
};

void Try(std::initializer_list<TrialCase> cases);
