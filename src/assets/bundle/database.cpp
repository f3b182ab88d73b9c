#include "assets/bundle/database.h"

#include <algorithm>
#include <bit>

#include "base/methods.h"
#include "core/string_utils.h"
#include "platform/assets/object_archive.h"

namespace Engine::Bundle {

using platform::Reader;
using platform::Shared;

namespace {

template <class T>
void ReadSection(Reader& in, std::map<std::int32_t, T>& section) {
  section.clear();
  for (std::uint32_t left = in.Varint(); left > 0; --left) {
    const auto id = std::int32_t(in.Varint());
    const std::size_t before = section.size();
    section.emplace_hint(section.end(), id, in.Get<T>());
    if (section.size() == before)
      throw std::invalid_argument("the side table has a bundle twice: " + std::to_string(id));
  }
}

template <class T>
void WriteSection(std::string& out, const std::map<std::int32_t, T>& section) {
  platform::PutVarint(out, std::uint32_t(section.size()));
  for (const auto& [id, value] : section) {
    platform::PutVarint(out, std::uint32_t(id));
    platform::Put(out, value);
  }
}

template <class T>
Shared<T> Chosen(const std::map<std::int32_t, std::int8_t>& places, const std::vector<Shared<T>>& list,
                 int id) {
  const auto place = places.find(id);
  return place == places.end() ? nullptr : list.at(std::size_t(place->second));
}

}  // namespace

std::uint32_t BundleInfo::CRC() const {
  if (!Has(BundleLoadFlags::CRC)) return 0;
  const auto found = bundleDatabase->crcMap.find(id);
  return found == bundleDatabase->crcMap.end() ? 0 : found->second;
}

bool BundleInfo::Persistent() const {
  return Has(BundleLoadFlags::Persistent) && std::ranges::count(bundleDatabase->persistents, id) > 0;
}

Shared<IBundleProcessor> BundleInfo::Processor() const {
  if (!Has(BundleLoadFlags::Processor)) return nullptr;
  return Chosen(bundleDatabase->processorMap, bundleDatabase->processorList, id);
}

Shared<IBundleDecryptor> BundleInfo::Decryptor() const {
  if (!Has(BundleLoadFlags::Decryptor)) return nullptr;
  return Chosen(bundleDatabase->decryptorMap, bundleDatabase->decryptorList, id);
}

Shared<IBundleProcessor> BundleDatabase::CreateProcessor(std::string_view typeName) {
  if (typeName == BundleAssembliesProcessor::kTypeName) return platform::Make<BundleAssembliesProcessor>();
  return CreateCustomProcessor ? CreateCustomProcessor(typeName) : nullptr;
}

Shared<IBundleDecryptor> BundleDatabase::CreateDecryptor(std::string_view typeName) {
  if (typeName == BundleDefaultDecryptor::kTypeName) return platform::Make<BundleDefaultDecryptor>();
  return CreateCustomDecryptor ? CreateCustomDecryptor(typeName) : nullptr;
}

// Reads the side table: sums, processors, decryptors and persistent bundles, each as a count and its entries.
void BundleDatabase::OnAfterLoad() {
  if (!bundleExternalBytes) return;
  Reader in(bundleExternalBytes.data(), std::size_t(bundleExternalBytes.size()));
  try {
    ReadSection(in, crcMap);
    ReadSection(in, processorMap);
    ReadSection(in, decryptorMap);
    persistents.clear();
    for (std::uint32_t left = in.Varint(); left > 0; --left) persistents.push_back(std::int32_t(in.Varint()));
  } catch (const platform::EndOfData&) {
    throw std::runtime_error("int max length 32");
  }
  bundleExternalBytes = {};
}

void BundleDatabase::OnBeforeSave() {
  std::string out;
  WriteSection(out, crcMap);
  WriteSection(out, processorMap);
  WriteSection(out, decryptorMap);
  platform::PutVarint(out, std::uint32_t(persistents.size()));
  for (const std::int32_t id : persistents) platform::PutVarint(out, std::uint32_t(id));
  std::ranges::copy(out, bundleExternalBytes.Resize(int(out.size())));
}

void BundleDatabase::Initialize() {
  CheckIds();
  processorList.clear();
  decryptorList.clear();
  for (const std::string& typeName : processors) processorList.push_back(CreateProcessor(typeName));
  for (const std::string& typeName : decryptors) decryptorList.push_back(CreateDecryptor(typeName));
  IndexAssets();
}

void BundleDatabase::CheckIds() const {
  const auto check = [](bool holds, const char* what) {
    if (!holds) throw std::runtime_error(std::string("the bundle database is damaged: ") + what);
  };
  const auto known = [this](const auto& ids) {
    return std::ranges::all_of(ids, [this](int id) { return id >= 0 && id < std::ssize(bundleInfos); });
  };
  for (int id = 0; const BundleInfo& bundle : bundleInfos) {
    check(bundle.id == id++, "a bundle is out of its place");
    check(known(bundle.depends), "an unknown dependency");
  }
  check(known(basics) && known(preloads) && known(persistents), "an unknown bundle is listed");
  for (const auto& [id, place] : processorMap)
    check(place >= 0 && place < std::ssize(processors), "an unknown processor");
  for (const auto& [id, place] : decryptorMap)
    check(place >= 0 && place < std::ssize(decryptors), "an unknown decryptor");
}

// The tables take their size from what is there, not from the stored counts.
void BundleDatabase::IndexAssets() {
  std::size_t count = 0;
  for (const BundleInfo& bundle : bundleInfos) count += std::size_t(bundle.assetInfos.size());
  assets_.clear();
  assets_.reserve(count);
  assetHashInfoMap.assign(std::bit_ceil(2 * count + 1), {});
  assetMap.clear();
  assetMap.reserve(std::min(count, std::size_t(std::max(assetNameMapCount, 0))));

  for (BundleInfo& bundle : bundleInfos) {
    bundle.bundleDatabase = this;
    for (AssetInfo& asset : bundle.assetInfos) {
      asset.Initialize(std::int32_t(assets_.size()), bundle);
      assets_.push_back(&asset);
      if (asset.nameHash != 0)
        assetHashInfoMap[PlaceOf(asset.nameHash)] = {asset.nameHash, asset.id};
      else if (!assetMap.emplace(asset.name, &asset).second)
        throw std::invalid_argument("the bundle database has an asset twice: " + std::string(asset.name));
    }
  }
}

std::size_t BundleDatabase::PlaceOf(std::int32_t nameHash) const {
  const std::size_t mask = assetHashInfoMap.size() - 1;
  std::size_t place = std::uint32_t(nameHash) * 0x9E3779B97F4A7C15ull >> 32;  // spreads neighbouring hashes
  for (;; ++place) {
    const std::int32_t there = assetHashInfoMap[place & mask].nameHash;
    if (there == nameHash || there == 0) return place & mask;
  }
}

const AssetInfo* BundleDatabase::GetAssetInfo(std::string_view path) const {
  if (assets_.empty()) return nullptr;
  const Slot slot = assetHashInfoMap[PlaceOf(Ambrel::StringHelper::LowerHashCode(path))];
  if (slot.nameHash != 0) return assets_[std::size_t(slot.assetId)];
  const auto named = assetMap.find(path);
  return named == assetMap.end() ? nullptr : named->second;
}

Shared<BundleUpdateDatabase> BundleUpdateDatabase::Load(platform::ObjectArchive& archive) {
  const auto update = platform::AssetAs<BundleUpdateDatabase>(archive.Load(DatabaseName));
  if (update)
    update->database = platform::AssetAs<BundleDatabase>(archive.Load(BundleDatabase::DatabaseName));
  return update && update->database ? update : nullptr;
}

DESCRIBE_ENUM(BundleLoadFlags, None, CRC, Persistent, Processor, Decryptor, PreloadAllAssets, SplitBundle)
DESCRIBE(AssetInfo) {
  FIELDS(name, nameHash, loadPath);
  HIDDEN(id, bundleInfo);
  d.type.holdsPointers = true;  // so that scripts get copies of the lists that the database looks into
}
DESCRIBE(BundleInfo) {
  FIELDS(id, name, flags, languageTextPackage, languageMusicPackage, assetInfos, depends, inTimeUnload);
  READ_ONLY(assetInfos);
  HIDDEN(bundleDatabase);
}
DESCRIBE(BundleDatabase, platform::DataAsset) {
  FIELDS(assetHashMapCount, assetNameMapCount, processors, decryptors, basics, preloads, bundleInfos,
         bundleExternalBytes);
  READ_ONLY(assetHashMapCount, assetNameMapCount, processors, decryptors, basics, preloads, bundleInfos,
            bundleExternalBytes);  // Initialize has made maps that point into them
  HIDDEN(crcMap, processorMap, decryptorMap, persistents, processorList, decryptorList, assetHashInfoMap,
         assetMap, assets_);
}
DESCRIBE(BundleUpdateDatabase, platform::DataAsset) {
  FIELDS(Size, MD5);
  LOCALS(database);
}

}  // namespace Engine::Bundle
