// The one table of asset kinds: how a file becomes objects. The end of a file's name tells its kind, and the
// rest is the asset's path: "Pictures/ui.png" is the texture "Pictures/ui". Each folder adds its own rows:
//   static const AssetKind sounds({".ogg", ".wav"}, DecodeSound);
// README.md beside this file lists the rows and how their files are written.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/any.h"
#include "base/codec.h"

namespace platform {

// An asset as its users keep it: templates and their components by Ref, all others by Shared.
template <class T>
using AssetOf = std::conditional_t<std::is_base_of_v<SharedObject, T>, Shared<T>, Ref<T>>;
template <class T>
AssetOf<T> AssetAs(Ref<Object> asset) {  // null when it is something else
  return AssetOf<T>(asset.As<T>().Get());
}
std::string NameOfAsset(Ref<Object> asset);  // its member `name`; empty when it has none

// Any object, kept alive if it is of a class that can be kept.
class KeptObject {
 public:
  KeptObject(Ref<Object> object = {}) : object_(object), kept_(object ? object->Keeper() : nullptr) {}
  template <class T>
  KeptObject(const Shared<T>& object) : KeptObject(Ref<Object>(object.Get())) {}
  Ref<Object> Get() const { return object_; }
  Any ToAny() const { return kept_.Get() == object_.Get() ? Any(kept_) : Any(object_); }  // for scripts

 private:
  Ref<Object> object_;
  Shared<SharedObject> kept_;
};

// A copy of the object's described fields, named "NAME(Clone)". Throws for a class without a default
// constructor.
KeptObject CopyAsset(const SharedObject& original);
constexpr std::string_view kCopySuffix = "(Clone)";

struct AssetFile {
  std::string name;  // the last part of the asset's path: what its main object is called
  std::string bytes;
  std::string companion;  // bytes of the companion file (see Traits), if any
};

// The half of a load that needs the main thread, run once. The main object comes first. `links` finds the
// assets that the file names, and throws for one that is not there.
using MakeAsset = std::function<std::vector<KeptObject>(Links& links)>;

template <class T>
std::vector<KeptObject> Named(const Shared<T>& asset,
                              const std::string& name) {  // an asset without sub-assets
  asset->name = name;
  return {asset};
}

class AssetKind {
 public:
  // The slow half of a load. It may run on any thread, so it touches no Object; throws for a bad file.
  using Decode = MakeAsset (*)(AssetFile file);
  struct Traits {
    std::string_view companion;  // the suffix of a file with the same path that belongs to it
    // For JSON kinds: whether this file may name other assets; null: never. Any thread.
    bool (*namesAssets)(std::string_view json) = nullptr;
  };
  static bool Always(std::string_view /*json*/) { return true; }  // for `namesAssets`
  AssetKind(std::initializer_list<std::string_view> suffixes, Decode decode);
  AssetKind(std::initializer_list<std::string_view> suffixes, Decode decode, Traits traits);
  AssetKind(const AssetKind&) = delete;

  const Decode decode;
  const Traits traits;
};

// What a file's name says. The longest suffix wins.
struct AssetFileName {
  std::string_view path;
  const AssetKind* kind = nullptr;  // null: no kind knows the suffix
  bool isCompanion = false;
};
AssetFileName ReadAssetFileName(std::string_view file);

}  // namespace platform
