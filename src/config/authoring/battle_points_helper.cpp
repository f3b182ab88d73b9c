#include "config/authoring/battle_points_helper.h"

#include <ranges>

#include "base/log.h"
#include "base/methods.h"
#include "config/authoring/config_load_helper.h"
#include "core/text.h"
#include "platform/scene/templates.h"

using platform::Ref;
using platform::SceneObject;
using platform::Vec3;
using TolvekCore::Split;

namespace {

const PathStruct kTable{"TxtBattleSystem/BattleSystemConfig/BattlePointsConfig.txt", 2, 0};
constexpr std::string_view kBetweenWaves = "`", kBetweenPoints = "|", kBetweenNumbers = "+";

template <class T>
std::vector<T> Numbers(std::string_view text) {
  std::vector<T> numbers;
  for (const std::string_view part : Split(text, kBetweenNumbers)) {
    const std::optional<T> number = TolvekCore::ParseNumber<T>(part);
    if (!number) throw std::invalid_argument("no number: " + std::string(part));
    numbers.push_back(*number);
  }
  return numbers;
}

Vec3 Point(std::string_view text) {
  const std::vector<float> numbers = Numbers<float>(text);
  return {numbers.at(0), 0, numbers.at(1)};
}

BattlePointsHelper::Waves ReadWaves(std::string_view text) {
  BattlePointsHelper::Waves waves;
  for (const std::string_view wave : Split(text, kBetweenWaves)) {
    waves.emplace_back();
    for (const std::string_view point : Split(wave, kBetweenPoints)) waves.back().push_back(Point(point));
  }
  return waves;
}

void PlaceCopies(Ref<SceneObject> prefab, Ref<SceneObject> root, const BattlePointsHelper::Waves& waves,
                 bool facesBack) {
  for (std::size_t wave = 0; wave < waves.size(); ++wave) {
    for (std::size_t i = 0; i < waves[wave].size(); ++i) {
      const Ref<SceneObject> marker = Instantiate(prefab, root);
      marker->name = std::to_string(wave) + "_" + std::to_string(i);
      marker->SetPosition(waves[wave][i]);
      if (facesBack) marker->SetRotation(platform::FromEuler({0, 180, 0}));
    }
  }
}

}  // namespace

void BattlePointsHelper::LoadPoints() {
  ClearPoints();
  const ConfigLoadHelper table({&kTable, 1});
  const auto cell = [&](const char* title) {
    return *table.GetMsgFromDic({ConfigLoadHelper::GetKey(kTable.Path), std::to_string(PointsId), title, ""});
  };
  const std::vector<float> cellSize = Numbers<float>(cell("MapCellSize"));
  const std::vector<std::int32_t> size = Numbers<std::int32_t>(cell("MapSize"));
  CreateBattlePointsPrefab(Point(cell("MapOriginalPoint")), ReadWaves(cell("AtkPoints")),
                           ReadWaves(cell("DefPoints")));
  MapCellSize = {cellSize.at(0), cellSize.at(1)};
  MapSize = {size.at(0), size.at(1)};
}

void BattlePointsHelper::CreateBattlePointsPrefab(Vec3 mapOriginalPoint, const Waves& AttackerPoints,
                                                  const Waves& DefenderPoints) {
  mapOriginalObject = SceneObject::Create("战斗起始点", object);
  mapOriginalObject->SetPosition(mapOriginalPoint);
  battleArrangmentObject = SceneObject::Create("战斗布阵点", object);
  PlaceCopies(AtkPointPrefab, SceneObject::Create("进攻方点位", battleArrangmentObject), AttackerPoints,
              true);
  PlaceCopies(DefPointPrefab, SceneObject::Create("防守方点位", battleArrangmentObject), DefenderPoints,
              false);
}

std::string BattlePointsHelper::GetPointMsg(Ref<SceneObject> point) {
  const Vec3 position = point->Position();
  return TolvekCore::ToText(position.x) + std::string(kBetweenNumbers) + TolvekCore::ToText(position.z);
}

std::string BattlePointsHelper::PointsOf(const std::string& rootName) const {
  std::string text, wave;
  for (const Ref<SceneObject> marker : object->Child(rootName)->Children()) {
    const std::vector<std::string_view> place = Split(marker->name, "_");
    if (!text.empty() && place.at(0) != wave) text += kBetweenWaves;
    if (place.at(1) != "0") text += kBetweenPoints;
    text += GetPointMsg(marker);
    wave = place[0];
  }
  return text;
}

void BattlePointsHelper::SavePoints() {
  if (!LoadOver()) return;
  ConfigLoadHelper table({&kTable, 1});
  const std::string key = ConfigLoadHelper::GetKey(kTable.Path);
  const auto set = [&](const char* title, std::string text) {
    table.SetToDic({key, std::to_string(PointsId), title, std::move(text)});
  };
  using TolvekCore::ToText;
  set("MapSize", ToText(MapSize.at(0)) + "+" + ToText(MapSize.at(1)));
  set("MapCellSize", ToText(MapCellSize.x) + "+" + ToText(MapCellSize.y));
  set("MapOriginalPoint", GetPointMsg(mapOriginalObject));
  set("AtkPoints", PointsOf(attackerRootName));
  set("DefPoints", PointsOf(defenderRootName));
  table.WriteToPath(key, kTable.Path);
  platform::LogInfo("写入数据成功");
}

void BattlePointsHelper::ClearPoints() {
  if (!LoadOver()) return;
  mapOriginalObject = battleArrangmentObject = nullptr;
  MapSize = {0, 0};
  MapCellSize = {};
  for (const Ref<SceneObject> child : std::views::reverse(object->Children())) DestroyNow(child);
}

DESCRIBE(BattlePointsHelper, platform::Component) {
  FIELDS(PointsId, AtkPointPrefab, DefPointPrefab, mapOriginalObject, MapSize, MapCellSize,
         battleArrangmentObject, attackerRootName, defenderRootName);
  METHODS(LoadPoints, SavePoints, ClearPoints);
}
