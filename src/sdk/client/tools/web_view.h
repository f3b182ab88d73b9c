// A web page inside the game, such as notices or the help desk.
//   const auto config = WebViewManager::Config::Builder().SetUrl(address).ShowBtnBack(false).Build();
//   ToolSDK::GetInstance().ShowWebview(config).Create();
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/delegate.h"

namespace VandSpace {

class WebViewManager {
 public:
  static constexpr int ContentPortrait = 1, ContentLandscape = 2;
  static constexpr char Full[] = "FULL", Large[] = "LARGE", Medium[] = "MEDIUM", Small[] = "SMALL";
  static constexpr char BtnBack[] = "BACK", BtnForward[] = "FORWARD", BtnRefresh[] = "REFRESH",
                        BtnCancel[] = "CANCEL";

  struct Config {
    class Builder;
    std::string Url, Tittle;
    bool IsModal = false;
    int ContentOrientation = ContentLandscape;
    bool IsNeedShowBar = true;
    std::vector<std::string> DisplayBtns{BtnBack, BtnForward, BtnRefresh, BtnCancel};
    // Three ways to give a size; the native side knows which wins.
    double WidthScale = 0, HeightScale = 0;
    double AbsoluteWidth = 0, AbsoluteHeight = 0;
    std::string PresetSize = Medium;
  };

  // Made by a back end of the tools.
  WebViewManager(platform::Delegate<void(std::string_view json)> onInvokeSetConfig,
                 platform::Delegate<void()> onInvokeShow)
      : OnInvokeSetConfig(std::move(onInvokeSetConfig)), OnInvokeShow(std::move(onInvokeShow)) {}

  WebViewManager& SetConfig(const Config& config);
  void Create() const { OnInvokeShow(); }
  static std::string GetConfigJson(const Config& config);

 private:
  platform::Delegate<void(std::string_view json)> OnInvokeSetConfig;
  platform::Delegate<void()> OnInvokeShow;
};

class WebViewManager::Config::Builder {
 public:
  Builder& SetUrl(std::string url) { return Set(&Config::Url, AddParams(std::move(url))); }
  Builder& SetTittle(std::string tittle) { return Set(&Config::Tittle, std::move(tittle)); }
  Builder& IsModal(bool isModal) { return Set(&Config::IsModal, isModal); }
  Builder& SetOrientation(int orientation) { return Set(&Config::ContentOrientation, orientation); }
  Builder& ShowBar(bool isNeedShowBar) { return Set(&Config::IsNeedShowBar, isNeedShowBar); }

  // A button that was taken away does not come back.
  Builder& ShowBtnBack(bool show) { return Keep(BtnBack, show); }
  Builder& ShowBtnForWard(bool show) { return Keep(BtnForward, show); }
  Builder& ShoeBtnRefresh(bool show) { return Keep(BtnRefresh, show); }
  Builder& ShowBtnCancel(bool show) { return Keep(BtnCancel, show); }

  Builder& SetSize(double absWidth, double absHeight) {
    return Set(&Config::AbsoluteWidth, absWidth).Set(&Config::AbsoluteHeight, absHeight);
  }
  Builder& SetPercentage(double widthScale, double heightScale) {
    return Set(&Config::WidthScale, widthScale).Set(&Config::HeightScale, heightScale);
  }
  Builder& SetPresetSizeMode(std::string presetSize) {
    return Set(&Config::PresetSize, std::move(presetSize));
  }

  Config& Build() { return config_; }  // a reference into the builder

 private:
  template <class T>
  Builder& Set(T Config::* field, T value) {
    config_.*field = std::move(value);
    return *this;
  }
  Builder& Keep(std::string_view button, bool show);
  static std::string AddParams(std::string url);  // adds the player's ids and token

  Config config_;
};

}  // namespace VandSpace
