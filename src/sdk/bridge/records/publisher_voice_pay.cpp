#include "sdk/bridge/records/publisher_voice_pay.h"

#include "base/type.h"

DESCRIBE(CSSonrelSetMode, SDKDataBase) { FIELDS(mode); }
DESCRIBE(SCSonrelSetMode, SDKDataBase) { FIELDS(ErrorCode, originKey); }
DESCRIBE(SCSonrelInitCallBack, SDKDataBase) { FIELDS(ErrorCode, originKey); }
DESCRIBE(SCSonrelApplyMessageKey, SDKDataBase) { FIELDS(ErrorCode, originKey); }
DESCRIBE(CSSonrelStartRecording, SDKDataBase) { FIELDS(recordedFileName, recordedFileTime); }
DESCRIBE(SCSonrelStartRecording, SDKDataBase) { FIELDS(MessageKeyType, ErrorCode); }
DESCRIBE(SCSonrelSetMaxMessageLength, SDKDataBase) { FIELDS(ErrorCode, originKey); }
DESCRIBE(CSSonrelStopRecording, SDKDataBase) {}
DESCRIBE(SCSonrelStopRecording, SDKDataBase) { FIELDS(CompleteCode, filePath, fileID, audioFileTimeLength); }
DESCRIBE(CSSonrelStopRecordingOnly, SDKDataBase) {}
DESCRIBE(SCSonrelStopRecordingOnly, SDKDataBase) { FIELDS(ErrorCode); }
DESCRIBE(CSSonrelCancelRecording, SDKDataBase) {}
DESCRIBE(CSSonrelDownLoadRecordedFile, SDKDataBase) { FIELDS(fileID, downloadFileName, msTimeout); }
DESCRIBE(SCSonrelDownLoadRecordedFile, SDKDataBase) { FIELDS(CompleteCode, filePath, fileID); }
DESCRIBE(CSSonrelPlayRecordedFile, SDKDataBase) { FIELDS(downloadFileName); }
DESCRIBE(SCSonrelPlayRecordedFile, SDKDataBase) { FIELDS(CompleteCode, filePath); }
DESCRIBE(CSSonrelStopPlayFile, SDKDataBase) {}
DESCRIBE(SCSonrelStopPlayFile, SDKDataBase) { FIELDS(ErrorCode); }
DESCRIBE(CSSonrelSpeechToText, SDKDataBase) { FIELDS(fileID, language, msTimeout); }
DESCRIBE(SCSonrelSpeechToText, SDKDataBase) { FIELDS(CompleteCode, fileID, result); }
DESCRIBE(SCSonrelPushSetMode, SDKDataBase) { FIELDS(ErrorCode, originKey); }

DESCRIBE(CSCorvoInitCorvo, SDKDataBase) { FIELDS(zoneID, idc, env, processName); }
DESCRIBE(SCCorvoInitCorvoFinished, SDKDataBase) {}
DESCRIBE(CSCorvoPayCoin, SDKDataBase) { FIELDS(payNum, zoneID, product_id); }
DESCRIBE(SCCorvoPayFinished, SDKDataBase) { FIELDS(resultCode); }
DESCRIBE(CSCorvoPayMonthCard, SDKDataBase) { FIELDS(serviceType, serviceCode, serviceName, autoPay, zoneID); }
DESCRIBE(SCCorvoPayMonthFinished, SDKDataBase) { FIELDS(resultCode); }
DESCRIBE(CSCorvoPayGoodsItem, SDKDataBase) {
  FIELDS(product_id, payNum, price, zoneID, tokenType, goodsTokenUrl, developerPayload, isReceiptMode,
         cporder, offerId, pf);
}
DESCRIBE(SCCorvoPayGoodsItemFinished, SDKDataBase) { FIELDS(resultCode); }
DESCRIBE(CSCorvoGetInfo, SDKDataBase) { FIELDS(reqType); }
DESCRIBE(SCCorvoGetInfoFinished, SDKDataBase) {
  FIELDS(ret, rate, begin_time, end_time, repeated, firstsave_present_count, mp_info, product_list, mall_url,
         result_url, first_save_flag);
}
DESCRIBE(CSCorvoGetLocalPrice, SDKDataBase) { FIELDS(channel, product_list); }
DESCRIBE(SCCorvoGetLocalPriceFinished, SDKDataBase) {
  FIELDS(ret, msg, productInfo, productId, price, currency, microprice);
}

DESCRIBE(CSBrenqUnsubscribe, SDKDataBase) { FIELDS(url); }
DESCRIBE(SCBrenqUnsubscribeComplete, SDKDataBase) { FIELDS(MsgType, MsgJsonData); }
