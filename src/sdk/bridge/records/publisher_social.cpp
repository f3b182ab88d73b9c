#include "sdk/bridge/records/publisher_social.h"

#include "base/type.h"

DESCRIBE(CSNimbraPloxaPushRegisterPush, SDKDataBase) { FIELDS(account); }
DESCRIBE(CSNimbraPloxaPushUnregisterPush, SDKDataBase) { FIELDS(account); }
DESCRIBE(CSNimbraPloxaPushSetTag, SDKDataBase) { FIELDS(tag); }
DESCRIBE(CSNimbraPloxaPushDeleteTag, SDKDataBase) { FIELDS(tag); }
DESCRIBE(CSNimbraPloxaPushSetAccount, SDKDataBase) { FIELDS(account); }
DESCRIBE(CSNimbraPloxaPushDeleteAccount, SDKDataBase) { FIELDS(account); }
DESCRIBE(CSNimbraPloxaPushAddLocalNotification, SDKDataBase) { FIELDS(Content, Title, datetemp); }
DESCRIBE(CSNimbraPloxaPushClearLocalNotify, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaToolsReportVimmet, SDKDataBase) { FIELDS(serialNumber); }
DESCRIBE(CSNimbraPloxaToolsOpenVimmetWebView, SDKDataBase) { FIELDS(jsonStr); }
DESCRIBE(CSNimbraPloxaWebViewOpenUrl, SDKDataBase) { FIELDS(url, isEnCode); }
DESCRIBE(SCNimbraPloxaWebViewOpenurl, SDKDataBase) { FIELDS(msgType, msgJsonData, EmbedProgress, EmbedUrl); }
DESCRIBE(CSNimbraPloxaReportEvent, SDKDataBase) { FIELDS(eventName, key, value); }
DESCRIBE(CSNimbraPloxaIsAppInstalled, SDKDataBase) { FIELDS(channel); }
DESCRIBE(SCNimbraPloxaIsAppInstalled, SDKDataBase) { FIELDS(isAppInstalled); }
DESCRIBE(CSNimbraPloxaGetConfigChannel, SDKDataBase) {}
DESCRIBE(SCNimbraPloxaGetConfigChannel, SDKDataBase) { FIELDS(channel); }
DESCRIBE(CSNimbraPloxaDeeplink, SDKDataBase) { FIELDS(url); }
DESCRIBE(CSNimbraPloxaGetEncodeUrl, SDKDataBase) { FIELDS(url); }
DESCRIBE(SCNimbraPloxaGetEncodeUrl, SDKDataBase) { FIELDS(url); }

DESCRIBE(CSNimbraPloxaFriendAndShareSendTextMessage, SDKDataBase) { FIELDS(Desc, User, Channel); }
DESCRIBE(CSNimbraPloxaFriendAndShareSendLinkMessage, SDKDataBase) {
  FIELDS(Link, User, Channel, Title, Desc, ImagePath, ThumbPath, ExtraJson);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendPictureMessage, SDKDataBase) {
  FIELDS(ImagePath, ThumbPath, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendAppMessage, SDKDataBase) {
  FIELDS(ExtraJson, Link, Channel, Title, Desc, ImagePath);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendMusicMessage, SDKDataBase) {
  FIELDS(Title, Desc, ImagePath, MediaPath, Link, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendInvitationMessage, SDKDataBase) {
  FIELDS(Link, Channel, Title, Desc, User, ExtraJson, ThumbPath);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendSilentInvitationMessage, SDKDataBase) {
  FIELDS(User, Link, ImagePath, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendOpenYobrelMessage, SDKDataBase) {
  FIELDS(User, MediaPath, ExtraJson, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendArkMessage, SDKDataBase) {
  FIELDS(Title, Desc, Link, ImagePath, ExtraJson, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareSendMessage, SDKDataBase) {
  FIELDS(Type, User, Title, Desc, ImagePath, ThumbPath, MediaPath, Link, ExtraJson, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareClaimMessage, SDKDataBase) {
  FIELDS(Type, User, Title, Desc, ImagePath, MediaPath, Link, ExtraJson, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareShareText, SDKDataBase) { FIELDS(Desc, Channel); }
DESCRIBE(CSNimbraPloxaFriendAndShareShareLink, SDKDataBase) { FIELDS(Link, Channel, Title); }
DESCRIBE(CSNimbraPloxaFriendAndShareSharePicture, SDKDataBase) { FIELDS(ImagePath, Channel, ExtraJson); }
DESCRIBE(CSNimbraPloxaFriendAndShareShareMusic, SDKDataBase) { FIELDS(Link, ImagePath, Channel); }
DESCRIBE(CSNimbraPloxaFriendAndShareShareInvitation, SDKDataBase) { FIELDS(Link, Channel, Title); }
DESCRIBE(CSNimbraPloxaFriendAndShareShareVedio, SDKDataBase) { FIELDS(MediaPath, Channel, Title); }
DESCRIBE(CSNimbraPloxaFriendAndShareShareYobrelGameLine, SDKDataBase) {
  FIELDS(ImagePath, ExtraJson, Channel);
}
DESCRIBE(CSNimbraPloxaFriendAndShareShare, SDKDataBase) {
  FIELDS(Type, User, Title, Desc, ImagePath, ThumbPath, MediaPath, Link, ExtraJson, Channel);
}
DESCRIBE(CSNimbraPloxaNewCapabilitySharePicture, SDKDataBase) {
  FIELDS(Title, Desc, ImagePath, Link, Channel);
}
DESCRIBE(CSNimbraPloxaNewCapabilityShareVideo, SDKDataBase) { FIELDS(Title, Desc, ImagePath, Link, Channel); }
DESCRIBE(CSNimbraPloxaFriendAndShareQueryUserInfo, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaFriendAndShareAddFriend, SDKDataBase) { FIELDS(User, Type, Title, Desc, Channel); }
DESCRIBE(PloxaShareResult, SDKDataBase) {
  FIELDS(MethodNameId, RetCode, RetMsg, ThirdCode, ThirdMsg, ExtraJson);
}
DESCRIBE(SCNimbraPloxaFriendAndShareAddFriendCallBack, PloxaShareResult) {}
DESCRIBE(SCNimbraPloxaFriendAndShareQueryFriendCallBack, SDKDataBase) {}
DESCRIBE(SCNimbraPloxaFriendAndShareShareCallBack, PloxaShareResult) {}
DESCRIBE(SCNimbraPloxaFriendAndShareSendMessageCallBack, PloxaShareResult) {}

DESCRIBE(CSNimbraPloxaNoticeLoadNoticeData, SDKDataBase) {
  FIELDS(noticeGroup, language, region, partition, extra);
}
DESCRIBE(QNPloxaNoticePictureInfo, SDKDataBase) {
  FIELDS(noticePicUrl, noticePicHashcode, noticePicTitle, noticePicSize, screenDir);
}
DESCRIBE(QNPloxaNoticeInfo, SDKDataBase) {
  FIELDS(noticeID, noticeType, noticeGroup, beginTime, endTime, updateTime, order, language, picUrlList,
         webUrl, extraJson, noticeTitle, noticeContent, noticeRedirectUrl);
}
DESCRIBE(SCNimbraPloxaNoticeLoadNoticeData, SDKDataBase) { FIELDS(noticeInfoList); }

DESCRIBE(CSNimbraPloxaCreateGroup, SDKDataBase) {
  FIELDS(unionID, unionName, roleName, zoneID, roleID, extraJson, channel);
}
DESCRIBE(SCNimbraPloxaCreateGroup, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaGetGroupState, SDKDataBase) { FIELDS(unionID, zoneID, channel); }
DESCRIBE(SCNimbraPloxaGetGroupState, SDKDataBase) { FIELDS(status, groupOpenid, groupId); }
DESCRIBE(CSNimbraPloxaJoinGroup, SDKDataBase) {
  FIELDS(unionID, zoneID, roleID, groupID, extraJson, channel);
}
DESCRIBE(SCNimbraPloxaJoinGroup, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaUnbindGroup, SDKDataBase) {
  FIELDS(unionID, unionName, zoneID, roleID, extraJson, channel);
}
DESCRIBE(SCNimbraPloxaUnbindGroup, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaRemindToBind, SDKDataBase) {
  FIELDS(unionID, zoneID, roleID, roleName, leaderOpenID, leaderRoleID, channel);
}
DESCRIBE(SCNimbraPloxaRemindToBind, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaGetGroupRelation, SDKDataBase) { FIELDS(targetID, channel); }
DESCRIBE(SCNimbraPloxaGetGroupRelation, SDKDataBase) { FIELDS(status); }
DESCRIBE(CSNimbraPloxaBindGroup, SDKDataBase) {
  FIELDS(unionID, zoneID, roleID, groupID, groupName, extraJson, channel);
}
DESCRIBE(SCNimbraPloxaBindGroup, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaSendGroupMessage, SDKDataBase) {
  FIELDS(ID, Type, ActionReport, Title, Desc, Link, ExtraJson);
}
DESCRIBE(SCNimbraPloxaSendGroupMessage, SDKDataBase) {}
DESCRIBE(CSNimbraPloxaGetGroupList, SDKDataBase) { FIELDS(channel); }
DESCRIBE(QNPloxaGroupInfo, SDKDataBase) { FIELDS(groupID, groupName, extraJson); }
DESCRIBE(SCNimbraPloxaGetGroupList, SDKDataBase) { FIELDS(GroupInfoList); }
