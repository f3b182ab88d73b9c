/*
 * Fetches battle reports and turns them into the text of Lua tables for three script-facing
 * helpers, which differ just in the Kind they pass. A request first tries the report's file by
 * HTTP and falls back to the game server, or goes straight to the server for a re-fight. The bytes
 * are then unpacked, decoded by a schema asset and given to the request's callback. The newest
 * callback and url are shared statics of each helper, so an answer puts its own callback in place
 * while it is handled.
 */
#include "battleview/runtime/records/reports.h"

#include <fmt/format.h>

#include "application/languages.h"
#include "application/launcher.h"
#include "application/utility/game_utility.h"
#include "application/utility/http_requests.h"
#include "assets/asseter.h"
#include "base/hotfix.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "battle/data/data_convert.h"
#include "battle/data/record.h"
#include "battleview/runtime/script_utilities.h"
#include "core/log.h"
#include "net/game_net_base.h"
#include "platform/assets/data_assets.h"

using platform::Any, platform::Text, TolvekCore::Log;

namespace BattleNew::Reports {

// The keys cross over easily: `ruid` carries the role's id and `uid` the report's.
ErlKVMessage Request::Message() const {
  ErlKVMessage message("/game/report/get_fight_log_ext");
  message.addValue("ruid", ErlLong(roleUid));
  message.addValue("uid", ErlLong(reportUid));
  message.addValue("guid", ErlLong(guid));
  message.addValue("type", ErlInt(type));
  message.addValue("log_type", ErlString(log_type));
  message.addValue("re_fight", ErlInt(re_fight));
  return message;
}

// Keeps two cases apart for Answer: a null text means the reply holds no byte array, an empty one
// that the array has no bytes.
Text BytesIn(const Any& reply) {
  const auto* term = reply.As<const ErlType>();
  const auto* bytes = term ? term->As<ErlByteArray>() : nullptr;
  if (!bytes) return {};
  return bytes->Length() > 0 ? Text(bytes->toArray()) : Text("");
}

// The folder depends on the country set in the Launcher, so the same name can lead to different
// schemas. Throws when the asset is missing, so callers never get a null text for that.
Text LoadSchema(std::string_view name) {
  const std::string path =
      fmt::format("ByteConfig{0}/{1}",
                  LocalizationUtility::GetCountryResExtend(Launcher::Instance()->LocalizationCountry), name);
  const auto schema = Engine::Ambrel::Asseter::LoadAsset<platform::TextAsset>(path, nullptr);
  if (!schema) throw std::runtime_error("there is no schema " + path);
  return schema->bytes;
}

// Widens both numbers before adding, since their sum as int could overflow. Of 10 bytes, offset 8
// with count 2 is allowed and count 3 throws; offset 10 with count 0 gives an empty view.
std::string_view Slice(std::string_view bytes, int offset, int count) {
  if (offset < 0 || count < 0 || std::size_t(offset) + std::size_t(count) > bytes.size())
    throw std::out_of_range("offset and count lie outside the bytes");
  return bytes.substr(std::size_t(offset), std::size_t(count));
}

namespace {

// How one of the helpers differs from the others.
struct Kind {
  std::string_view schema, root;
  std::string_view logPrefix, noBytes;
  bool timesSteps;  // logs how long each step took; the others only the time until the server's reply
  std::string_view decodingNote;  // its log line, with timesSteps
  // These two refer to the helper's own statics, so a write through the Kind is what scripts see
  // as `Callback` and `netFileUrl`.
  CallBack& newestCallback;
  std::string& newestUrl;
  void (*reply)(std::string_view cmd, const Any& content, int state);  // the helper's; scripts may hotfix it
  // Restarted by Fetch and read by Answer, for kinds without timesSteps.
  Stopwatch watch = {};
};

Kind textReport{.schema = "BattleTypeDefineDatas",
                .root = "NetTextBattleData",
                .logPrefix = "TextBattleHelper--->",
                .noBytes = "not_bytes",
                .timesSteps = true,
                .decodingNote = "文字战报解析耗时 :{0}ms",
                .newestCallback = TextBattleHelper::Callback,
                .newestUrl = TextBattleHelper::netFileUrl,
                .reply = &TextBattleHelper::CallBack};
Kind statistics{.schema = "BattleRecordTypeDefineDatas",
                .root = "NetBattleRecordData",
                .logPrefix = "BattleRecordHelper--->",
                .noBytes = "not_bytes",
                .timesSteps = true,
                .decodingNote = "战报统计解析耗时 :{0}ms",
                .newestCallback = BattleRecordHelper::Callback,
                .newestUrl = BattleRecordHelper::netFileUrl,
                .reply = &BattleRecordHelper::CallBack};
// Its message for an empty report has a space where the other two have an underscore, so a script
// that compares the text must know which helper it asked.
Kind storedBattle{.schema = kViewSchema,
                  .root = "BattleViewNetData",
                  .logPrefix = "TextBattleHelper--->",
                  .noBytes = "not bytes",
                  .timesSteps = false,
                  .decodingNote = {},
                  .newestCallback = BattleViewHelper::Callback,
                  .newestUrl = BattleViewHelper::netFileUrl,
                  .reply = &BattleViewHelper::CallBack};

// The scripts' hook gets the bytes still packed and before the range check, so it sees damaged
// reports too. The result may lie in `room`, which the caller must keep for as long as it reads
// the record.
std::string_view Unpack(std::string_view bytes, int offset, int count, std::string& room) {
  const auto& keep = BattleLuaCallAmbrel::OnReciveBattleLogData;
  if (keep) keep(bytes, offset, count);
  return BattleSystem::UnpackRecord(Slice(bytes, offset, count), room);
}

// Expects the schema's contents, not its name, and leaves them set as the shared ConvertData.
// Reading the schema stands outside the try: a bad schema throws to the caller, while a record
// that can't be converted is logged and gives false with an empty text.
bool Convert(std::string_view schema, std::string_view root, std::string_view record,
             std::string_view logPrefix, std::string& text) {
  DataConvert::ConvertData = DataConvert::SchemaOf(schema);
  try {
    text = DataConvert::ToLua(root, record);
    return true;
  } catch (const std::exception& error) {
    Log::LogFatal(logPrefix, error.what());
    text.clear();
    return false;
  }
}

// Returns false just for a failed conversion. A bad range, a damaged pack or a missing schema
// throws, so a caller has to expect both. The time logged covers unpacking, loading the schema and
// converting.
bool Decode(const Kind& kind, std::string_view root, std::string_view bytes, int offset, int count,
            std::string& text) {
  const Stopwatch watch;
  std::string room;
  const std::string_view record = Unpack(bytes, offset, count, room);
  if (!Convert(LoadSchema(kind.schema), root, record, kind.logPrefix, text)) return false;
  // The pattern comes from the Kind at run time, so fmt can't check it while compiling; it must
  // keep a single placeholder.
  if (kind.timesSteps) Log::Info(fmt::format(fmt::runtime(kind.decodingNote), watch.ElapsedMilliseconds()));
  return true;
}

// Whatever is wrong with the report, the caller hears of it.
void Deliver(const Kind& kind, std::string_view report, const CallBack& callback) {
  std::string text;
  bool decoded = false;
  // Turns what Decode throws into the same outcome as its false.
  try {
    decoded = Decode(kind, kind.root, report, 0, int(report.size()), text);
  } catch (const std::exception& error) {
    Log::LogFatal(kind.logPrefix, error.what());
  }
  // Called outside the try, so an exception from the callback isn't taken for a bad report and the
  // callback runs once.
  if (callback) callback(decoded, decoded ? std::string_view(text) : "battleServerMsgError");
}

// Used for replies that carry no bytes, so that the caller gets to read what the server said
// instead. Content that is no Erlang term falls back to its own ToString.
std::string TextFormOf(const Any& content) {
  const ErlType* term = content.As<const ErlArray>();
  if (!term) term = content.As<const ErlType>();
  return term ? term->getValueString() : content.ToString();
}

void Answer(Kind& kind, const Any& content) {
  // A copy, since the callback may send a new request, which overwrites the slot while this one is
  // still running.
  const CallBack callback = kind.newestCallback;
  if (!kind.timesSteps)
    Log::Info("ElapsedMilliseconds1:", std::exchange(kind.watch, {}).ElapsedMilliseconds());
  const Text report = BytesIn(content);
  // Three outcomes: bytes are decoded and delivered, a zero-length array gives the Kind's noBytes,
  // and any other reply is passed on as text. The last two report false.
  if (!report.empty()) return Deliver(kind, report, callback);
  if (callback) callback(false, report ? std::string(kind.noBytes) : TextFormOf(content));
}

// A helper's CallBack method calls its static `Callback`. While this object lives, `Callback` is that of the
// request being answered.
class OwnCallback {
 public:
  // Say A was asked, then B, and A's answer comes first: the slot holds B, is set to A for the
  // answer and goes back to B. If A's callback asks for C meanwhile, the slot no longer equals A
  // and C stays. The exchange relies on slot_ being declared, and so initialised, first.
  OwnCallback(Kind& kind, const CallBack& own)
      : slot_(kind.newestCallback), own_(own), newest_(std::exchange(slot_, own)) {}
  ~OwnCallback() {
    if (slot_ == own_) slot_ = newest_;  // else the answer has led to a newer request
  }

 private:
  CallBack& slot_;
  const CallBack own_, newest_;
};

// The answer comes later, so the lambda owns its callback and watch. It may refer to the Kind,
// which is a global. The reply goes through the helper's CallBack rather than to Answer, which
// keeps a script's hotfix in effect.
void AskServer(Kind& kind, const Request& request, const CallBack& callback) {
  GameNetBase::SendSocket(request.Message(), [&kind, callback, watch = Stopwatch()](
                                                 std::string_view cmd, const Any& content, int state) {
    if (kind.timesSteps)
      Log::Info(fmt::format("文字战报Tcp/Ip请求  协议:{0}, 耗时:{1}ms", cmd, watch.ElapsedMilliseconds()));
    const OwnCallback own(kind, callback);
    kind.reply(cmd, content, state);
  });
}

// Sets the newest url, callback and watch before sending, because an answer reads them.
void Fetch(Kind& kind, const Request& request, std::string_view url, const CallBack& callback) {
  kind.newestUrl = url;
  kind.newestCallback = callback;
  kind.watch = {};
  // A re-fight skips the file, even when a url is given.
  if (request.re_fight == 1) return AskServer(kind, request, callback);
  const auto downloaded = [&kind, request, callback, shownUrl = Secrets::Mask(url), watch = Stopwatch()](
                              std::string_view error, Text data) {
    if (kind.timesSteps)
      Log::Info(fmt::format("文字战报FileUrl: {0}, 耗时:{1}ms", shownUrl, watch.ElapsedMilliseconds()));
    // Just a failed download leads to the server. A file that arrives but can't be decoded is not
    // asked for again: Deliver reports false. It also calls this request's callback directly,
    // without the shared slot or the helper's CallBack.
    error.empty() ? Deliver(kind, data, callback) : AskServer(kind, request, callback);
  };
  GameUtility::HttpBytesRequest(std::string(url), downloaded);
}

// Needs no Kind: reply and state go to the callback undecoded, and the shared callback and url
// stay as they were.
void AskFormat(std::int64_t ruid, std::int64_t uid, std::int32_t type, std::int64_t guid,
               RawCallBack callback) {
  ErlKVMessage message("/game/report/get_fight_format");
  message.addValue("ruid", ErlLong(ruid));
  message.addValue("uid", ErlLong(uid));
  message.addValue("type", ErlInt(type));
  message.addValue("guid", ErlLong(guid));
  GameNetBase::SendSocket(message, [callback](std::string_view, const Any& content, int state) {
    if (callback) callback(content, state);
  });
}

}  // namespace
}  // namespace BattleNew::Reports

namespace Reports = BattleNew::Reports;
using Reports::TextOut;

void TextBattleHelper::GetTextBattleData(std::int64_t ruid, std::int64_t uid, std::int32_t type,
                                         std::int64_t guid, Reports::RawCallBack callback) {
  HOTFIX(ruid, uid, type, guid, callback);
  Reports::AskFormat(ruid, uid, type, guid, callback);
}

void TextBattleHelper::SendTextBattleData(std::int64_t guid, std::int64_t roleUid, std::int64_t reportUid,
                                          std::int32_t type, std::string log_type, const Text& url,
                                          std::int32_t re_fight, Reports::CallBack callback) {
  HOTFIX(guid, roleUid, reportUid, type, log_type, url, re_fight, callback);
  // The braces fill Request in the order of its members. The first three are all 64-bit ids, so a
  // swap would compile and ask for the wrong report.
  Fetch(Reports::textReport, {guid, roleUid, reportUid, type, log_type, re_fight}, url, callback);
}

void TextBattleHelper::CallBack(std::string_view cmd, const Any& content, int state) {
  HOTFIX(cmd, content, state);
  Answer(Reports::textReport, content);
}

// For bytes the caller already has: no request and no callback, but the same unpacking and hook as
// a fetched report. Exceptions from Decode reach the caller.
bool TextBattleHelper::StringToBytes(std::string_view bytes, int offset, int count, TextOut text) {
  HOTFIX(bytes, offset, count, text);
  return Decode(Reports::textReport, Reports::textReport.root, bytes, offset, count, text.value);
}

void BattleRecordHelper::SendBattleRecordData(std::int64_t guid, std::int64_t roleUid, std::int64_t reportUid,
                                              std::int32_t type, std::string log_type, const Text& url,
                                              std::int32_t re_fight, Reports::CallBack callback) {
  HOTFIX(guid, roleUid, reportUid, type, log_type, url, re_fight, callback);
  Fetch(Reports::statistics, {guid, roleUid, reportUid, type, log_type, re_fight}, url, callback);
}

void BattleRecordHelper::CallBack(std::string_view cmd, const Any& content, int state) {
  HOTFIX(cmd, content, state);
  Answer(Reports::statistics, content);
}

bool BattleRecordHelper::StringToBytes(std::string_view bytes, int offset, int count, TextOut text) {
  HOTFIX(bytes, offset, count, text);
  return Decode(Reports::statistics, Reports::statistics.root, bytes, offset, count, text.value);
}

void BattleViewHelper::GetBattleViewData(std::int64_t ruid, std::int64_t uid, std::int32_t type,
                                         std::int64_t guid, Reports::RawCallBack callback) {
  HOTFIX(ruid, uid, type, guid, callback);
  Reports::AskFormat(ruid, uid, type, guid, callback);
}

void BattleViewHelper::SendTextBattleData(std::int64_t guid, std::int64_t roleUid, std::int64_t reportUid,
                                          std::int32_t type, std::string log_type, const Text& url,
                                          std::int32_t re_fight, Reports::CallBack callback) {
  HOTFIX(guid, roleUid, reportUid, type, log_type, url, re_fight, callback);
  Fetch(Reports::storedBattle, {guid, roleUid, reportUid, type, log_type, re_fight}, url, callback);
}

void BattleViewHelper::CallBack(std::string_view cmd, const Any& content, int state) {
  HOTFIX(cmd, content, state);
  Answer(Reports::storedBattle, content);
}

// Takes the class to decode from the caller in place of the Kind's root, so a packed part of a
// battle can be read as well as a whole one.
bool BattleViewHelper::DecBytesToLuaTable(std::string_view className, std::string_view bytes, int offset,
                                          int count, TextOut text) {
  HOTFIX(className, bytes, offset, count, text);
  return Decode(Reports::storedBattle, className, bytes, offset, count, text.value);
}

// Here `schema` is the schema's contents, as LoadSchema returns them, and not an asset's name; no
// asset is loaded.
bool BattleViewHelper::DecBytesToLuaTable(std::string_view schema, std::string_view className,
                                          std::string_view bytes, int offset, int count, TextOut text) {
  HOTFIX(schema, className, bytes, offset, count, text);
  std::string room;
  const std::string_view record = Reports::Unpack(bytes, offset, count, room);
  return Reports::Convert(schema, className, record, Reports::storedBattle.logPrefix, text.value);
}

// For a record that isn't packed, such as the live frames from DebugBattleSimulator: it is sliced
// but not unpacked, and the scripts' log hook isn't called. The schema is loaded anew on each
// call.
bool BattleViewHelper::BytesToLuaTable(std::string_view className, std::string_view bytes, int offset,
                                       int count, TextOut text) {
  HOTFIX(className, bytes, offset, count, text);
  const Text schema = Reports::LoadSchema(Reports::kViewSchema);
  return Reports::Convert(schema, className, Reports::Slice(bytes, offset, count), "BattleViewHelper--->",
                          text.value);
}

DESCRIBE(TextBattleHelper) {
  STATICS(Callback, netFileUrl);
  METHODS(GetTextBattleData, SendTextBattleData, CallBack, StringToBytes);
}

DESCRIBE(BattleRecordHelper) {
  STATICS(Callback, netFileUrl);
  METHODS(SendBattleRecordData, CallBack, StringToBytes);
}

DESCRIBE(BattleViewHelper) {
  using View = std::string_view;
  STATICS(Callback, netFileUrl);
  METHODS(GetBattleViewData, SendTextBattleData, CallBack, BytesToLuaTable);
  // The casts choose between the two overloads, whose shared name alone would be ambiguous.
  // Scripts see both under one name, told apart by the extra leading string.
  METHOD("DecBytesToLuaTable",
         static_cast<bool (*)(View, View, int, int, TextOut)>(&BattleViewHelper::DecBytesToLuaTable));
  METHOD("DecBytesToLuaTable",
         static_cast<bool (*)(View, View, View, int, int, TextOut)>(&BattleViewHelper::DecBytesToLuaTable));
}
