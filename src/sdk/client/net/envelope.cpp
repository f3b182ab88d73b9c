#include "sdk/client/net/envelope.h"

#include "sdk/client/log.h"

namespace VandSpace {

VandNetworkBean VandNetworkBean::Parse(std::string_view result) {
  try {
    Dictionary reply = ParseObject(result);
    if (reply.at("msg").is_null()) throw std::invalid_argument("a reply without a message");
    Dictionary& data = reply.at("data");
    return {IntegerOf(reply.at("status")), TextOf(reply["msg"]),
            data.is_object() ? std::move(data) : Dictionary()};
  } catch (const std::exception& error) {
    Log::e(error.what());
    return {0, std::string(kUnreadable), Dictionary::object()};
  }
}

}  // namespace VandSpace
