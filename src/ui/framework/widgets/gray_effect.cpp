#include "ui/framework/widgets/gray_effect.h"

#include <unordered_map>

#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/canvas/effects.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"
#include "platform/gpu/shader_bridge.h"

using namespace platform;

namespace {

// ---- how each kind of component turns gray ----

struct OwnState : ComponentGrayState {
  void OnSetGray(bool isGray) override { Component.As<IGrayState>()->OnSetGray(isGray); }
};

struct GraphicMaterialState : ComponentGrayState {  // the graphic's former material is not restored
  void OnSetGray(bool isGray) override {
    const Shared<Material> material = isGray ? QirGrayEffect::DefGrayMaterial() : nullptr;
    if (material || !isGray) Component.As<Graphic>()->SetMaterial(material);
  }
};

struct ColorState : ComponentGrayState {
  // Returns the colour to show. Turning gray remembers `now`, turning back returns the remembered colour.
  Color Switch(bool isGray, Color now, Color gray) {
    if (!isGray) return std::exchange(_color, std::nullopt).value_or(now);
    if (!_color) _color = now;
    return gray;
  }
  std::optional<Color> _color;
};

struct GraphicColorState : ColorState {
  void OnSetGray(bool isGray) override {
    Graphic& graphic = *Component.As<Graphic>();
    graphic.SetColor(Switch(isGray, graphic.color, QirGrayEffect::DefaultGrayColor));
  }
};

struct ShadowState : ColorState {
  void OnSetGray(bool isGray) override {
    Shadow& shadow = *Component.As<Shadow>();
    shadow.SetEffectColor(Switch(isGray, shadow.effectColor, {.02f, .02f, .02f, shadow.effectColor.a}));
  }
};

bool IsPicture(Component* component) {
  return SceneObject::As<Image>(component) || SceneObject::As<RawImage>(component);
}

// Null for a component that has nothing to gray.
Shared<ComponentGrayState> StateOf(Component* component) {
  if (!component) return nullptr;
  Shared<ComponentGrayState> state;
  if (SceneObject::As<IGrayState>(component))
    state = Make<OwnState>();
  else if (IsPicture(component))
    state = Make<GraphicMaterialState>();
  else if (SceneObject::As<Label>(component))
    state = Make<GraphicColorState>();
  else if (SceneObject::As<Shadow>(component))
    state = Make<ShadowState>();
  if (state) state->Component = component;
  return state;
}

Ref<QirGrayEffect> NearestEffect(Ref<SceneObject> object, bool alsoHidden = false) {
  for (; object; object = object->Parent())
    if (alsoHidden || object->IsActive())
      if (const auto effect = object->Get<QirGrayEffect>()) return effect;
  return nullptr;
}

Ref<QirGrayEffect> EffectOf(const Any& obj, bool add) {
  if (auto* effect = obj.As<QirGrayEffect>()) return effect;
  const Component* component = obj.As<Component>();
  SceneObject* object = component ? component->object : obj.As<SceneObject>();
  if (!object) {
    LogError("无法转化类型" + obj.ToString());
    return nullptr;
  }
  if (!add) return object->Get<QirGrayEffect>();
  const Ref<QirGrayEffect> effect = object->GetOrAdd<QirGrayEffect>();
  if (!effect->IsRunning()) effect->OnCreate();  // on a hidden object, too: later it would find other colours
  return effect;
}

}  // namespace

// ---- what an effect acts on ----

void QirGrayEffect::LoadDefGrayMaterial() {
  TolvekBridge::ShaderBridge::LoadMaterial("shader/Custom/sprite2D/UIGrayMaterial", nullptr,
                                           &TakeGrayMaterial);
}

// Images that were grayed before the material arrived get it now.
void QirGrayEffect::TakeGrayMaterial(Shared<Material> material) {
  _defGrayMaterial = std::move(material);
  for (const Ref<SceneObject>& scene : LoadedScenes()) {
    for (const Ref<QirGrayEffect>& effect : scene->GetInChildren<QirGrayEffect>(true)) {
      if (!effect->_isSetGray) continue;
      for (const auto& state : effect->_iGrayGroups)
        if (dynamic_cast<GraphicMaterialState*>(state.Get()) && state->Component) state->OnSetGray(true);
    }
  }
}

void QirGrayEffect::GetGrayStates(SceneObject& trans, States& stateList) {
  for (int i = trans.ChildCount(); i--;) {
    const Ref<QirGrayEffect> inner = trans.Child(i)->Get<QirGrayEffect>();
    if (!inner)
      GetGrayStates(*trans.Child(i), stateList);
    else if (inner->_autoMateParentState && inner->SetEffectParent(this) && IsRunning())
      inner->UpdateGrayState();
  }
  const auto add = [&](auto wanted) {
    const std::size_t before = stateList.size();
    for (std::size_t i = trans.Components().size(); i--;)
      if (wanted(trans.Components()[i])) stateList.push_back(StateOf(trans.Components()[i]));
    return stateList.size() > before;
  };
  if (!add(SceneObject::As<QirGrayGraphicMaterial>))
    add([](Component* component) { return IsPicture(component) || SceneObject::As<Label>(component); });
  add(SceneObject::As<Shadow>);
}

void QirGrayEffect::ResetSettings() {
  const States former = std::exchange(_iGrayGroups, {});
  GetGrayStates(*object, _iGrayGroups);
  _componentsSettings.clear();
  for (const auto& state : _iGrayGroups) _componentsSettings.push_back(state->Component);
  TakeOver(former);
}

void QirGrayEffect::BuildStates() {
  if (!_iGrayGroups.empty()) return;
  for (const Ref<Component>& component : _componentsSettings)
    _iGrayGroups.push_back(StateOf(component.Get()));
}

void QirGrayEffect::TakeOver(const States& former) {
  std::unordered_map<int, const Shared<ComponentGrayState>*> known;
  for (const auto& state : former)
    if (state) known[state->Component.Id()] = &state;
  for (auto& state : _iGrayGroups)
    if (const auto found = known.find(state->Component.Id()); found != known.end()) state = *found->second;
}

// ---- gray or not ----

void QirGrayEffect::SetGray(bool isGray) {
  _isSelfGray = isGray;
  if (IsRunning()) UpdateGrayState();
}

bool QirGrayEffect::IsGray() const {
  return _isSelfGray || (_autoMateParentState && _grayEffectParent && _grayEffectParent->IsGray());
}

void QirGrayEffect::UpdateGrayState() {
  const bool gray = IsGray();
  if (std::exchange(_isSetGray, gray) == gray) return;
  BuildStates();
  for (std::size_t i = _iGrayGroups.size(); i--;)
    if (_iGrayGroups[i] && _iGrayGroups[i]->Component) _iGrayGroups[i]->OnSetGray(gray);
  for (std::size_t i = _grayEffectChildern.size(); i--;) {
    const Ref<QirGrayEffect> follower = _grayEffectChildern[i];
    if (follower && follower->IsRunning()) follower->UpdateGrayState();
  }
}

// ---- whom it follows ----

Ref<QirGrayEffect> QirGrayEffect::GetParentOfGrayEffect() const { return NearestEffect(object->Parent()); }

bool QirGrayEffect::SetEffectParent(Ref<QirGrayEffect> grayEffect) {
  if (grayEffect == _grayEffectParent) return false;
  for (Ref<QirGrayEffect> above = grayEffect; above; above = above->_grayEffectParent)
    if (above.Get() == this) return false;
  if (_grayEffectParent) std::erase(_grayEffectParent->_grayEffectChildern, Ref<QirGrayEffect>(this));
  _grayEffectParent = grayEffect;
  if (grayEffect) grayEffect->_grayEffectChildern.push_back(this);
  return true;
}

void QirGrayEffect::SetAutoMateParentState(bool value) {
  if (std::exchange(_autoMateParentState, value) == value) return;
  SetEffectParent(value ? GetParentOfGrayEffect() : nullptr);
}

void QirGrayEffect::OnCreate() {
  if (_staticSettings) return;
  if (std::exchange(isCreated_, true)) return ResetSettings();  // while hidden, it may have got other parts
  const Ref<QirGrayEffect> above = NearestEffect(object->Parent(), true);
  if (!above) return ResetSettings();
  SetAutoMateParentState(false);
  _isSelfGray = above->IsGray();
  _isSetGray = above->_isSetGray;
  ResetSettings();
  if (_isSetGray) TakeOver(above->_iGrayGroups);  // with the original colours to restore
  above->ResetSettings();
}

void QirGrayEffect::OnEnable() {
  if (_autoMateParentState && std::exchange(_waitUpdateParent, false))
    SetEffectParent(GetParentOfGrayEffect());
  UpdateGrayState();
}

void QirGrayEffect::OnParentChanged() {
  _waitUpdateParent = !IsRunning();
  const bool follows = IsRunning() && _autoMateParentState;
  if (SetEffectParent(follows ? GetParentOfGrayEffect() : nullptr) && IsRunning()) UpdateGrayState();
}

void QirGrayEffect::Reset() {
  SetAutoMateParentState(false);
  _staticSettings = true;
  ResetSettings();
  if (const Ref<QirGrayEffect> above = GetParentOfGrayEffect()) above->ResetSettings();
}

// ---- a gray material of one's own ----

void QirGrayGraphicMaterial::OnSetGray(bool isGray) {
  _isGray = isGray;
  if (_graphic) _graphic->SetMaterial(isGray ? _grayMaterial : _normalMaterial);
}

void QirGrayGraphicMaterial::SetNormalMaterial(Shared<Material> value) {
  _normalMaterial = std::move(value);
  if (!_isGray) OnSetGray(false);
}

void QirGrayGraphicMaterial::SetGrayMaterial(Shared<Material> value) {
  _grayMaterial = value ? value : QirGrayEffect::DefGrayMaterial();
  if (_isGray) OnSetGray(true);
}

void QirGrayGraphicMaterial::ReUpdateGraphic() {
  _graphic = object->Get<Graphic>();
  if (_graphic) _normalMaterial = _graphic->material;
  if (const Ref<QirGrayEffect> effect = NearestEffect(object)) effect->ResetSettings();
}

// ---- for any object ----

Ref<QirGrayEffect> QirGrayEffectHelper::ToQirGrayEffect(const Any& obj) {
  HOTFIX(obj);
  return EffectOf(obj, true);
}

Ref<QirGrayEffect> QirGrayEffectHelper::GetQirGrayEffect(const Any& obj) {
  HOTFIX(obj);
  return EffectOf(obj, false);
}

void QirGrayEffectHelper::SetGray(const Any& obj, bool value) {
  HOTFIX(obj, value);
  if (const Ref<QirGrayEffect> effect = EffectOf(obj, value)) effect->SetGray(value);
}

bool QirGrayEffectHelper::IsGray(const Any& obj) {
  HOTFIX(obj);
  const Ref<QirGrayEffect> effect = EffectOf(obj, false);
  return effect && effect->IsGray();
}

void QirGrayEffectHelper::DontSetGray(const Any& obj) {
  HOTFIX(obj);
  const Ref<QirGrayEffect> effect = EffectOf(obj, true);
  if (!effect) return;
  effect->SetAutoMateParentState(false);
  effect->SetGray(false);
}

DESCRIBE(IGrayState) { METHODS(OnSetGray); }
DESCRIBE(QirGrayEffect, Component) {
  STATICS(DefaultGrayColor);
  FIELDS(_staticSettings, _componentsSettings, _autoMateParentState);
  PROPERTY(DefGrayMaterial, DefGrayMaterial);
  PROPERTY(IsGray, IsGray);
  PROPERTY(IsSelfGray, IsSelfGray);
  PROPERTY(AutoMateParentState, AutoMateParentState, SetAutoMateParentState);
  METHODS(LoadDefGrayMaterial, SetGray, ResetSettings, SetEffectParent, GetParentOfGrayEffect);
  METHOD("GetGrayStates", [](QirGrayEffect& self, SceneObject& trans) {  // scripts get the states' components
    QirGrayEffect::States states;
    self.GetGrayStates(trans, states);
    std::vector<Ref<Component>> components;
    for (const auto& state : states) components.push_back(state->Component);
    return components;
  });
}
DESCRIBE(QirGrayGraphicMaterial, Component) {
  FIELDS(_grayMaterial, _normalMaterial, _graphic);
  INTERFACES(IGrayState);
  METHODS(SetNormalMaterial, SetGrayMaterial, ReUpdateGraphic);
}
DESCRIBE(QirGrayEffectHelper) { METHODS(ToQirGrayEffect, GetQirGrayEffect, SetGray, IsGray, DontSetGray); }
