#include "sdk/bridge/records/services.h"

#include "base/type.h"

DESCRIBE(CSRecordVedio, SDKDataBase) { FIELDS(url, type, vediotime); }
DESCRIBE(SCRecordVedio, SDKDataBase) {}
DESCRIBE(CSStopRecordVedio, SDKDataBase) {}
DESCRIBE(SCStopRecordVedio, SDKDataBase) { FIELDS(url, time); }
DESCRIBE(SCStopRecordVedioFailed, SDKDataBase) { FIELDS(content); }
DESCRIBE(CSplayVedio, SDKDataBase) { FIELDS(vedioUrl); }
DESCRIBE(SCplayVedio, SDKDataBase) {}
DESCRIBE(CSstopPlayingVideo, SDKDataBase) {}
DESCRIBE(SCstopPlayingVideo, SDKDataBase) {}

DESCRIBE(CSShowExit, SDKDataBase) {}
DESCRIBE(SCShowExit, SDKDataBase) {}
DESCRIBE(CSQNExit, SDKDataBase) {}
DESCRIBE(SCShowGame, SDKDataBase) {}
DESCRIBE(CSQNExtendFuc, SDKDataBase) { FIELDS(functionName, content, type, channel, title, des, submit); }
DESCRIBE(SCQNExtendFucSuc, SDKDataBase) { FIELDS(content); }
DESCRIBE(SCQNExtendFucFail, SDKDataBase) { FIELDS(content); }

DESCRIBE(CSQNJPShare, SDKDataBase) { FIELDS(tag, text, url, platform, shareType); }
DESCRIBE(SCQNShareSuccess, SDKDataBase) {}
DESCRIBE(SCQNShareFailed, SDKDataBase) { FIELDS(content); }
DESCRIBE(CSQNShowFloatJp, SDKDataBase) {}
DESCRIBE(CSQNLogEventJp, SDKDataBase) { FIELDS(eventName, eventParm); }
DESCRIBE(CSQNShowServiceJp, SDKDataBase) {}
DESCRIBE(CSQNOpenUrl, SDKDataBase) { FIELDS(url); }
DESCRIBE(CSQNShowAgreementsl, SDKDataBase) {}

DESCRIBE(CSQNPushNotification, SDKDataBase) { FIELDS(content, delay, jobId); }
DESCRIBE(CSQNCleanAllNotifi, SDKDataBase) {}
DESCRIBE(CSQNUdpPush, SDKDataBase) { FIELDS(serverIp, serverPort, userid); }
DESCRIBE(CSQNSetPushTime, SDKDataBase) { FIELDS(startHour, startMinute, endHour, endMinute); }
DESCRIBE(CSQNCleanNotifiByjobId, SDKDataBase) { FIELDS(jobID); }
DESCRIBE(CSQNGetIOSNotifiToken, SDKDataBase) {}
DESCRIBE(SCQNGetIOSNotifiToken, SDKDataBase) { FIELDS(data); }

DESCRIBE(CSFeedBack, SDKDataBase) {}
DESCRIBE(CSGetFacebookAvatar, SDKDataBase) {}
DESCRIBE(SCGetFacebookAvatar, SDKDataBase) { FIELDS(content); }

DESCRIBE(CSQNSetDordorConfig, SDKDataBase) { FIELDS(appId, serverUrl, enableLog); }
DESCRIBE(CSQNDorDorDataUser, SDKDataBase) { FIELDS(propertiesJson); }
DESCRIBE(CSQNDorDorDataSetID, SDKDataBase) { FIELDS(id); }
DESCRIBE(CSQNDorDorDataGetDistinctId, SDKDataBase) {}
DESCRIBE(SCQNDorDorDataGetDistinctId, SDKDataBase) { FIELDS(distinctId); }
DESCRIBE(CSDorDorDataTrack, SDKDataBase) { FIELDS(eventName, propertiesJson); }
DESCRIBE(CSQNPutInGameData, SDKDataBase) { FIELDS(type); }
DESCRIBE(CSQNDordorDataFlush, SDKDataBase) {}
DESCRIBE(CSQNLogEventPellori, SDKDataBase) { FIELDS(eventName); }

DESCRIBE(CSQNSetLocalLanguage, SDKDataBase) { FIELDS(code); }
DESCRIBE(CSQNShowPage, SDKDataBase) { FIELDS(url); }
DESCRIBE(SCQNLoginPage, SDKDataBase) { FIELDS(page); }
DESCRIBE(CSQNTranslate, SDKDataBase) { FIELDS(word, targetLanguage); }
DESCRIBE(SCQNTranslate, SDKDataBase) { FIELDS(word, translate, targetLanguage); }
DESCRIBE(CSQNUnlockAchievement, SDKDataBase) { FIELDS(achievementId); }
DESCRIBE(CSQNShowAchievementUI, SDKDataBase) {}
DESCRIBE(CSQNPGSLogin, SDKDataBase) {}
DESCRIBE(SCQNPGSLogin, SDKDataBase) {}
DESCRIBE(SCQNPGSLoginFailed, SDKDataBase) {}
DESCRIBE(CSQNPGSIsLogin, SDKDataBase) {}
DESCRIBE(SCQNPGSIsLogin, SDKDataBase) { FIELDS(pgsIsLogin); }
DESCRIBE(CSQNSendDmp, SDKDataBase) { FIELDS(eventName, payload); }

DESCRIBE(CSGetNightFeed, SDKDataBase) {}
DESCRIBE(SCGetNightFeed, SDKDataBase) { FIELDS(nightFeed); }
DESCRIBE(CSCloseNotch, SDKDataBase) {}
DESCRIBE(SCCloseNotch, SDKDataBase) { FIELDS(str); }
