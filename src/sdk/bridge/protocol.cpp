/*
 * Describes the enumerators of SDKProtocol by name, through the macro of base/type.h. It holds
 * neither numbers nor logic: the enum itself comes from protocol.h.
 */
#include "sdk/bridge/protocol.h"

#include "base/type.h"

// The entries are the enumerators' own identifiers, so one that is renamed in the enum must be
// renamed here too, with its spelling kept to the letter: P_QNRecordVedio, P_QNplayVedio,
// P_QNSDkPushNotice with its small k. Some differ by no more than a part of the name and are still
// separate entries, such as P_QNSDKVortleCacheSetUserId and P_QNVortleCacheSetUserId, or
// P_QNGetAppInfo and P_QNSDKGetAppInfo. Not all begin with P_QN: P_InitSDK and P_CloseNotch don't.
DESCRIBE_ENUM(SDKProtocol, P_QNNetWork, P_QNNetWorkCallBack, P_QNCurrentBatteryCallBack, P_QNGetPhoneInfo,
              P_QNRemoveView, P_QNCheckSelfPermission, P_QNAddPermission, P_QNGoToAppSettingView,
              P_QNCheckNotifyPermission, P_QNGetAppInfo, P_QNGetAppleAttribution, P_QNGetAppleUserUA,
              P_QNGetHumeChannel, P_QNSDKVortleCacheLogInfo, P_QNSDKVortleCacheSetUserValue,
              P_QNSDKVortleCacheSetUserId, P_QNSDKVortleCacheUpdateVer, P_InitSDK, P_QNHaveCutout,
              P_QNGetMemory, P_QNGetBatteryInfo, P_QNGetNetworkType, P_QNGetCarrierType, P_QNGetOSVersion,
              P_QNSDKGetAppInfo, P_QNOpenNotch, P_QNLoginEx, P_QNLoginServer, P_QNLoginout,
              P_QNGetMaintainNotice, P_QNGetServerList, P_QNAccountCancellation, P_QNSetBaseLoginUrl,
              P_QNGetChannelType, P_QNSDkPushNotice, P_QNContinueProceed, P_QNGetExtraData, P_QNRecordVedio,
              P_QNStopRecordVedio, P_QNplayVedio, P_QNstopPlayingVideo, P_QNGetGoodsList, P_QNGetGoodsListPro,
              P_QNBuy, P_QNGetChangeOrder, P_QNPaySuccess, P_QNPayFailed, P_QNGameRoleInfo, P_QNUpRoleData,
              P_QNCreateRole, P_QNLevelUp, P_QNUpdateroleInfo, P_QNUpdatelogintime, P_QNShowExit, P_QNExit,
              P_QNShowGame, P_QNExtendFuc, P_QNSdkShareJp, P_QNShowFloatJp, P_QNLogEventJp, P_QNShowServiceJp,
              P_QNOpenUrl, P_QNShowAgreementsl, P_QNPushNotification, P_QNCleanAllNotifi, P_QNUdpPush,
              P_QNSetPushTime, P_QNCleanNotifiByjobId, P_QNGetIOSNotifiToken, P_QNFeedBack,
              P_GetFacebookAvatar, P_QNSetDordorConfig, P_QNDorDorDataUser, P_QNDorDorDataSetID,
              P_QNDorDorDataGetDistinctId, P_QNDorDorDataTrack, P_QNPutInGameData, P_QNDordorDataFlush,
              P_QNLogEventPellori, P_QNSetLocalLanguage, P_QNShowPage, P_QNLoginPage, P_QNTranslate,
              P_QNUnlockAchievement, P_QNShowAchievementUI, P_QNPGSLogin, P_QNPGSIsLogin, P_QNSendDmp,
              P_GetNightFeed, P_CloseNotch, P_GetDunviWalletBalance, P_GetDunviGoodsMoney,
              P_QNVortleCacheSetUserId, P_QNVortleCacheLogInfo, P_QNVortleCacheSetUserValue,
              P_QNVortleCacheUpdateVer)
