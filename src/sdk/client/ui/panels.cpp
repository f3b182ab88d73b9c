#include "sdk/client/ui/panels.h"

#include <fmt/core.h>

#include "platform/assets/object_archive.h"
#include "platform/canvas/canvas.h"
#include "platform/canvas/event_system.h"
#include "platform/canvas/image.h"
#include "platform/canvas/input_field.h"
#include "platform/scene/templates.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"

using namespace platform;

namespace VandSpace {

VandUI::VandUI() : rootCanvas(SceneObject::Create(ROOT_CANVAS_NAME)) {
  rootCanvas->KeepAcrossLoads();
  const Ref<Canvas> canvas = rootCanvas->Add<Canvas>();
  canvas->mode = CanvasMode::Overlay;
  canvas->sortingOrder = 20;
  const Ref<CanvasScaler> scaler = rootCanvas->Add<CanvasScaler>();
  scaler->scaleMode = ScaleMode::ScaleWithScreenSize;
  scaler->referenceResolution = VandConfig::Get().isLandscape ? Vec2{1280, 720} : Vec2{720, 1280};
  scaler->screenMatch = ScreenMatch::Expand;
  rootCanvas->Add<GraphicRaycaster>()->ignoreReversedGraphics = true;
}

Ref<SceneObject> VandUI::MakeObject(std::string_view path, VandResType type, bool lasting) {
  Ref<SceneObject> object;
  if (type == VandResType::NewObject) {
    object = SceneObject::Create(path);
  } else {
    const Ref<SceneObject> original = AssetAs<SceneObject>(BuiltInResources().Load(path));
    if (!original) throw std::runtime_error(fmt::format("no built-in template \"{}\"", path));
    object = Instantiate(original);
    for (const auto input : object->GetInChildren<InputField>(true)) input->personal = true;
  }
  if (lasting) object->KeepAcrossLoads();
  return object;
}

void VandUI::Place(SceneObject& object, Ref<SceneObject> canvas) {
  object.SetParentInPlace(canvas);
  object.SetLocalPosition({});
  object.SetLocalScale({1, 1, 1});
}

void VandUI::LogUndeclared(std::string_view panel, std::string_view what) {
  Log::e(fmt::format("{} this Class is not config res {}", panel, what));
}

void VandUI::ChangeImageAtPath(Ref<Image> image, std::string_view path) {
  if (!image) return;
  for (const Ref<Object>& asset : BuiltInResources().LoadWithSubAssets(path))
    if (const Shared<Sprite> sprite = AssetAs<Sprite>(asset)) return image->SetSprite(sprite);
}

}  // namespace VandSpace
