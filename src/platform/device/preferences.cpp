#include "platform/device/preferences.h"

#include <optional>

#include "base/files.h"
#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/methods.h"

namespace platform {
namespace {

std::string Path() { return GetFolders().persistent + "/preferences.json"; }

JsonTree Load() {
  if (const auto text = ReadFile(Path())) {
    try {
      JsonTree stored = ParseJsonTree(*text);
      if (!stored.is_object()) throw JsonError("no object");
      return stored;
    } catch (const JsonError& error) {
      LogWarning("preferences are damaged and start anew: " + Path() + ": " + error.what());
    }
  }
  return JsonTree::object();
}

std::optional<JsonTree> values;  // read when first asked for

JsonTree& Values() {
  if (!values) values = Load();
  return *values;
}

const JsonTree* Find(std::string_view key) {
  const auto found = Values().find(key);
  return found == Values().end() ? nullptr : &*found;
}

}  // namespace

int Preferences::GetInt(std::string_view key, int fallback) {
  const JsonTree* value = Find(key);
  return value && value->is_number_integer() ? value->get<int>() : fallback;
}

float Preferences::GetFloat(std::string_view key, float fallback) {
  const JsonTree* value = Find(key);
  return value && value->is_number_float() ? value->get<float>() : fallback;
}

std::string Preferences::GetString(std::string_view key, std::string_view fallback) {
  const JsonTree* value = Find(key);
  return value && value->is_string() ? value->get<std::string>() : std::string(fallback);
}

void Preferences::SetInt(std::string_view key, int value) { Values()[std::string(key)] = value; }
void Preferences::SetFloat(std::string_view key, float value) { Values()[std::string(key)] = value; }
void Preferences::SetString(std::string_view key, std::string_view value) {
  Values()[std::string(key)] = value;
}

bool Preferences::HasKey(std::string_view key) { return Find(key); }
void Preferences::DeleteKey(std::string_view key) { Values().erase(std::string(key)); }
void Preferences::DeleteAll() { Values() = JsonTree::object(); }

bool Preferences::Save() try {
  // Text that isn't valid UTF-8 must not keep everything else from being saved.
  ReplaceFile(Path(), JsonText(Values(), 1));
  return true;
} catch (const std::exception& error) {
  LogWarning(std::string("the preferences are not saved: ") + error.what());
  return false;
}
void Preferences::Reload() { values.reset(); }

// Scripts keep the player's settings here, some of which the program reads.
DESCRIBE(Preferences) {
  METHODS(GetInt, GetFloat, GetString, SetInt, SetFloat, SetString, HasKey, DeleteKey, Save);
  METHOD("GetInt", [](std::string_view key) { return Preferences::GetInt(key); });
  METHOD("GetFloat", [](std::string_view key) { return Preferences::GetFloat(key); });
  METHOD("GetString", [](std::string_view key) { return Preferences::GetString(key); });
}

}  // namespace platform
