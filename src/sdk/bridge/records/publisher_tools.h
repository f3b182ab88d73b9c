// Payloads of the publisher's monitors, activity panel, reports and cloud gaming. They have no command
// number: scripts exchange them with the native side.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- experience (Opaxel) and performance (Ruvex) ----

struct CSNimbraOpaxelSetUserName : SDKDataBase {
  std::string accountType, openId;
};
struct CSNimbraOpaxelStart : SDKDataBase {
  std::string zoneId, tag, roomIp;
};
struct CSNimbraOpaxelEnd : SDKDataBase {};
struct CSNimbraOpaxelSetEvent : SDKDataBase {
  std::string tag, status, msg, authorize, finish;
};
struct CSNimbraOpaxelReportEvent : SDKDataBase {
  std::string eventName, key, value;
};
struct CSNimbraOpaxelInstOpaxel : SDKDataBase {};
struct CSNimbraRuvexSetOpenId : SDKDataBase {
  std::string openId;
};
struct CSNimbraRuvexMarkLoadlevel : SDKDataBase {
  std::string sceneName;
};
struct CSNimbraRuvexMarkLevelCompleted : SDKDataBase {};
struct CSNimbraRuvexMarkLevelFin : SDKDataBase {};
struct CSNimbraRuvexBeginTag : SDKDataBase {
  std::string tagName;
};
struct CSNimbraRuvexEndTag : SDKDataBase {};

// ---- customer service (Tibbel) and performance adaptation (Vostel) ----

struct CSNimbraTibbelShow : SDKDataBase {
  std::string paramers;
};
struct CSNimbraTibbelClose : SDKDataBase {};
struct SCNimbraTibbelURLCallback : SDKDataBase {
  std::string text;
};
struct SCNimbraSetTibbelShowCallback : SDKDataBase {
  std::string text;
};
struct SCNimbraSetTibbelCloseCallback : SDKDataBase {
  std::string text;
};
struct CSNimbraPloxaUpdateVostelSendInfo : SDKDataBase {
  int GameDataType = 0, SendValue = 0;
};
struct CSNimbraPloxaUpdateVostelByKey : SDKDataBase {
  std::string Key, SendValue;
};
struct CSNimbraPloxaUpdateReportUserInfo : SDKDataBase {
  std::string openid, roleid, areaid, appid, platid;
};
struct CSNimbraPloxaGetDataFromVostel : SDKDataBase {
  std::string Key, Value;
};
struct SCNimbraPloxaGetDataFromVostel : SDKDataBase {
  std::string Result;
};
struct CSNimbraVostelInstVostel : SDKDataBase {};
struct SCNimbraVostelInstVostel : SDKDataBase {};

// ---- activity panel (Lirrel) ----

struct CSNimbraInitLirrel : SDKDataBase {
  int referenceResolutionWight = 0, referenceResolutionHight = 0;
  bool isProductEnvironment = false;
  std::string lirrelInitUIRoot;
};
struct CSNimbraLogoutLirrel : SDKDataBase {};
struct SCNimbraReceiveLirrel : SDKDataBase {
  std::string result;
};
struct CSNimbraSendJsonLirrel : SDKDataBase {
  std::string msg;
};
struct CSNimbraSendToken : SDKDataBase {
  std::string access_token, pay_token;
};
struct CSNimbraSendCurrency : SDKDataBase {
  std::string rmb, gold;
};
struct SCNimbraJumpLirrel : SDKDataBase {
  std::string type, content;
};
struct SCNimbraPlaySound : SDKDataBase {
  std::string soundName;
};
struct SCNimbraShowItem : SDKDataBase {
  std::string path;
  int id = 0, num = 0, withTips = 0;
};
struct SCNimbraShowItemIcon : SDKDataBase {
  std::string path;
  int id = 0;
};
struct SCNimbraShowItemTips : SDKDataBase {
  std::string path;
  int id = 0;
};
struct CSNimbraSetPanelParent : SDKDataBase {
  std::string panelName, panelParent;
};
struct CSNimbraSetFont : SDKDataBase {
  std::string fontPath;
};
struct CSNimbraSetUserData : SDKDataBase {
  std::string sRoleId, sOpenId, sServiceType, sAcountType, sArea, sPartition, sAppId, sAccessToken, sPayToken,
      sGameVer, sPlatID, sGameName, sSdkVersion, sLevel, sVender, sSign, sNickName;
};
struct CSNimbraRemovePanelParent : SDKDataBase {
  std::string tab;
};
struct SCNimbraShowEffect : SDKDataBase {
  std::string path, effectName;
  int content = 0;
};
struct SCNimbraSetGameBackgroundSoundSwitch : SDKDataBase {
  int isOpen = 0;
};

// ---- reports (Ketra), data card (Fennet), names and acceleration (Quom) ----

struct CSNimbraKetraInstKetra : SDKDataBase {};
struct SCNimbraKetraInstKetra : SDKDataBase {};
struct CSNimbraKetraStartUpEvent : SDKDataBase {};
struct CSNimbraKetraGetCAID : SDKDataBase {
  std::string key;
};
struct SCNimbraKetraGetCAID : SDKDataBase {
  std::string value;
};
struct FennetState : SDKDataBase {
  int IsFennet = 0;
  std::string PhoneNumber;
  std::int64_t Carrier = 0, Product = 0;
};
struct SCNimbraFennetChanged : FennetState {};
struct SCNimbraFennetNetChanged : FennetState {};
struct CSNimbraFennetCacheData : SDKDataBase {};
struct SCNimbraFennetCacheData : FennetState {};
struct CSNimbraHttpDNSInstDns : SDKDataBase {
  int TimeOut = 0;
};
struct CSNimbraHttpDNSSetOpenID : SDKDataBase {
  std::string OpenId;
};
struct CSNimbraSDKDNSGetAddrByName : SDKDataBase {
  std::string domain;
};
struct SCNimbraSDKDNSGetAddrByName : SDKDataBase {
  std::string IPV4, IPV6;
};
struct CSNimbraQuomShow : SDKDataBase {
  std::string moduleName, JsonContent;
};
struct SCNimbraQuomShow : SDKDataBase {
  int status = 0;
  std::string info;
};
struct SCNimbraQuomClose : SDKDataBase {
  int status = 0;
  std::string info;
};
struct SCNimbraSetQuomCommonCallback : SDKDataBase {
  std::string info;
};

// ---- cloud gaming ----

struct CSVelquinLogin : SDKDataBase {
  std::string type;
};
struct SCVelquinLogin : SDKDataBase {
  bool gmLogin = false;
};
struct CSVelquinHostingParams : SDKDataBase {
  std::string OpenId, StartTime, EndTime, PermissionList;
};
struct SCVelquinHostingParams : SDKDataBase {
  std::string url;
};
struct SCHostingParams : SDKDataBase {
  std::string OpenId, StartTime, EndTime, PermissionList;
};
struct CSVelquinReportQuota : SDKDataBase {
  std::string openId;
  int quota = 0;
  std::string unit;
};
struct SCVelquinReportQuota : SDKDataBase {};
struct CSVelquinReportCharge : SDKDataBase {
  std::string openId;
  int mount = 0, quota = 0;
  std::string unit;
};
struct SCVelquinReportCharge : SDKDataBase {};
struct CSVelquinSendGameEvent : SDKDataBase {
  std::string data;
};
struct SCVelquinSendGameEvent : SDKDataBase {};
struct CSVelquinIsCloudGameEnv : SDKDataBase {};
struct SCVelquinIsCloudGameEnv : SDKDataBase {
  bool isCloudGameEnv = false;
};
