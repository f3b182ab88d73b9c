// Replies for scripts never become terms: they turn from bytes into Lua source at once.
#pragma once

#include "core/byte_buffer.h"

namespace TolvekCore::erlnet {

class ErlMessageParser {
 public:
  // Reads the next key of a message into `dataKey` and returns "return " with its value as a constant Lua
  // expression; empty when no key is left. The result lies in `builder`, until that serves the next reply.
  static std::string_view ToLuaTable(ByteBuffer& buffer, std::string& dataKey, std::string& builder);
};

}  // namespace TolvekCore::erlnet
