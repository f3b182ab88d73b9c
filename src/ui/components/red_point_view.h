// A red dot on an element of a screen. RedPointPref follows the node of its key. While the node is on, it
// shows a dot in the element's middle: one from the spawn pool "Static", which the scripts must have made, or
// a copy of a template of its own.
#pragma once

#include "presentation/pool/spawn_pool.h"
#include "ui/components/red_point_tree.h"

namespace platform {
class Label;
}

class RedPointPrefabData : public platform::Component, public IPrefabPoolElement {  // on each dot
 public:
  platform::Ref<platform::SceneObject> _numberNode, _normalNode;  // all three may be null
  platform::Ref<platform::Label> _text;
  platform::Ref<RedPointPref> parentPref;

  void SwitchNumberShow(bool isNumber);
  void SetNumber(int number);

  void OnSpawn(DespawnMode) override {}
  void OnDeSpawn(DespawnMode) override;  // its view forgets the dot
};

class RedPointPref : public platform::Component {
 public:
  using Dot = platform::Ref<platform::SceneObject>;
  static constexpr std::string_view assetPath = "UI/Common/Prefabs/RedPoint/RedPoint";

  std::string key;  // empty: bound later, by DynamicBind
  platform::Shared<RedType> redType = platform::Make<RedType>();  // its node takes these rules
  bool isNumber = false;
  bool isSelfShow = true;  // else only `linkObjects` are switched
  std::string styleAssetPath;  // never read
  Dot styleAssetObject;  // null: one from the pool
  std::vector<platform::Ref<platform::SceneObject>> linkObjects;  // on and off with the dot

  platform::Shared<RedPointNode> dataNode;
  platform::Ref<RedPointPrefabData> prefabData;
  Dot prefabGo;

  const std::string& Key() const { return key; }
  // Does nothing when `type` is the present `redType`, even with a new key.
  void DynamicBind(std::string_view newKey, platform::Shared<RedType> type);
  void Unregister();

  void DisplayView(bool bShowTip, int tipNum);
  void SwitchNumberShow(bool isNumberShow);
  void ShowView();
  void HideView();  // also returns a dot that is still loading
  void RefreshView(bool bShowTip);
  void SetLinkObject(bool value);
  void UpdatePrefab(Dot go);  // makes `go` its dot

  void OnCreate() override;
  void OnParentChanged() override;  // a pool that took its element back has taken the dot, too
  void OnDestroy() override;

 private:
  friend void Describe(platform::Describer<RedPointPref>);
  void AskPool();

  static inline platform::Ref<SpawnPool> pool;
  bool _usePool = false;
  std::uint32_t _loadNumber = 0;  // only the answer to this request counts
  int _tipsNum = 0;
  bool _tipsActive = false;
};
