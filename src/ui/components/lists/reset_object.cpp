/*
 * Blanks an item's texts, sprites and textures on reset, and later restores what localisation can
 * supply. OnCreate settles which components are concerned, ResetObject clears them and sets
 * blanked_, and enabling or a change of parent starts Fill. Without that flag, an item that was
 * never reset is left as it is.
 */
#include "ui/components/lists/reset_object.h"

#include <algorithm>

#include "application/localization.h"
#include "base/methods.h"
#include "presentation/pool/pool_manager.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/qir_raw_image.h"

using namespace platform;

namespace {

template <class T>
void FindBlank(const SceneObject& root, std::vector<Ref<T>>& list, auto isBlank) {
  if (!list.empty()) return;
  list = root.GetInChildren<T>(true);
  std::erase_if(list, [&](Ref<T> one) { return !isBlank(*one); });
}

template <class T>
void FromLastToFirst(const std::vector<Ref<T>>& list, auto blank) {
  for (std::size_t i = list.size(); i-- > 0;)
    if (list[i]) blank(*list[i]);
}

template <class Loading>
bool WasAsked(Graphic& image) {
  const auto* loading = dynamic_cast<Loading*>(&image);
  return loading && loading->WasAskedToLoad();
}

}  // namespace

void UIResetObject::OnCreate() {
  FindBlank(*object, _reTexts, [](const Label& label) { return label.text.empty(); });
  FindBlank(*object, _reImages, [](const Image& image) { return !image.sprite; });
  FindBlank(*object, _reRawImages, [](const RawImage& image) { return !image.texture; });
}

void UIResetObject::ResetObject() {
  blanked_ = true;
  FromLastToFirst(_reTexts, [](Label& label) { label.SetText(""); });
  FromLastToFirst(_reImages, [](Image& image) {
    if (auto* loading = dynamic_cast<QirImage*>(&image)) loading->ForgetRequest();
    image.SetSprite(nullptr);
  });
  FromLastToFirst(_reRawImages, [](RawImage& image) {
    if (auto* loading = dynamic_cast<QirRawImage*>(&image)) loading->ForgetRequest();
    image.SetTexture(nullptr);
  });
}

bool UIResetObject::IsInPool() const {
  const Ref<DisposablePoolItem> item = object->Get<DisposablePoolItem>();
  const Ref<SpawnPool> pool = item ? PoolManager::Instance().Find(item->PoolName()) : nullptr;
  return pool && pool->HasSpawn(object) && !pool->CanSpawn(object);
}

void UIResetObject::FillLater() {
  if (blanked_ && object->IsActive()) StartRoutine(Fill());
}

Routine UIResetObject::Fill() {
  // Whoever shows the item can still fill it during this frame; what they set is no longer blank
  // and is left alone below.
  co_await FrameEnd();
  // The pool test comes first, so an item that is back in its pool keeps blanked_ for its next
  // showing. Enabling and a parent change in one frame can start two of these; the first clears
  // the flag and the second ends here.
  if (IsInPool() || !std::exchange(blanked_, false)) co_return;
  for (const auto& localized : object->GetInChildren<LocalizationComponent>(true)) {
    const Ref<Object> target = localized ? localized->Target() : nullptr;
    // A target counts only if it stands in one of the three lists and is still blank. A picture
    // already asked to load is passed over, although its sprite or texture is still null.
    const auto isBlank = [&](const auto& list, auto blank) {
      return std::ranges::any_of(list, [&](const auto& one) { return one && one == target && blank(*one); });
    };
    if (isBlank(_reTexts, [](const Label& label) { return label.text.empty(); }) ||
        isBlank(_reImages, [](Image& image) { return !image.sprite && !WasAsked<SpriteByPath>(image); }) ||
        isBlank(_reRawImages,
                [](RawImage& image) { return !image.texture && !WasAsked<TextureByPath>(image); })) {
      localized->Refresh();
    }
  }
}

DESCRIBE(UIResetObject, ResetObjectBase) {
  FIELDS(_reObjShows, _reObjHides, _reTexts, _reImages, _reRawImages);
}
