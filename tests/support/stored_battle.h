// A stored battle in which units walk and strike, and the demo's schemas.
#pragma once

#include "base/files.h"
#include "battle/data/data_convert.h"
#include "battle/data/stored_records.h"

inline auto DemoSchema(const std::string& name = "BattleViewTypeDefineDatas") {
  return BattleNew::DataConvert::SchemaOf(
      platform::ReadFile("demo/assets/ByteConfig/" + name + ".bytes").value());
}

// Returns the battle as stored bytes, with the tags of the demo's schema.
inline std::string StoredBattle(int frames, int units) {
  using namespace BattleAmbrelView;
  using platform::Make;
  const auto battle = Make<BattleViewNetData>();
  battle->BattleId = 77;
  battle->AttackerName = "Ann";
  battle->ViewFrameDatas.Resize(frames);
  for (int number = 0; number < frames; ++number) {
    ViewFrameData& frame = *(battle->ViewFrameDatas[number] = Make<ViewFrameData>());
    frame.Frame = number;
    frame.Datas.Resize(units);
    for (int unit = 0; unit < units; ++unit) {
      if ((number + unit) % 3 == 2) {
        const auto blow = Make<DamageEffectCauseDamage>();
        blow->LogicUniqueId = number * units + unit;
        blow->SenderUUID = std::uint8_t(unit);
        blow->RemoveHp = number * 7919 % 5000;
        frame.Datas[unit] = blow;
      } else {
        const auto step = Make<UpdateWalkPos>();
        step->SenderUUID = std::uint8_t(unit);
        step->Pos = Make<DoubleVector2>();
        step->Pos->X = number * 133 % 40000 + unit * 1511 - 20000;
        step->Pos->Z = unit * 2999 + number * 31 % 9000;
        frame.Datas[unit] = step;
      }
    }
  }
  BattleSystem::TagTable tags = BattleInstanceHelper::Tags();
  tags.Adopt(*DemoSchema());
  std::string bytes;
  WriteSlot(bytes, tags, battle.Get());
  return bytes;
}
