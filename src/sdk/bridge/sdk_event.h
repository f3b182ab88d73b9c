// Announces steps of start-up and update to listeners that report them.
#pragma once

#include <string_view>
#include <vector>

#include "core/event.h"
#include "platform/scene/component.h"

enum class eSDKEvent : int {
  // Each with its arguments:
  DorDorEvent = 10000,  // step name; 1 when it was reached, 0 when it failed
  GoogleObbFix = 10001,  // 1: an old expansion file was removed; 0: it is missing and must be fetched
  DunviStepUpEvent = 10002,  // client_game_start, its id, "", ""
  DunviUpdateBrforeEvent = 10003,  // client_update_beforesdk, its id, type, "", bytes fetched, result
};

namespace SDKEventName {

inline constexpr std::string_view login_sdk_logs = "login_sdk_logs";
inline constexpr std::string_view login_type1 = "login_type1";  // start-up
inline constexpr std::string_view login_type2 = "login_type2";  // download of the update's configuration
inline constexpr std::string_view login_type3 = "login_type3";  // download of bundles
inline constexpr std::string_view client_game_start = "client_game_start";
inline constexpr std::string_view client_game_start_Id = "client_game_start_100010";
inline constexpr std::string_view client_update_beforesdk = "client_update_beforesdk";
inline constexpr std::string_view client_update_beforesdk_Id = "client_update_beforesdk_100020";
inline constexpr std::string_view client_update_beforesdk_type1 = "201";
inline constexpr std::string_view client_update_beforesdk_type2 = "202";
inline constexpr std::string_view success = "1";
inline constexpr std::string_view fail = "2";

// Steps of loading, as QNPelloriBiSdk reports them to the publisher.
inline constexpr std::string_view Splash = "Splash";
inline constexpr std::string_view CheckUpdate = "CheckUpdate";
inline constexpr std::string_view UpdateRes = "UpdateRes";
inline constexpr std::string_view PreloadRes = "PreloadRes";
inline constexpr std::string_view FinishRes = "FinishRes";
inline constexpr std::string_view ObtainLoading = "ObtainLoading";
inline constexpr std::string_view StartLoadingRes = "StartLoadingRes";
inline constexpr std::string_view FinishLoadingRes = "FinishLoadingRes";

}  // namespace SDKEventName

using SDKEventCallBack = TolvekCore::EventCallBack;

// Unlike QNEvent, a dispatch walks the list of listeners itself: one appended meanwhile is called too, and a
// removal may make it skip one. What a listener throws ends the dispatch.
class SDKEvent : public platform::Component {
 public:
  using EventKey = TolvekCore::EventKey;

  void AddEvent(EventKey type, SDKEventCallBack callBack, bool isOnce = false, bool isFirst = false);
  void RemoveEvent(EventKey type, const SDKEventCallBack& callBack);
  void RemoveEvent(EventKey type);
  void RemoveEvent();
  void DispatchEvent(EventKey type, TolvekCore::EventArgs args = {});

  bool ContainedEvent(EventKey type) const;
  bool ContainedEvent(EventKey type, const SDKEventCallBack& callBack) const;
  bool ContainedOnceEvent(EventKey type) const;  // stays true after its listeners were called
  bool ContainedOnceEvent(EventKey type, const SDKEventCallBack& callBack) const;
  void Dispose() { RemoveEvent(); }

 private:
  struct Listeners : platform::Counted {  // a running dispatch keeps its list alive
    EventKey type;
    std::vector<SDKEventCallBack> list;
  };
  using EventDic = std::vector<platform::Kept<Listeners>>;
  static Listeners* Find(const EventDic& events, EventKey type);
  static bool Contains(const EventDic& events, EventKey type, const SDKEventCallBack& callBack);

  EventDic _eventDic, _onceEventDic;
};
