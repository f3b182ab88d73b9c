#include "ui/components/text/emoj.h"

#include <cmath>

#include "base/log.h"
#include "base/methods.h"
#include "platform/scene/time.h"

using namespace platform;

void Emoj::InitSize() {
  Vec2 largest;
  for (const Shared<Sprite>& sprite : spriteList)
    if (sprite) largest = {std::max(largest.x, sprite->Size().x), std::max(largest.y, sprite->Size().y)};
  _size = spriteList.empty() ? Vec2{1, 1} : largest * scale;
}

void EmojDatabase::BuildDictionary() {
  for (Emoj& entry : emojs) {
    entry.InitSize();
    if (!_dic.emplace(entry.name, std::make_shared<Emoj>(entry)).second)
      LogError("EmojDatabase " + name + ": the name " + entry.name + " is repeated");
  }
}

std::shared_ptr<const Emoj> EmojDatabase::GetEmoj(std::string_view wanted) {
  if (_dic.empty()) BuildDictionary();
  const auto found = _dic.find(wanted);
  return found == _dic.end() ? nullptr : found->second;
}

Ref<Image> EmojImage::cachedImage() {
  if (!image) image = object->GetOrAdd<Image>();
  return image;
}

void EmojImage::SetEmoj(std::shared_ptr<const Emoj> value) {
  emoj = std::move(value);
  SetImage();
}

void EmojImage::SetImage() {
  const std::size_t count = emoj ? emoj->spriteList.size() : 0;
  cachedImage()->SetSprite(count ? emoj->spriteList[0] : nullptr);
  image->SetNativeSize();
  if (!count) object->SetRect({.sizeDelta = {}});  // else it would be a white square
  SetEnabled(count > 1);
}

void EmojImage::OnFrame() {
  if (!emoj || emoj->spriteList.empty()) return;
  const double frame = std::fmod(Time::Now() / emoj->speed, double(emoj->spriteList.size()));
  cachedImage()->SetSprite(emoj->spriteList[frame > 0 ? std::size_t(frame) : 0]);
}

DESCRIBE(Emoj) {
  FIELDS(name, spriteList, offset, scale, speed);
  LOCALS(_size);
  PROPERTY(Size, Size);
  METHODS(InitSize);
}
DESCRIBE(EmojDatabase, DataAsset) {
  FIELDS(emojs);
  HIDDEN(_dic);
}
DESCRIBE(EmojImage, Component) {
  PROPERTY(cachedImage, cachedImage);
  METHODS(SetImage);
}
