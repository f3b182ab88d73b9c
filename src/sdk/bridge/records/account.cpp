/*
 * Lists, for each record of account.h, its base and its fields, which is what the code behind
 * base/type.h gets to know of the struct. The names are the members' own, in the order of their
 * declaration, so a member that is added or renamed in the header needs the same change here. A
 * record with an empty body carries no data; its type alone is the message.
 */
#include "sdk/bridge/records/account.h"

#include "base/type.h"

DESCRIBE(CSQNLoginEx, SDKDataBase) { FIELDS(serverSid, Flags); }
// Described on its own because SCQNLoginEx holds it as the nested field `info`.
DESCRIBE(LoginInfoData, SDKDataBase) {
  FIELDS(fangchenmi_switch, fangchenmi_flag, crc, fangchenmi_block, realname_switch);
}
DESCRIBE(SCQNLoginEx, SDKDataBase) { FIELDS(vand_uid, channel_uid, info, game_id); }
// No fields, so a failed login gives no reason here, unlike SCQNGetMaintainNoticeFail with its
// errorMessage.
DESCRIBE(SCQNLoginFail, SDKDataBase) {}
DESCRIBE(CSQNLoginServer, SDKDataBase) { FIELDS(serverSid); }
DESCRIBE(SCQNLoginServer, SDKDataBase) {
  FIELDS(game_login_url, vand_uid, server_id, channel_id, fangchenmi_switch, fangchenmi_flag, crc);
}
DESCRIBE(SCQNLoginServerFail, SDKDataBase) {}
DESCRIBE(CSQNLoginOut, SDKDataBase) {}
DESCRIBE(SCQNLoginOut, SDKDataBase) {}
DESCRIBE(SCQNLoginOutCancel, SDKDataBase) {}
DESCRIBE(CSQNGetMaintainNotice, SDKDataBase) { FIELDS(languageCode); }
DESCRIBE(SCQNGetMaintainNotice, SDKDataBase) { FIELDS(json); }
DESCRIBE(SCQNGetMaintainNoticeFail, SDKDataBase) { FIELDS(errorMessage); }
DESCRIBE(CSQNGetServerList, SDKDataBase) { FIELDS(getRoleInfo); }
// An element of server_list in SCQNGetServerList.
DESCRIBE(ServerListData, SDKDataBase) {
  FIELDS(server_id, server_name, is_hot, is_new, is_maintenance, maintenance_notice, open_server_time,
         is_open, game_server_id);
}
DESCRIBE(RoleInfoData, SDKDataBase) {
  FIELDS(role_id, role_name, role_level, server_id, server_name, time, extra);
}
// Nests a whole RoleInfoData, so the role's fields sit one level below server_id.
DESCRIBE(RoleInfoListData, SDKDataBase) { FIELDS(server_id, roleInfoData); }
DESCRIBE(SCQNGetServerList, SDKDataBase) {
  FIELDS(server_list, rnd_num, role_info_list, recent_login_server_list);
}
DESCRIBE(SCQNGetServerListFail, SDKDataBase) {}
DESCRIBE(CSQNAccountCancellation, SDKDataBase) {}
DESCRIBE(CSQNSetBaseLoginUrl, SDKDataBase) { FIELDS(baseLoginUrl); }
DESCRIBE(CSQNGetChannelType, SDKDataBase) {}
DESCRIBE(SCQNGetChannelType, SDKDataBase) { FIELDS(channelType); }
DESCRIBE(SCQNSDkPushNotice, SDKDataBase) { FIELDS(canSkip, preSignIn, title, content); }
DESCRIBE(CSQNContinueProceed, SDKDataBase) {}

DESCRIBE(CSQNGetGoodsList, SDKDataBase) { FIELDS(vandLangCode); }
// Both id and product_id are listed; they are separate fields, and neither stands for the other.
DESCRIBE(ProductDataList, SDKDataBase) { FIELDS(id, type, lang_code, product_id, name, desc, price, amount); }
DESCRIBE(SCQNGetGoodsList, SDKDataBase) { FIELDS(product_list); }
DESCRIBE(SCQNGetGoodsListFail, SDKDataBase) {}
DESCRIBE(CSQNGetGoodsListPro, SDKDataBase) {}
DESCRIBE(SCQNGetGoodsListPro, SDKDataBase) { FIELDS(goodListPro); }
DESCRIBE(CSQNBuy, SDKDataBase) { FIELDS(json); }
DESCRIBE(SCQNBuy, SDKDataBase) {}
DESCRIBE(SCQNBuyFail, SDKDataBase) {}
DESCRIBE(SCQNGetChangeOrder, SDKDataBase) { FIELDS(order); }
DESCRIBE(SCQNPaySuccess, SDKDataBase) { FIELDS(content); }
DESCRIBE(SCQNPayFailed, SDKDataBase) { FIELDS(ErrorCode); }

// The same seven names as in CSQNCreateRole below. The two lists are independent, so a new field
// for both must be entered twice.
DESCRIBE(CSQNGameRoleInfo, SDKDataBase) {
  FIELDS(roleId, roleName, roleLevel, zoneId, zoneName, createRoletime, extra);
}
// Capitalised throughout, unlike the other role records: RoleId here, roleId in CSQNGameRoleInfo,
// role_uid in CSQNUpdateroleInfo.
DESCRIBE(CSQNUpRoleData, SDKDataBase) {
  FIELDS(ReportType, RoleId, RoleName, RoleLevel, ServerId, ServerName, VipLevel, Power, MoneyNum,
         CreateRoleTime, Extra);
}
// Has the same single field as SCQNUpRoleDataFail; only the type tells success from failure.
DESCRIBE(SCQNUpRoleDataSuc, SDKDataBase) { FIELDS(data); }
DESCRIBE(SCQNUpRoleDataFail, SDKDataBase) { FIELDS(data); }
DESCRIBE(CSQNCreateRole, SDKDataBase) {
  FIELDS(roleId, roleName, roleLevel, zoneId, zoneName, createRoletime, extra);
}
DESCRIBE(CSQNLevelUp, SDKDataBase) { FIELDS(level); }
DESCRIBE(CSQNUpdateroleInfo, SDKDataBase) { FIELDS(role_uid, role_name, ext); }
DESCRIBE(SCQNUpdateroleInfo, SDKDataBase) {}
DESCRIBE(CSQNUpdatelogintime, SDKDataBase) { FIELDS(role_uid); }
DESCRIBE(SCQNUpdatelogintime, SDKDataBase) {}

DESCRIBE(CSDunviWalletBalance, SDKDataBase) {}
// Used by both SCDunviWalletBalance and SCDunviGoodsMoneySuccess, so a change here reaches both
// answers.
DESCRIBE(DunviBalanceData, SDKDataBase) { FIELDS(paidAmount, freeAmount, currencyCode); }
DESCRIBE(SCDunviWalletBalance, SDKDataBase) { FIELDS(balance); }
DESCRIBE(CSDunviGoodsMoney, SDKDataBase) { FIELDS(goodsId, type); }
DESCRIBE(DunviGoodsData, SDKDataBase) { FIELDS(TWD, USD, HKD); }
DESCRIBE(SCDunviGoodsMoneySuccess, SDKDataBase) { FIELDS(goods, balance); }
DESCRIBE(SCDunviGoodsMoneyFailed, SDKDataBase) { FIELDS(errorCode, errorMessage); }
