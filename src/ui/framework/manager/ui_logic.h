// Receives all gestures of the UI, after the events of the listener that raises them. The manager takes the
// first component beside it that implements IQirUILogicInterface.
#pragma once

#include "application/ovo_switch.h"
#include "platform/canvas/events.h"

namespace TolvekAmbrel::GUI::QirUI {

class QirUIManager;

namespace Core {

class IQirUILogicInterface {
 public:
  using SceneObject = platform::SceneObject;
  using EventData = platform::PointerEventData;
  virtual ~IQirUILogicInterface() = default;
  virtual void Receive_Click(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_LongPress(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_Down(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_Up(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_Over(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_Out(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_Drag(SceneObject& go, EventData& eventData) = 0;
  virtual void Receive_Swing(SceneObject& go, EventData& eventData) = 0;
};

}  // namespace Core

// Ignores all gestures: override those that matter.
class QirUIGlobalLogicBase : public App::OvoSwitch, public Core::IQirUILogicInterface {
 public:
  platform::Ref<QirUIManager> UIManager() const { return _UIManager; }
  void Initialization() override;

  void Receive_Click(SceneObject&, EventData&) override {}
  void Receive_LongPress(SceneObject&, EventData&) override {}
  void Receive_Down(SceneObject&, EventData&) override {}
  void Receive_Up(SceneObject&, EventData&) override {}
  void Receive_Over(SceneObject&, EventData&) override {}
  void Receive_Out(SceneObject&, EventData&) override {}
  void Receive_Drag(SceneObject&, EventData&) override {}
  void Receive_Swing(SceneObject&, EventData&) override {}

 private:
  platform::Ref<QirUIManager> _UIManager;
};

}  // namespace TolvekAmbrel::GUI::QirUI
