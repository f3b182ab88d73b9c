// Collects analytics events. A phone would upload them; here they become lines of JSON in
// analytics/events.jsonl of the persistent folder. They are written at Flush, when many wait, at a pause and
// at the end. Before Start, events are dropped.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/log.h"
#include "platform/scene/scene.h"

namespace platform {

class AnalyticsClient : public Component {
 public:
  using Properties = nlohmann::ordered_json;  // an object
  struct Token {
    std::string appId, serverUrl;
  };
  bool enableLog = false;  // each event is logged, too
  std::vector<Token> tokens;  // the first one counts

  void Start();  // with the settings as they are now; may be repeated
  // app_install, app_start, app_end, app_crash (an exception in the log), scene_loaded and scene_unloaded
  void EnableAutoTrack();

  void Track(std::string_view event, const Properties& properties);
  void UserSet(const Properties& properties);
  void SetSuperProperties(const Properties& properties);  // every later event has them, unless it has its own
  void Login(std::string_view accountId) { accountId_ = accountId; }
  std::string DeviceId() const;
  void Flush();
  static std::string File();

  void OnFrame() override;
  void OnPause(bool paused) override;
  void OnQuit() override { OnPause(true); }
  void OnDestroy() override { Flush(); }

 private:
  struct Scene {
    int id;
    std::string name;
  };
  void Add(std::string_view type, std::string_view event, const Properties& properties);
  void FollowScenes(bool tell);

  std::optional<Token> started_;
  std::string accountId_, superProperties_ = "{}", waiting_;
  std::optional<LogListener> crashes_;  // there while it tracks by itself
  std::vector<Scene> scenes_;
};

}  // namespace platform
