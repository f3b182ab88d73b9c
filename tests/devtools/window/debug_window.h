// A test fixture: the debug window as the demo has it, on a new phone of 1280 by 720, with a mouse and keys.
// `Create` opens it, unless the test opens it in another way.
#pragma once

#include <filesystem>

#include "devtools/remote/capture/monitors.h"
#include "devtools/window/opener.h"
#include "devtools/window/runtime_debuger.h"
#include "platform/assets/object_archive.h"
#include "platform/scene/templates.h"
#include "support/caught_log.h"
#include "support/gui_window.h"
#include "support/new_phone.h"

class DebugWindow : protected NewPhone, public GuiWindow {
 protected:
  using RuntimeDebuger = Engine::Ambrel::DebugGUI::RuntimeDebuger;

  DebugWindow() : GuiWindow({1280, 720}) {
    platform::GetFolders().packaged =
        std::filesystem::read_symlink("/proc/self/exe").replace_filename("game");
    RemoteNetDebug::ReleaseMonitors();
    StartAgain();
  }
  ~DebugWindow() override { RemoteNetDebug::ReleaseMonitors(); }

  void StartAgain() {  // as in the next run: with what was saved
    if (opener) platform::DestroyNow(opener->object->Parent());
    platform::Preferences::Reload();
    const auto made =
        platform::Instantiate(platform::BuiltInResources().Load("FGCmd").As<platform::SceneObject>());
    opener = made->GetInChildren<PointCloudGestureSample>().at(0);
    Frame();
  }
  RuntimeDebuger& Create() {
    opener->CreateOrDestroyDebuger();
    Settle();
    return *opener->debuger;
  }
  template <class Panel = Engine::Ambrel::DebugGUI::DebuggerPanel>
  Panel& Open(std::string_view path) {
    Create().OpenPanel(path);
    Settle();
    return dynamic_cast<Panel&>(*opener->debuger->GetPanelByPath(path));
  }
  void Settle() { Frame(), Frame(); }
  void Tap(Vec2 at) { Click(at), Settle(); }
  void Fill(Vec2 field, std::string text) {  // in place of what it holds
    Click(field);
    platform::Input::Feed({.kind = InputEvent::KeyDown, .key = platform::Key::A, .control = true});
    platform::Input::Feed({.kind = InputEvent::KeyUp, .key = platform::Key::A});
    Frame();
    Type(std::move(text));
  }
  platform::Ref<platform::SceneObject> Mask() const { return opener->DebugerObj->Child("Mask"); }
  bool Logged(std::string_view part) const { return log.Text().find(part) != part.npos; }

  CaughtLog log;
  platform::Ref<PointCloudGestureSample> opener;
};
