#include "platform/analytics/analytics_client.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "base/clock.h"
#include "base/files.h"
#include "base/json_tree.h"
#include "base/secrets.h"
#include "base/type.h"
#include "platform/device/device.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kMostWaiting = 16 << 10;  // bytes
constexpr std::uintmax_t kLargestFile = 1 << 20;  // then it becomes the one older file

std::string Line(const JsonTree& tree) {
  return tree.dump(-1, ' ', false, JsonTree::error_handler_t::replace);
}

}  // namespace

std::string AnalyticsClient::File() { return GetFolders().persistent + "/analytics/events.jsonl"; }
std::string AnalyticsClient::DeviceId() const { return Device().uniqueId; }

void AnalyticsClient::Start() { started_ = tokens.at(0); }

void AnalyticsClient::EnableAutoTrack() {
  if (crashes_) return;
  crashes_.emplace([this](const LogEntry& entry) {
    if (entry.kind == LogKind::Exception) Track("app_crash", {{"reason", Secrets::Mask(entry.message)}});
  });
  FollowScenes(false);
  if (std::error_code none; !fs::exists(File(), none)) Track("app_install", JsonTree::object());
  OnPause(false);
}

void AnalyticsClient::Track(std::string_view event, const Properties& properties) {
  JsonTree all = JsonTree::parse(superProperties_);
  all.update(properties);
  Add("track", event, all);
}

void AnalyticsClient::UserSet(const Properties& properties) { Add("user_set", "", properties); }

void AnalyticsClient::SetSuperProperties(const Properties& properties) {
  JsonTree all = JsonTree::parse(superProperties_);
  all.update(properties);
  superProperties_ = Line(all);
}

void AnalyticsClient::Add(std::string_view type, std::string_view event, const Properties& properties) {
  if (!started_) return;
  const std::string line = Secrets::Mask(Line({{"type", type},
                                               {"event", event},
                                               {"time", UnixMilliseconds()},
                                               {"app_id", started_->appId},
                                               {"server_url", started_->serverUrl},
                                               {"device_id", DeviceId()},
                                               {"account_id", accountId_},
                                               {"properties", properties}}));
  if (enableLog) LogInfo("analytics: " + line);
  waiting_ += line + "\n";
  if (waiting_.size() > kMostWaiting) Flush();
}

void AnalyticsClient::Flush() {
  if (waiting_.empty()) return;
  const std::string path = File();
  std::error_code error;
  fs::create_directories(fs::path(path).parent_path(), error);
  if (fs::file_size(path, error) > kLargestFile && !error) fs::rename(path, path + ".1", error);
  std::ofstream file(path, std::ios::app);
  if (!(file << std::exchange(waiting_, {}) << std::flush)) LogWarning("analytics: cannot write " + path);
}

void AnalyticsClient::OnFrame() {
  if (crashes_) FollowScenes(true);
}

void AnalyticsClient::OnPause(bool paused) {
  if (crashes_) Track(paused ? "app_end" : "app_start", JsonTree::object());
  if (paused) Flush();
}

void AnalyticsClient::FollowScenes(bool tell) {
  const std::vector<Ref<SceneObject>> loaded = LoadedScenes();
  for (const Ref<SceneObject>& scene : loaded) {
    if (std::ranges::count(scenes_, scene.Id(), &Scene::id)) continue;
    scenes_.push_back({scene.Id(), scene->name});
    if (tell) Track("scene_loaded", {{"scene_name", scene->name}});
  }
  std::erase_if(scenes_, [&](const Scene& known) {
    const bool gone = !std::ranges::count(loaded, known.id, &Ref<SceneObject>::Id);
    if (gone) Track("scene_unloaded", {{"scene_name", known.name}});
    return gone;
  });
}

DESCRIBE(AnalyticsClient::Token) { FIELDS(appId, serverUrl); }
DESCRIBE(AnalyticsClient, Component) { FIELDS(enableLog, tokens); }

}  // namespace platform
