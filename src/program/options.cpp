/*
 * Declares the command line with CLI11 and reads it into Options, and into the program-wide
 * folders, which --game and --saved write directly. ReadOptions declares everything, then parses;
 * once the parse has succeeded, the callback set at the end of DescribeOptions runs Complete,
 * which derives the remaining values from the combination given. The two functions at the end find
 * folders beside the running program, whatever the current directory is.
 */
#include "program/options.h"

#include <CLI/CLI.hpp>
#include <filesystem>

#include "base/files.h"

namespace {

// CLI11 takes an empty string from a check as approval and any other as the error message.
std::string RefuseOpenGame(const std::string& folder) {
  const bool isOpen = std::filesystem::is_directory(std::filesystem::path(folder) / "scripts");
  return isOpen ? folder + " lies open: give the folder that build/pack makes of it" : "";
}

void ReadServer(Options& options, const std::string& address) {
  const std::size_t colon = address.rfind(':');
  // The last colon separates, so "::1:8080" gives the host "::1" and the port 8080. A colon in
  // first place means an empty host and is refused. The exception is one of CLI11's own, so it
  // ends the parse with a message like any bad option.
  if (colon == address.npos || !colon ||
      !CLI::detail::lexical_cast(address.substr(colon + 1), options.port) || options.port < 1 ||
      options.port > 65535)
    throw CLI::ValidationError("--server", address + " is not HOST:PORT");
  options.host = address.substr(0, colon);
}

// What follows from the options that were given.
void Complete(Options& options, bool hasSavedFolder) {
  // A reference, because the changes must reach the whole program. The folder emptied below is the
  // one just assigned, "fetched" or "updated" beside the program; one named by --saved is left
  // alone, and so is the folder of a tour.
  platform::Folders& folders = platform::GetFolders();
  const bool remote = !options.remote.empty();
  // This also replaces a folder given by --game.
  if (remote) folders.packaged = PackedDemo(options.remote);
  // Downloads fit only the game that they were made for, and the next build changes that.
  if ((options.update || remote) && !hasSavedFolder && !options.tour)
    std::filesystem::remove_all(folders.persistent = BesideProgram(remote ? "fetched" : "updated"));
  // A negative count means that --frames was not given, so an explicit one wins. A picture needs
  // some end: 60 frames, or the result when a battle is shown.
  if (!options.picture.empty() && options.frames < 0)
    options.frames = options.Shown().empty() ? 60 : Options::kToTheResult;
}

// The options write through references into their targets, so the Options object must outlive the
// parse. Pointers are kept only for options that others need or exclude, and those must be
// declared first. In CLI11 an exclusion works both ways, so naming it on one side is enough.
void DescribeOptions(CLI::App& line, Options& options) {
  CLI::Option* frames =
      line.add_option("--frames", options.frames,
                      "End so many frames after the start; fail on an exception or a script error")
          ->check(CLI::Range(1, INT_MAX).description(""));
  CLI::Option* picture =
      line.add_option("--picture", options.picture, "Play without a window and save the last frame as a PNG")
          ->type_name("FILE");
  platform::Folders& folders = platform::GetFolders();
  // The default has to be there before the parse, as an option that is not given leaves its
  // variable alone.
  folders.packaged = PackedDemo({});
  CLI::Option* game =
      line.add_option("--game", folders.packaged, "The packed game to play in place of the demo")
          ->check(CLI::ExistingDirectory)
          ->check(RefuseOpenGame);
  CLI::Option* saved =
      line.add_option("--saved", folders.persistent, "The player's files and downloads")->type_name("DIR");
  CLI::Option* update = line.add_flag("--update", options.update,
                                      "Update to the next version first; without --saved, as a new player");
  line.add_option("--update-server", options.updateServer,
                  "Another server of a folder like build/update_server")
      ->type_name("URL")
      ->needs(update);
  // The braces hold the value for a bare --remote, so that stores "1.0.0", while --remote=1.0.1
  // stores "1.0.1" and leads PackedDemo to remote/1.0.1/game.
  line.add_flag("--remote{1.0.0}", options.remote,
                "Ship no bundle: fetch each from a package server; without --saved, as a new player. "
                "--remote=1.0.1 is the next version")
      ->excludes(update);
  line.add_option_function<std::string>(
          "--server", [&](const std::string& address) { ReadServer(options, address); },
          "The game server; without it, a small one inside the program answers")
      ->type_name("HOST:PORT");
  line.add_option("--sdk-server", options.sdkServer, "The SDK's server, such as build/sdk_server")
      ->type_name("URL");
  line.add_flag("--stand-alone", options.standAlone,
                "Play without the SDK's native half; log in as 13800000000 with demo123");
  line.add_flag("--debug", options.debug,
                "Draw a large Z with the mouse, then click the frame rate: the debug window");
  line.add_option("--debugger", options.debugger, "Connect to build/debugger, which must be waiting there")
      ->type_name("HOST");
  CLI::Option* battle = line.add_option("--battle", options.battle,
                                        "Fight a record (JSON or a term) without a window; try demo/battles")
                            ->check(CLI::ExistingFile);
  line.add_option("--summary", options.summary, "Write that battle's synchronisation summary")
      ->type_name("FILE")
      ->needs(battle);
  line.add_option("--record", options.record,
                  "Write that battle's frames and report, which build/records prints")
      ->type_name("DIR")
      ->needs(battle);
  CLI::Option* watch =
      line.add_option("--watch", options.watch, "Show a record's battle live; a picture is of its result")
          ->check(CLI::ExistingFile)
          ->excludes(battle);
  CLI::Option* replay =
      line.add_option("--replay", options.replay, "Show that battle as the server has stored it")
          ->check(CLI::ExistingFile)
          ->excludes(battle, watch);
  // Zero or one value: a bare --tour still calls the function, with an empty folder. So it is the
  // presence of options.tour, not its text, that tells Complete of a tour.
  line.add_option_function<std::string>(
          "--tour", [&](const std::string& folder) { options.tour = folder; },
          "A scripted finger plays from launch to victory on a new phone, and saves a picture of each step "
          "if "
          "a folder is named; with --remote, the short road to the town; with --stand-alone, a new account's")
      ->expected(0, 1)
      ->type_name("[DIR]")
      ->excludes(frames, picture, game, saved, update, battle, watch, replay);
  // saved is captured by value because this local pointer is gone by the time the parse runs; the
  // option itself belongs to line. The callback comes after the checks of needs and exclusions, so
  // a refused command line or --help deletes no folder.
  line.callback([&, saved] { Complete(options, bool(*saved)); });
}

}  // namespace

// Returns nothing when the game should go on. On an error or --help the macro returns from here
// with the exit code for the program.
std::optional<int> ReadOptions(int count, char** arguments, Options& options) {
  CLI::App line("Plays the game.", "./run");
  DescribeOptions(line, options);
  CLI11_PARSE(line, count, arguments);
  return std::nullopt;
}

std::filesystem::path BesideProgram(std::string_view name) {
  // /proc/self/exe is Linux's link to the running program; its last part is replaced, so /a/run
  // and "game" give /a/game. Throws if the link cannot be read.
  return std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
}

std::string PackedDemo(const std::string& remote) {
  return remote.empty() ? BesideProgram("game") : BesideProgram("remote") / remote / "game";
}
