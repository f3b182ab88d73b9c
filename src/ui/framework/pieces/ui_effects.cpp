#include "ui/framework/pieces/ui_effects.h"

#include "application/application.h"
#include "base/methods.h"
#include "platform/gpu/camera.h"
#include "ui/framework/manager/ui_manager.h"

using platform::Camera, platform::Ref;

namespace TolvekAmbrel::GUI::QirUI::effects {

static Ref<Camera> BlurredCamera() {
  if (!App::QNApplication::Exists()) return Camera::Main();
  const auto manager = App::QNApplication::Instance()->GetManager<QirUIManager>();
  return manager ? manager->UICamera : nullptr;
}

void UIRadialBlurEffect::OnEnable() {
  if (const Ref<Camera> camera = effect ? nullptr : BlurredCamera())
    effect = camera->object->Get<RadialBlurEffect>();
  if (effect) effect->SetEnabled(true);
}

void UIRadialBlurEffect::OnFrame() {
  if (effect) effect->Power = Power;
}

void UIRadialBlurEffect::OnDisable() {
  if (effect) effect->SetEnabled(false);
}

void InjectionMethod::SetGray(platform::Graphic& image, bool bo) {
  const auto copy = (image.material ? image.material : image.DefaultMaterial())->Copy();
  copy->name = std::to_string(image.Id()) + "_Gray";
  copy->Set("_Gray", bo ? 1 : 0);
  image.SetMaterial(copy);
}

DESCRIBE(UIRadialBlurEffect, platform::Component) { FIELDS(Power, effect); }
DESCRIBE(InjectionMethod) { METHODS(SetGray); }

}  // namespace TolvekAmbrel::GUI::QirUI::effects
