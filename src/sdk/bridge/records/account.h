// Records and adapter interfaces of the commands about account, server list, roles and payment.
#pragma once

#include "sdk/bridge/records/record.h"

// ---- account and server list ----

struct CSQNLoginEx : SDKDataBase {
  std::string serverSid;
  int Flags = 0;
};
// The switch and the flag are numbers here but text in SCQNLoginServer under the same names, so
// they can't be copied across without conversion.
struct LoginInfoData : SDKDataBase {
  int fangchenmi_switch = 0, fangchenmi_flag = 0;
  std::string crc;
  int fangchenmi_block = 0, realname_switch = 0;
};
struct SCQNLoginEx : SDKDataBase {
  std::string vand_uid, channel_uid;
  // Held by value, so it is there even if nothing filled it: the numbers are then 0 and crc is
  // empty.
  LoginInfoData info;
  std::string game_id;
};
struct SCQNLoginFail : SDKDataBase {};
struct CSQNLoginServer : SDKDataBase {
  std::string serverSid;
};
// Mixes its types: server_id is text while channel_id is a number.
struct SCQNLoginServer : SDKDataBase {
  std::string game_login_url, vand_uid, server_id;
  int channel_id = 0;
  std::string fangchenmi_switch, fangchenmi_flag, crc;
};
struct SCQNLoginServerFail : SDKDataBase {};
struct CSQNLoginOut : SDKDataBase {};
struct SCQNLoginOut : SDKDataBase {};
struct SCQNLoginOutCancel : SDKDataBase {};
struct CSQNGetMaintainNotice : SDKDataBase {
  std::string languageCode;
};
struct SCQNGetMaintainNotice : SDKDataBase {
  // The notice is one string; the record doesn't split it into fields.
  std::string json;
};
struct SCQNGetMaintainNoticeFail : SDKDataBase {
  std::string errorMessage;
};
struct CSQNGetServerList : SDKDataBase {
  // False unless the caller sets it.
  bool getRoleInfo = false;
};
// server_id is text here, but a number in RoleInfoListData and in recent_login_server_list. To
// match a server with its roles, convert one side: "7" doesn't compare with 7.
struct ServerListData : SDKDataBase {
  std::string server_id, server_name;
  int is_hot = 0, is_new = 0, is_maintenance = 0;
  std::string maintenance_notice;
  int open_server_time = 0, is_open = 0;
  std::string game_server_id;
};
struct RoleInfoData : SDKDataBase {
  std::string role_id, role_name, role_level, server_id, server_name, time, extra;
};
// Holds one role, not a list, so two roles take two entries. The server's number appears twice, as
// an int here and as text inside roleInfoData.
struct RoleInfoListData : SDKDataBase {
  int server_id = 0;
  RoleInfoData roleInfoData;
};
struct SCQNGetServerList : SDKDataBase {
  std::vector<ServerListData> server_list;
  int rnd_num = 0;
  std::vector<RoleInfoListData> role_info_list;
  std::vector<int> recent_login_server_list;
};
struct SCQNGetServerListFail : SDKDataBase {};
struct CSQNAccountCancellation : SDKDataBase {};
struct CSQNSetBaseLoginUrl : SDKDataBase {
  std::string baseLoginUrl;
};
struct CSQNGetChannelType : SDKDataBase {};
struct SCQNGetChannelType : SDKDataBase {
  std::string channelType;
};
struct SCQNSDkPushNotice : SDKDataBase {
  // Both start as false, so a notice can't be skipped unless the message says so.
  bool canSkip = false, preSignIn = false;
  std::string title, content;
};
struct CSQNContinueProceed : SDKDataBase {};

// ---- goods and payment ----

struct CSQNGetGoodsList : SDKDataBase {
  std::string vandLangCode;
};
struct ProductDataList : SDKDataBase {
  std::string id, type, lang_code, product_id, name, desc;
  double price = 0, amount = 0;
};
struct SCQNGetGoodsList : SDKDataBase {
  // A single product in spite of the name, not a vector; code can't loop over it.
  ProductDataList product_list;
};
struct SCQNGetGoodsListFail : SDKDataBase {};
struct CSQNGetGoodsListPro : SDKDataBase {};
struct SCQNGetGoodsListPro : SDKDataBase {
  // One string, where SCQNGetGoodsList has a typed product.
  std::string goodListPro;
};
struct CSQNBuy : SDKDataBase {
  std::string json;
};
struct SCQNBuy : SDKDataBase {};
struct SCQNBuyFail : SDKDataBase {};
struct SCQNGetChangeOrder : SDKDataBase {
  std::string order;
};
struct SCQNPaySuccess : SDKDataBase {
  std::string content;
};
struct SCQNPayFailed : SDKDataBase {
  std::string ErrorCode;
};

// The methods bear the names of their records, so the parameter types need the leading `::` to
// mean the struct and not the method. SDKBrige::BindCommand binds an adapter to one command
// interface: a class that derives from both this and IQNLogin is served through only one of them.
struct IQNPay : IAdapter {
  virtual void CSQNGetGoodsList(int cmd, const ::CSQNGetGoodsList& data) = 0;
  virtual void CSQNBuy(int cmd, const ::CSQNBuy& data) = 0;
};

// ---- role reports ----

struct CSQNGameRoleInfo : SDKDataBase {
  std::string roleId, roleName, roleLevel, zoneId, zoneName, createRoletime, extra;
};
struct CSQNUpRoleData : SDKDataBase {
  // ReportType and MoneyNum are the numbers of this record; Power, RoleLevel and VipLevel are
  // text. A 32-bit MoneyNum ends at 2147483647, while the text fields have no such limit.
  int ReportType = 0;
  std::string RoleId, RoleName, RoleLevel, ServerId, ServerName, VipLevel, Power;
  int MoneyNum = 0;
  std::string CreateRoleTime, Extra;
};
struct SCQNUpRoleDataSuc : SDKDataBase {
  std::string data;
};
struct SCQNUpRoleDataFail : SDKDataBase {
  std::string data;
};
struct CSQNCreateRole : SDKDataBase {
  // The same members as CSQNGameRoleInfo, but an unrelated type: neither converts to the other.
  std::string roleId, roleName, roleLevel, zoneId, zoneName, createRoletime, extra;
};
struct CSQNLevelUp : SDKDataBase {
  // Text, so "10" sorts before "9" unless it is converted first.
  std::string level;
};
struct CSQNUpdateroleInfo : SDKDataBase {
  std::string role_uid, role_name, ext;
};
struct SCQNUpdateroleInfo : SDKDataBase {};
struct CSQNUpdatelogintime : SDKDataBase {
  std::string role_uid;
};
struct SCQNUpdatelogintime : SDKDataBase {};

// CSQNLogin takes a CSQNLoginEx; the other methods share their record's name. Of the role reports
// only CSQNUpRoleData has an operation here. All methods are pure, so an adapter must implement
// each of them, even those it can't serve.
struct IQNLogin : IAdapter {
  virtual void CSQNLogin(int cmd, const ::CSQNLoginEx& data) = 0;
  virtual void CSQNLoginServer(int cmd, const ::CSQNLoginServer& data) = 0;
  virtual void CSQNLoginOut(int cmd, const ::CSQNLoginOut& data) = 0;
  virtual void CSQNGetMaintainNotice(int cmd, const ::CSQNGetMaintainNotice& data) = 0;
  virtual void CSQNGetServerList(int cmd, const ::CSQNGetServerList& data) = 0;
  virtual void CSQNUpRoleData(int cmd, const ::CSQNUpRoleData& data) = 0;
};

// ---- wallet of the overseas edition ----

struct CSDunviWalletBalance : SDKDataBase {};
struct DunviBalanceData : SDKDataBase {
  // Whole numbers that count only together with the currencyCode of the same entry.
  int paidAmount = 0, freeAmount = 0;
  std::string currencyCode;
};
struct SCDunviWalletBalance : SDKDataBase {
  std::vector<DunviBalanceData> balance;
};
struct CSDunviGoodsMoney : SDKDataBase {
  std::string goodsId, type;
};
// One text field per currency, so a further currency needs a new member here and in the FIELDS
// list of account.cpp.
struct DunviGoodsData : SDKDataBase {
  std::string TWD, USD, HKD;
};
struct SCDunviGoodsMoneySuccess : SDKDataBase {
  DunviGoodsData goods;
  std::vector<DunviBalanceData> balance;
};
// errorCode is text, and spelled with a small e, unlike ErrorCode in SCQNPayFailed.
struct SCDunviGoodsMoneyFailed : SDKDataBase {
  std::string errorCode, errorMessage;
};
