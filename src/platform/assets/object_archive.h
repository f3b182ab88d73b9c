// An open archive of objects. It makes each asset once and owns what it made: a Ref from it is good until
// Unload, and the same path gives the same objects for as long as the main object lives. Main thread only.
// A load never throws. An absent asset gives nothing; a damaged one, or one that names what isn't there,
// gives nothing and an error line that says why.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "platform/assets/kinds.h"

namespace platform {

class Archive;
class AssetRequest;
class OpenRequest;
template <class T>
class Request;

// Where the bytes come from.
struct AssetFiles {
  std::vector<std::string> names;
  std::function<std::optional<std::string>(std::string_view name)> load;  // called on any thread
};

class ObjectArchive : public SharedObject {
 public:
  using Objects = std::vector<Ref<Object>>;

  // Throws ArchiveError as Archive::Open does.
  static Shared<ObjectArchive> Open(const std::string& path, std::uint32_t crc = 0, std::uint64_t offset = 0);
  static Shared<OpenRequest> OpenAsync(std::string path, std::uint32_t crc = 0, std::uint64_t offset = 0);
  static Shared<ObjectArchive> FromBytes(std::string bytes, std::uint32_t crc = 0);
  static Shared<ObjectArchive> OfPackagedFolder(std::string_view folder);  // as PackagedFiles reads it
  explicit ObjectArchive(std::shared_ptr<const Archive> archive);
  explicit ObjectArchive(AssetFiles files);
  ~ObjectArchive() override;

  std::vector<std::string> Paths() const;  // in alphabetical order
  bool Contains(std::string_view path) const { return entries_.contains(path); }

  Ref<Object> Load(std::string_view path);  // the main object
  Objects LoadWithSubAssets(std::string_view path);  // the main object, then the others
  Objects LoadAll();  // all objects of every path, in order
  Shared<AssetRequest> LoadAsync(std::string_view path);
  Shared<AssetRequest> LoadAllAsync();
  Objects Need(std::string_view path);  // with sub-assets; throws where a load would give nothing

  // Closes the archive. `withObjects` also destroys what it made; else templates live on, and objects held by
  // Shared.
  void Unload(bool withObjects);
  // Frees assets that nobody else holds by Shared (a Ref doesn't count); a later load makes them anew.
  // Templates stay, and so do assets with sub-assets.
  void UnloadUnused();
  bool IsOpen() const { return bool(load_); }

  // The archives to search for an asset that this one names and lacks; called each time.
  std::function<std::vector<Shared<ObjectArchive>>()> dependencies;
  std::function<void(const ObjectArchive& dependency)> onDependencyUsed;  // an asset was found there

 private:
  friend class AssetRequest;
  class Linker;
  struct Decoded;
  using Decoding = Request<std::shared_ptr<Decoded>>;
  struct Entry {
    std::string file;
    const AssetKind* kind = nullptr;
    Objects objects;
    Ref<Decoding> decoding;  // while a request holds it: others that need the file join in
    MakeAsset decoded;  // decoded by a request, for the load that follows
    bool making = false;

    bool IsLoaded() const { return !objects.empty() && objects[0]; }
  };
  Entry* FindEntry(std::string_view path);
  Objects MakeObjects(const std::string& path);
  Shared<ObjectArchive> FindHolder(std::string_view path);  // this archive, a dependency or null

  std::function<std::optional<std::string>(std::string_view name)> load_;
  std::map<std::string, Entry, std::less<>> entries_;  // by path
  std::vector<KeptObject> made_;
};

// `co_await request;` Files are read and decoded in the background, also those of the assets they name; the
// objects are made inside the IsDone that first finds all of that finished. Requests that run side by side
// decode a file once between them.
class AssetRequest : public SharedObject {
 public:
  AssetRequest(Shared<ObjectArchive> archive, std::vector<std::string> paths);
  ~AssetRequest() override;

  bool IsDone();
  float Progress() const;  // 0 to 1, as of the last IsDone
  // Both wait for the load to finish. They return nothing where ObjectArchive::Load would, also after Unload.
  Ref<Object> Asset();
  const ObjectArchive::Objects& AllAssets();

 private:
  struct Step;
  bool Advance(bool wait);
  void Begin(const Shared<ObjectArchive>& archive, std::string_view path);
  void Finish();

  Shared<ObjectArchive> archive_;  // null once the request is done
  std::vector<std::string> paths_;
  std::vector<Step> steps_;
  std::size_t finished_ = 0;  // of the steps
  ObjectArchive::Objects objects_;
};

class OpenRequest : public SharedObject {
 public:
  explicit OpenRequest(Shared<Request<std::shared_ptr<const Archive>>> opening);
  ~OpenRequest() override;

  bool IsDone() const;
  Shared<ObjectArchive> Result();  // waits if it must; throws what Open would

 private:
  Shared<Request<std::shared_ptr<const Archive>>> opening_;
  Shared<ObjectArchive> archive_;
};

// The assets that the game has without any loader, from its folder resources/:
//   AssetAs<TextAsset>(BuiltInResources().Load("version"))
// Opened anew after an Unload, and when the packaged folder has changed.
ObjectArchive& BuiltInResources();

}  // namespace platform
