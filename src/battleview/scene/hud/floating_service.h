// An optional service for tips that are scene objects: a pooled template, under a chief's follow UI, plays
// its timeline and goes back. Tips in quick succession on one unit play ever faster. A tip's callback is
// called once, when the tip is over or can't be shown; never for tips that RemoveAllFloating, a restart or
// the battle's end removes.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "battleview/runtime/clips/action_clip.h"
#include "battleview/runtime/scene_service.h"
#include "battleview/scene/services/pool_service.h"
#include "platform/assets/data_assets.h"
#include "platform/gpu/font.h"
#include "platform/gpu/sprite.h"
#include "ui/components/motion/floating.h"

namespace BattleSystemConfig {
enum class EFloatingTip : std::uint8_t;
}
namespace BattleNew::Views::Components {
class ChiefFollowUI;
class UObjectMap;
}  // namespace BattleNew::Views::Components

namespace BattleNew::Views::Services {

class FloatingService : public SceneService {
  using Chief = platform::Ref<Components::ChiefFollowUI>;
  using Node = platform::Ref<platform::SceneObject>;
  using Container = platform::Ref<Floating::FloatingContainer>;
  using Clip = platform::Ref<Actions::ActionClip>;

 public:
  // Names of sprites, for scripts.
  static constexpr std::string_view attackerCritName = "zd_w_wofangbaoji",
                                    defenderCritName = "zd_w_difangbaoji", healName = "zd_w_zhiliao",
                                    StrikeBackIconName = "zd_w_fanji", ThornIconName = "zd_w_fanshang",
                                    HeartIconName = "zd_w_huixin", DoubleHeatIconName = "zd_w_lianji";

  platform::Text Atlas_BuffIcon, Atlas_BuffDesc, Atlas_BattleFont;  // PlayBuffTip reads only Atlas_BuffDesc
  bool IsShowNormalAttack = false, IsShowSkill = true, IsShowBuff = true;

  void PlayHpTip(Chief chiefFollowUI, int camp, BattleSystemConfig::EFloatingTip hpTip, double value,
                 Action overCallBack);
  void PlayBuffTip(Chief chiefFollowUI, const platform::Text& textName, const platform::Text& iconName,
                   Action overCallBack);
  void PlayEventTip(Chief chief, const platform::Text& iconName, Action callBack);  // does nothing
  void PlaySkillTip(Chief chiefFollowUI, const platform::Text& skillTipPath, Action overCallBack);
  void RemoveAllFloating();
  void RecycleFloatingEffect(Node transform);
  void DeleteFloatingEffect(Node transform);

  // The speed of the unit's next tip: rises with each call, and starts again after 10 frames.
  float GetHpTipSpeed(std::uint64_t uuid);  // 1, 2, 3...
  float GetBuffTipSpeed(std::uint64_t uuid);  // 0.5, 1, 1.5...

  // A queue of tips for each unit: the first plays, faster the more are waiting.
  void EnqueueEventTip(std::uint64_t uuid, Container floatingContainer);
  void DequeueEventTip(std::uint64_t uuid, Container floatingContainer);

  // A stack of clips for each unit, whose number has one byte here: only scripts use this. Clips that have
  // gone back to their pool drop out.
  void AddSkillPerform(std::uint8_t uuid, Clip skillPerformAction);
  void RemoveSkillPerform(std::uint8_t uuid, Clip skillPerformAction);
  Clip GetSkillPerform(std::uint8_t uuid);  // the newest; may be null

  void BattlePrepare() override;
  void BattlePrepared() override;
  void Release() override;
  void Reset() override;

 private:
  friend void Describe(platform::Describer<FloatingService>);
  struct Burst {
    int count = 0, firstFrame = 0;
    int Add();
  };
  struct FloatingInfo {
    Burst hpTips, buffTips;
    std::vector<Container> floatingContainers;
  };
  struct Tip {
    Node node;
    Container container;
    Action overCallBack;
  };
  // Fills in a tip's content and returns its speed, or nothing if a part is missing.
  using Filler = std::function<std::optional<float>(Components::UObjectMap& parts)>;

  void Play(std::string_view templateName, Node root, Action overCallBack, Filler fill);
  bool Start(Node instance, const Action& overCallBack, const Filler& fill);
  void OnTimelineEnd(platform::SceneObject& controller);
  void TakeDown(const Tip& tip);
  void Drive();
  void DropManager();

  std::map<std::uint8_t, std::vector<Actions::ClipHandle>> skillPerformDic;
  std::map<std::uint64_t, FloatingInfo> floatingInfoMap;
  std::vector<Tip> delayRecycleFloating;
  PendingSpawns coming_;
  platform::Shared<Floating::FloatingManager> floatingManager;
  platform::Shared<platform::Font> cirtFont, healFont, skillFont;
};

struct EventTipNames {
  static constexpr std::string_view AttackerDodgeIconName = "zd_word_shanbi_di",
                                    DefenderDodgeIconName = "zd_word_shanbi_wo",
                                    AttackerInmunityIconName = "zd_word_mianyi_wo",
                                    DefenderInmunityIconName = "zd_word_mianyi_di";
};

}  // namespace BattleNew::Views::Services

namespace Assets::Scripts::Project::BattleNew::ScriptConfigs {

struct EventTipData {
  std::string IconName;
  platform::Shared<platform::Sprite> Icon;
};

class EventTipConfig : public platform::DataAsset {
 public:
  std::vector<EventTipData> EventTipList;
  platform::Shared<platform::Sprite> GetSprite(std::string_view iconName) const;  // first match; may be null
};

}  // namespace Assets::Scripts::Project::BattleNew::ScriptConfigs
