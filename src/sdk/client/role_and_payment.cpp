/*
 * Converts role and payment data between fields and text. Read fills a role through a lookup
 * function, the ToString methods write one "name: value" line per field, and the two encode
 * functions build JSON with key names of their own. Macros run over lists of fields and take each
 * label or key from the field's name, so renaming a field there changes the text that is read or
 * written.
 */
#include "sdk/client/role_and_payment.h"

#include <fmt/core.h>

#include "base/each.h"
#include "base/json_tree.h"

namespace VandSpace {
namespace {

// A null text prints as "null", which keeps it apart from an empty one. The overload for int lets
// LINE take both kinds of field.
std::string_view Shown(const platform::Text& text) { return text ? text.View() : "null"; }
int Shown(int number) { return number; }

}  // namespace

VandRoleInfo VandRoleInfo::Read(const std::function<std::string(std::string_view key)>& textOf) {
  VandRoleInfo role;
// READ(RoleId) becomes role.RoleId = textOf("RoleId"), so the keys must match the field names
// exactly.
#define READ(field) role.field = textOf(#field);
  PX_EACH(READ, RoleId, RoleName, RoleLevel, ServerId, ServerName, VipLevel, Power, CreateRoleTime, Extra);
#undef READ
  // Apart from the list because it is a number. Fields not named in this method, such as
  // ReportType and Gender, keep their defaults.
  role.MoneyNum = IntegerOf(textOf("MoneyNum"));
  return role;
}

// Appends to whatever variable is called `text` where it is used; a RoleId of 42 adds "RoleId: 42"
// and a line break.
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
  // Joins the entries with commas, so a = x and b = y give "a: x, b: y". A missing extension and
  // an empty one both print as "null".
  if (Extension)
    for (const auto& [key, value] : Extension->items())
      entries += fmt::format("{}{}: {}", entries.empty() ? "" : ", ", key, TextOf(value));
  return text + fmt::format("Extension: {}\nRoleInfo: {}\n", entries.empty() ? "null" : entries,
                            RoleInfo ? RoleInfo->ToString() : "null");
}

#undef LINE

// Needs RoleInfo, since value() throws without it. `extension` goes in as a nested value but
// `productInfo` as JSON text, so a reader has to parse that one a second time.
std::string VandUtils::encodePayParams(const VandPayInfo& data, const Dictionary& productDic) {
  const VandRoleInfo& role = data.RoleInfo.value();
  return JsonOf({{"id", ValueOf(data.Id)},
                 {"productId", ValueOf(data.ProductId)},
                 {"productName", ValueOf(data.ProductName)},
                 {"productDesc", ValueOf(data.ProductDesc)},
                 {"price", data.Price},
                 {"buyNum", data.BuyNum},
                 {"coinNum", data.CoinNum},
                 {"serverId", ValueOf(role.ServerId)},
                 {"serverName", ValueOf(role.ServerName)},
                 {"roleId", ValueOf(role.RoleId)},
                 {"roleName", ValueOf(role.RoleName)},
                 {"roleLevel", ValueOf(role.RoleLevel)},
                 {"vip", ValueOf(role.VipLevel)},
                 {"orderId", ValueOf(data.OrderId)},
                 {"cpExtra", ValueOf(data.CpExtra)},
                 {"extension", data.Extension ? *data.Extension : Dictionary()},
                 {"productInfo", JsonOf(productDic)}});
}

// Several keys differ from their fields: ReportType is sent as dataType, VipLevel as vip and
// FriendList as friends. Renaming a field leaves these keys as they are.
std::string VandUtils::encodeGameData(const VandRoleInfo& data) {
  return JsonOf({{"dataType", data.ReportType},
                 {"roleId", ValueOf(data.RoleId)},
                 {"roleName", ValueOf(data.RoleName)},
                 {"roleLevel", ValueOf(data.RoleLevel)},
                 {"serverId", ValueOf(data.ServerId)},
                 {"serverName", ValueOf(data.ServerName)},
                 {"moneyNum", data.MoneyNum},
                 {"vip", ValueOf(data.VipLevel)},
                 {"power", ValueOf(data.Power)},
                 {"createRoleTime", ValueOf(data.CreateRoleTime)},
                 {"professionId", ValueOf(data.ProfessionID)},
                 {"profession", ValueOf(data.Profession)},
                 {"gender", ValueOf(data.Gender)},
                 {"partyId", ValueOf(data.PartyID)},
                 {"partyName", ValueOf(data.PartyName)},
                 {"partyRoleId", ValueOf(data.PartyRoleID)},
                 {"partyRoleName", ValueOf(data.PartyRoleName)},
                 {"friends", ValueOf(data.FriendList)}});
}

}  // namespace VandSpace
