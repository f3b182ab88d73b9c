// The part of a server that fights battles and keeps their reports, for the demo and the tests.
//   "/game/fight" {"record": TEXT, "orders": JSON}   fights it, and answers [uid, the address of its reports]
//   "/game/report/get_fight_log_ext" {"uid", "log_type"}   a report, if it fits into a frame
//   "/game/report/get_fight_format" {"uid"}   the log types that there are
//   GET /reports/UID/LOG_TYPE   a report
// The record is as in demo/battles; the orders, which may be missing, are the player's inputs. Of the battles
// only the last 64 are kept.
#pragma once

#include <map>
#include <string>

#include "battle/sim/records/input_records.h"
#include "config/registry.h"
#include "standins/surroundings.h"

// By log type, packed but for "text": "replay" is the stored battle for the converter, "bare" the same
// without the slot round it, for a NetBattleSimulator; then "text" and "statistics".
using BattleReports = std::map<std::string, std::string, std::less<>>;
BattleReports FightAndReport(TolvekCore::ConfigManagerImpl& registry, const FightWeb& record);

std::string StatisticsSchemaAsset();  // "ByteConfig/BattleRecordTypeDefineDatas"

class BattleArchive {
 public:
  BattleArchive(Surroundings& outside, TolvekCore::ConfigManagerImpl& registry);  // both must outlive it
  BattleArchive(const BattleArchive&) = delete;
  ~BattleArchive();

  std::int64_t Keep(BattleReports reports);  // returns their uid; the first is 1
  std::string UrlOf(std::int64_t uid) const;  // to be followed by a log type

 private:
  ErlType Fight(const ErlKVMessage& request);
  const BattleReports& ReportsFor(const ErlKVMessage& request) const;
  HttpServer::Reply Serve(const HttpServer::Request& request) const;

  Surroundings& outside_;
  TolvekCore::ConfigManagerImpl& registry_;
  std::map<std::int64_t, BattleReports> battles_;  // by uid; the HTTP server's threads read it too
  std::int64_t lastUid_ = 0;
};
