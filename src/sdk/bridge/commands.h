// The protocol between the game and the native SDK. One table says for each number what the native side calls
// it, which names answer it, and which adapter's operation takes its record. Main thread only.
#pragma once

#include <string_view>

#include "base/any.h"

class SDKDataBaseMap {  // null, empty or -1 where the table has no entry
 public:
  static const platform::Type* GetCSTypeByProtoNum(int protoNum);
  static const platform::Type* GetSCTypeByProtoNum(int protoNum);
  static std::string_view GetCSProtoNameByNum(int num);
  static int GetSCProtoNumByName(std::string_view name);
};

class SDKBrige {
 public:
  // Binds an adapter to the first command interface that it has, replacing the one bound before.
  static void BindCommand(const platform::Shared<platform::SharedObject>& instance);

  // Both pass a record to the adapter that serves `cmd`, if any. They return false only if the table has no
  // operation for `cmd`. An empty `jsonStr` or "[]" means "{}"; other text that isn't the record throws.
  static bool SendFuncMessage(int cmd, std::string_view jsonStr);
  static bool ReceiveFuncMessage(int cmd, const platform::Any& content);
};
