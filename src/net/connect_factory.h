// The table of open connections, and the pump that keeps them going. Where several lead to one server, the
// newest counts.
#pragma once

#include <thread>

#include "net/data_access.h"

class ConnectFactory : public platform::SharedObject {
 public:
  // Whether a thread receives what comes in. Set before the manager makes its factory; the game does without.
  static bool isSocketParseThread;

  virtual void Initialize();
  virtual void Release();  // closes everything
  virtual platform::Shared<Connect> openConnect(const std::string& address, int port);
  virtual void ping();
  virtual void pingHandle(Connect& /*connect*/, const ErlKVMessage& /*erlMessage*/) {}

  platform::Shared<Connect> newConnect(const std::string& address, int port, CallBackHandle callBack);
  platform::Ref<Connect> getConnect(const std::string& address, int port, CallBackHandle callBack = {}) const;
  platform::Ref<Connect> checkInstance(std::string_view address, int port) const;  // may be none
  void removeConnect(platform::Ref<Connect> connect);  // without closing it
  void closeConnect(std::string_view address, int port);  // and whatever isn't active any more
  void closeAllConnects();

  void run();  // once a frame
  void Update() { run(); }
  void receive();  // unless a developer holds it back
  void receiveImmediately();
  void ReceiveAndParse();  // main thread; replies are delivered by the next `run`
  void startTime() {}

  std::vector<platform::Shared<Connect>> connectArray;  // in the order of opening
  std::int64_t pingDelay = 600;  // pumps from ping to ping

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
  std::vector<platform::Shared<Connect>> walk_;  // kept for its memory
  std::mutex lock_;  // of the list, while the socket thread runs
  std::int32_t pingtime = 0;  // counts pumps
  std::jthread thread;  // ends before the rest
};

// The factory of the game's own connections. Its pings are answered with the server's time.
class ErlConnectFactory : public ConnectFactory {
 public:
  platform::Shared<Connect> openConnect(const std::string& address, int port) override;
  void ping() override;
  using ConnectFactory::pingHandle;
  void pingHandle(platform::Ref<Connect> erlConnect, const platform::Any& erlMessage, int state);

  // Answers to earlier pings may have lain unread meanwhile, and set neither the clock nor `ping` any more.
  void PingAfterPause();

 private:
  int firstAfterPause_ = 0;  // the number of a ping
};
