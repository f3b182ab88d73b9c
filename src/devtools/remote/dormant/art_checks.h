// Data of the artists' checking tools: limits, messages and paths, the records of their reports, and the rows
// of the table that shows the reports.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/any.h"

namespace Package::ArtResTools {

struct ArtResToolsCfg {
  using Text = std::string_view;
  static constexpr Text ARTRESTOOLS_PATH = "ArtResTools/";
  static constexpr Text CAMERA_RENDER_CHECKER_CFG_ASSET =
      "External/ArtResTools/CameraRenderChecker/Config/CameraRenderCheckerConfig.asset";
  static constexpr Text CAMERA_RENDER_CHECKER_CFG_PATH =
      "Assets/External/ArtResTools/CameraRenderChecker/Config";
  static constexpr Text SCREENSHOT_PATH = "ArtResTools/ScreenShot/";
  static constexpr Text SCREENSHOT_PATH_DIRECTORY = "ArtResTools/ScreenShot";
  static constexpr Text FORMAT_PNG = "png", FORMAT_JPG = "jpg";

  static constexpr Text TEXTURE_CONFIG_PATH = "Assets/External/ArtResTools/TextureChecker/Config";
  static constexpr int TEXTURE_MAX_SIZE = 1024;
  static constexpr Text TEXTURE_ERROR_1 = "长宽尺寸不为2的N次幂";
  static constexpr Text TEXTURE_ERROR_2 = "图片格式不为png或jpg";
  static constexpr Text TEXTURE_ERROR_3 = "图片尺寸不得大于1024";
  static constexpr Text TEXTURE_ERROR_4 = "图片格式不包含Alpha通道数据";
  static constexpr Text TEXTURE_ERROR_5 = "实际图片中没用上Alpha通道数据";

  static constexpr Text MOEDEL_SCENE_PATH = "Assets/External/ArtResTools/Scenes/_ModelCheckerScene.ambrel";
  static constexpr Text MODEL_CONFIG_PATH = "Assets/External/ArtResTools/ModelChecker/Config";
  static constexpr int MODEL_MAX_VERS = 5000, MODEL_MAX_TRIS = 5000;
  static const std::string MODEL_ERROR_1, MODEL_ERROR_2;

  static constexpr Text SCENE_CONFIG_PATH = "Assets/External/ArtResTools/SceneChecker/Config";
  static constexpr int MIN_CLIPPING_PLANES = 1, MAX_CLIPPING_PLANES = 1000;
  static constexpr Text ERROR_REASON_1 = "物体含有地形组件";
  static constexpr Text ERROR_REASON_2 = "物体的阴影分辨率没有使用画质设置";
  static constexpr Text ERROR_REASON_3 = "物体含有物理碰撞体组件";
  static const std::string ERROR_REASON_4, ERROR_REASON_5;
  static constexpr Text ERROR_REASON_6 = "物体含有音频监听组件";
  static constexpr Text ERROR_REASON_7 = "UI相机超过1个";
  static constexpr Text ERROR_REASON_8 = "主相机超过1个";
  static constexpr Text ERROR_REASON_9 = "没有主相机";
  static constexpr Text ERROR_REASON_10 = "疑似多余相机";

  static constexpr Text UI_PREFAB_CONFIG_PATH = "Assets/External/ArtResTools/UIPrefabChecker/Config";
  static constexpr Text UI_PREFAB_SCENE_PATH =
      "Assets/External/ArtResTools/Scenes/_UIPrefabCheckerScene.ambrel";
  static constexpr Text EFFECT_SCENE_PATH = "Assets/External/ArtResTools/Scenes/_EffectAnalyze.ambrel";
  static constexpr Text EFFECT_CONFIG_PATH = "Assets/External/ArtResTools/EffectChecker/Config";
};

struct TexInfo {
  std::string name;
  int width = 0, height = 0, Bytes = 0;
};

struct EffectPerformanceReport {
  std::string path;
  double loadTime = 0, instTime = 0, minRenderTime = 0, maxRenderTime = 0, topNFramesAvgRenderTime = 0,
         maxRenderOccurTime = 0, activeRendererCount = 0, totalPSCount = 0, materialCount = 0,
         maxParicleCount = 0, texMemBytes = 0, texMemCount = 0;
  std::map<std::string, TexInfo> texNameList;
};

struct ModelCheckInfo {
  std::string path;
  int tris = 0, vers = 0, meshNum = 0;
  std::string reason;
};

struct SceneErrorInfo {
  std::string sceneName, name, reason;
};

struct SceneCheckInfo {
  std::string path;
  int vers = 0, tris = 0, meshNum = 0;
  std::string name;
  std::vector<SceneErrorInfo> errorInfos;
};

struct TextureCheckInfo {
  std::string path, format;
  int width = 0, height = 0;
  std::string reason;
};

struct UIPrefabCheckInfo {
  std::string path;
  int batches = 0, drawCount = 0;
  std::string batchesRate;
  int raycastCount = 0;
};

}  // namespace Package::ArtResTools

namespace Package::EditorDraw {

class TableData {  // a row
 public:
  virtual ~TableData() = default;
  virtual platform::Text GetField(int /*i*/) const { return ""; }
  virtual int Comparer(const TableData& /*data*/, int /*i*/) const { return 0; }  // below 0: this one first
  virtual void SetField(int /*i*/, std::string_view /*value*/) {}

  platform::Text Item(int i) const { return GetField(i); }
  void Item(int i, std::string_view value) { SetField(i, value); }
};

class SimpleData : public TableData {
 public:
  std::map<int, platform::Any> dic;  // by column

  void Set(int row, std::string_view val) { dic[row] = val; }
  platform::Any Get(int row) const;  // `row` is a column; empty without a value

  platform::Text GetField(int i) const override;  // null without a value; fractions as 1,234.50
  // A row without a value comes first; between equals the first column decides. `data` is a SimpleData.
  int Comparer(const TableData& data, int i) const override;
  void SetField(int i, std::string_view val) override { Set(i, val); }
};

}  // namespace Package::EditorDraw
