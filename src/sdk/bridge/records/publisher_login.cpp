/*
 * Lists the base and the fields of the records for updating, login, logout and the login queue,
 * for the code behind base/type.h. Requests begin with CS and answers with SC. The successful
 * logins share the fields of PloxaLoginResult through their base, so those are listed once.
 */
#include "sdk/bridge/records/publisher_login.h"

#include "base/type.h"

// isGary is the name in both requests that have it, while the answer below says isGrayVersion; the
// names are not interchangeable.
DESCRIBE(CSNimbraSkerraStartUpdate, SDKDataBase) { FIELDS(isGary, UserId, WorldId, UpdateType); }
DESCRIBE(CSNimbraSkerraSourceCheck, SDKDataBase) { FIELDS(isGary, UserId, WorldId); }
DESCRIBE(CSNimbraSkerraContiue, SDKDataBase) {}
DESCRIBE(CSNimbraSkerraInstallApk, SDKDataBase) {}
DESCRIBE(CSNimbraSkerraCancelUpdate, SDKDataBase) {}
DESCRIBE(SCNimbraSkerraUpdateMessage, SDKDataBase) {
  FIELDS(versionStr, needDownloadSize, isForce, updateType, userDefineStr, isCurrentNewest, isAuditVersion,
         isGrayVersion, isNormalVersion, messageType, msg, msgBoxType, isError, errorCode);
}
DESCRIBE(SCNimbraSkerraUpdatePer, SDKDataBase) {
  FIELDS(curVersionStage, msg, nowSize, totalSize, isDownloading, downSpeed);
}
DESCRIBE(SCNimbraSkerraUpdateSuccess, SDKDataBase) {}

DESCRIBE(CSNimbraPloxaLoginLogin, SDKDataBase) {
  FIELDS(channel, permissions, subChannel, extraJson, isEmulator, isMyselfStart);
}
// The base of the answers to login, automatic login and switching user. A field that is added here
// belongs to all three.
DESCRIBE(PloxaLoginResult, SDKDataBase) {
  FIELDS(OpenId, Token, Channel, ChannelId, ChannelInfo, firstLogin, access_token, pay_token, identity_token,
         Pf, PfKey, AutoLogin, token_Expire, RegChannelDis, UserName, Gender, Birthdate, PictureUrl,
         RealNameAuth, ConfirmCode, ConfirmCodeExpireTime, bindList);
}
// Empty because it adds nothing to PloxaLoginResult, named here as the base in place of
// SDKDataBase.
DESCRIBE(SCNimbraPloxaLoginLogin, PloxaLoginResult) {}
// Derives from SDKDataBase directly, so a failed login has a RetCode but no OpenId or Token.
DESCRIBE(SCNimbraPloxaLoginFail, SDKDataBase) { FIELDS(RetCode); }
DESCRIBE(CSNimbraPloxaLoginAutoLogin, SDKDataBase) {}
DESCRIBE(SCNimbraPloxaLoginAutoLogin, PloxaLoginResult) {}
// Here the request has the RetCode and the answer is empty.
DESCRIBE(CSNimbraPloxaLogout, SDKDataBase) { FIELDS(RetCode); }
DESCRIBE(SCNimbraPloxaLogout, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaSwitchUser, SDKDataBase) { FIELDS(useLaunchUser); }
DESCRIBE(SCNimbraPloxaSwitchUser, PloxaLoginResult) {}
DESCRIBE(SCNimbraPloxaSelectAccount, SDKDataBase) {}
DESCRIBE(SCNimbraPloxaNeedLogin, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaWakeUp, SDKDataBase) {}
DESCRIBE(SCNimbraPloxaWakeUp, SDKDataBase) {
  FIELDS(methodNameID, retCode, retMsg, thirdCode, thirdMsg, extraJson, currentGameCenter);
}
// Repeats one field of SCNimbraPloxaWakeUp, so that value can arrive in either record.
DESCRIBE(SCNimbraPloxaUpdateGameCenterInfo, SDKDataBase) { FIELDS(currentGameCenter); }
DESCRIBE(SCNimbraLoginStateOutTime, SDKDataBase) {}

DESCRIBE(CSNimbraPloxaLoginQueueInit, SDKDataBase) {
  FIELDS(Url, AppId, OpenId, Token, AuthType, ChannelType);
}
DESCRIBE(SCNimbraPloxaLoginQueueInit, SDKDataBase) { FIELDS(Inited); }
DESCRIBE(CSNimbraPloxaLoginQueueJoin, SDKDataBase) { FIELDS(Zone_Id, QueFlag); }
// The same single field as in SCNimbraPloxaLoginQueueInit; tell the two answers apart by type.
DESCRIBE(SCNimbraPloxaLoginQueueJoin, SDKDataBase) { FIELDS(Inited); }
DESCRIBE(SCNimbraPloxaLoginQueueState, SDKDataBase) {
  FIELDS(ErrorCode, CurPosition, TotalCount, EstimatedTime);
}
// Spelled ErrCode, but ErrorCode in SCNimbraPloxaLoginQueueState.
DESCRIBE(SCNimbraPloxaLoginQueueFinish, SDKDataBase) { FIELDS(ErrCode, Token, PassTime, JoinTime); }
DESCRIBE(CSNimbraPloxaLoginQueueCancel, SDKDataBase) { FIELDS(Invalid); }
