#include "sdk/client/patch/listed_files.h"

#include <fmt/format.h>

#include <filesystem>
#include <set>

#include "base/files.h"
#include "base/log.h"
#include "base/md5.h"
#include "platform/device/background.h"
#include "platform/device/disk.h"
#include "sdk/client/download/patch_folder.h"

using namespace platform;

namespace VandSpace {
namespace {

// A line of the record; it differs once the file has changed.
std::string LineOf(const DownloadBean& bean) {
  const auto changed = std::filesystem::last_write_time(bean.localPath).time_since_epoch().count();
  return fmt::format("{}|{}|{}|{}", bean.md5, bean.name, bean.size, changed);
}

}  // namespace

ListedFiles FindListed(const DownloadBeans& list, const std::string& recordPath) {
  const std::string record = ReadFile(recordPath).value_or("");
  const std::vector<std::string_view> lines = PatchFolder::LinesOf(record);
  const std::set<std::string_view> known(lines.begin(), lines.end());
  ListedFiles files;
  const std::stop_token end = BackgroundEnds();  // set at the program's end: nobody waits then
  for (const DownloadBean& bean : list) {
    if (end.stop_requested()) break;
    std::string line;
    try {
      if (FileLength(bean.localPath) == bean.size) line = LineOf(bean);
      if (!line.empty() && !known.contains(line) && !HasMd5(bean.localPath, bean.md5, end)) line.clear();
    } catch (const std::exception& error) {  // gone meanwhile, or unreadable
      LogWarning(error.what());
      line.clear();
    }
    if (line.empty())
      files.missing.push_back(bean);
    else
      files.record += line + '\n';
  }
  files.recordIsNew = files.record != record;
  return files;
}

}  // namespace VandSpace
