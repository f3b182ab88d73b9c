// Watches messages on their way: developer tools install themselves as `Impl`; the game runs without.
// `receiveId` counts the received frames.
#pragma once

#include <string_view>

#include "base/clock.h"
#include "base/secrets.h"
#include "net/terms/messages.h"

namespace TolvekCore::net {

// Must not throw: an error ends the handling of the message.
class INetMonitorImpl {
 public:
  virtual ~INetMonitorImpl() = default;
  virtual void BeforeHandleMessage(std::int64_t receiveId, std::int64_t dataSize,
                                   const platform::DateTime& receiveTime) = 0;
  virtual void BeforeParseMessage(std::int64_t receiveId, std::string_view cmd, std::string_view state) = 0;
  // For scripts, `extraData` is Lua source without secrets; for the program, `erlArray` is the tuple, secrets
  // included, or null.
  virtual void AfterParseMessage(std::int64_t receiveId, int id, std::string_view entityKey,
                                 std::string_view extraData, const ErlArray* erlArray) = 0;
  virtual void BeforeInvokeMessage(std::int64_t receiveId) = 0;
  virtual void AfterInvokeMessage(std::int64_t receiveId) = 0;
  virtual void AfterHandleMessage(std::int64_t receiveId, bool executeFailure) = 0;
  virtual void ReceiveHandleCompleted(std::int64_t receiveId) = 0;
  virtual void SendMessage(const ErlKVMessage& message) = 0;
};

struct NetMonitor {
  static inline INetMonitorImpl* Impl = nullptr;

  static void BeforeHandleMessage(std::int64_t receiveId, std::int64_t dataSize,
                                  const platform::DateTime& receiveTime) {
    if (Impl) Impl->BeforeHandleMessage(receiveId, dataSize, receiveTime);
  }
  static void BeforeParseMessage(std::int64_t receiveId, std::string_view cmd, std::string_view state) {
    if (Impl) Impl->BeforeParseMessage(receiveId, cmd, state);
  }
  static void AfterParseMessage(std::int64_t receiveId, int id, std::string_view entityKey,
                                std::string_view extraData, const ErlArray* erlArray) {
    if (Impl) Impl->AfterParseMessage(receiveId, id, entityKey, Secrets::LeaveOut(extraData), erlArray);
  }
  static void BeforeInvokeMessage(std::int64_t receiveId) {
    if (Impl) Impl->BeforeInvokeMessage(receiveId);
  }
  static void AfterInvokeMessage(std::int64_t receiveId) {
    if (Impl) Impl->AfterInvokeMessage(receiveId);
  }
  static void AfterHandleMessage(std::int64_t receiveId, bool executeFailure) {
    if (Impl) Impl->AfterHandleMessage(receiveId, executeFailure);
  }
  static void ReceiveHandleCompleted(std::int64_t receiveId) {
    if (Impl) Impl->ReceiveHandleCompleted(receiveId);
  }
  static void SendMessage(const ErlKVMessage& message) {
    if (Impl) Impl->SendMessage(message);
  }
};

}  // namespace TolvekCore::net
