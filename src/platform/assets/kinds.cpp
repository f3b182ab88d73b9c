#include "platform/assets/kinds.h"

#include <algorithm>

#include "platform/scene/templates.h"

namespace platform {
namespace {

struct Row {
  std::string_view suffix;
  const AssetKind* kind;
  bool isCompanion;
};

std::vector<Row>& Table() {  // the longest suffix first; complete when main begins
  static std::vector<Row> rows;
  return rows;
}

std::string* FindName(Object& asset) {
  const Type* type = FindType(asset);
  const Field* field = type ? type->FindField("name") : nullptr;
  return field && field->kind == Kind::String ? static_cast<std::string*>(field->In(&asset)) : nullptr;
}

MakeAsset DecodeTemplate(AssetFile file) {
  return [file = std::move(file)](Links& links) -> std::vector<KeptObject> {
    const Ref<SceneObject> root = LoadTemplate(file.bytes, &links);
    if (root->name.empty()) root->name = file.name;
    return {KeptObject(root)};
  };
}
const AssetKind templates({".template.json"}, DecodeTemplate, {.namesAssets = AssetKind::Always});

}  // namespace

AssetKind::AssetKind(std::initializer_list<std::string_view> suffixes, Decode decode)
    : AssetKind(suffixes, decode, {}) {}

AssetKind::AssetKind(std::initializer_list<std::string_view> suffixes, Decode decode, Traits traits)
    : decode(decode), traits(traits) {
  for (const std::string_view suffix : suffixes) Table().push_back({suffix, this, false});
  if (!traits.companion.empty()) Table().push_back({traits.companion, this, true});
  std::ranges::sort(Table(), std::greater(), [](const Row& row) { return row.suffix.size(); });
}

AssetFileName ReadAssetFileName(std::string_view file) {
  for (const auto& [suffix, kind, isCompanion] : Table())
    if (file.ends_with(suffix)) return {file.substr(0, file.size() - suffix.size()), kind, isCompanion};
  return {file};
}

std::string NameOfAsset(Ref<Object> asset) {
  const std::string* name = asset ? FindName(*asset) : nullptr;
  return name ? *name : "";
}

KeptObject CopyAsset(const SharedObject& original) {
  const Type* type = FindType(original);
  if (!type || !type->construct) throw std::invalid_argument("an asset of this class cannot be copied");
  const Shared<SharedObject> copy(static_cast<SharedObject*>(type->Make()));
  for (const Type* part = type; part; part = part->base) {
    for (const std::span<Field> fields : {part->fields, part->locals}) {
      for (const Field& field : fields)
        if (field.type->copy) field.type->copy(field.In(copy.Get()), field.In(&original));
    }
  }
  if (std::string* name = FindName(*copy)) *name += kCopySuffix;
  return copy;
}

}  // namespace platform
