#include "sdk/client/role_and_payment.h"

#include <fmt/core.h>

#include "base/each.h"

namespace VandSpace {
namespace {

std::string_view Shown(const platform::Text& text) { return text ? text.View() : "null"; }
int Shown(int number) { return number; }
Dictionary Json(const platform::Text& text) { return text ? Dictionary(text.View()) : Dictionary(); }

}  // namespace

#define LINE(field) text += fmt::format(#field ": {}\n", Shown(field));

std::string VandRoleInfo::ToString() const {
  std::string text;
  PX_EACH(LINE, RoleId, RoleLevel, RoleName, ServerId, ServerName, VipLevel, Power, CreateRoleTime, Extra,
          ReportType, MoneyNum, Profession, ProfessionID, Gender, PartyID, PartyName, PartyRoleID,
          PartyRoleName, FriendList);
  return text;
}

std::string VandPayInfo::ToString() const {
  std::string text, entries;
  PX_EACH(LINE, CpOrderId, CpExtra, BuyNum, CoinNum, OrderId, Price, Currency, Id, ProductId, ProductName,
          ProductDesc, Ratio);
  for (const auto& [key, value] : Extension.items()) {
    entries += fmt::format("{}{}: {}", entries.empty() ? "" : ", ", key, TextOf(value));
  }
  return text + fmt::format("Extension: {}\nRoleInfo: {}\n", entries.empty() ? "null" : entries,
                            RoleInfo ? RoleInfo->ToString() : "null");
}

#undef LINE

std::string VandUtils::encodePayParams(const VandPayInfo& data, const Dictionary& productDic) {
  const VandRoleInfo& role = data.RoleInfo.value();
  return JsonOf({{"id", Json(data.Id)},
                 {"productId", Json(data.ProductId)},
                 {"productName", Json(data.ProductName)},
                 {"productDesc", Json(data.ProductDesc)},
                 {"price", data.Price},
                 {"buyNum", data.BuyNum},
                 {"coinNum", data.CoinNum},
                 {"serverId", Json(role.ServerId)},
                 {"serverName", Json(role.ServerName)},
                 {"roleId", Json(role.RoleId)},
                 {"roleName", Json(role.RoleName)},
                 {"roleLevel", Json(role.RoleLevel)},
                 {"vip", Json(role.VipLevel)},
                 {"orderId", Json(data.OrderId)},
                 {"cpExtra", Json(data.CpExtra)},
                 {"extension", data.Extension},
                 {"productInfo", JsonOf(productDic)}});
}

std::string VandUtils::encodeGameData(const VandRoleInfo& data) {
  return JsonOf({{"dataType", data.ReportType},
                 {"roleId", Json(data.RoleId)},
                 {"roleName", Json(data.RoleName)},
                 {"roleLevel", Json(data.RoleLevel)},
                 {"serverId", Json(data.ServerId)},
                 {"serverName", Json(data.ServerName)},
                 {"moneyNum", data.MoneyNum},
                 {"vip", Json(data.VipLevel)},
                 {"power", Json(data.Power)},
                 {"createRoleTime", Json(data.CreateRoleTime)},
                 {"professionId", Json(data.ProfessionID)},
                 {"profession", Json(data.Profession)},
                 {"gender", Json(data.Gender)},
                 {"partyId", Json(data.PartyID)},
                 {"partyName", Json(data.PartyName)},
                 {"partyRoleId", Json(data.PartyRoleID)},
                 {"partyRoleName", Json(data.PartyRoleName)},
                 {"friends", Json(data.FriendList)}});
}

}  // namespace VandSpace
