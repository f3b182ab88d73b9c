#include "platform/assets/object_archive.h"

#include <algorithm>
#include <unordered_set>

#include "base/files.h"
#include "base/log.h"
#include "platform/assets/missing_file.h"
#include "platform/device/archive.h"
#include "platform/device/background.h"
#include "platform/device/packaged_files.h"
#include "platform/scene/templates.h"

namespace platform {
namespace {

using LoadFile = decltype(AssetFiles::load);

AssetFiles FilesOf(std::shared_ptr<const Archive> archive) {
  const std::vector<std::string_view> names = archive->Names();
  return {{names.begin(), names.end()}, [archive](std::string_view name) { return archive->Load(name); }};
}

AssetFile ReadAssetFile(const LoadFile& load, const std::string& name) {  // on any thread
  const auto [path, kind, isCompanion] = ReadAssetFileName(name);
  std::optional<std::string> bytes = load(name);
  if (!bytes) throw std::runtime_error("the file is gone");
  AssetFile file{std::string(path.substr(path.rfind('/') + 1)), *std::move(bytes)};
  if (const std::string_view suffix = kind->traits.companion; !suffix.empty())
    file.companion = load(std::string(path).append(suffix)).value_or("");
  return file;
}

// How files name assets: "Pictures/ui", "Pictures/ui:gold", "@UI/town".
struct AssetName {
  explicit AssetName(std::string_view name) {
    if (name.starts_with('@')) name.remove_prefix(1);
    const std::size_t colon = name.find(':');
    path = name.substr(0, colon);
    if (colon != name.npos) subAsset = name.substr(colon + 1);
  }
  std::string_view path, subAsset;
};

// Every quoted text of a JSON file, as a path. A wrong guess costs a request some work, never its result.
std::vector<std::string> GuessNamedPaths(std::string_view json) {
  std::vector<std::string> paths;
  for (std::size_t open = json.find('"'); open != json.npos;) {
    std::size_t close = open + 1;
    while (close < json.size() && json[close] != '"') close += json[close] == '\\' ? 2 : 1;
    paths.emplace_back(AssetName(json.substr(open + 1, close - open - 1)).path);
    open = json.find('"', close + 1);
  }
  std::ranges::sort(paths);
  paths.erase(std::unique(paths.begin(), paths.end()), paths.end());
  return paths;
}

void Append(ObjectArchive::Objects& all, const ObjectArchive::Objects& more) {
  all.insert(all.end(), more.begin(), more.end());
}

}  // namespace

// ---- what a file names ----

class ObjectArchive::Linker : public Links {
 public:
  explicit Linker(ObjectArchive& archive) : archive_(archive) {}

  Object* Find(const Type& wanted, std::string_view name) override {
    const AssetName asset(name);
    const Shared<ObjectArchive> holder = archive_.FindHolder(asset.path);
    if (holder) {
      if (holder.Get() != &archive_ && archive_.onDependencyUsed) archive_.onDependencyUsed(*holder);
      for (const Ref<Object> object : holder->Need(asset.path)) {
        if (!asset.subAsset.empty() && NameOfAsset(object) != asset.subAsset) continue;
        if (Object* found = As(wanted, object)) return found;
      }
    }
    try {
      return provided_.emplace_back(NeedProvidedAsset(wanted, name)).Get();
    } catch (...) {
      if (!holder && onFileMissing) onFileMissing(wanted, asset.path);
      throw;
    }
  }

 private:
  static Object* As(const Type& wanted, Ref<Object> object) {  // a template also stands for its components
    const Type* type = object ? FindType(*object) : nullptr;
    if (type && type->Is(wanted)) return object.Get();
    const Ref<SceneObject> root = object.As<SceneObject>();
    return root ? ComponentOf(*root, wanted).Get() : nullptr;
  }

  ObjectArchive& archive_;
  std::vector<Shared<SharedObject>> provided_;  // kept alive until the new asset's fields hold them
};

Shared<ObjectArchive> ObjectArchive::FindHolder(std::string_view path) {
  if (Contains(path)) return Shared<ObjectArchive>(this);
  if (!dependencies) return nullptr;
  for (const Shared<ObjectArchive>& dependency : dependencies())
    if (dependency && dependency->Contains(path)) return dependency;
  return nullptr;
}

// ---- opening and closing ----

Shared<ObjectArchive> ObjectArchive::Open(const std::string& path, std::uint32_t crc, std::uint64_t offset) {
  return Make<ObjectArchive>(Archive::Open(path, crc, offset));
}

Shared<OpenRequest> ObjectArchive::OpenAsync(std::string path, std::uint32_t crc, std::uint64_t offset) {
  return Make<OpenRequest>(RunInBackground([=] { return Archive::Open(path, crc, offset); }));
}

Shared<ObjectArchive> ObjectArchive::FromBytes(std::string bytes, std::uint32_t crc) {
  return Make<ObjectArchive>(Archive::FromBytes(std::move(bytes), crc));
}

Shared<ObjectArchive> ObjectArchive::OfPackagedFolder(std::string_view folder) {
  const PackagedFiles files(folder);
  return Make<ObjectArchive>(
      AssetFiles{files.Names(), [files](std::string_view name) { return files.Load(name); }});
}

ObjectArchive::ObjectArchive(std::shared_ptr<const Archive> archive)
    : ObjectArchive(FilesOf(std::move(archive))) {}

ObjectArchive::ObjectArchive(AssetFiles files) : load_(std::move(files.load)) {
  for (const std::string& file : files.names) {
    const AssetFileName name = ReadAssetFileName(file);
    if (name.kind && !name.isCompanion) entries_.try_emplace(std::string(name.path), Entry{file, name.kind});
  }
}

ObjectArchive::~ObjectArchive() = default;

void ObjectArchive::Unload(bool withObjects) {
  const std::vector<KeptObject> made = std::exchange(made_, {});
  entries_.clear();
  load_ = nullptr;
  if (!withObjects) return;
  for (const KeptObject& object : made) DestroyNow(object.Get());
}

void ObjectArchive::UnloadUnused() {
  std::unordered_set<Ref<Object>> alone;
  for (const auto& [path, entry] : entries_)
    if (entry.objects.size() == 1 && entry.IsLoaded()) alone.insert(entry.objects[0]);
  for (KeptObject& kept : made_) {
    const Ref<Object> object = kept.Get();
    if (!alone.contains(object)) continue;
    kept = {};
    kept = object;  // null by now if nobody else held it
  }
  std::erase_if(made_, [](const KeptObject& kept) { return !kept.Get(); });
}

ObjectArchive& BuiltInResources() {
  static Shared<ObjectArchive> resources;
  static std::string folder;
  if (!resources || !resources->IsOpen() || folder != GetFolders().packaged) {
    resources = ObjectArchive::OfPackagedFolder("resources");
    folder = GetFolders().packaged;
  }
  return *resources;
}

OpenRequest::OpenRequest(Shared<Request<std::shared_ptr<const Archive>>> opening)
    : opening_(std::move(opening)) {}
OpenRequest::~OpenRequest() = default;

bool OpenRequest::IsDone() const { return opening_->IsDone(); }

Shared<ObjectArchive> OpenRequest::Result() {
  if (!archive_) archive_ = Make<ObjectArchive>(opening_->Result());
  return archive_;
}

// ---- loading at once ----

std::vector<std::string> ObjectArchive::Paths() const {
  std::vector<std::string> paths;
  for (const auto& [path, entry] : entries_) paths.push_back(path);
  return paths;
}

ObjectArchive::Entry* ObjectArchive::FindEntry(std::string_view path) {
  const auto found = entries_.find(path);
  return found == entries_.end() ? nullptr : &found->second;
}

ObjectArchive::Objects ObjectArchive::Need(std::string_view path) {
  const Entry* entry = FindEntry(path);
  if (!entry) throw std::runtime_error("there is no asset \"" + std::string(path) + "\"");
  return entry->IsLoaded() ? entry->objects : MakeObjects(std::string(path));
}

// The entry is looked up anew after its objects are made: an after-load hook may do anything.
ObjectArchive::Objects ObjectArchive::MakeObjects(const std::string& path) {
  const Shared<ObjectArchive> self(this);
  Entry& before = *FindEntry(path);
  const std::string file = before.file;
  if (std::exchange(before.making, true)) throw std::runtime_error(file + " is named by what it names");
  std::vector<KeptObject> objects;
  try {
    MakeAsset make = std::exchange(before.decoded, nullptr);
    if (!make) make = before.kind->decode(ReadAssetFile(load_, file));
    Linker linker(*this);
    objects = make(linker);
  } catch (const std::exception& error) {
    if (Entry* entry = FindEntry(path)) entry->making = false;
    throw std::runtime_error(file + ": " + error.what());
  }
  Entry* entry = FindEntry(path);
  if (!entry) throw std::runtime_error(file + ": its archive was unloaded meanwhile");
  entry->making = false;
  entry->objects.clear();
  for (const KeptObject& object : objects) entry->objects.push_back(object.Get());
  made_.insert(made_.end(), objects.begin(), objects.end());
  return entry->objects;
}

ObjectArchive::Objects ObjectArchive::LoadWithSubAssets(std::string_view path) {
  try {
    if (Contains(path)) return Need(path);
  } catch (const std::exception& error) {
    LogError(error.what());
  }
  return {};
}

Ref<Object> ObjectArchive::Load(std::string_view path) {
  const Objects objects = LoadWithSubAssets(path);
  return objects.empty() ? nullptr : objects[0];
}

ObjectArchive::Objects ObjectArchive::LoadAll() {
  Objects all;
  for (const std::string& path : Paths()) Append(all, LoadWithSubAssets(path));
  return all;
}

// ---- loading in the background ----

Shared<AssetRequest> ObjectArchive::LoadAsync(std::string_view path) {
  return Make<AssetRequest>(Shared<ObjectArchive>(this), std::vector{std::string(path)});
}

Shared<AssetRequest> ObjectArchive::LoadAllAsync() {
  return Make<AssetRequest>(Shared<ObjectArchive>(this), Paths());
}

struct ObjectArchive::Decoded {
  MakeAsset make;  // taken by the first load that needs it
  std::vector<std::string> named;
};

struct AssetRequest::Step {  // one file
  using Decoded = ObjectArchive::Decoded;
  Shared<ObjectArchive> archive;
  std::string path;
  Shared<ObjectArchive::Decoding> work;

  static std::shared_ptr<Decoded> Decode(const LoadFile& load, const std::string& name,
                                         const AssetKind& kind) {
    auto decoded = std::make_shared<Decoded>();
    try {
      AssetFile file = ReadAssetFile(load, name);
      if (kind.traits.namesAssets && kind.traits.namesAssets(file.bytes))
        decoded->named = GuessNamedPaths(file.bytes);
      decoded->make = kind.decode(std::move(file));
    } catch (const std::exception& error) {  // thrown again in the load that needs the file
      decoded->make = [why = std::string(error.what())](Links&) -> std::vector<KeptObject> {
        throw std::runtime_error(why);
      };
    }
    return decoded;
  }

  // Null when another request has used the decoded file.
  MakeAsset Offer() const {
    const std::shared_ptr<Decoded> decoded = work->Result();
    if (!decoded->make) return nullptr;
    return [decoded](Links& links) { return std::exchange(decoded->make, nullptr)(links); };
  }

  void LeaveInArchive(MakeAsset make) const {
    if (ObjectArchive::Entry* entry = archive ? archive->FindEntry(path) : nullptr)
      entry->decoded = std::move(make);
  }
};

AssetRequest::AssetRequest(Shared<ObjectArchive> archive, std::vector<std::string> paths)
    : archive_(std::move(archive)), paths_(std::move(paths)) {
  for (const std::string& path : paths_) Begin(archive_, path);
}

AssetRequest::~AssetRequest() = default;

void AssetRequest::Begin(const Shared<ObjectArchive>& archive, std::string_view path) {
  ObjectArchive::Entry* entry = archive ? archive->FindEntry(path) : nullptr;
  const auto same = [&](const Step& step) { return step.archive == archive && step.path == path; };
  if (!entry || entry->IsLoaded() || std::ranges::any_of(steps_, same)) return;
  Shared<ObjectArchive::Decoding> work(entry->decoding.Get());
  if (!work) {
    work = RunInBackground([load = archive->load_, file = entry->file, kind = entry->kind] {
      return Step::Decode(load, file, *kind);
    });
    entry->decoding = work.Get();
  }
  steps_.push_back({archive, std::string(path), std::move(work)});
}

bool AssetRequest::Advance(bool wait) {
  for (; finished_ < steps_.size(); ++finished_) {
    const Step step = steps_[finished_];  // a copy: Begin adds to the list
    if (!wait && !step.work->IsDone()) return false;
    for (const std::string& path : step.work->Result()->named)
      if (step.archive) Begin(step.archive->FindHolder(path), path);
  }
  Finish();
  return true;
}

void AssetRequest::Finish() {
  const std::vector<Step> steps = std::exchange(steps_, {});
  const Shared<ObjectArchive> archive = std::exchange(archive_, nullptr);
  for (const Step& step : steps) step.LeaveInArchive(step.Offer());
  for (const std::string& path : paths_)
    if (archive) Append(objects_, archive->LoadWithSubAssets(path));
  for (const Step& step : steps) step.LeaveInArchive(nullptr);
}

bool AssetRequest::IsDone() { return Advance(false); }
float AssetRequest::Progress() const { return archive_ ? float(finished_) / float(steps_.size() + 1) : 1; }

const ObjectArchive::Objects& AssetRequest::AllAssets() {
  Advance(true);
  return objects_;
}

Ref<Object> AssetRequest::Asset() { return AllAssets().empty() ? nullptr : objects_[0]; }

}  // namespace platform
