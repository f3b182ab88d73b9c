// What the game hands to the SDK: a role report and a payment, and their forms for people and for Java.
// A text that was never set is null, in both forms too.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/array.h"
#include "sdk/client/dictionary.h"

namespace VandSpace {

struct VandRoleInfo {
  enum : int { SELECT_SERVER = 1, CREATE_ROLE, ENTER_GAME, LEVEL_UP, EXIT_GAME, REFRESH_INFO = 11 };

  platform::Text RoleId, RoleLevel, RoleName, ServerId, ServerName, VipLevel = "0", Power = "0";
  platform::Text CreateRoleTime, Extra;
  int ReportType = 0;  // from the enum above; 0: no report
  int MoneyNum = 0;
  platform::Text Profession = "", ProfessionID = "", Gender = "", PartyID = "", PartyName = "";
  platform::Text PartyRoleID = "", PartyRoleName = "", FriendList = "";

  // Reads the role that a game reports, each field by its name, without `ReportType`. Throws for a bad
  // `MoneyNum`.
  static VandRoleInfo Read(const std::function<std::string(std::string_view key)>& textOf);
  std::string ToString() const;
};

struct VandPayInfo {
  platform::Text CpOrderId, CpExtra;  // the game's own
  int BuyNum = 0, CoinNum = 0;
  platform::Text OrderId;  // given by the SDK server
  int Price = 0;  // in the currency's smallest unit
  platform::Text Currency;
  platform::Text Id;  // in the SDK's product list, from which price, currency and the next three are filled
  platform::Text ProductId, ProductName, ProductDesc;
  int Ratio = 0;
  std::shared_ptr<const Dictionary> Extension;  // for the channel, from the SDK server; may be null
  std::optional<VandRoleInfo> RoleInfo;

  std::string ToString() const;
};

namespace VandUtils {

std::string encodePayParams(const VandPayInfo& data, const Dictionary& productDic);  // throws without a role
std::string encodeGameData(const VandRoleInfo& data);

}  // namespace VandUtils
}  // namespace VandSpace
