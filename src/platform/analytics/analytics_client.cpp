#include "platform/analytics/analytics_client.h"

#include <fmt/core.h>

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

constexpr std::size_t kMostWaiting = 16 << 10;  // bytes in memory
constexpr std::uintmax_t kLargestFile = 512 << 10;  // servers take no larger request than a megabyte

std::string Batch() { return AnalyticsClient::File() + ".1"; }  // events being sent, or refused

}  // namespace

std::string AnalyticsClient::File() { return GetFolders().persistent + "/analytics/events.jsonl"; }
std::string AnalyticsClient::DeviceId() const { return Device().uniqueId; }

void AnalyticsClient::Start() {
  started_ = tokens.at(0);
  restsUntil_ = 0;
  Send();
}

void AnalyticsClient::EnableAutoTrack() {
  if (crashes_) return;
  crashes_.emplace([this](const LogEntry& entry) {
    if (entry.kind == LogKind::Exception) Track("app_crash", {{"reason", Secrets::Mask(entry.message)}});
  });
  FollowScenes(false);
  if (std::error_code none; !fs::exists(fs::path(File()).parent_path(), none))
    Track("app_install", JsonTree::object());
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
  superProperties_ = JsonText(all);
}

void AnalyticsClient::Add(std::string_view type, std::string_view event, const Properties& properties) {
  if (!started_) return;
  const std::string line = Secrets::Mask(JsonText({{"id", fmt::format("{}-{}", begun_, ++events_)},
                                                   {"type", type},
                                                   {"event", event},
                                                   {"time", UnixMilliseconds()},
                                                   {"app_id", started_->appId},
                                                   {"device_id", DeviceId()},
                                                   {"account_id", accountId_},
                                                   {"properties", properties}}));
  if (enableLog) LogInfo("analytics: " + line);
  waiting_ += line + "\n";
  if (waiting_.size() > kMostWaiting) Flush();
}

void AnalyticsClient::Flush() {
  Write();
  Send();
}

void AnalyticsClient::Write() {
  if (waiting_.empty()) return;
  const std::string path = File();
  std::error_code error;
  fs::create_directories(fs::path(path).parent_path(), error);
  const bool isFull = fs::file_size(path, error) > kLargestFile && !error;
  if (isFull && !sending_) fs::rename(path, Batch(), error);  // replaces what was refused for so long
  std::ofstream file(path, std::ios::app);
  if (!(file << std::exchange(waiting_, {}) << std::flush)) LogWarning("analytics: cannot write " + path);
}

void AnalyticsClient::Send() {
  if (sending_ || !started_ || started_->serverUrl.empty() || SteadySeconds() < restsUntil_) return;
  restsUntil_ = 0;
  std::error_code absent;
  if (!fs::exists(Batch(), absent)) fs::rename(File(), Batch(), absent);
  std::optional<std::string> lines = ReadFile(Batch());
  if (!lines) return;
  sending_ = SendHttp({.url = started_->serverUrl,
                       .method = "POST",
                       .headers = {{"Content-Type", "application/x-ndjson"}},
                       .body = *std::move(lines),
                       .timeout = 60,
                       .webOnly = true});
}

void AnalyticsClient::HearAnswer() {
  const Shared<HttpCall> call = std::exchange(sending_, nullptr);
  std::error_code error;
  if (call->Answer().status == 200 && fs::remove(Batch(), error)) return Send();  // what came meanwhile
  restsUntil_ = SteadySeconds() + retrySeconds;
  if (enableLog) LogMasked("analytics: the events stay here: " + call->Answer().Error());
}

void AnalyticsClient::OnFrame() {
  if (crashes_) FollowScenes(true);
  if (sending_ && sending_->IsDone()) HearAnswer();
  if (restsUntil_ > 0) Send();
}

void AnalyticsClient::OnPause(bool paused) {
  if (crashes_) Track(paused ? "app_end" : "app_start", JsonTree::object());
  if (paused) Flush();
}

void AnalyticsClient::OnQuit() {
  if (crashes_) Track("app_end", JsonTree::object());
  Write();  // the next run sends it: nobody would hear the answer now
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
DESCRIBE(AnalyticsClient, Component) { FIELDS(enableLog, tokens, retrySeconds); }

}  // namespace platform
