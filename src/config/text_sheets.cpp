#include "config/text_sheets.h"

#include <deque>
#include <filesystem>
#include <set>

#include "base/files.h"
#include "base/json.h"
#include "config/sheet_writer.h"
#include "core/string_utils.h"

namespace TolvekCore {
namespace {

using platform::Field;
using platform::JsonReader;
using platform::Type;

// Finds a stored column. "Base.name" is the base's column of that name, when a derived class has one, too.
const Field* FindColumn(const Type& row, std::string_view name) {
  std::string_view base;
  if (const auto dot = name.find('.'); dot != name.npos) {
    base = name.substr(0, dot);
    name.remove_prefix(dot + 1);
  }
  for (const Type* type = &row; type; type = type->base) {
    if (!base.empty() && type->Name() != base) continue;
    for (const Field& field : type->fields)
      if (name == field.name) return &field;
  }
  return nullptr;
}

class Packer : platform::Links {
 public:
  void Add(const ConfigManagerImpl::Sheet& sheet, const std::string& path) {
    const std::string text = platform::ReadFile(path).value_or("[]");
    tables_.push_back({sheet, path, std::string(StringUtils::TrimBom(text)), {}});
  }

  std::map<std::string, std::string> Pack(const std::string& mapAssetPath) {
    Each([this](Table& table) { MakeRows(table); });  // all rows exist before links look for them
    Each([this](Table& table) { FillRows(table); });

    std::map<std::string, std::string> assets;
    SheetMap map;
    for (const Table& table : tables_) {
      std::vector<const Config*> rows;
      auto& group = map[table.sheet.Group];  // entered even without rows
      for (const Row& row : table.rows) {
        rows.push_back(row.object.get());
        group[row.object->id] = platform::Hash31(table.sheet.Name);
      }
      assets[table.sheet.AssetPath] = WriteSheet(std::move(rows));
    }
    assets[mapAssetPath] = WriteSheetMap(map);
    return assets;
  }

 private:
  struct Row {
    std::unique_ptr<Config> object;
    std::string_view text;
  };
  struct Table {
    const ConfigManagerImpl::Sheet& sheet;
    std::string path, text;
    std::vector<Row> rows;
  };

  template <class F>
  void Each(F&& work) {
    for (Table& table : tables_) {
      try {
        work(table);
      } catch (const platform::JsonError& error) {
        throw std::runtime_error(table.path + ": " + error.what());
      }
    }
  }

  void MakeRows(Table& table) {
    JsonReader in(table.text);
    in.Array([&] {
      in.Peek();
      const JsonReader begin = in;
      table.rows.push_back(
          {std::unique_ptr<Config>(static_cast<Config*>(table.sheet.RowType.Make())), in.Skip()});
      Config& row = *table.rows.back().object;
      JsonReader members = begin;
      members.Object([&](std::string_view name) {
        name == "id" ? void(row.id = members.Value<std::int64_t>()) : void(members.Skip());
      });
      if (!row.id) begin.Fail("a row without id");
      if (!rows_.Add(table.sheet.Group, row.id, &row)) begin.Fail("id twice: " + std::to_string(row.id));
    });
    in.Finish();
  }

  void FillRows(Table& table) {
    for (const Row& row : table.rows) {
      JsonReader in = JsonReader(table.text, this).Inside(row.text);
      in.Object([&](std::string_view name) {
        const Field* column = FindColumn(table.sheet.RowType, name);
        if (!column) in.Fail(table.sheet.Name + " has no column " + std::string(name));
        in.Value(*column->type, column->In(row.object.get()));
      });
    }
  }

  platform::Object* Find(std::int32_t group, std::int64_t id) override {
    Config** row = rows_.Find(group, id);
    return row ? *row : nullptr;
  }

  std::deque<Table> tables_;
  RowTable<Config*> rows_;
};

}  // namespace

std::map<std::string, std::string> PackTextSheets(const ConfigManagerImpl& registry,
                                                  const std::string& folder,
                                                  const std::string& mapAssetPath) {
  Packer packer;
  std::set<std::filesystem::path> files;
  if (std::filesystem::exists(folder)) {
    for (const auto& entry : std::filesystem::directory_iterator(folder))
      if (entry.path().extension() == ".json") files.insert(entry.path());
  }
  for (const auto& sheet : registry.Sheets()) {
    const std::filesystem::path file = std::filesystem::path(folder) / (sheet->Name + ".json");
    files.erase(file);
    packer.Add(*sheet, file);
  }
  if (!files.empty())
    throw std::runtime_error(files.begin()->string() + ": no such table; its row class must be registered");
  return packer.Pack(mapAssetPath);
}

std::string RowText(const Config& row) {
  const Type& type = platform::TypeOf(row);
  const std::unique_ptr<platform::Object> fresh(type.Make());
  std::string text;
  for (const Type* part : PartsOf(type)) {
    for (const Field& field : part->fields) {
      std::string value, usual;
      platform::WriteJson(value, *field.type, field.In(&row), platform::JsonEnums::Names);
      platform::WriteJson(usual, *field.type, field.In(fresh.get()), platform::JsonEnums::Names);
      if (value == usual) continue;
      text += text.empty() ? "{" : ", ";
      const bool hidden = FindColumn(type, field.name) != &field;
      platform::WriteJsonString(text, (hidden ? std::string(part->Name()) + "." : "") + field.name);
      text += ": " + value;
    }
  }
  return text + "}";
}

}  // namespace TolvekCore
