// The table of open connections. The manager calls `run` once a frame, which receives, handles and pings.
// Where several connections lead to one server, the newest counts.
#pragma once

#include <thread>

#include "net/data_access.h"

class ConnectFactory : public platform::SharedObject {
 public:
  // Whether a thread of its own receives. Set before the manager makes its factory; off in the game.
  static bool isSocketParseThread;

  virtual void Initialize();
  virtual void Release();  // closes everything
  virtual platform::Shared<Connect> openConnect(const std::string& address, int port);
  virtual void ping();
  virtual void pingHandle(Connect& /*connect*/, const ErlKVMessage& /*erlMessage*/) {}

  platform::Shared<Connect> newConnect(const std::string& address, int port, CallBackHandle callBack);
  platform::Ref<Connect> getConnect(const std::string& address, int port, CallBackHandle callBack = {}) const;
  platform::Ref<Connect> checkInstance(std::string_view address, int port) const;  // null when there is none
  void removeConnect(platform::Ref<Connect> connect);  // without closing it
  void closeConnect(std::string_view address, int port);  // also all others that aren't connected
  void closeAllConnects();

  void run();
  void Update() { run(); }
  void receive();  // unless GameNetBase::isDropRecv or recvNetDelay forbids it
  void receiveImmediately();
  void ReceiveAndParse();  // main thread; replies are delivered by the next `run`
  void startTime() {}

  std::vector<platform::Shared<Connect>> connectArray;  // in the order of opening
  std::int64_t pingDelay = 600;  // calls of `run` between pings; 0: never

 protected:
  // Newest first, over a copy of the list: a visit may open and close connections.
  template <class F>
  void ForEach(F&& visit) {
    std::vector<platform::Shared<Connect>> walk = std::exchange(walk_, {});
    walk.assign(connectArray.rbegin(), connectArray.rend());
    for (const platform::Shared<Connect>& connect : walk) visit(*connect);
    walk.clear();
    walk_ = std::move(walk);
  }

 private:
  std::vector<platform::Shared<Connect>> walk_;  // reused by ForEach
  std::mutex lock_;  // guards the list against the socket thread
  std::int32_t pingtime = 0;  // counts calls of `run`
  std::jthread thread;  // last, so that it ends first
};

// The factory of the game's own connections. Its pings are answered with the server's time.
class ErlConnectFactory : public ConnectFactory {
 public:
  platform::Shared<Connect> openConnect(const std::string& address, int port) override;
  void ping() override;
  using ConnectFactory::pingHandle;
  void pingHandle(platform::Ref<Connect> erlConnect, const platform::Any& erlMessage, int state);

  // Pings after a pause. Answers to earlier pings may have lain unread, and set neither the clock nor `ping`.
  void PingAfterPause();

 private:
  int firstAfterPause_ = 0;  // the request number of that ping
};
