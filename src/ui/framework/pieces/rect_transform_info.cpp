#include "ui/framework/pieces/rect_transform_info.h"

#include <fmt/core.h>

#include "base/methods.h"
#include "platform/canvas/label.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI {
namespace {

constexpr std::string_view kNames[] = {"anchoredPosition", "anchorMin", "anchorMax", "offsetMin",
                                       "offsetMax",        "sizeDelta", "rect",      "pivot",
                                       "localPosition"};

std::string Show(Vec2 v) { return fmt::format("({:.2f}, {:.2f})", v.x, v.y); }
std::string Show(Vec3 v) { return fmt::format("({:.2f}, {:.2f}, {:.2f})", v.x, v.y, v.z); }
std::string Show(Area a) {
  return fmt::format("(x:{:.2f}, y:{:.2f}, width:{:.2f}, height:{:.2f})", a.x, a.y, a.width, a.height);
}

}  // namespace

void RectTransformInfo::Initialization() {
  for (std::size_t i = 0; i < labels_.size(); ++i)
    labels_[i] = object->Child("echo_" + std::string(kNames[i]))->Get<Label>();
  Run = bool(target);
}

void RectTransformInfo::OnFrame() {
  if (!Run || !target || !target->GetRect()) return;
  const Rect& rect = *target->GetRect();
  const std::string values[] = {
      Show(rect.position),      Show(rect.anchorMin),   Show(rect.anchorMax),
      Show(rect.OffsetMin()),   Show(rect.OffsetMax()), Show(rect.sizeDelta),
      Show(LocalArea(*target)), Show(rect.pivot),       Show(target->LocalPosition())};
  for (std::size_t i = 0; i < labels_.size(); ++i)
    labels_[i]->SetText(fmt::format("{} = {}", kNames[i], values[i]));
}

DESCRIBE(RectTransformInfo, App::OvoSwitch) { FIELDS(target, Run); }

}  // namespace TolvekAmbrel::GUI::QirUI
