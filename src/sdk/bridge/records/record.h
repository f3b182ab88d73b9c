// What travels with a command is one JSON object, whose keys are the fields of its record in their order:
// base/json.h reads and writes it. Records that begin with CS go to the native side, those with SC come from
// it, the others lie inside answers. A text that was never set travels as "". Some numbers travel as text:
// the native side expects them so.
//
// Beside the records of the commands that adapters serve stands an interface for each family, with one
// operation for each command. CS operations serve a request; SC operations take a decoded answer, or null
// when it was another record.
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
