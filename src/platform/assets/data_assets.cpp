#include "platform/assets/data_assets.h"

#include <algorithm>

#include "base/json.h"
#include "base/methods.h"
#include "base/record.h"
#include "base/script_words.h"
#include "platform/assets/kinds.h"

namespace platform {
namespace {

// The worker copies the bytes, which may be megabytes; only the main thread shares the copy.
MakeAsset DecodeText(AssetFile file) {
  return [name = std::move(file.name), bytes = Text(file.bytes)](Links&) {
    const auto asset = Make<TextAsset>();
    asset->bytes = bytes;
    return Named(asset, name);
  };
}

// Finds a class by "Settings", "Game.Settings" or "Game::Settings".
const Type& ClassOfData(std::string_view name) {
  const auto storable = [](const Type* type) {
    return type && type->construct && type->Is(TypeOf<SharedObject>());
  };
  const Type* type = TypeNamed(name);
  for (const Type* other = Type::First(); other && !storable(type); other = other->next)
    if (other->Name() == name) type = other;
  if (!storable(type)) throw std::runtime_error("no class of data is called \"" + std::string(name) + "\"");
  return *type;
}

Shared<SharedObject> MakeOfClass(std::string_view name) {
  return Shared<SharedObject>(static_cast<SharedObject*>(ClassOfData(name).Make()));
}

// Whether values of the type may name objects, at any depth.
bool RefersToObjects(const Type& type, std::vector<const Type*>& seen) {
  if (type.kind >= Kind::Pointer && type.kind <= Kind::Shared)
    return !HoldsRecord(type) || RefersToObjects(*type.element, seen);
  if (type.element) return RefersToObjects(*type.element, seen);
  if (type.kind != Kind::Struct || std::ranges::count(seen, &type)) return false;
  if (type.readJson) return true;
  seen.push_back(&type);
  if (type.base && RefersToObjects(*type.base, seen)) return true;
  return std::ranges::any_of(type.fields,
                             [&](const Field& field) { return RefersToObjects(*field.type, seen); });
}

std::vector<KeptObject> FinishData(const Shared<SharedObject>& asset, const std::string& name) {
  if (auto* data = dynamic_cast<DataAsset*>(asset.Get())) {
    data->name = name;
    data->OnAfterLoad();
  }
  return {asset};
}

std::string ReadClassName(std::string_view json) {
  std::string className;
  JsonReader in(json);
  in.Object(
      [&](std::string_view name) { name == "class" ? void(className = in.String()) : void(in.Skip()); });
  in.Finish();
  return className;
}

// Paths in plain strings don't count: whoever reads them may load them much later, or never.
bool DataNamesAssets(std::string_view json) {
  std::vector<const Type*> seen;
  return RefersToObjects(ClassOfData(ReadClassName(json)), seen);
}

MakeAsset DecodeJsonData(AssetFile file) {
  std::string className = ReadClassName(file.bytes);
  return [file = std::move(file), className = std::move(className)](Links& links) {
    const Shared<SharedObject> asset = MakeOfClass(className);
    JsonReader in(file.bytes, &links);
    in.RefuseUnknown();
    in.Object([&](std::string_view name) {
      name == "class" ? void(in.Skip()) : in.Member(TypeOf(*asset), name, asset.Get());
    });
    return FinishData(asset, file.name);
  };
}

MakeAsset DecodeBinaryData(AssetFile file) {
  return [file = std::move(file)](Links&) {
    ArrayChunks chunks;  // a bundle database has strings by the ten thousand
    Reader in(file.bytes);
    in.chunks = &chunks;
    const Shared<SharedObject> asset = MakeOfClass(in.String());
    ReadFields(in, TypeOf(*asset), asset.Get());
    return FinishData(asset, file.name);
  };
}

const AssetKind texts({".txt", ".bytes", ".lua", ".json"}, DecodeText);
const AssetKind jsonData({".data.json"}, DecodeJsonData, {.namesAssets = DataNamesAssets});
const AssetKind binaryData({".data"}, DecodeBinaryData);

}  // namespace

std::string SaveDataAsset(SharedObject& asset) {
  const Type& type = TypeOf(asset);
  if (auto* data = dynamic_cast<DataAsset*>(&asset)) data->OnBeforeSave();
  std::string bytes;
  PutString(bytes, type.FullName());
  WriteFields(bytes, type, &asset);
  return bytes;
}

DESCRIBE(TextAsset, SharedObject) {
  LOCALS(name, bytes);
  PROPERTY(text, GetText);
}
DESCRIBE(DataAsset, SharedObject) { LOCALS(name); }

}  // namespace platform
