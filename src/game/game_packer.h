// Packs a game as players get it. What becomes of a source folder like demo/:
//   assets/      by path, one bundle for each folder; platform/assets/README.md says which files are assets
//   scripts/     the text assets "LuaScripts/..."
//   sheets/      made binary, the text assets "ByteConfig/..."
//   bundles.json exceptions, and how bundles are opened: a list of PackedBundle, whose `name` is the path of
//                an asset, or of a folder with all below it
//   packages.json how bundles travel as remote packages, and in which groups: a PackageLayout
//   update/      not packed: the files that the next version changes, laid out like the game itself;
//                its removed.txt names the files and folders that go, one a line
//   makers/      not packed: what made its pictures, models and sounds
//   data/        copied as it is, for those who need the path of a file
// Every other folder becomes one archive for PackagedFiles; every other file is copied.
// A bundle depends on those whose assets its own name. The assets are loaded to find that out, so faults in
// them throw here, with file, line and column. So do scripts that are no Lua, and bundles in a circle.
// Hidden files, files that end in "~" and the byte-order marks of texts are left out.
#pragma once

#include <string>
#include <vector>

// All three write only what has changed, and return those files' names below `target`. `made` is a folder of
// further assets, which the build makes.
std::vector<std::string> PackGame(const std::string& source, const std::string& target,
                                  const std::string& made = "");

// Publishes `source`, with the files of `update` laid over it, in the layout of the update server, for the
// builds whose key is `token`. `shipped` is the packed game that players have; its files are published, too,
// so that players can be taken back to it. Throws when the bundles differ from the shipped ones, but the
// version number is not higher. Warns of what players won't get: files in `update` that no update brings, and
// other bundles under a published number. All other versions stay whole while their folders are there.
std::vector<std::string> PackUpdate(const std::string& source, const std::string& update,
                                    const std::string& shipped, const std::string& target,
                                    const std::string& token, const std::string& made = "");

// For the mini-game build, which ships no bundle: a folder for the game's version and one for the next,
// unless `update` is empty. Each holds the package server's "res/" and that build's "game/".
std::vector<std::string> PackPackageServer(const std::string& source, const std::string& update,
                                           const std::string& shipped, const std::string& target,
                                           const std::string& made = "");
