/*
 * Checks the bundle database from packing to lookup: assets are found by hashed path, the side
 * table survives a round trip, and contradictory data is refused. Databases come from
 * `PackDatabase` as archive bytes or from `MakeDatabase` directly, and a test may then alter their
 * fields. `Initialize` has to come after such changes and before `GetAssetInfo`. The side table
 * travels through `bundleExternalBytes`, which `OnBeforeSave` fills and `OnAfterLoad` reads and
 * empties.
 */
#include "assets/bundle/database.h"

#include <gtest/gtest.h>

#include "assets/bundle/writer.h"
#include "base/error_of.h"
#include "platform/assets/object_archive.h"
#include "support/hex.h"

namespace Engine::Bundle {
namespace {

using namespace platform;

// The load path is derived from the asset's path, so a lookup's result shows which entry was hit:
// "UI/Town" loads as "in UI/Town".
PackedBundle Holding(std::string name, const std::vector<std::string>& paths) {
  PackedBundle bundle{.name = std::move(name)};
  for (const std::string& path : paths) bundle.assets.push_back({path, "in " + path});
  return bundle;
}

std::string SideTableOf(BundleDatabase& database) {
  database.OnBeforeSave();
  return Hex(std::string(database.bundleExternalBytes.begin(), database.bundleExternalBytes.end()));
}

// The bytes must be in place before `OnAfterLoad`, which parses them into the maps.
void ReadSideTable(BundleDatabase& database, std::string_view hex) {
  const std::string bytes = FromHex(hex);
  std::ranges::copy(bytes, database.bundleExternalBytes.Resize(int(bytes.size())));
  database.OnAfterLoad();
}

TEST(BundleDatabase, FindsPathsByHashAndThoseThatCollideByName) {
  // "an" and "c0" have the same hash, and so have "xan" and "xc0".
  const auto archive = ObjectArchive::FromBytes(
      PackDatabase({Holding("one", {"UI/Town", "Äpfel/城", "an"}), Holding("two", {"c0", "xan"})}));
  const auto update = BundleUpdateDatabase::Load(*archive);
  EXPECT_EQ(update->MD5.at(1), "d41d8cd98f00b204e9800998ecf8427e");
  update->database->Initialize();

  // "xc0" was never packed but finds "xan", because a hash with a single owner is not checked
  // against the name. "an" and "c0" are both packed, so they are told apart by exact name, and
  // "AN" finds nothing. Case is folded for ASCII letters alone: "ÄPFEL" matches "Äpfel", "äpfel"
  // does not.
  const std::pair<const char*, const char*> cases[] = {{"UI/Town", "one in UI/Town"},
                                                       {"ui/TOWN", "one in UI/Town"},
                                                       {"ÄPFEL/城", "one in Äpfel/城"},
                                                       {"äpfel/城", ""},
                                                       {"an", "one in an"},
                                                       {"c0", "two in c0"},
                                                       {"AN", ""},
                                                       {"xc0", "two in xan"},
                                                       {"", ""}};
  for (const auto& [path, expected] : cases) {
    const AssetInfo* asset = update->database->GetAssetInfo(path);
    EXPECT_EQ(asset ? std::string(asset->bundleInfo->name) + " " + std::string(asset->loadPath) : "",
              expected)
        << path;
  }
}

TEST(BundleDatabase, AssetIdsNeverRepeat) {
  std::vector<std::string> paths;
  // Runs to 65536 inclusive, one path more than 16 bits can number; a 16-bit id would wrap to 0
  // and repeat the first.
  for (int i = 0; i <= 65536; ++i) paths.push_back(std::to_string(i));
  const auto database = MakeDatabase({Holding("all", paths)});
  database->Initialize();
  EXPECT_EQ(database->GetAssetInfo("0")->id, 0);
  EXPECT_EQ(database->GetAssetInfo("65536")->id, 65536);
}

TEST(BundleDatabase, SideTable) {
  const auto database = Make<BundleDatabase>();
  EXPECT_EQ(SideTableOf(*database), "00 00 00 00");
  database->Initialize();
  EXPECT_FALSE(database->GetAssetInfo("anything"));

  // Four sections, each led by its count. One CRC: AC 02 is 0x2C + 2 * 128 = 300, then 0x01020304
  // with its low byte first. One processor: bundle 7 uses 2. An empty section. Two persistent ids,
  // 5 and 1, kept in that order.
  const std::string table = "01 AC 02 04 03 02 01 01 07 02 00 02 05 01";
  ReadSideTable(*database, table);
  EXPECT_FALSE(database->bundleExternalBytes);
  EXPECT_EQ(database->crcMap.at(300), 0x01020304u);
  EXPECT_EQ(database->processorMap.at(7), 2);
  EXPECT_EQ(database->persistents, (std::vector{5, 1}));
  EXPECT_EQ(SideTableOf(*database), table);

  EXPECT_EQ(ErrorOf([&] { ReadSideTable(*database, "00 00 00"); }), "int max length 32");
  // The processor section lists bundle 7 twice, with 0 and with 1; a duplicate key is refused
  // instead of one entry winning.
  EXPECT_THROW(ReadSideTable(*database, "00 02 07 00 07 01 00 00"), std::invalid_argument);
}

TEST(BundleDatabase, PropertiesNeedBothFlagAndEntry) {
  const PackedBundle full{.archive = "bytes",
                          .processor = std::string(BundleAssembliesProcessor::kTypeName),
                          .decryptor = std::string(BundleDefaultDecryptor::kTypeName),
                          .persistent = true};
  std::vector bundles{full, full, PackedBundle{.crc = false}};
  for (int i = 0; PackedBundle & bundle : bundles) bundle.name = std::to_string(i++);
  const auto database = MakeDatabase(bundles);
  // Bundle 1 now has entries without flags and bundle 2 flags without entries. Bundle 0 alone
  // keeps both, so it shows all four properties and the others none.
  std::swap(database->bundleInfos[1].flags, database->bundleInfos[2].flags);
  database->Initialize();
  for (const BundleInfo& bundle : database->BundleInfos()) {
    const int has =
        (bundle.CRC() != 0) + bundle.Persistent() + bool(bundle.Processor()) + bool(bundle.Decryptor());
    EXPECT_EQ(has, bundle.id == 0 ? 4 : 0) << bundle.id;
  }
}

TEST(BundleDatabase, OneThatContradictsItselfIsRefused) {
  // In order: a repeated bundle id, a dependency on bundle 2 where the ids end at 1, a negative
  // preload id, a processor index though no bundle names a processor, and one asset name in two
  // bundles.
  void (*const damages[])(BundleDatabase&) = {
      [](BundleDatabase& d) { d.bundleInfos[1].id = 0; },
      [](BundleDatabase& d) { d.bundleInfos[0].depends = {2}; }, [](BundleDatabase& d) { d.preloads = {-1}; },
      [](BundleDatabase& d) { d.processorMap[0] = 0; },
      [](BundleDatabase& d) { d.bundleInfos[1].assetInfos[0].name = "an"; }};
  for (const auto damage : damages) {
    const auto database = MakeDatabase({Holding("one", {"an"}), Holding("two", {"c0"})});
    damage(*database);
    EXPECT_ANY_THROW(database->Initialize());
  }
}

}  // namespace
}  // namespace Engine::Bundle
