// The connection that the game uses. A frame is a length in 2 bytes, a byte of flags and the body. The body
// is a checksum and the message, or the message compressed, and all of it is scrambled with the next key of a
// stream. The server opens with 10 bytes: 2 without meaning, then the seeds of the key streams for what we
// send and for what we receive.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "base/clock.h"
#include "net/connect.h"

class ErlConnect : public Connect {
 public:
  enum Flag { kKv = 1, kCompressed = 2, kChecksum = 4, kScrambled = 8 };
  static constexpr int MAX_BODY_LENGTH = 65534;  // checksum included; a frame has no room for more

  bool isActive() const { return Active() && _isConnectReady; }

  // Sends a body; `encryption`, `crc`, `compress` and `kv` are 1 for yes. Does nothing before the server has
  // sent its seeds. A body that is too long throws and leaves the key stream as it was.
  void sendErl(TolvekCore::ByteBuffer& data, int encryption, int crc, int compress, int kv);
  TolvekCore::ByteBuffer& createDataByHead(TolvekCore::ByteBuffer& head) override;

  // Unscrambles, unpacks and checks a body by its flags, and passes it to the port handler. Logs errors.
  void parseMessage(int versionInfo, TolvekCore::ByteBuffer& data, std::int64_t receiveId,
                    const platform::DateTime& receiveTime);

  void Dispose() override;
  void close() { Dispose(); }
  std::string toString() const;  // without the keys

  // A key stream advances by one step for each scrambled frame, on both sides alike.
  using ChallengeCode = std::array<std::int32_t, 8>;
  static ChallengeCode getPK(std::int32_t seed);
  static std::int32_t getRandome(std::int32_t seed);
  static TolvekCore::ByteBuffer& encryptionCode(TolvekCore::ByteBuffer& data, ChallengeCode& code);

 protected:
  void TakeFrames() override;

 private:
  void ShakeHands();
  // Puts the body of the next complete frame into receiveTemBuffer and returns its flags.
  std::optional<int> TakeFrame();

  ChallengeCode _sendChallengeCode{}, _receiveChallengeCode{};
  bool _isConnectReady = false;
  static constexpr int kUsual = kKv | kChecksum | kScrambled;
  int flags_ = kUsual;  // of the next frame to be sent
  std::size_t handled_ = 0;  // how many bytes of `received_`
  static inline std::int64_t cacheId = 0;  // the next `receiveId`, over all connections
  TolvekCore::ByteBuffer sending_, receiveTemBuffer{30000};
};
