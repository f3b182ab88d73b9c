#include "sdk/client/cache.h"

#include "core/text.h"
#include "sdk/client/log.h"

namespace VandSpace {

void VandSDKCache::ClearUserInfoCache() {
  for (std::string* text :
       {&vand_uid, &channel_uid, &server_id, &Product_List, &vand_token, &first_server_id, &GameExtraData}) {
    text->clear();
  }
  roleInfo = nullptr;
}

bool VandSDKCache::IsChannelLogin() const {
  return !TolvekCore::Trim(channel_uid).empty() && !TolvekCore::Trim(vand_uid).empty();
}

std::string VandSDKCache::GetGameServerId(std::string_view serverId) const {
  try {
    return std::string(server_list.GameServerId(serverId));
  } catch (const std::exception& error) {
    Log::e("解析game_server_id时出错");
    Log::e(error);
  }
  return {};
}

}  // namespace VandSpace
