#include "sdk/bridge/records/publisher_tools.h"

#include "base/type.h"

DESCRIBE(CSNimbraOpaxelSetUserName, SDKDataBase) { FIELDS(accountType, openId); }
DESCRIBE(CSNimbraOpaxelStart, SDKDataBase) { FIELDS(zoneId, tag, roomIp); }
DESCRIBE(CSNimbraOpaxelEnd, SDKDataBase) {}
DESCRIBE(CSNimbraOpaxelSetEvent, SDKDataBase) { FIELDS(tag, status, msg, authorize, finish); }
DESCRIBE(CSNimbraOpaxelReportEvent, SDKDataBase) { FIELDS(eventName, key, value); }
DESCRIBE(CSNimbraOpaxelInstOpaxel, SDKDataBase) {}
DESCRIBE(CSNimbraRuvexSetOpenId, SDKDataBase) { FIELDS(openId); }
DESCRIBE(CSNimbraRuvexMarkLoadlevel, SDKDataBase) { FIELDS(sceneName); }
DESCRIBE(CSNimbraRuvexMarkLevelCompleted, SDKDataBase) {}
DESCRIBE(CSNimbraRuvexMarkLevelFin, SDKDataBase) {}
DESCRIBE(CSNimbraRuvexBeginTag, SDKDataBase) { FIELDS(tagName); }
DESCRIBE(CSNimbraRuvexEndTag, SDKDataBase) {}

DESCRIBE(CSNimbraTibbelShow, SDKDataBase) { FIELDS(paramers); }
DESCRIBE(CSNimbraTibbelClose, SDKDataBase) {}
DESCRIBE(SCNimbraTibbelURLCallback, SDKDataBase) { FIELDS(text); }
DESCRIBE(SCNimbraSetTibbelShowCallback, SDKDataBase) { FIELDS(text); }
DESCRIBE(SCNimbraSetTibbelCloseCallback, SDKDataBase) { FIELDS(text); }
DESCRIBE(CSNimbraPloxaUpdateVostelSendInfo, SDKDataBase) { FIELDS(GameDataType, SendValue); }
DESCRIBE(CSNimbraPloxaUpdateVostelByKey, SDKDataBase) { FIELDS(Key, SendValue); }
DESCRIBE(CSNimbraPloxaUpdateReportUserInfo, SDKDataBase) { FIELDS(openid, roleid, areaid, appid, platid); }
DESCRIBE(CSNimbraPloxaGetDataFromVostel, SDKDataBase) { FIELDS(Key, Value); }
DESCRIBE(SCNimbraPloxaGetDataFromVostel, SDKDataBase) { FIELDS(Result); }
DESCRIBE(CSNimbraVostelInstVostel, SDKDataBase) {}
DESCRIBE(SCNimbraVostelInstVostel, SDKDataBase) {}

DESCRIBE(CSNimbraInitLirrel, SDKDataBase) {
  FIELDS(referenceResolutionWight, referenceResolutionHight, isProductEnvironment, lirrelInitUIRoot);
}
DESCRIBE(CSNimbraLogoutLirrel, SDKDataBase) {}
DESCRIBE(SCNimbraReceiveLirrel, SDKDataBase) { FIELDS(result); }
DESCRIBE(CSNimbraSendJsonLirrel, SDKDataBase) { FIELDS(msg); }
DESCRIBE(CSNimbraSendToken, SDKDataBase) { FIELDS(access_token, pay_token); }
DESCRIBE(CSNimbraSendCurrency, SDKDataBase) { FIELDS(rmb, gold); }
DESCRIBE(SCNimbraJumpLirrel, SDKDataBase) { FIELDS(type, content); }
DESCRIBE(SCNimbraPlaySound, SDKDataBase) { FIELDS(soundName); }
DESCRIBE(SCNimbraShowItem, SDKDataBase) { FIELDS(path, id, num, withTips); }
DESCRIBE(SCNimbraShowItemIcon, SDKDataBase) { FIELDS(path, id); }
DESCRIBE(SCNimbraShowItemTips, SDKDataBase) { FIELDS(path, id); }
DESCRIBE(CSNimbraSetPanelParent, SDKDataBase) { FIELDS(panelName, panelParent); }
DESCRIBE(CSNimbraSetFont, SDKDataBase) { FIELDS(fontPath); }
DESCRIBE(CSNimbraSetUserData, SDKDataBase) {
  FIELDS(sRoleId, sOpenId, sServiceType, sAcountType, sArea, sPartition, sAppId, sAccessToken, sPayToken,
         sGameVer, sPlatID, sGameName, sSdkVersion, sLevel, sVender, sSign, sNickName);
}
DESCRIBE(CSNimbraRemovePanelParent, SDKDataBase) { FIELDS(tab); }
DESCRIBE(SCNimbraShowEffect, SDKDataBase) { FIELDS(path, effectName, content); }
DESCRIBE(SCNimbraSetGameBackgroundSoundSwitch, SDKDataBase) { FIELDS(isOpen); }

DESCRIBE(CSNimbraKetraInstKetra, SDKDataBase) {}
DESCRIBE(SCNimbraKetraInstKetra, SDKDataBase) {}
DESCRIBE(CSNimbraKetraStartUpEvent, SDKDataBase) {}
DESCRIBE(CSNimbraKetraGetCAID, SDKDataBase) { FIELDS(key); }
DESCRIBE(SCNimbraKetraGetCAID, SDKDataBase) { FIELDS(value); }
DESCRIBE(FennetState, SDKDataBase) { FIELDS(IsFennet, PhoneNumber, Carrier, Product); }
DESCRIBE(SCNimbraFennetChanged, FennetState) {}
DESCRIBE(SCNimbraFennetNetChanged, FennetState) {}
DESCRIBE(CSNimbraFennetCacheData, SDKDataBase) {}
DESCRIBE(SCNimbraFennetCacheData, FennetState) {}
DESCRIBE(CSNimbraHttpDNSInstDns, SDKDataBase) { FIELDS(TimeOut); }
DESCRIBE(CSNimbraHttpDNSSetOpenID, SDKDataBase) { FIELDS(OpenId); }
DESCRIBE(CSNimbraSDKDNSGetAddrByName, SDKDataBase) { FIELDS(domain); }
DESCRIBE(SCNimbraSDKDNSGetAddrByName, SDKDataBase) { FIELDS(IPV4, IPV6); }
DESCRIBE(CSNimbraQuomShow, SDKDataBase) { FIELDS(moduleName, JsonContent); }
DESCRIBE(SCNimbraQuomShow, SDKDataBase) { FIELDS(status, info); }
DESCRIBE(SCNimbraQuomClose, SDKDataBase) { FIELDS(status, info); }
DESCRIBE(SCNimbraSetQuomCommonCallback, SDKDataBase) { FIELDS(info); }

DESCRIBE(CSVelquinLogin, SDKDataBase) { FIELDS(type); }
DESCRIBE(SCVelquinLogin, SDKDataBase) { FIELDS(gmLogin); }
DESCRIBE(CSVelquinHostingParams, SDKDataBase) { FIELDS(OpenId, StartTime, EndTime, PermissionList); }
DESCRIBE(SCVelquinHostingParams, SDKDataBase) { FIELDS(url); }
DESCRIBE(SCHostingParams, SDKDataBase) { FIELDS(OpenId, StartTime, EndTime, PermissionList); }
DESCRIBE(CSVelquinReportQuota, SDKDataBase) { FIELDS(openId, quota, unit); }
DESCRIBE(SCVelquinReportQuota, SDKDataBase) {}
DESCRIBE(CSVelquinReportCharge, SDKDataBase) { FIELDS(openId, mount, quota, unit); }
DESCRIBE(SCVelquinReportCharge, SDKDataBase) {}
DESCRIBE(CSVelquinSendGameEvent, SDKDataBase) { FIELDS(data); }
DESCRIBE(SCVelquinSendGameEvent, SDKDataBase) {}
DESCRIBE(CSVelquinIsCloudGameEnv, SDKDataBase) {}
DESCRIBE(SCVelquinIsCloudGameEnv, SDKDataBase) { FIELDS(isCloudGameEnv); }
