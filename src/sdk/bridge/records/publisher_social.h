// Payloads of the publisher's push, web view, sharing, notices and groups. They have no command number:
// scripts exchange them with the native side.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- push and tools ----

struct CSNimbraPloxaPushRegisterPush : SDKDataBase {
  std::string account;
};
struct CSNimbraPloxaPushUnregisterPush : SDKDataBase {
  std::string account;
};
struct CSNimbraPloxaPushSetTag : SDKDataBase {
  std::string tag;
};
struct CSNimbraPloxaPushDeleteTag : SDKDataBase {
  std::string tag;
};
struct CSNimbraPloxaPushSetAccount : SDKDataBase {
  std::string account;
};
struct CSNimbraPloxaPushDeleteAccount : SDKDataBase {
  std::string account;
};
struct CSNimbraPloxaPushAddLocalNotification : SDKDataBase {
  std::string Content, Title, datetemp;
};
struct CSNimbraPloxaPushClearLocalNotify : SDKDataBase {};
struct CSNimbraPloxaToolsReportVimmet : SDKDataBase {
  std::string serialNumber;
};
struct CSNimbraPloxaToolsOpenVimmetWebView : SDKDataBase {
  std::string jsonStr;
};
struct CSNimbraPloxaWebViewOpenUrl : SDKDataBase {
  std::string url, isEnCode;
};
struct SCNimbraPloxaWebViewOpenurl : SDKDataBase {
  int msgType = 0;
  std::string msgJsonData;
  float EmbedProgress = 0;
  std::string EmbedUrl;
};
struct CSNimbraPloxaReportEvent : SDKDataBase {
  std::string eventName, key, value;
};
struct CSNimbraPloxaIsAppInstalled : SDKDataBase {
  std::string channel;
};
struct SCNimbraPloxaIsAppInstalled : SDKDataBase {
  bool isAppInstalled = false;
};
struct CSNimbraPloxaGetConfigChannel : SDKDataBase {};
struct SCNimbraPloxaGetConfigChannel : SDKDataBase {
  std::string channel;
};
struct CSNimbraPloxaDeeplink : SDKDataBase {
  std::string url;
};
struct CSNimbraPloxaGetEncodeUrl : SDKDataBase {
  std::string url;
};
struct SCNimbraPloxaGetEncodeUrl : SDKDataBase {
  std::string url;
};

// ---- friends and sharing ----

struct CSNimbraPloxaFriendAndShareSendTextMessage : SDKDataBase {
  std::string Desc, User, Channel;
};
struct CSNimbraPloxaFriendAndShareSendLinkMessage : SDKDataBase {
  std::string Link, User, Channel, Title, Desc, ImagePath, ThumbPath, ExtraJson;
};
struct CSNimbraPloxaFriendAndShareSendPictureMessage : SDKDataBase {
  std::string ImagePath, ThumbPath, Channel;
};
struct CSNimbraPloxaFriendAndShareSendAppMessage : SDKDataBase {
  std::string ExtraJson, Link, Channel, Title, Desc, ImagePath;
};
struct CSNimbraPloxaFriendAndShareSendMusicMessage : SDKDataBase {
  std::string Title, Desc, ImagePath, MediaPath, Link, Channel;
};
struct CSNimbraPloxaFriendAndShareSendInvitationMessage : SDKDataBase {
  std::string Link, Channel, Title, Desc, User, ExtraJson, ThumbPath;
};
struct CSNimbraPloxaFriendAndShareSendSilentInvitationMessage : SDKDataBase {
  std::string User, Link, ImagePath, Channel;
};
struct CSNimbraPloxaFriendAndShareSendOpenYobrelMessage : SDKDataBase {
  std::string User, MediaPath, ExtraJson, Channel;
};
struct CSNimbraPloxaFriendAndShareSendArkMessage : SDKDataBase {
  std::string Title, Desc, Link, ImagePath, ExtraJson, Channel;
};
struct CSNimbraPloxaFriendAndShareSendMessage : SDKDataBase {
  int Type = 0;
  std::string User, Title, Desc, ImagePath, ThumbPath, MediaPath, Link, ExtraJson, Channel;
};
struct CSNimbraPloxaFriendAndShareClaimMessage : SDKDataBase {
  int Type = 0;
  std::string User, Title, Desc, ImagePath, MediaPath, Link, ExtraJson, Channel;
};
struct CSNimbraPloxaFriendAndShareShareText : SDKDataBase {
  std::string Desc, Channel;
};
struct CSNimbraPloxaFriendAndShareShareLink : SDKDataBase {
  std::string Link, Channel, Title;
};
struct CSNimbraPloxaFriendAndShareSharePicture : SDKDataBase {
  std::string ImagePath, Channel, ExtraJson;
};
struct CSNimbraPloxaFriendAndShareShareMusic : SDKDataBase {
  std::string Link, ImagePath, Channel;
};
struct CSNimbraPloxaFriendAndShareShareInvitation : SDKDataBase {
  std::string Link, Channel, Title;
};
struct CSNimbraPloxaFriendAndShareShareVedio : SDKDataBase {
  std::string MediaPath, Channel, Title;
};
struct CSNimbraPloxaFriendAndShareShareYobrelGameLine : SDKDataBase {
  std::string ImagePath, ExtraJson, Channel;
};
struct CSNimbraPloxaFriendAndShareShare : SDKDataBase {
  int Type = 0;
  std::string User, Title, Desc, ImagePath, ThumbPath, MediaPath, Link, ExtraJson, Channel;
};
struct CSNimbraPloxaNewCapabilitySharePicture : SDKDataBase {
  std::string Title, Desc, ImagePath, Link, Channel;
};
struct CSNimbraPloxaNewCapabilityShareVideo : SDKDataBase {
  std::string Title, Desc, ImagePath, Link, Channel;
};
struct CSNimbraPloxaFriendAndShareQueryUserInfo : SDKDataBase {};
struct CSNimbraPloxaFriendAndShareAddFriend : SDKDataBase {
  std::string User;
  int Type = 0;
  std::string Title, Desc, Channel;
};
struct PloxaShareResult : SDKDataBase {
  int MethodNameId = 0, RetCode = 0;
  std::string RetMsg;
  int ThirdCode = 0;
  std::string ThirdMsg, ExtraJson;
};
struct SCNimbraPloxaFriendAndShareAddFriendCallBack : PloxaShareResult {};
struct SCNimbraPloxaFriendAndShareQueryFriendCallBack : SDKDataBase {};
struct SCNimbraPloxaFriendAndShareShareCallBack : PloxaShareResult {};
struct SCNimbraPloxaFriendAndShareSendMessageCallBack : PloxaShareResult {};

// ---- notices ----

struct CSNimbraPloxaNoticeLoadNoticeData : SDKDataBase {
  std::string noticeGroup, language;
  int region = 0;
  std::string partition, extra;
};
struct QNPloxaNoticePictureInfo : SDKDataBase {
  std::string noticePicUrl, noticePicHashcode, noticePicTitle, noticePicSize;
  int screenDir = 0;
};
struct QNPloxaNoticeInfo : SDKDataBase {
  int noticeID = 0, noticeType = 0;
  std::string noticeGroup;
  int beginTime = 0, endTime = 0, updateTime = 0, order = 0;
  std::string language;
  std::vector<QNPloxaNoticePictureInfo> picUrlList;
  std::string webUrl, extraJson, noticeTitle, noticeContent, noticeRedirectUrl;
};
struct SCNimbraPloxaNoticeLoadNoticeData : SDKDataBase {
  std::vector<QNPloxaNoticeInfo> noticeInfoList;
};

// ---- groups ----

struct CSNimbraPloxaCreateGroup : SDKDataBase {
  std::string unionID, unionName, roleName, zoneID, roleID, extraJson, channel;
};
struct SCNimbraPloxaCreateGroup : SDKDataBase {};
struct CSNimbraPloxaGetGroupState : SDKDataBase {
  std::string unionID, zoneID, channel;
};
struct SCNimbraPloxaGetGroupState : SDKDataBase {
  int status = 0;
  std::string groupOpenid, groupId;
};
struct CSNimbraPloxaJoinGroup : SDKDataBase {
  std::string unionID, zoneID, roleID, groupID, extraJson, channel;
};
struct SCNimbraPloxaJoinGroup : SDKDataBase {};
struct CSNimbraPloxaUnbindGroup : SDKDataBase {
  std::string unionID, unionName, zoneID, roleID, extraJson, channel;
};
struct SCNimbraPloxaUnbindGroup : SDKDataBase {};
struct CSNimbraPloxaRemindToBind : SDKDataBase {
  std::string unionID, zoneID, roleID, roleName, leaderOpenID, leaderRoleID, channel;
};
struct SCNimbraPloxaRemindToBind : SDKDataBase {};
struct CSNimbraPloxaGetGroupRelation : SDKDataBase {
  std::string targetID, channel;
};
struct SCNimbraPloxaGetGroupRelation : SDKDataBase {
  int status = 0;
};
struct CSNimbraPloxaBindGroup : SDKDataBase {
  std::string unionID, zoneID, roleID, groupID, groupName, extraJson, channel;
};
struct SCNimbraPloxaBindGroup : SDKDataBase {};
struct CSNimbraPloxaSendGroupMessage : SDKDataBase {
  std::string ID;
  int Type = 0, ActionReport = 0;
  std::string Title, Desc, Link, ExtraJson;
};
struct SCNimbraPloxaSendGroupMessage : SDKDataBase {};
struct CSNimbraPloxaGetGroupList : SDKDataBase {
  std::string channel;
};
struct QNPloxaGroupInfo : SDKDataBase {
  std::string groupID, groupName, extraJson;
};
struct SCNimbraPloxaGetGroupList : SDKDataBase {
  std::vector<QNPloxaGroupInfo> GroupInfoList;
};
