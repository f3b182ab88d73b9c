// Unpacks archives on the main thread, about 260 KB a frame, and records each finished one in the
// preferences. Every run ends in `onCompleted` or `onException`; any of the callbacks may be empty.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"
#include "sdk/client/ui/panels.h"

namespace VandSpace {

class VandZipHelper : public VandSingleUI<VandZipHelper> {
 public:
  static constexpr VandResPathAttr kResPath{"vand_zipHelper"};
  static constexpr VandResTypeAttr kResType{VandResType::NewObject};
  using OnIng = platform::Delegate<void(std::int64_t decomSize, std::int64_t totalSize)>;
  using OnCompleted = platform::Delegate<void(std::string_view path)>;  // the last archive's folder
  using OnException = platform::Delegate<void(std::string_view msg)>;

  // Unpacks each archive into its folder; with `unzipToTopDir`, into one there with the archive's name.
  platform::Ref<platform::Running> UnZipFiles(std::vector<std::string> filePaths, bool unzipToTopDir,
                                              OnIng onIng, OnCompleted onCompleted, OnException onException);
};

}  // namespace VandSpace
