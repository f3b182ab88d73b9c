// A row for each special kind of skill and bullet.
#include "battle/sim/skills/bullet_kinds.h"
#include "battle/sim/skills/skill_shapes.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/zr_battle.h"
#include "battle/trial.h"

using namespace BattleSystem;

namespace {

using T = Trial;

#define MARKS(text) EXPECT_EQ(t.Take(), text)

// Whether a, at the origin facing along x, hits d at `place`.
bool Reaches(T& t, QNVector2d place) {
  t.a.Position = {};
  t.d.Position = place;
  t.d2.Position = {-40, 0};
  t.Fire(t.a);
  return t.Take() == "8:d<a ";
}

template <class Kind = Bullet>
Kind& Shoot(T& t) {  // a shoots bullet 7 at d
  auto& bullet = dynamic_cast<Kind&>(*t.battle->BattleCreater.CreateBullet(&t.Row<BulletConfig>(7), {}));
  if (ITargetLock* lock = bullet.AsTargetLock()) lock->LockedTarget = &t.d;
  bullet.Init(t.a, t.battle->New<ProcessData>());
  bullet.MoveDir = bullet.Direction;
  t.a.Scene->AddObject(bullet);
  return bullet;
}

int FramesOf(T& t, Bullet& bullet) {
  bool over = false;
  bullet.AddEvent(EBulletLifeEvent::BulletEnd, [&](EventArgs) { over = true; });
  const int start = t.battle->Frame;
  return t.StepUntil([&] { return over; }, 300) - start;
}

// clang-format off

TEST(SkillKinds, FindTheirTargets) {
  Try({
    {"SectorSkill", R"("Angle": 90, "AttackRange": 5, "Effects": [8])", [](T& t) {
      EXPECT_TRUE(Reaches(t, {3, 2.99}));
      for (const QNVector2d place : {QNVector2d(3, 3.01), {5, 0}, {0, 0}}) EXPECT_FALSE(Reaches(t, place)) << place.ToString();
    }},
    {"RaySkill", R"("Width": 2, "AttackRange": 5, "Offset": [0, 9, 1], "Effects": [8])", [](T& t) {
      EXPECT_TRUE(Reaches(t, {3, 0.99}));
      for (const QNVector2d place : {QNVector2d(3, 1.01), {0.5, 0}, {1, 0}}) EXPECT_FALSE(Reaches(t, place)) << place.ToString();
    }},
    {"ConditionFilterSkill", R"("MaxHitCount": 9, "RelationType": "All", "SortStyle": "HP", "CheckEffectTypes": ["Debuff"], "CheckArmyType": ["Hero"], "Effects": [8])", [](T& t) {
      for (BattleRole* unit : {&t.a2, &t.d, &t.d2}) t.Put(*unit, t.a, T::kStun);
      T::SetHp(t.a2, 5); t.d.Data->ArmsType = EArmsType::Soldier_1;
      t.Fire(t.a); MARKS("8:d2<a 8:a2<a ");
    }},
    {"ConditionFilterSkill", R"("SelectedSid": [2], "CheckArmyType": ["Soldier_1"], "Effects": [8])", [](T& t) {
      t.d2.RoleConfig = &t.Row<BattleRoleConfig>(2); t.Fire(t.a); MARKS("8:d2<a ");
    }},
    {"SplitSkill", R"("SortStyle": "Distance", "ExRelationType": "AllExceptSelf", "ExMaxHitCount": 9, "Effects": [8], "ExEffects": [9])", [](T& t) {
      t.Fire(t.a); MARKS("8:d2<a 9:a2<a 9:d<a ");
    }},
    {"ResurrectSkill", R"("MaxHitCount": 0, "MaxCountAtTheSameTime": 0, "RelationType": "All", "SortStyle": "Distance", "Properties": ["Hp"], "PropertyValues": [0.5], "Effects": [8])", [](T& t) {
      t.Kill(t.a2); t.Kill(t.d); t.Step(20);
      t.Fire(t.a); MARKS("8:d<a 8:a2<a ");
      EXPECT_EQ(T::Hp(t.d), 0); EXPECT_EQ(T::Hp(t.a2), 500);  // d died again, making room for a2
      EXPECT_TRUE(t.battle->DeathHeros.empty());
    }},
    {"SummonSkill", R"("MaxCountAtTheSameTime": 1, "SummonIndex": [2])", [](T& t) {
      BattleChief& master = *t.a.As<BattleChief>();
      for (int i = 0; i < 3; ++i) {
        master.AddSummon(*t.battle->New<BattleSummonHero>(*t.battle, 0));
        T::SetHp(*master.Summons[i], 10);
        if (i < 2) t.battle->AddSummonHero(master, *master.Summons[i]);
      }
      t.Fire(t.a);
      for (int i = 0; i < 3; ++i) EXPECT_EQ(T::Hp(*master.Summons[i]), i < 2 ? 0 : 10);
    }},
    {"PunctureBullet", "", [](T& t) {  // BombSkill and TargetLockEvent, which have no sheet
      BombSkillConfig row;
      row.Effects = {&t.Row<BattleEffectConfig>(8)}; row.Bullets = {&t.Row<BulletConfig>(7)}; row.SortStyle = ESortStyleType::Distance;
      auto* bomb = t.battle->New<BombSkill>();
      bomb->SetData(row, {}, *t.battle); bomb->OnEvent(t.a, t.battle->New<ProcessData>()); MARKS("8:d2<a 8:d<a ");
      t.Step(); EXPECT_NEAR(t.a.Scene->Objects().back()->Position.Distance({5, 1.5}), 20. / 30, 1e-9);
      ProcessData cast;
      auto* lock = t.battle->New<TargetLockEvent>();
      lock->MaxHitCount = 1; lock->SortStyle = ESortStyleType::Distance;
      for (int i = 0; i < 2; ++i) lock->OnEvent(t.a, &cast);
      EXPECT_EQ(*cast.TargetLock, Roles{&t.d2});
    }},
  });
}

TEST(BulletKinds, FlyTheirWay) {
  Try({
    {"PunctureBullet", R"("Speed": 30, "CollisionRadius": 1, "MaxHitCount": 2, "HitArray": [9])", [](T& t) {
      t.d2.Position = {9, 0}; EXPECT_EQ(FramesOf(t, Shoot(t)), 13); MARKS("9:d<a 9:d2<a ");
    }},
    {"ShadowBullet", R"("Speed": 30, "FlyRadius": 10)", [](T& t) {
      Bullet& bullet = Shoot(t); t.Step(10); EXPECT_EQ(bullet.Position, QNVector2d(0, 1.5));
      T::SetHp(t.a, 0); EXPECT_EQ(FramesOf(t, bullet), 1);
    }},
    {"ChainBullet", R"("Speed": 33, "MaxHitCount": 3, "HitArray": [9])", [](T& t) {
      EXPECT_EQ(FramesOf(t, Shoot(t)), 10 + 3 + 1); MARKS("9:d<a 9:d2<a 9:d2<a ");
    }},
    {"ChainBullet", R"("Speed": 33, "IsBack": true, "IsFollow": true, "IsFlyByTimeout": true, "ChianTimeOuts": [1.01], "HitArray": [9])", [](T& t) {
      Bullet& bullet = Shoot(t); t.Step(15); EXPECT_NEAR(t.a.Position.x, -5 + 5 / 1.01, 1e-9);
      EXPECT_EQ(FramesOf(t, bullet), 16 + 10); MARKS("9:d<a ");  // ChianTimeOuts lacks the way back, so Speed counts
      EXPECT_EQ(t.a.Position, QNVector2d(-5, 0)); EXPECT_EQ(t.a.Direction, QNVector2d(1, 0));
    }},
    {"FrozenOrbBullet", R"("TimeOut": 0.5, "TriggerInterval": 0, "SubBullet": 20)", [](T& t) {
      Bullet& orb = Shoot(t);
      std::vector<int> degrees, frames;
      orb.AddEvent(EBattleRoleEvent::RoleBulletAdd, [&](EventArgs args) {
        const QNVector2d way = args[0].As<Bullet>()->MoveDir;
        degrees.push_back(int(std::lround(std::atan2(way.y, way.x) * 180 / std::numbers::pi + 360) % 360));
        frames.push_back(t.battle->Frame - 57);
      });
      t.Step(30);
      EXPECT_EQ(degrees, (std::vector{0, 36, 72, 108, 144, 180, 216, 252, 288, 324}));
      EXPECT_EQ(frames, (std::vector{0, 0, 0, 0, 1, 1, 2, 3, 3, 4}));
    }, {{"PunctureBulletConfig", R"({"id": 20})"}}},
  });
}

// clang-format on

// Without its line in the factory a bullet would fly as a TrackBullet, and nothing would tell.
TEST(BulletKinds, AreMadeOfTheirOwnRows) {
  Arena arena;
  for (const auto& sheet : arena.registry->Sheets()) {
    if (!sheet->RowType.Is(platform::TypeOf<BulletConfig>())) continue;
    const std::unique_ptr<BulletConfig> row(static_cast<BulletConfig*>(sheet->RowType.Make()));
    const Bullet* bullet = arena.Build().BattleCreater.CreateBullet(row.get(), {});
    EXPECT_EQ(platform::ReadableName(typeid(*bullet)), row->GetEffectType());
  }
}

}  // namespace
