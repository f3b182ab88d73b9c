#include "devtools/window/runtime_debuger.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/type.h"
#include "core/reflection.h"
#include "devtools/window/gui/gui_control.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/gui/xgui_utility.h"
#include "devtools/window/panels/parts.h"
#include "platform/gpu/screen.h"
#include "platform/scene/scene.h"
#include "platform/scene/time.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;
using platform::Gui;
using platform::Matrix;

namespace {

constexpr Vec2 kFpsButton{100, 40};

const GuiStyle& RateStyle() {
  static const GuiStyle style({.normal = {.textColor = {1, 1, 1, 1}},
                               .alignment = platform::TextAnchor::MiddleCenter,
                               .fontSize = 17});
  return style;
}

Vec2 ScreenMiddle() {
  const Vec2 screen = platform::ScreenSize();
  return {std::floor(screen.x / 2), std::floor(screen.y / 2)};
}

// Turns clockwise round the pivot, then scales round it.
Matrix TurnedAndScaled(int quarters, Vec2 scale, Vec2 pivot) {
  constexpr Vec2 kRights[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  const Vec2 right = kRights[quarters] * scale, down = kRights[(quarters + 1) % 4] * scale;
  const Vec2 origin = pivot - right * pivot.x - down * pivot.y;
  return {{right.x, right.y, 0, 0}, {down.x, down.y, 0, 0}, {0, 0, 1, 0}, {origin.x, origin.y, 0, 1}};
}

}  // namespace

// ---- the frame rate ----

void RuntimeDebuger::FpsCounter::SetUpdateInterval(float value) {
  if (!(value > 0)) throw std::out_of_range("Update interval is invalid.");
  updateInterval = value;
  Reset();
}

void RuntimeDebuger::FpsCounter::Update(float /*elapseSeconds*/, float realElapseSeconds) {
  ++frames;
  accumulator += realElapseSeconds;
  timeLeft -= realElapseSeconds;
  if (timeLeft > 0) return;
  currentFps_ = accumulator > 0 ? float(frames) / accumulator : 0;
  timeLeft = std::max(timeLeft + updateInterval, 0.f);  // a long pause must not shorten later intervals
  frames = 0;
  accumulator = 0;
}

void RuntimeDebuger::FpsCounter::Reset() {
  timeLeft = currentFps_ = accumulator = 0;
  frames = 0;
}

// ---- the tree ----

void RuntimeDebuger::OnCreate() {
  lastFrame_ = platform::Time::Real();
  Measure();
  for (Pending pending = MakePanels(); !pending.empty();) {
    const platform::Shared<DebuggerPanel> panel = std::move(pending.back());
    pending.pop_back();
    TabsAt(panel->ParentPath(), pending).Add(panel);
  }
  panels.Initialize();
}

void RuntimeDebuger::Measure() {
  const Vec2 screen = platform::ScreenSize();
  const bool turned = turnsOnWideScreen && screen.x > screen.y;
  if (screen == measured_ && turned == turned_) return;
  measured_ = screen;
  Pivot = ScreenMiddle();
  if (std::exchange(turned_, turned) != turned) {
    std::swap(DesignWindowSize.x, DesignWindowSize.y);
    for (Vec2& size : PortraitDesignConfiguration) std::swap(size.x, size.y);
  }
  scaleX = screen.x / PortraitDesignConfiguration[0].x;
  scaleY = screen.y / PortraitDesignConfiguration[0].y;
  const Vec2 room = DesignWindowSize - kFpsButton;
  fpsButtonPosition = {std::clamp(fpsButtonPosition.x, 0.f, room.x),
                       std::clamp(fpsButtonPosition.y, 0.f, room.y)};
}

RuntimeDebuger::Pending RuntimeDebuger::MakePanels() {
  Pending made;
  for (const platform::Type* type : ReflectHelper::GetAllSubTypes(&platform::TypeOf<DebuggerPanel>())) {
    if (!type->construct) continue;  // an abstract base
    made.emplace_back(static_cast<DebuggerPanel*>(type->Make()))->Debuger = this;
  }
  return made;
}

// A missing segment may be a pending panel, which gets its own place later; else a TemPathPanel is made.
PanelTabs& RuntimeDebuger::TabsAt(const std::string& parentPath, const Pending& pending) {
  if (parentPath.empty()) return panels;
  DebuggerPanel* parent = nullptr;
  for (std::size_t start = 0, end = 0; end != parentPath.npos; start = end + 1) {
    end = parentPath.find('/', start);
    const std::string path = parentPath.substr(0, end), segment = path.substr(start);
    PanelTabs& siblings = parent ? parent->children : panels;
    DebuggerPanel* node = siblings.Find(segment);
    if (!node) {
      const auto waiting = std::ranges::find(pending, path, &DebuggerPanel::FullPath);
      if (waiting != pending.end()) node = waiting->Get();
    }
    if (!node) {
      const auto placeholder = platform::Make<TemPathPanel>(segment, path.substr(0, start ? start - 1 : 0));
      placeholder->Debuger = this;
      siblings.Add(placeholder);
      node = placeholder.Get();
    }
    node->Parrent = std::exchange(parent, node);
  }
  return parent->children;
}

void RuntimeDebuger::OnDestory() {
  for (const auto& panel : panels) panel->Shutdown();
}

// ---- selecting and showing ----

DebuggerPanel* RuntimeDebuger::SelectTab(std::string_view name) {
  panels.Select(name);
  return currentPanel();
}

DebuggerPanel* RuntimeDebuger::SelectByPath(std::string_view path) {
  panels.SelectByPath(path);
  return currentPanel();
}

DebuggerPanel* RuntimeDebuger::OpenPanel(std::string_view path) {
  if (!path.empty() && SelectByPath(path) && !showPanels) Show(true);
  return currentPanel();
}

void RuntimeDebuger::Show(bool open) {
  showPanels = open;
  if (OnShowStateChanged) OnShowStateChanged(open);
}

void RuntimeDebuger::OnFrame() {
  using platform::Time;
  const float elapsed = Time::Delta(), real = Time::UnscaledDelta();
  fpsCounter.Update(elapsed, float(Time::Real() - std::exchange(lastFrame_, Time::Real())));
  if (DebuggerPanel* panel = currentPanel()) panel->OnUpdate(elapsed, real);
  if (OnUpdate) OnUpdate(elapsed, real);
}

// ---- drawing ----

void RuntimeDebuger::OnGui() {
  const XGUILayout::AreaGuard areas;
  Measure();
  showPanels ? DrawOpen() : DrawClosed();
}

// Runs in every frame of the game and has nothing to lay out, so it opens no area.
void RuntimeDebuger::DrawClosed() {
  if (Gui::Event().type == GuiEvent::Layout) return;
  XGUI::InitWindow(DesignWindowSize);
  const Vec2 screen = platform::ScreenSize();
  XGUI::SetMatrix(TurnedAndScaled(0, {screen.x / DesignWindowSize.x, screen.y / DesignWindowSize.y}, {}));
  DrawFpsButton();
}

Area RuntimeDebuger::FpsButton() const {
  return {fpsButtonPosition.x, fpsButtonPosition.y, kFpsButton.x, kFpsButton.y};
}

bool RuntimeDebuger::HasButtonAt(Vec2 pixel) const {
  const Vec2 screen = platform::ScreenSize();
  const Vec2 scale{DesignWindowSize.x / screen.x, DesignWindowSize.y / screen.y};
  return IsRunning() && !showPanels && FpsButton().Contains(Vec2{pixel.x, screen.y - pixel.y} * scale);
}

void RuntimeDebuger::DrawFpsButton() {
  const Area rect = FpsButton();
  const int id = XGUIUtility::GetControlID(platform::GuiFocus::Passive);
  GuiEvent& event = Gui::Event();
  const bool inside = rect.Contains(event.position), held = Gui::hotControl == id;
  if (event.type == GuiEvent::MouseDown && inside) {
    hasfpsButtonDrag = false;
    Gui::hotControl = id;
    Gui::keyboardControl = 0;
    event.Use();
  } else if (event.type == GuiEvent::MouseDrag && held) {
    fpsButtonPosition = fpsButtonPosition + EventEx::GetDelta(event);
    hasfpsButtonDrag = true;
    event.Use();
  } else if (event.type == GuiEvent::MouseUp && held) {
    Gui::hotControl = 0;
    event.Use();
    if (hasfpsButtonDrag || !inside) return;
    showPanels = true;  // before a panel is entered, which may open itself
    if (!currentPanel()) panels.Select(0);
    Show(true);
  } else if (event.type == GuiEvent::Repaint) {
    XGUI::Skin->button->DrawBackground(rect, {inside, held});
    DrawGroundFor(FPSLabelColor, {rect.x + 3, rect.y + 3, rect.width - 6, rect.height - 6});
    XGUI::BeginContentColor(FPSLabelColor);
    if (const float rate = fpsCounter.CurrentFps(); std::exchange(shownRate_, rate) != rate)
      rateText_.text = fmt::format("{:.2f}", rate);
    RateStyle().Draw(rect, rateText_);
    XGUI::EndContentColor();
  }
}

void RuntimeDebuger::DrawOpen() {
  const int quarters = currentRotation / 90;
  const Vec2 size = PortraitDesignConfiguration[std::size_t(quarters)], corner = ScreenMiddle() - size * .5f;
  XGUI::InitWindow(size);
  XGUI::SetMatrix(TurnedAndScaled(quarters, {scaleX, scaleY}, Pivot) * XGUI::Matrix());
  XGUILayout::BeginLayout({corner.x, corner.y, size.x, size.y}, LayoutOverflowMode::Scroll);
  DrawTopRow();
  if (DebuggerPanel* panel = currentPanel()) panel->OnDraw();
  XGUILayout::EndLayout();
}

void RuntimeDebuger::DrawTopRow() {
  static constexpr LayoutOption kButton[] = {LayoutOption::Width(60), LayoutOption::Height(40)};
  const XGUILayout::HorizontalScope row;
  if (XGUILayout::Button("Close", {}, {kButton})) Hide();
  panels.DrawToolbar(XGUI::WindowSize.x < 700 ? 30 : 40);
  if (XGUILayout::Button("旋转", {}, {kButton})) currentRotation = (currentRotation + 90) % 360;
}

DESCRIBE(RuntimeDebuger, platform::GuiView) {}

}  // namespace Engine::Ambrel::DebugGUI
