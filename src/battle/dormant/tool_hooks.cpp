/*
 * Holds the global language texts and passes battle events to callbacks that tools may set.
 * InitLanguagePackage fills the dictionary from text, and get looks up a key and fills in its
 * arguments. The notify functions do nothing while their callback is unset.
 */
#include "battle/dormant/tool_hooks.h"

#include <charconv>

#include "battle/sim/minds/behavior.h"
#include "battle/sim/units/role.h"
#include "core/log.h"
#include "core/text.h"

namespace BattleSystem {

using namespace TolvekCore;

void BattleLang::InitLanguagePackage(std::string_view text) {
  // Parsed apart and then moved in, so the old texts survive if parsing throws.
  Texts texts;
  ParsetLang(text, texts);
  LanguagePackageDic = std::move(texts);
}

void BattleLang::ParsetLang(std::string_view lang, Texts& dir) {
  for (std::string_view line : Split(lang, "\n")) {
    line = Trim(line);
    if (line.empty() || line.starts_with("//")) continue;
    // The first sign splits the line: "a=b=c" gives key "a" and value "b=c". Spaces right after
    // the sign stay in the value.
    const std::size_t sign = line.find('=');
    if (sign == line.npos) {
      Log::Warning(line);
      continue;
    }
    const std::string_view key = Trim(line.substr(0, sign));
    if (!dir.emplace(key, Replace(line.substr(sign + 1), "\\n", "\n")).second)
      Log::Warning("配置出错，已经包含Key为", key, "的文本配置！");
  }
}

std::string BattleLang::get(std::string_view key, std::span<const platform::Any> str) {
  const auto found = LanguagePackageDic.find(key);
  if (found == LanguagePackageDic.end()) return "(" + std::string(key) + ")cannot find";
  std::string filled;
  const std::string& text = found->second;
  for (const char *at = text.data(), *end = at + text.size(); at != end; ++at) {
    // Starts out of range because from_chars leaves it unchanged on failure. So "{x}" is copied as
    // it stands, and so is "{1}" when there is one argument.
    std::size_t index = str.size();
    const char* close = *at == '{' ? std::from_chars(at + 1, end, index).ptr : end;
    if (index < str.size() && close != end && *close == '}') {
      filled += str[index].ToString();
      at = close;
    } else {
      filled += *at;
    }
  }
  return filled;
}

void BattleSystemNotify::BattleSystemNotifyStartSkillAction(BattleRole* role, Behavior* beh,
                                                            std::int32_t type) {
  // Calls a copy, so the callback may replace or clear the member while it runs.
  if (const auto hook = m_startSkillAction) hook(role, beh, type);
}

void BattleSystemNotify::BattleSystemNotifyEventSkill(std::uint64_t uuid, const std::string& skillID,
                                                      const platform::Any& skillObj) {
  if (const auto hook = m_eventSkillObjAction) hook(uuid, skillID, skillObj);
}

}  // namespace BattleSystem
