// What an adapter can offer the command table: one interface for each family of commands, one operation for
// each command. CS operations serve a request; SC operations take a decoded answer, or null when it was
// another record.
#pragma once

#include <string_view>

#include "sdk/bridge/records/account.h"
#include "sdk/bridge/records/device.h"
#include "sdk/bridge/records/services.h"

// The common root of the command families. Adapters inherit from one family interface and are
// handled as shared objects until commands.cpp finds the family with dynamic_cast. That file also
// reads the record type out of each operation's last parameter, so the signature decides what the
// JSON is parsed into: a reference for a request, a pointer for an answer. Changing a parameter
// type changes the decoding, with no other place to update.
struct IAdapter {
  virtual ~IAdapter() = default;
  // Empty unless an adapter overrides it, as QNCommon does with "Common" and JRSDKBIAdapter with
  // "JRSDKBI".
  virtual std::string_view GetErrorCodeKey() const { return ""; }
};

struct IQNCommonBase : IAdapter {
  // The leading :: is needed here: inside the struct the plain name means this member function,
  // which hides the record of the same name.
  virtual void CSQNGetPhoneInfo(int cmd, const ::CSQNGetPhoneInfo& data) = 0;
  virtual void SCQNGetPhoneInfo(int cmd, const ::SCQNGetPhoneInfo* data) = 0;
  virtual void CSRemoveView(int cmd, const ::CSRemoveView& data) = 0;
  virtual void CSQNGetAppInfo(int cmd, const ::CSQNGetAppInfo& data) = 0;
  virtual void SCQNGetAppInfo(int cmd, const ::SCQNGetAppInfo* data) = 0;
};

// The same four operations as IQNVortle, but with records of their own. It must stay a separate
// type, because commands.cpp picks the slot by interface type.
struct IQNSDKVortleBase : IAdapter {
  virtual void CSQNSDKVortleCacheLogInfo(int cmd, const ::CSQNSDKVortleCacheLogInfo& data) = 0;
  virtual void CSQNSDKVortleCacheSetUserValue(int cmd, const ::CSQNSDKVortleCacheSetUserValue& data) = 0;
  virtual void CSQNSDKVortleCacheSetUserId(int cmd, const ::CSQNSDKVortleCacheSetUserId& data) = 0;
  virtual void CSQNSDKVortleCacheUpdateVer(int cmd, const ::CSQNSDKVortleCacheUpdateVer& data) = 0;
};

// Requests about the SDK's start and about the phone itself. Only the OS version also has an
// operation for its answer.
struct IQNInit : IAdapter {
  // The operation and its record have different names here. The command table follows the
  // parameter, so CSQNInitSDK is what gets parsed.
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

// No SC operations: the outcomes of these requests are known to the command table by answer names
// alone, such as Login_Suc and Login_Fail.
struct IQNLogin : IAdapter {
  virtual void CSQNLogin(int cmd, const ::CSQNLoginEx& data) = 0;
  virtual void CSQNLoginServer(int cmd, const ::CSQNLoginServer& data) = 0;
  virtual void CSQNLoginOut(int cmd, const ::CSQNLoginOut& data) = 0;
  virtual void CSQNGetMaintainNotice(int cmd, const ::CSQNGetMaintainNotice& data) = 0;
  virtual void CSQNGetServerList(int cmd, const ::CSQNGetServerList& data) = 0;
  virtual void CSQNUpRoleData(int cmd, const ::CSQNUpRoleData& data) = 0;
};

struct IQNPay : IAdapter {
  virtual void CSQNGetGoodsList(int cmd, const ::CSQNGetGoodsList& data) = 0;
  virtual void CSQNBuy(int cmd, const ::CSQNBuy& data) = 0;
};

// One operation for many functions: the record's functionName says which one is wanted, and the
// adapter chooses the arguments that go with it.
struct IQNExtendFunc : IAdapter {
  virtual void CSQNExtendFuc(int cmd, const ::CSQNExtendFuc& data) = 0;
};

struct IQNPush : IAdapter {
  virtual void CSQNPushNotification(int cmd, const ::CSQNPushNotification& data) = 0;
  virtual void CSQNCleanAllNotifi(int cmd, const ::CSQNCleanAllNotifi& data) = 0;
  virtual void CSQNUdpPush(int cmd, const ::CSQNUdpPush& data) = 0;
  virtual void CSQNCleanNotifiByjobId(int cmd, const ::CSQNCleanNotifiByjobId& data) = 0;
  virtual void CSQNGetIOSNotifiToken(int cmd, const ::CSQNGetIOSNotifiToken& data) = 0;
};

struct IQNDorDorBIBase : IAdapter {
  virtual void CSQNSetDordorConfig(int cmd, const ::CSQNSetDordorConfig& data) = 0;
  virtual void CSQNDorDorDataUser(int cmd, const ::CSQNDorDorDataUser& data) = 0;
  virtual void CSQNDorDorDataSetID(int cmd, const ::CSQNDorDorDataSetID& data) = 0;
  // The one request of this family whose table row names an answer; the others are sent without
  // one.
  virtual void CSQNDorDorDataGetDistinctId(int cmd, const ::CSQNDorDorDataGetDistinctId& data) = 0;
  virtual void CSDorDorDataTrack(int cmd, const ::CSDorDorDataTrack& data) = 0;
  virtual void CSQNPutInGameData(int cmd, const ::CSQNPutInGameData& data) = 0;
  virtual void CSQNDordorDataFlush(int cmd, const ::CSQNDordorDataFlush& data) = 0;
};

struct IJRSDKBIBase : IAdapter {
  virtual void CSPelloriLogEvent(int cmd, const ::CSQNLogEventPellori& data) = 0;
};

// A request with a typed answer, so an adapter has to implement both directions; SCQNTranslate
// must accept null.
struct IQNTranslate : IAdapter {
  virtual void CSQNTranslate(int cmd, const ::CSQNTranslate& data) = 0;
  virtual void SCQNTranslate(int cmd, const ::SCQNTranslate* data) = 0;
};

struct IQNDmpBIBase : IAdapter {
  virtual void CSQNSendDmp(int cmd, const ::CSQNSendDmp& data) = 0;
};

struct IQNVortle : IAdapter {
  virtual void CSQNVortleCacheSetUserId(int cmd, const ::CSQNVortleCacheSetUserId& data) = 0;
  virtual void CSQNVortleCacheLogInfo(int cmd, const ::CSQNVortleCacheLogInfo& data) = 0;
  virtual void CSQNVortleCacheSetUserValue(int cmd, const ::CSQNVortleCacheSetUserValue& data) = 0;
  virtual void CSQNVortleCacheUpdateVer(int cmd, const ::CSQNVortleCacheUpdateVer& data) = 0;
};
