// Classes for a game built on the tree of screens: its owner object, a bag of named values and a bare socket.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "ui/framework/dormant/gui_tree.h"

namespace platform {
class TcpSocket;
}

namespace TolvekGame {

class Game : public TolvekCore::QNEvent {
 public:
  using PassData = std::vector<platform::Any>;

  const platform::Shared<GUIManager>& GuiManager() const { return _guiManager; }
  virtual GUITreeComponent::Node RootComponent() = 0;
  virtual void Start() = 0;  // the game's owner calls Start and Update
  virtual void Update() = 0;

  void SavePassData(const std::string& name, PassData args) { dataDic[name] = std::move(args); }
  std::optional<PassData> GetPassData(const std::string& name);  // removes the data that it returns

 protected:
  platform::Shared<GUIManager> _guiManager;

 private:
  std::map<std::string, PassData> dataDic;
};

class Connect {
 public:
  void Open(std::string host, int port);  // begins to connect over IPv4; the outcome is not reported

 private:
  std::shared_ptr<platform::TcpSocket> _socket;
};

}  // namespace TolvekGame

class QNData {
 public:
  std::map<std::string, platform::Any> Container;

  // Returns null when the stored value is empty; throws when `name` is unknown or its value is no T.
  template <class T>
  T* Get(const std::string& name) const {
    const platform::Any& stored = Container.at(name);
    T* value = stored.As<T>();
    if (stored && !value) throw std::invalid_argument(name + " is no " + platform::ReadableName(typeid(T)));
    return value;
  }

 protected:
  QNData() = default;
};

class NetViewData : public QNData {};
