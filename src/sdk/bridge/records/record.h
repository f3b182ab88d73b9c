// The base of the records that commands carry. A record travels as one JSON object, whose keys are all its
// fields in their order; base/json.h reads and writes it. Records that begin with CS go to the native side,
// those with SC come from it, the others are parts of answers. Some numbers are strings, as the native side
// expects them.
//
// Commands that adapters serve also have an interface for each family, with one operation for each command.
// CS operations serve a request; SC operations get the decoded answer, or null for one of another type.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct SDKDataBase {};

struct SDKErrorData {
  int ErrorCode = 0;
  std::string originKey;
};

struct IAdapter {
  virtual ~IAdapter() = default;
  virtual std::string_view GetErrorCodeKey() const { return ""; }
};
