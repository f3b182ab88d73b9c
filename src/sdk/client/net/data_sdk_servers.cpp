// DataSDK's operations on game servers and the account's roles there.
#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "base/log.h"
#include "platform/device/device.h"
#include "sdk/client/cache.h"
#include "sdk/client/net/data_sdk.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/net/operation.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"
#include "sdk/client/utils.h"

namespace VandSpace {
namespace {

using Urls = VandSDKUrls;
using Code = VandSDKCode;
using namespace VandTextCode;

constexpr ServerOperation Recent(std::string Urls::* address, std::string_view onException) {
  return {.address = address,
          .success = Code::Get_Recent_Server_And_Role_Suc,
          .failure = Code::Get_Recent_Server_And_Role_Fail,
          .refused = GET_RECENT_SERVER_AND_ROLE_FAIL,
          .unreached = GET_RECENT_SERVER_AND_ROLE_FAIL,
          .unreadable = GET_RECENT_SERVER_AND_ROLE_FAIL,
          .onException = onException,
          .logsUnreached = true};
}
constexpr ServerOperation kRecentRoles =
    Recent(&Urls::Get_Lately_Login_Url, "获取最近登录角色信息失败 message:");
constexpr ServerOperation kRecentServers =
    Recent(&Urls::Get_Server_Status_Url, "获取最近登录区服信息失败 message:");
constexpr ServerOperation kList{.address = &Urls::Get_Server_List_Url,
                                .showLoading = true,
                                .success = Code::Get_Server_List_Suc,
                                .failure = Code::Get_Server_List_Fail,
                                .unreadable = GET_SERVERLIST_FAIL,
                                .warning = "OnServerListFail",
                                .exceptionLevel = Log::LogType::Warn};
constexpr ServerOperation kState{.address = &Urls::Get_Server_Status_Url,
                                 .success = Code::Refresh_Server_Info_Suc,
                                 .failure = Code::Refresh_Server_Info_Fail,
                                 .refused = GET_SERVERLIST_FAIL,
                                 .unreadable = GET_SERVERLIST_FAIL};
constexpr ServerOperation kCharNums{.address = &Urls::Get_Char_Num_Of_Server_Url,
                                    .showLoading = true,
                                    .success = Code::Get_CharNum_Of_Server_Suc,
                                    .failure = Code::Get_CharNum_Of_Server_Fail,
                                    .refused = GET_SERVERLIST_FAIL,
                                    .unreadable = GET_SERVERLIST_FAIL};

constexpr char kServers[] = "server_list", kRoles[] = "role_info_list",
               kRecent[] = "recent_login_server_list";

Dictionary StateFields(const std::vector<std::string>& ids) {
  return {{"server_id", fmt::to_string(fmt::join(ids, ","))}, {"version", platform::Device().appVersion}};
}

const Dictionary& ListAt(const Dictionary& data, const char* key) {
  const Dictionary& list = data.at(key);
  if (!list.is_array()) throw std::invalid_argument(fmt::format("{} is no list", key));
  return list;
}

// ---- the whole list ----

void ReportServerList(const Ticket& ticket, std::string& begun,
                      const Dictionary& roles = Dictionary::object()) {
  for (const char* key : {kRoles, kRecent})
    begun += fmt::format(R"(,"{}":{})", key, JsonOf(roles.value(key, Dictionary::object())));
  ReportResult(ticket, kList.success, begun += '}');
}

// Changes nothing when another account than `uid` has logged in since the request.
void KeepFirstServer(const std::string& uid, const Dictionary& id) {
  if (VandSDKCache& cache = VandSDKCache::Get(); cache.vand_uid == uid) cache.first_server_id = TextOf(id);
}

Dictionary ReadRoles(const std::string& uid, std::string_view result) {  // an empty object after a failure
  Log::w(fmt::format("OnGetUserInfoSuc data = {}", result));
  VandNetworkBean reply = VandNetworkBean::Parse(result);
  if (!reply.IsSuccess()) Log::w("获取角色信息失败 message:" + reply.Msg);
  if (!reply.IsSuccess() || reply.Data.is_null()) return Dictionary::object();
  if (reply.Data.contains("first_server_id")) KeepFirstServer(uid, reply.Data["first_server_id"]);
  return std::move(reply.Data);
}

void AddRoles(const Ticket& ticket, std::string begun) {
  const auto list = std::make_shared<std::string>(std::move(begun));
  const auto onError = [ticket, list](std::string_view error) {
    Log::w(fmt::format("OnGetUserInfoFail data = {}", error));
    ReportServerList(ticket, *list);
  };
  const VandSDKCache& cache = VandSDKCache::Get();
  VandNetwork::Instance()->DoPost(
      Urls::Get().Get_User_Info_Url, {{"channel_id", cache.channel_id}, {"vand_uid", cache.vand_uid}},
      [ticket, list, uid = cache.vand_uid](std::string_view result) {
        ReportServerList(ticket, *list, ReadRoles(uid, result));
      },
      onError, false, true);
}

// ---- the recent servers ----

std::string KeepExisting(const Dictionary& servers, const Dictionary& roles, const Dictionary& recent) {
  std::set<std::string> existing;
  for (const Dictionary& server : servers) existing.insert(TextOf(server.at("server_id")));
  Dictionary result{{kServers, servers}, {kRoles, Dictionary::array()}, {kRecent, Dictionary::array()}};
  for (const Dictionary& role : roles)
    if (existing.contains(TextOf(role.at("server_id")))) result[kRoles].push_back(role);
  for (const Dictionary& id : recent)
    if (existing.contains(id.get<std::string>())) result[kRecent].push_back(id);
  return JsonOf(result);
}

std::optional<std::string> AskForRecentServers(const Ticket& ticket, const std::string& uid,
                                               Dictionary& data) {
  KeepFirstServer(uid, data.at("first_server_id"));
  const Dictionary& recent = ListAt(data, kRecent);
  if (recent.empty()) return KeepExisting(Dictionary::array(), {}, {});
  std::vector<std::string> ids;
  for (const Dictionary& id : recent) ids.push_back(TextOf(id));
  std::ranges::reverse(ids);
  kRecentServers.Post(ticket, StateFields(ids), [recent, roles = ListAt(data, kRoles)](Dictionary& state) {
    return KeepExisting(ListAt(state, kServers), roles, recent);
  });
  return std::nullopt;
}

}  // namespace

void DataSDK::GetServerList(const Ticket& ticket, bool getRoleInfo) {
  if (kList.NeedLogin(ticket)) return;
  VandNetwork::Instance()->DoPost(
      Urls::Get().*kList.address, {{"version", platform::Device().appVersion}},
      [ticket, getRoleInfo](std::string_view result) { OnServerList(ticket, result, getRoleInfo); },
      [ticket](std::string_view error) { kList.FailUnreached(ticket, error); }, kList.showLoading, true);
}

void DataSDK::OnServerList(const Ticket& ticket, std::string_view result, bool needGetRoleInfo) {
  const ServerListReply reply(result);
  if (reply.refusal) return ReportResult(ticket, kList.failure, *reply.refusal);
  std::string begun;
  try {
    begun = reply.BeginResult();
  } catch (const std::exception& error) {
    return kList.FailUnreadable(ticket, error);
  }
  needGetRoleInfo ? AddRoles(ticket, std::move(begun)) : ReportServerList(ticket, begun);
}

void DataSDK::GetRecentServerAndRole(const Ticket& ticket) {
  const VandSDKCache& cache = VandSDKCache::Get();
  kRecentRoles.Post(
      ticket,
      {{"vand_uid", cache.vand_uid}, {"channel_id", cache.channel_id}, {"vand_token", cache.vand_token}},
      [ticket, uid = cache.vand_uid](Dictionary& data) { return AskForRecentServers(ticket, uid, data); });
}

void DataSDK::GetServer(const Ticket& ticket, std::string_view serverId,
                        const std::vector<std::string>& otherIds) {
  constexpr std::ptrdiff_t kMostOthers = 4;
  if (std::ssize(otherIds) >= kMostOthers) platform::LogWarning("查询服务器数量过多");
  std::vector<std::string> ids{std::string(serverId)};
  ids.insert(ids.end(), otherIds.begin(), otherIds.begin() + std::min(std::ssize(otherIds), kMostOthers));
  kState.Post(ticket, StateFields(ids), [](Dictionary& data) {
    if (!data.contains(kServers)) throw std::invalid_argument("no server_list");
    return JsonOf(data);
  });
}

void DataSDK::GetServerCharNum(const Ticket& ticket, std::vector<std::string>& serverIds) {
  constexpr std::int64_t kFresh = 60'000;  // milliseconds
  std::erase(serverIds, "");
  const CharNums kept = *_serverCharNumCache;
  const std::int64_t age = VandUtils::GetTimestamp() - kept._lastSavingTime;
  const std::string& uid = VandSDKCache::Get().vand_uid;
  if (age < kFresh && kept.vand_uid == uid && kept._cachedServerIds == serverIds && !kept.answer.empty())
    return ReportResult(ticket, kCharNums.success, kept.answer);
  *_serverCharNumCache = {};
  const auto keep = [ticket, cache = _serverCharNumCache, uid, serverIds](Dictionary& data) {
    Dictionary counts = Dictionary::object();
    for (const auto& [id, text] : data.items()) counts[id] = ParseJson(TextOf(text));
    std::string answer = JsonOf(counts);
    if (ticket.Overtake()) *cache = {uid, serverIds, answer, VandUtils::GetTimestamp()};
    return answer;
  };
  kCharNums.Post(ticket, {{"game_server_ids", fmt::to_string(fmt::join(serverIds, ","))}}, keep);
}

}  // namespace VandSpace
