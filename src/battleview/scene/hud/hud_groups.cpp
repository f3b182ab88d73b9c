#include "battleview/scene/hud/hud_groups.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "battle/altconfig/enums.h"
#include "core/math.h"

using namespace platform;
using BattleSystemConfig::EFloatingTip;

namespace Project::BattleNew::Views {

constexpr float kFarOff = -10000;  // where an element waits for its first step

template <class Element, class Step>
static void AdvanceAll(std::vector<Element>& elements, Step stays) {
  std::size_t kept = 0;
  for (Element& element : elements)
    if (stays(element)) elements[kept++] = element;
  elements.resize(kept);
}

// ---- bars ----

HPGroupComponent::HPGroupComponent(Ref<QirUIImageGroup> group) : Group(group) {
  if (!Group) LogError("创建HpGroup组件时未传入Group");
}

void HPGroupComponent::HpChange(int uuid, Vec3 uiPos, float value, int camp, float time) {
  if (!Group) return;
  const auto [place, isNew] = placeOf_.try_emplace(uuid, Elements.size());
  if (isNew) {
    HPTipElement& made = Elements.emplace_back();
    made.BaseIndex = Group->AddDrawElement(0, kFarOff, -1000, BaseImageW, BaseImageH);
    made.TopIndex = Group->AddDrawElement(camp == 0 ? 2 : 1, kFarOff, -1000, HpImageW, HpImageH);
  }
  HPTipElement& bar = Elements[place->second];
  bar.UIPos = uiPos;
  bar.HideTime = bar.CurTime + time;
  bar.SliderValue = value;
  if (!bar.IsActive) Show(bar, true);
  Place(bar);
}

void HPGroupComponent::HpUIPosChange(int uuid, Vec3 uiPos) {
  const auto place = placeOf_.find(uuid);
  if (place == placeOf_.end()) return;
  HPTipElement& bar = Elements[place->second];
  bar.UIPos = uiPos;
  if (bar.IsActive) Place(bar);
}

void HPGroupComponent::Place(const HPTipElement& bar) {
  QirUIImageGroup* group = Group.Get();
  if (!group) return;
  const Vec3 at = bar.UIPos;
  group->SetElementOfPosition(bar.BaseIndex, at.x, at.y);
  group->SetElementOfPosition(bar.TopIndex, at.x - HpImageW * (1 - bar.SliderValue) * .5f, at.y);
  group->SetElementOfSize(bar.TopIndex, bar.SliderValue * HpImageW, HpImageH);
}

void HPGroupComponent::Show(HPTipElement& bar, bool shown) {
  bar.IsActive = shown;
  Group->SetElementOfActive(bar.BaseIndex, shown);
  Group->SetElementOfActive(bar.TopIndex, shown);
}

void HPGroupComponent::OnUpdate(float deltaTime) {
  if (!Group) return;
  for (HPTipElement& bar : Elements) {
    if (!bar.IsActive) continue;
    bar.CurTime += deltaTime;
    if (bar.CurTime > bar.HideTime) {
      bar.CurTime = 0;
      Show(bar, false);
    }
  }
}

void HPGroupComponent::Release() {
  for (const HPTipElement& bar : Elements) {
    if (!Group) break;
    Group->RemoveDrawElement(bar.TopIndex);
    Group->RemoveDrawElement(bar.BaseIndex);
  }
  Elements.clear();
  placeOf_.clear();
}

// ---- tip images ----

FloatingGroupComponent::FloatingGroupComponent(Ref<QirUIImageGroup> group) : Group(group) {
  if (!Group) {
    LogError("创建FloatingGroup组件时未传入Group");
    return;
  }
  for (int i = 0; i < Group->GetSpriteNameCount(); ++i) ComparisonTable.emplace(Group->GetSpriteName(i), i);
}

void FloatingGroupComponent::PlayBuffTip(Vec3 uiPos, std::string_view tip, EBuffFloatingTip type) {
  const auto known = ComparisonTable.find(tip);
  if (known == ComparisonTable.end() || !Group || !Group->imageAtlas) return;
  const Sprite* sprite = Group->imageAtlas->FindSprite(known->second);
  if (!sprite) return;
  const Vec2 size = sprite->Size();
  FloatingElement& made = Elements.emplace_back();
  made.ImageIndex = Group->AddDrawElement(known->second, kFarOff, kFarOff, size.x, size.y);
  made.StartPos = {uiPos.x, uiPos.y};
  made.OriginalWH = size;
  const bool skill = type == EBuffFloatingTip::Skill;
  if (!skill && type != EBuffFloatingTip::Buff && type != EBuffFloatingTip::Exbuff) return;
  made.EndScale = 1.2f;
  made.Duration = skill ? .8f : .5f;
  made.ExDuration = skill ? .7f : 0;
}

bool FloatingGroupComponent::Advance(FloatingElement& tip, float deltaTime) {
  constexpr float kRise = 50;
  tip.CurTime += deltaTime;
  if (tip.CurTime > tip.Duration + tip.ExDuration) {
    Group->RemoveDrawElement(tip.ImageIndex);
    return false;
  }
  const float part = tip.CurTime == tip.Duration ? 1 : 1 - std::exp2(-10 * tip.CurTime / tip.Duration);
  const Vec2 size = tip.OriginalWH * std::lerp(1.f, tip.EndScale, part);
  Group->SetElementOfPosition(tip.ImageIndex, tip.StartPos.x, tip.StartPos.y + kRise * part);
  Group->SetElementOfSize(tip.ImageIndex, size.x, size.y);
  return true;
}

void FloatingGroupComponent::OnUpdate(float deltaTime) {
  if (Group) AdvanceAll(Elements, [&](FloatingElement& tip) { return Advance(tip, deltaTime); });
}

void FloatingGroupComponent::Release() {
  for (const FloatingElement& tip : Elements)
    if (Group) Group->RemoveDrawElement(tip.ImageIndex);
  Elements.clear();
}

// ---- numbers ----

void FloatingMoveAction::Apply(Pose& pose, float part) const {
  pose.CurPos = pose.StartPos + (pose.EndPos - pose.StartPos) * part;
}

void FloatingScaleAction::Apply(Pose& pose, float part) const {
  pose.CurScale = 1 / (StartValue + (EndValue - StartValue) * part);
}

void FloatingAlphaAction::Apply(Pose& pose, float part) const {
  const int alpha = TolvekCore::QNMath::ToInteger<int>((StartAlpha + (EndAlpha - StartAlpha) * part) * 255);
  pose.CurAlpha = alpha == 0 ? 1 : alpha;  // the group reads 0 as the text's own alpha
}

FloatingTextGroupComponent::FloatingTextGroupComponent(TextGroup red, TextGroup green, TextGroup yellow,
                                                       TextGroup miniRed)
    : kinds_{{{EFloatingTip::Attack, miniRed, {}},
              {EFloatingTip::Skill, yellow, {}},
              {EFloatingTip::Heal, green, {}},
              {EFloatingTip::Crit, red, {}}}} {
  if (!red || !green || !yellow) LogError("创建FloatingTextGroup组件时未传入合适数量的Group");
  for (Kind& kind : kinds_)
    if (kind.Group) kind.Setting = kind.Group->object->Get<FloatingTextSetting>();
}

void FloatingTextGroupComponent::PlayHpTip(Vec3 uiPos, std::string_view tip, EFloatingTip hpTip) {
  const auto kind = std::ranges::find(kinds_, hpTip, &Kind::tip);
  if (kind == kinds_.end() || !kind->Group || !kind->Setting) return;
  FloatingTextElement& made = Elements.emplace_back();
  made.Index = kind->Group->AddDrawElement(tip, kFarOff, kFarOff, made.CurScale, made.CurAlpha);
  made.Group = kind->Group;
  made.Setting = kind->Setting;
  made.CurPos = made.StartPos = made.EndPos = {uiPos.x, uiPos.y};
  for (const Ref<FloatingBaseAction>& action : kind->Setting->Actions) {
    if (!action) continue;
    made.EndTime = std::max(made.EndTime, action->Delay + action->Duration);
    action->Begin(made);
  }
}

bool FloatingTextGroupComponent::Advance(FloatingTextElement& number, float deltaTime) {
  if (!number.Group) return false;
  const float now = number.CurTime += deltaTime;
  if (now >= number.EndTime || !number.Setting) {
    number.Group->RemoveDrawElement(number.Index);
    return false;
  }
  for (const Ref<FloatingBaseAction>& action : number.Setting->Actions) {
    if (!action || now < action->Delay || now > action->Delay + action->Duration) continue;
    const float time = action->Duration > 0 ? (now - action->Delay) / action->Duration : 1;
    action->Apply(number, std::clamp(action->Curve.Evaluate(time), 0.f, 1.f));
  }
  number.Group->SetElement(number.Index, number.CurPos.x, number.CurPos.y, number.CurScale, number.CurAlpha);
  return true;
}

void FloatingTextGroupComponent::OnUpdate(float deltaTime) {
  AdvanceAll(Elements, [&](FloatingTextElement& number) { return Advance(number, deltaTime); });
}

void FloatingTextGroupComponent::Release() {
  for (const FloatingTextElement& number : Elements)
    if (number.Group) number.Group->RemoveDrawElement(number.Index);
  Elements.clear();
}

DESCRIBE_ENUM(EBuffFloatingTip, Buff, Skill, Exbuff)
DESCRIBE(FloatingBaseAction, Component) { FIELDS(Curve, Delay, Duration); }
DESCRIBE(FloatingMoveAction, FloatingBaseAction) { FIELDS(AddPos); }
DESCRIBE(FloatingScaleAction, FloatingBaseAction) { FIELDS(StartValue, EndValue); }
DESCRIBE(FloatingAlphaAction, FloatingBaseAction) { FIELDS(StartAlpha, EndAlpha); }
DESCRIBE(FloatingTextSetting, Component) { FIELDS(Actions); }

}  // namespace Project::BattleNew::Views
