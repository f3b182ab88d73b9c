// FTP, one command at a time. Each waits for the server's last reply. For one thread at a time. Only
// FTPClient, a tool, uses it.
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
  std::string url;  // escaped; to be listed, it ends in a slash
  FtpMethod method = FtpMethod::RETR;
  bool useBinary = true, keepAlive = false, usePassive = true;
  bool enableSsl = false;  // TLS on both connections, or no transfer
  std::optional<FtpCredentials> credentials;  // none: anonymous
  // Milliseconds, counted in whole seconds, for the connection and each reply, and without a byte of data.
  // Below 1: no limit of ours.
  int timeout = 0, readWriteTimeout = 0;
  std::int64_t contentLength = -1;  // of what STOR sends, where it is known
};

struct FtpAnswer {
  std::int64_t contentLength = -1;  // to SIZE
  std::int64_t lastModified = -1;  // to MDTM: milliseconds since 1970 in UTC
};

// What would end a command and could begin another.
bool HasControlCharacter(std::string_view text);

class FtpConnection {  // stays open between requests that ask for it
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
