// The operations of the SDK server. Those with a ticket answer it with one result, a success or a failure.
// Servers and roles are in data_sdk_servers.cpp, the updaters in patch/data_sdk_updates.cpp.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/array.h"
#include "sdk/client/dictionary.h"
#include "sdk/client/ticket.h"

namespace VandSpace {

struct VandRoleInfo;

class IData {
 public:
  virtual ~IData() = default;

  // The updaters of patch/, whose events become results.
  virtual void GetHotUpdateInfo(const std::string& url) = 0;
  virtual void StartHotUpdate() = 0;
  virtual void GetGameResUpdataInfo(const std::string& url, const std::string& version) = 0;
  virtual void StartDownloadGameRes() = 0;
  virtual void GetHotUpdateInfo2(const std::string& url) = 0;
  virtual void StartHotUpdate2() = 0;

  // Recent servers that no longer exist are left out, with their roles.
  virtual void GetRecentServerAndRole(const Ticket& ticket) = 0;
  // The list comes even when the roles don't.
  virtual void GetServerList(const Ticket& ticket, bool getRoleInfo) = 0;
  // The state of `serverId` and of the first four `otherIds`.
  virtual void GetServer(const Ticket& ticket, std::string_view serverId,
                         const std::vector<std::string>& otherIds) = 0;
  virtual void GetGameNotices(const Ticket& ticket, std::string_view langCode) = 0;
  // The result has one "game_login_url" with all its parameters. Fails unless `player` is still logged in.
  virtual void LoginGameServer(const Ticket& ticket, std::string_view player, std::string_view serverId,
                               const Dictionary& loginServerExtras) = 0;
  // The products of the game server logged in to. The channel adds prices and answers the game.
  virtual void GetProductList(const Ticket& ticket, std::string_view langCode,
                              const platform::Text& currencyCode) = 0;
  virtual void ReportRoleInfoToGameServer(const VandRoleInfo& roleInfo) = 0;  // without a result
  // Fails unless `player` is still logged in.
  virtual void UnbindCharacter(const Ticket& ticket, std::string_view player, std::string_view serverId,
                               std::string_view charId, std::string_view serverPath) = 0;
  // Removes empty ids from `serverIds`. The same request of the same account within a minute is answered at
  // once, from a cache.
  virtual void GetServerCharNum(const Ticket& ticket, std::vector<std::string>& serverIds) = 0;
  virtual void GetAppInfo(const Ticket& ticket) = 0;  // of the device and the package; asks no server
  virtual void GetInitExtraData(
      const Ticket& ticket) = 0;  // what the channel's operator has set for the game
  virtual void DeleteAccount(const Ticket& ticket) = 0;
};

class DataSDK : public IData {
 public:
  void GetHotUpdateInfo(const std::string& url) override;
  void StartHotUpdate() override;
  void GetGameResUpdataInfo(const std::string& url, const std::string& version) override;
  void StartDownloadGameRes() override;
  void GetHotUpdateInfo2(const std::string& url) override;
  void StartHotUpdate2() override;
  void GetRecentServerAndRole(const Ticket& ticket) override;
  void GetServerList(const Ticket& ticket, bool getRoleInfo) override;
  void GetServer(const Ticket& ticket, std::string_view serverId,
                 const std::vector<std::string>& otherIds) override;
  void GetGameNotices(const Ticket& ticket, std::string_view langCode) override;
  void LoginGameServer(const Ticket& ticket, std::string_view player, std::string_view serverId,
                       const Dictionary& loginServerExtras) override;
  void GetProductList(const Ticket& ticket, std::string_view langCode,
                      const platform::Text& currencyCode) override;
  void ReportRoleInfoToGameServer(const VandRoleInfo& roleInfo) override;
  void UnbindCharacter(const Ticket& ticket, std::string_view player, std::string_view serverId,
                       std::string_view charId, std::string_view serverPath) override;
  void GetServerCharNum(const Ticket& ticket, std::vector<std::string>& serverIds) override;
  void GetAppInfo(const Ticket& ticket) override;
  void GetInitExtraData(const Ticket& ticket) override;
  void DeleteAccount(const Ticket& ticket) override;

  // The reply to GetServerList.
  static void OnServerList(const Ticket& ticket, std::string_view result, bool needGetRoleInfo);

 private:
  struct CharNums {  // the last answer to GetServerCharNum
    std::string vand_uid;  // who asked
    std::vector<std::string> _cachedServerIds;
    std::string answer;
    std::int64_t _lastSavingTime = 0;
  };
  const std::shared_ptr<CharNums> _serverCharNumCache = std::make_shared<CharNums>();
};

}  // namespace VandSpace
