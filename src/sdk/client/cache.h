// What the SDK knows of the channel, the player and the servers. In memory only.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "base/any.h"
#include "sdk/client/lasting.h"
#include "sdk/client/net/server_list.h"

namespace VandSpace {

struct VandRoleInfo;

struct VandSDKCache {
  std::string channel_id = "-1";
  std::string vand_uid, channel_uid, vand_token;  // the account, once logged in
  int realname_switch = 0, fangchenmi_flag = 4;
  std::string crc, gid;
  std::string first_server_id, server_id;
  std::shared_ptr<VandRoleInfo> roleInfo;
  std::string Product_List;  // JSON, as it was last received
  KeptServerList server_list;
  std::string cps;  // the channel's mark, sent with analytics
  std::string GameExtraData;  // JSON that the server sent with its addresses
  std::map<std::string, platform::Any, std::less<>> datas;

  static VandSDKCache& Get() { return Lasting<VandSDKCache>(); }

  void CacheData(std::string key, platform::Any value) { datas[std::move(key)] = std::move(value); }
  // Returns null if the stored value is empty. Throws for an unknown key, and for a value of another type.
  template <class T>
  const T* GetData(const std::string& key) const {
    const platform::Any& value = datas.at(key);
    const T* typed = value.As<const T>();
    if (value && !typed) throw std::invalid_argument("cached under " + key + " is a value of another type");
    return typed;
  }

  void ClearUserInfoCache();
  bool IsChannelLogin() const;
  std::string GetGameServerId(std::string_view serverId) const;  // empty when `server_list` doesn't have it
};

}  // namespace VandSpace
