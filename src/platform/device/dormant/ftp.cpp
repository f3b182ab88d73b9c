#include "platform/device/dormant/ftp.h"

#include <curl/curl.h>

#include <algorithm>
#include <istream>
#include <memory>
#include <ostream>

#include "base/trim.h"
#include "platform/device/http.h"

namespace platform {
namespace {

// No exception may pass through the library: a stream that throws counts as failed.
std::size_t Receive(char* bytes, std::size_t, std::size_t count, void* stream) try {
  return !stream || static_cast<std::ostream*>(stream)->write(bytes, std::streamsize(count)) ? count : 0;
} catch (...) {
  return 0;
}

std::size_t Give(char* bytes, std::size_t, std::size_t count, void* stream) {
  if (!stream) return 0;
  auto& in = *static_cast<std::istream*>(stream);
  try {
    in.read(bytes, std::streamsize(count));
  } catch (...) {
  }
  return in.bad() ? CURL_READFUNC_ABORT : std::size_t(in.gcount());
}

long WholeSeconds(int milliseconds) { return (std::max<long>(milliseconds, 0) + 999) / 1000; }

const char* CommandOnName(FtpMethod method) {
  if (method == FtpMethod::MKD) return "MKD ";
  if (method == FtpMethod::RMD) return "RMD ";
  return method == FtpMethod::DELE ? "DELE " : nullptr;
}

// Cuts the last name off `url`, and returns it unescaped.
std::string TakeName(std::string& url) {
  url = TrimEnd(url, '/');
  const std::size_t slash = url.rfind('/');
  if (slash == url.npos || slash < url.find("://") + 3) throw FtpError("the address names no file or folder");
  const std::string name = UnescapeUrl(url.substr(slash + 1));
  if (HasControlCharacter(name)) throw FtpError("a control character in a name");
  url.erase(slash + 1);
  return name;
}

void RequireTls(CURL* handle, const FtpRequest& request) {
  // On a data connection that it has accepted, the library skips the handshake and uploads in the clear.
  if (!request.usePassive) throw FtpError("TLS needs passive data connections");
  // Versions 7.87 and 7.88 of the library begin the data connection's handshake before they send the command.
  // Most servers wait with theirs; one that takes any early byte for a lost client transfers nothing.
  curl_easy_setopt(handle, CURLOPT_USE_SSL, long(CURLUSESSL_ALL));
  if (request.method != FtpMethod::STOR) return;
  // TLS 1.3 servers send tickets that the library never reads in an upload. Closing then resets the
  // connection, and the file loses its end.
  curl_easy_setopt(handle, CURLOPT_SSLVERSION, long(CURL_SSLVERSION_MAX_TLSv1_2));
  curl_easy_setopt(handle, CURLOPT_FRESH_CONNECT, 1L);  // a reused one would keep its TLS version
}

void SetConnection(CURL* handle, const FtpRequest& request) {
  const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
  set(CURLOPT_PROTOCOLS_STR, "ftp,ftps");
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // or a time-out waits for the name server
  set(CURLOPT_TRANSFERTEXT, long(!request.useBinary));
  set(CURLOPT_FORBID_REUSE, long(!request.keepAlive));
  if (const auto& login = request.credentials) {
    if (HasControlCharacter(login->userName + login->password))
      throw FtpError("a control character in the login");
    set(CURLOPT_USERNAME, login->userName.c_str());
    set(CURLOPT_PASSWORD, login->password.c_str());
  }
  if (request.enableSsl) RequireTls(handle, request);
  if (!request.usePassive) set(CURLOPT_FTPPORT, "-");
  set(CURLOPT_CONNECTTIMEOUT, WholeSeconds(request.timeout));
  set(CURLOPT_SERVER_RESPONSE_TIMEOUT, WholeSeconds(request.timeout));
  set(CURLOPT_ACCEPTTIMEOUT_MS, 1000 * WholeSeconds(request.timeout));
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, WholeSeconds(request.readWriteTimeout));
}

std::int64_t Told(CURL* handle, CURLINFO what, const char* name) {
  curl_off_t number = -1;
  curl_easy_getinfo(handle, what, &number);
  if (number < 0) throw FtpError(std::string("the server has not told the file's ") + name);
  return number;
}

}  // namespace

bool HasControlCharacter(std::string_view text) {
  return std::ranges::any_of(text, [](unsigned char c) { return c < ' ' || c == 127; });
}

FtpConnection::FtpConnection() : handle_(curl_easy_init()) {}
FtpConnection::~FtpConnection() { curl_easy_cleanup(handle_); }

FtpAnswer FtpConnection::Send(const FtpRequest& request, std::ostream* received, std::istream* sent) {
  using enum FtpMethod;
  const FtpMethod method = request.method;
  std::string url = request.url;
  std::unique_ptr<curl_slist, void (*)(curl_slist*)> command(nullptr, curl_slist_free_all);
  if (const char* verb = CommandOnName(method))
    command.reset(curl_slist_append(nullptr, (verb + TakeName(url)).c_str()));

  char why[CURL_ERROR_SIZE] = "";
  const std::unique_ptr<CURL, void (*)(CURL*)> forget(handle_, curl_easy_reset);  // resets the options below
  const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(handle_, option, value); };
  SetConnection(handle_, request);
  set(CURLOPT_ERRORBUFFER, why);
  set(CURLOPT_URL, url.c_str());
  set(CURLOPT_POSTQUOTE, command.get());  // runs in the folder that `url` names
  set(CURLOPT_DIRLISTONLY, long(method == NLST));
  set(CURLOPT_FILETIME, long(method == MDTM));
  set(CURLOPT_UPLOAD, long(method == STOR));
  set(CURLOPT_NOBODY, long(command || method == MDTM || method == SIZE));
  set(CURLOPT_INFILESIZE_LARGE, curl_off_t(request.contentLength));
  set(CURLOPT_WRITEFUNCTION, Receive);
  set(CURLOPT_WRITEDATA, received);
  set(CURLOPT_READFUNCTION, Give);
  set(CURLOPT_READDATA, sent);
  if (const CURLcode code = curl_easy_perform(handle_)) throw FtpError(*why ? why : curl_easy_strerror(code));

  FtpAnswer answer;
  if (method == SIZE) answer.contentLength = Told(handle_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, "size");
  if (method == MDTM) answer.lastModified = 1000 * Told(handle_, CURLINFO_FILETIME_T, "time");
  return answer;
}

}  // namespace platform
