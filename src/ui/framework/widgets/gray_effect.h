// Grays a part of a screen: a locked button, an item out of reach. Images get the gray material, texts a gray
// colour, the platform's shadows and outlines a dark one; an IGrayState grays itself. An effect acts on the
// components that it last collected, from its object down to the next effect. Widgets and scripts go through
// QirGrayEffectHelper, which adds the effect where it is needed.
#pragma once

#include "base/any.h"
#include "platform/canvas/graphic.h"

struct IGrayState {
  virtual ~IGrayState() = default;
  virtual void OnSetGray(bool isGray) = 0;
};

// Switches one component, and remembers what it needs to switch it back.
class ComponentGrayState : public platform::SharedObject, public IGrayState {
 public:
  platform::Ref<platform::Component> Component;
};

class QirGrayEffect : public platform::Component {
 public:
  using States = std::vector<platform::Shared<ComponentGrayState>>;

  static inline platform::Color DefaultGrayColor{82 / 255.f, 82 / 255.f, 82 / 255.f, 1};  // of texts
  // Null until it is loaded.
  static platform::Shared<platform::Material> DefGrayMaterial() { return _defGrayMaterial; }
  static void LoadDefGrayMaterial();

  bool _staticSettings = false;  // uses the stored `_componentsSettings`; collects nothing at creation
  std::vector<platform::Ref<platform::Component>> _componentsSettings;

  void SetGray(bool isGray);
  bool IsSelfGray() const { return _isSelfGray; }
  bool IsGray() const;  // true also while the effect that it follows is gray

  // Whether this follows the nearest effect above. Off for one without `_staticSettings` that is created
  // below another: it starts as gray as the other, then goes its own way.
  bool AutoMateParentState() const { return _autoMateParentState; }
  void SetAutoMateParentState(bool value);
  platform::Ref<QirGrayEffect> GetParentOfGrayEffect() const;
  bool SetEffectParent(platform::Ref<QirGrayEffect> grayEffect);  // false: unchanged, or it would be a circle

  void ResetSettings();  // collects again; components found before keep their remembered colours
  void GetGrayStates(platform::SceneObject& trans, States& stateList);
  void Reset();  // the editor's hook for an effect that was just added

  void OnCreate() override;
  void OnEnable() override;
  void OnParentChanged() override;
  void OnDestroy() override { SetEffectParent(nullptr); }

 private:
  friend void Describe(platform::Describer<QirGrayEffect>);
  static void TakeGrayMaterial(platform::Shared<platform::Material> material);
  void BuildStates();
  void TakeOver(const States& former);
  void UpdateGrayState();

  static inline platform::Shared<platform::Material> _defGrayMaterial;
  States _iGrayGroups;  // one for each of `_componentsSettings`, or null; empty until needed
  bool isCreated_ = false;  // perhaps by the helper, before the object was active
  bool _isSelfGray = false;
  bool _isSetGray = false;  // whether the components are gray now
  bool _waitUpdateParent = true;
  bool _autoMateParentState = true;
  platform::Ref<QirGrayEffect> _grayEffectParent;
  std::vector<platform::Ref<QirGrayEffect>> _grayEffectChildern;
};

// Grays the graphic beside it with `_grayMaterial`, and gives it `_normalMaterial` back.
class QirGrayGraphicMaterial : public platform::Component, public IGrayState {
 public:
  platform::Shared<platform::Material> _grayMaterial, _normalMaterial;
  platform::Ref<platform::Graphic> _graphic;

  void OnSetGray(bool isGray) override;
  void SetNormalMaterial(platform::Shared<platform::Material> value);
  void SetGrayMaterial(platform::Shared<platform::Material> value);  // null: DefGrayMaterial
  void ReUpdateGraphic();  // finds the graphic and its normal material; the nearest effect collects again

 private:
  bool _isGray = false;
};

// `obj` is an effect, any component or a scene object; anything else is logged.
struct QirGrayEffectHelper {
  static platform::Ref<QirGrayEffect> ToQirGrayEffect(const platform::Any& obj);  // adds a missing one
  static platform::Ref<QirGrayEffect> GetQirGrayEffect(const platform::Any& obj);
  static void SetGray(const platform::Any& obj, bool value);
  static bool IsGray(const platform::Any& obj);
  static void DontSetGray(const platform::Any& obj);  // keeps its colours even under a gray effect
};
