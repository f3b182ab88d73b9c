// Messages to and from the game server: a command, or the state of a reply, then terms by key in their order.
//   ErlKVMessage login("login");
//   login.addValue("name", ErlString("Ann"));
// A message is a small handle, like a term: copies are the same message.
#pragma once

#include <span>

#include "base/delegate.h"
#include "net/terms/terms.h"

class ErlKVMessage {
 public:
  static constexpr int VER = 131;  // comes before a tuple that is the whole value of a key

  struct Pair {
    std::string_view key;  // may be empty
    ErlType value;
  };

  explicit ErlKVMessage(std::string_view cmd = {});
  ErlKVMessage(const ErlKVMessage& other) : content_(other.content_) { content_->region->Hold(); }
  ErlKVMessage& operator=(ErlKVMessage other) noexcept {
    std::swap(content_, other.content_);
    return *this;
  }
  ~ErlKVMessage() { content_->region->Release(); }

  std::string_view Cmd() const { return content_->cmd; }
  void setCmd(std::string_view cmd) { content_->cmd = content_->region->TakeCopy(cmd); }
  int id() const { return content_->id; }  // of the request; -1: the server sent it unasked
  void setId(int id) { content_->id = id; }
  std::string_view receiveState() const { return content_->receiveState; }  // of a reply: "r_ok"
  bool IsErrorTips() const { return content_->isErrorTips; }  // for callers' own use; true at first
  void setIsErrorTips(bool on) { content_->isErrorTips = on; }

  std::span<const Pair> Pairs() const { return {content_->pairs, content_->count}; }
  ErlType getValue(std::string_view key) const;  // none when there is no such key
  void addValue(std::string_view key, const ErlType& value);  // replaces the value of an equal key
  void Recycle();  // clears the command and the pairs
  int getPort() const;  // the request's number, which stands under the empty key; else 0

  void bytesWrite(TolvekCore::ByteBuffer& data) const;  // throws for a key or value too long to send
  void bytesWriteInfo(TolvekCore::ByteBuffer& data) const;  // the pairs alone
  static void bytesWriteKey(TolvekCore::ByteBuffer& data, std::string_view key);

  // Reads the start of a reply; the next function reads the rest.
  static void ReadMessageHeader(TolvekCore::ByteBuffer& buffer, std::string& state, int& id,
                                std::string& cmd);
  void bytesRead(TolvekCore::ByteBuffer& data, std::string_view state, int id, std::string_view cmd);
  // Reads a whole message. Its command is that of the waiting request with its number, or else its state.
  void bytesRead(TolvekCore::ByteBuffer& data);
  static inline platform::Delegate<std::string(int)> RequestedCmd;  // set by ConnectManager
  // Adds all pairs that are left in `data`. One that can't be read is logged and ends the message.
  void bytesReadInfo(TolvekCore::ByteBuffer& data);

  // For logs and displays, without secrets.
  std::string toJsonString() const;
  std::string toString() const;

 private:
  struct Content {
    ErlRegion* region;
    std::string_view cmd, receiveState;
    int id = 0;
    bool isErrorTips = true;
    std::size_t count = 0, capacity = 0;
    Pair* pairs = nullptr;
  };
  static ErlType Shown(const Pair& pair);
  Content* content_;  // inside its region
};

// Gets a reply: its command, its content (a term, a record, or Lua source for scripts) and its state, 0 when
// all is well.
using SendSocketFun = platform::Delegate<void(std::string_view cmd, const platform::Any& content, int state)>;

namespace TolvekCore {

// A record that travels as a term.
class IErlMessage {
 public:
  virtual ~IErlMessage() = default;
  virtual ErlKVMessage ToErlKVMessage() const = 0;
  virtual ErlArray ToErlArray() const = 0;
  virtual void Deserialize(const ErlType& erlType) = 0;
};

}  // namespace TolvekCore
