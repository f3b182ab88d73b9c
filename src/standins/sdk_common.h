// What the stand-ins for the SDK's channel and services agree on. For any thread.
#pragma once

#include <string>
#include <string_view>

#include "base/json_tree_fwd.h"
#include "standins/http_server.h"

namespace SdkCommon {

std::string Md5(std::string_view text);
std::string ChannelToken(std::string_view uid);  // by which the SDK's server knows that a login is true

// From files of the packaged game.
std::string Key(std::string_view name);  // from settings/sdk.json, which the client reads too
platform::JsonTree Stock(std::string_view name);  // from server/sdk.json: servers, products, accounts

HttpServer::Reply AsReply(const platform::JsonTree& json);

}  // namespace SdkCommon
