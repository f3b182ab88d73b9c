#include "presentation/graphics/camera_settings.h"

#include "base/methods.h"
#include "core/string_utils.h"
#include "core/text.h"
#include "platform/scene/layers.h"
#include "presentation/graphics/camera_values.h"
#include "presentation/graphics/graphics_manager.h"

using platform::Camera, platform::Make, platform::Shared;
using TolvekAmbrel::Graphics::ForEachCameraValue;

GCamGDesInfo::GCamGDesInfo(std::string name, SubGCamType type, int cullingMask, float depth)
    : Name(std::move(name)), CamType(type), CullingMask(cullingMask), Depth(depth) {}

void GCamGDesInfo::CopyFormCamera(const Camera& src) {
  ForEachCameraValue([&](auto value) {
    if (value.ofCamera) this->*value.described = src.*value.ofCamera;
  });
}

void GCamGDesInfo::Copy(const GCamGDesInfo& src) {
  std::string own = Name;
  ForEachCameraValue([&](auto value) { this->*value.described = src.*value.described; });
  Name = std::move(own);
}

Shared<GCamGDesInfo> GraphicsSettingAsset::CreateDefault() { return Make<GCamGDesInfo>(); }

Shared<GCamGDesInfo> GraphicsSettingAsset::CreateMain() {
  return Make<GCamGDesInfo>("MainCamera", SubGCamType::MainCamera, -1, 0.f);
}

void GraphicsSettingAsset::import(GCamGDesInfo& info, int index) const {
  ForEachCameraValue([&](auto value) { info.*value.described = (this->*value.stored)[index]; });
}

void GraphicsSettingAsset::serialize(const GCamGDesInfo& info, int index) {
  ForEachCameraValue([&](auto value) { (this->*value.stored)[index] = info.*value.described; });
}

void GraphicsSettingAsset::ImportData() {
  if (Name.size() == 0) return;
  SubCamGDesInfos.clear();
  for (int i = 0; i < Name.size(); ++i) {
    if (Name[i].empty()) continue;
    if (i == 0 && !MainCamDesInfo) MainCamDesInfo = CreateDefault();
    import(i == 0 ? *MainCamDesInfo : *SubCamGDesInfos.emplace_back(CreateDefault()), i);
  }
}

void GraphicsSettingAsset::Serialize() {
  const int count = 1 + int(SubCamGDesInfos.size());
  ForEachCameraValue([&](auto value) { (this->*value.stored).Resize(count); });
  for (int i = 0; i < count; ++i)
    serialize(i == 0 ? *MainCamDesInfo : *SubCamGDesInfos[std::size_t(i - 1)], i);
}

#define CAMERA_VALUES                                                                                     \
  Name, CamType, CullingMask, Depth, ClearFlags, BackgroundColor, isOrthographicCamera, OrthographicSize, \
      FieldOfView, NearClipPlane, FarClipPlane, RenderingPath, UseOcclusionCulling, AllowHDR, AllowMSAA

DESCRIBE_ENUM(SubGCamType, Normal, MainCamera, FinalOutput)
DESCRIBE(GCamGDesInfo, platform::PlainRecord) {
  FIELDS(CAMERA_VALUES);
  CONSTRUCTORS((), (std::string, SubGCamType, int, float));
  METHODS(CopyFormCamera, Copy);
}
DESCRIBE(GraphicsSettingAsset, platform::DataAsset) {
  FIELDS(UseFixedUpdate, AllowVCamParaCover, ShadowType, ShadowResolutions, CAMERA_VALUES, MainCamDesInfo,
         SubCamGDesInfos);
  CONSTRUCTORS(());
  METHODS(CreateDefault, CreateMain, ImportData, Serialize, import, serialize);
}

namespace TolvekAmbrel::Graphic::Utility {

void GraphicsCamUtility::ApplyDesDataToCameraFormDesInfo(Camera& cam, GCamGDesInfo& desInfo) {
  cam.object->name = desInfo.Name;
  ForEachCameraValue([&](auto value) {
    if (value.ofCamera) cam.*value.ofCamera = desInfo.*value.described;
  });
  const bool isMain = desInfo.CamType == SubGCamType::MainCamera;
  if (!isMain) cam.clearFlags = platform::ClearFlags::Nothing;
  const auto manager = Graphics::GraphicsManager::Instance();
  if (!manager) return;
  if (desInfo.CamType == SubGCamType::FinalOutput) manager->SetupFinalOutput(cam);
  if (const auto tell = isMain ? manager->OnMainCameraInited : manager->OnSubCameraInited) tell(cam, desInfo);
}

std::vector<std::string> GraphicsCamUtility::GetMaskDisplayOption() {
  std::vector<std::string> names;
  for (int layer = 0; layer < 32; ++layer) names.push_back(platform::LayerName(layer));
  return names;
}

int GraphicsCamUtility::ParseLayerStrToCullingMask(const platform::Text& layerStr) {
  using TolvekCore::StringUtils::IEquals;
  if (layerStr.empty() || IEquals(layerStr, "nothing")) return 0;
  if (IEquals(layerStr, "all") || IEquals(layerStr, "everything")) return -1;
  unsigned mask = 0;
  for (const auto& name : TolvekCore::Split(layerStr, "|")) mask |= 1u << (platform::FindLayer(name) & 31);
  return int(mask);
}

DESCRIBE(GraphicsCamUtility) {
  METHODS(ApplyDesDataToCameraFormDesInfo, GetMaskDisplayOption, ParseLayerStrToCullingMask);
}

}  // namespace TolvekAmbrel::Graphic::Utility
