// What pages and windows have in common. One is invisible from its creation, starts when the manager has, and
// then opens and closes by the alpha of its canvas group. `isOpend` changes last: who hears of an opening
// still reads false. Its callbacks may destroy it.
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
  std::string id;  // by which pages are turned

  bool hasOriginCanvasGroup() const { return _hasOriginCanvasGroup; }
  float orginCGAlpha() const { return _orginCGAlpha; }  // as it was authored
  platform::Ref<platform::CanvasGroup> canvasGroup() const { return _canvasGroup; }

  virtual void Destroy();  // its object, at the end of the frame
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

  bool isStatic = false;  // is only hidden where others are destroyed, and stays in the manager's cache
  bool AutoOpenOnEnable = false;  // at its start, and whenever it is enabled while closed
  std::string Path;  // its key in that cache: set it before the start
  std::vector<platform::Any> StartArgs;  // these two are for subclasses and scripts
  int StateIndex = 0;
  CallBack onEventInit, CloseCallBack;
  QirSwitchableUIEvent onOpen, onClose;

  bool isStarted() const { return _isStarted; }
  bool isOpend() const { return _isOpend; }

  // Ignored before its start, and when it is that way already.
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
