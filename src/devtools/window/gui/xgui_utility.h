// Tools for writing controls: ids and their state, the pointer and the keys, the skin's pictures, and a store
// for styles that are built from them.
#pragma once

#include <any>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/delegate.h"
#include "devtools/window/gui/gui_types.h"

namespace Engine::Ambrel::GUIExtensions {

class XGUIUtility {
 public:
  // ---- ids: the same sequence of calls gives the same ones in every event ----
  static int GetControlID(platform::GuiFocus focus) { return platform::Gui::ControlId(focus); }
  static int GetControlID(int hint, platform::GuiFocus focus) {
    return platform::Gui::ControlId(focus, hint);
  }
  static int GetControlID(const GuiContent& contents, platform::GuiFocus focus);
  static constexpr int& HotControl = platform::Gui::hotControl;
  static constexpr int& KeyboardControl = platform::Gui::keyboardControl;

  // ---- state objects; without an id they take a new passive one ----
  template <class T>
  static T& GetStateObject(int controlId = GetControlID(platform::GuiFocus::Passive)) {
    return platform::Gui::StateOf<T>(controlId);
  }
  template <class T>
  static T* QueryStateObject(int controlId = GetControlID(platform::GuiFocus::Passive)) {  // null if missing
    return platform::Gui::FindState<T>(controlId);
  }

  // ---- one value for the control with that id, which takes it out ----
  static void SetArgs(int controlId, std::any value);
  template <class T>
  static bool TryGetArgs(int controlId, T& value) {  // throws when it holds another type
    value = T{};
    if (controlId != cacheControlId) return false;
    if (cacheValue.has_value()) value = std::any_cast<T>(cacheValue);
    SetArgs(-1, {});
    return true;
  }

  [[noreturn]] static void ExitGUI();  // abandons the rest of the event

  // ---- built-in pictures: packaged in the folder "gui"; the skin's own first, then common ones ----
  static platform::Shared<platform::Texture> GetBuiltinTexture(std::string_view assetName);  // may be null
  static platform::Shared<platform::Sprite> GetBuiltinBackground(std::string_view assetName);  // for a style
  static std::optional<std::string> GetBuiltinSkinAsset(std::string_view assetName);
  static std::optional<std::string> GetBuiltinAsset(std::string_view assetName);  // by its whole name
  static std::string GetBuiltintAssetPath(std::string_view assetName);
  static std::string GetBuiltintCommonAssetPath(std::string_view assetName);
  // Called for pictures that are not built in.
  static inline platform::Delegate<platform::Shared<platform::Texture>(std::string_view)> OnLoadTexture;

  // Puts `left` and `right` round every `matchValue` in `text`. Unchanged when any of them is empty. Needs no
  // event.
  static std::string WrapText(std::string_view text, std::string_view matchValue, std::string_view left,
                              std::string_view right, bool ignoreCase);

 private:
  static inline std::any cacheValue;
  static inline int cacheControlId = 0;
};

// A copy of `original`, changed by `change`.
//   static const auto small = StyleLike(*XGUI::Skin->button, [](GuiStyle& style) { style.fontSize = 11; });
template <class Change>
platform::Shared<GuiStyle> StyleLike(const GuiStyle& original, Change change) {
  auto style = platform::Make<GuiStyle>(original);
  change(*style);
  return style;
}

// The styles and images that one class of controls has built, kept apart by skin.
class SkinAssetCollection {
 public:
  using Assets = std::map<std::string, platform::Shared<platform::SharedObject>, std::less<>>;

  Assets& CurrentSkinAssets();
  void AddAsset(std::string_view assetName, platform::Shared<platform::SharedObject> asset);
  bool Contains(std::string_view assetName) { return CurrentSkinAssets().contains(assetName); }
  // Null when missing; throws std::bad_cast when it is no T.
  template <class T = platform::SharedObject>
  platform::Shared<T> GetAsset(std::string_view assetName) {
    const Assets& assets = CurrentSkinAssets();
    const auto found = assets.find(assetName);
    if (found == assets.end() || !found->second) return {};
    return platform::Shared<T>(&dynamic_cast<T&>(*found->second));
  }
  // The style of that name, made of `build()` when the skin has none yet.
  template <class Build>
  platform::Shared<GuiStyle> GetOrBuildStyle(std::string_view name, Build build) {
    if (auto known = GetAsset<GuiStyle>(name)) return known;
    auto style = platform::Make<GuiStyle>(build());
    AddAsset(name, style);
    return style;
  }

 private:
  std::array<Assets, 3> bySkin_;
};

}  // namespace Engine::Ambrel::GUIExtensions
