// Records and adapter interfaces of the commands about video, exit, sharing, notifications, analytics and
// other services.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- video ----

struct CSRecordVedio : SDKDataBase {
  std::string url, type, vediotime;
};
struct SCRecordVedio : SDKDataBase {};
struct CSStopRecordVedio : SDKDataBase {};
struct SCStopRecordVedio : SDKDataBase {
  std::string url;
  int time = 0;
};
struct SCStopRecordVedioFailed : SDKDataBase {
  std::string content;
};
struct CSplayVedio : SDKDataBase {
  std::string vedioUrl;
};
struct SCplayVedio : SDKDataBase {};
struct CSstopPlayingVideo : SDKDataBase {};
struct SCstopPlayingVideo : SDKDataBase {};

// ---- exit and extension functions ----

struct CSShowExit : SDKDataBase {};
struct SCShowExit : SDKDataBase {};
struct CSQNExit : SDKDataBase {};
struct SCShowGame : SDKDataBase {};
struct CSQNExtendFuc : SDKDataBase {
  std::string functionName, content, type, channel, title, des, submit;
};
struct SCQNExtendFucSuc : SDKDataBase {
  std::string content;
};
struct SCQNExtendFucFail : SDKDataBase {
  std::string content;
};

struct IQNExtendFunc : IAdapter {
  virtual void CSQNExtendFuc(int cmd, const ::CSQNExtendFuc& data) = 0;
};

// ---- sharing and pages of the channel ----

struct CSQNJPShare : SDKDataBase {
  std::string tag, text, url, platform, shareType;
};
struct SCQNShareSuccess : SDKDataBase {};
struct SCQNShareFailed : SDKDataBase {
  std::string content;
};
struct CSQNShowFloatJp : SDKDataBase {};
struct CSQNLogEventJp : SDKDataBase {
  std::string eventName, eventParm;
};
struct CSQNShowServiceJp : SDKDataBase {};
struct CSQNOpenUrl : SDKDataBase {
  std::string url;
};
struct CSQNShowAgreementsl : SDKDataBase {};

// ---- notifications ----

struct CSQNPushNotification : SDKDataBase {
  std::string content;
  int delay = 0;
  std::string jobId;
};
struct CSQNCleanAllNotifi : SDKDataBase {};
struct CSQNUdpPush : SDKDataBase {
  std::string serverIp, serverPort, userid;
};
struct CSQNSetPushTime : SDKDataBase {
  std::string startHour, startMinute, endHour, endMinute;
};
struct CSQNCleanNotifiByjobId : SDKDataBase {
  std::string jobID;
};
struct CSQNGetIOSNotifiToken : SDKDataBase {};
struct SCQNGetIOSNotifiToken : SDKDataBase {
  std::string data;
};

struct IQNPush : IAdapter {
  virtual void CSQNPushNotification(int cmd, const ::CSQNPushNotification& data) = 0;
  virtual void CSQNCleanAllNotifi(int cmd, const ::CSQNCleanAllNotifi& data) = 0;
  virtual void CSQNUdpPush(int cmd, const ::CSQNUdpPush& data) = 0;
  virtual void CSQNCleanNotifiByjobId(int cmd, const ::CSQNCleanNotifiByjobId& data) = 0;
  virtual void CSQNGetIOSNotifiToken(int cmd, const ::CSQNGetIOSNotifiToken& data) = 0;
};

// ---- feedback and avatar ----

struct CSFeedBack : SDKDataBase {};
struct CSGetFacebookAvatar : SDKDataBase {};
struct SCGetFacebookAvatar : SDKDataBase {
  std::string content;
};

// ---- analytics ----

struct CSQNSetDordorConfig : SDKDataBase {
  std::string appId, serverUrl;
  int enableLog = 0;
};
struct CSQNDorDorDataUser : SDKDataBase {
  std::string propertiesJson;
};
struct CSQNDorDorDataSetID : SDKDataBase {
  std::string id;
};
struct CSQNDorDorDataGetDistinctId : SDKDataBase {};
struct SCQNDorDorDataGetDistinctId : SDKDataBase {  // our adapter answers with the bare text
  std::string distinctId;
};
struct CSDorDorDataTrack : SDKDataBase {
  std::string eventName, propertiesJson;
};
struct CSQNPutInGameData : SDKDataBase {
  std::string type;
};
struct CSQNDordorDataFlush : SDKDataBase {};
struct CSQNLogEventPellori : SDKDataBase {
  std::string eventName;
};

struct IQNDorDorBIBase : IAdapter {
  virtual void CSQNSetDordorConfig(int cmd, const ::CSQNSetDordorConfig& data) = 0;
  virtual void CSQNDorDorDataUser(int cmd, const ::CSQNDorDorDataUser& data) = 0;
  virtual void CSQNDorDorDataSetID(int cmd, const ::CSQNDorDorDataSetID& data) = 0;
  virtual void CSQNDorDorDataGetDistinctId(int cmd, const ::CSQNDorDorDataGetDistinctId& data) = 0;
  virtual void CSDorDorDataTrack(int cmd, const ::CSDorDorDataTrack& data) = 0;
  virtual void CSQNPutInGameData(int cmd, const ::CSQNPutInGameData& data) = 0;
  virtual void CSQNDordorDataFlush(int cmd, const ::CSQNDordorDataFlush& data) = 0;
};

struct IJRSDKBIBase : IAdapter {
  virtual void CSPelloriLogEvent(int cmd, const ::CSQNLogEventPellori& data) = 0;
};

// ---- language, translation and achievements ----

struct CSQNSetLocalLanguage : SDKDataBase {
  std::string code;
};
struct CSQNShowPage : SDKDataBase {
  std::string url;
};
struct SCQNLoginPage : SDKDataBase {
  std::string page;
};
struct CSQNTranslate : SDKDataBase {
  std::string word, targetLanguage;
};
struct SCQNTranslate : SDKDataBase {
  std::string word, translate, targetLanguage;
};
struct CSQNUnlockAchievement : SDKDataBase {
  std::string achievementId;
};
struct CSQNShowAchievementUI : SDKDataBase {};
struct CSQNPGSLogin : SDKDataBase {};
struct SCQNPGSLogin : SDKDataBase {};
struct SCQNPGSLoginFailed : SDKDataBase {};
struct CSQNPGSIsLogin : SDKDataBase {};
struct SCQNPGSIsLogin : SDKDataBase {
  std::string pgsIsLogin;
};
struct CSQNSendDmp : SDKDataBase {
  std::string eventName, payload;
};

struct IQNTranslate : IAdapter {
  virtual void CSQNTranslate(int cmd, const ::CSQNTranslate& data) = 0;
  virtual void SCQNTranslate(int cmd, const ::SCQNTranslate* data) = 0;
};

struct IQNDmpBIBase : IAdapter {
  virtual void CSQNSendDmp(int cmd, const ::CSQNSendDmp& data) = 0;
};

// ---- night feed and notch ----

struct CSGetNightFeed : SDKDataBase {};
struct SCGetNightFeed : SDKDataBase {
  bool nightFeed = false;
};
struct CSCloseNotch : SDKDataBase {};
struct SCCloseNotch : SDKDataBase {
  std::string str;
};
