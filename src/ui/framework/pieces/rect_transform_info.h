// A layout aid: shows the live values of one rectangle in the labels of nine children,
// "echo_anchoredPosition", "echo_anchorMin" and so on.
#pragma once

#include <array>

#include "application/ovo_switch.h"

namespace platform {
class Label;
}

namespace TolvekAmbrel::GUI::QirUI {

class RectTransformInfo : public App::OvoSwitch {
 public:
  platform::Ref<platform::SceneObject> target;
  bool Run = false;  // set at the start, when there is a target

  void Initialization() override;
  void OnFrame() override;

 private:
  std::array<platform::Ref<platform::Label>, 9> labels_;
};

}  // namespace TolvekAmbrel::GUI::QirUI
