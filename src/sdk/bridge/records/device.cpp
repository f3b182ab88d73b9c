/*
 * Lists the base and the fields of each record in device.h for the code behind base/type.h. Names
 * and order follow the struct's members, so both files must change together. Requests and answers
 * are separate records, and many requests are empty because the command itself says all that is
 * needed.
 */
#include "sdk/bridge/records/device.h"

#include "base/type.h"

DESCRIBE(CSQNNetWork, SDKDataBase) { FIELDS(time); }
DESCRIBE(SCQNNetWork, SDKDataBase) { FIELDS(netWorkType, netWorkLevel); }
DESCRIBE(SCQNCurrentBattery, SDKDataBase) { FIELDS(level, scale); }
DESCRIBE(CSQNGetPhoneInfo, SDKDataBase) {}
// Spelled networkType here, but netWorkType with a capital W in SCQNNetWork and
// SCQNGetNetworkType.
DESCRIBE(SCQNGetPhoneInfo, SDKDataBase) {
  FIELDS(phoneName, memoryTotal, osVersion, carrierType, networkType, IMEI, idfv, idfa);
}
DESCRIBE(CSRemoveView, SDKDataBase) {}
DESCRIBE(CSCheckSelfPermission, SDKDataBase) { FIELDS(permission); }
DESCRIBE(SCCheckSelfPermission, SDKDataBase) { FIELDS(result); }
DESCRIBE(CSAddPermission, SDKDataBase) { FIELDS(permission); }
DESCRIBE(CSGoToAppSettingView, SDKDataBase) {}
DESCRIBE(CSCheckNotifyPermission, SDKDataBase) {}
DESCRIBE(SCCheckNotifyPermission, SDKDataBase) { FIELDS(result); }
DESCRIBE(CSQNGetAppInfo, SDKDataBase) {}
DESCRIBE(SCQNGetAppInfo, SDKDataBase) {
  FIELDS(appName, platform, appId, tolvek_deviceId, deviceId, version);
}
DESCRIBE(CSQNGetAppleAttribution, SDKDataBase) {}
// Empty because the answer is no record but bare text, which has no field to go into; the same
// holds for SCUserUA.
DESCRIBE(SCQNGetAppleAttribution, SDKDataBase) {}
DESCRIBE(CSUserUA, SDKDataBase) {}
DESCRIBE(SCUserUA, SDKDataBase) {}
DESCRIBE(CSGetHumeChannel, SDKDataBase) {}
DESCRIBE(SCGetHumeChannel, SDKDataBase) { FIELDS(channel, version); }

// The four records with SDK in their name and the four without it have the same fields pair by
// pair, but each is described by itself. A field that is added to one family doesn't appear in the
// other.
DESCRIBE(CSQNSDKVortleCacheLogInfo, SDKDataBase) {}
DESCRIBE(CSQNSDKVortleCacheSetUserValue, SDKDataBase) { FIELDS(key, value); }
DESCRIBE(CSQNSDKVortleCacheSetUserId, SDKDataBase) { FIELDS(userId); }
DESCRIBE(CSQNSDKVortleCacheUpdateVer, SDKDataBase) {}
DESCRIBE(CSQNVortleCacheSetUserId, SDKDataBase) { FIELDS(userId); }
DESCRIBE(CSQNVortleCacheLogInfo, SDKDataBase) {}
DESCRIBE(CSQNVortleCacheSetUserValue, SDKDataBase) { FIELDS(key, value); }
DESCRIBE(CSQNVortleCacheUpdateVer, SDKDataBase) {}

DESCRIBE(CSQNInitSDK, SDKDataBase) { FIELDS(IsOpenDebug); }
DESCRIBE(SCQNInitSDKSuc, SDKDataBase) { FIELDS(extendJson); }
DESCRIBE(SCQNInitSDKFail, SDKDataBase) {}
DESCRIBE(CSQNHaveCutout, SDKDataBase) {}
// notchWight is the member's actual spelling and must stay the same in both files.
DESCRIBE(SCQNHaveCutout, SDKDataBase) {
  FIELDS(hasNotchScreen, notchWight, notchLocation, notchLocationDetail);
}
DESCRIBE(CSQNGetMemory, SDKDataBase) {}
DESCRIBE(SCQNGetMemory, SDKDataBase) { FIELDS(freeMemory, maxMemory); }
DESCRIBE(CSQNGetBatteryInfo, SDKDataBase) {}
// level and scale have the same names as in SCQNCurrentBattery but are numbers there where the
// other has text.
DESCRIBE(SCQNGetBatteryInfo, SDKDataBase) { FIELDS(level, scale, isCharging); }
DESCRIBE(CSQNGetNetworkType, SDKDataBase) {}
DESCRIBE(SCQNGetNetworkType, SDKDataBase) { FIELDS(netWorkType); }
DESCRIBE(CSQNGetCarrierType, SDKDataBase) {}
DESCRIBE(SCQNGetCarrierType, SDKDataBase) { FIELDS(carrierType); }
DESCRIBE(CSQNGetOSVersion, SDKDataBase) {}
DESCRIBE(SCQNGetOSVersion, SDKDataBase) { FIELDS(osVersion); }
DESCRIBE(CSQNSDKGetAppInfo, SDKDataBase) {}
// Names are in lower case with underscores, so app_name here and appName in SCQNGetAppInfo are
// different fields.
DESCRIBE(SCQNSDKGetAppInfoSuc, SDKDataBase) {
  FIELDS(cps, device_id, device_name, device_type, device_model, package_name, app_name, app_version,
         channel_id, carrier_type, network_type);
}
DESCRIBE(SCQNSDKGetAppInfoFail, SDKDataBase) {}
DESCRIBE(CSQNOpenNotch, SDKDataBase) {}
DESCRIBE(SCQNOpenNotch, SDKDataBase) { FIELDS(content); }
DESCRIBE(CSQNGetExtraData, SDKDataBase) {}
DESCRIBE(SCQNGetExtraData, SDKDataBase) { FIELDS(jsonData); }
DESCRIBE(SCQNGetExtraDataFail, SDKDataBase) {}

// Its first field begins with a small letter, the next two with a capital; the names are
// case-sensitive.
DESCRIBE(SCQNSystemError, SDKDataBase) { FIELDS(originKey, ErrorCode, ThirdCode, errMsg); }
