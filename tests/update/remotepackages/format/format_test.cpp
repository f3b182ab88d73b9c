#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "update/remotepackages/format/multi_file_read_stream.h"
#include "update/remotepackages/format/package_index.h"
#include "update/remotepackages/format/package_utils.h"

using namespace platform;
using namespace RemotePackage;
using namespace std::string_literals;

namespace {

const std::string kOnePackage =
    "\1\0\1\0\0\x08"
    "a.bundle\7\0\0\0\x64\0\0\0\5\0\0\0"s;
const std::string kOneGroup = "\1\0\1g\1\0\0\0\0\0\0\0\0\0"s;

TEST(PackageIndex, HasItsStoredForm) {
  RemoteResConfig index;
  EXPECT_EQ(index.ToBytes(), std::string(6, '\0'));
  index.AddGroup("g").AbList = {
      &index.AddRemotePackage({.Path = "a.bundle", .Size = 100, .Priority = 5, .Crc = 7})};
  EXPECT_EQ(index.ToBytes(), kOnePackage + kOneGroup);

  const PackageInfo stranger;
  index.AddGroup("h").AbList = {&stranger};
  EXPECT_ANY_THROW(index.ToBytes());
}

TEST(PackageIndex, ComesBackWithSharedPackagesAndNestedGroups) {
  RemoteResConfig written;
  written.AddRemotePackage({.Path = "a"});
  const PackageInfo& packed =
      written.AddRemotePackage({.Path = "xy.bytes", .Packed = true, .AbList = {"x", "y"}});
  PackageGroupInfo& top = written.AddGroup("top");
  top.AbList = top.AddGroup("inner").AbList = {&packed};

  const auto index = RemoteResConfig::From(written.ToBytes());
  const PackageInfo* read = index->GetRemotePackageByABName("y");
  EXPECT_EQ(read, &index->GetRemotePackage(1));
  EXPECT_EQ(index->GetRemotePackageByABName("xy.bytes"), nullptr);
  EXPECT_EQ(index->GetGroup("top")->GetGroup("inner")->AbList, std::vector{read});
  EXPECT_EQ(index->ToString(), written.ToString());
}

TEST(PackageIndex, RefusesDamage) {
  std::string deep = kOnePackage + "\1\0"s;
  for (int i = 0; i < 100000; ++i) deep += "\0\0\0\0\0\1\0\0\0"s;
  const std::string whole = kOnePackage + kOneGroup, entry = kOnePackage.substr(4);
  std::vector<std::string> damaged = {
      deep,
      "\0\0\1\0\2"s + whole.substr(5),  // an unknown type
      "\0\0\2\0"s + entry + entry + kOneGroup,  // a bundle twice
      kOnePackage + "\1\0\1g\1\0\0\0\1\0\0\0\0\0"s,  // a member beyond the list
      kOnePackage + "\1\0\1g\xFF\xFF\xFF\x7F\0\0\0\0\0\0"s,  // two thousand million members
      kOnePackage + "\1\0\1g\0\0\0\0\xFF\xFF\xFF\xFF"s,
  };
  for (std::size_t size = 0; size < whole.size(); ++size) damaged.push_back(whole.substr(0, size));
  for (const std::string& bytes : damaged) EXPECT_ANY_THROW(RemoteResConfig::From(bytes)) << bytes.size();
}

struct PackageFiles : testing::Test {
  std::string Write(const std::string& name, std::string_view bytes) {
    ReplaceFile(folder / name, bytes);
    return folder / name;
  }
  TemporaryFolder folder;
};

TEST_F(PackageFiles, AreSummedAcrossFilesAndIndexedWithReversedBytes) {
  EXPECT_EQ(PackageUtils::StreamCrc(Write("all", "123456789")), 0x2639F4CBu);
  EXPECT_EQ(PackageUtils::StreamCrc(Write("empty", "")), 0u);
  EXPECT_EQ(PackageUtils::GetHashString(
                {{"", Write("a", "123")}, {"", folder / "empty"}, {"", Write("b", "456789")}}),
            "cbf43926");
}

TEST(PackageCrc, GivesThePublishedCheckValuesOfSeveralPolynomials) {
  const struct {
    std::uint32_t polynomial, check;
  } cases[] = {{0xEDB88320, 0xCBF43926}, {0x82F63B78, 0xE3069283}, {0xEB31D82E, 0x2D3DD0AE}};
  for (const auto& one : cases) {
    PackageUtils::Crc32 crc(one.polynomial);
    crc.HashCore("forgotten");
    crc.Initialize();
    crc.HashCore("1234");
    crc.HashCore("56789");
    EXPECT_EQ(crc.HashFinal(), one.check);
  }
}

TEST_F(PackageFiles, AreReadAsOneUntilOneShrinks) {
  const std::vector files{Write("a", "abc"), Write("b", "defgh")};
  std::string buffer = "---------";
  EXPECT_EQ(MultiFileReadStream(files, false).Read(buffer, 0, 8), 3);
  MultiFileReadStream stream(files);
  stream.SetPosition(2);
  EXPECT_EQ(stream.Read(buffer, 4, 3), 3);
  EXPECT_EQ(buffer, "abc-cde--");
  EXPECT_ANY_THROW(stream.SetPosition(9));
  EXPECT_ANY_THROW(MultiFileReadStream({files[0], files[1], files[0]}));

  std::filesystem::resize_file(files[0], 1);
  stream.SetPosition(0);
  EXPECT_ANY_THROW(stream.Read(buffer, 0, 8));
}

TEST_F(PackageFiles, BothPackersGiveBackTheirFilesAndRefuseCutPackagesAndEscapingNames) {
  const PackageDefaultPacker plain;
  const PackageZIPPacker zip;
  const std::string big(250000, 'b'), package = folder / "package";
  const NamedFiles files{{"c.bundle", Write("empty", "")}, {"a/b.bundle", Write("big", big)}};
  for (const IPackagePacker* packer : std::initializer_list<const IPackagePacker*>{&plain, &zip}) {
    const TemporaryFolder out;
    std::vector<std::string> names;
    packer->Pack(files, package);
    packer->Unpack(package, out.Path(), names);
    EXPECT_EQ(names, (std::vector{"c.bundle"s, "a/b.bundle"s}));
    EXPECT_EQ(ReadFile(out / "c.bundle"), "");
    EXPECT_EQ(ReadFile(out / "a/b.bundle"), big);

    std::filesystem::resize_file(package, std::filesystem::file_size(package) - 30);
    EXPECT_ANY_THROW(packer->Unpack(package, out.Path(), names));
    for (const char* name : {"../x", "a/../x", "/x"}) {
      names.clear();
      packer->Pack({{name, folder / "big"}}, package);
      EXPECT_ANY_THROW(packer->Unpack(package, out / "inner", names)) << name;
      EXPECT_TRUE(names.empty()) << name;
    }
  }
}

}  // namespace
