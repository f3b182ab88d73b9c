#include "ui/components/lists/reset_object.h"

#include "base/methods.h"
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
  for (std::size_t i = list.size(); i-- > 0;) {
    if (list[i]) blank(*list[i]);
  }
}

}  // namespace

void UIResetObject::OnCreate() {
  FindBlank(*object, _reTexts, [](const Label& label) { return label.text.empty(); });
  FindBlank(*object, _reImages, [](const Image& image) { return !image.sprite; });
  FindBlank(*object, _reRawImages, [](const RawImage& image) { return !image.texture; });
}

void UIResetObject::ResetObject() {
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

DESCRIBE(UIResetObject, ResetObjectBase) {
  FIELDS(_reObjShows, _reObjHides, _reTexts, _reImages, _reRawImages);
}
