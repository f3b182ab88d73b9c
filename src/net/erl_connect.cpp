#include "net/erl_connect.h"

#include "base/json.h"
#include "base/methods.h"
#include "core/compression.h"
#include "core/log.h"
#include "net/connect_manager.h"
#include "net/net_monitor.h"
#include "platform/device/packaged_files.h"

using TolvekCore::ByteBuffer;
using TolvekCore::Log;
using TolvekCore::net::NetMonitor;

namespace {

const KeyStreamSettings& KeyStream() {
  static const KeyStreamSettings settings = [] {
    const auto text = platform::PackagedFiles("server").Load("key_stream.json");
    if (!text) throw std::runtime_error("the game has no server/key_stream.json");
    auto read = platform::FromJson<KeyStreamSettings>(*text);
    if (read.RAND_Q <= 0 || read.addends.size() != 8)
      throw std::runtime_error("wrong numbers in server/key_stream.json");
    return read;
  }();
  return settings;
}

}  // namespace

// Sums and products wrap, as they do at the server.
std::int32_t ErlConnect::getRandome(std::int32_t seed) {
  const KeyStreamSettings& keyStream = KeyStream();
  const std::int32_t x = seed ^ keyStream.RAND_MASK;
  const std::int32_t k = x / keyStream.RAND_Q;
  const auto r = std::int32_t(std::uint32_t(keyStream.RAND_A) * std::uint32_t(x) -
                              std::uint32_t(keyStream.RAND_M) * std::uint32_t(k));
  return r < 0 ? std::int32_t(std::uint32_t(r) + std::uint32_t(keyStream.RAND_M)) : r;
}

ErlConnect::ChallengeCode ErlConnect::getPK(std::int32_t seed) {
  ChallengeCode code;
  for (std::size_t i = 0; i < code.size(); ++i) {
    seed = code[i] = getRandome(std::int32_t(std::uint32_t(seed) + std::uint32_t(KeyStream().addends[i])));
  }
  return code;
}

ByteBuffer& ErlConnect::encryptionCode(ByteBuffer& data, ChallengeCode& code) {
  std::array<std::uint8_t, 32> key;
  for (std::size_t i = 0; i < code.size(); ++i) {
    code[i] = getRandome(code[i]);
    const std::int32_t bytes = platform::SwapBytes(code[i]);
    std::memcpy(&key[4 * i], &bytes, 4);
  }
  data.setOffset(0);
  const std::span<std::uint8_t> bytes = data.buffer().first(std::size_t(data.length()));
  std::size_t at = 0;
  for (; at + key.size() <= bytes.size(); at += key.size()) {
    for (std::size_t i = 0; i < key.size(); ++i) bytes[at + i] ^= key[i];
  }
  for (std::size_t i = 0; at < bytes.size(); ++i, ++at) bytes[at] ^= key[i];
  return data;
}

void ErlConnect::sendErl(ByteBuffer& data, int encryption, int crc, int compress, int kv) {
  if (!_isConnectReady) return;
  const bool packed = compress == 1, checked = crc == 1 && !packed;
  const std::string pack = packed ? TolvekCore::ZIPUtil::Compress(data.Unread()) : std::string();
  const std::string_view body = packed ? pack : data.Unread();
  const std::size_t size = body.size() + (checked ? 4 : 0);
  if (size > MAX_BODY_LENGTH) {
    throw std::runtime_error(TypeName() + ", send, data overflow:" + std::to_string(size) + ", " +
                             TypeName());
  }

  sending_.clear();
  if (checked) sending_.writeInt(ChecksumUtil::Adler32(data));
  sending_.writeBytes(body);
  if (encryption == 1) encryptionCode(sending_, _sendChallengeCode);

  const int usual = std::exchange(flags_, (encryption == 1 ? kScrambled : 0) | (checked ? kChecksum : 0) |
                                              (packed ? kCompressed : 0) | (kv == 1 ? kKv : 0));
  send(sending_);
  flags_ = usual;
}

ByteBuffer& ErlConnect::createDataByHead(ByteBuffer& head) {
  frame_.clear();
  frame_.writeShort(head.length() + 1);
  frame_.writeByte(flags_);
  frame_.writeBytes(head.Unread());
  return frame_;
}

void ErlConnect::HandleFrames() {
  if (!_isConnectReady) return Shake();  // what follows waits until the callback has run
  while (const std::optional<int> flags = TakeFrame()) {
    // Only a monitor looks at the time.
    const auto now =
        NetMonitor::Impl ? platform::LocalTime(platform::UnixMilliseconds()) : platform::DateTime();
    parseMessage(*flags, receiveTemBuffer, cacheId++, now);
  }
}

void ErlConnect::Shake() {
  std::lock_guard lock(locker);
  if (received_.size() < 10) return;
  ByteBuffer hello(received_.substr(2, 8));
  received_.erase(0, 10);
  _sendChallengeCode = getPK(hello.readInt());
  _receiveChallengeCode = getPK(hello.readInt());
  _isConnectReady = true;
  ConnectManager::manager().MainThreadInvoke([self = platform::Ref<ErlConnect>(this)] {
    if (self && self->CallBack) self->CallBack();
    ConnectManager::manager().NetEvent->DispatchEvent(eQNNetEvent::ConnectSuccessComplete);
  });
}

std::optional<int> ErlConnect::TakeFrame() {
  std::lock_guard lock(locker);
  for (;;) {
    const std::string_view left = std::string_view(received_).substr(handled_);
    const std::size_t length =
        left.size() < 2 ? 0 : std::size_t(std::uint8_t(left[0]) << 8 | std::uint8_t(left[1]));
    if (left.size() < 2 + length) break;
    handled_ += 2 + length;
    if (length == 0) continue;  // an empty frame, without flags
    receiveTemBuffer.clear();
    receiveTemBuffer.writeBytes(left.substr(3, length - 1));
    return left[2];
  }
  received_.erase(0, std::exchange(handled_, 0));
  return std::nullopt;
}

void ErlConnect::parseMessage(int versionInfo, ByteBuffer& data, std::int64_t receiveId,
                              const platform::DateTime& receiveTime) {
  try {
    NetMonitor::BeforeHandleMessage(receiveId, data.length() + 1, receiveTime);
    if (versionInfo & kScrambled) encryptionCode(data, _receiveChallengeCode);
    if (versionInfo & kCompressed) TolvekCore::ZIPUtil::Decompress(data);
    if (versionInfo & kChecksum) {
      const std::int32_t sent = data.readInt(), now = ChecksumUtil::Adler32(data);
      if (sent != now) Log::LogFatal("crc is err,crcValue", sent, ",nowCrc=", now);  // handed on all the same
    }
    const platform::Shared<PortHandler> handler = portHandler;
    if (handler && handler->receive(*this, data, receiveId)) NetMonitor::AfterHandleMessage(receiveId, false);
  } catch (const std::exception& error) {
    Log::LogFatal(error);
  }
}

void ErlConnect::Dispose() {
  std::lock_guard lock(locker);
  Connect::Dispose();
  handled_ = 0;
}

std::string ErlConnect::toString() const {
  return "[_sendChallengeCode=Int32[],_receiveChallengeCode=Int32[]]";
}

DESCRIBE(KeyStreamSettings) { FIELDS(RAND_MASK, RAND_A, RAND_Q, RAND_M, addends); }
DESCRIBE(ErlConnect, Connect) {
  d.type.construct = nullptr;  // the factory opens them
  METHODS(isActive, close, toString);
}
