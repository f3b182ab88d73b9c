// Records and adapter interfaces of the commands about the device, permissions, crash reports and start-up.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- device and permissions ----

struct CSQNNetWork : SDKDataBase {
  std::string time;
};
// The level is text as well, so convert it before comparing it with a number.
struct SCQNNetWork : SDKDataBase {
  std::string netWorkType, netWorkLevel;
};
// Text here, while SCQNGetBatteryInfo has level and scale as ints: code that handles both records
// must convert.
struct SCQNCurrentBattery : SDKDataBase {
  std::string level, scale;
};
struct CSQNGetPhoneInfo : SDKDataBase {};
struct SCQNGetPhoneInfo : SDKDataBase {
  std::string phoneName, memoryTotal, osVersion, carrierType, networkType, IMEI, idfv, idfa;
};
struct CSRemoveView : SDKDataBase {};
// The same shape as CSAddPermission, but a type of its own, so a check can't be passed where a
// request to add is expected.
struct CSCheckSelfPermission : SDKDataBase {
  std::string permission;
};
struct SCCheckSelfPermission : SDKDataBase {
  // Text and not a bool; an empty result means that nothing filled it.
  std::string result;
};
struct CSAddPermission : SDKDataBase {
  std::string permission;
};
struct CSGoToAppSettingView : SDKDataBase {};
struct CSCheckNotifyPermission : SDKDataBase {};
struct SCCheckNotifyPermission : SDKDataBase {
  std::string result;
};
struct CSQNGetAppInfo : SDKDataBase {};
struct SCQNGetAppInfo : SDKDataBase {
  // deviceId and tolvek_deviceId are separate values; don't fill one from the other.
  std::string appName, platform, appId, tolvek_deviceId, deviceId, version;
};
struct CSQNGetAppleAttribution : SDKDataBase {};
struct SCQNGetAppleAttribution : SDKDataBase {};  // the answer is the bare text
struct CSUserUA : SDKDataBase {};
struct SCUserUA : SDKDataBase {};  // the answer is the bare text
struct CSGetHumeChannel : SDKDataBase {};
struct SCGetHumeChannel : SDKDataBase {
  std::string channel, version;
};

// Requests come as references, answers as pointers, so an implementation of an SC method must
// expect null and test `data` before it reads a field. The `::` picks the record, since the method
// has the same name.
struct IQNCommonBase : IAdapter {
  virtual void CSQNGetPhoneInfo(int cmd, const ::CSQNGetPhoneInfo& data) = 0;
  virtual void SCQNGetPhoneInfo(int cmd, const ::SCQNGetPhoneInfo* data) = 0;
  virtual void CSRemoveView(int cmd, const ::CSRemoveView& data) = 0;
  virtual void CSQNGetAppInfo(int cmd, const ::CSQNGetAppInfo& data) = 0;
  virtual void SCQNGetAppInfo(int cmd, const ::SCQNGetAppInfo* data) = 0;
};

// ---- crash reports ----

struct CSQNSDKVortleCacheLogInfo : SDKDataBase {};
// One key and one value for each call, so several values take several commands.
struct CSQNSDKVortleCacheSetUserValue : SDKDataBase {
  std::string key, value;
};
struct CSQNSDKVortleCacheSetUserId : SDKDataBase {
  std::string userId;
};
struct CSQNSDKVortleCacheUpdateVer : SDKDataBase {};
struct CSQNVortleCacheSetUserId : SDKDataBase {
  std::string userId;
};
struct CSQNVortleCacheLogInfo : SDKDataBase {};
struct CSQNVortleCacheSetUserValue : SDKDataBase {
  std::string key, value;
};
struct CSQNVortleCacheUpdateVer : SDKDataBase {};

// Parallels IQNVortle method by method, but with its own record types, so implementing one doesn't
// implement the other. An adapter that derives from both is bound to only one, because
// SDKBrige::BindCommand stops at the first interface that it finds.
struct IQNSDKVortleBase : IAdapter {
  virtual void CSQNSDKVortleCacheLogInfo(int cmd, const ::CSQNSDKVortleCacheLogInfo& data) = 0;
  virtual void CSQNSDKVortleCacheSetUserValue(int cmd, const ::CSQNSDKVortleCacheSetUserValue& data) = 0;
  virtual void CSQNSDKVortleCacheSetUserId(int cmd, const ::CSQNSDKVortleCacheSetUserId& data) = 0;
  virtual void CSQNSDKVortleCacheUpdateVer(int cmd, const ::CSQNSDKVortleCacheUpdateVer& data) = 0;
};

// The same four operations as in IQNSDKVortleBase, in another order and with the records whose
// names lack SDK. When you change an operation, look at both interfaces.
struct IQNVortle : IAdapter {
  virtual void CSQNVortleCacheSetUserId(int cmd, const ::CSQNVortleCacheSetUserId& data) = 0;
  virtual void CSQNVortleCacheLogInfo(int cmd, const ::CSQNVortleCacheLogInfo& data) = 0;
  virtual void CSQNVortleCacheSetUserValue(int cmd, const ::CSQNVortleCacheSetUserValue& data) = 0;
  virtual void CSQNVortleCacheUpdateVer(int cmd, const ::CSQNVortleCacheUpdateVer& data) = 0;
};

// ---- start-up and queries ----

struct CSQNInitSDK : SDKDataBase {
  // An int and not a bool; it is 0 unless the caller sets it.
  int IsOpenDebug = 0;
};
struct SCQNInitSDKSuc : SDKDataBase {
  std::string extendJson;
};
struct SCQNInitSDKFail : SDKDataBase {};
struct CSQNHaveCutout : SDKDataBase {};
struct SCQNHaveCutout : SDKDataBase {
  // Text, although the name asks a yes-or-no question, so compare its content; notchWight is the
  // one number of this record.
  std::string hasNotchScreen;
  int notchWight = 0;
  std::string notchLocation, notchLocationDetail;
};
struct CSQNGetMemory : SDKDataBase {};
struct SCQNGetMemory : SDKDataBase {
  std::string freeMemory, maxMemory;
};
struct CSQNGetBatteryInfo : SDKDataBase {};
struct SCQNGetBatteryInfo : SDKDataBase {
  // isCharging is an int like the two others. All three start at 0, so an unfilled record looks
  // like an empty battery that isn't charging.
  int level = 0, scale = 0, isCharging = 0;
};
struct CSQNGetNetworkType : SDKDataBase {};
struct SCQNGetNetworkType : SDKDataBase {  // our adapter answers with the bare text
  std::string netWorkType;
};
struct CSQNGetCarrierType : SDKDataBase {};
struct SCQNGetCarrierType : SDKDataBase {  // our adapter answers with the bare text
  std::string carrierType;
};
struct CSQNGetOSVersion : SDKDataBase {};
struct SCQNGetOSVersion : SDKDataBase {  // our adapter answers with the bare text
  std::string osVersion;
};
struct CSQNSDKGetAppInfo : SDKDataBase {};
// Every field is text, channel_id too, which is an int in SCQNLoginServer. Overlaps with
// SCQNGetAppInfo in content but not in field names, so the two can't stand in for each other.
struct SCQNSDKGetAppInfoSuc : SDKDataBase {
  std::string cps, device_id, device_name, device_type, device_model, package_name, app_name, app_version,
      channel_id, carrier_type, network_type;
};
struct SCQNSDKGetAppInfoFail : SDKDataBase {};
struct CSQNOpenNotch : SDKDataBase {};
struct SCQNOpenNotch : SDKDataBase {
  std::string content;
};
struct CSQNGetExtraData : SDKDataBase {};
struct SCQNGetExtraData : SDKDataBase {
  // Kept as one string; whoever receives it has to parse it.
  std::string jsonData;
};
struct SCQNGetExtraDataFail : SDKDataBase {};

// Two methods don't bear their record's name: CSQNInit takes a CSQNInitSDK and CSGetExtraData a
// CSQNGetExtraData. SCQNGetOSVersion is the only answer that comes back through this interface,
// and its pointer may be null; the other answers have no method here.
struct IQNInit : IAdapter {
  virtual void CSQNInit(int cmd, const ::CSQNInitSDK& data) = 0;
  virtual void CSQNHaveCutout(int cmd, const ::CSQNHaveCutout& data) = 0;
  virtual void CSQNGetMemory(int cmd, const ::CSQNGetMemory& data) = 0;
  virtual void CSQNGetBatteryInfo(int cmd, const ::CSQNGetBatteryInfo& data) = 0;
  virtual void CSQNGetNetworkType(int cmd, const ::CSQNGetNetworkType& data) = 0;
  virtual void CSQNGetCarrierType(int cmd, const ::CSQNGetCarrierType& data) = 0;
  virtual void CSQNGetOSVersion(int cmd, const ::CSQNGetOSVersion& data) = 0;
  virtual void SCQNGetOSVersion(int cmd, const ::SCQNGetOSVersion* data) = 0;
  virtual void CSQNSDKGetAppInfo(int cmd, const ::CSQNSDKGetAppInfo& data) = 0;
  virtual void CSQNOpenNotch(int cmd, const ::CSQNOpenNotch& data) = 0;
  virtual void CSGetExtraData(int cmd, const ::CSQNGetExtraData& data) = 0;
};

// ---- used by no command ----

struct SCQNSystemError : SDKDataBase {
  std::string originKey;
  // Numbers here, while SCQNPayFailed has an ErrorCode that is text.
  int ErrorCode = 0, ThirdCode = 0;
  std::string errMsg;
};
