#include "sdk/client/net/exchange.h"

#include <filesystem>
#include <stdexcept>

#include "base/log.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/device/http.h"

using namespace platform;

namespace VandSpace {

Shared<HttpCall> SendToWeb(HttpRequest request) {
  if (!IsWebAddress(request.url))
    throw std::invalid_argument("not an http or https address: " + Secrets::Mask(request.url));
  request.webOnly = true;
  return SendHttp(std::move(request));
}

Routine AwaitAnswer(Shared<HttpCall> call, TextCallback onBody, TextCallback onError) {
  co_await NextFrame();
  co_await call;
  const std::string error = call->Answer().Error();
  error.empty() ? Tell(onBody, call->Answer().body) : Tell(onError, error);
}

Routine ReadOwnFile(std::string path, TextCallback onText) {
  if (path.find("://") == path.npos)
    path = "file://" +
           TolvekCore::Replace(EscapeUrl((std::filesystem::current_path() / path).string()), "%2F", "/");
  const Shared<HttpCall> call = SendHttp({.url = path});
  co_await AwaitAnswer(call, onText, [onText](std::string_view) { Tell(onText, ""); });
}

void Tell(const TextCallback& callback, std::string_view text) {
  if (callback) Guarded([&] { callback(text); });
}

void TellException(const TextCallback& onError, const std::exception& error) {
  LogMasked(error.what(), LogKind::Error);
  Tell(onError, error.what());
}

}  // namespace VandSpace
