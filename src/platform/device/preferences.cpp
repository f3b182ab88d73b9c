#include "platform/device/preferences.h"

#include <filesystem>
#include <optional>
#include <utility>

#include "base/files.h"
#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/methods.h"
#include "platform/device/disk.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

std::string Path() { return GetFolders().persistent + "/preferences.json"; }

struct Stored {
  JsonTree values = JsonTree::object();
  bool isUnread = false;  // the file is there, but couldn't be read
};

Stored Load() {
  const std::optional<std::string> text = ReadFile(Path());
  std::error_code ignored;
  if (!text && fs::symlink_status(Path(), ignored).type() == fs::file_type::not_found) return {};
  try {
    if (!text) throw JsonError("no way to read it");
    JsonTree values = ParseJsonTree(*text);
    if (!values.is_object()) throw JsonError("no object");
    return {std::move(values)};
  } catch (const JsonError& error) {
    LogWarning("the preferences can't be read and start anew: " + Path() + ": " + error.what());
    return {.isUnread = true};
  }
}

std::optional<Stored> stored;  // read when first asked for

Stored& TheStored() {
  if (!stored) stored = Load();
  return *stored;
}
JsonTree& Values() { return TheStored().values; }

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
  if (TheStored().isUnread)  // somebody may still be able to read it
    LogWarning("the preferences that couldn't be read are kept: " + SetAside(Path(), ".unread"));
  TheStored().isUnread = false;
  // Replaces invalid UTF-8, which must not keep the rest from being saved.
  ReplaceFile(Path(), JsonText(Values(), 1));
  return true;
} catch (const std::exception& error) {
  LogWarning(std::string("the preferences are not saved: ") + error.what());
  return false;
}
void Preferences::Reload() { stored.reset(); }

// Scripts keep the player's settings here, some of which the program reads.
DESCRIBE(Preferences) {
  METHODS(GetInt, GetFloat, GetString, SetInt, SetFloat, SetString, HasKey, DeleteKey, Save);
  METHOD("GetInt", [](std::string_view key) { return Preferences::GetInt(key); });
  METHOD("GetFloat", [](std::string_view key) { return Preferences::GetFloat(key); });
  METHOD("GetString", [](std::string_view key) { return Preferences::GetString(key); });
}

}  // namespace platform
