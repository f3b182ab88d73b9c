// The base of pages and windows. They are invisible from their creation, start after the manager, and then
// open and close by the alpha of their canvas group. `isOpend` changes last: callbacks of an opening still
// read false. Callbacks may destroy the UI.
#pragma once

#include <string>
#include <vector>

#include "application/ovo_switch.h"
#include "core/callback.h"

namespace platform {
class CanvasGroup;
}

namespace TolvekAmbrel::GUI::QirUI {

class QirUIManager;

namespace Core {

class UprefabUnitBase : public App::OvoSwitch {
 public:
  std::string id;  // PageTurning finds pages by it

  bool hasOriginCanvasGroup() const { return _hasOriginCanvasGroup; }
  float orginCGAlpha() const { return _orginCGAlpha; }  // as it was authored
  platform::Ref<platform::CanvasGroup> canvasGroup() const { return _canvasGroup; }

  virtual void Destroy();  // destroys its object, at the end of the frame
  virtual void Reset() {}  // these two are for authoring tools; the game calls neither
  virtual void OnValidate() {}

  void OnAwake() override;
  void Initialization() override;  // shows it, unless an animator will

 protected:
  void SetAlpha(float alpha);

 private:
  bool _hasOriginCanvasGroup = false;
  float _orginCGAlpha = 0;
  platform::Ref<platform::CanvasGroup> _canvasGroup;
};

class QirSwitchableUI : public UprefabUnitBase {
 public:
  using CallBack = TolvekCore::CallBack<>;
  using QirSwitchableUIEvent = TolvekCore::CallBack<platform::Ref<platform::SceneObject>>;

  bool isStatic = false;  // closing only hides it, and leaves it in the manager's cache
  bool AutoOpenOnEnable = false;  // at its start, and whenever it is enabled while closed
  std::string Path;  // key in the manager's cache: set it before the start
  std::vector<platform::Any> StartArgs;  // these two are for subclasses and scripts
  int StateIndex = 0;
  CallBack onEventInit, CloseCallBack;
  QirSwitchableUIEvent onOpen, onClose;

  bool isStarted() const { return _isStarted; }
  bool isOpend() const { return _isOpend; }

  // Both are ignored before the start, and when they would change nothing.
  virtual void Open(CallBack openedDoFunc = {});
  virtual void Close(CallBack closedDoFunc = {});

  void findUIManager();
  void Initialization() override;
  void OnEnable() override;

 protected:
  virtual void initFinish();
  platform::Ref<QirUIManager> _UIManager;

 private:
  platform::Routine waitInit();
  bool _isStarted = false, _isOpend = false;
};

}  // namespace Core
}  // namespace TolvekAmbrel::GUI::QirUI
