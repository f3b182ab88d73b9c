/*
 * Turns bodies into frames and received bytes back into bodies, with keys grown from the server's
 * two seeds. sendErl packs or checksums a body, scrambles it and leaves its flags for
 * createDataByHead. TakeFrames shakes hands first, then lets TakeFrame cut out one frame at a time
 * for parseMessage. Frames must be unscrambled in the order they were scrambled, or the two sides'
 * keys no longer match. TakeFrame holds locker only while it copies a frame out, so handlers run
 * without it.
 */
#include "net/erl_connect.h"

#include "base/methods.h"
#include "core/compression.h"
#include "core/log.h"
#include "net/connect_manager.h"
#include "net/link_settings.h"
#include "net/net_monitor.h"

using TolvekCore::ByteBuffer;
using TolvekCore::Log;
using TolvekCore::net::NetMonitor;

// Sums and products wrap, as they do at the server.
std::int32_t ErlConnect::getRandome(std::int32_t seed) {
  const LinkSettings& settings = LinkSettings::Get();
  const std::int32_t x = seed ^ settings.RAND_MASK;
  const std::int32_t k = x / settings.RAND_Q;
  // Unsigned, because signed overflow is undefined in C++. The result is A * x less k times M, and
  // M is added once if that is negative.
  const auto r = std::int32_t(std::uint32_t(settings.RAND_A) * std::uint32_t(x) -
                              std::uint32_t(settings.RAND_M) * std::uint32_t(k));
  return r < 0 ? std::int32_t(std::uint32_t(r) + std::uint32_t(settings.RAND_M)) : r;
}

ErlConnect::ChallengeCode ErlConnect::getPK(std::int32_t seed) {
  const std::vector<std::int32_t>& addends = LinkSettings::Get().addends;
  ChallengeCode code;
  // Each number is the seed of the next, so the order of the addends matters, and there must be at
  // least eight of them.
  for (std::size_t i = 0; i < code.size(); ++i)
    seed = code[i] = getRandome(std::int32_t(std::uint32_t(seed) + std::uint32_t(addends[i])));
  return code;
}

// Steps all eight numbers, then XORs their 32 bytes over the whole buffer in place. XOR undoes
// itself, so the same function scrambles and unscrambles, given equal codes. A body of 70 bytes
// takes two full rounds and then the first 6 key bytes. Even an empty body steps the code.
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
  for (; at + key.size() <= bytes.size(); at += key.size())
    for (std::size_t i = 0; i < key.size(); ++i) bytes[at + i] ^= key[i];
  for (std::size_t i = 0; at < bytes.size(); ++i, ++at) bytes[at] ^= key[i];
  return data;
}

void ErlConnect::sendErl(ByteBuffer& data, int encryption, int crc, int compress, int kv) {
  if (!_isConnectReady) return;
  // Compression wins: with both asked for, the body goes out without a checksum.
  const bool packed = compress == 1, checked = crc == 1 && !packed;
  const std::string pack = packed ? TolvekCore::ZIPUtil::Compress(data.Unread()) : std::string();
  const std::string_view body = packed ? pack : data.Unread();
  const std::size_t size = body.size() + (checked ? 4 : 0);
  // Must come before encryptionCode, which steps the key. With a checksum, 65530 bytes of message
  // just fit and 65531 throw.
  if (size > MAX_BODY_LENGTH) {
    throw std::runtime_error(TypeName() + ", send, data overflow:" + std::to_string(size) + ", " +
                             TypeName());
  }

  sending_.clear();
  if (checked) sending_.writeInt(ChecksumUtil::Adler32(data));
  sending_.writeBytes(body);
  if (encryption == 1) encryptionCode(sending_, _sendChallengeCode);

  flags_ = (encryption == 1 ? kScrambled : 0) | (checked ? kChecksum : 0) | (packed ? kCompressed : 0) |
           (kv == 1 ? kKv : 0);
  send(sending_);
}

ByteBuffer& ErlConnect::createDataByHead(ByteBuffer& head) {
  frame_.clear();
  // The length counts the flags byte too: a body of 65534 bytes gives 65535, the most that 2 bytes
  // can hold.
  frame_.writeShort(head.length() + 1);
  // Taking the flags also resets them, so a frame that doesn't come from sendErl goes out with the
  // usual ones.
  frame_.writeByte(std::exchange(flags_, kUsual));
  frame_.writeBytes(head.Unread());
  return frame_;
}

void ErlConnect::TakeFrames() {
  if (!_isConnectReady) return ShakeHands();  // later frames wait until the callback has run
  while (const std::optional<int> flags = TakeFrame()) {
    // Only a monitor looks at the time.
    const auto now =
        NetMonitor::Impl ? platform::LocalTime(platform::UnixMilliseconds()) : platform::DateTime();
    parseMessage(*flags, receiveTemBuffer, cacheId++, now);
  }
}

void ErlConnect::ShakeHands() {
  std::lock_guard lock(locker);
  // Nothing is taken until all 10 bytes are there; a later call tries again.
  if (received_.size() < 10) return;
  ByteBuffer hello(received_.substr(2, 8));
  received_.erase(0, 10);
  _sendChallengeCode = getPK(hello.readInt());
  _receiveChallengeCode = getPK(hello.readInt());
  _isConnectReady = true;
  ConnectManager::manager().MainThreadInvoke([self = platform::Ref<ErlConnect>(this)] {
    // The callback runs later, so the connection is checked again. The event is raised in either
    // case.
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
    // For the length bytes 0 and 5 a frame takes 7 bytes: the length, one byte of flags and 4 of
    // body. An incomplete frame stays for the next call.
    if (left.size() < 2 + length) break;
    handled_ += 2 + length;
    if (length == 0) continue;  // an empty frame, without flags
    receiveTemBuffer.clear();
    receiveTemBuffer.writeBytes(left.substr(3, length - 1));
    return left[2];
  }
  // Handled bytes are erased only once no complete frame is left, which saves moving the rest of
  // the string after each frame.
  received_.erase(0, std::exchange(handled_, 0));
  return std::nullopt;
}

void ErlConnect::parseMessage(int versionInfo, ByteBuffer& data, std::int64_t receiveId,
                              const platform::DateTime& receiveTime) {
  try {
    // First: each scrambled frame advances the key stream, however its handling ends.
    if (versionInfo & kScrambled) encryptionCode(data, _receiveChallengeCode);
    NetMonitor::BeforeHandleMessage(receiveId, data.length() + 1, receiveTime);
    if (versionInfo & kCompressed) TolvekCore::ZIPUtil::Decompress(data);
    if (versionInfo & kChecksum) {
      const std::int32_t sent = data.readInt(), now = ChecksumUtil::Adler32(data);
      if (sent != now) Log::LogFatal("crc is err,crcValue", sent, ",nowCrc=", now);  // handled all the same
    }
    // The copy keeps the handler alive while it runs, even if portHandler is replaced meanwhile.
    const platform::Shared<PortHandler> handler = portHandler;
    if (handler && handler->receive(*this, data, receiveId)) NetMonitor::AfterHandleMessage(receiveId, false);
  } catch (const std::exception& error) {
    // An error ends only this frame; TakeFrames goes on with the next.
    Log::LogFatal(error);
  }
}

void ErlConnect::Dispose() {
  std::lock_guard lock(locker);
  Connect::Dispose();
  // This is an offset into received_. Left beyond the end of a shorter string, it would make
  // substr throw in TakeFrame.
  handled_ = 0;
}

std::string ErlConnect::toString() const {
  return "[_sendChallengeCode=Int32[],_receiveChallengeCode=Int32[]]";
}

DESCRIBE(ErlConnect, Connect) {
  d.type.construct = nullptr;  // scripts can't construct one
  METHODS(close, toString);
  PROPERTY(isActive, isActive);
}
