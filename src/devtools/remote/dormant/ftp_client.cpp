#include "devtools/remote/dormant/ftp_client.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/trim.h"
#include "core/text.h"
#include "platform/device/http.h"

namespace fs = std::filesystem;
using platform::FtpError, platform::FtpMethod, std::string_view;

namespace Engine::Ambrel {
namespace {

void Need(string_view path, const char* name) {
  if (path.empty()) throw std::invalid_argument(std::string("Value cannot be null: ") + name);
  if (platform::HasControlCharacter(path))
    throw std::invalid_argument(std::string("a control character in ") + name);
}

std::string AsDirectory(string_view path) { return std::string(path) + (path.ends_with('/') ? "" : "/"); }

string_view ParentOf(string_view path) {  // empty when there is none
  const std::size_t slash = path.rfind('/');
  return path.substr(0, slash == path.npos ? 0 : slash);
}

// ---- listings: "drwxr-xr-x 2 ftp ftp 4096 Mar 05 12:34 logs" ----

constexpr string_view kDigits = "0123456789", kBlanks = " \t";

// Takes the next word off `rest`; empty at its end.
string_view TakeWord(string_view& rest) {
  rest.remove_prefix(std::min(rest.find_first_not_of(kBlanks), rest.size()));
  const string_view word = rest.substr(0, rest.find_first_of(kBlanks));
  rest.remove_prefix(word.size());
  return word;
}

bool IsNumber(string_view word, std::size_t least = 1, std::size_t most = SIZE_MAX) {
  return word.size() >= least && word.size() <= most && word.find_first_not_of(kDigits) == word.npos;
}

bool IsTime(string_view word) {
  const std::size_t colon = word.find(':');
  return colon != word.npos && IsNumber(word.substr(0, colon), 1, 2) &&
         IsNumber(word.substr(colon + 1), 2, 2);
}

bool IsMode(string_view word) {
  return word.size() == 10 && string_view("dD-").find(word[0]) != word.npos &&
         word.find_first_not_of("rwxtRWXT-", 1) == word.npos;
}

// Size, month, day, year or time, and the name; false when `rest` doesn't begin with these.
bool ReadFromSize(string_view rest, FTPClient::FileOrListDetail& entry) {
  const string_view size = TakeWord(rest), month = TakeWord(rest), day = TakeWord(rest),
                    when = TakeWord(rest);
  const auto bytes = TolvekCore::ParseNumber<std::int64_t>(size);
  const std::size_t name = rest.find_first_not_of(kBlanks);
  if (!IsNumber(size) || !bytes || !IsNumber(day, 1, 2) || name == rest.npos) return false;
  if (IsTime(when))
    entry.LastModifedTime = std::string(month.data(), when.data()).append(" ").append(when);
  else if (IsNumber(when, 4, 4))
    entry.LastModifedTime = std::string(month.data(), rest.data()) + " ";
  else
    return false;
  entry.Size = *bytes;
  entry.Name = rest.substr(name);
  if (kBlanks.find(entry.Name.back()) != kBlanks.npos) entry.Name.pop_back();
  return true;
}

}  // namespace

FTPClient::FileOrListDetail::FileOrListDetail(FTPClient& client, std::string relativePath, string_view line)
    : client(&client), relativePath(std::move(relativePath)) {
  string_view rest = line;
  const string_view mode = TakeWord(rest), links = TakeWord(rest);
  bool fits = IsMode(mode) && IsNumber(links);
  while (fits && !ReadFromSize(rest, *this)) fits = !TakeWord(rest).empty();  // past owner and group, if any
  if (!fits) throw FtpError("no line of a listing: " + std::string(line));
  IsDirectory = mode[0] == 'd';
  Permissions = mode.substr(7);
}

// ---- requests ----

FTPClient::FTPClient(string_view rootUrl) : rootUrl(platform::TrimEnd(rootUrl, '/')) {
  if (!rootUrl.data()) Need(rootUrl, "rootUrl");
}

FTPClient::FTPClient(string_view rootServer, std::string userName, std::string password)
    : FTPClient(rootServer) {
  Credentials = {std::move(userName), std::move(password)};
}

std::string FTPClient::GetServerPath(string_view relatvePath) const {
  std::string address = rootUrl;
  if (relatvePath.empty()) return address;
  Need(relatvePath, "relatvePath");
  if (relatvePath.starts_with('/')) relatvePath.remove_prefix(1);
  for (const string_view step : TolvekCore::Split(relatvePath, "/"))
    address += "/" + platform::EscapeUrl(step);
  return address;
}

platform::FtpRequest FTPClient::CreateRequest(std::string server, FtpMethod method) const {
  platform::FtpRequest request{.url = std::move(server),
                               .method = method,
                               .useBinary = UseBinary,
                               .keepAlive = KeepAlive,
                               .usePassive = UsePassive,
                               .enableSsl = EnableSsl,
                               .credentials = Credentials,
                               .timeout = Timeout,
                               .readWriteTimeout = ReadWriteTimeout};
  if (OnCreatedRequest) OnCreatedRequest(request);
  return request;
}

platform::FtpAnswer FTPClient::Send(string_view path, FtpMethod method, std::ostream* received) {
  return connection_.Send(CreateRequest(GetServerPath(path), method), received);
}

bool FTPClient::Succeeds(string_view path, FtpMethod method, std::ostream* received) {
  try {
    Send(path, method, received);
    return true;
  } catch (const FtpError&) {
    return false;
  }
}

// ---- folders ----

std::vector<std::string> FTPClient::List(string_view relatvePath, FtpMethod method) {
  std::stringstream listing;
  Send(AsDirectory(relatvePath), method, &listing);
  std::vector<std::string> lines;
  for (std::string line; std::getline(listing, line);) {
    if (line.ends_with('\r')) line.pop_back();
    if (!line.empty()) lines.push_back(line);
  }
  return lines;
}

std::vector<std::string> FTPClient::ListDirectory(string_view relatvePath) {
  return List(relatvePath, FtpMethod::NLST);
}

std::vector<FTPClient::FileOrListDetail> FTPClient::ListDirectoryDetails(string_view relatvePath) {
  std::vector<FileOrListDetail> entries;
  for (const std::string& line : List(relatvePath, FtpMethod::LIST))
    entries.emplace_back(*this, AsDirectory(relatvePath), line);
  return entries;
}

bool FTPClient::ContainsDirectory(string_view relatvePath) {
  return Succeeds(AsDirectory(relatvePath), FtpMethod::NLST);
}

bool FTPClient::MakeDirectory(string_view relativeDirectoryPath) {
  Need(relativeDirectoryPath, "relativeDirectoryPath");
  string_view path = platform::TrimEnd(relativeDirectoryPath, '/');
  while (path.starts_with('/')) path.remove_prefix(1);
  if (ContainsDirectory(path)) return true;
  if (const string_view parent = ParentOf(path); !parent.empty() && !MakeDirectory(parent)) return false;
  return Succeeds(path, FtpMethod::MKD);
}

bool FTPClient::RemoveDirectory(string_view relativeDirectoryPath) {
  Need(relativeDirectoryPath, "relativeDirectoryPath");
  try {
    for (const FileOrListDetail& entry : ListDirectoryDetails(relativeDirectoryPath)) {
      if (entry.Name == "." || entry.Name == "..") continue;
      entry.IsDirectory ? RemoveDirectory(entry.RelatviePath()) : DeleteFile(entry.RelatviePath());
    }
  } catch (const std::exception&) {  // also for a listed name with a control character
    return false;
  }
  return Succeeds(relativeDirectoryPath, FtpMethod::RMD);
}

// ---- files ----

platform::DateTime FTPClient::GetDateTimestamp(string_view relatvePath) {
  return platform::LocalTime(Send(relatvePath, FtpMethod::MDTM).lastModified);
}

std::int64_t FTPClient::GetFileSize(string_view relatvePath) {
  return Send(relatvePath, FtpMethod::SIZE).contentLength;
}

bool FTPClient::DeleteFile(string_view relativeFilePath) {
  Need(relativeFilePath, "relativeFilePath");
  return Succeeds(relativeFilePath, FtpMethod::DELE);
}

void FTPClient::UploadFile(const std::string& filePath, string_view fileRelatvePath) {
  std::ifstream file(filePath, std::ios::binary);
  if (!file) throw std::runtime_error("cannot read " + filePath);
  UploadFile(file, fileRelatvePath);
}

void FTPClient::UploadFile(std::istream& stream, string_view fileRelatvePath) {
  Need(fileRelatvePath, "fileRelatvePath");
  if (const string_view folder = ParentOf(fileRelatvePath); !folder.empty() && !MakeDirectory(folder))
    throw FtpError("Create folder failed:" + GetServerPath(folder));
  platform::FtpRequest request = CreateRequest(GetServerPath(fileRelatvePath), FtpMethod::STOR);
  stream.clear();
  request.contentLength = stream.seekg(0, std::ios::end).tellg();
  if (!stream.seekg(0)) throw std::invalid_argument("the stream cannot go back to its start");
  connection_.Send(request, nullptr, &stream);
}

bool FTPClient::DownloadFile(string_view relativeFilePath, std::ostream& saveStream) {
  Need(relativeFilePath, "relativeFilePath");
  return Succeeds(relativeFilePath, FtpMethod::RETR, &saveStream) && saveStream.flush();
}

bool FTPClient::DownloadFile(string_view relativeFilePath, std::string saveFilePath) {
  Need(relativeFilePath, "relativeFilePath");
  saveFilePath = TolvekCore::Replace(saveFilePath, "\\", "/");
  if (const string_view folder = ParentOf(saveFilePath); !folder.empty()) fs::create_directories(folder);
  if (fs::is_regular_file(saveFilePath)) fs::remove(saveFilePath);
  std::ofstream file(saveFilePath, std::ios::binary);
  if (!file) throw std::runtime_error("cannot write " + saveFilePath);
  const bool whole = DownloadFile(relativeFilePath, file);
  file.close();
  if (!whole) fs::remove(saveFilePath);
  return whole;
}

}  // namespace Engine::Ambrel
