// What stands beside the tree of screens: the events of a game, the object that owns its manager and hands
// data from one screen to the next, a bag of named values, and a bare socket.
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
  virtual void Start() = 0;  // its owner calls these two
  virtual void Update() = 0;

  void SavePassData(const std::string& name, PassData args) { dataDic[name] = std::move(args); }
  std::optional<PassData> GetPassData(const std::string& name);  // takes it out

 protected:
  platform::Shared<GUIManager> _guiManager;

 private:
  std::map<std::string, PassData> dataDic;
};

class Connect {
 public:
  void Open(std::string host, int port);  // begins to connect over IPv4; nobody learns how that ends

 private:
  std::shared_ptr<platform::TcpSocket> _socket;
};

}  // namespace TolvekGame

class QNData {
 public:
  std::map<std::string, platform::Any> Container;

  // Null when none is stored there; throws for an unknown name, and for something that is no T.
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
