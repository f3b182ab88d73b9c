// An FTP client: one command at a time, each waiting for the server's last reply. For one thread at a time.
#pragma once

#include <cstdint>
#include <iosfwd>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace platform {

struct FtpError : std::runtime_error {
  using runtime_error::runtime_error;
};

enum class FtpMethod { NLST, LIST, MDTM, SIZE, STOR, RETR, MKD, RMD, DELE };

struct FtpCredentials {
  std::string userName, password;
};

struct FtpRequest {
  std::string url;  // escaped; a folder to be listed ends in a slash
  FtpMethod method = FtpMethod::RETR;
  bool useBinary = true, keepAlive = false, usePassive = true;
  bool enableSsl = false;  // TLS on both connections, or no transfer
  std::optional<FtpCredentials> credentials;  // none: anonymous
  // Milliseconds, rounded up to seconds: `timeout` for connecting and for each reply, `readWriteTimeout` for
  // a transfer without a byte. Below 1: the library's defaults.
  int timeout = 0, readWriteTimeout = 0;
  std::int64_t contentLength = -1;  // bytes that STOR sends; -1: unknown
};

struct FtpAnswer {
  std::int64_t contentLength = -1;  // the answer to SIZE
  std::int64_t lastModified = -1;  // the answer to MDTM: milliseconds since 1970 in UTC
};

// Such a character would end a command, and could begin another.
bool HasControlCharacter(std::string_view text);

class FtpConnection {  // stays open after a request with `keepAlive`
 public:
  FtpConnection();
  ~FtpConnection();
  FtpConnection(const FtpConnection&) = delete;
  FtpConnection& operator=(const FtpConnection&) = delete;

  // Listings and RETR write to `received`; STOR reads `sent`. Throws FtpError.
  FtpAnswer Send(const FtpRequest& request, std::ostream* received = nullptr, std::istream* sent = nullptr);

 private:
  void* handle_;
};

}  // namespace platform
