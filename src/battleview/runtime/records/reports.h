// What servers keep of a battle, as Lua text for scripts: the text report, the statistics, the whole stored
// battle. A report is downloaded from `url`; when that fails, or `re_fight` is 1, the game server is asked
// once. Each request's own callback gets (true, text) or (false, an error word).
// Functions that take bytes return false and no text for data that doesn't fit the schema, which is logged;
// they throw for what can't be unpacked, and without the schema.
#pragma once

#include <string>

#include "net/terms/messages.h"

namespace BattleNew::Reports {

using CallBack = platform::Delegate<void(bool success, std::string_view text)>;
using RawCallBack = platform::Delegate<void(const platform::Any& content, int state)>;
using TextOut = platform::Out<std::string>;

struct Request {
  std::int64_t guid, roleUid, reportUid;
  std::int32_t type;
  std::string log_type;
  std::int32_t re_fight;

  ErlKVMessage Message() const;  // for the game server
};
platform::Text BytesIn(const platform::Any& reply);  // null unless it is a binary

constexpr std::string_view kViewSchema = "BattleViewTypeDefineDatas";
platform::Text LoadSchema(std::string_view name);  // of the launcher's country; throws when there is none
std::string_view Slice(std::string_view bytes, int offset, int count);  // throws outside

// A helper's newest request. Only the helper's own CallBack calls this Callback.
template <class Helper>
struct Newest {
  static inline CallBack Callback;
  static inline std::string netFileUrl;
};

}  // namespace BattleNew::Reports

struct TextBattleHelper : BattleNew::Reports::Newest<TextBattleHelper> {
  // `callback` gets the reply as it comes.
  static void GetTextBattleData(std::int64_t ruid, std::int64_t uid, std::int32_t type, std::int64_t guid,
                                BattleNew::Reports::RawCallBack callback);
  static void SendTextBattleData(std::int64_t guid, std::int64_t roleUid, std::int64_t reportUid,
                                 std::int32_t type, std::string log_type, const platform::Text& url,
                                 std::int32_t re_fight, BattleNew::Reports::CallBack callback);
  static void CallBack(std::string_view cmd, const platform::Any& content, int state);
  static bool StringToBytes(std::string_view bytes, int offset, int count, BattleNew::Reports::TextOut text);
};

struct BattleRecordHelper : BattleNew::Reports::Newest<BattleRecordHelper> {
  static void SendBattleRecordData(std::int64_t guid, std::int64_t roleUid, std::int64_t reportUid,
                                   std::int32_t type, std::string log_type, const platform::Text& url,
                                   std::int32_t re_fight, BattleNew::Reports::CallBack callback);
  static void CallBack(std::string_view cmd, const platform::Any& content, int state);
  static bool StringToBytes(std::string_view bytes, int offset, int count, BattleNew::Reports::TextOut text);
};

struct BattleViewHelper : BattleNew::Reports::Newest<BattleViewHelper> {
  static void GetBattleViewData(std::int64_t ruid, std::int64_t uid, std::int32_t type, std::int64_t guid,
                                BattleNew::Reports::RawCallBack callback);
  static void SendTextBattleData(std::int64_t guid, std::int64_t roleUid, std::int64_t reportUid,
                                 std::int32_t type, std::string log_type, const platform::Text& url,
                                 std::int32_t re_fight, BattleNew::Reports::CallBack callback);
  static void CallBack(std::string_view cmd, const platform::Any& content, int state);

  // Any record of the view schema, by the name of its class. BytesToLuaTable takes bytes that are not packed.
  static bool DecBytesToLuaTable(std::string_view className, std::string_view bytes, int offset, int count,
                                 BattleNew::Reports::TextOut text);
  static bool DecBytesToLuaTable(std::string_view schema, std::string_view className, std::string_view bytes,
                                 int offset, int count, BattleNew::Reports::TextOut text);
  static bool BytesToLuaTable(std::string_view className, std::string_view bytes, int offset, int count,
                              BattleNew::Reports::TextOut text);
};
