/*
 * Turns the command line into an Options and points the platform's shared Folders at the game and
 * the player's files. DescribeOptions ties the options to their fields and checks, and CLI11 runs
 * the checks after it has gathered the arguments. When the values stand, the final callback runs
 * Complete, which tries the named servers first and then settles the folders and the number of
 * frames. A refused value or a silent server travels as a CLI::ParseError to ReadOptions, which
 * prints it and gives the exit code to end with.
 */
#include "desktop/options.h"

#include <fmt/format.h>
#include <CLI/CLI.hpp>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "base/files.h"
#include "platform/device/http.h"
#include "platform/device/socket.h"

namespace fs = std::filesystem;

namespace {

constexpr double kPatience = 10;  // seconds to wait for a server

// ---- checks of single values: each returns what is wrong, or "" ----

std::string RefuseNothing(const std::string& value) { return value.empty() ? "it names nothing" : ""; }

// A folder to write to, which is made if need be.
std::string RefuseFolder(const std::string& folder) {
  if (folder.empty()) return RefuseNothing(folder);
  std::error_code error;
  fs::create_directories(folder, error);
  if (!fs::is_directory(folder)) return folder + " cannot be a folder: " + error.message();
  // A real file is opened because existing says nothing about write access, as on a read-only
  // disk. The temporary stream closes at the end of its statement, before the file is removed.
  const fs::path probe = fs::path(folder) / ".probe";
  const bool isOpen = std::ofstream(probe).is_open();
  fs::remove(probe, error);
  return isOpen ? "" : "nothing can be written to " + folder;
}

std::string RefuseFile(const std::string& file) {
  if (file.empty()) return RefuseNothing(file);
  if (fs::is_directory(file)) return file + " is a folder";
  const fs::path folder = fs::path(file).parent_path();
  // A bare name such as last.png has an empty parent path, so the working folder is tested for it.
  // A missing parent is created by this check, while the file itself stays untouched.
  return RefuseFolder(folder.empty() ? "." : folder.string());
}

// A battle needs sheets alone, which may have been packed without the rest of a game.
std::string RefuseGame(const std::string& folder, bool isForBattle) {
  const fs::path game = folder;
  if (fs::is_directory(game / "scripts"))
    return folder + " lies open: give the folder that build/pack makes of it";
  if (fs::exists(game / "settings.bundle")) return "";
  if (!fs::exists(game / "database.bundle")) return folder + " is no packed game: build/pack makes one";
  return isForBattle ? "" : folder + " has no settings, so it cannot be played: only --battle takes it";
}

std::string RefuseVersion(const std::string& version) {
  std::vector<std::string> known;
  std::error_code none;
  for (const auto& entry : fs::directory_iterator(BesideProgram("remote"), none))
    known.push_back(entry.path().filename().string());
  if (std::ranges::find(known, version) != known.end()) return "";
  std::ranges::sort(known);
  return fmt::format("there is no version '{}', but {}", version, fmt::join(known, " and "));
}

std::string RefuseUrl(const std::string& url) {
  return platform::IsWebAddress(url) ? "" : url + " is no address that begins with http:// or https://";
}

// ---- checks of servers, and what follows from the options ----

void ReadServer(Options& options, const std::string& address) {
  // The last colon parts host and port, so a host may hold colons itself: ::1:9000 gives ::1 and
  // 9000. A colon at the very start is refused, as the host would be empty and NeedServers would
  // take that for no server named.
  const std::size_t colon = address.rfind(':');
  if (colon == address.npos || !colon ||
      !CLI::detail::lexical_cast(address.substr(colon + 1), options.port) || options.port < 1 ||
      options.port > 65535)
    throw CLI::ValidationError("--server", address + " is not HOST:PORT");
  options.host = address.substr(0, colon);
}

// Throws unless a server answers at `url`; where a `file` is named, the server must have it.
void NeedWebServer(const char* option, const std::string& url, std::string_view file = {}) {
  if (url.empty()) return;
  platform::HttpTransfer transfer;
  const platform::HttpAnswer answer =
      platform::FetchHttp({.url = url + std::string(file), .timeout = kPatience}, transfer);
  const std::string error = file.empty() ? answer.networkError : answer.Error();
  if (!error.empty()) throw CLI::ValidationError(option, url + std::string(file) + ": " + error);
}

void NeedServers(const Options& options) {
  NeedWebServer("--sdk-server", options.sdkServer);
  NeedWebServer("--update-server", options.updateServer, "/versions.txt");
  if (options.host.empty()) return;
  try {
    // The result is dropped, since the attempt itself is the test. Its SocketError is turned into
    // a ValidationError, because ReadOptions catches nothing but CLI11's parse errors.
    platform::TcpSocket::ConnectTo(options.host, options.port, kPatience);
  } catch (const platform::SocketError& error) {
    throw CLI::ValidationError("--server", error.what());
  }
}

// Derives what the options leave open.
void Complete(Options& options, bool hasSavedFolder) {
  // Comes first because it may throw: a server that cannot be reached then ends the run before
  // remove_all has deleted earlier downloads.
  NeedServers(options);
  platform::Folders& folders = platform::GetFolders();
  const bool remote = !options.remote.empty();
  if (remote) folders.packaged = PackedDemo(options.remote);
  // Downloads fit only the game that they were made for, and the next build changes that.
  if ((options.update || remote) && !hasSavedFolder && !options.tour)
    std::filesystem::remove_all(folders.persistent = BesideProgram(remote ? "fetched" : "updated"));
  // Saving a picture needs an end, which -1 would not give. A picture's frames last 1/60 second
  // each, so 60 of them show the game one second after its start.
  if (!options.picture.empty() && options.frames < 0)
    options.frames = options.Shown().empty() ? 60 : Options::kToTheResult;
}

void DescribeOptions(CLI::App& line, Options& options) {
  // The range begins at 1, which leaves -1 to mean that the option was not given. Its empty
  // description keeps the large upper bound out of the help.
  CLI::Option* frames =
      line.add_option("--frames", options.frames,
                      "End so many frames after the start; fail on an exception or a script error")
          ->check(CLI::Range(1, INT_MAX).description(""));
  CLI::Option* picture =
      line.add_option("--picture", options.picture, "Play without a window and save the last frame as a PNG")
          ->type_name("FILE")
          ->check(RefuseFile);
  platform::Folders& folders = platform::GetFolders();
  folders.packaged = PackedDemo({});
  CLI::Option* game =
      line.add_option("--game", folders.packaged, "The packed game to play in place of the demo")
          ->check(CLI::ExistingDirectory);
  CLI::Option* saved = line.add_option("--saved", folders.persistent, "The player's files and downloads")
                           ->type_name("DIR")
                           ->check(RefuseFolder);
  CLI::Option* update = line.add_flag("--update", options.update,
                                      "Update to the next version first; without --saved, as a new player");
  line.add_option("--update-server", options.updateServer,
                  "Another server of a folder like build/update_server")
      ->type_name("URL")
      ->check(RefuseUrl)
      ->needs(update);
  // The value in braces is what the bare flag stores. Another version must follow an equals sign,
  // since a flag takes no separate argument. --game is excluded because both set the packaged
  // folder.
  line.add_flag("--remote{1.0.0}", options.remote,
                "Ship no bundle: fetch each from a package server; without --saved, as a new player. "
                "--remote=1.0.1 is the next version")
      ->check(RefuseVersion)
      ->excludes(game, update);
  line.add_option_function<std::string>(
          "--server", [&](const std::string& address) { ReadServer(options, address); },
          "The game server; without it, a small one inside the program answers")
      ->type_name("HOST:PORT");
  line.add_option("--sdk-server", options.sdkServer, "The SDK's server, such as build/sdk_server")
      ->type_name("URL")
      ->check(RefuseUrl);
  line.add_flag("--stand-alone", options.standAlone,
                "Play without the SDK's native half; log in as 13800000000 with demo123");
  line.add_flag("--debug", options.debug,
                "Draw a large Z with the mouse, then click the frame rate: the debug window");
  line.add_option("--debugger", options.debugger, "Connect to build/debugger, which must be waiting there")
      ->type_name("HOST")
      ->check(RefuseNothing);
  CLI::Option* battle = line.add_option("--battle", options.battle,
                                        "Fight a record (JSON or a term) without a window; try demo/battles")
                            ->check(CLI::ExistingFile);
  // Added here because it needs battle, which is made after game. Arguments are gathered before
  // checks run, so --battle may stand on either side of --game.
  game->check([battle](const std::string& folder) { return RefuseGame(folder, bool(*battle)); });
  CLI::Option* summary =
      line.add_option("--summary", options.summary, "Write that battle's synchronisation summary")
          ->type_name("FILE")
          ->check(RefuseFile)
          ->needs(battle);
  CLI::Option* record = line.add_option("--record", options.record,
                                        "Write that battle's frames and report, which build/records prints")
                            ->type_name("DIR")
                            ->check(RefuseFolder)
                            ->needs(battle);
  CLI::Option* watch =
      line.add_option("--watch", options.watch, "Show a record's battle live; a picture is of its result")
          ->check(CLI::ExistingFile);
  CLI::Option* replay =
      line.add_option("--replay", options.replay, "Show that battle as the server has stored it")
          ->check(CLI::ExistingFile)
          ->excludes(watch);
  // A bare --tour arrives as an empty string, which the check lets through and which sets the
  // optional; without the option it stays unset. That difference tells a tour without pictures
  // from no tour.
  line.add_option_function<std::string>(
          "--tour", [&](const std::string& folder) { options.tour = folder; },
          "A scripted finger plays from launch to victory on a new phone, and saves a picture of each step "
          "if a folder is named; with --remote, the short road to the town; with --stand-alone, a new "
          "account's")
      ->expected(0, 1)
      ->type_name("[DIR]")
      ->check([](const std::string& folder) { return folder.empty() ? "" : RefuseFolder(folder); })
      ->excludes(frames, picture, game, saved, update, watch, replay);
  // Covers the options added so far, so a new one for playing belongs above this loop, and a new
  // companion of --battle must be named in the condition.
  for (CLI::Option* other : line.get_options())  // the options about playing
    if (other != battle && other != game && other != summary && other != record &&
        other != line.get_help_ptr())
      battle->excludes(other);
  // saved is copied because this local pointer is gone when parsing runs the callback; the Option
  // it points to belongs to line. options may be captured by reference, as it is the caller's
  // object.
  line.callback([&, saved] { Complete(options, bool(*saved)); });
}

}  // namespace

std::optional<int> ReadOptions(int count, char** arguments, Options& options) {
  CLI::App line("Plays the game.", "./run");
  DescribeOptions(line, options);
  try {
    line.parse(count, arguments);
    return std::nullopt;
  } catch (const CLI::ParseError& error) {
    // CLI11 throws for --help too, and exit then prints the help and returns 0. Its various codes
    // for errors become 1.
    return line.exit(error) ? 1 : 0;
  }
}

std::filesystem::path BesideProgram(std::string_view name) {
  return std::filesystem::read_symlink("/proc/self/exe").replace_filename(name);
}

std::string PackedDemo(const std::string& remote) {
  return remote.empty() ? BesideProgram("game") : BesideProgram("remote") / remote / "game";
}
