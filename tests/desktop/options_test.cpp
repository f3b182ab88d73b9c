/*
 * Feeds command lines to the option reader and checks whether the program would start or end at
 * once with an exit code.
 */
#include "desktop/options.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/temporary_folder.h"

namespace {

// The exit code with which the program answers this command line at once, or nothing when it starts.
std::optional<int> AnswerTo(std::vector<std::string> line) {
  line.insert(line.begin(), "client");
  std::vector<char*> arguments;
  // The pointers lead into the strings of line, which must not change or move until ReadOptions is
  // done.
  for (std::string& word : line) arguments.push_back(word.data());
  platform::Folders& folders = platform::GetFolders();
  // Reading options may change the program-wide folders, so they are put back for the tests that
  // follow.
  const platform::Folders before = folders;
  Options options;
  const std::optional<int> answer = ReadOptions(int(arguments.size()), arguments.data(), options);
  folders = before;
  return answer;
}

TEST(Options, SheetsAloneAreEnoughForABattle) {
  const std::string battle = "demo/battles/waves.json";
  const TemporaryFolder temporary;
  const std::string& folder = temporary.Path();
  EXPECT_EQ(AnswerTo({"--battle", battle, "--game", folder}), 1) << "nothing is packed there";
  // An empty file is enough, since only its presence matters for this answer.
  platform::ReplaceFile(folder + "/database.bundle", "");
  EXPECT_EQ(AnswerTo({"--battle", battle, "--game", folder}), std::nullopt);
  EXPECT_EQ(AnswerTo({"--game", folder, "--battle", battle}), std::nullopt);
  EXPECT_EQ(AnswerTo({"--game", folder}), 1) << "there is nothing to play";
}

}  // namespace
