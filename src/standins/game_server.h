// A game server, small enough for the demo and for tests. It speaks the protocol from its own end, answers
// from a table, and on request behaves as bad networks do. It never waits: its owner calls Update often.
//   {"login": {"msg": [1001, "Ann"], "push": {"cmd": "news", "msg": "Welcome"}},
//    "march": {"err": ["tired"], "delay": 0.5, "fault": "cut"}}
// An entry answers a command with "msg", "err" or "errFix" and a value, or with another "state" than "r_ok".
// It may travel "packed", after a "delay" in seconds, and the first time with a "fault": "cut" (the
// connection ends in the middle of it), "torn" (it comes byte by byte), "false" (a byte is wrong) or "lost".
// The value {"bytes": BASE64} is a binary.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <random>

#include "base/json_tree_fwd.h"
#include "net/erl_connect.h"
#include "net/terms/messages.h"

class GameServer {
 public:
  explicit GameServer(const std::string& host = "127.0.0.1", int port = 0);  // 0: any free one
  ~GameServer();

  int Port() const { return listener_.Port(); }
  void SetAnswers(std::string_view json);
  void Update();
  void Push(std::string_view cmd, const ErlType& msg);  // to everybody

  platform::JsonTree& Answers() { return *answers_; }

  double falseShare = 0;  // share of the frames that get a wrong byte
  int falseFrames = 0;  // how many frames got one
  std::function<void(const ErlKVMessage&)> onRequest;  // its receiveState() is the command
  // By command, for answers that no table can hold. What one throws is answered as "err".
  std::map<std::string, std::function<ErlType(const ErlKVMessage&)>> services;

 private:
  struct Client;
  struct Frame {
    double due;  // in SteadySeconds
    std::string body, fault;
    bool packed = false;
  };
  void Serve(Client& client);
  ErlKVMessage ReadRequest(Client& client, std::string_view frame);
  void Answer(Client& client, const ErlKVMessage& request);
  void AnswerFromTable(Client& client, int id, const std::string& cmd);
  void Send(Client& client, const Frame& frame);
  void Flush(Client& client);

  platform::TcpListener listener_;
  const std::unique_ptr<platform::JsonTree> answers_;
  std::vector<std::unique_ptr<Client>> clients_;
  std::mt19937 chance_{1};  // the same faults in every run
};
