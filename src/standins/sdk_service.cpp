#include "standins/sdk_service.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>

#include "base/files.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/disk.h"
#include "platform/device/packaged_files.h"
#include "standins/sdk_common.h"

using namespace SdkCommon;
using Json = platform::JsonTree;
using Request = HttpServer::Request;

namespace {

constexpr const char* kRoutes[] = {"/api/", "/roles/", "/patches/", "/analytics", "/partners/"};

struct Refusal {
  const char* msg;
};
void Need(bool holds, const char* msg) {
  if (!holds) throw Refusal{msg};
}

std::string Field(const Request& request, std::string_view name) {
  return std::string(request.Parameter(name));
}
std::string AccountOf(std::string_view channelUid) { return "v" + std::string(channelUid); }
std::string TokenOf(std::string_view account) { return Md5("account " + std::string(account)); }

void CheckSignature(const Request& request, std::initializer_list<std::string_view> sortedKeys) {
  std::string text;
  for (const std::string_view key : sortedKeys)
    text += fmt::format("{}{}={}", text.empty() ? "" : "&", key, request.Parameter(key));
  Need(request.Parameter("sign") == Md5(text + Key("realNameKey")), "wrong signature");
}

Json Find(const Json& list, const char* key, std::string_view value) {  // null if no entry matches
  const auto found = std::ranges::find_if(list, [&](const Json& entry) { return entry.at(key) == value; });
  return found == list.end() ? Json() : *found;
}

Json Servers() {
  const Json header = Stock("server_header");
  Json servers = Json::array();
  for (const Json& row : Stock("server_list")) {
    Json& server = servers.emplace_back();
    for (std::size_t i = 0; i < row.size(); ++i) server[header.at(i).get<std::string>()] = row[i];
  }
  return servers;
}

}  // namespace

// Each operation gives the reply's data, or throws its refusal.
class SdkService::Desk {
 public:
  explicit Desk(std::string origin) : origin_(std::move(origin)) {}
  HttpServer::Reply Answer(const Request& request);
  void KeepAccounts(std::string file);

  Rules rules;
  std::string extraData = R"({"HotResCfg":"{\"data\":{}}"})";
  std::string gameUrl = "http://game.invalid/login";
  std::vector<Request> requests;
  std::vector<std::string> paid;
  std::vector<std::string> events;

 private:
  struct Order {
    Json product;
    std::string account;
  };
  enum Access { Anybody, LoggedIn };
  struct Operation {
    std::string_view name;  // the path, or its part after the channel
    std::string_view key;  // names its address in the reply to "init"
    Access access;
    Json (Desk::*serve)(const Request&);
  };
  static const Operation kOperations[];

  std::string Address(std::string_view operation, const Request& beside) const;
  Json& Account(const std::string& id);
  Json& AccountFor(const Request& request) { return Account(Field(request, "vand_uid")); }
  HttpServer::Reply Serve(const Request& request, const Operation& operation);
  void Note(const Request& request);
  HttpServer::Reply TakeEvents(const Request& request);
  void SaveAccounts();

  Json Addresses(const Request& request);
  Json Extra(const Request&) { return platform::ParseJsonTree(extraData); }
  Json Updates(const Request&);
  Json Notices(const Request& request) { return {{"notice_list", Worded(Stock("notices"), request)}}; }
  Json Login(const Request& request);
  Json RealName(const Request& request);
  Json RealNameStatus(const Request& request);
  Json Delete(const Request& request) { return accounts_.erase(Field(request, "vand_uid")), Json::object(); }
  Json ServerList(const Request&);
  Json ServerState(const Request& request);
  Json CharNums(const Request& request);
  Json LoginServer(const Request& request);
  Json Roles(const Request& request);
  Json NoteLogin(const Request& request);
  Json NoteRole(const Request& request);
  Json Unbind(const Request& request);
  Json Products(const Request& request) { return {{"product_list", Worded(Stock("products"), request)}}; }
  Json CreateOrder(const Request& request);
  Json Payback(const Request& request);
  Json NotePaid(const Request& request);
  Json BoughtGold(const Request& request);

  static Json Worded(Json list, const Request& request);
  Json Verdict(const Request& request);
  void Pay(std::string_view order);

  const std::string origin_;
  Json accounts_ = Json::object();  // by their ids
  std::string accountsFile_;  // empty: they are not kept
  Json savedAccounts_ = Json::object();  // what it holds
  std::set<std::string> submitted_;  // accounts that have given a name
  std::map<std::string, Order, std::less<>> orders_;  // unpaid
  int ordered_ = 0;
};

const SdkService::Desk::Operation SdkService::Desk::kOperations[] = {
    {"init", "", Anybody, &Desk::Addresses},
    {"channel_extra", "channel_extra_url", Anybody, &Desk::Extra},
    {"dynamic_update", "dynamic_update_url", Anybody, &Desk::Updates},
    {"notice_list", "notice_list_url", Anybody, &Desk::Notices},
    {"login_three", "login_three_url", Anybody, &Desk::Login},
    {"real_name", "", Anybody, &Desk::RealName},
    {"real_name_status", "", LoggedIn, &Desk::RealNameStatus},
    {"delete_account", "delete_account_url", LoggedIn, &Desk::Delete},
    {"server_list", "server_list_url", LoggedIn, &Desk::ServerList},
    {"server", "server_url", Anybody, &Desk::ServerState},
    {"server_user_num", "server_user_num_url", LoggedIn, &Desk::CharNums},
    {"login", "login_server_url", LoggedIn, &Desk::LoginServer},
    {"goods_list", "goods_list_url", LoggedIn, &Desk::Products},
    {"create_order", "create_order_url", LoggedIn, &Desk::CreateOrder},
    {"payback", "payback_url", LoggedIn, &Desk::Payback},
    {"/roles/role/info", "get_user_role_info_url", LoggedIn, &Desk::Roles},
    {"/roles/role/lately", "get_lately_login_url", LoggedIn, &Desk::Roles},
    {"/roles/role/unbind_role", "unbind_role_url", LoggedIn, &Desk::Unbind},
    {"/roles/report/login", "report_user_login_url", LoggedIn, &Desk::NoteLogin},
    {"/roles/report/role_info", "report_user_role_info_url", LoggedIn, &Desk::NoteRole},
    {"/partners/paid", "", Anybody, &Desk::NotePaid},
    {"/partners/gold", "", Anybody, &Desk::BoughtGold},
};

HttpServer::Reply SdkService::Desk::Answer(const Request& request) {
  if (request.path.starts_with("/patches/")) {
    std::optional<std::string> file = platform::PackagedFiles("server").Load(request.path.substr(1));
    return {.status = file ? 200 : 404, .body = std::move(file).value_or("")};
  }
  if (request.path == "/analytics") return TakeEvents(request);
  if (!request.path.starts_with("/partners/")) Note(request);
  const auto parts = TolvekCore::Split(request.path, "/");  // /api/p1001/channel_extra/o_system/android
  const std::string_view name = parts.size() == 6 ? parts[3] : request.path;
  const Operation* operation = std::ranges::find(kOperations, name, &Operation::name);
  if (operation == std::end(kOperations)) return {.status = 404};
  const HttpServer::Reply reply = Serve(request, *operation);
  platform::Guarded([this] { SaveAccounts(); }, "the accounts are not saved");
  return reply;
}

HttpServer::Reply SdkService::Desk::Serve(const Request& request, const Operation& operation) try {
  const std::string token = TokenOf(request.Parameter("vand_uid"));
  Need(operation.access == Anybody ||
           (request.Parameter("vand_token") == token && request.Header("x-v-token") == token),
       "not logged in");
  return AsReply({{"status", 1}, {"msg", "ok"}, {"data", (this->*operation.serve)(request)}});
} catch (const Refusal& refusal) {
  return AsReply({{"status", 0}, {"msg", refusal.msg}, {"data", nullptr}});
}

void SdkService::Desk::Note(const Request& request) {
  constexpr std::size_t kKept = 64;
  if (requests.size() == kKept) requests.erase(requests.begin());
  requests.push_back(request);
}

// A line of JSON for each event.
HttpServer::Reply SdkService::Desk::TakeEvents(const Request& request) {
  std::string names;
  std::istringstream lines(request.body);
  for (std::string line; std::getline(lines, line);) {
    const Json event = platform::ParseJsonTree(line);
    names += fmt::format("{}{}", names.empty() ? "" : ", ", event.value("event", ""));
    events.push_back(std::move(line));
  }
  platform::LogInfo("The analytics server has got " + names);
  return {};
}

std::string SdkService::Desk::Address(std::string_view operation, const Request& beside) const {
  if (operation.starts_with('/')) return std::string(operation);
  const auto parts = TolvekCore::Split(beside.path, "/");
  return fmt::format("/api/{}/{}/o_system/{}", parts[2], operation, parts[5]);
}

// Members such as "name": {"zh-CN": "...", "en": "..."} become the text in the language asked for.
Json SdkService::Desk::Worded(Json list, const Request& request) {
  for (Json& entry : list) {
    for (Json& value : entry)
      if (value.is_object()) value = value.value(Field(request, "lang_code"), value.at("en"));
  }
  return list;
}

// ---- accounts ----

// Recent servers, the latest last; roles by their ids.
Json& SdkService::Desk::Account(const std::string& id) {
  if (!accounts_.contains(id))
    accounts_[id] = {{"verified", false}, {"recent", Json::array()}, {"roles", Json::object()}, {"gold", 0}};
  return accounts_[id];
}

void SdkService::Desk::KeepAccounts(std::string file) {
  std::error_code ignored;
  if (std::filesystem::exists(file, ignored)) {
    try {
      Json kept = platform::ParseJsonTree(platform::ReadFile(file).value());
      if (!kept.is_object()) throw std::runtime_error("no object");
      accounts_ = savedAccounts_ = std::move(kept);
    } catch (const std::exception& error) {  // somebody may still be able to read it
      platform::LogWarning(fmt::format("the accounts can't be read and start anew: {}: {}",
                                       platform::SetAside(file, ".unread"), error.what()));
    }
  }
  accountsFile_ = std::move(file);
}

// Tries again after the next request if it can't write.
void SdkService::Desk::SaveAccounts() {
  if (accountsFile_.empty() || accounts_ == savedAccounts_) return;
  platform::ReplaceFile(accountsFile_, platform::JsonText(accounts_));
  savedAccounts_ = accounts_;
}

Json SdkService::Desk::Addresses(const Request& request) {
  Json group{{"host", origin_}, {"sy_login_url", "/index.php/QvAccount"}};
  for (const Operation& operation : kOperations)
    if (!operation.key.empty()) group[operation.key] = Address(operation.name, request);
  return {{"channel_id", TolvekCore::Split(request.path, "/")[2].substr(1)},
          {"urls", Json::array({group})},
          {"extra", Extra(request)}};
}

Json SdkService::Desk::Updates(const Request&) {
  return {{"force_update_version", ""},
          {"hot_update_url", {origin_ + "/patches/"}},
          {"hot_update_list", {{{"main", "1.0.0"}, {"sub", "1"}}}}};
}

Json SdkService::Desk::Login(const Request& request) {
  const std::string uid = Field(request, "uid"), account = AccountOf(uid);
  Need(request.Parameter("token") == ChannelToken(uid), "the channel does not know this login");
  const bool verified = Account(account).at("verified");
  return {{"game_id", "88"},
          {"vand_uid", account},
          {"channel_uid", uid},
          {"vand_token", TokenOf(account)},
          {"info",
           {{"realname_switch", int(rules.demandsRealName)},
            {"crc", verified ? Md5(account) : ""},
            {"fangchenmi_flag", verified ? 4 : 0},
            {"real_name_url", origin_ + Address("real_name", request)},
            {"real_name_status_url", origin_ + Address("real_name_status", request)},
            {"fangchenmi_switch", 1},
            {"fangchenmi_block", int(rules.blocksPlay)}}}};
}

Json SdkService::Desk::RealName(const Request& request) {
  CheckSignature(request, {"card_id", "gid", "name", "open_id", "pid", "time"});
  Need(!request.Parameter("name").empty(), "a name is needed");
  submitted_.insert(AccountOf(request.Parameter("open_id")));
  return Verdict(request);
}

Json SdkService::Desk::RealNameStatus(const Request& request) {
  CheckSignature(request, {"gid", "open_id", "pid", "time"});
  return Verdict(request);
}

Json SdkService::Desk::Verdict(const Request& request) {
  const std::string account = AccountOf(request.Parameter("open_id"));
  Need(submitted_.contains(account), "no name was given");
  if (rules.pendingChecks > 0) return --rules.pendingChecks, Json{{"flag", 0}, {"crc", ""}};
  Account(account)["verified"] = true;
  return {{"flag", 4}, {"crc", Md5(account)}};
}

// ---- game servers and roles ----

Json SdkService::Desk::ServerList(const Request&) {
  return {{"server_header", Stock("server_header")}, {"server_list", Stock("server_list")}, {"rnd_num", 1}};
}

Json SdkService::Desk::ServerState(const Request& request) {
  const Json all = Servers();
  Json servers = Json::array();
  for (const std::string_view id : TolvekCore::Split(request.Parameter("server_id"), ","))
    if (const Json server = Find(all, "server_id", id); !server.is_null()) servers.push_back(server);
  return {{"server_list", servers}};
}

Json SdkService::Desk::CharNums(const Request& request) {
  Json counts = Json::object();
  for (const std::string_view id : TolvekCore::Split(request.Parameter("game_server_ids"), ",")) {
    const auto isThere = [&](const Json& role) { return role.at("game_server_id") == id; };
    counts[id] = Json{{"num", std::ranges::count_if(AccountFor(request).at("roles"), isThere)}}.dump();
  }
  return counts;
}

Json SdkService::Desk::LoginServer(const Request& request) {
  const std::string account = Field(request, "vand_uid"), id = Field(request, "server_id");
  const Json server = Find(Servers(), "server_id", id);
  Need(!server.is_null() && server.at("is_maintenance") == 0, "that server is closed");
  Need(!rules.demandsRealName || request.Parameter("crc") == Md5(account), "no real name");
  return {{"game_login_url", gameUrl},
          {"game_login_params", {{"user", account}, {"server", id}, {"ticket", Md5(account + id)}}},
          {"vand_uid", account},
          {"server_id", id}};
}

Json SdkService::Desk::Roles(const Request& request) {
  const Json &account = AccountFor(request), &recent = account.at("recent");
  Json roles = Json::array();
  for (const Json& role : account.at("roles")) roles.push_back(role);
  return {{"first_server_id", recent.empty() ? Json("") : recent.front()},
          {"recent_login_server_list", recent},
          {"role_info_list", roles}};
}

Json SdkService::Desk::NoteLogin(const Request& request) {
  Json& recent = AccountFor(request)["recent"];
  const std::string id = Field(request, "server_id");
  recent.erase(std::remove(recent.begin(), recent.end(), id), recent.end());
  recent.push_back(id);
  return Json::object();
}

Json SdkService::Desk::NoteRole(const Request& request) {
  Json& role = AccountFor(request)["roles"][Field(request, "role_id")];
  for (const char* key :
       {"role_id", "role_name", "role_level", "server_id", "game_server_id", "server_name", "extra"})
    role[key] = request.Parameter(key);
  return Json::object();
}

Json SdkService::Desk::Unbind(const Request& request) {
  Need(AccountFor(request)["roles"].erase(Field(request, "role_id")), "no such role");
  return Json::object();
}

// ---- orders ----

Json SdkService::Desk::CreateOrder(const Request& request) {
  const Json product = Find(Stock("products"), "id", request.Parameter("id"));
  Need(!product.is_null() && product.at("price").dump() == request.Parameter("price"), "no such offer");
  const std::string id = fmt::format("order-{}", ++ordered_);
  orders_[id] = {product, Field(request, "vand_uid")};
  return {{"order_id", id}, {"extension", {{"receipt", Md5(id)}}}};
}

Json SdkService::Desk::Payback(const Request& request) {
  const auto order = orders_.find(Field(request, "order_id"));
  Need(order != orders_.end() && order->second.product.at("price").dump() == request.Parameter("money"),
       "no such order");
  Pay(order->first);
  return Json::object();
}

Json SdkService::Desk::NotePaid(const Request& request) {
  const std::string order = Field(request, "order");
  Need(request.Parameter("token") == ChannelToken(order), "the channel does not say so");
  Pay(order);
  return Json::object();
}

Json SdkService::Desk::BoughtGold(const Request& request) {
  const std::string account = Field(request, "user");
  Need(request.Parameter("ticket") == Md5(account + Field(request, "server")), "no such login");
  return {{"gold", Account(account).at("gold")}};
}

void SdkService::Desk::Pay(std::string_view order) {
  const auto known = orders_.find(order);
  if (known == orders_.end()) return;
  const auto& [product, account] = known->second;
  paid.push_back(product.at("id"));
  Json& gold = Account(account)["gold"];
  gold = gold.get<std::int64_t>() + product.value("gold", 0);
  orders_.erase(known);
}

// ---- the service ----

SdkService::SdkService(HttpServer& server) : server_(server), desk_(std::make_unique<Desk>(server.Url())) {
  Start();
}

SdkService::~SdkService() { Stop(); }

void SdkService::Start() {
  for (const char* route : kRoutes)
    server_.Route(route, [this](const Request& request) { return desk_->Answer(request); });
}

void SdkService::Stop() {
  for (const char* route : kRoutes) server_.Unroute(route);
}

void SdkService::SetExtraData(std::string json) {
  const auto paused = server_.Pause();
  desk_->extraData = std::move(json);
}

void SdkService::SetGameServer(std::string_view host, int port) {
  const auto paused = server_.Pause();
  desk_->gameUrl = fmt::format("tcp://{}:{}/login", host, port);
}

void SdkService::SetRules(const Rules& rules) {
  const auto paused = server_.Pause();
  desk_->rules = rules;
}

std::vector<Request> SdkService::TakeRequests() {
  const auto paused = server_.Pause();
  return std::exchange(desk_->requests, {});
}

void SdkService::KeepAccounts(std::string file) {
  const auto paused = server_.Pause();
  platform::Guarded([&] { desk_->KeepAccounts(std::move(file)); }, "the accounts are not kept");
}

std::vector<std::string> SdkService::TakeEvents() {
  const auto paused = server_.Pause();
  return std::exchange(desk_->events, {});
}

std::vector<std::string> SdkService::PaidOrders() {
  const auto paused = server_.Pause();
  return desk_->paid;
}
