/*
 * Checks the path, hash and file functions of IOHelper. The path tests are pure text and touch no
 * disk. The tests on the Files fixture work in a temporary folder that stands in for the game's
 * persistent folder.
 */
#include "core/io_helper.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/temporary_folder.h"

namespace fs = std::filesystem;
using namespace Engine::Ambrel;

namespace {

TEST(IOHelper, Combine) {
  // Parts are joined by exactly one separator, and a trailing backslash counts as one. Empty parts
  // are skipped. A part with a drive, such as "C:/x", ends the result, and what follows it is
  // dropped too.
  EXPECT_EQ(IOHelper::Combine({"a/", "/b"}), "a/b");
  EXPECT_EQ(IOHelper::Combine({"a", "b\\", "c"}), "a/b\\c");
  EXPECT_EQ(IOHelper::Combine({"a", "", {}, "b"}), "a/b");
  EXPECT_EQ(IOHelper::Combine({"a", "C:/x", "b"}), "a");
  EXPECT_EQ(IOHelper::Combine({"/", "/b"}), "/b");
}

TEST(IOHelper, PartsOfPaths) {
  const struct {
    std::string (*part)(std::string_view);
    const char *path, *result;
  } cases[] = {
      {IOHelper::AppendSlash, "x", "x/"},
      {IOHelper::AppendSlash, "", ""},
      {IOHelper::GetDirectory, "a/b/c.txt", "a/b"},
      {IOHelper::GetDirectory, "a/b/", "a/b"},
      {IOHelper::GetDirectory, "c.txt", ""},
      {IOHelper::GetDirectory, "a.d/b", "a.d/b"},
      {IOHelper::GetPathWithoutExt, "a.d/b", "a.d/b"},
      {IOHelper::GetPathWithoutExt, "a/b.c.d", "a/b.c"},
      {IOHelper::GetFileNameWithoutExt, "a/b.c.d", "b.c"},
      {IOHelper::GetExtension, "a/b.c.d", ".d"},
      {IOHelper::GetExtension, "a.d/b", ""},
      {IOHelper::AdjustPath, "a\\b\\..\\c", "a/c"},
      {IOHelper::AdjustPath, "a/b/c/../../d", "a/d"},
      {IOHelper::AdjustPath, "x/../y", "/y"},
      {IOHelper::AdjustUrl, "a b\\c@d", "a%20b/c%40d"},
  };
  // A last part without a dot counts as a folder, so GetDirectory leaves "a.d/b" whole, and the
  // dot in "a.d" starts no extension. AdjustPath keeps the slash when ".." removes the first part:
  // "x/../y" becomes "/y".
  for (const auto& c : cases) EXPECT_EQ(c.part(c.path), c.result) << c.path;
  EXPECT_EQ(IOHelper::ChangeExtension("a.d/b", "txt"), "a.d/b.txt");
  EXPECT_EQ(IOHelper::ChangeExtension("b.txt", {}), "b");
}

TEST(IOHelper, HashesOfPaths) {
  EXPECT_EQ(IOHelper::PathHashCode("UI\\Main.Prefab"), IOHelper::PathHashCode("ui/main.prefab"));
  EXPECT_EQ(IOHelper::FileNameHashCode("ui\\Main.prefab"), IOHelper::PathHashCode("main.prefab"));
  EXPECT_EQ(IOHelper::FileNameWithoutExtHashCode("u.i/Main"), IOHelper::PathHashCode("main"));
  // The range counts characters, not bytes: 中 takes three bytes in UTF-8 but one place, so 2 to 4
  // covers "Ab", hashed in lower case as 97 * 31 + 98 = 3105.
  EXPECT_EQ(IOHelper::HashCode("中/Ab", 2, 4), 'a' * 31 + 'b');
}

// While a test runs, the game's persistent folder is new and empty.
struct Files : testing::Test {
  const TemporaryFolder temporary;
  const std::string& folder = temporary.Path();
  // Members are initialized before the constructor body runs, so this copy still holds the
  // original folders for the destructor to restore.
  const platform::Folders before = platform::GetFolders();
  Files() { platform::GetFolders().persistent = folder; }
  ~Files() override { platform::GetFolders() = before; }
};

TEST_F(Files, PlacesOutsideThePackage) {
  EXPECT_EQ(IOHelper::ExternalPath("a/b"), folder + "/a/b");
  EXPECT_EQ(IOHelper::ExternalUrl("a b"), "file://" + folder + "/a%20b");
}

TEST_F(Files, TextInEveryEncoding) {
  using enum TolvekCore::TextEncoding;
  for (const auto encoding : {Utf8, Utf16, BigEndianUtf16}) {
    const std::string path = folder + "/text";
    IOHelper::WriteAllLines(path, {"a中", "", "😀"}, encoding);
    IOHelper::AppendAllText(path, "end\r\nlast", encoding);
    // No encoding is passed, so the reader has to recognize it from the file. "end" is a line of
    // its own because WriteAllLines also ends its last line, and "\r\n" counts as one break.
    EXPECT_EQ(IOHelper::ReadAllLines(path), (std::vector<std::string>{"a中", "", "😀", "end", "last"}));
  }
  IOHelper::AppendAllText(folder + "/new", "a");
  // A file created by appending starts with the UTF-8 byte order mark. The literal is split
  // because "\xBFa" would be read as one longer hexadecimal escape.
  EXPECT_EQ(IOHelper::ReadAllBytes(folder + "/new"),
            "\xEF\xBB\xBF"
            "a");
  EXPECT_THROW(IOHelper::ReadAllText(folder + "/none"), std::system_error);
  EXPECT_THROW(IOHelper::AppendAllText(folder + "/none/a", "a"), std::system_error);
}

TEST_F(Files, Folders) {
  // The last part is taken for a file name, so just the folders above it are made; repeating the
  // call is harmless.
  IOHelper::CreateDirectory(folder + "/x/y/file.bin");
  EXPECT_TRUE(fs::is_directory(folder + "/x/y") && fs::is_empty(folder + "/x/y"));
  IOHelper::CreateDirectory(folder + "/x/y/file.bin");

  // Creates the missing folder "kept", unlike AppendAllText above. A file of zero bytes is enough
  // to keep its folder from being deleted as empty.
  IOHelper::WriteAllBytes(folder + "/kept/file", "");
  IOHelper::DeleteEmptyDirectory(folder);
  EXPECT_FALSE(fs::exists(folder + "/x"));
  EXPECT_TRUE(fs::exists(folder + "/kept/file"));
  IOHelper::DeleteDirectory(folder);
  EXPECT_FALSE(fs::exists(folder));
  // Deleting a folder that is already gone is no error.
  IOHelper::DeleteDirectory(folder);
}

}  // namespace
