// Every reply of the SDK server: {"status": 1, "msg": "...", "data": {...}}.
#pragma once

#include <string>
#include <string_view>

#include "base/json_tree.h"
#include "sdk/client/dictionary.h"

namespace VandSpace {

struct VandNetworkBean {
  static constexpr std::string_view kUnreadable = "数据解析错误";

  int Status = 0;
  std::string Msg;  // of a failure, for the player
  Dictionary Data;  // null when it is no object

  static VandNetworkBean Parse(std::string_view result);  // never throws: what is unreadable is a failure
  bool IsSuccess() const { return Status == 1; }
  int GetStatus() const { return Status; }
  const std::string& GetMsg() const { return Msg; }
  const Dictionary& GetData() const { return Data; }
};

}  // namespace VandSpace
