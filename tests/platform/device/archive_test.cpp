#include "platform/device/archive.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/background.h"

namespace platform {
namespace {

const std::vector<std::pair<std::string, std::string>> kFiles = {
    {"b/long.txt", std::string(5000, 'x')}, {"a", std::string("\0\1\2", 3)}, {"c", ""}};

TEST(Archive, HoldsFilesByName) {
  const TemporaryFolder folder;
  const std::string bytes = PackArchive(kFiles), path = folder / "test.archive";
  EXPECT_LT(bytes.size(), 1000u);
  ReplaceFile(path, "twelve bytes" + bytes);
  const auto archive = RunInBackground([=] { return Archive::Open(path, ArchiveCrc(bytes), 12); })->Result();
  EXPECT_EQ(archive->Names(), (std::vector<std::string_view>{"a", "b/long.txt", "c"}));
  for (const auto& [name, content] : kFiles) EXPECT_EQ(archive->Load(name), content) << name;
  EXPECT_FALSE(archive->Load("b"));
  EXPECT_FALSE(archive->Contains(""));

  EXPECT_THROW(Archive::Open(path), ArchiveError);  // the archive begins at 12
  EXPECT_THROW(Archive::Open(path, 7, 12), ArchiveError);
  EXPECT_THROW(Archive::Open(folder.Path()), ArchiveError);
  const auto missing = RunInBackground([] { return Archive::Open("none"); });
  EXPECT_THROW(missing->Result(), ArchiveError);
}

// Every byte altered and every cut, in turn: refused or read, never a crash or all memory taken.
TEST(Archive, DamagedOnesAreRefusedOrRead) {
  const std::string bytes = PackArchive(kFiles);
  const auto readAll = [](std::string damaged) {
    try {
      const auto archive = Archive::FromBytes(std::move(damaged));
      for (const std::string_view name : archive->Names()) archive->Load(name);
      return true;
    } catch (const ArchiveError&) {
      return false;
    }
  };
  EXPECT_TRUE(readAll(bytes));
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    EXPECT_FALSE(readAll(bytes.substr(0, i)));
    for (const char flip : {'\x01', '\x80', '\xff'}) {
      std::string damaged = bytes;
      damaged[i] ^= flip;
      readAll(damaged);
      EXPECT_THROW(Archive::FromBytes(damaged, ArchiveCrc(bytes)), ArchiveError);
    }
  }
}

}  // namespace
}  // namespace platform
