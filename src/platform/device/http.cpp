#include "platform/device/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <optional>

#include "base/any_case.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/secrets.h"
#include "base/trim.h"

namespace platform {
namespace {

constexpr std::size_t kMostKept = 64 << 20, kMostOfError = 64 << 10, kMostHeaders = 1 << 20;
constexpr double kLongestWait = 3600;  // seconds; events end the wait earlier

// Lends objects of the library, the last used first: they keep open connections, known names, TLS sessions.
class Shelf {
 public:
  explicit Shelf(void* (*make)()) : make_(make) {}

  class Loan {
   public:
    explicit Loan(Shelf& from) : from_(from), what_(from.Take()) {}
    ~Loan() { from_.Return(what_); }
    Loan(const Loan&) = delete;
    Loan& operator=(const Loan&) = delete;
    operator void*() const { return what_; }

   private:
    Shelf& from_;
    void* const what_;
  };

 private:
  void* Take() {
    std::lock_guard lock(mutex_);
    if (idle_.empty()) return make_();
    void* const last = idle_.back();
    idle_.pop_back();
    return last;
  }
  void Return(void* what) {
    std::lock_guard lock(mutex_);
    idle_.push_back(what);
  }

  void* (*const make_)();
  std::mutex mutex_;
  std::vector<void*> idle_;
};

struct Library {
  Shelf handles{curl_easy_init};  // one for each transfer
  Shelf lines{[] {  // each carries the transfers of one thread
    CURLM* const line = curl_multi_init();
    // A connection that hangs must take only one transfer with it.
    curl_multi_setopt(line, CURLMOPT_PIPELINING, long(CURLPIPE_NOTHING));
    // Each connection needs a few of the 1024 files that a phone lets us open. Further transfers wait their
    // turn, and a silent server holds up only its own.
    curl_multi_setopt(line, CURLMOPT_MAX_TOTAL_CONNECTIONS, 256L);
    curl_multi_setopt(line, CURLMOPT_MAX_HOST_CONNECTIONS, 64L);
    return line;
  }};

  Library() { curl_global_init(CURL_GLOBAL_DEFAULT); }
};

Library& TheLibrary() {
  static Library& library = *new Library;  // outlives every thread
  return library;
}

HttpFailure KindOf(CURLcode code) {
  if (code == CURLE_OPERATION_TIMEDOUT) return HttpFailure::TimedOut;
  return code == CURLE_PARTIAL_FILE ? HttpFailure::EndedEarly : HttpFailure::Other;
}

using Address = std::unique_ptr<CURLU, decltype(&curl_url_cleanup)>;

std::string PartOf(const Address& address, CURLUPart part) {
  char* text = nullptr;
  curl_url_get(address.get(), part, &text, CURLU_DEFAULT_PORT);
  const std::unique_ptr<char, decltype(&curl_free)> kept(text, &curl_free);
  return text ? text : "";
}

// Whether `redirection`, which may be relative, leads from `url` to the same host. Only on the way from http
// to https may the port change.
bool StaysAtHost(const char* url, const std::string& redirection) {
  const Address address(curl_url(), &curl_url_cleanup);
  curl_url_set(address.get(), CURLUPART_URL, url, 0);
  const std::string host = PartOf(address, CURLUPART_HOST), port = PartOf(address, CURLUPART_PORT),
                    scheme = PartOf(address, CURLUPART_SCHEME);
  if (curl_url_set(address.get(), CURLUPART_URL, redirection.c_str(), CURLU_URLENCODE | CURLU_ALLOW_SPACE))
    return false;
  const std::string next = PartOf(address, CURLUPART_SCHEME);
  return EqualsInAnyCase(PartOf(address, CURLUPART_HOST), host) &&
         (next == scheme ? PartOf(address, CURLUPART_PORT) == port : next == "https");
}

// One transfer, from request to answer. Used only on the thread that drives `line`.
class Fetch {
 public:
  Fetch(const HttpRequest& request, HttpTransfer& transfer, CURLM* line)
      : request_(request), transfer_(transfer), line_(line) {
    Ask();
    curl_multi_add_handle(line_, handle_);
  }
  ~Fetch() {
    curl_multi_remove_handle(line_, handle_);
    curl_easy_reset(handle_);
    curl_slist_free_all(allHeaders_);
  }
  Fetch(const Fetch&) = delete;
  Fetch& operator=(const Fetch&) = delete;

  bool HasEnded() const { return ended_; }
  HttpAnswer TakeAnswer() { return std::move(answer_); }

  // Returns how many seconds the transfer may still wait for an event: 0 once it has ended. Ends it when its
  // time is up or it was stopped.
  double Wait() {
    if (ended_) return 0;
    if (transfer_.stop.stop_requested() || BackgroundEnds().stop_requested())
      Refused();
    else if (const double left = std::min(TimeLeft(), PatienceLeft()); left > 0)
      return left;
    else
      Fail(HttpFailure::TimedOut, "Request timeout");
    ended_ = true;
    return 0;
  }

  // Lets all transfers of the line do what they can do now, and ends those that are complete.
  static void Move(CURLM* line) {
    int count;
    curl_multi_perform(line, &count);
    while (const CURLMsg* end = curl_multi_info_read(line, &count)) {
      Fetch* fetch;
      curl_easy_getinfo(end->easy_handle, CURLINFO_PRIVATE, &fetch);
      fetch->End(end->data.result);
    }
  }

 private:
  template <class T>
  void Set(CURLoption option, T value) {
    curl_easy_setopt(handle_, option, value);
  }

  void Ask() {
    Set(CURLOPT_PRIVATE, this);
    // Addresses come as people write them, with spaces and letters of any script.
    curl_url_set(address_.get(), CURLUPART_URL, request_.url.c_str(), CURLU_URLENCODE);
    Set(CURLOPT_CURLU, address_.get());
    Set(CURLOPT_PROTOCOLS_STR, request_.webOnly ? "http,https" : "http,https,file");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");  // no server sends us to our own files
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, 20L);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L);  // or whoever ends a transfer waits for the name server's answer
    Set(CURLOPT_BUFFERSIZE, 512L << 10);
    Set(CURLOPT_TCP_KEEPALIVE, 1L);  // else we wait for ever if the server gave up while we were offline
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
    Add(request_.headers, headers_);
    Add(request_.ownHeaders, allHeaders_);
    curl_slist** end = &allHeaders_;
    while (*end) end = &(*end)->next;
    *end = headers_;
    Set(CURLOPT_HTTPHEADER, allHeaders_);

    Set(CURLOPT_ERRORBUFFER, why_);
    Set(
        CURLOPT_HEADERFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
          return static_cast<Fetch*>(self)->Header({data, size}) ? size : 0;
        });
    Set(CURLOPT_HEADERDATA, this);
    Set(
        CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t size, void* self) {
          return static_cast<Fetch*>(self)->Body({data, size}) ? size : 0;
        });
    Set(CURLOPT_WRITEDATA, this);
  }

  static void Add(const HttpRequest::Headers& headers, curl_slist*& list) {
    for (const auto& [name, value] : headers) {
      if ((name + value).find_first_of("\r\n") != std::string::npos) {
        LogWarning("left out of a request, since it would become several headers: " + EscapeUrl(name));
        continue;
      }
      list = curl_slist_append(list, (name + (value.empty() ? ";" : ": " + value)).c_str());
    }
  }

  void End(CURLcode code) {
    ended_ = true;
    if (code != CURLE_OK && !cut_ && answer_.networkError.empty())
      Fail(KindOf(code), std::string("Network error: ") + (*why_ ? why_ : curl_easy_strerror(code)));
    if (answer_.networkError.empty() && !began_) Guard([&] { return Begin(); });  // an answer without a body
  }

  // Seconds for the whole request. The library's own limit begins only when there is a connection for it.
  double TimeLeft() const {
    return request_.timeout > 0 ? askedAt_ + request_.timeout - SteadySeconds() : kLongestWait;
  }

  double PatienceLeft() {
    curl_off_t sent = 0;
    curl_easy_getinfo(handle_, CURLINFO_SIZE_UPLOAD_T, &sent);
    const std::int64_t moved = sent + transfer_.received + std::int64_t(headerBytes_);
    const double now = SteadySeconds();
    if (std::exchange(moved_, moved) != moved) movedAt_ = now;
    const bool first = answer_.headers.empty() && request_.firstPatience > 0;
    const double patience = first ? request_.firstPatience : request_.patience;
    return patience > 0 ? movedAt_ + patience - now : kLongestWait;
  }

  // No exception may pass through the library.
  bool Guard(auto step) {
    try {
      return step();
    } catch (const std::exception& error) {
      return Fail(HttpFailure::Other, error.what());
    }
  }

  bool Header(std::string_view line) {
    return Guard([&] {
      if ((headerBytes_ += line.size()) > kMostHeaders) return TooLong();
      const std::size_t colon = line.find(':');
      if (line.starts_with("HTTP/")) {  // of this answer or, after a redirection, of the next
        answer_.headers.clear();
      } else if (colon != line.npos) {
        const auto& [name, value] = answer_.headers.emplace_back(TrimBlanks(line.substr(0, colon)),
                                                                 TrimBlanks(line.substr(colon + 1)));
        if (EqualsInAnyCase(name, "Location")) return Follow(value);
      }
      return true;
    });
  }

  // The library follows redirections by itself. To another host it must not take `ownHeaders` or an own body.
  bool Follow(const std::string& redirection) {
    long status = 0;
    const char* url = "";
    curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(handle_, CURLINFO_EFFECTIVE_URL, &url);
    if (status / 100 != 3 || StaysAtHost(url, redirection)) return true;
    Set(CURLOPT_HTTPHEADER, headers_);
    if (!request_.ownBody || request_.method != "POST") return true;
    LogMasked("A form is not sent on to another host: " + redirection, LogKind::Warning);
    return Fail(HttpFailure::Other, "Network error: redirected to another host");
  }

  bool Body(std::string_view piece) {
    return Guard([&] {
      if (!began_ && !Begin()) return false;
      transfer_.received += std::int64_t(piece.size());
      if (Failed()) return KeepOfError(piece);
      if (request_.take) return request_.take(piece) || Refused();
      if (answer_.body.size() + piece.size() > kMostKept) return TooLong();
      answer_.body += piece;
      return true;
    });
  }

  bool KeepOfError(std::string_view piece) {  // an error's body is for people: its beginning will do
    answer_.body += piece.substr(0, kMostOfError - answer_.body.size());
    cut_ = answer_.body.size() == kMostOfError;
    return !cut_;
  }

  // The status and all headers are there.
  bool Begin() {
    began_ = true;
    long status = 0;
    curl_off_t length = -1;
    curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(handle_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    answer_.status = int(status);
    transfer_.total = length;
    if (Failed()) return true;
    if (request_.begin && !request_.begin(answer_)) return Refused();
    if (request_.take) return true;
    if (length > curl_off_t(kMostKept)) return request_.method == "HEAD" || TooLong();
    answer_.body.reserve(std::size_t(std::max<curl_off_t>(length, 0)));
    return true;
  }

  bool Failed() const { return answer_.status >= 300; }
  bool Fail(HttpFailure kind, std::string why) {
    answer_.failure = kind;
    answer_.networkError = std::move(why);
    return false;
  }
  bool Refused() { return Fail(HttpFailure::Aborted, "Request aborted"); }
  bool TooLong() { return Fail(HttpFailure::Other, "the answer is too long"); }

  const HttpRequest& request_;
  HttpTransfer& transfer_;
  CURLM* const line_;
  const Shelf::Loan handle_{TheLibrary().handles};
  const Address address_{curl_url(), &curl_url_cleanup};
  curl_slist *headers_ = nullptr, *allHeaders_ = nullptr;  // `allHeaders_` begins with `ownHeaders`
  std::string range_;
  char why_[CURL_ERROR_SIZE] = "";
  HttpAnswer answer_;
  bool began_ = false, cut_ = false, ended_ = false;
  std::size_t headerBytes_ = 0;
  const double askedAt_ = SteadySeconds();
  std::int64_t moved_ = 0;  // bytes sent and received, as last counted
  double movedAt_ = askedAt_;
};

void Sleep(CURLM* line, double seconds) {  // until the line has work or is woken
  curl_multi_poll(line, nullptr, 0, int(seconds * 1000) + 1, nullptr);
}

// Drives what the main thread sends, side by side on one thread.
class Driver {
 public:
  static Driver& Get() {
    static Driver& driver = *new Driver;  // outlives every thread
    return driver;
  }

  std::shared_future<HttpAnswer> Send(HttpRequest request, std::shared_ptr<HttpTransfer> transfer) {
    auto sent = std::make_unique<Sent>(std::move(request), std::move(transfer));
    std::shared_future<HttpAnswer> answer = sent->answer.get_future();
    if (BackgroundEnds().stop_requested()) {
      sent->answer.set_value({.networkError = "Request aborted", .failure = HttpFailure::Aborted});
      return answer;
    }
    {
      const std::lock_guard lock(mutex_);
      new_.push_back(std::move(sent));
    }
    if (!std::exchange(runs_, true)) AddWaitingWork([this] { Run(); });
    Wake();
    return answer;
  }

 private:
  struct Sent {
    Sent(HttpRequest asked, std::shared_ptr<HttpTransfer> how)
        : request(std::move(asked)), transfer(std::move(how)) {}

    const HttpRequest request;
    const std::shared_ptr<HttpTransfer> transfer;
    std::promise<HttpAnswer> answer;
    const std::stop_callback<void (*)()> onAbort{transfer->stop.get_token(), [] { Get().Wake(); }};
    std::optional<Fetch> fetch;  // once it is under way
  };

  void Wake() { curl_multi_wakeup(line_); }

  void Run() {
    const std::stop_callback onEnd(BackgroundEnds(), [this] { Wake(); });
    std::vector<std::unique_ptr<Sent>> going;
    do {
      for (std::unique_ptr<Sent>& sent : TakeNew()) {
        sent->fetch.emplace(sent->request, *sent->transfer, line_);
        going.push_back(std::move(sent));
      }
      Fetch::Move(line_);
      double wait = kLongestWait;
      for (const auto& sent : going) wait = std::min(wait, sent->fetch->Wait());
      if (wait > 0) Sleep(line_, wait);
      std::erase_if(going, [](std::unique_ptr<Sent>& sent) {
        if (!sent->fetch->HasEnded()) return false;
        HttpAnswer answer = sent->fetch->TakeAnswer();
        std::promise<HttpAnswer> promise = std::move(sent->answer);
        sent = nullptr;  // first: a request that is done must not hold or call its callbacks any more
        promise.set_value(std::move(answer));
        return true;
      });
    } while (!going.empty() || !BackgroundEnds().stop_requested());
  }

  std::vector<std::unique_ptr<Sent>> TakeNew() {
    const std::lock_guard lock(mutex_);
    return std::exchange(new_, {});
  }

  const Shelf::Loan line_{TheLibrary().lines};
  bool runs_ = false;  // main thread only
  std::mutex mutex_;
  std::vector<std::unique_ptr<Sent>> new_;
};

// A request that would hold up the others gets a thread of its own: `take` may write and wait, and the
// library reads a file in one go.
Shared<Request<HttpAnswer>> Begin(HttpRequest request, std::shared_ptr<HttpTransfer> transfer) {
  if (!request.take && !request.url.starts_with("file:"))
    return Make<Request<HttpAnswer>>(Driver::Get().Send(std::move(request), std::move(transfer)));
  return RunInBackground([request = std::move(request), transfer] { return FetchHttp(request, *transfer); },
                         AddWaitingWork);
}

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
  const Shelf::Loan line(TheLibrary().lines);
  const auto wake = [&] { curl_multi_wakeup(line); };
  const std::stop_callback onAbort(transfer.stop.get_token(), wake), onEnd(BackgroundEnds(), wake);
  Fetch fetch(request, transfer, line);
  for (;;) {
    Fetch::Move(line);
    const double wait = fetch.Wait();
    if (fetch.HasEnded()) return fetch.TakeAnswer();
    Sleep(line, wait);
  }
}

HttpCall::HttpCall(HttpRequest request)
    : transfer_(std::make_shared<HttpTransfer>()), answer_(Begin(std::move(request), transfer_)) {}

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

bool IsWebAddress(std::string_view url) {
  const std::string_view scheme = url.substr(0, url.find("://"));
  return scheme.size() < url.size() && (EqualsInAnyCase(scheme, "http") || EqualsInAnyCase(scheme, "https"));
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
