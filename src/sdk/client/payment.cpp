// VandSDKImpl's payment and role reports.
#include <fmt/core.h>

#include <utility>

#include "base/log.h"
#include "base/secrets.h"
#include "platform/device/device.h"
#include "sdk/client/cache.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"
#include "sdk/client/utils.h"

using namespace VandSpace::VandTextCode;

namespace VandSpace {
namespace {

// Turns the server's status for a refused order into the text for the game: 1101 gives
// PAY_FAIL_16, and a status outside the table gives CREATE_ORDER_FAIL.
std::string_view RefusalOf(int status) {
  constexpr std::pair<int, std::string_view> kRefusals[] = {{1000, REAL_NAME_INCOMPLETE},
                                                            {1001, LOGIN_DISABLE},
                                                            {1100, PAY_FAIL_8},
                                                            {1101, PAY_FAIL_16},
                                                            {1102, PAY_FAIL_18}};
  for (const auto& [known, text] : kRefusals)
    if (known == status) return text;
  return CREATE_ORDER_FAIL;
}

// The exception's own words go only to the log; the game gets the general text.
void FailOrder(const Ticket& ticket, const std::exception& error) {
  platform::LogMasked(error.what(), platform::LogKind::Error);
  ReportResult(ticket, VandSDKCode::Pay_Fail, CREATE_ORDER_FAIL);
}

// Parses the cached list anew on each call and returns a copy, so the result stays valid when the
// cache changes. If an id occurs twice, the first entry wins.
Dictionary FindProduct(std::string_view id) {  // null when there is none
  const std::string& list = VandSDKCache::Get().Product_List;
  if (VandUtils::IsBlank(id) || list.empty()) return nullptr;
  for (const Dictionary& product : ParseJson(list))
    if (product.contains("id") && TextOf(product["id"]) == id) return product;
  return nullptr;
}

// Price, names and currency come from the shop's list and replace whatever the caller put there. A
// missing key throws, and Pay's handler then fails the order.
void FillFromProduct(VandPayInfo& payInfo, const Dictionary& product) {
  payInfo.Price = IntegerOf(product.at("price"));
  payInfo.ProductId = TextOf(product.at("product_id"));
  payInfo.ProductName = TextOf(product.at("name"));
  payInfo.ProductDesc = TextOf(product.at("desc"));
  payInfo.Currency = TextOf(product.at("currency"));
}

// Takes `extension` by value because it adds the device id to it, then sends it as JSON text
// inside the fields. A payment without RoleInfo throws at value(), which OrderNext catches and
// reports as a failed order.
Dictionary OrderFields(const VandPayInfo& payInfo, Dictionary extension) {
  const VandSDKCache& cache = VandSDKCache::Get();
  const VandRoleInfo& role = payInfo.RoleInfo.value();
  extension["vand_phone_device"] = platform::Device().uniqueId;
  return VandUtils::DeleteEmpty({{"server_id", ValueOf(role.ServerId)},
                                 {"server_name", ValueOf(role.ServerName)},
                                 {"vand_uid", cache.vand_uid},
                                 {"channel_uid", cache.channel_uid},
                                 {"id", ValueOf(payInfo.Id)},
                                 {"product_name", ValueOf(payInfo.ProductName)},
                                 {"product_desc", ValueOf(payInfo.ProductDesc)},
                                 {"price", payInfo.Price},
                                 {"currency", ValueOf(payInfo.Currency)},
                                 {"cp_orderid", ValueOf(payInfo.CpOrderId)},
                                 {"cp_extra", ValueOf(payInfo.CpExtra)},
                                 {"role_id", ValueOf(role.RoleId)},
                                 {"role_name", ValueOf(role.RoleName)},
                                 {"sdk_extension", JsonOf(extension)}});
}

}  // namespace

// One payment on its way: it waits in `payments`, is held by the order request's callbacks,
// returns to the front of the queue and then goes to the channel. `isOrdered` tells the two passes
// through Advance apart. `payer` is weak, so it expires when the account ends, and an empty one
// counts as expired from the start.
struct VandSDKImpl::Payment {
  VandPayInfo vandPayInfo;
  Ticket ticket;
  std::weak_ptr<const Account> payer;
  Dictionary productDic;
  bool isOrdered = false;
};

void VandSDKImpl::Pay(VandPayInfo payInfo) {
  // Taken at the call and not when the debounced lambda runs, so the payment stays tied to the
  // account that asked for it.
  const std::weak_ptr<const Account> payer =
      IsAccountTold() ? CurrentAccount() : std::weak_ptr<const Account>();
  const auto pay = [this, payInfo, ticket = Ticket(VandSDKCode::Pay_Suc), payer] {
    const auto payment = std::make_shared<Payment>(Payment{payInfo, ticket, payer});
    try {
      // Only queues the payment; OrderNext is what sends it on.
      if (FindProductOf(*payment)) payments.push_back(payment);
    } catch (const std::exception& error) {
      FailOrder(ticket, error);
    }
  };
  payDebounce.Execute(pay, 0);
}

// Before the payment waits for others, since the shop may get new prices meanwhile.
bool VandSDKImpl::FindProductOf(Payment& payment) {
  Log::i(fmt::format("Pay {}", payment.vandPayInfo.Id.View()));
  if (!vandSDK) return false;
  // The product is looked up before the login is checked, so an unknown id gives PRODUCT_INVALID
  // even when nobody is logged in.
  payment.productDic = FindProduct(payment.vandPayInfo.Id);
  if (payment.productDic.is_null()) {
    Log::e("支付失败，商品id不存在");
    OnResult(payment.ticket, VandSDKCode::Pay_Fail, PRODUCT_INVALID);
    return false;
  }
  FillFromProduct(payment.vandPayInfo, payment.productDic);
  if (!payment.payer.expired()) return true;
  OnResult(payment.ticket, VandSDKCode::Pay_Fail, NEED_LOGIN);
  return false;
}

// Sends queued payments on, with at most one order request open at a time. `ordering` points
// weakly at the payment whose request is out. The loop ends once a request holds its payment, and
// goes on at once when Advance has finished with one.
void VandSDKImpl::OrderNext() {
  // An order for an account that has ended would only hold up the next account's payments.
  if (const auto ordered = ordering.lock(); ordered && ordered->payer.expired()) {
    ordering.reset();
    OnResult(ordered->ticket, VandSDKCode::Pay_Fail, PAY_CANCEL);
  }
  while (ordering.expired() && !payments.empty()) {
    // While a login still waits for the server, the payments keep their places in the queue.
    if (const auto open = login.lock(); open && open->awaitsServer) return;
    // Taken off the queue before Advance, so code reached from there may change the queue. The
    // pointer lives for this pass only: if nothing else holds the payment afterwards, `ordering`
    // expires and the loop can continue.
    const std::shared_ptr<Payment> payment = std::move(payments.front());
    payments.pop_front();
    try {
      Advance(payment);
    } catch (const std::exception& error) {
      FailOrder(payment->ticket, error);
    }
  }
}

// Runs twice for a payment that succeeds: first to create the order, then, with `isOrdered` set,
// to hand it to the channel. The payer is checked both times, as the account may end in between.
void VandSDKImpl::Advance(const std::shared_ptr<Payment>& payment) {
  if (payment->payer.expired()) {
    // With nobody logged in now the game is told to log in; if another account has taken over, the
    // payment is cancelled instead.
    return OnResult(payment->ticket, VandSDKCode::Pay_Fail,
                    CurrentAccount().expired() ? NEED_LOGIN : PAY_CANCEL);
  }
  if (!payment->isOrdered) return CreateVandOrder(payment);
  AskChannel(payment->ticket, VandSDKCode::Pay_Fail, PAY_FAIL,
             [&](IChannel& channel) { channel.Pay(payment->vandPayInfo, payment->productDic); });
}

void VandSDKImpl::Pay(std::string_view jsonData) {
  const Dictionary payment = ParseObject(jsonData);
  const auto text = [&](std::string_view key) { return VandUtils::GetValueFromDic(payment, key); };
  // Price and product names are not read from the JSON, since FillFromProduct supplies them.
  // RoleInfo is JSON text within the JSON and is parsed by itself.
  Pay({.CpOrderId = text("CpOrderId"),
       .CpExtra = text("CpExtra"),
       .BuyNum = 1,
       .CoinNum = IntegerOf(text("CoinNum")),
       .Id = text("Id"),
       .RoleInfo = EncodeRoleInfo(text("RoleInfo"), false)});
}

// Only the request holds the payment: however it ends, `ordering` expires and the next may go.
void VandSDKImpl::CreateVandOrder(const std::shared_ptr<Payment>& payment) {
  const auto onSuc = [payment](std::string_view result) { GetInstance().OnCreateOrderSuc(result, payment); };
  const auto onError = [payment](std::string_view error) {
    Log::i(fmt::format("Pay failed{}", error));
    ReportResult(payment->ticket, VandSDKCode::Pay_Fail, error);
  };
  Dictionary fields = OrderFields(payment->vandPayInfo, vandSDK->GetSDKExtension());
  // Set after the fields are built, so a throw there leaves no order marked as open, and before
  // the post, so OnCreateOrderSuc can clear it.
  ordering = payment;
  VandNetwork::Instance()->DoPost(VandSDKUrls::Get().Create_Order_Url, std::move(fields), onSuc, onError,
                                  true, true);
}

void VandSDKImpl::OnCreateOrderSuc(std::string_view result, const std::shared_ptr<Payment>& payment) {
  // OrderNext may have answered this ticket with PAY_CANCEL while the request was out; a reply
  // that finds it closed must not queue the payment again.
  if (!payment->ticket.IsOpen()) return;
  const VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) return OnResult(payment->ticket, VandSDKCode::Pay_Fail, RefusalOf(reply.Status));
  try {
    payment->vandPayInfo.OrderId = OrderIdOf(reply.Data.at("order_id"));
    const Dictionary& extension = reply.Data.at("extension");
    // An extension that is present but not an object becomes null; a missing key throws and fails
    // the order.
    payment->vandPayInfo.Extension =
        extension.is_object() ? std::make_shared<Dictionary>(extension) : nullptr;
  } catch (const std::exception& error) {
    return FailOrder(payment->ticket, error);
  }
  payment->isOrdered = true;
  // Goes to the front, so an ordered payment reaches the channel before later ones ask for orders.
  payments.push_front(payment);
  // The running callback still holds the payment, so `ordering` would not expire by itself yet and
  // OrderNext's loop would not start.
  ordering.reset();
  OrderNext();
}

void VandSDKImpl::ReportRoleInfo(const VandRoleInfo& roleInfo) {
  Log::i("ReportRoleInfo");
  const int type = roleInfo.ReportType;
  // Only these three kinds go to dataSDK, and only with an account the game knows of; the channel
  // is asked to take every report.
  const bool changed = type == VandRoleInfo::CREATE_ROLE || type == VandRoleInfo::LEVEL_UP ||
                       type == VandRoleInfo::REFRESH_INFO;
  if (dataSDK && changed && IsAccountTold()) dataSDK->ReportRoleInfoToGameServer(roleInfo);
  AskChannel(Ticket(VandSDKCode::Report_Game_Role_Info_Suc), VandSDKCode::Report_Game_Role_Info_Fail, "",
             [&](IChannel& channel) { channel.ReportRoleInfoToChannel(roleInfo); });
}

void VandSDKImpl::ReportRoleInfo(std::string_view jsonData) {
  ReportRoleInfo(EncodeRoleInfo(jsonData, true));
}

VandRoleInfo VandSDKImpl::EncodeRoleInfo(std::string_view jsonData, bool isReport) {
  const Dictionary fields = ParseObject(jsonData);
  const auto text = [&](std::string_view key) { return VandUtils::GetValueFromDic(fields, key); };
  VandRoleInfo role = VandRoleInfo::Read(text);
  // Outside a report the type keeps its default, even if the JSON has one.
  if (isReport) role.ReportType = IntegerOf(text("ReportType"));
  return role;
}

}  // namespace VandSpace
