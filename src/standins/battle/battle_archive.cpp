/*
 * Fights recorded battles without a display, turns each into a set of reports, and hands these out
 * by command and over HTTP. A fight command reads its record, runs it through FightAndReport and
 * gives the outcome to Keep, whose uid is the key for the two report commands and for the HTTP
 * route. The map of battles is shared with the HTTP server's threads, so Keep pauses that server
 * while it changes the map. The handlers capture the archive itself, which is why its destructor
 * takes them back.
 */
#include "standins/battle/battle_archive.h"

#include <fmt/format.h>

#include "base/json.h"
#include "battle/data/data_convert.h"
#include "battle/data/recording.h"
#include "battle/sim/headless.h"
#include "battle/sim/records/recorder.h"
#include "core/text.h"
#include "standins/battle/chronicler.h"

using namespace BattleSystem;
using platform::Make, platform::Shared;

// ---- the statistics, whose classes the game knows only from the schema ----

namespace BattleStatistics {

// Declared ahead of the structs because their Tags() call it, while its table in turn needs both
// types described.
const TagTable& StatisticsTags();

struct NetRoleRecordData : Record {
  std::int32_t Sid = 0;
  std::uint8_t Camp = 0, IsDead = 0;
  std::int64_t Damage = 0, BearDamage = 0, Heal = 0;

  const TagTable& Tags() const override { return StatisticsTags(); }
};

struct NetBattleRecordData : Record {
  std::uint8_t VictorCamp = 0;
  std::int32_t Frames = 0;
  Array<Shared<NetRoleRecordData>> Roles;

  const TagTable& Tags() const override { return StatisticsTags(); }
};

DESCRIBE(NetRoleRecordData, Record) { FIELDS(Sid, Camp, IsDead, Damage, BearDamage, Heal); }
DESCRIBE(NetBattleRecordData, Record) { FIELDS(VictorCamp, Frames, Roles); }

// The table is built on the first call and then shared. The tags 1 and 2 go into the stored
// statistics as well as into the schema asset, so changing one here makes earlier records
// unreadable with the new schema.
const TagTable& StatisticsTags() {
  static const TagTable tags(
      {{1, &platform::TypeOf<NetBattleRecordData>()}, {2, &platform::TypeOf<NetRoleRecordData>()}}, {});
  return tags;
}

static Shared<NetBattleRecordData> Of(const BattleResult& result) {
  const auto whole = Make<NetBattleRecordData>();
  whole->VictorCamp = std::uint8_t(result.winner);
  whole->Frames = result.frames;
  // The array gets its full size for both sides at once, and place runs on from one camp to the
  // next: with 3 attackers and 2 defenders, the defenders fill the indices 3 and 4.
  auto* place = whole->Roles.Resize(int(result.atk_hero_recorder.size() + result.def_hero_recorder.size()));
  for (const std::uint8_t camp : {0, 1}) {
    for (const BattleRoleResult& hero : camp ? result.def_hero_recorder : result.atk_hero_recorder) {
      NetRoleRecordData& role = *(*place++ = Make<NetRoleRecordData>());
      role.Sid = hero.sid;
      role.Camp = camp;
      role.IsDead = std::uint8_t(hero.isdead);
      role.Damage = hero.damage;
      role.BearDamage = hero.hit_damage;
      role.Heal = hero.curevalue;
    }
  }
  return whole;
}

}  // namespace BattleStatistics

// The schema comes from the same tag table that writes the statistics, so the two cannot drift
// apart.
std::string StatisticsSchemaAsset() {
  std::string bytes;
  BattleNew::ProtoConvertData::Of(BattleStatistics::StatisticsTags()).Serialize(bytes);
  return bytes;
}

// ---- fighting ----

namespace {

constexpr const char *kFight = "/game/fight", *kReport = "/game/report/get_fight_log_ext",
                     *kFormat = "/game/report/get_fight_format", *kRoute = "/reports/";

// The result is copied into a string of its own, since room, which PackRecord may use for its
// bytes, ends with this function.
std::string Packed(std::string_view bytes) {
  std::string room;
  return std::string(PackRecord(bytes, room));
}

std::string SlotOf(const Record& record, const TagTable& tags) {
  std::string bytes;
  WriteSlot(bytes, tags, &record);
  return bytes;
}

}  // namespace

BattleReports FightAndReport(TolvekCore::ConfigManagerImpl& registry, const FightWeb& record) {
  // The recording and the chronicler must be attached before Finish runs the battle, as they
  // gather their data while it is fought.
  HeadlessBattle run(registry, record, HeadlessBattle::Summary::Off);
  const Recording recording(run.Battle());
  const Chronicler& chronicler = Chronicler::Follow(run.Battle());
  run.Finish();

  const auto chronicle = chronicler.Chronicle();
  // The chronicler doesn't know the record, so the id and the names are filled in here. The
  // defender's name is that of the first enemy, so the record needs at least one.
  chronicle->BattleId = record.fight_data->battleId;
  chronicle->AttackerName = record.fight_data->fightRole->fightName;
  chronicle->DefenderName = record.fight_data->fightEnemy[0]->fightName;
  // The tags are a copy, so adopting the view's schema leaves the helper's own table as it was.
  TagTable tags = BattleAmbrelView::BattleInstanceHelper::Tags();
  tags.Adopt(*BattleNew::DataConvert::SchemaOf(ViewSchemaAsset()));
  const std::string slot = SlotOf(*chronicle, tags);
  const auto statistics = BattleStatistics::Of(run.Battle().BattleRecorder->GetResult());
  // The bare report is the slot without its first two bytes, and both are packed separately. The
  // text report stays unpacked.
  return {{"replay", Packed(slot)},
          {"bare", Packed(std::string_view(slot).substr(2))},
          {"text", recording.Report()},
          {"statistics", Packed(SlotOf(*statistics, BattleStatistics::StatisticsTags()))}};
}

// ---- serving ----

BattleArchive::BattleArchive(Surroundings& outside, TolvekCore::ConfigManagerImpl& registry)
    : outside_(outside), registry_(registry) {
  outside.http.Route(kRoute, [this](const HttpServer::Request& request) { return Serve(request); });
  // Without a game server the archive still serves its reports over HTTP, and battles come in
  // through Keep alone.
  if (!outside.server) return;
  auto& services = outside.server->services;
  services[kFight] = [this](const ErlKVMessage& request) { return Fight(request); };
  services[kReport] = [this](const ErlKVMessage& request) -> ErlType {
    const BattleReports& reports = ReportsFor(request);
    const auto found = reports.find(request.getValue("log_type").ValueString().View());
    if (found == reports.end()) throw std::runtime_error("no such report");
    return ErlByteArray(found->second);
  };
  // The types come in the order of the map's keys, which for the reports of FightAndReport gives
  // "bare,replay,statistics,text".
  services[kFormat] = [this](const ErlKVMessage& request) -> ErlType {
    std::string logTypes;
    for (const auto& report : ReportsFor(request)) logTypes += (logTypes.empty() ? "" : ",") + report.first;
    return ErlString(logTypes);
  };
}

BattleArchive::~BattleArchive() {
  outside_.http.Unroute(kRoute);
  if (!outside_.server) return;
  for (const char* command : {kFight, kReport, kFormat}) outside_.server->services.erase(command);
}

// The pause lasts until the return, so no HTTP thread reads the map meanwhile. Keeping battle 65
// erases battle 1 and leaves 2 to 65; up to battle 64 the erased key is 0 or less, which no battle
// has.
std::int64_t BattleArchive::Keep(BattleReports reports) {
  constexpr int kKept = 64;
  const auto paused = outside_.http.Pause();
  battles_[++lastUid_] = std::move(reports);
  battles_.erase(lastUid_ - kKept);
  return lastUid_;
}

std::string BattleArchive::UrlOf(std::int64_t uid) const {
  return outside_.http.Url(fmt::format("{}{}/", kRoute, uid));
}

HttpServer::Reply BattleArchive::Serve(const HttpServer::Request& request) const {
  // The leading slash yields an empty first part, so "/reports/7/text" has its uid at index 2 and
  // its log type at index 3. A uid that is no number becomes 0, and as uids start at 1 this ends
  // in a 404.
  const auto parts = TolvekCore::Split(request.path, "/");  // /reports/UID/LOG_TYPE
  const auto battle = battles_.find(TolvekCore::ParseNumber<std::int64_t>(parts.at(2)).value_or(0));
  if (battle == battles_.end()) return {.status = 404};
  const auto report = battle->second.find(parts.at(3));
  return report == battle->second.end() ? HttpServer::Reply{.status = 404}
                                        : HttpServer::Reply{.body = report->second};
}

ErlType BattleArchive::Fight(const ErlKVMessage& request) {
  const Shared<FightWeb> record = ReadBattleRecord(request.getValue("record").ValueString());
  // Orders in the request replace those of the record; without them the record's own are fought.
  if (const ErlType orders = request.getValue("orders")) {
    const platform::Text json = orders.ValueString();
    record->orders = platform::JsonReader(json).Value<decltype(record->orders)>();
  }
  const std::int64_t uid = Keep(FightAndReport(registry_, *record));
  return ErlArray::Of(ErlLong(uid), ErlString(UrlOf(uid)));
}

// The reference points into the map, so a caller must be done with it before a later Keep drops
// that battle.
const BattleReports& BattleArchive::ReportsFor(const ErlKVMessage& request) const {
  const auto battle = battles_.find(request.getValue("uid").ValueLong());
  if (battle == battles_.end()) throw std::runtime_error("no such battle");
  return battle->second;
}
