#include "standins/sdk_common.h"

#include "base/json_tree.h"
#include "core/md5_utils.h"
#include "platform/device/packaged_files.h"

using namespace platform;

namespace SdkCommon {

std::string Md5(std::string_view text) { return TolvekCore::Misc::MD5Utils::GetMD5(text); }
std::string ChannelToken(std::string_view uid) { return Md5("channel " + std::string(uid)); }

std::string Key(std::string_view name) {
  return PackagedFiles("settings").Read("sdk.json", ParseJsonTree).at(name);
}
JsonTree Stock(std::string_view name) {
  return PackagedFiles("server").Read("sdk.json", ParseJsonTree).at(name);
}

HttpServer::Reply AsReply(const JsonTree& json) {
  return {.headers = {{"Content-Type", "application/json"}}, .body = JsonText(json)};
}

}  // namespace SdkCommon
