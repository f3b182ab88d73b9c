#include "battle/data/recording.h"

#include <fmt/format.h>

#include "base/json.h"
#include "battle/data/schema.h"
#include "battle/data/stored_records.h"
#include "battle/sim/battle_api.h"

namespace BattleSystem {
namespace {

using namespace TextBattle;
using platform::Reader, platform::Shared;
using Names = std::array<std::string, 256>;  // by unit

template <class T>
Shared<T> Unpacked(std::string_view stream, const TagTable& tags) {
  std::string room;
  Reader reader(UnpackRecord(stream, room));
  const Shared<Record> record = ReadSlot(reader, tags, platform::TypeOf<T>());
  if (!record) throw std::runtime_error("the record is empty");
  return Shared<T>(static_cast<T*>(record.Get()));
}

// The record's class, and the fields that this class itself declares: "HeroSkillCast SenderUUID=3
// SkillID=101".
std::string Line(const Record& record) {
  const platform::Type& type = platform::TypeOf(record);
  std::string line(type.Name());
  for (const platform::Field& field : type.fields) {
    line += fmt::format(" {}=", field.name);
    if (field.kind != platform::Kind::Shared)
      platform::WriteJson(line, *field.type, field.In(&record));
    else if (const platform::Object* inner = GetObject(*field.type, field.In(&record)))
      line += "(" + Line(static_cast<const Record&>(*inner)) + ")";
  }
  return line;
}

std::string Sentence(const NetParseData& event, const Names& names) {
  const std::string &sender = names[event.SenderUUID], &receiver = names[event.ReciverUUID];
  if (dynamic_cast<const NetDeathStartData*>(&event)) return sender + " falls";
  if (const auto* start = dynamic_cast<const NetEffectStartData*>(&event))
    return fmt::format("{} gives {} effect {}", sender, receiver, start->effectId);
  if (const auto* end = dynamic_cast<const NetEffectEndData*>(&event))
    return fmt::format("{} loses effect {}", receiver, end->effectId);
  if (const auto* blow = dynamic_cast<const NetDamageEffectCauseDamageData*>(&event)) {
    return fmt::format("{} hits {} for {}, leaving {}", names[blow->SourceUUID], names[blow->TargetUUID],
                       blow->RemoveHp, blow->SurplusHp);
  }
  return sender + ": " + Line(event);
}

std::string SchemaAsset(const TagTable& tags) {
  std::string bytes;
  BattleNew::ProtoConvertData::Of(tags).Serialize(bytes);
  return bytes;
}

}  // namespace

Recording::Recording(ZRBattle& battle)
    : battle_(&battle),
      view_(battle.New<ViewExtraManager>(battle)),
      text_(battle.New<TextBattleManager>(battle)) {
  battle.ExtraFunctions.push_back(view_);
  battle.ExtraFunctions.push_back(text_);
  BattleAPI::IntroduceRoles(battle, *text_);
}

std::string Recording::Frames() const {
  std::string file;
  for (int index = 0; const platform::Text frame = view_->GetFrameDataByIndex(index); ++index) {
    platform::Put(file, std::uint32_t(frame.View().size()));
    file += frame.View();
  }
  return file;
}

std::string Recording::Report() const { return std::string(text_->GetResult().bytes.View()); }

std::vector<std::string_view> SplitFrames(std::string_view file) {
  std::vector<std::string_view> frames;
  for (Reader reader(file); reader.Left();) frames.push_back(reader.Take(reader.Get<std::uint32_t>()));
  return frames;
}

std::string FramesForPeople(std::string_view file) {
  std::string text;
  for (const std::string_view stream : SplitFrames(file)) {
    const auto frame = Unpacked<ViewFrameData>(stream, BattleInstanceHelper::Tags());
    for (const Shared<ViewBaseData>& event : frame->Datas)
      if (event) text += fmt::format("{:>5}  {}\n", frame->Frame, Line(*event));
  }
  return text;
}

std::string ReportForPeople(std::string_view file) {
  const auto report = Unpacked<NetTextBattleData>(file, ReportTags());
  Names names;
  for (std::size_t unit = 0; unit < names.size(); ++unit) names[unit] = fmt::format("#{}", unit);
  std::string text;
  for (const auto& [side, units] :
       {std::pair{"attack ", report->AtkFightRolesData}, {"defence", report->DefFightRolesData}}) {
    for (const Shared<NetFightRoleData>& unit : units) {
      if (!unit) continue;
      names[unit->UID] = fmt::format("{}#{}", unit->Name.View(), unit->UID);
      text += fmt::format("{}  {}\n", side, names[unit->UID]);
    }
  }
  for (const Shared<NetParseData>& event : report->ALLParseDatas)
    if (event) text += fmt::format("{:>5}  {}\n", event->StatisticsFrame, Sentence(*event, names));
  return text + fmt::format("{:>5}  the end\n", report->RunTime);
}

std::string ViewSchemaAsset() {
  TagTable tags = BattleAmbrelView::BattleInstanceHelper::Tags();
  tags.NumberFrom(27);
  return SchemaAsset(tags);
}

std::string ReportSchemaAsset() { return SchemaAsset(ReportTags()); }

}  // namespace BattleSystem
