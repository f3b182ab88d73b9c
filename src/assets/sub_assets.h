// The objects inside one asset by name, in the order they were entered: what a loader keeps for each path.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "assets/asset_loader.h"

namespace Engine::Ambrel {

class SubAssetTable {
 public:
  bool Add(Asset asset);  // under its own name; false when that is taken: the first stays
  void Set(Asset asset);  // under its own name; replaces an earlier one
  // When `main` is a sprite atlas, enters copies of its sprites under the original names; else returns false.
  bool AddAtlasSprites(Asset main);

  Asset Find(std::string_view name) const;
  Assets ToArray() const;  // a new array, never null
  int Count() const { return int(assets_.size()); }

 private:
  bool Enter(std::string name, Asset asset, bool replace);

  std::vector<platform::KeptObject> assets_;
  std::map<std::string, std::size_t, std::less<>> places_;
};

}  // namespace Engine::Ambrel
