// Payloads of the publisher's voice (Sonrel), payment (Corvo) and subscriptions (Brenq). They have no
// command number: scripts exchange them with the native side.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- voice ----

struct CSSonrelSetMode : SDKDataBase {
  std::string mode;
};
struct SCSonrelSetMode : SDKDataBase {
  int ErrorCode = 0;
  std::string originKey;
};
struct SCSonrelInitCallBack : SDKDataBase {
  int ErrorCode = 0;
  std::string originKey;
};
struct SCSonrelApplyMessageKey : SDKDataBase {
  int ErrorCode = 0;
  std::string originKey;
};
struct CSSonrelStartRecording : SDKDataBase {
  std::string recordedFileName;
  int recordedFileTime = 0;
};
struct SCSonrelStartRecording : SDKDataBase {
  int MessageKeyType = 0, ErrorCode = 0;
};
struct SCSonrelSetMaxMessageLength : SDKDataBase {
  int ErrorCode = 0;
  std::string originKey;
};
struct CSSonrelStopRecording : SDKDataBase {};
struct SCSonrelStopRecording : SDKDataBase {
  int CompleteCode = 0;
  std::string filePath, fileID;
  double audioFileTimeLength = 0;
};
struct CSSonrelStopRecordingOnly : SDKDataBase {};
struct SCSonrelStopRecordingOnly : SDKDataBase {
  int ErrorCode = 0;
};
struct CSSonrelCancelRecording : SDKDataBase {};
struct CSSonrelDownLoadRecordedFile : SDKDataBase {
  std::string fileID, downloadFileName;
  int msTimeout = 0;
};
struct SCSonrelDownLoadRecordedFile : SDKDataBase {
  int CompleteCode = 0;
  std::string filePath, fileID;
};
struct CSSonrelPlayRecordedFile : SDKDataBase {
  std::string downloadFileName;
};
struct SCSonrelPlayRecordedFile : SDKDataBase {
  int CompleteCode = 0;
  std::string filePath;
};
struct CSSonrelStopPlayFile : SDKDataBase {};
struct SCSonrelStopPlayFile : SDKDataBase {
  int ErrorCode = 0;
};
struct CSSonrelSpeechToText : SDKDataBase {
  std::string fileID, language;
  int msTimeout = 0;
};
struct SCSonrelSpeechToText : SDKDataBase {
  int CompleteCode = 0;
  std::string fileID, result;
};
struct SCSonrelPushSetMode : SDKDataBase {
  int ErrorCode = 0;
  std::string originKey;
};

// ---- payment ----

struct CSCorvoInitCorvo : SDKDataBase {
  std::string zoneID, idc, env, processName;
};
struct SCCorvoInitCorvoFinished : SDKDataBase {};
struct CSCorvoPayCoin : SDKDataBase {
  int payNum = 0;
  std::string zoneID, product_id;
};
struct SCCorvoPayFinished : SDKDataBase {
  int resultCode = 0;
};
struct CSCorvoPayMonthCard : SDKDataBase {
  int serviceType = 0;
  std::string serviceCode, serviceName;
  bool autoPay = false;
  std::string zoneID;
};
struct SCCorvoPayMonthFinished : SDKDataBase {
  int resultCode = 0;
};
struct CSCorvoPayGoodsItem : SDKDataBase {
  std::string product_id;
  int payNum = 0, price = 0;
  std::string zoneID;
  int tokenType = 0;
  std::string goodsTokenUrl, developerPayload;
  bool isReceiptMode = false;
  std::string cporder, offerId, pf;
};
struct SCCorvoPayGoodsItemFinished : SDKDataBase {
  int resultCode = 0;
};
struct CSCorvoGetInfo : SDKDataBase {
  int reqType = 0;
};
struct SCCorvoGetInfoFinished : SDKDataBase {
  std::string ret, rate, begin_time, end_time;
  std::vector<std::string> repeated;
  int firstsave_present_count = 0;
  std::string mp_info;
  std::vector<std::string> product_list;
  std::string mall_url, result_url;
  int first_save_flag = 0;
};
struct CSCorvoGetLocalPrice : SDKDataBase {
  std::string channel;
  std::vector<std::string> product_list;
};
struct SCCorvoGetLocalPriceFinished : SDKDataBase {
  std::string ret, msg, productInfo, productId, price, currency, microprice;
};

// ---- subscriptions ----

struct CSBrenqUnsubscribe : SDKDataBase {
  std::string url;
};
struct SCBrenqUnsubscribeComplete : SDKDataBase {
  std::string MsgType, MsgJsonData;
};
