// Packs a game for players; game/game_packer.h tells what becomes of each of its folders.
#include <CLI/CLI.hpp>
#include <algorithm>
#include <array>
#include <filesystem>
#include <iostream>

#include "game/game_packer.h"

namespace fs = std::filesystem;

static void Tell(const std::string& target, const std::vector<std::string>& changed) {
  for (const std::string& file : changed) std::cout << target << "/" << file << "\n";
}

// Any folder could be packed, as unknown files are copied.
static void RefuseOtherThanGame(const std::string& source) {
  const auto isThere = [&](const char* part) { return fs::is_directory(fs::path(source) / part); };
  if (std::ranges::none_of(std::array{"assets", "scripts", "sheets"}, isThere))
    throw std::runtime_error(source + " is no game: it has no folder assets, scripts or sheets");
}

// Refuses a target among the game's source files: its bundles would be packed the next time.
static void RefuseSource(const std::string& target, std::initializer_list<std::string> sources) {
  if (target.empty()) return;
  const auto isTarget = [&](const std::string& source) {
    std::error_code none;  // set when a folder does not exist yet
    return fs::equivalent(source, target, none);
  };
  if (std::ranges::any_of(sources, isTarget) || fs::exists(fs::path(target) / "assets"))
    throw std::runtime_error(target + " holds what is packed: name another folder for the bundles");
}

int main(int count, char** arguments) {
  std::string source, target, remote, made, update, published, token = "demo";
  CLI::App line("Packs a game into bundles, and names the files that changed.");
  line.footer(
      "The build runs: pack demo build/game --made build/made --update demo/update --publish "
      "build/update_server --remote build/remote\ndocs/making_a_game.md goes through it step by step.");
  line.add_option("source", source, "The game as it lies open")->required()->check(CLI::ExistingDirectory);
  line.add_option("target", target, "Where the packed game goes")->required()->type_name("DIR");
  line.add_option("--made", made, "Further assets, which the build has made")->check(CLI::ExistingDirectory);
  CLI::Option* changes =
      line.add_option("--update", update, "Files that the next version lays over the game's")
          ->check(CLI::ExistingDirectory);
  changes->needs(
      line.add_option("--publish", published, "The update server's folder, which gets that version")
          ->type_name("DIR")
          ->needs(changes));
  line.add_option("--token", token, "The key of the builds that it is offered to")->capture_default_str();
  line.add_option("--remote", remote, "Where the package server of the mini-game build goes")
      ->type_name("DIR");
  CLI11_PARSE(line, count, arguments);
  try {
    RefuseOtherThanGame(source);
    for (const std::string& place : {target, published, remote}) RefuseSource(place, {source, made, update});
    Tell(target, PackGame(source, target, made));
    if (!update.empty()) Tell(published, PackUpdate(source, update, target, published, token, made));
    if (!remote.empty()) Tell(remote, PackPackageServer(source, update, target, remote, made));
    return 0;
  } catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
  }
}
