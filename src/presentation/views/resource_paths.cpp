/*
 * Cuts folders, names and suffixes out of resource paths by searching for the last slash or dot,
 * and builds the addresses of packed resources for the launcher's target platform. AssetInfo rests
 * on the same helpers and joins their results with its Guid to tell where an asset is stored. The
 * platform is asked for at each call, while the bundle folder and an asset's folder are kept once
 * worked out.
 */
#include "presentation/views/resource_paths.h"

#include "application/launcher.h"
#include "application/utility/files.h"
#include "base/files.h"
#include "base/methods.h"
#include "core/log.h"
#include "presentation/views/resources_manager.h"

namespace TolvekAmbrel::Resource {

using GameUtility::FormatToAmbrelPath, platform::GetFolders, TolvekCore::Log;
using Platform = Launcher::eTargetPlatform;

static Platform CurrentPlatform() { return Platform(Launcher::Instance()->TargetPlatform); }

static std::string FolderOf(std::string_view path) {  // "" without one
  // Without a slash the search gives npos, and npos + 1 wraps round to 0, so the cut is empty.
  // "UI/Town/a.png" is cut after its last slash, to "UI/Town/".
  return FormatToAmbrelPath(path.substr(0, path.find_last_of("/\\") + 1));
}

// ---- ResourceCommon ----

const std::string& ResourceCommon::assetbundleFilePath() {
  // Built at the first call, so a data folder that changes later is not seen here. Being static,
  // it also outlives the returned reference.
  static const std::string path = GetFolders().data + "/StreamingAssets/";
  return path;
}

std::string ResourceCommon::GetResourceName(std::string_view resPathName) {
  // Only "/" counts here, whereas GetFileName takes a backslash too. A name with neither slash nor
  // dot comes back whole, since substr accepts npos as a length.
  const std::size_t slash = resPathName.rfind('/');
  return std::string(slash == resPathName.npos ? resPathName.substr(0, resPathName.find('.'))
                                               : resPathName.substr(slash + 1));
}

std::string ResourceCommon::GetFileSuffix(std::string_view filePath) {
  // The last dot decides: "a.tar.gz" gives "gz". A path that ends in a dot gives "", just like one
  // without a dot.
  const std::size_t dot = filePath.rfind('.');
  return dot == filePath.npos ? "" : std::string(filePath.substr(dot + 1));
}

std::string ResourceCommon::GetFileName(std::string_view filePath, bool removeSuffix) {
  const std::size_t slash = filePath.find_last_of("/\\");
  if (slash == filePath.npos) {
    Log::Error("输入路径中没有/");
    return "";
  }
  const std::string name(filePath.substr(slash + 1));
  if (!removeSuffix) return name;
  // The dot is sought in the name alone, so dots in folders do not count: "v1.2/icon" has no
  // suffix to remove, and "UI/a.b.png" gives "a.b".
  const std::size_t dot = name.rfind('.');
  if (dot != name.npos) return name.substr(0, dot);
  Log::Error("输入路径中没有.");
  return "";
}

std::string ResourceCommon::GetFolder(std::string_view path) {
  const std::string folder = FolderOf(path);
  if (folder.empty()) Log::Warning("输入路径中没有文件夹");
  return folder;
}

std::string ResourceCommon::GetStreamingAssetsPath(std::string_view p_filename) {
  std::string path =
      CurrentPlatform() == Platform::Android ? GameUtility::GetPlatFormPath() : GetFolders().packaged + "/";
  // An empty name asks for the folder itself, so it gets no suffix; "town" becomes the folder
  // followed by "town.bytes".
  return p_filename.empty() ? path : path.append(p_filename).append(assetbundleFileSuffix);
}

std::string ResourceCommon::GetURLPath(std::string_view p_filename, std::string_view PreFix,
                                       std::string_view Suffix) {
  std::string url(PreFix);
  const Platform current = CurrentPlatform();
  // On any other platform nothing comes between PreFix and Suffix.
  if (current == Platform::Android || current == Platform::Ios)
    url.append(ResourcesManager::RESROOT).append(p_filename);
  else if (current == Platform::Windows)
    url.append(GetFolders().data).append("/StreamingAssets/").append(p_filename);
  return url.append(Suffix);
}

// ---- AssetInfo ----

bool AssetInfo::HasSuffix(std::string_view small) const {
  return GameUtility::GetFileExtension(Path) == "." + std::string(small);
}

std::string AssetInfo::PathWithOutSuffix() const {
  // A suffix that is not empty proves that there is a dot, so rfind cannot fail here. "UI/a.png"
  // gives "UI/a".
  return Suffix().empty() ? Path : Path.substr(0, Path.rfind('.'));
}

std::string AssetInfo::Directories() const {
  // The marker "-1" means not worked out yet. An empty folder is not stored, so a Path without a
  // slash is examined, and its folder sought, again at each call.
  if (_directories != kNotKnown) return _directories;
  const std::string folder = FolderOf(Path);
  if (!folder.empty()) _directories = folder;
  return folder;
}

std::string AssetInfo::URLSavePath() const {
  return GetFolders().data + "/StreamingAssets/StreamingResources/" + LoadPath();
}

DESCRIBE(ResourceCommon) {
  STATICS(assetbundleFileSuffix);
  PROPERTY(assetbundleFilePath, assetbundleFilePath);
  METHODS(GetResourceName, GetFileSuffix, GetFileName, GetFolder, GetStreamingAssetsPath, GetURLPath,
          IsEditor);
}
DESCRIBE(AssetInfo) {
  FIELDS(Path, Size, Level, Guid, ResType, AllUpDependencies, AllDownDependencies_without_reserve,
         AllDependencies, md5, CrossRefCount, IsBuildEachPrefab, IsCommonAsset, IsFolder);
  HIDDEN(_directories);
}

}  // namespace TolvekAmbrel::Resource
