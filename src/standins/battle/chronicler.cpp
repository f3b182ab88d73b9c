/*
 * Listens to a running battle and turns what happens into a list of frames that a replay can step
 * through. Event handlers queue view events while a frame is computed; ParseOneFrameData then adds
 * the rule events and whatever changed in position, target or hit points, and closes the frame.
 * For each unit it holds the state that a replay would have reached by itself, and writes only
 * where the battle departs from it. Chronicle finally gathers units, frames, statistics and the
 * row ids that the byte keys refer to.
 */
#include "standins/battle/chronicler.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/effects/buff.h"
#include "battle/effects/control.h"
#include "battle/effects/damage.h"
#include "battle/effects/statuses.h"
#include "battle/sim/battle_api.h"
#include "battle/sim/minds/behaviors.h"
#include "battle/sim/records/recorder.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/skills/bullet.h"
#include "battle/sim/skills/skill_shapes.h"
#include "battle/sim/units/aggro.h"
#include "battle/sim/units/chiefs.h"

namespace {

using namespace BattleSystem;
namespace View = BattleAmbrelView;
using platform::Make, platform::Shared;

// Below these limits a difference between the battle and its replay is left uncorrected, which
// keeps the record small.
constexpr double kMostAstray = 0.2, kLeastTurn = 0.06;  // metres; the distance between two headings
constexpr std::uint8_t kAttackTip = 1, kSkillTip = 2, kCritTip = 8, kDodgeTip = 16;  // EFloatingTip

// Converting a double outside the range of the integer would be undefined, so the amount is
// clamped first: 3e9 becomes 2147483647, 2.5 becomes 3, and NaN, which clamping would let through,
// becomes 0.
std::int32_t Whole(double amount) {
  constexpr double kMost = std::numeric_limits<std::int32_t>::max();
  return std::isnan(amount) ? 0 : std::int32_t(std::clamp(std::round(amount), -kMost, kMost));
}

// Rounds up, so that a unit with 0.3 hit points left is stored with 1 and not with 0 like a dead
// one.
std::int32_t HpOf(const BattleRole& role) { return Whole(std::ceil(role.Get(ERoleProperty::Hp))); }

// Stored points are whole thousandths, and the plane's second axis is called Z there: (1.25, 3)
// becomes X 1250, Z 3000.
Shared<DoubleVector2> Thousandths(QNVector2d point) {
  const auto stored = Make<DoubleVector2>();
  stored->X = Whole(point.x * 1000);
  stored->Z = Whole(point.y * 1000);
  return stored;
}

// 0 means no unit, as for an effect without a caster. The cast to a byte relies on RecordRoleData,
// which refuses heroes and bosses with a UUID above 255.
std::uint8_t IdOf(const BattleRole* role) { return role ? std::uint8_t(role->UUID) : 0; }

template <class T>
Array<T> ArrayOf(const std::vector<T>& items) {
  Array<T> array;
  std::ranges::copy(items, array.Resize(int(items.size())));
  return array;
}

// Whether an effect of this kind is shown whatever its row names.
bool ShowsItsKind(const platform::Any& effect) {
  if (const auto* buff = ObjectAs<BuffEffect>(effect)) return buff->isShowFloating;
  if (const auto* dispel = ObjectAs<DispelEffect>(effect)) return dispel->IsShowFloating;
  return ObjectAs<FloatingEffect>(effect) || ObjectAs<PetrifyEffect>(effect) || ObjectAs<TauntEffect>(effect);
}

// Gives null for an argument that isn't a BattleEffect and for effects a viewer wouldn't notice.
// One of the three view effects, a status mask or a kind that shows itself is enough to be seen.
const BattleEffect* IfSeen(const platform::Any& argument) {
  const auto* effect = argument.As<BattleEffect>();
  if (!effect || !effect->ID) return nullptr;  // the daze of being pushed has no row
  const bool isSeen = effect->StartEffect > 0 || effect->ContinuedEffect > 0 || effect->EndEffect > 0 ||
                      effect->EffectStatusMask || ShowsItsKind(argument);
  return isSeen ? effect : nullptr;
}

}  // namespace

Chronicler& Chronicler::Follow(ZRBattle& battle) {
  // The battle creates the chronicler and the handlers below keep plain pointers to it, so it must
  // not be deleted separately.
  auto* chronicler = battle.New<Chronicler>(battle);
  battle.ExtraFunctions.push_back(chronicler);
  battle.Scene->AddEvent(EBulletLifeEvent::BulletAdd, {chronicler, &Chronicler::OnBulletAdd});
  BattleAPI::IntroduceRoles(battle, *chronicler);
  return *chronicler;
}

void Chronicler::RecordRoleData(BattleRole& role) {
  // Other units get neither an entry nor handlers, so the handlers for units can count on finding
  // their sender in units_.
  if (!role.Is<BattleHero>() && !role.Is<BattleBoss>()) return;
  // Checked before the UUID is cut to a byte, where 256 would turn into 0 and read as no unit.
  if (role.UUID > 255) throw std::runtime_error("the battle has too many units to be stored");
  const auto source = Make<View::SourceRoleData>();
  source->Sid = role.RoleConfig->id;
  // Attackers count as wave 0. A defender of wave 2 at place 3 gets 203, an attacker at place 3
  // gets 3.
  source->Uid = 100 * (role.Camp ? role.m_battleIndex : 0) + role.Data->PositionIndex;
  source->SoliderSid = role.RoleConfig->Troop ? std::int32_t(role.RoleConfig->Troop->id) : 0;
  source->SoliderType = std::int32_t(role.Data->ArmsType);
  source->Camp = std::uint8_t(role.Camp);
  source->UUID = IdOf(&role);
  source->Hp = HpOf(role);
  source->MaxHp = Whole(role.Get(ERoleProperty::MaxHp));
  source->Stage = std::uint8_t(role.Data->LV);
  source->Pos = Thousandths(role.Position);
  source->Dir = Thousandths(role.Direction);
  source->InitSpeed = source->MaxSpeed = float(role.Get(ERoleProperty::MoveSpeed));
  source->CloseFactor = 1;
  // The unit starts out with just what its source tells the replay, so nothing is noted for it
  // until something changes.
  units_.push_back({&role, source, role.Position, role.Direction, source->Hp});

  role.AddEvent(EAvatarEvent::BehaviorStart, {this, &Chronicler::OnBehaviorStart});
  role.AddEvent(EAvatarEvent::EffectStart, {this, &Chronicler::OnEffectStart});
  role.AddEvent(EAvatarEvent::EffectEnd, {this, &Chronicler::OnEffectEnd});
  role.AddEvent(EBattleRoleEvent::RoleDamaged, {this, &Chronicler::OnDamaged});
  role.AddEvent(EBattleRoleEvent::RoleDodge, {this, &Chronicler::OnDodge});
  role.AddEvent(EBattleRoleEvent::RoleHealed, {this, &Chronicler::OnHealed});
  role.AddEvent(EActionEvent::SkillChooseTarget, {this, &Chronicler::OnSkillChooseTarget});
}

// Adds an event to the running frame, with the DataType that its class's name gives, or 0.
template <class Event>
Event& Chronicler::Note() {
  // Looked up once for each event class, on its first use. A class SpawnEffect is sought as
  // "SpawnEffect" and then as "OnSpawnEffect".
  static const platform::Constant* kind = [] {
    const std::string name(platform::TypeOf<Event>().Name());
    const platform::Type& kinds = platform::TypeOf<View::EViewDataType>();
    return kinds.FindConstant(name) ? kinds.FindConstant(name) : kinds.FindConstant("On" + name);
  }();
  // The event is queued before its fields are set. Callers fill it in through the reference, which
  // stays valid because the queue shares the object.
  const auto event = Make<Event>();
  event->DataType = kind ? std::uint8_t(kind->value) : 0;
  events_.push_back(event);
  return *event;
}

template <class Event>
Event& Chronicler::NoteOf(const BattleRole& sender) {
  Event& event = Note<Event>();
  event.SenderUUID = IdOf(&sender);
  return event;
}

// Gives a row its number in the order of first use, starting at 1: the first row gets 1, a second
// one 2, and the first again 1. Key k thus stands for element k - 1 of the ids stored by
// Chronicle. A 256th row would need the key 256, which no byte holds, so it throws.
std::uint8_t Chronicler::KeyOf(std::int64_t rowId) {
  const auto index = std::ranges::find(rowIds_, rowId) - rowIds_.begin();
  if (index == 255) throw std::runtime_error("the battle uses too many rows to be stored");
  if (index == std::ssize(rowIds_)) rowIds_.push_back(rowId);
  return std::uint8_t(index + 1);
}

// ---- events of units ----

void Chronicler::OnBehaviorStart(Args args) {
  BattleRole& role = *args[0].As<BattleRole>();
  Behavior& behavior = *args[1].As<Behavior>();
  Unit& unit = *std::ranges::find(units_, &role, &Unit::role);
  const bool walks = behavior.Is<MoveBehavior>();
  // Only a change between walking and not walking is noted, so one march following another doesn't
  // start the walk anew.
  if (std::exchange(unit.isWalking, walks) != walks) {
    walks ? void(NoteOf<View::StartWalk>(role)) : void(NoteOf<View::EndWalk>(role));
    // A zero heading is further than kLeastTurn from a direction of length 1, so NoteMarch writes
    // the direction in the first frame of the walk.
    if (walks) unit.heading = {};
  }
  if (behavior.Is<IdleBehavior>()) NoteOf<View::IdleStart>(role);
  if (behavior.Is<DeathBehavior>()) NoteOf<View::DeathStart>(role);
  if (behavior.Is<AttackBehavior>()) {
    auto& attack = NoteOf<View::AttackStart>(role);
    // The unit's own place and heading are set along with the event, or NoteStand would write the
    // same position once more at the end of the frame.
    attack.Pos = Thousandths(unit.place = role.Position);
    attack.Dir = Thousandths(unit.heading = role.Direction);
  }
  // Behaviors from a configuration row are noted in addition to the events above, with the row's
  // key. Without an aggro target the list of targets stays empty.
  if (const auto* fromRow = behavior.As<BattleBehavior>()) {
    auto& start = NoteOf<View::BattleBehaviorStart>(role);
    start.ConfigKey = KeyOf(fromRow->ID);
    start.Success = 1;
    if (const BattleRole* target = AggroTargetOf(role)) start.Targets = {IdOf(target)};
  }
}

// The arguments used are the unit hit, the effect, the damage and, at index 4, whether it was
// critical.
void Chronicler::OnDamaged(Args args) {
  const DamageEffect& effect = *args[1].As<DamageEffect>();
  auto& blow = Note<View::DamageEffectCauseDamage>();
  blow.LogicUniqueId = std::int32_t(effect.LogicUniqueID);
  blow.SenderUUID = IdOf(effect.Caster);
  blow.ReciverUUID = IdOf(args[0].As<BattleRole>());
  blow.ConfigKey = KeyOf(effect.ID);
  blow.RemoveHp = Whole(args[2].Get<double>());
  // The tip is a set of bits: a critical attack gives 1 + 8 = 9, a critical skill 2 + 8 = 10.
  blow.FloatingTip = effect.AttackType == EAttackType::Attack ? kAttackTip : kSkillTip;
  if (args[4].Get<bool>()) blow.FloatingTip |= kCritTip;
}

// A dodge is stored as a blow that carries just its receiver and the dodge tip; sender, key and
// damage keep their defaults.
void Chronicler::OnDodge(Args args) {
  auto& blow = Note<View::DamageEffectCauseDamage>();
  blow.ReciverUUID = IdOf(args[0].As<BattleRole>());
  blow.FloatingTip = kDodgeTip;
}

void Chronicler::OnHealed(Args args) {
  const Effect& effect = *args[1].As<Effect>();
  auto& heal = Note<View::HealEffectTrigger>();
  heal.LogicUniqueId = std::int32_t(effect.LogicUniqueID);
  heal.SenderUUID = IdOf(effect.Caster);
  heal.ReciverUUID = IdOf(args[0].As<BattleRole>());
  heal.ConfigKey = KeyOf(effect.ID);
  heal.AddHp = Whole(args[2].Get<double>());
}

void Chronicler::OnEffectStart(Args args) {
  // OnEffectEnd applies the same test, so an effect left out here doesn't appear there with an end
  // alone. LogicUniqueId ties the two events together.
  const BattleEffect* effect = IfSeen(args[1]);
  if (!effect) return;
  auto& start = Note<View::EffectStart>();
  start.LogicUniqueId = std::int32_t(effect->LogicUniqueID);
  start.ReciverUUID = IdOf(args[0].As<BattleRole>());
  start.ConfigKey = KeyOf(effect->ID);
}

void Chronicler::OnEffectEnd(Args args) {
  const BattleEffect* effect = IfSeen(args[1]);
  if (!effect) return;
  auto& end = Note<View::EffectEnd>();
  end.LogicUniqueId = std::int32_t(effect->LogicUniqueID);
  end.ReciverUUID = IdOf(args[0].As<BattleRole>());
  end.ConfigKey = KeyOf(effect->ID);
}

// An area effect in the middle of the units hit: a MoveEffect without a SpawnEffect.
void Chronicler::OnSkillChooseTarget(Args args) {
  const auto* skill = ObjectAs<CircleSkill>(args[0]);
  const auto* hit = ObjectAs<TargetList>(args[2]);
  // Nothing is noted for a skill without an area effect, nor for an empty list of targets, which
  // has no middle.
  if (!skill || !hit || skill->AoeEffectId < 1 || hit->Targets.empty()) return;
  auto& effect = Note<View::MoveEffect>();
  effect.EffectId = skill->AoeEffectId;
  effect.Pos = Thousandths(BattleUtils::CenterOf(hit->Targets));
}

void Chronicler::OnBulletAdd(Args args) {
  Bullet& bullet = *args[0].As<Bullet>();
  auto& spawn = Note<View::SpawnEffect>();
  spawn.SenderUUID = IdOf(bullet.RootCaster());
  spawn.LogicUniqueId = std::int32_t(bullet.UUID);
  spawn.EffectId = bullet.ContinueEffect;
  spawn.Pos = Thousandths(bullet.Position);
  // The end is subscribed to on each bullet as it appears. Its UUID serves as LogicUniqueId in all
  // its events, which lets the replay match them.
  bullet.AddEvent(EBulletLifeEvent::BulletDispose, {this, &Chronicler::OnBulletEnd});
}

void Chronicler::OnBulletEnd(Args args) {
  const Bullet& bullet = *args[0].As<Bullet>();
  // The move comes before the despawn, so that a replay taking the events in order still has the
  // missile when it is to move.
  auto& move = Note<View::MoveEffect>();
  move.LogicUniqueId = std::int32_t(bullet.UUID);
  move.EffectId = bullet.EndEffect;
  move.Pos = Thousandths(bullet.Position);
  Note<View::DespawnEffect>().LogicUniqueId = std::int32_t(bullet.UUID);
}

// ---- what is seen after each frame ----

void Chronicler::NoteRules(const LogicEvent& event) {
  // Translates the logic's events into those of the view. Kinds not named here are dropped.
  if (const auto* round = event.As<RoundStartData>()) {
    Note<RoundStart>().Round = round->Round;
  } else if (const auto* rage = event.As<HeroRageChangeData>()) {
    auto& change = Note<HeroRageChange>();
    change.SenderUUID = rage->SenderUUID;
    change.Rage = rage->Rage;
    change.MaxRage = rage->MaxRage;
  } else if (const auto* skill = event.As<HeroSkillCastData>()) {
    auto& cast = Note<HeroSkillCast>();
    cast.SenderUUID = skill->SenderUUID;
    cast.SkillID = skill->SkillID;
  } else if (const auto* boss = event.As<BossInfoChangeData>(); boss && boss->HitDamage) {
    // A boss event with a HitDamage of 0 is not noted.
    Note<BossInfoChange>().HitDamage = boss->HitDamage;
  } else if (const auto* back = event.As<RoleResurrectData>()) {
    auto& revival = Note<RoleResurrect>();
    revival.SenderUUID = back->SenderUUID;
    revival.Hp = back->Hp;
    revival.MaxHp = back->MaxHp;
  }
}

// Steps the unit as the replay will, and corrects it only where the battle has gone elsewhere.
void Chronicler::NoteMarch(Unit& unit) {
  const BattleRole& role = *unit.role;
  // The turn is noted before the step, so the step already follows the new heading.
  if (unit.heading.Distance(role.Direction) > kLeastTurn)
    NoteOf<View::UpdateWalkDir>(role).MoveDir = Thousandths(unit.heading = role.Direction);
  // The speed is the one stored when the unit was introduced, since that is what the replay has.
  // If it was 5 and the unit now walks at 3, the estimate gets ahead by 2 * FRAME_DELTA in each
  // frame, until the gap exceeds 0.2 and a position is written.
  unit.place = unit.place + unit.heading * (unit.source->MaxSpeed * BattleDefine::FRAME_DELTA);
  if (unit.place.Distance(role.Position) > kMostAstray)
    NoteOf<UpdateWalkPos>(role).Pos = Thousandths(unit.place = role.Position);
}

// A unit that isn't walking stays where the replay last put it, so this catches pushes, jumps and
// turns. Position and direction are written together even if just one of them is off.
void Chronicler::NoteStand(Unit& unit) {
  const BattleRole& role = *unit.role;
  if (unit.place.Distance(role.Position) <= kMostAstray &&
      unit.heading.Distance(role.Direction) <= kLeastTurn)
    return;
  auto& stand = NoteOf<View::SetPosAndDir>(role);
  stand.Pos = Thousandths(unit.place = role.Position);
  stand.Dir = Thousandths(unit.heading = role.Direction);
}

// Runs once the frame's handlers have queued their events, so these come first in the frame, then
// the rules, then the state of each unit.
void Chronicler::ParseOneFrameData(std::vector<LogicEvent>& datas) {
  for (const LogicEvent& event : datas) NoteRules(event);
  for (Unit& unit : units_) {
    unit.isWalking ? NoteMarch(unit) : NoteStand(unit);
    const std::uint8_t target = IdOf(AggroTargetOf(*unit.role));
    // Losing the target is a change too, and is stored as 0.
    if (std::exchange(unit.target, target) != target)
      NoteOf<View::AggroTargetChanged>(*unit.role).TargetUUID = target;
    // The new value is stored and compared in one step. As HpOf rounds up, a loss from 99.8 to
    // 99.3 leaves 100 and writes nothing.
    if (std::exchange(unit.hp, HpOf(*unit.role)) == HpOf(*unit.role)) continue;
    auto& change = NoteOf<View::PropertyChanged>(*unit.role);
    change.PropertyType = std::uint8_t(ERoleProperty::Hp);
    change.Value = unit.hp;
  }
  if (events_.empty() && !battle_.IsEnd) return;  // the last frame says how long the battle was
  ViewFrameData& frame = *frames_.emplace_back(Make<ViewFrameData>());
  // Frames without events are left out, so the number is needed to tell when this one is due.
  frame.Frame = battle_.Frame;
  // The exchange also empties the queue for the next frame.
  frame.Datas = ArrayOf(std::exchange(events_, {}));
}

// ---- the whole ----

Shared<View::RecordDatas> Chronicler::Statistics() const {
  std::vector<Shared<View::RecordData>> sides[2];
  for (const Unit& unit : units_) {
    const BattleRoleRecorder* numbers = battle_.BattleRecorder->FindRoleRecorderByBattleRole(*unit.role);
    // A unit that the recorder has no numbers for is left out, so the lists may be shorter than
    // units_.
    if (!numbers) continue;
    View::RecordData& data = *sides[unit.role->Camp != 0].emplace_back(Make<View::RecordData>());
    data.UUID = IdOf(unit.role);
    data.IsChief = 1;
    data.SimpleDamage = Whole(double(numbers->damage));  // the recorder doesn't tell skills apart
    data.BearDamage = Whole(double(numbers->hit_damage));
    data.Heal = Whole(double(numbers->curevalue));
  }
  const auto statistics = Make<View::RecordDatas>();
  statistics->AttackerRecordDatas = ArrayOf(sides[0]);
  statistics->DefenderRecordDatas = ArrayOf(sides[1]);
  return statistics;
}

// Can be called during the battle too, and then holds the frames closed so far. The result shares
// the source and frame objects with the chronicler instead of copying them.
Shared<View::BattleViewNetData> Chronicler::Chronicle() const {
  const auto whole = Make<View::BattleViewNetData>();
  std::ranges::transform(units_, whole->SourceRoleDatas.Resize(int(units_.size())), &Unit::source);
  whole->ViewFrameDatas = ArrayOf(frames_);
  whole->VictorCamp = std::uint8_t(battle_.VictorCamp);
  whole->RecordDatas = Statistics();
  whole->ConfigByteDatas = Make<View::ConfigByteData>();
  // Without these ids the ConfigKey bytes of the events couldn't be traced back to their rows.
  whole->ConfigByteDatas->Values = ArrayOf(rowIds_);
  return whole;
}
