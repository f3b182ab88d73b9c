#include "sdk/client/tools/web_view.h"

#include "base/json_tree.h"
#include "sdk/client/cache.h"
#include "sdk/client/net/signing.h"

namespace VandSpace {

WebViewManager& WebViewManager::SetConfig(const Config& config) {
  OnInvokeSetConfig(GetConfigJson(config));
  return *this;
}

std::string WebViewManager::GetConfigJson(const Config& config) {
  return JsonOf({{"url", config.Url},
                 {"tittle", config.Tittle},
                 {"isModal", config.IsModal},
                 {"orientation", config.ContentOrientation},
                 {"isNeedShowBar", config.IsNeedShowBar},
                 {"displayBtns", config.DisplayBtns},
                 {"absoluteWidth", config.AbsoluteWidth},
                 {"absoluteHeight", config.AbsoluteHeight},
                 {"widthScale", config.WidthScale},
                 {"heightScale", config.HeightScale},
                 {"presetSize", config.PresetSize}});
}

using Builder = WebViewManager::Config::Builder;

Builder& Builder::Keep(std::string_view button, bool show) {
  if (!show) std::erase(config_.DisplayBtns, button);
  return *this;
}

std::string Builder::AddParams(std::string url) {
  const VandSDKCache& cache = VandSDKCache::Get();
  AddIfMissing(url, "vand_uid", cache.vand_uid);
  AddIfMissing(url, "vand_token", cache.vand_token);
  AddIfMissing(url, "channel_id", cache.channel_id);
  AddIfMissing(url, "channel_uid", cache.channel_uid);
  return url;
}

}  // namespace VandSpace
