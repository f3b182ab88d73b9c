// A page of the debug window. There is nothing to register: the window makes one object of every described
// class derived from DebuggerPanel, and puts it where its ParentPath says. Main thread only.
//   class Clocks : public DebuggerPanel {
//     std::string Name() const override { return "Clocks"; }
//     std::string ParentPath() const override { return "Information/Other"; }
//     void OnDraw() override { XGUILayout::LabelField("Frame", std::to_string(Time::Frame())); }
//   };
//   DESCRIBE(Clocks, DebuggerPanel) {}
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/object.h"
#include "devtools/window/gui/gui_types.h"

namespace Engine::Ambrel::DebugGUI {

class DebuggerPanel;
class RuntimeDebuger;

// Sibling panels, of which one is selected: the window's top level, or the children of a panel. A path is
// split only after a name of three characters or more; otherwise it is one name.
class PanelTabs {
 public:
  using List = std::vector<platform::Shared<DebuggerPanel>>;

  List::const_iterator begin() const { return panels_.begin(); }
  List::const_iterator end() const { return panels_.end(); }
  bool empty() const { return panels_.empty(); }
  void Add(platform::Shared<DebuggerPanel> panel);
  void Initialize();  // sorts the panels and initialises each

  DebuggerPanel* Find(std::string_view name) const;
  DebuggerPanel* FindByPath(std::string_view path) const;

  int Index() const { return selectTabIndex; }  // -1 until one is selected
  DebuggerPanel* Selected() const;
  // Calls OnLeave of the old panel and OnEnter of the new one. An unknown panel changes nothing.
  void Select(int index);
  void Select(std::string_view name);
  void SelectByPath(std::string_view path);
  void DrawToolbar(float lineHeight);

 private:
  List panels_;
  int selectTabIndex = -1;
  std::vector<platform::GuiContent> titles_;
};

class DebuggerPanel : public platform::SharedObject {
 public:
  platform::Ref<RuntimeDebuger> Debuger;  // set right after construction
  platform::Ref<DebuggerPanel> Parrent;  // set only for panels that have children

  virtual std::string Name() const = 0;  // the panel's segment in paths
  virtual int Priority() const { return 0; }  // the higher one stands first
  virtual platform::GuiContent Title() const { return Name(); }
  virtual std::string ParentPath() const { return {}; }  // "A/B"; empty at the top level

  // Each passes the call on to all children, or to the selected one.
  virtual void Initialize();
  virtual void Shutdown();
  virtual void OnEnter();
  virtual void OnLeave();
  virtual void OnUpdate(float elapseSeconds, float realElapseSeconds);  // also while the window is closed
  virtual void OnDraw() { DrawTabs(); }
  virtual void DrawTabs();

  std::string FullPath() const;
  const PanelTabs& Children() const { return children; }
  int SelectIndex() const { return children.Index(); }
  void SetSelectIndex(int value) { children.Select(value); }
  DebuggerPanel* GetPanel(std::string_view name) const { return children.Find(name); }
  DebuggerPanel* GetPanelByPath(std::string_view path) const { return children.FindByPath(path); }
  // These two return the selected child.
  DebuggerPanel* SelectTab(std::string_view name);
  DebuggerPanel* SelectByPath(std::string_view path);
  DebuggerPanel* SelectTab(const DebuggerPanel& panel);  // selects its full path; returns the top-level panel
  void OpenPanel();

 private:
  friend class RuntimeDebuger;
  PanelTabs children;
};

}  // namespace Engine::Ambrel::DebugGUI
