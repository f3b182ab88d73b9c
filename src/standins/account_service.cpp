#include "standins/account_service.h"

#include <fmt/core.h>

#include "base/json_tree.h"
#include "standins/sdk_common.h"

using namespace SdkCommon;
using Json = platform::JsonTree;

namespace {

constexpr char kRoute[] = "/index.php/";

HttpServer::Reply Accept(const Json& data = Json::object()) {
  return AsReply({{"s", 1}, {"m", ""}, {"d", data}});
}
HttpServer::Reply Refuse(const char* message) { return AsReply({{"s", 0}, {"m", message}}); }

HttpServer::Reply Balance(const HttpServer::Request& request) {
  const bool genuine =
      request.Parameter("sign") == Md5(std::string(request.Parameter("open_id")) + Key("accountKey"));
  return genuine ? Accept({{"money", 1280}}) : Refuse("签名错误");
}

}  // namespace

AccountService::AccountService(HttpServer& server) : server_(server) {
  server_.Route(kRoute, [this](const Request& request) { return Answer(request); });
}

AccountService::~AccountService() { server_.Unroute(kRoute); }

HttpServer::Reply AccountService::Answer(const Request& request) {
  const std::string_view operation = std::string_view(request.path).substr(sizeof kRoute - 1);
  const std::string phone(request.Parameter("phone"));
  if (operation == "QvAccount/login") return Login(request);
  if (operation == "QvAccount/code") return codesSent_.insert(phone), Accept();
  if (operation == "QvAccount/regbyacc")
    return SetPassword(request, std::string(request.Parameter("account")), true);
  if (operation == "QvAccount/getpwdbyphone") return SetPassword(request, phone, false);
  if (operation == "QvAccount/getmoney") return Balance(request);
  if (operation == "pay/createOrder") return CreateOrder(request);
  if (operation == "pay/genOrder") return PreparePayment(request);
  return {.status = 404};
}

std::string AccountService::PasswordOf(const std::string& phone) const {
  const auto set = passwords_.find(phone);
  return set != passwords_.end() ? set->second : Stock("accounts").value(phone, "");
}

HttpServer::Reply AccountService::Login(const Request& request) {
  const std::string phone(request.Parameter("acc")), password = PasswordOf(phone);
  if (password.empty() || password != request.Parameter("pwd")) return Refuse("账号或密码错误");
  const std::string uid = Md5(phone).substr(0, 8);
  return Accept({{"user_id", uid}, {"token", ChannelToken(uid)}});
}

HttpServer::Reply AccountService::SetPassword(const Request& request, const std::string& phone, bool isNew) {
  if (PasswordOf(phone).empty() != isNew) return Refuse(isNew ? "账号已存在" : "账号不存在");
  const std::string_view code = request.Parameter("code");
  if (code.size() != 4 || !phone.ends_with(code) || !codesSent_.erase(phone)) return Refuse("验证码错误");
  passwords_[phone] = request.Parameter("pwd");
  return Accept();
}

HttpServer::Reply AccountService::CreateOrder(const Request& request) {
  const std::string id = fmt::format("charge-{}", orders_.size() + 1);
  orders_[id] = request.Parameter("real_money");
  return AsReply({{"status", 1}, {"data", {{"cp_order", id}, {"amount", orders_[id]}}}});
}

HttpServer::Reply AccountService::PreparePayment(const Request& request) const {
  const auto order = orders_.find(std::string(request.Parameter("cp_order")));
  if (order == orders_.end() || order->second != request.Parameter("money")) return AsReply({{"status", 0}});
  const std::string proof = Md5(order->first);
  const Json forMessenger{{"appid", "demo"},    {"partnerid", 1}, {"prepayid", proof}, {"package", "demo"},
                          {"noncestr", "once"}, {"timestamp", 1}, {"sign", Md5(proof)}};
  return AsReply(
      {{"status", 1}, {"data", request.Parameter("channel") == "yb" ? forMessenger : Json(proof)}});
}
