#include "application/localization.h"

#include "base/log.h"
#include "base/methods.h"

using platform::Object, platform::Ref;

eLanguageEnum LocalizationText::PrefabDefaultLanguage() {
  if (!std::exchange(readLanguage, true)) ReadLocalLanguage();
  return prefabDefaultLanguage;
}

void LocalizationText::SetKey(std::string_view value) {
  if (key == value) return;
  key = value;
  Refresh();
}

void LocalizationText::SetTarget(Ref<platform::Label> text, std::string_view textKey) {
  target = text;
  key = textKey;
}

void LocalizationText::Refresh() {
  if (target && target->text.empty() && TextChangeEvent) TextChangeEvent(key, target);
}

bool LocalizationText::ClearDisplay() {
  if (!target || target->text.empty()) return false;
  target->SetText("");
  return true;
}

void LocalizationImage::Refresh() {
  if (target) target.As<SpriteByPath>()->LoadImage(path, spriteName);
}

bool LocalizationImage::ClearDisplay() {
  if (!target || !target->sprite) return false;
  target->SetSprite(nullptr);
  return true;
}

void LocalizationImage::OnStart() {
  if (target && !target.As<SpriteByPath>()->WasAskedToLoad()) Refresh();
}

void LocalizationRawImage::Refresh() {
  if (target) target.As<TextureByPath>()->LoadImage(path);
}

bool LocalizationRawImage::ClearDisplay() {
  if (!target || !target->texture) return false;
  target->SetTexture(nullptr);
  return true;
}

Ref<LocalizationAsset::ILoadAction> LocalizationAsset::LoadAction() {
  if (!_loadFinish) _loadFinish = object->Get<ILoadAction>();
  return _loadFinish;
}

void LocalizationAsset::LoadAsset(std::string_view path) {
  if (assetPath == path) return;
  assetPath = path;
  ReLoadAsset();
}

void LocalizationAsset::ReLoadAsset() {
  if (assetPath.empty()) return binding_.Release();  // added by a script, which names the asset next
  binding_.Load<Object>(this, assetPath, "", {this, &LocalizationAsset::SetTargetAsset});
}

void LocalizationAsset::SetTargetAsset(Ref<Object> value) {
  if (LoadAction()) return _loadFinish->SetAsset(value);
  platform::LogError(object->Path() + ",下必须挂载实现了接口ILoadAction的组件");
  platform::DestroyNow(this);
}

bool LocalizationAsset::ClearDisplay() {
  if (!LoadAction() || !_loadFinish->asset()) return false;
  SetTargetAsset(nullptr);
  return true;
}

void LocalizationFont::SetAsset(Ref<Object> value) {
  const auto font = platform::AssetAs<platform::Font>(value);
  if (value && !font) throw Engine::Ambrel::InvalidCast(object->Path() + ": the asset is no font");
  _text->SetFont(font);
}

void LocalizationFont::Reset() {
  _text = object->Get<platform::Label>();
  object->GetOrAdd<LocalizationAsset>();
}

DESCRIBE(LocalizationComponent, platform::Component) {
  HIDDEN(target_);
  PROPERTY(Target, Target);
  METHODS(Refresh, ClearDisplay);
}
DESCRIBE(LocalizationText, LocalizationComponent) {
  FIELDS(target, key);
  STATICS(TextChangeEvent, prefabDefaultLanguage, readLanguage);
  PROPERTY(Key, Key, SetKey);
  PROPERTY(PrefabDefaultLanguage, PrefabDefaultLanguage, SetPrefabDefaultLanguage);
  METHODS(SetTarget, ReadLocalLanguage);
}
DESCRIBE(LocalizationImage, LocalizationComponent) {
  FIELDS(target, path, spriteName);
  METHODS(SetPath, SetSpriteName);
}
DESCRIBE(LocalizationRawImage, LocalizationComponent) {
  FIELDS(target, path);
  METHODS(SetPath);
}
DESCRIBE(LocalizationAsset, LocalizationComponent) {
  FIELDS(assetPath);
  METHODS(LoadAsset, ReLoadAsset, SetTargetAsset);
}
DESCRIBE(LocalizationFont, platform::Component) { FIELDS(_text); }
