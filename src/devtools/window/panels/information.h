// Pages of facts about the device, the screen, the scenes, the folders, the clocks and the graphics. All are
// read anew at every event.
#pragma once

#include "devtools/window/debugger_panel.h"
#include "devtools/window/panels/parts.h"

namespace Engine::Ambrel::DebugGUI {

class FactPage : public DebuggerPanel {
 public:
  std::string Name() const override { return std::string(name_); }
  std::string ParentPath() const override { return std::string(parentPath_); }
  int Priority() const override { return priority_; }
  void OnDraw() override;
  virtual std::vector<Fact> Facts() const = 0;

 protected:
  FactPage(std::string_view parentPath, std::string_view name, int priority, std::string_view header)
      : parentPath_(parentPath), name_(name), header_(header), priority_(priority) {}
  virtual void DrawContent() { DrawFacts(Facts()); }

 private:
  std::string_view parentPath_, name_, header_;
  int priority_;
};

class Information : public DebuggerPanel {
 public:
  struct System;
  struct Screen;
  struct Other_Scene;
  struct Other_Path;
  struct Other_Time;
  struct Other_Quality;
  struct Other_WebPlayer;

  std::string Name() const override { return "Information"; }
  int Priority() const override { return 90; }
};

}  // namespace Engine::Ambrel::DebugGUI
