// The lines of the device's log files: each is one small record as a JSON object in plain ASCII, without
// blanks.
//   {"Time":"03/07/2024 09:05:03","Type":0,"Message":"\u9519\u8BEF","StackTrack":null}
// For any thread.
#pragma once

#include <string>
#include <string_view>

#include "devtools/remote/capture/developer_records.h"

namespace RemoteNetDebug {

struct SmallLogInfoRecord {
  Ticks Time = 0;
  LogType Type = LogType::Error;
  platform::Text Message, StackTrack;
};

struct SmallNetmessageRecord {
  platform::Text Cmd;
  Ticks Time = 0;
  platform::Text ExtraData, StackTrace;
};

struct SmallSDKRecord {
  platform::Text CMD, JsonData;
  bool IsUpMessage = false;
  int cmd = 0;
  Ticks Time = 0;
  platform::Text StackTrace;
};

void AppendEscaped(std::string& out, std::string_view text);  // without the quotes round it

void AppendLine(std::string& out, const platform::Type& type, const void* record);
template <class Small>
void AppendLine(std::string& out, const Small& record) {  // without a line feed
  AppendLine(out, platform::TypeOf<Small>(), &record);
}

void ReadLine(std::string_view line, const platform::Type& type, void* record);
template <class Small>
Small ReadLine(std::string_view line) {  // throws platform::JsonError
  Small record;
  ReadLine(line, platform::TypeOf<Small>(), &record);
  return record;
}

}  // namespace RemoteNetDebug
