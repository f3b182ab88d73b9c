/*
 * Gives controls their ids, hands one value over to a control, finds the skin's pictures and keeps
 * built assets by skin. A picture is sought in the cache of the current skin, then in the packaged
 * files, first in the skin's folder and then in the common one, and last through OnLoadTexture.
 * SkinIndex picks the folder, the cache and the slot of a SkinAssetCollection alike, so all three
 * share one order of skins.
 */
#include "devtools/window/gui/xgui_utility.h"

#include <algorithm>
#include <stdexcept>

#include "core/string_utils.h"
#include "devtools/window/gui/xgui.h"
#include "platform/device/packaged_files.h"
#include "platform/gpu/image_file.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Shared;
using platform::Texture;

namespace {

// Indexed by the value of XGUI::SkinType(). A further skin also needs a larger textureCaches and
// bySkin_, since SkinIndex checks against this array alone.
constexpr const char* kSkinFolders[] = {"Images.DarkSkin.", "Images.LightSkin.", "Images.GameSkin."};
constexpr float kTexelsPerUnit = 2;  // of the skin's pictures: sharp on phones too

std::size_t SkinIndex() {
  const auto index = std::size_t(XGUI::SkinType());
  if (index >= std::size(kSkinFolders)) throw std::logic_error("this skin is not supported");
  return index;
}

std::array<std::map<std::string, Shared<Texture>, std::less<>>, 3> textureCaches;  // by skin

}  // namespace

int XGUIUtility::GetControlID(const GuiContent& contents, platform::GuiFocus focus) {
  // Only the text counts, and equal texts give equal hints. Hashing in 32 unsigned bits lets the
  // multiplication wrap round without undefined behaviour.
  const auto hash = contents.text.empty() ? 0 : std::uint32_t(std::hash<std::string>()(contents.text));
  return GetControlID(int(hash * 37), focus);
}

void XGUIUtility::SetArgs(int controlId, std::any value) {
  cacheControlId = controlId;
  cacheValue = std::move(value);
}

void XGUIUtility::ExitGUI() {
  // Must come first, as Exit does not return.
  XGUI::ResetGlobalState();
  platform::Gui::Exit();
}

// ---- built-in pictures ----

Shared<Texture> XGUIUtility::GetBuiltinTexture(std::string_view assetName) {
  auto& cache = textureCaches[SkinIndex()];
  if (const auto known = cache.find(assetName); known != cache.end()) {
    if (known->second) return known->second;
    // The emplace below does not replace an existing key, so an entry with a null texture has to
    // go first.
    cache.erase(known);
  }
  Shared<Texture> texture;
  if (const auto bytes = GetBuiltinSkinAsset(assetName)) {
    texture = platform::MakeTexture(platform::DecodeImage(*bytes));
    texture->name = assetName;
    texture->keep = true;
  } else if (OnLoadTexture) {
    texture = OnLoadTexture(assetName);
  }
  // A missing picture is not remembered, so each call looks for it again.
  if (texture) cache.emplace(assetName, texture);
  return texture;
}

Shared<platform::Sprite> XGUIUtility::GetBuiltinBackground(std::string_view assetName) {
  const Shared<Texture> texture = GetBuiltinTexture(assetName);
  if (!texture) return {};
  const Shared<platform::Sprite> sprite = platform::MakeSprite(texture);
  // With twice the texels per unit a picture covers half the length: 32 units become 16.
  sprite->pixelsPerUnit *= kTexelsPerUnit;
  return sprite;
}

std::optional<std::string> XGUIUtility::GetBuiltinSkinAsset(std::string_view assetName) {
  for (const std::string& path : {GetBuiltintAssetPath(assetName), GetBuiltintCommonAssetPath(assetName)}) {
    try {
      if (auto bytes = GetBuiltinAsset(path)) return bytes;
    } catch (const std::runtime_error&) {  // unreadable counts as missing: the control is drawn without it
    }
  }
  return std::nullopt;
}

std::optional<std::string> XGUIUtility::GetBuiltinAsset(std::string_view assetName) {
  return platform::PackagedFiles("gui").Load(assetName);
}

std::string XGUIUtility::GetBuiltintAssetPath(std::string_view assetName) {
  return std::string(kSkinFolders[SkinIndex()]).append(assetName);
}

std::string XGUIUtility::GetBuiltintCommonAssetPath(std::string_view assetName) {
  return std::string("Images.Common.").append(assetName);
}

std::string XGUIUtility::WrapText(std::string_view text, std::string_view matchValue, std::string_view left,
                                  std::string_view right, bool ignoreCase) {
  return TolvekCore::StringUtils::WrapMatches(text, matchValue, left, right, ignoreCase);
}

// ---- styles by skin ----

SkinAssetCollection::Assets& SkinAssetCollection::CurrentSkinAssets() {
  XGUI::CheckSkin();
  return bySkin_[SkinIndex()];
}

void SkinAssetCollection::AddAsset(std::string_view assetName, Shared<platform::SharedObject> asset) {
  // An empty name stores nothing, so GetOrBuildStyle builds anew each time it is given one.
  if (asset && !assetName.empty()) CurrentSkinAssets()[std::string(assetName)] = std::move(asset);
}

}  // namespace Engine::Ambrel::GUIExtensions
