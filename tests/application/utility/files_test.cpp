#include "application/utility/files.h"

#include <filesystem>

#include "application/fixture.h"
#include "base/files.h"
#include "platform/gpu/screen.h"

using namespace GameUtility;
namespace fs = std::filesystem;
using Texts = std::vector<std::string>;

namespace {

class Files : public ApplicationTest {
 protected:
  std::string At(std::string_view name) const { return GetHotUpdatePath() + "/" + std::string(name); }
  std::string Names(const Texts& paths) const {
    std::string names;
    for (const std::string& path : paths) names += path.substr(At("").size()) + " ";
    return names;
  }
};

TEST_F(Files, PathsTakeTheirForms) {
  platform::GetFolders().data = "/game/data";
  EXPECT_EQ(GetAssetBundleFullPath("a/b"), "/game/data!assets/a/b");
  SafeWriteAllText(At("a/b"), "");
  EXPECT_EQ(GetAssetBundleFullPath("a/b"), At("a/b"));
  EXPECT_EQ(GetAssetBundleFullPath("a"), "/game/data!assets/a") << "a folder is no file";
  EXPECT_EQ(FullPathToAssetPath("\\game\\data\\UI\\x.png"), "Assets/UI/x.png");
  EXPECT_EQ(FullPathToAssetPath("/other/game/data/x"), std::nullopt);
  EXPECT_EQ(GetFileExtension("a.b/C.Tar.PNG") + "|" + GetFileExtension("a.b/c"), ".png|");
}

TEST_F(Files, ListingsGoThroughAllLevels) {
  for (const char* name : {"f/a.PNG", "f/b.txt", "f/in/c.png", "f/in/deep/[d]"})
    SafeWriteAllText(At(name), "x");
  EXPECT_EQ(Names(*GetAllFilesInFolder(At("f"))), "f/a.PNG f/b.txt f/in/c.png f/in/deep/[d] ");
  EXPECT_EQ(Names(*GetSpecifyFilesInFolder(At("f"), Texts{".png"}, false)), "f/a.PNG f/in/c.png ");
  EXPECT_EQ(Names(*GetSpecifyFilesInFolder(At("f"), Texts{".png"}, true)), "f/b.txt f/in/deep/[d] ");
  EXPECT_EQ(Names(*GetSpecifyFilesInFolder(At("f"), "?.p*")), "f/in/c.png ");
  EXPECT_EQ(Names(*GetSpecifyFilesInFolder(At("f"), "[d]")), "f/in/deep/[d] ");
  EXPECT_EQ(GetSpecifyFilesInFolder(At("f"), "*.*")->size(), 4u);
  EXPECT_EQ(Names(GetAllDirsInFolder(At("f"))), "f/in f/in/deep ");
  EXPECT_FALSE(GetAllFilesInFolder(""));
  EXPECT_THROW(GetAllDirsInFolder(At("none")), std::system_error);
  EXPECT_THROW(DeleteDirectory(At("none")), std::system_error);
}

TEST_F(Files, WhatIsWrittenIsReadAndMissingThingsAreNoErrors) {
  Lua("local u = CS.GameUtility assert(u.SafeWriteAllText(u.GetTempImagePath() .. 'new/t', '甲'))"
      "assert(not u.SafeWriteAllText(nil, 'x'))");
  const std::string file = At("TempFile/new/t");
  EXPECT_EQ(SafeReadAllBytes(file), "甲");
  fs::permissions(file, fs::perms::owner_read);
  EXPECT_TRUE(SafeWriteAllLines(file, {"a", "", "b"}));
  EXPECT_EQ(SafeReadAllText(file), "a\n\nb\n");
  EXPECT_EQ(SafeReadAllLines(file), (Texts{"a", "", "b"}));
  SafeWriteAllBytes(file, std::string("\xFF\xFEh\0i\0", 6));
  EXPECT_EQ(SafeReadAllText(file), "hi");

  fs::permissions(file, fs::perms::owner_read);
  EXPECT_TRUE(SafeClearDir(At("TempFile")) && fs::is_empty(At("TempFile")));
  EXPECT_TRUE(SafeDeleteDir(At("TempFile")) && !fs::exists(At("TempFile")));
  EXPECT_TRUE(SafeDeleteDir(file) && SafeDeleteFile(file) && SafeClearDir("") &&
              SafeRenameFile(file, At("x")));
  EXPECT_FALSE(SafeReadAllText(file) || SafeReadAllBytes("") || SafeCopyFile(file, At("x")) ||
               SafeRenameFile("", At("x")));
  EXPECT_EQ(log.Count(platform::LogKind::Error), 0) << log.Text();
}

TEST_F(Files, NeitherMovingNorCopyingLosesAFile) {
  const std::string a = At("a"), b = At("b"), below = At("b/under a file");
  SafeWriteAllText(a, "A");
  SafeWriteAllText(b, "B");
  EXPECT_TRUE(SafeRenameFile(a, a) && SafeCopyFile(a, At("./a")));
  EXPECT_FALSE(SafeRenameFile(a, below) || SafeCopyFile(a, below) || SafeWriteAllText(below, ""));
  EXPECT_EQ(*SafeReadAllText(a) + *SafeReadAllText(b), "AB");
  EXPECT_TRUE(Logged("SafeRenameFile failed! path = " + a + " with err: "));
  EXPECT_TRUE(Logged("SafeCopyFile failed! formFile = " + a + ", toFile = " + below + ", with err = "));
  EXPECT_EQ(log.Count(platform::LogKind::Error), 3);

  EXPECT_TRUE(SafeCopyFile(a, At("new/c")) && SafeRenameFile(At("new/c"), b) && SafeDeleteFile(a));
  EXPECT_EQ(Names(*GetAllFilesInFolder(At(""))), "b ");
  EXPECT_EQ(SafeReadAllText(b), "A");
}

TEST_F(Files, ATextureIsSavedAsItIs) {
  const platform::Screen screen(16, 16, false);
  const platform::Bitmap picture{2, 2, {{255, 0, 0, 255}, {0, 255, 0, 128}, {0, 0, 255, 255}, {9, 9, 9, 0}}};
  Assets({{"icon.png", platform::EncodePng(picture)}});
  Lua("local u = CS.GameUtility assert(u.SafeSaveTexture2DToPNG('icon', u.GetHotUpdatePath() .. '/p/i.png'))"
      "assert(not u.SafeSaveTexture2DToPNG('none', u.GetHotUpdatePath() .. '/p/n.png'))");
  EXPECT_TRUE(platform::DecodeImage(*SafeReadAllBytes(At("p/i.png"))).pixels == picture.pixels);
  EXPECT_FALSE(SafeSaveTexture2DToPNG("", At("p/n.png")));
  EXPECT_TRUE(Logged("SafeSaveTexture2DToPNG failed! path = " + At("p/n.png")));
}

}  // namespace
