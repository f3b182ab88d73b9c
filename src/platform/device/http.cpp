#include "platform/device/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <optional>

#include "base/any_case.h"
#include "base/clock.h"
#include "base/log.h"

namespace platform {
namespace {

// A client with its open connections. Transfers borrow one each, the last used first, so that connections are
// used again.
struct Client {
  CURLM* transfers = curl_multi_init();
  CURL* handle = curl_easy_init();

  Client() = default;
  Client(const Client&) = delete;
  Client& operator=(const Client&) = delete;
  ~Client() {
    curl_easy_cleanup(handle);
    curl_multi_cleanup(transfers);
  }
};

class Clients {
 public:
  Clients() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    std::atexit(EndBackground);  // threads that have fetched must end before the TLS library does
  }

  std::unique_ptr<Client> Borrow() {
    std::lock_guard lock(mutex_);
    if (idle_.empty()) return std::make_unique<Client>();
    std::unique_ptr<Client> client = std::move(idle_.back());
    idle_.pop_back();
    return client;
  }
  void Return(std::unique_ptr<Client> client) {
    curl_easy_reset(client->handle);
    std::lock_guard lock(mutex_);
    idle_.push_back(std::move(client));
  }

 private:
  std::mutex mutex_;
  std::vector<std::unique_ptr<Client>> idle_;
};

Clients& TheClients() {
  static Clients& clients = *new Clients;  // outlives every thread
  return clients;
}

// The body's file: beside the real one until all is there.
class Draft {
 public:
  explicit Draft(std::string path) : path_(std::move(path)), file_(std::fopen(Beside().c_str(), "wb")) {}
  ~Draft() {
    if (file_) std::fclose(file_);
    if (!kept_) std::remove(Beside().c_str());
  }
  bool Write(std::string_view bytes) {
    return file_ && std::fwrite(bytes.data(), 1, bytes.size(), file_) == bytes.size();
  }
  bool Keep() {
    const bool written = file_ && std::fclose(std::exchange(file_, nullptr)) == 0;
    return kept_ = written && std::rename(Beside().c_str(), path_.c_str()) == 0;
  }

 private:
  std::string Beside() const { return path_ + ".part"; }

  std::string path_;
  std::FILE* file_;
  bool kept_ = false;
};

std::string_view Trim(std::string_view text) {
  const std::size_t from = std::min(text.find_first_not_of(" \t\r\n"), text.size());
  return text.substr(from, text.find_last_not_of(" \t\r\n") + 1 - from);
}

HttpFailure KindOf(CURLcode code) {
  if (code == CURLE_OPERATION_TIMEDOUT) return HttpFailure::TimedOut;
  return code == CURLE_PARTIAL_FILE ? HttpFailure::EndedEarly : HttpFailure::Other;
}

// One transfer from its first header to its end.
class Fetch {
 public:
  Fetch(const HttpRequest& request, HttpTransfer& transfer)
      : request_(request), transfer_(transfer), client_(TheClients().Borrow()) {}
  ~Fetch() {
    curl_slist_free_all(headers_);
    TheClients().Return(std::move(client_));
  }

  HttpAnswer Run() {
    Ask();
    Transfer();
    if (answer_.networkError.empty() && !began_) Begin();  // an answer without a body
    if (answer_.networkError.empty() && draft_ && !draft_->Keep()) CannotWrite();
    return std::move(answer_);
  }

 private:
  template <class T>
  void Set(CURLoption option, T value) {
    curl_easy_setopt(client_->handle, option, value);
  }

  void Ask() {
    // Addresses come as people write them, with spaces and any script.
    curl_url_set(address_.get(), CURLUPART_URL, request_.url.c_str(), CURLU_URLENCODE);
    Set(CURLOPT_CURLU, address_.get());
    Set(CURLOPT_PROTOCOLS_STR, request_.webOnly ? "http,https" : "http,https,file");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");  // no server sends us to our own files
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, 20L);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_BUFFERSIZE, 512L << 10);
    Set(CURLOPT_TIMEOUT_MS, long(request_.timeout * 1000));
    if (request_.from > 0 || request_.to >= 0) {
      range_ = std::to_string(request_.from) + "-" + (request_.to >= 0 ? std::to_string(request_.to) : "");
      Set(CURLOPT_RANGE, range_.c_str());
    }
    if (request_.method == "HEAD") {
      Set(CURLOPT_NOBODY, 1L);
    } else if (request_.method == "POST") {
      Set(CURLOPT_POST, 1L);
      Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request_.body.size()));
      Set(CURLOPT_POSTFIELDS, request_.body.data());
    }
    if (request_.http10) Set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_0));
    if (!request_.keepAlive) {
      Set(CURLOPT_FORBID_REUSE, 1L);
      headers_ = curl_slist_append(headers_, "Connection: close");
    }
    headers_ = curl_slist_append(headers_, "Expect:");  // a body goes at once, without asking first
    for (const auto& [name, value] : request_.headers) {
      if ((name + value).find_first_of("\r\n") != std::string::npos) {
        LogWarning("left out of a request, since it would become several headers: " + EscapeUrl(name));
        continue;
      }
      headers_ = curl_slist_append(headers_, (name + (value.empty() ? ";" : ": " + value)).c_str());
    }
    Set(CURLOPT_HTTPHEADER, headers_);

    Set(CURLOPT_ERRORBUFFER, why_);
    Set(
        CURLOPT_HEADERFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
          static_cast<Fetch*>(self)->Header({data, size});
          return size;
        });
    Set(CURLOPT_HEADERDATA, this);
    Set(
        CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
          return static_cast<Fetch*>(self)->Body({data, size}) ? size : 0;
        });
    Set(CURLOPT_WRITEDATA, this);
  }

  void Transfer() {
    const auto wake = [this] { curl_multi_wakeup(client_->transfers); };
    const std::stop_token aborted = transfer_.stop.get_token(), ends = BackgroundEnds();
    const std::stop_callback onAbort(aborted, wake), onEnd(ends, wake);

    curl_multi_add_handle(client_->transfers, client_->handle);
    int running = 1;
    double wait = 1;
    while (running && wait > 0 && !aborted.stop_requested() && !ends.stop_requested()) {
      if (curl_multi_perform(client_->transfers, &running) != CURLM_OK) break;
      wait = PatienceLeft();
      if (running && wait > 0) curl_multi_poll(client_->transfers, nullptr, 0, int(wait * 1000) + 1, nullptr);
    }
    int left;
    if (const CURLMsg* end = curl_multi_info_read(client_->transfers, &left); !end) {
      wait > 0 ? Refused() : Fail(HttpFailure::TimedOut, "Request timeout");
    } else if (const CURLcode code = end->data.result; code != CURLE_OK && answer_.networkError.empty()) {
      Fail(KindOf(code), *why_ ? why_ : curl_easy_strerror(code));
    }
    curl_multi_remove_handle(client_->transfers, client_->handle);
  }

  double PatienceLeft() {  // in seconds, one at most
    curl_off_t sent = 0;
    curl_easy_getinfo(client_->handle, CURLINFO_SIZE_UPLOAD_T, &sent);
    const std::int64_t moved = sent + transfer_.received + std::ssize(answer_.headers);
    const double now = SteadySeconds();
    if (std::exchange(moved_, moved) != moved) movedAt_ = now;
    const bool first = answer_.headers.empty() && request_.firstPatience > 0;
    const double patience = first ? request_.firstPatience : request_.patience;
    return patience > 0 ? std::min(movedAt_ + patience - now, 1.) : 1;
  }

  void Header(std::string_view line) {
    if (line.starts_with("HTTP/")) {  // of this answer or, after a redirection, of the next
      answer_.headers.clear();
      return;
    }
    const std::size_t colon = line.find(':');
    if (colon == line.npos) return;
    answer_.headers.emplace_back(Trim(line.substr(0, colon)), Trim(line.substr(colon + 1)));
  }

  bool Body(std::string_view piece) {
    if (!began_ && !Begin()) return false;
    transfer_.received += std::int64_t(piece.size());
    if (Failed() || (!request_.take && !draft_)) {
      answer_.body += piece;
      return true;
    }
    if (draft_ && !draft_->Write(piece)) return CannotWrite();
    return !request_.take || request_.take(piece) || Refused();
  }

  // The status and all headers are there.
  bool Begin() {
    began_ = true;
    long status = 0;
    curl_off_t length = -1;
    curl_easy_getinfo(client_->handle, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(client_->handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    answer_.status = int(status);
    transfer_.total = length;
    if (Failed()) return true;
    if (request_.begin && !request_.begin(answer_)) return Refused();
    if (!request_.file.empty()) draft_.emplace(request_.file);
    if (!request_.take && !draft_)
      answer_.body.reserve(std::size_t(std::clamp<curl_off_t>(length, 0, 64 << 20)));
    return true;
  }

  bool Failed() const { return answer_.status >= 300; }
  bool Fail(HttpFailure kind, std::string why) {
    answer_.failure = kind;
    answer_.networkError = std::move(why);
    return false;
  }
  bool Refused() { return Fail(HttpFailure::Aborted, "Request aborted"); }
  bool CannotWrite() { return Fail(HttpFailure::Other, "cannot write " + request_.file); }

  const HttpRequest& request_;
  HttpTransfer& transfer_;
  std::unique_ptr<Client> client_;
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> address_{curl_url(), &curl_url_cleanup};
  curl_slist* headers_ = nullptr;
  std::string range_;
  char why_[CURL_ERROR_SIZE] = "";
  HttpAnswer answer_;
  std::optional<Draft> draft_;
  bool began_ = false;
  std::int64_t moved_ = 0;  // grows with whatever goes either way
  double movedAt_ = SteadySeconds();
};

struct Awaited {
  Shared<HttpCall> call;
  Delegate<void(HttpCall&)> done;
};
std::vector<Awaited>& TheAwaited() {
  static std::vector<Awaited> awaited;
  return awaited;
}

}  // namespace

std::string_view HttpAnswer::Header(std::string_view name) const {
  const auto found =
      std::ranges::find_if(headers, [&](const auto& header) { return EqualsInAnyCase(header.first, name); });
  return found == headers.end() ? std::string_view() : found->second;
}

std::string HttpAnswer::Error() const {
  if (!networkError.empty() || status < 300) return networkError;
  return "HTTP " + std::to_string(status);
}

HttpAnswer FetchHttp(const HttpRequest& request, HttpTransfer& transfer) {
  return Fetch(request, transfer).Run();
}

HttpCall::HttpCall(HttpRequest request)
    : transfer_(std::make_shared<HttpTransfer>()),
      answer_(RunInBackground(
          [request = std::move(request), transfer = transfer_] { return FetchHttp(request, *transfer); })) {}

float HttpCall::Progress() const {
  if (IsDone()) return 1;
  const std::int64_t total = Total();
  return total > 0 ? float(double(Received()) / double(total)) : 0;
}

Shared<HttpCall> SendHttp(HttpRequest request, Delegate<void(HttpCall&)> done) {
  auto call = Make<HttpCall>(std::move(request));
  if (done) TheAwaited().push_back({call, std::move(done)});
  return call;
}

void PumpHttp() {
  std::vector<Awaited> finished;
  std::erase_if(TheAwaited(), [&](Awaited& one) {
    if (!one.call->IsDone()) return false;
    finished.push_back(std::move(one));
    return true;
  });
  for (const Awaited& one : finished) Guarded([&] { one.done(*one.call); });
}

std::string EscapeUrl(std::string_view text) {
  const std::unique_ptr<char, decltype(&curl_free)> escaped(
      curl_easy_escape(nullptr, text.data(), int(text.size())), &curl_free);
  return escaped && !text.empty() ? escaped.get() : "";
}

std::string EscapeForm(std::string_view text) {
  std::string escaped = EscapeUrl(text);
  for (std::size_t at = 0; (at = escaped.find("%20", at)) != escaped.npos;) escaped.replace(at, 3, "+");
  return escaped;
}

std::string UnescapeUrl(std::string_view text) {
  int size = 0;
  const std::unique_ptr<char, decltype(&curl_free)> plain(
      curl_easy_unescape(nullptr, text.data(), int(text.size()), &size), &curl_free);
  return plain && !text.empty() ? std::string(plain.get(), std::size_t(size)) : "";
}

}  // namespace platform
