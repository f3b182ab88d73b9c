#include "battleview/preload/effect_view_collector.h"

#include <algorithm>
#include <unordered_map>

#include "battle/config/bullets.h"
#include "battle/config/control_effects.h"
#include "battle/config/skills.h"
#include "battle/config/units.h"
#include "config/registry.h"

using namespace BattleSystem;
using platform::Field, platform::Kind, platform::Type, platform::TypeOf;

namespace {

// The rows from the first down to the one that is being visited. None is entered again.
class Path {
 public:
  template <class Visit>
  void Enter(const Config* row, Visit visit) {
    if (!row || std::ranges::count(rows_, row)) return;
    rows_.push_back(row);
    visit();
    rows_.pop_back();
  }

 private:
  std::vector<const Config*> rows_;
};

// ---- by description ----

// Columns that hold ids of view effects, whichever class has them.
constexpr std::string_view kCounted[] = {"StartEffect", "ContinueEffect", "EndEffect", "BehaviorEffect"};
constexpr std::string_view kOthers[] = {"AoeEffectId", "ChangeEffect", "NativeEffect"};

struct Columns {  // of one class of rows
  std::vector<const Field*> counted, others, links;
};

bool IsLink(const Type& type) {
  if (type.kind == Kind::Array) return IsLink(*type.element);
  if (type.kind != Kind::Pointer) return false;
  return type.element->Is(TypeOf<BattleEffectConfig>()) || type.element->Is(TypeOf<BattleSkillConfig>()) ||
         type.element->Is(TypeOf<BulletConfig>()) || type.element->Is(TypeOf<BattleBehaviorConfig>());
}

Columns ReadColumns(const Type* type) {
  Columns columns;
  for (; type; type = type->base) {
    for (const Field& field : type->fields) {
      if (std::ranges::count(kCounted, field.name)) columns.counted.push_back(&field);
      if (std::ranges::count(kOthers, field.name)) columns.others.push_back(&field);
      if (IsLink(*field.type)) columns.links.push_back(&field);
    }
  }
  return columns;
}

const Columns& ColumnsOf(const Type* type) {
  static std::unordered_map<const Type*, Columns> known;
  const auto found = known.find(type);
  return found != known.end() ? found->second : known.emplace(type, ReadColumns(type)).first->second;
}

class Counting {
 public:
  EffectViewCollector::Counts counts, others;

  void Follow(const Config* row) {
    path_.Enter(row, [&] { Visit(*row); });
  }

 private:
  using Counts = EffectViewCollector::Counts;

  void Visit(const Config& row) {
    const Type* type = FindType(row);
    Counts* const before = into_;
    if (type == &TypeOf<CasterEffectConfig>()) into_ = &others;
    const Columns& columns = ColumnsOf(type);
    for (const Field* column : columns.counted) AddFrom(*column, row, *into_);
    for (const Field* column : columns.others) AddFrom(*column, row, others);
    for (const Field* link : columns.links) FollowLink(*link, row);
    into_ = before;
  }

  // Every row begins with its Config base, so a pointer to any row can be read as one to a Config.
  void FollowLink(const Field& link, const Config& row) {
    const void* place = link.In(&row);
    if (link.kind != Kind::Array) return Follow(*static_cast<const Config* const*>(place));
    for (const Config* next : *static_cast<const Array<const Config*>*>(place)) Follow(next);
  }

  // A single id below 1 means no effect; the ids of a list all count.
  static void AddFrom(const Field& column, const Config& row, Counts& counts) {
    const void* place = column.In(&row);
    if (column.kind == Kind::Array)
      for (const std::int32_t id : *static_cast<const Array<std::int32_t>*>(place)) Add(id, counts);
    else if (const auto id = *static_cast<const std::int32_t*>(place); id >= 1)
      Add(id, counts);
  }
  static void Add(int id, Counts& counts) {
    const auto met = std::ranges::find(counts, id, &EffectViewCollector::Count::id);
    ++(met == counts.end() ? counts.emplace_back(id, 0) : *met).count;
  }

  Path path_;
  Counts* into_ = &counts;
};

// ---- the plainer walk ----

class Listing {
 public:
  explicit Listing(std::vector<int>& ids) : ids_(ids) {}

  template <class Row>
  void Follow(const Row* row) {
    path_.Enter(row, [&] { Visit(*row); });
  }

 private:
  template <class Row>
  void Follow(const Array<const Row*>& rows) {
    for (const Row* row : rows) Follow(row);
  }
  void Visit(const BattleBehaviorConfig& row) {
    Follow(row.battleSkills);
    ids_.insert(ids_.end(), row.BehaviorEffect.begin(), row.BehaviorEffect.end());
  }
  void Visit(const BattleSkillConfig& row) {
    const auto* skill = dynamic_cast<const EffectSkillConfig*>(&row);
    if (!skill) return;
    Follow(skill->Effects);
    Follow(skill->Bullets);
  }
  void Visit(const BattleEffectConfig& row) {
    ids_.insert(ids_.end(), {row.StartEffect, row.ContinueEffect, row.EndEffect});
    if (const auto* cast = dynamic_cast<const SkillCastEffectConfig*>(&row)) Follow(cast->CasterSkills);
  }
  void Visit(const BulletConfig& row) {
    Follow(row.HitArray);
    Follow(row.TriggerArray);
    Follow(row.EndArray);
  }

  Path path_;
  std::vector<int>& ids_;
};

EffectViewCollector::Counts Result(Counting& walk, EffectViewCollector::Counts* others) {
  if (others) *others = std::move(walk.others);
  return std::move(walk.counts);
}

}  // namespace

EffectViewCollector::Counts EffectViewCollector::CollectionByBattleBehaviorConfig(
    const BattleBehaviorConfig* config, Counts* others) {
  Counting walk;
  walk.Follow(config);
  return Result(walk, others);
}

EffectViewCollector::Counts EffectViewCollector::CollectionByBattleEffectConfig(
    const BattleEffectConfig* effectConfig, Counts* others) {
  Counting walk;
  walk.Follow(effectConfig);
  return Result(walk, others);
}

EffectViewCollector::Counts EffectViewCollector::CollectionByCooperationSkill(
    TolvekCore::ConfigManagerImpl* configManagerImpl, const CooperationSkillConfig* config, Counts* others) {
  Counting walk;
  if (configManagerImpl && config)
    for (const std::int64_t id : config->Effects)
      walk.Follow(configManagerImpl->GetConfigFromDic<BattleEffectConfig>(id));
  return Result(walk, others);
}

void ListViewEffects(const BattleBehaviorConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
void ListViewEffects(const BattleSkillConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
void ListViewEffects(const BattleEffectConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
void ListViewEffects(const BulletConfig* row, std::vector<int>& ids) { Listing(ids).Follow(row); }
