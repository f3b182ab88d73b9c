#include "battle/effects/listening.h"

namespace BattleSystem {

void Subscriptions::Add(TolvekCore::QNEvent& source, TolvekCore::EventKey event,
                        TolvekCore::EventCallBack handler, bool isOnce) {
  source.AddEvent(event, handler, isOnce);
  entries_.push_back({&source, event, std::move(handler)});
}

void Subscriptions::RemoveAll() {
  for (const Entry& entry : entries_) entry.source->RemoveEvent(entry.event, entry.handler);
  entries_.clear();
}

HitEvent::HitEvent(EventArgs args, BattleRole& hearer) : target(&hearer), attacker(&hearer) {
  if (auto* unit = args.size() > 0 ? ObjectAs<BattleRole>(args[0]) : nullptr) target = unit;
  if (args.size() > 3) hit = ObjectAs<DamageEffect>(args[3]);
  if (!hit) return;
  attacker = &Carried<BattleRole>(args, 1);
  damage = args[2].Get<std::int64_t>();
}

EActionEvent HeardAs(std::string_view name, std::int32_t number) {
  const platform::Constant* event = platform::TypeOf<EActionEvent>().FindConstant(name);
  return EActionEvent(event ? event->value : number);
}

bool IsSuffered(EVampireConditionType condition) {
  using enum EVampireConditionType;
  return condition == BeHurt || condition == BeHit || condition == BeCrit || condition == BeHitBySkill ||
         condition == BeCritBySkill;
}

bool HasFlags(std::uint32_t mask, std::uint32_t flags, bool all) {
  return (mask & flags) == flags || (!all && mask & flags);
}

}  // namespace BattleSystem
