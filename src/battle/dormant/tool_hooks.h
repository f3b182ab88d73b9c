// Global texts and callbacks for tools.
#pragma once

#include <map>
#include <span>
#include <string>

#include "base/any.h"
#include "battle/sim/define.h"

namespace BattleSystem {

// Texts from lines of "key=value". Lines that begin with "//" are comments, and \n in a value is a line feed.
struct BattleLang {
  using Texts = std::map<std::string, std::string, std::less<>>;
  static inline Texts LanguagePackageDic;

  static void InitLanguagePackage(std::string_view text);  // replaces all texts
  static void ParsetLang(std::string_view lang, Texts& dir);  // of two equal keys the first counts
  // The text, with the arguments in place of {0}, {1} and so on; other braces stay.
  static std::string get(std::string_view key, std::span<const platform::Any> str = {});
};

struct BattleSystemNotify {
  static inline platform::Delegate<void(BattleRole* role, Behavior* beh, std::int32_t type)>
      m_startSkillAction;
  static inline platform::Delegate<void(std::uint64_t uuid, const std::string& skillID,
                                        const platform::Any& skillObj)>
      m_eventSkillObjAction;

  static void BattleSystemNotifyStartSkillAction(BattleRole* role, Behavior* beh, std::int32_t type);
  static void BattleSystemNotifyEventSkill(std::uint64_t uuid, const std::string& skillID,
                                           const platform::Any& skillObj);
};

}  // namespace BattleSystem
