// A client for the files and folders of one FTP server, for developers' tools. Every call waits for the
// server. Paths are relative to the root address; an empty one where a path is needed, or a control character
// in one, throws std::invalid_argument. A failed request returns false if the result is a bool, else it
// throws platform::FtpError.
#pragma once

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/clock.h"
#include "platform/device/dormant/ftp.h"

namespace Engine::Ambrel {

class FTPClient {
 public:
  // One line of a listing as Unix servers write it. The client must outlive it.
  struct FileOrListDetail {
    FileOrListDetail(FTPClient& client, std::string relativePath,
                     std::string_view line);  // throws FtpError for any other line

    FTPClient* client;
    std::string relativePath;  // of the listed folder, with a slash at its end
    std::string Name;
    bool IsDirectory = false;
    std::string Permissions;  // of everybody else: "r-x"
    std::int64_t Size = 0;
    std::string LastModifedTime;  // as listed

    bool IsFile() const { return !IsDirectory; }
    std::string RelatviePath() const { return relativePath + Name; }
    std::string Url() const { return client->GetServerPath(RelatviePath()); }
    platform::DateTime GetLastModifedTime() const { return client->GetDateTimestamp(RelatviePath()); }
  };

  bool UseBinary = true, KeepAlive = false, EnableSsl = false, UsePassive = true;  // TLS only when passive
  std::optional<platform::FtpCredentials> Credentials;
  int Timeout = 5000, ReadWriteTimeout = 5000;  // milliseconds
  std::function<void(platform::FtpRequest&)> OnCreatedRequest;  // may change the request

  explicit FTPClient(std::string_view rootUrl);  // "ftp://host/base"
  FTPClient(std::string_view rootServer, std::string userName, std::string password);

  std::string GetServerPath(std::string_view relatvePath) const;  // escaped
  platform::FtpRequest CreateRequest(std::string server, platform::FtpMethod method) const;

  std::vector<std::string> ListDirectory(std::string_view relatvePath);
  std::vector<FileOrListDetail> ListDirectoryDetails(std::string_view relatvePath);
  bool ContainsDirectory(std::string_view relatvePath);
  bool MakeDirectory(std::string_view relativeDirectoryPath);  // also its parents; true also when it exists
  bool RemoveDirectory(std::string_view relativeDirectoryPath);  // with all that is in it

  platform::DateTime GetDateTimestamp(std::string_view relatvePath);  // in local time
  std::int64_t GetFileSize(std::string_view relatvePath);
  bool DeleteFile(std::string_view relativeFilePath);

  // Both make the file's folders. The stream is sent from its start.
  void UploadFile(const std::string& filePath, std::string_view fileRelatvePath);
  void UploadFile(std::istream& stream, std::string_view fileRelatvePath);
  // A failure leaves no file, not even an earlier one; in a stream it leaves what has come.
  bool DownloadFile(std::string_view relativeFilePath, std::string saveFilePath);
  bool DownloadFile(std::string_view relativeFilePath, std::ostream& saveStream);

 private:
  std::vector<std::string> List(std::string_view relatvePath, platform::FtpMethod method);
  platform::FtpAnswer Send(std::string_view path, platform::FtpMethod method,
                           std::ostream* received = nullptr);
  bool Succeeds(std::string_view path, platform::FtpMethod method, std::ostream* received = nullptr);

  std::string rootUrl;
  platform::FtpConnection connection_;
};

}  // namespace Engine::Ambrel
