// Payloads of the publisher's hot update (Skerra), login (Ploxa) and login queue. They have no command
// number: scripts exchange them with the native side.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- hot update ----

struct CSNimbraSkerraStartUpdate : SDKDataBase {
  int isGary = 0;
  std::string UserId, WorldId, UpdateType;
};
struct CSNimbraSkerraSourceCheck : SDKDataBase {
  int isGary = 0;
  std::string UserId, WorldId;
};
struct CSNimbraSkerraContiue : SDKDataBase {};
struct CSNimbraSkerraInstallApk : SDKDataBase {};
struct CSNimbraSkerraCancelUpdate : SDKDataBase {};
struct SCNimbraSkerraUpdateMessage : SDKDataBase {
  std::string versionStr;
  std::uint32_t needDownloadSize = 0;
  bool isForce = false;
  int updateType = 0;
  std::string userDefineStr;
  bool isCurrentNewest = false, isAuditVersion = false, isGrayVersion = false, isNormalVersion = false;
  std::string messageType, msg, msgBoxType, isError, errorCode;
};
struct SCNimbraSkerraUpdatePer : SDKDataBase {
  std::string curVersionStage, msg, nowSize, totalSize, isDownloading, downSpeed;
};
struct SCNimbraSkerraUpdateSuccess : SDKDataBase {};

// ---- login ----

struct CSNimbraPloxaLoginLogin : SDKDataBase {
  std::string channel, permissions, subChannel, extraJson;
  bool isEmulator = false, isMyselfStart = false;
};
struct PloxaLoginResult : SDKDataBase {
  std::string OpenId, Token, Channel;
  int ChannelId = 0;
  std::string ChannelInfo, firstLogin, access_token, pay_token, identity_token, Pf, PfKey, AutoLogin,
      token_Expire, RegChannelDis, UserName;
  int Gender = 0;
  std::string Birthdate, PictureUrl;
  bool RealNameAuth = false;
  std::string ConfirmCode;
  std::int64_t ConfirmCodeExpireTime = 0;
  std::string bindList;
};
struct SCNimbraPloxaLoginLogin : PloxaLoginResult {};
struct SCNimbraPloxaLoginFail : SDKDataBase {
  int RetCode = 0;
};
struct CSNimbraPloxaLoginAutoLogin : SDKDataBase {};
struct SCNimbraPloxaLoginAutoLogin : PloxaLoginResult {};
struct CSNimbraPloxaLogout : SDKDataBase {
  int RetCode = 0;
};
struct SCNimbraPloxaLogout : SDKDataBase {};
struct CSNimbraPloxaSwitchUser : SDKDataBase {
  bool useLaunchUser = false;
};
struct SCNimbraPloxaSwitchUser : PloxaLoginResult {};
struct SCNimbraPloxaSelectAccount : SDKDataBase {};
struct SCNimbraPloxaNeedLogin : SDKDataBase {};
struct CSNimbraPloxaWakeUp : SDKDataBase {};
struct SCNimbraPloxaWakeUp : SDKDataBase {
  int methodNameID = 0, retCode = 0;
  std::string retMsg;
  int thirdCode = 0;
  std::string thirdMsg, extraJson, currentGameCenter;
};
struct SCNimbraPloxaUpdateGameCenterInfo : SDKDataBase {
  std::string currentGameCenter;
};
struct SCNimbraLoginStateOutTime : SDKDataBase {};

// ---- login queue ----

struct CSNimbraPloxaLoginQueueInit : SDKDataBase {
  std::string Url, AppId, OpenId, Token;
  int AuthType = 0, ChannelType = 0;
};
struct SCNimbraPloxaLoginQueueInit : SDKDataBase {
  bool Inited = false;
};
struct CSNimbraPloxaLoginQueueJoin : SDKDataBase {
  std::string Zone_Id, QueFlag;
};
struct SCNimbraPloxaLoginQueueJoin : SDKDataBase {
  bool Inited = false;
};
struct SCNimbraPloxaLoginQueueState : SDKDataBase {
  int ErrorCode = 0, CurPosition = 0, TotalCount = 0, EstimatedTime = 0;
};
struct SCNimbraPloxaLoginQueueFinish : SDKDataBase {
  int ErrCode = 0;
  std::string Token, PassTime, JoinTime;
};
struct CSNimbraPloxaLoginQueueCancel : SDKDataBase {
  int Invalid = 0;
};
