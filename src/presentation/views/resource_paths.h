// Takes resource paths apart, and tells where the packing tools put resources. Nothing here touches a file.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/type.h"

namespace TolvekAmbrel::Resource {

struct ResourceCommon {
  static constexpr std::string_view assetbundleFileSuffix = ".bytes";
  static const std::string& assetbundleFilePath();

  static std::string GetResourceName(std::string_view resPathName);  // "UI/a.png": "a.png"; "a.b.png": "a"
  static std::string GetFileSuffix(std::string_view filePath);  // without its dot
  // Either slash separates. Both return "", and log it, when the path lacks what they need.
  static std::string GetFileName(std::string_view filePath, bool removeSuffix);
  static std::string GetFolder(std::string_view path);  // with its slash

  // These depend on the launcher's target platform.
  static std::string GetStreamingAssetsPath(std::string_view p_filename);
  static std::string GetURLPath(std::string_view p_filename, std::string_view PreFix,
                                std::string_view Suffix);
  static bool IsEditor() { return false; }
};

// An asset as the packing tools describe it; not the AssetInfo of the bundle database.
class AssetInfo {
 public:
  std::string Path;  // below the resources' folder, with its suffix
  int Size = 10, Level = 0;
  std::string Guid;  // the name of its stored file
  std::string ResType;
  std::vector<std::string> AllUpDependencies, AllDownDependencies_without_reserve, AllDependencies;
  std::string md5;
  int CrossRefCount = 0;
  bool IsBuildEachPrefab = false, IsCommonAsset = false, IsFolder = false;

  std::string Suffix() const { return ResourceCommon::GetFileSuffix(Path); }
  bool isPrefab() const { return HasSuffix("prefab"); }
  bool isMaterial() const { return HasSuffix("mat"); }
  bool isShader() const { return HasSuffix("shader"); }
  std::string Name() const { return ResourceCommon::GetFileName(Path, false); }
  std::string NameWithOutSuffix() const { return ResourceCommon::GetFileName(Path, true); }
  std::string PathWithOutSuffix() const;

  std::string Directories() const;  // with its slash; cached, even when Path changes
  std::string longPath() const { return "Assets/Resources/" + Path; }
  std::string LoadPath() const { return Directories() + Guid; }
  std::string SaveDirectories() const { return "Assets/StreamingAssets/StreamingResources/" + Directories(); }
  std::string SavePath() const { return SaveDirectories() + Guid; }
  std::string URLSavePath() const;

 private:
  friend void Describe(platform::Describer<AssetInfo>);
  static constexpr std::string_view kNotKnown = "-1";
  bool HasSuffix(std::string_view small) const;

  mutable std::string _directories{kNotKnown};
};

}  // namespace TolvekAmbrel::Resource
