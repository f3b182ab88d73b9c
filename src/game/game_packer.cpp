#include "game/game_packer.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>
#include <set>

#include "assets/bundle/paths.h"
#include "assets/bundle/writer.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/temporary_folder.h"
#include "core/ascii.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "game/game_sheets.h"
#include "platform/assets/object_archive.h"
#include "platform/device/archive.h"
#include "platform/device/disk.h"
#include "platform/device/version.h"
#include "platform/scene/app.h"
#include "platform/scene/world.h"
#include "platform/script/scripts.h"
#include "update/hotupdate/publisher.h"
#include "update/remotepackages/format/package_site.h"

namespace {

namespace fs = std::filesystem;
using Engine::Bundle::PackedBundle;
using platform::ObjectArchive, platform::ReadFile, platform::Shared;

using Files = std::map<std::string, std::string, std::less<>>;  // bytes by name

struct Bundle {
  PackedBundle packed;
  Files files;
};
using Bundles = std::map<std::string, Bundle>;  // by name

// ---- reading ----

// Hidden files, and the copies that editors leave behind.
bool IsNoSource(const fs::path& file) {
  const std::string name = file.filename();
  return name.starts_with('.') || name.ends_with('~');
}

Files FilesIn(const fs::path& folder, const std::string& prefix = "") {
  Files files;
  if (!fs::is_directory(folder)) return files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file() || IsNoSource(entry)) continue;
    files[prefix + entry.path().lexically_relative(folder).generic_string()] = ReadFile(entry.path()).value();
  }
  return files;
}

// Texts are packed without byte-order mark, which shipped programs can't read.
std::string WithoutMark(std::string_view text) { return std::string(TolvekCore::StringUtils::TrimBom(text)); }

Files SourcesIn(const fs::path& folder) {
  Files files = FilesIn(folder);
  for (auto& [name, bytes] : files)
    for (const std::string_view ending : {".lua", ".json", ".txt", ".glsl"})
      if (name.ends_with(ending)) bytes = WithoutMark(bytes);
  return files;
}

Files ScriptsIn(const fs::path& folder) {
  Files scripts = SourcesIn(folder);
  for (const auto& [name, text] : scripts)
    if (name.ends_with(".lua")) platform::CheckScript(text, name);
  return scripts;
}

Files AssetFilesOf(const fs::path& source, const fs::path& made) {
  Files files = SourcesIn(source / "assets");
  files.merge(FilesIn(made));
  for (auto& [name, text] : ScriptsIn(source / "scripts")) files["LuaScripts/" + name] = std::move(text);
  if (!fs::is_directory(source / "sheets")) return files;
  for (const auto& [path, bytes] : GameSheets::Pack(source / "sheets")) files[path + ".bytes"] = bytes.View();
  return files;
}

template <class T>
T Settings(const fs::path& file) {  // empty ones when there is no such file
  const std::optional<std::string> json = ReadFile(file);
  if (!json) return {};
  try {
    const std::string text = WithoutMark(*json);
    platform::JsonReader in(text);
    in.RefuseUnknown();
    return in.Value<T>();
  } catch (const platform::JsonError& error) {
    throw std::runtime_error(file.filename().string() + ": " + error.what());
  }
}

// ---- gathering ----

// The bundle of an asset, still empty: that of the nearest rule, or else of its own folder.
PackedBundle BundleFor(std::string_view path, const std::vector<PackedBundle>& rules) {
  PackedBundle bundle;
  for (const PackedBundle& rule : rules) {
    const bool holds = path == rule.name || path.starts_with(rule.name + "/");
    if (holds && rule.name.size() > bundle.name.size()) bundle = rule;
  }
  if (const std::size_t slash = path.rfind('/'); bundle.name.empty())
    bundle.name = slash == path.npos ? "root" : path.substr(0, slash);
  bundle.name = TolvekCore::AsciiLower(bundle.name);
  return bundle;
}

Bundles Gather(Files files, const std::vector<PackedBundle>& rules) {
  Bundles bundles;
  for (auto& [file, bytes] : files) {
    const platform::AssetFileName name = platform::ReadAssetFileName(file);
    if (!name.kind) throw std::runtime_error(file + ": no kind of asset ends like that");
    const PackedBundle empty = BundleFor(name.path, rules);
    Bundle& bundle = bundles.try_emplace(empty.name, Bundle{empty}).first->second;
    bundle.files[file] = std::move(bytes);
    if (!name.isCompanion) bundle.packed.assets.push_back({std::string(name.path), std::string(name.path)});
  }
  return bundles;
}

// ---- archives ----

bool HoldsJust(const std::string& archiveBytes, const Files& files) try {
  const auto archive = platform::Archive::FromBytes(archiveBytes);
  const auto isThere = [&](const auto& file) { return archive->Load(file.first) == file.second; };
  return archive->Names().size() == files.size() && std::ranges::all_of(files, isThere);
} catch (const platform::ArchiveError&) {
  return false;
}

// Returns the archive at `offset` in the file `earlier` if it holds just these files, else "". Compressing is
// slow.
std::string EarlierArchive(const Files& files, const fs::path& earlier, std::size_t offset = 0) {
  const std::string old = ReadFile(earlier).value_or("");
  const std::string archive = old.substr(std::min(offset, old.size()));
  return HoldsJust(archive, files) ? archive : "";
}

std::string PackOf(const Files& files) { return platform::PackArchive({files.begin(), files.end()}); }

// ---- dependencies ----

// Loads assets with the shaders and the font of the game that is packed.
class Workshop {
 public:
  explicit Workshop(const fs::path& source)
      : packaged_(std::exchange(platform::GetFolders().packaged, source)) {
    if (!platform::world) app_.emplace();
  }
  ~Workshop() {
    for (const Shared<ObjectArchive>& archive : archives_) archive->Unload(true);
    platform::GetFolders().packaged = packaged_;
  }

  Shared<ObjectArchive> Open(const Files& files) {
    platform::AssetFiles source{.load = [&files](std::string_view name) -> std::optional<std::string> {
      const auto file = files.find(name);
      return file == files.end() ? std::nullopt : std::optional(file->second);
    }};
    for (const auto& [name, bytes] : files) source.names.push_back(name);
    return archives_.emplace_back(platform::Make<ObjectArchive>(std::move(source)));
  }

  // Loads assets to find faults and dependencies; unless `areNew`, only those that name other assets.
  static void Load(ObjectArchive& archive, const Files& files, bool areNew) {
    for (const auto& [file, bytes] : files) {
      const platform::AssetFileName name = platform::ReadAssetFileName(file);
      if (name.kind && !name.isCompanion && (areNew || name.kind->traits.namesAssets))
        archive.Need(name.path);
    }
  }

 private:
  const std::string packaged_;
  std::optional<platform::App> app_;
  std::vector<Shared<ObjectArchive>> archives_;
};

void FindDependencies(Bundles& bundles, const fs::path& source, const fs::path& earlier) {
  const Files builtIn = SourcesIn(source / "resources");
  Workshop workshop(source);
  Workshop::Load(*workshop.Open(builtIn), builtIn,
                 EarlierArchive(builtIn, earlier / "resources.bundle").empty());

  std::vector<Shared<ObjectArchive>> archives;
  std::map<int, std::string> names;  // by the archive's id
  for (auto& [name, bundle] : bundles) {
    const Shared<ObjectArchive>& archive = archives.emplace_back(workshop.Open(bundle.files));
    names[archive->Id()] = name;
    archive->dependencies = [&archives] { return archives; };
    archive->onDependencyUsed = [&names, &depends = bundle.packed.depends](const ObjectArchive& other) {
      if (!std::ranges::count(depends, names[other.Id()])) depends.push_back(names[other.Id()]);
    };
  }
  for (const Shared<ObjectArchive>& archive : archives) {
    const Bundle& bundle = bundles[names[archive->Id()]];
    Workshop::Load(*archive, bundle.files, bundle.packed.archive.empty());
  }
}

// Bundles in a circle would hold each other open for ever.
void RefuseCircles(const Bundles& bundles, const std::string& name, std::vector<std::string>& way,
                   std::set<std::string>& sound) {
  if (sound.contains(name)) return;
  if (auto at = std::ranges::find(way, name); at != way.end()) {
    std::string circle;
    for (; at != way.end(); ++at) circle += *at + " -> ";
    throw std::runtime_error("bundles need each other: " + circle + name);
  }
  way.push_back(name);
  for (const std::string& next : bundles.at(name).packed.depends) RefuseCircles(bundles, next, way, sound);
  way.pop_back();
  sound.insert(name);
}

// ---- writing ----

std::vector<PackedBundle> BundlesOf(const fs::path& source, const fs::path& made, const fs::path& earlier) {
  Bundles bundles =
      Gather(AssetFilesOf(source, made), Settings<std::vector<PackedBundle>>(source / "bundles.json"));
  for (auto& [name, bundle] : bundles) {
    const std::size_t prefix = bundle.packed.File().size();  // the prefix alone: there is no archive yet
    bundle.packed.archive = EarlierArchive(bundle.files, earlier / ("bundles/" + name + ".bundle"), prefix);
  }
  FindDependencies(bundles, source, earlier);
  std::vector<std::string> way;
  std::set<std::string> sound;
  for (const auto& [name, bundle] : bundles) RefuseCircles(bundles, name, way, sound);

  std::vector<PackedBundle> packed;
  for (auto& [name, bundle] : bundles) {
    if (bundle.packed.archive.empty()) bundle.packed.archive = PackOf(bundle.files);
    packed.push_back(std::move(bundle.packed));
  }
  return packed;
}

Files BundleSetOf(const fs::path& source, const fs::path& made, const fs::path& earlier) {
  const std::vector<PackedBundle> bundles = BundlesOf(source, made, earlier);
  Files set{{"database.bundle", Engine::Bundle::PackDatabase(bundles)}};
  for (const PackedBundle& bundle : bundles) set["bundles/" + bundle.name + ".bundle"] = bundle.File();
  if (const auto version = ReadFile(source / "resources/version.txt"))
    set["version.txt"] = WithoutMark(*version);
  return set;
}

// The bundle set of a game that is already packed.
Files PackedBundleSet(const fs::path& game) {
  Files set;
  for (const std::string name : {"database.bundle", "version.txt"})
    set[name] = ReadFile(game / name).value_or("");
  std::error_code none;
  for (const fs::directory_entry& file : fs::recursive_directory_iterator(game / "bundles", none))
    if (file.is_regular_file()) set[file.path().lexically_relative(game)] = ReadFile(file.path()).value();
  return set;
}

// Checks settings and other JSON here, since an error at run time would not name the file.
Files CheckedFilesIn(const fs::path& folder) {
  Files files = SourcesIn(folder);
  for (const auto& [name, bytes] : files) {
    if (!name.ends_with(".json")) continue;
    try {
      platform::JsonReader in(bytes);
      in.Skip();
      in.Finish();
    } catch (const platform::JsonError& error) {
      throw std::runtime_error((folder.filename() / name).string() + ": " + error.what());
    }
  }
  return files;
}

Files RawFilesOf(const fs::path& source, const fs::path& earlier) {
  static const std::set<std::string> kNotRaw{"assets",        "scripts", "sheets", "bundles.json",
                                             "packages.json", "update",  "makers"};
  Files raw;
  for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
    const std::string name = entry.path().filename();
    if (kNotRaw.contains(name) || IsNoSource(entry)) continue;
    if (name == "data") {
      raw.merge(FilesIn(entry, "data/"));
    } else if (entry.is_directory()) {
      const Files files = CheckedFilesIn(entry);
      std::string& archive = raw[name + ".bundle"] = EarlierArchive(files, earlier / (name + ".bundle"));
      if (archive.empty()) archive = PackOf(files);
    } else {
      raw[name] = ReadFile(entry.path()).value();
    }
  }
  return raw;
}

// Returns the names of what it wrote. Bundles come first: a database that players can see never lists one
// that isn't there yet.
std::vector<std::string> WriteChanged(const Files& files, const fs::path& target) {
  std::vector<std::string> changed;
  for (const bool areBundles : {true, false}) {
    for (const auto& [name, bytes] : files) {
      if (name.starts_with("bundles/") != areBundles || ReadFile(target / name) == bytes) continue;
      platform::ReplaceFile(target / name, bytes);
      changed.push_back(name);
    }
  }
  platform::SweepDrafts(target, {});
  return changed;
}

// WriteChanged for a folder that is served. Earlier versions, when stopped, left the open game in it.
std::vector<std::string> Publish(const Files& files, const fs::path& site) {
  fs::remove_all(site / ".source");
  return WriteChanged(files, site);
}

// Deletes the bundles of a packed game that aren't among its `files`. Returns their names.
std::vector<std::string> DeleteOtherBundles(const Files& files, const fs::path& game) {
  std::vector<std::string> stale;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(game)) {
    const std::string name = entry.path().lexically_relative(game).generic_string();
    const bool ours = name.starts_with("bundles/") || name.find('/') == name.npos;
    if (ours && name.ends_with(".bundle") && !files.contains(name)) stale.push_back(name);
  }
  for (const std::string& name : stale) fs::remove(game / name);
  return stale;
}

std::vector<std::string> Joined(std::vector<std::string> names, const std::vector<std::string>& more) {
  names.insert(names.end(), more.begin(), more.end());
  return names;
}

std::vector<std::string> RemovedBy(const fs::path& update) {  // the lines of its removed.txt
  const std::string text = WithoutMark(ReadFile(update / "removed.txt").value_or(""));
  std::vector<std::string> names;
  for (const std::string_view line : TolvekCore::Split(text, "\n"))
    if (const std::string_view name = TolvekCore::Trim(line); !name.empty()) names.emplace_back(name);
  return names;
}

// Warns of what the maker put into `update` and players won't get, since they fetch bundles alone.
void NameWhatStaysOut(const fs::path& source, const fs::path& update) {
  const auto isPublished = [](const fs::path& name) {
    static const std::set<fs::path> kBundled{"assets", "scripts", "sheets", "bundles.json"};
    return kBundled.contains(*name.begin()) || name == "resources/version.txt";
  };
  constexpr const char* kWhy = ": not published, as updates bring only assets, scripts and sheets";
  std::set<fs::path> left;
  for (const auto& [file, bytes] : FilesIn(update)) {
    const fs::path name = file;
    if (isPublished(name) || name == "removed.txt") continue;
    left.insert(file.starts_with("resources/") ? name : *name.begin());
  }
  for (const fs::path& name : left) platform::LogWarning((update / name).string() + kWhy);

  for (const std::string& name : RemovedBy(update)) {
    const std::string line = (update / "removed.txt").string() + ", " + name;
    const auto path = platform::StrictPath(source.string(), name);
    if (!path || !fs::exists(*path))
      platform::LogWarning(line + ": the game has no such file or folder");
    else if (!isPublished(fs::path(*path).lexically_relative(source)))
      platform::LogWarning(line + kWhy);
  }
}

// Lays the files of `layer` over those in `folder`, as links: there may be no room for copies.
void LinkFiles(const fs::path& layer, const fs::path& folder) {
  constexpr auto kAll = fs::directory_options::follow_directory_symlink;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(layer, kAll)) {
    const fs::path place = folder / entry.path().lexically_relative(layer);
    if (entry.is_directory()) {
      fs::create_directories(place);
    } else {
      fs::remove(place);
      fs::create_symlink(fs::absolute(entry), place);
    }
  }
}

// A game with an update laid over it.
struct Overlay {
  const TemporaryFolder folder;

  Overlay(const fs::path& source, const fs::path& update) {
    for (const fs::path& layer : {source, update}) LinkFiles(layer, folder.Path());
    for (const std::string& name : RemovedBy(update))
      if (const auto path = platform::StrictPath(folder.Path(), name)) fs::remove_all(*path);
  }
};

// Throws when changed bundles keep the shipped number: players who have that version would never update.
void RefuseShippedNumber(const Files& version, const fs::path& shipped, const fs::path& update) {
  constexpr auto numberIn = Engine::Bundle::BundlePathUtils::VersionIn;
  const auto taken = numberIn(ReadFile(shipped / "version.txt").value_or(""));
  const bool isChanged = ReadFile(shipped / "database.bundle") != version.at("database.bundle");
  if (!isChanged || numberIn(version.at("version.txt")) > taken) return;
  throw std::runtime_error(fmt::format(
      "{}: the update changes bundles, so this number must be higher than {}, which the shipped game has",
      (update / "resources/version.txt").string(), taken.ToString()));
}

// Warns when a published number gets other bundles: a player who has that version looks no further.
void NameTakenNumber(const Files& version, const fs::path& site, const fs::path& update) {
  const std::string number = Engine::Bundle::BundlePathUtils::VersionIn(version.at("version.txt")).ToString();
  const auto published = ReadFile(site / number / "database.bundle");
  if (published && published != version.at("database.bundle"))
    platform::LogWarning(fmt::format("{}: {} was published before; who has it won't get these changes",
                                     (update / "resources/version.txt").string(), number));
}

// Packs one version: "VERSION/res/..." for the package server, "VERSION/game/..." for the build that uses it.
Files PackageServerOf(const fs::path& source, const fs::path& made, const fs::path& shipped) {
  const std::string text = WithoutMark(ReadFile(source / "resources/version.txt").value_or(""));
  const std::string version = platform::Version::Parse(text).ToString();
  std::vector<PackedBundle> bundles = BundlesOf(source, made, shipped);
  Files archives;
  for (PackedBundle& bundle : bundles) {
    bundle.decryptor.clear();  // fetched bundles are neither encrypted nor preloaded
    bundle.preload = false;
    archives[bundle.name + ".bundle"] = bundle.archive;
  }
  Files site =
      PackageSiteOf(archives, Settings<RemotePackage::PackageLayout>(source / "packages.json"), version);
  site[version + "/database.bundle"] = Engine::Bundle::PackDatabase(bundles);

  Files files{{version + "/game/version.txt", text}};
  for (auto& [name, bytes] : site) files[version + "/res/" + name] = std::move(bytes);
  for (auto& [name, bytes] : RawFilesOf(source, shipped)) files[version + "/game/" + name] = std::move(bytes);
  return files;
}

}  // namespace

std::vector<std::string> PackGame(const std::string& source, const std::string& target,
                                  const std::string& made) {
  Files files = BundleSetOf(source, made, target);
  files.merge(RawFilesOf(source, target));
  std::vector<std::string> written = WriteChanged(files, target);
  return Joined(std::move(written), DeleteOtherBundles(files, target));
}

std::vector<std::string> PackUpdate(const std::string& source, const std::string& update,
                                    const std::string& shipped, const std::string& target,
                                    const std::string& token, const std::string& made) {
  using Engine::Bundle::Update::DeleteUnlistedBundles, Engine::Bundle::Update::ServerFilesOf;
  const Files version = BundleSetOf(Overlay(source, update).folder.Path(), made, shipped);
  Files files = ServerFilesOf(version, token);
  RefuseShippedNumber(version, shipped, update);
  NameTakenNumber(version, target, update);
  NameWhatStaysOut(source, update);
  files.merge(ServerFilesOf(PackedBundleSet(shipped), token));  // versions.txt stays the update's
  std::vector<std::string> deleted = DeleteUnlistedBundles(target);  // first, as they may fill the disk
  return Joined(std::move(deleted), Publish(files, target));
}

std::vector<std::string> PackPackageServer(const std::string& source, const std::string& update,
                                           const std::string& shipped, const std::string& target,
                                           const std::string& made) {
  Files files = PackageServerOf(source, made, shipped);
  if (!update.empty()) files.merge(PackageServerOf(Overlay(source, update).folder.Path(), made, shipped));
  return Publish(files, target);
}
