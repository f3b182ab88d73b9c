// Collects analytics events and posts them to the server that is set, a line of JSON each. At Flush, when
// many wait and at a pause they are written to analytics/events.jsonl of the persistent folder, and sent from
// there. They leave it once the server has answered 200, in this run or a later one: a server may get an
// event twice, and knows it by its "id". When about a megabyte waits, the older half goes. Before Start,
// events are dropped.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/clock.h"
#include "base/log.h"
#include "platform/device/http.h"
#include "platform/scene/scene.h"

namespace platform {

class AnalyticsClient : public Component {
 public:
  using Properties = nlohmann::ordered_json;  // an object
  struct Token {
    std::string appId, serverUrl;
  };
  bool enableLog = false;  // each event is logged, too
  std::vector<Token> tokens;  // only the first one is used
  float retrySeconds = 30;  // between a failure and the next request

  // Takes the settings as they are now; may be repeated. Sends what an earlier run has left.
  void Start();
  // Tracks by itself: app_install, app_start, app_end, app_crash (an exception in the log), scene_loaded and
  // scene_unloaded.
  void EnableAutoTrack();

  void Track(std::string_view event, const Properties& properties);
  void UserSet(const Properties& properties);
  void SetSuperProperties(const Properties& properties);  // every later event has them, unless it has its own
  void Login(std::string_view accountId) { accountId_ = accountId; }
  std::string DeviceId() const;
  void Flush();
  static std::string File();  // waiting events; those being sent lie beside it

  void OnFrame() override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  void OnDestroy() override { Write(); }

 private:
  struct Scene {
    int id;
    std::string name;
  };
  void Add(std::string_view type, std::string_view event, const Properties& properties);
  void FollowScenes(bool tell);
  void Write();
  void Send();
  void HearAnswer();

  std::optional<Token> started_;
  std::string accountId_, superProperties_ = "{}", waiting_;
  std::optional<LogListener> crashes_;  // set by EnableAutoTrack
  std::vector<Scene> scenes_;
  const std::int64_t begun_ = UnixMilliseconds();  // first half of each event's id
  int events_ = 0;
  Shared<HttpCall> sending_;
  double restsUntil_ = 0;  // no request before then, in SteadySeconds
};

}  // namespace platform
