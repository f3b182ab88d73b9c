// Gives base/secrets.h the keys whose values stay out of logs: those in the game's settings/secrets.json.
// Case doesn't count. "*token*" stands for every key with "token" in it; "name=" is a secret only in queries
// and forms.
#include <algorithm>
#include <mutex>

#include "base/any_case.h"
#include "base/files.h"
#include "base/json.h"
#include "base/secrets.h"
#include "platform/device/packaged_files.h"

namespace platform {
namespace {

bool Matches(std::string_view listed, std::string_view key) {
  const bool anywhere = listed.size() > 2 && listed.starts_with('*') && listed.ends_with('*');
  return anywhere ? ContainsInAnyCase(key, listed.substr(1, listed.size() - 2))
                  : EqualsInAnyCase(listed, key);
}

bool IsListed(std::string_view key) {
  static std::mutex mutex;
  static std::string game;  // the package that `keys` come from
  static std::vector<std::string> keys;
  const std::lock_guard lock(mutex);
  if (game != GetFolders().packaged) {
    keys = FromJson<std::vector<std::string>>(PackagedFiles("settings").Load("secrets.json").value_or("[]"));
    game = GetFolders().packaged;
  }
  return std::ranges::any_of(keys, [&](const std::string& listed) { return Matches(listed, key); });
}

[[maybe_unused]] const bool told = (Secrets::IsSecret = IsListed, true);

}  // namespace
}  // namespace platform
