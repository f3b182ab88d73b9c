// Components that put the text, picture or asset of the current language into their target. They do so when
// they begin, and again when scripts ask: ClearDisplay, then Refresh.
#pragma once

#include "application/languages.h"
#include "assets/asset_binding.h"
#include "platform/canvas/image.h"
#include "platform/canvas/label.h"

class LocalizationComponent : public platform::Component {
 public:
  virtual platform::Ref<platform::Object> Target() { return target_; }
  virtual void Refresh() = 0;
  virtual bool ClearDisplay() = 0;  // whether anything was shown

  void OnCreate() override { Refresh(); }

 private:
  friend void Describe(platform::Describer<LocalizationComponent>);
  platform::Ref<platform::Object> target_;
};

class LocalizationText : public LocalizationComponent {
 public:
  // Set by scripts: puts the text of `key` into an empty label.
  static inline platform::Delegate<void(std::string_view key, platform::Ref<platform::Label>)>
      TextChangeEvent;

  static inline eLanguageEnum prefabDefaultLanguage{};
  static inline bool readLanguage = false;
  static eLanguageEnum PrefabDefaultLanguage();
  static void SetPrefabDefaultLanguage(eLanguageEnum value) { prefabDefaultLanguage = value; }
  static void ReadLocalLanguage() {}

  platform::Ref<platform::Label> target;
  std::string key;

  std::string Key() const { return key; }
  void SetKey(std::string_view value);  // refreshes when the key changes
  void SetTarget(platform::Ref<platform::Label> text, std::string_view textKey);

  platform::Ref<platform::Object> Target() override { return target; }
  void Refresh() override;
  bool ClearDisplay() override;
};

// What LocalizationImage and LocalizationRawImage need of their targets. The UI's picture widgets, a floor
// above, derive from these.
struct SpriteByPath {
  virtual ~SpriteByPath() = default;
  virtual void LoadImage(std::string_view path, std::string_view spName) = 0;
  virtual bool WasAskedToLoad() const = 0;
};
struct TextureByPath {
  virtual ~TextureByPath() = default;
  virtual void LoadImage(std::string_view path) = 0;
  virtual bool WasAskedToLoad() const = 0;
};

class LocalizationImage : public LocalizationComponent {
 public:
  platform::Ref<platform::Image> target;  // must also be a SpriteByPath
  std::string path, spriteName;

  void SetPath(std::string_view value) { path = value; }
  void SetSpriteName(std::string_view value) { spriteName = value; }

  platform::Ref<platform::Object> Target() override { return target; }
  void Refresh() override;
  bool ClearDisplay() override;

  void OnCreate() override {}
  void OnStart() override;  // shows its picture, unless another was chosen meanwhile
};

class LocalizationRawImage : public LocalizationComponent {
 public:
  platform::Ref<platform::RawImage> target;  // must also be a TextureByPath
  std::string path;

  void SetPath(std::string_view value) { path = value; }

  platform::Ref<platform::Object> Target() override { return target; }
  void Refresh() override;
  bool ClearDisplay() override;
};

// Loads any asset for the ILoadAction on the same object. Without one it logs an error and removes itself.
class LocalizationAsset : public LocalizationComponent {
 public:
  struct ILoadAction {
    virtual ~ILoadAction() = default;
    virtual platform::Ref<platform::Object> asset() const = 0;
    virtual void SetAsset(platform::Ref<platform::Object> value) = 0;
  };

  std::string assetPath;

  void LoadAsset(std::string_view path);  // does nothing when `path` is the present one
  void ReLoadAsset();
  void SetTargetAsset(platform::Ref<platform::Object> value);

  platform::Ref<platform::Object> Target() override { return LoadAction().As<platform::Object>(); }
  void Refresh() override { ReLoadAsset(); }
  bool ClearDisplay() override;

 private:
  platform::Ref<ILoadAction> LoadAction();

  platform::Ref<ILoadAction> _loadFinish;
  Engine::Ambrel::AssetBinding binding_;
};

class LocalizationFont : public platform::Component, public LocalizationAsset::ILoadAction {
 public:
  platform::Ref<platform::Label> _text;

  platform::Ref<platform::Object> asset() const override { return _text->font.Get(); }
  void SetAsset(platform::Ref<platform::Object> value) override;  // throws for what is no font
  void Reset();  // for tools that add one: takes the label beside it, and adds the LocalizationAsset
};
