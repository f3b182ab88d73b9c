/*
 * Runs a recorded battle frame by frame and boils it down to a checksum and a report.
 * ReadBattleRecord turns JSON or a term into a FightWeb, from which HeadlessBattle builds the
 * battle and hands it the recorded inputs. After each frame BattleChecksum adds the chiefs'
 * positions and hp, the random seed and the new summary entries, so two runs that part ways show
 * different sums. FirstDifference then finds the place in two texts.
 */
#include "battle/sim/headless.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/json.h"
#include "battle/sim/battle_api.h"
#include "battle/sim/records/recorder.h"
#include "battle/sim/records/synchronous_tool.h"
#include "battle/sim/skills/battle_utils.h"
#include "battle/sim/units/chiefs.h"

namespace BattleSystem {
namespace {

using platform::Make, platform::Shared;

[[noreturn]] void Refuse(std::string_view why) {
  throw std::invalid_argument("damaged battle record: " + std::string(why));
}

void ReadText(std::string_view text, FightWeb& record) {
  bool hasInputs = false;
  platform::JsonReader glance(text);
  // The first pass only gathers the outermost names: a text with fight_data or orders is a whole
  // record, one without them is the battle data alone.
  glance.Object([&](std::string_view name) {
    hasInputs |= name == "fight_data" || name == "orders";
    glance.Skip();
  });
  platform::JsonReader reader(text);
  reader.RefuseUnknown();  // a misspelt number would silently be 0
  if (hasInputs)
    reader.Value(platform::TypeOf<FightWeb>(), &record);
  else
    record.fight_data = reader.Value<Shared<SCBattleData>>();
  reader.Finish();
}

void ReadTerm(std::string_view bytes, FightWeb& record) {
  TolvekCore::ByteBuffer data{std::string(bytes)};
  const ErlType term = TolvekCore::ByteKit::natureAnalyse(data);
  if (!term.As<ErlArray>()) throw std::runtime_error("it is neither a JSON object nor a tuple");
  // A tuple as long as FightWeb has fields is a whole record, one of another length the battle
  // data alone. Adding a field to FightWeb shifts that length.
  if (term.Length() == std::ssize(platform::TypeOf<FightWeb>().fields)) return record.Deserialize(term);
  record.fight_data = Make<SCBattleData>();
  record.fight_data->Deserialize(term);
}

Held<ZRBattle> Build(TolvekCore::ConfigManagerImpl& registry, const FightWeb& record) {
  if (!record.fight_data) Refuse("fight_data is missing");
  for (int i = 0; i < record.orders.size(); ++i)
    if (!record.orders[i]) Refuse(fmt::format("orders[{}] is missing", i));
  const auto data = Make<BattleData>();
  data->InitData(*record.fight_data);
  // This state belongs to no single battle, so it is cleared before a new one is built, or an
  // earlier run could change the replay.
  BattleUtils::ResetSummonBirthPoints();
  const Held<ZRBattle> battle = BattleAPI::Create(registry, *Make<BattleScene>(), *data, true);
  battle->GetExternalAction(record.orders);
  return battle;
}

std::string UnitLines(const ZRBattle& battle, std::string_view side,
                      const std::vector<BattleRoleResult>& units) {
  std::string lines;
  // Dividing by 10000 prints an hp of 1230000 as 123; the last column adds up killed heroes and
  // soldiers.
  for (const BattleRoleResult& unit : units) {
    lines += fmt::format("{:<9}{:<22}{:>4}{:>6}{:>9.0f}{:>9}{:>9}{:>9}{:>7}{:>6}\n", side,
                         Required<BattleRoleConfig>(*battle.ConfigManagerImpl, unit.sid).Name.View(), unit.lv,
                         unit.pos, unit.hp / 10000, unit.damage, unit.hit_damage, unit.curevalue,
                         unit.release_skill, unit.hero_kill + unit.soldier_kill);
  }
  return lines;
}

std::string_view LineAt(std::string_view text, std::size_t start) {
  if (start >= text.size()) return "(it has ended)";
  // Without a further line break the count is huge, and substr stops at the end of the text.
  return text.substr(start, text.find_first_of("\r\n", start) - start);
}

}  // namespace

Shared<FightWeb> ReadBattleRecord(std::string_view bytes) {
  const auto record = Make<FightWeb>();
  const std::size_t first = bytes.find_first_not_of(" \t\r\n");
  try {
    (first != bytes.npos && bytes[first] == '{') ? ReadText(bytes, *record) : ReadTerm(bytes, *record);
  } catch (const std::exception& error) {
    Refuse(error.what());
  }
  return record;
}

HeadlessBattle::HeadlessBattle(TolvekCore::ConfigManagerImpl& registry, const FightWeb& record,
                               Summary summary)
    : battle_(Build(registry, record)), checksum_(*battle_, summary) {}

// Start waits for the first step. The frame that ends the battle is still summed, though the call
// returns false, and a further call changes nothing.
bool HeadlessBattle::Step() {
  if (battle_->IsEnd) return false;
  if (!battle_->IsStart) battle_->Start();
  battle_->Update(BattleDefine::FRAME_DELTA);
  checksum_.SumFrame();
  return !battle_->IsEnd;
}

void HeadlessBattle::Finish() {
  while (Step()) {
  }
}

// Holds the whole summary only with Summary::Kept; otherwise SumFrame forgets the entries after
// each frame.
std::string HeadlessBattle::SummaryText() const {
  std::string text;
  for (const std::string& entry : battle_->BattleRecordListener->Summary()) text += entry;
  return text;
}

BattleChecksum::BattleChecksum(ZRBattle& battle, Summary summary) : battle_(&battle), summary_(summary) {
  battle.IsRecordSettlement = summary != Summary::Off;
}

// FNV-1a.
void BattleChecksum::Sum(std::string_view bytes) {
  std::uint64_t sum = checksum_;
  // The cast matters where char is signed: a byte of 0xE5 would otherwise widen to a negative
  // number and flip the upper bits too.
  for (const char byte : bytes) sum = (sum ^ std::uint8_t(byte)) * 0x100000001B3;
  checksum_ = sum;
}

void BattleChecksum::SumFrame() {
  const auto sumBits = [this](double number) {
    if (std::isnan(number))
      number = std::numeric_limits<double>::quiet_NaN();  // processors differ in its sign
    Sum({reinterpret_cast<const char*>(&number), sizeof number});
  };
  for (const BattleRole* chief : battle_->Scene->AllChiefs)
    for (const double number : {chief->Position.x, chief->Position.y, chief->Get(ERoleProperty::Hp)})
      sumBits(number);
  sumBits(battle_->Random.getSeed());

  BattleSynchronousTool& tool = *battle_->BattleRecordListener;
  while (summed_ < tool.Summary().size()) Sum(tool.Summary()[summed_++]);
  // summed_ counts the entries already in the checksum. Kept entries stay, and so does the count;
  // once they are forgotten it returns to 0, or after 3 forgotten entries the next 3 would be
  // passed over.
  if (summary_ == Summary::Kept) return;
  tool.ForgetSummary();
  summed_ = 0;
}

std::string BattleChecksum::Report() const {
  const ZRBattle& battle = *battle_;
  const BattleResult result = battle.BattleRecorder->GetResult();
  const char* winner = !battle.IsEnd                                ? "nobody yet"
                       : battle.VictorCamp == BattleDefine::MY_CAMP ? "attackers"
                                                                    : "defenders";
  std::string report = fmt::format("winner    {}{}\nduration  {:.2f} s, {} frames\n\n", winner,
                                   result.frames > result.maxFrames ? ", the time is up" : "",
                                   battle.Frame * BattleDefine::FRAME_DELTA, battle.Frame);
  report += "side     unit                 level place       hp    dealt    taken   healed skills kills\n";
  report += UnitLines(battle, "attack", result.atk_hero_recorder);
  report += UnitLines(battle, "attack", result.atk_soldier_recorder);
  report += UnitLines(battle, "defence", result.def_hero_recorder);
  report += UnitLines(battle, "defence", result.def_soldier_recorder);
  return report + fmt::format("\nchecksum  {:016x}\n", checksum_);
}

std::optional<std::string> FirstDifference(std::string_view one, std::string_view other) {
  if (one == other) return {};
  const std::string_view same =
      one.substr(0, std::size_t(std::ranges::mismatch(one, other).in1 - one.begin()));
  const std::size_t start = same.rfind('\n') + 1;
  std::string place = fmt::format("line {}", std::ranges::count(same, '\n') + 1);
  constexpr std::string_view kFrame = "当前帧: ";
  // The number is read from `one`, as the common part may end within it: frames 12 and 13 share
  // only the 1, and 12 is reported.
  if (const std::size_t frame = same.rfind(kFrame); frame != same.npos)
    place += fmt::format(", in or after frame {}", LineAt(one, frame + kFrame.size()));
  return fmt::format("{}:\n< {}\n> {}\n", place, LineAt(one, start), LineAt(other, start));
}

}  // namespace BattleSystem
