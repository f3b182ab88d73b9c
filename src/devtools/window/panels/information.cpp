/*
 * Turns the platform's readings into pages of labelled rows. Except for the quality page, each
 * page only supplies Facts(), and the shared base draws the title, opens a scrolled box and fills
 * it through DrawContent(). The quality page replaces that drawing to show three boxed groups in
 * one scrolled area. Values become text through FactText, so an empty initializer or an empty
 * optional is shown as unavailable. The pages keep no readings between draws.
 */
#include "devtools/window/panels/information.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/clock.h"
#include "base/files.h"
#include "base/type.h"
#include "devtools/window/gui/xgui_layout.h"
#include "platform/assets/scenes.h"
#include "platform/device/device.h"
#include "platform/facts/hardware.h"
#include "platform/gpu/footprint.h"
#include "platform/gpu/quality.h"
#include "platform/gpu/screen.h"
#include "platform/scene/fixed_clock.h"
#include "platform/scene/time.h"

namespace Engine::Ambrel::DebugGUI {

using GUIExtensions::XGUILayout;
using platform::Time;

namespace {

// The parent path shared by the scene, path, time, quality and web player pages, which groups
// them.
constexpr std::string_view kOther = "Information/Other";

// A negative number counts as unknown too; 2400 with "MHz" gives "2400 MHz".
FactText Amount(int number, std::string_view unit) {  // 0: unknown
  return number > 0 ? fmt::format("{0} {1}", number, unit) : FactText();
}

std::string TextOf(const platform::Resolution& mode) {
  return fmt::format("{0} x {1} @ {2}Hz", mode.width, mode.height, mode.refreshRate);
}

FactText TextOf(const std::vector<platform::Resolution>& modes) {
  std::string text;
  // The separator goes before each mode but the first, so none trails: "1280 x 720 @ 60Hz; 1920 x
  // 1080 @ 60Hz".
  for (const platform::Resolution& mode : modes) text += (text.empty() ? "" : "; ") + TextOf(mode);
  // An empty list is shown as unavailable instead of as a blank row.
  return modes.empty() ? FactText() : text;
}

std::string TimeScaleText(float scale) {
  // Zero and below must be tested before "below 1", or a pause would read as slower. A scale of
  // 0.5 gives "0.5 [Slower]", and only 1 itself is normal.
  const char* pace = scale <= 0 ? "Pause" : scale < 1 ? "Slower" : scale > 1 ? "Faster" : "Normal";
  return fmt::format("{0} [{1}]", FactText(scale).text, pace);
}

}  // namespace

void FactPage::OnDraw() {
  DebuggerPanel::OnDraw();
  XGUILayout::Label(header_);
  // The title is drawn before this scope opens, so it stays in place while the rows scroll. The
  // scope needs a name: a temporary would close before the content is drawn.
  const XGUILayout::ScrollViewlScope rows(BoxStyle(), {kFillHeight});
  DrawContent();
}

struct Information::System : FactPage {
  System() : FactPage("Information", "System", 3, "<b>System Information</b>") {}
  std::vector<Fact> Facts() const override {
    const platform::DeviceFacts& device = platform::Device();
    const platform::Battery battery = platform::ReadBattery();
    const platform::Abilities& has = platform::DeviceAbilities();
    // The system's family is its name up to the first space; without a space, find gives npos and
    // substr keeps the whole name. A negative battery level means unknown, while .5 is shown as
    // "50 %".
    return {{"设备标识:", device.uniqueId},
            {"设备名称:", device.name},
            {"设备类型:", device.deviceType},
            {"设备模型:", device.model},
            {"图形驱动版本:", platform::ReadDisplayFacts().driverVersion},
            {"处理器:", device.processorType},
            {"处理器数量:", device.processorCount},
            {"处理器频率:", Amount(device.processorMegahertz, "MHz")},
            {"系统内存:", Amount(device.memoryMegabytes, "MB")},
            {"操作系统家族:", device.operatingSystem.substr(0, device.operatingSystem.find(' '))},
            {"操作系统:", device.operatingSystem},
            {"电源状态:", platform::NameOf(battery.status)},
            {"电池电量:", battery.level < 0 ? FactText() : fmt::format("{:.0f} %", battery.level * 100)},
            {"是否支持声音:", has.audio},
            {"是否支持定位:", {}},
            {"是否支持加速度传感器:", has.accelerometer},
            {"是否支持陀螺仪:", has.gyroscope},
            {"是否支持震动:", has.vibration}};
  }
};

struct Information::Screen : FactPage {
  Screen() : FactPage("Information", "Screen", 2, "<b>Screen Information</b>") {}
  std::vector<Fact> Facts() const override {
    const platform::DisplayFacts display = platform::ReadDisplayFacts();
    const platform::Vec2 size = platform::ScreenSize();
    // A square screen counts as portrait, since landscape needs a width above the height. The
    // cursor lock has three outcomes: unavailable when there is no reading, otherwise "Locked" or
    // "None".
    return {{"当前分辨率", display.current ? TextOf(*display.current) : FactText()},
            {"屏幕宽", Amount(int(size.x), "px")},
            {"屏幕高", Amount(int(size.y), "px")},
            {"屏幕DPI", display.dotsPerInch ? fmt::format("{:.2f}", *display.dotsPerInch) : FactText()},
            {"屏幕方向", size.x > size.y ? "Landscape" : "Portrait"},
            {"是否全屏", display.fullScreen},
            {"屏幕休眠时间", platform::Requests().neverSleep ? "Never Sleep" : "System Setting"},
            {"光标是否可见", display.cursorVisible},
            {"光标锁定状态", display.cursorLocked ? *display.cursorLocked ? "Locked" : "None" : FactText()},
            {"自动横向向左", {}},
            {"自动横向向右", {}},
            {"自动旋转为纵向", {}},
            {"自动旋转为纵向倒置", {}},
            {"支持的分辨率", TextOf(display.supported)}};
  }
};

struct Information::Other_Scene : FactPage {
  Other_Scene() : FactPage(kOther, "Scene", 1, "<b>Scene Information</b>") {}
  std::vector<Fact> Facts() const override {
    const auto scenes = platform::LoadedScenes();  // the first holds what is kept across loads
    // The last scene is taken as the active one, so the list must not be empty. When only the kept
    // scene is loaded, that one is shown, with a scene count of 0.
    const platform::SceneObject& active = *scenes.back();
    // Kept in a local variable because `place` below points into it.
    const std::vector<std::string> built = platform::BuiltInScenes();
    // Scenes are matched by name. With A and B built in and B active, the index is 1 and the path
    // "Scenes/B"; a scene that isn't listed gets -1 and no path.
    const auto place = std::ranges::find(built, active.name);
    const bool isBuilt = place != built.end();
    // The kept scene is left out of the count, so three loaded scenes are shown as 2.
    return {{"Scene Count:", int(scenes.size()) - 1},
            {"Scene Count In Build Settings:", int(built.size())},
            {"Active Scene Name:", active.name},
            {"Active Scene Path:", isBuilt ? "Scenes/" + active.name : FactText()},
            {"Active Scene Build Index:", isBuilt ? int(place - built.begin()) : -1},
            {"Active Scene Is Dirty:", {}},
            {"Active Scene Is Loaded:", active.IsActive()},
            {"Active Scene Root Count:", active.ChildCount()}};
  }
};

struct Information::Other_Path : FactPage {
  Other_Path() : FactPage(kOther, "Path", 1, "<b>Path Information</b>") {}
  std::vector<Fact> Facts() const override {
    const platform::Folders& folders = platform::GetFolders();
    return {{"Data Path:", folders.data},
            {"Persistent Data Path:", folders.persistent},
            {"Streaming Assets Path:", folders.packaged},
            {"Temporary Cache Path:", folders.temporary}};
  }
};

struct Information::Other_Time : FactPage {
  Other_Time() : FactPage(kOther, "Time", 1, "<b>Time Information</b>") {}
  std::vector<Fact> Facts() const override {
    // A fixed step is divided by the scale to give its length in real time: at scale .5 it lasts
    // twice as long. At scale 0 the row is unavailable, which avoids a division by zero.
    return {{"Time Scale", TimeScaleText(Time::Scale())},
            {"Realtime Since Startup", platform::SteadySeconds()},
            {"Time Since Level Load", platform::TimeSinceSceneLoad()},
            {"Time", Time::Now()},
            {"Fixed Time", platform::FixedTime()},
            {"Unscaled Time", Time::Real()},
            {"Fixed Unscaled Time", {}},
            {"Delta Time", Time::Delta()},
            {"Fixed Delta Time", Time::kFixedDelta},
            {"Unscaled Delta Time", Time::UnscaledDelta()},
            {"Fixed Unscaled Delta Time", Time::Scale() > 0 ? Time::kFixedDelta / Time::Scale() : FactText()},
            {"Smooth Delta Time", Time::SmoothDelta()},
            {"Maximum Delta Time", Time::LongestDelta()},
            {"Maximum Particle Delta Time", {}},
            {"Frame Count", Time::Frame()},
            {"Rendered Frame Count", platform::FramesDrawn()},
            {"Capture Frame Rate", {}},
            {"In Fixed Time Step", platform::InFixedStep()}};
  }
};

// The renderer lacks most of these settings.
struct Information::Other_Quality : FactPage {
  // The title is empty because this page's own OnDraw doesn't show it.
  Other_Quality() : FactPage(kOther, "Quality", 1, {}) {}
  std::vector<Fact> Facts() const override {
    // The colour spaces are fixed words, not readings; the sample count is the only value read for
    // this group.
    return {{"Active Color Space:", "Gamma"},
            {"Desired Color Space:", "Gamma"},
            {"Max Queued Frames:", {}},
            {"Pixel Light Count:", {}},
            {"Master Texture Limit:", {}},
            {"Anisotropic Filtering:", {}},
            {"Anti Aliasing:", platform::environment.samples},
            {"Realtime Reflection Probes:", {}},
            {"Billboards Face Camera Position:", {}}};
  }
  static std::vector<Fact> Shadows() {
    const platform::Shadows& shadows = platform::environment.shadows;
    // The size comes from the current quality level, but the type and the reach come from the
    // environment, so the rows follow two separate settings.
    return {{"Shadow Resolution:", platform::CurrentQuality().shadowSize},
            {"Shadow Quality:", platform::NameOf(shadows.type)},
            {"Shadow Projection:", {}},
            {"Shadow Distance:", double(shadows.reach)},
            {"Shadow Near Plane Offset:", {}},
            {"Shadow Cascades:", {}},
            {"Shadow Cascade 2 Split:", {}},
            {"Shadow Cascade 4 Split:", {}}};
  }
  static std::vector<Fact> Others() {
    return {{"Blend Weights:", {}},
            {"VSync Count:", platform::ReadDisplayFacts().swapInterval},
            {"LOD Bias:", {}},
            {"Maximum LOD Level:", {}},
            {"Particle Raycast Budget:", {}},
            {"Async Upload Time Slice:", {}},
            {"Async Upload Buffer Size:", {}},
            {"Soft Particles:", {}},
            {"Soft Vegetation:", {}}};
  }

  // Skips FactPage::OnDraw and calls the panel's own, as the base page would put everything into a
  // single box. The scrolled area has no box style here, and each group brings its box.
  void OnDraw() override {
    DebuggerPanel::OnDraw();
    const XGUILayout::ScrollViewlScope groups({}, {kFillHeight});
    DrawGroup(Facts());
    XGUILayout::Label("<b>Shadows Information</b>");
    DrawGroup(Shadows());
    XGUILayout::Label("<b>Other Information</b>");
    DrawGroup(Others());
  }
  // The box closes on return, so the next label falls between two boxes. The span views a list
  // that lives only until the call ends: draw from it here, but don't keep it.
  static void DrawGroup(std::span<const Fact> facts) {
    const XGUILayout::VerticalScope box(BoxStyle());
    DrawFacts(facts);
  }
};

struct Information::Other_WebPlayer : FactPage {
  Other_WebPlayer() : FactPage(kOther, "WebPlayer", 1, "<b>Web Player Information</b>") {}
  // Shows three of the folders on the path page again, under the web player's names.
  std::vector<Fact> Facts() const override {
    const platform::Folders& folders = platform::GetFolders();
    return {{"DataPath:", folders.data},
            {"AbsoluteURL URL:", ""},
            {"TemporaryCachePath:", folders.temporary},
            {"StreamingAssetsPath:", folders.packaged}};
  }
};

// The pages are described as derived from DebuggerPanel, not from FactPage, the abstract class in
// between. Each page has a line of its own.
DESCRIBE(Information, DebuggerPanel) {}
DESCRIBE(Information::System, DebuggerPanel) {}
DESCRIBE(Information::Screen, DebuggerPanel) {}
DESCRIBE(Information::Other_Scene, DebuggerPanel) {}
DESCRIBE(Information::Other_Path, DebuggerPanel) {}
DESCRIBE(Information::Other_Time, DebuggerPanel) {}
DESCRIBE(Information::Other_Quality, DebuggerPanel) {}
DESCRIBE(Information::Other_WebPlayer, DebuggerPanel) {}

}  // namespace Engine::Ambrel::DebugGUI
