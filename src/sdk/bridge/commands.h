// The protocol between the game and the native SDK. One table says for each number what the native side calls
// it, which names answer it, and which adapter's operation takes its record. Main thread only.
#pragma once

#include <string_view>

#include "base/any.h"

class SDKDataBaseMap {  // null, empty or -1 where the table has none
 public:
  static const platform::Type* GetCSTypeByProtoNum(int protoNum);
  static const platform::Type* GetSCTypeByProtoNum(int protoNum);
  static std::string_view GetCSProtoNameByNum(int num);
  static int GetSCProtoNumByName(std::string_view name);
};

class SDKBrige {
 public:
  // Under the first interface that it has, in place of whoever was there.
  static void BindCommand(const platform::Shared<platform::SharedObject>& instance);

  // Both are false for a number without such a record, and true also when no adapter is there to take it.
  // An empty text and "[]" mean "{}"; one that is no such record throws.
  static bool SendFuncMessage(int cmd, std::string_view jsonStr);
  static bool ReceiveFuncMessage(int cmd, const platform::Any& content);
};
