#include "devtools/window/gui/xgui_utility.h"

#include <algorithm>
#include <stdexcept>

#include "core/text.h"
#include "devtools/window/gui/xgui.h"
#include "platform/device/packaged_files.h"
#include "platform/gpu/image_file.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Shared;
using platform::Texture;

namespace {

constexpr const char* kSkinFolders[] = {"Images.DarkSkin.", "Images.LightSkin.", "Images.GameSkin."};
constexpr float kTexelsPerUnit = 2;  // of the skin's pictures: sharp on phones too

std::size_t SkinIndex() {
  const auto index = std::size_t(XGUI::SkinType());
  if (index >= std::size(kSkinFolders)) throw std::logic_error("this skin is not supported");
  return index;
}

std::array<std::map<std::string, Shared<Texture>, std::less<>>, 3> textureCaches;  // by skin

std::u16string Lowered(std::u16string text) {
  std::ranges::transform(text, text.begin(), TolvekCore::ToLower);
  return text;
}

}  // namespace

int XGUIUtility::GetControlID(const GuiContent& contents, platform::GuiFocus focus) {
  const auto hash = contents.text.empty() ? 0 : std::uint32_t(std::hash<std::string>()(contents.text));
  return GetControlID(int(hash * 37), focus);
}

void XGUIUtility::SetArgs(int controlId, std::any value) {
  cacheControlId = controlId;
  cacheValue = std::move(value);
}

void XGUIUtility::ExitGUI() {
  XGUI::ResetGlobalState();
  platform::Gui::Exit();
}

// ---- built-in pictures ----

Shared<Texture> XGUIUtility::GetBuiltinTexture(std::string_view assetName) {
  auto& cache = textureCaches[SkinIndex()];
  if (const auto known = cache.find(assetName); known != cache.end()) {
    if (known->second) return known->second;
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
  if (texture) cache.emplace(assetName, texture);
  return texture;
}

Shared<platform::Sprite> XGUIUtility::GetBuiltinBackground(std::string_view assetName) {
  const Shared<Texture> texture = GetBuiltinTexture(assetName);
  if (!texture) return {};
  const Shared<platform::Sprite> sprite = platform::MakeSprite(texture);
  sprite->pixelsPerUnit *= kTexelsPerUnit;
  return sprite;
}

std::optional<std::string> XGUIUtility::GetBuiltinSkinAsset(std::string_view assetName) {
  for (const std::string& path : {GetBuiltintAssetPath(assetName), GetBuiltintCommonAssetPath(assetName)}) {
    try {
      if (auto bytes = GetBuiltinAsset(path)) return bytes;
    } catch (const std::runtime_error&) {  // what can't be read counts as absent: the control goes without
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

// ---- highlighting ----

std::string XGUIUtility::WrapText(std::string_view text, std::string_view matchValue, std::string_view left,
                                  std::string_view right, bool ignoreCase) {
  if (text.empty() || matchValue.empty() || left.empty() || right.empty()) return std::string(text);
  if (!ignoreCase) {
    return TolvekCore::Replace(text, matchValue, std::string(left).append(matchValue).append(right));
  }
  // By UTF-16 units, where a letter keeps its length in both cases.
  const std::u16string units = platform::ToUtf16(text), lowered = Lowered(units),
                       wanted = Lowered(platform::ToUtf16(matchValue));
  const auto part = [&](std::size_t from, std::size_t count) {
    return platform::ToUtf8(std::u16string_view(units).substr(from, count));
  };
  std::string wrapped;
  std::size_t start = 0;
  for (std::size_t hit; (hit = lowered.find(wanted, start)) != lowered.npos; start = hit + wanted.size()) {
    wrapped.append(part(start, hit - start)).append(left).append(part(hit, wanted.size())).append(right);
  }
  return wrapped.append(part(start, units.npos));
}

// ---- styles by skin ----

SkinAssetCollection::Assets& SkinAssetCollection::CurrentSkinAssets() {
  XGUI::CheckSkin();
  return bySkin_[SkinIndex()];
}

void SkinAssetCollection::AddAsset(std::string_view assetName, Shared<platform::SharedObject> asset) {
  if (asset && !assetName.empty()) CurrentSkinAssets()[std::string(assetName)] = std::move(asset);
}

}  // namespace Engine::Ambrel::GUIExtensions
