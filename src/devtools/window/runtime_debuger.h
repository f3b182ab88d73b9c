// The debug window. Closed, it is a button with the frame rate, which can be dragged and tapped; open, it is
// a row of tabs over the selected panel. It builds its tree of panels when it is created. A panel that throws
// while it draws is logged, and the tabs go on working.
#pragma once

#include <array>

#include "base/delegate.h"
#include "devtools/window/debugger_panel.h"
#include "platform/devgui/gui_view.h"

namespace Engine::Ambrel::DebugGUI {

class RuntimeDebuger : public platform::GuiView {
 public:
  using Vec2 = platform::Vec2;

  // Stands for a segment of a path that no class provides.
  class TemPathPanel : public DebuggerPanel {
   public:
    TemPathPanel(std::string name, std::string parentPath)
        : name_(std::move(name)), parentPath_(std::move(parentPath)) {}
    std::string Name() const override { return name_; }
    std::string ParentPath() const override { return parentPath_; }

   private:
    std::string name_, parentPath_;
  };

  class FpsCounter {
   public:
    explicit FpsCounter(float interval) { SetUpdateInterval(interval); }
    float UpdateInterval() const { return updateInterval; }
    void SetUpdateInterval(float value);  // above 0; resets
    float CurrentFps() const { return currentFps_; }  // of the last finished interval
    void Update(float elapseSeconds, float realElapseSeconds);
    void Reset();

   private:
    float updateInterval = 0, accumulator = 0, timeLeft = 0, currentFps_ = 0;
    int frames = 0;
  };

  Vec2 DesignWindowSize{1280, 720};  // the screen's size in units of the closed window
  // The screen's size in units of the open window, by number of quarter turns.
  std::array<Vec2, 4> PortraitDesignConfiguration{
      {{480, 853.3333f}, {853.3333f, 480}, {480, 853.3333f}, {853.3333f, 480}}};
  // For an upright design: on a wide screen all these sizes swap width and height.
  bool turnsOnWideScreen = false;
  Vec2 Pivot;  // in pixels; the open window turns round it
  platform::Color FPSLabelColor{1, 1, 1, 1};
  platform::Delegate<void(bool open)> OnShowStateChanged;
  platform::Delegate<void(float elapseSeconds, float realElapseSeconds)> OnUpdate;

  const PanelTabs& Panels() const { return panels; }
  DebuggerPanel* currentPanel() const { return panels.Selected(); }
  int SelectIndex() const { return panels.Index(); }
  void SetSelectIndex(int value) { panels.Select(value); }
  DebuggerPanel* GetPanel(std::string_view name) const { return panels.Find(name); }
  DebuggerPanel* GetPanelByPath(std::string_view path) const { return panels.FindByPath(path); }
  template <class T>
  T* GetPanel() const {  // of the top level only
    for (const auto& panel : panels)
      if (T* found = dynamic_cast<T*>(panel.Get())) return found;
    return nullptr;
  }

  // These return the selected panel of the top level.
  DebuggerPanel* SelectTab(std::string_view name);
  DebuggerPanel* SelectByPath(std::string_view path);
  DebuggerPanel* OpenPanel(std::string_view path);
  DebuggerPanel* OpenPanel(const DebuggerPanel& panel) { return OpenPanel(panel.FullPath()); }

  bool IsShown() const { return showPanels; }
  bool HasButtonAt(Vec2 pixel) const;  // the one with the frame rate, while the window is closed
  void Hide() { Show(false); }
  void OnDestory();  // shuts the panels down; for the owner to call

  void OnCreate() override;
  void OnFrame() override;
  void OnGui() override;

 private:
  using Pending = std::vector<platform::Shared<DebuggerPanel>>;

  void Measure();  // takes up a new screen size
  Pending MakePanels();
  PanelTabs& TabsAt(const std::string& parentPath, const Pending& pending);
  void Show(bool open);
  void DrawClosed();
  platform::Area FpsButton() const;  // in units of the closed window
  void DrawFpsButton();
  void DrawOpen();
  void DrawTopRow();

  FpsCounter fpsCounter{.5f};
  double lastFrame_ = 0;  // in real time
  float shownRate_ = -1;
  platform::GuiContent rateText_;
  Vec2 fpsButtonPosition;
  bool hasfpsButtonDrag = false, showPanels = false;
  PanelTabs panels;
  int currentRotation = 0;  // degrees
  Vec2 measured_;  // the screen's size at the last Measure
  bool turned_ = false;  // the design sizes are swapped
  float scaleX = 1, scaleY = 1;  // from the units of the open window to pixels
};

}  // namespace Engine::Ambrel::DebugGUI
