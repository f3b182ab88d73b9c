#include "config/authoring/config_load_helper.h"

#include <algorithm>

#include "base/files.h"
#include "config/cells.h"
#include "core/string_utils.h"

namespace {

std::string DataPath(const std::string& path) { return platform::GetFolders().data + "/" + path; }

}  // namespace

ConfigLoadHelper::ConfigLoadHelper(std::span<const PathStruct> paths) {
  for (const PathStruct& path : paths) {
    const std::optional<std::string> text = platform::ReadFile(DataPath(path.Path));
    if (!text) throw std::runtime_error("no such file: " + DataPath(path.Path));
    Init(TolvekCore::StringUtils::TrimBom(*text), path, true);
  }
}

ConfigLoadHelper::ConfigLoadHelper(std::string_view text, const PathStruct& path) { Init(text, path, false); }

void ConfigLoadHelper::Init(std::string_view text, const PathStruct& path, bool skipsLine) {
  ConfigMsg grid;
  grid.Message = TolvekCore::TableLines(text);
  if (skipsLine && !grid.Message.empty()) grid.Message.erase(grid.Message.begin());
  for (std::size_t i = 0; i < grid.Message.size(); ++i) {
    const std::string& id = grid.Message[i].at(std::size_t(path.IdColumn));
    if (!id.empty()) grid.IdDic[id] = int(i);
  }
  const std::vector<std::string>& titles = grid.Message.at(std::size_t(path.TitleLine));
  for (std::size_t i = 0; i < titles.size(); ++i)
    if (!titles[i].empty()) grid.TitleDic[titles[i]] = int(i);
  AddToDic(GetKey(path.Path), std::move(grid));
}

std::string ConfigLoadHelper::GetKey(std::string_view path) {
  const std::string_view file = path.substr(path.rfind('/') + 1);
  return std::string(file.substr(0, file.find('.')));
}

ConfigMsg* ConfigLoadHelper::Find(const std::string& key) {
  const auto found = dic.find(key);
  return found == dic.end() ? nullptr : &found->second;
}
const ConfigMsg* ConfigLoadHelper::Find(const std::string& key) const {
  return const_cast<ConfigLoadHelper*>(this)->Find(key);
}

std::optional<std::string> ConfigLoadHelper::GetMsgFromDic(const ConfigMsgInfo& info) const {
  const ConfigMsg* grid = Find(info.ConfigName);
  if (!grid) return std::nullopt;
  return grid->Message[std::size_t(grid->IdDic.at(info.ID))].at(std::size_t(grid->TitleDic.at(info.Title)));
}

bool ConfigLoadHelper::SetToDic(const ConfigMsgInfo& info) {
  ConfigMsg* grid = Find(info.ConfigName);
  if (!grid) return false;
  grid->Message[std::size_t(grid->IdDic.at(info.ID))].at(std::size_t(grid->TitleDic.at(info.Title))) =
      info.Target;
  return true;
}

std::optional<std::vector<std::string>> ConfigLoadHelper::GetIdsFromDic(const std::string& configName) const {
  const ConfigMsg* grid = Find(configName);
  if (!grid) return std::nullopt;
  std::vector<std::string> ids;
  for (const auto& [id, line] : grid->IdDic)
    if (IsNumber(id)) ids.push_back(id);
  return ids;
}

bool ConfigLoadHelper::IsNumber(std::string_view msg) {
  return TolvekCore::ParseNumber<std::int64_t>(msg).has_value();
}

void ConfigLoadHelper::ChangeColType(const std::string& configName, const std::string& colName,
                                     const platform::Type& enumeration) {
  ConfigMsg* grid = Find(configName);
  if (!grid) return;
  const auto column = std::size_t(grid->TitleDic.at(colName));
  for (std::vector<std::string>& line : grid->Message) {
    std::string& cell = line.at(column);
    const auto member = std::ranges::find_if(enumeration.constants, [&](const platform::Constant& constant) {
      return TolvekCore::StringUtils::IEquals(constant.name, cell);
    });
    if (cell == "enum")
      cell = "int";
    else if (member != enumeration.constants.end())
      cell = std::to_string(member->value);
  }
}

void ConfigLoadHelper::RetainColFromDic(const std::string& key, std::span<const std::string> colNames) {
  ConfigMsg* grid = Find(key);
  if (!grid) return;
  std::vector<int> dropped;
  std::map<int, std::string> kept;
  for (const auto& [title, column] : grid->TitleDic)
    if (std::ranges::find(colNames, title) == colNames.end())
      dropped.push_back(column);
    else
      kept[column] = title;
  std::ranges::sort(dropped, std::greater());
  for (std::vector<std::string>& line : grid->Message) {
    if (line.size() < 3) continue;
    for (const int column : dropped)
      if (column < int(line.size())) line.erase(line.begin() + column);
  }
  grid->TitleDic.clear();
  for (const auto& [column, title] : kept) grid->TitleDic.emplace(title, int(grid->TitleDic.size()));
}

void ConfigLoadHelper::DeleteColFromDic(const std::string& key, const std::string& colName) {
  ConfigMsg* grid = Find(key);
  if (!grid || !grid->TitleDic.contains(colName)) return;
  const int deleted = grid->TitleDic.extract(colName).mapped();
  for (std::vector<std::string>& line : grid->Message)
    if (int(line.size()) > deleted) line.erase(line.begin() + deleted);
  for (auto& [title, column] : grid->TitleDic) column -= column > deleted;
}

bool ConfigLoadHelper::WriteToPath(const std::string& key, const std::string& path) const {
  const ConfigMsg* grid = Find(key);
  if (!grid) return false;
  std::string text = "\xEF\xBB\xBF关联表" + std::string(grid->Message.at(0).size() - 1, '\t');
  for (const std::vector<std::string>& line : grid->Message) {
    text += "\r\n";
    for (const std::string& cell : line) text.append(&cell == &line[0] ? "" : "\t") += cell;
  }
  platform::ReplaceFile(DataPath(path), text);
  return true;
}
