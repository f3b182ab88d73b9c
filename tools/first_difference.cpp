// Finds the first difference between two runs of a battle.
#include <CLI/CLI.hpp>
#include <iostream>

#include "base/files.h"
#include "battle/sim/headless.h"

int main(int count, char** arguments) {
  std::vector<std::string> files;
  CLI::App line("Names the first line at which two summaries of a battle differ; fails when there is one.");
  line.footer("./run --battle RECORD --summary FILE writes a summary.");
  line.add_option("summaries", files, "The two files")->required()->expected(2)->check(CLI::ExistingFile);
  CLI11_PARSE(line, count, arguments);
  const auto difference = BattleSystem::FirstDifference(platform::ReadFile(files[0]).value(),
                                                        platform::ReadFile(files[1]).value());
  std::cout << difference.value_or("They are equal.\n");
  return difference ? 1 : 0;
}
