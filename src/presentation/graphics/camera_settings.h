// The settings of the graphics manager: a description of the main camera and of each camera below it. The
// game loads the asset "GraphicsSettingAsset" when it starts.
#pragma once

#include <string>
#include <vector>

#include "base/record.h"
#include "platform/assets/data_assets.h"
#include "platform/gpu/camera.h"

// Normal and FinalOutput cameras clear nothing; the FinalOutput one carries the post effects.
enum class SubGCamType : int { Normal, MainCamera, FinalOutput };

class GCamGDesInfo : public platform::PlainRecord {
 public:
  std::string Name = "Uname";  // of the camera's object
  SubGCamType CamType = SubGCamType::Normal;
  int CullingMask = 0;
  float Depth = 0;
  platform::ClearFlags ClearFlags = platform::ClearFlags::SolidColor;
  platform::Color BackgroundColor{0, 0, 0, 1};
  bool isOrthographicCamera = false;
  float OrthographicSize = 5, FieldOfView = 60, NearClipPlane = .3f, FarClipPlane = 1000;
  int RenderingPath = -1;
  bool UseOcclusionCulling = false, AllowHDR = false, AllowMSAA = false;

  GCamGDesInfo() = default;
  GCamGDesInfo(std::string name, SubGCamType type, int cullingMask, float depth);

  void CopyFormCamera(const platform::Camera& src);  // all but name and type
  void Copy(const GCamGDesInfo& src);  // all but the name
};

class GraphicsSettingAsset : public platform::DataAsset {
 public:
  bool UseFixedUpdate = false, AllowVCamParaCover = true;
  // A platform::ShadowType, and the most texels along a side of the shadow map; 0 leaves that to the quality
  // level.
  int ShadowType = 0, ShadowResolutions = 0;

  // The older layout of the descriptions: entry 0 is the main camera, the others lie below it.
  platform::Array<std::string> Name;
  platform::Array<SubGCamType> CamType;
  platform::Array<int> CullingMask;
  platform::Array<float> Depth;
  platform::Array<platform::ClearFlags> ClearFlags;
  platform::Array<platform::Color> BackgroundColor;
  platform::Array<bool> isOrthographicCamera;
  platform::Array<float> OrthographicSize, FieldOfView, NearClipPlane, FarClipPlane;
  platform::Array<int> RenderingPath;
  platform::Array<bool> UseOcclusionCulling, AllowHDR, AllowMSAA;

  platform::Shared<GCamGDesInfo> MainCamDesInfo;
  std::vector<platform::Shared<GCamGDesInfo>> SubCamGDesInfos;  // their cameras are made in this order

  static platform::Shared<GCamGDesInfo> CreateDefault();
  static platform::Shared<GCamGDesInfo> CreateMain();  // sees every layer

  // Reads the arrays, unless `Name` is empty; entries without a name are left out.
  void ImportData();
  void Serialize();  // writes new arrays

  // Read and write entry `index` of the arrays; throw when one is too short.
  void import(GCamGDesInfo& info, int index) const;
  void serialize(const GCamGDesInfo& info, int index);
};

namespace TolvekAmbrel::Graphic::Utility {

struct GraphicsCamUtility {
  // Applies the description to the camera, and notifies the graphics manager.
  static void ApplyDesDataToCameraFormDesInfo(platform::Camera& cam, GCamGDesInfo& desInfo);

  static std::vector<std::string> GetMaskDisplayOption();  // the names of the 32 layers
  // "nothing", "all", "everything", or names joined by "|". An unknown name sets bit 31.
  static int ParseLayerStrToCullingMask(const platform::Text& layerStr);
};

}  // namespace TolvekAmbrel::Graphic::Utility
