// HTTP and HTTPS, and files by their file:// address. The main thread sends a request, then polls it, awaits
// it or is called back; silent servers keep no worker busy. A background thread may also fetch and wait.
//   Shared<HttpCall> call = SendHttp({.url = address, .timeout = 10});
//   co_await call;
//   if (call->Answer().Error().empty()) Show(call->Answer().body);
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <stop_token>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/delegate.h"
#include "platform/device/background.h"

namespace platform {

enum class HttpFailure { None, Aborted, TimedOut, EndedEarly, Other };

struct HttpAnswer {
  std::string networkError;  // why no whole answer came; empty when one did, whatever its status
  HttpFailure failure = HttpFailure::None;  // the kind of `networkError`
  int status = 0;  // 0 when none came, and for files
  std::vector<std::pair<std::string, std::string>> headers;
  std::string body;  // more than 64 MB fail the request; of an error's body, 64 KB are kept

  std::string_view Header(std::string_view name) const;  // in any letter case; empty when absent
  std::string Error() const;  // `networkError`, or "HTTP 404" for such a status; empty when all went well
};

struct HttpRequest {
  using Headers = std::vector<std::pair<std::string, std::string>>;

  std::string url;
  std::string method = "GET";  // or HEAD, POST
  Headers headers;
  std::string body;
  // For the host of `url` alone. Where its server redirects us to another, these headers stay behind, and a
  // POST with `ownBody` fails. Another port is another host, and so is http after https.
  Headers ownHeaders;
  bool ownBody = false;
  std::int64_t from = 0, to = -1;  // first and last byte wanted; -1: to the end
  double timeout = 0;  // seconds for the whole request; 0: no limit
  double patience = 0;  // seconds without a byte; 0: no limit
  double firstPatience = 0;  // seconds without a byte before the answer begins; 0: as `patience`
  bool keepAlive = true;
  bool http10 = false;
  bool webOnly = false;  // refuses file://: for addresses that a server has chosen

  // Both run on the transfer's thread, and end it by returning false or throwing. An error status calls
  // neither. `begin` comes first, when status and headers are known; `take` gets the body piece by piece, in
  // place of `HttpAnswer::body`. With `take` the request has a thread of its own, so both may write and wait.
  // Without it, `begin` holds up other requests: there it only judges.
  std::function<bool(std::string_view)> take;
  std::function<bool(const HttpAnswer&)> begin;
};

// How far a transfer is, and the way to end it; for any thread.
struct HttpTransfer {
  std::atomic<std::int64_t> received = 0, total = -1;  // bytes of the body; -1: not known
  std::stop_source stop;
};

// Waits for the answer: for background threads. Never throws for what the network does.
HttpAnswer FetchHttp(const HttpRequest& request, HttpTransfer& transfer);

class HttpCall : public SharedObject {
 public:
  explicit HttpCall(HttpRequest request);
  ~HttpCall() override { Abort(); }

  bool IsDone() const { return answer_->IsDone(); }
  const HttpAnswer& Answer() const { return answer_->Result(); }  // waits for it
  std::int64_t Received() const { return transfer_->received; }
  std::int64_t Total() const { return transfer_->total; }
  float Progress() const;  // 0 to 1
  void Abort() { transfer_->stop.request_stop(); }  // it is done soon, with a network error

 private:
  std::shared_ptr<HttpTransfer> transfer_;
  Shared<Request<HttpAnswer>> answer_;
};

// `done` is called once by PumpHttp, also after Abort, and keeps the call alive until then. Without `done`,
// dropping the call aborts it.
Shared<HttpCall> SendHttp(HttpRequest request, Delegate<void(HttpCall&)> done = {});

void PumpHttp();  // main thread, once a frame

bool IsWebAddress(std::string_view url);  // it begins with http:// or https://, in any case
std::string EscapeUrl(std::string_view text);
std::string EscapeForm(std::string_view text);  // for a form: a space becomes "+"
std::string UnescapeUrl(std::string_view text);

}  // namespace platform
