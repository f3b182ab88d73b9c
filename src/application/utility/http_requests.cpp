/*
 * Sends HTTP requests as routines on the launcher and hands each answer to a callback. HttpRequest
 * and its siblings start a routine, which checks the drop flag, sends through Exchange and gives
 * the answer to DeliverText, or for bytes straight to the callback. Where an answer is recorded,
 * that comes before its callback. LoadTxt stands apart: it ignores the drop flag and the
 * recorders, and repeats until a try succeeds.
 */
#include "application/utility/http_requests.h"

#include <fmt/core.h>

#include "application/launcher.h"
#include "application/loading/global_dialog.h"
#include "application/utility/game_utility.h"
#include "base/hotfix.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/methods.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/device/http.h"

namespace GameUtility {

using platform::HttpAnswer, platform::LogKind, platform::LogMasked, platform::LogWarning, platform::Routine,
    platform::Ref, platform::Running, Secrets::Mask;

namespace {

// For the two GET routines with a callback for failures; LoadTxt sets no limit of its own.
constexpr double kGetSeconds = 10;

Ref<Running> Start(Routine request) { return Launcher::Instance()->StartRoutine(std::move(request)); }
bool IsDropped() { return Launcher::Instance()->IsDropSend; }

// Ending the routine while it waits ends the transfer.
Routine Exchange(platform::HttpRequest request, platform::Delegate<void(const HttpAnswer&)> answered) {
  // The routine's frame holds the call until the callback returns, so the answer stays valid
  // throughout.
  const platform::Shared<platform::HttpCall> call = platform::SendHttp(std::move(request));
  co_await platform::NextFrame();  // never answered within the call that asks, however fast the answer is
  co_await call;
  answered(call->Answer());
}

std::string ErrorWithWarning(const HttpAnswer& answer) {
  const std::string error = answer.Error();
  if (!error.empty()) LogMasked("COHttpRequest Error ==> " + error, LogKind::Warning);
  return error;
}

// The views passed on may end with this call, so a callback must copy the text it wants to keep.
void DeliverText(const HttpAnswer& answer, const HttpRequestCallBack& callback) {
  const std::string error = ErrorWithWarning(answer);
  if (recordHttpReceived) recordHttpReceived(error.empty() ? answer.body : std::string_view(""), error);
  if (callback) callback(error.empty(), error.empty() ? answer.body : error);
}

// Each header is added as soon as it is checked: for {"A":"1","B":2,"C":"3"} the request goes with
// A alone, and the warning names B.
void AddHeaders(platform::HttpRequest& request, std::string_view headerJson) {
  const auto warn = [](const std::string& why) { LogWarning("COHttpPostRequest is error : " + why); };
  platform::JsonTree headers;
  try {
    headers = platform::ParseJsonTree(headerJson);
  } catch (const std::exception&) {  // its text may quote a piece of a secret, where no mask can find it
    return warn("the headers are no JSON");
  }
  if (!headers.is_object()) return warn("the headers are no JSON object");
  for (const auto& [name, value] : headers.items()) {
    if (!value.is_string()) return warn("the header " + name + " is no text");
    request.headers.emplace_back(name, value.get<std::string>());
  }
}

}  // namespace

void HttpRequest(const std::string& url, HttpRequestCallBack callback) {
  HOTFIX(url, callback);
  LogMasked("HttpRequest : " + url, LogKind::Warning);
  if (recordHttpSent) recordHttpSent(url, "", "");
  Start(COHttpRequest(url, std::move(callback)));
}

// Parameters are taken by value because the routine outlives the call that makes it. The lambda
// may refer to them, as this frame waits until Exchange is done.
Routine COHttpRequest(std::string url, HttpRequestCallBack callback) {
  // A dropped request never calls back. The flag is read only before sending, so a later change
  // doesn't stop a transfer under way.
  if (IsDropped()) co_return;
  const std::int64_t sent = stopwatch().ElapsedMilliseconds();
  co_await Exchange({.url = url, .timeout = kGetSeconds}, [&](const HttpAnswer& answer) {
    // Taken before delivery to part the two times: sent at 1000, arrived at 1250 and delivered by
    // 1256 logs 250 and 6. The first includes the frame that Exchange waits, the second the
    // recorder and the callback.
    const std::int64_t arrived = stopwatch().ElapsedMilliseconds();
    DeliverText(answer, callback);
    LogMasked(fmt::format("请求Url耗时: {}/ms,逻辑处理耗时: {}/ms\n{}", arrived - sent,
                          stopwatch().ElapsedMilliseconds() - arrived, url),
              LogKind::Warning);
  });
}

void HttpBytesRequest(const std::string& url, HttpBytesRequestCallBack callback) {
  HOTFIX(url, callback);
  Start(COBytesHttpRequest(url, std::move(callback)));
}

Routine COBytesHttpRequest(std::string url, HttpBytesRequestCallBack callback) {
  if (IsDropped()) co_return;
  co_await Exchange({.url = url, .timeout = kGetSeconds}, [&](const HttpAnswer& answer) {
    const std::string error = ErrorWithWarning(answer);
    // On failure the data is empty, whatever the answer's body holds.
    if (callback) callback(error, error.empty() ? platform::Text(answer.body) : platform::Text());
  });
}

void HttpPostRequest(const std::string& url, std::string_view postData, std::string_view headerJson,
                     HttpRequestCallBack callback) {
  HOTFIX(url, postData, headerJson, callback);
  if (recordHttpSent) recordHttpSent(url, postData, headerJson);
  // The caller's views may end before the routine does, so it gets its own copies.
  Start(COHttpPostRequest(url, std::string(postData), std::string(headerJson), std::move(callback)));
}

Routine COHttpPostRequest(std::string url, std::string postData, std::string headerJson,
                          HttpRequestCallBack callback) {
  if (IsDropped()) co_return;
  platform::HttpRequest request{.url = url, .method = "POST", .body = std::move(postData)};
  if (!headerJson.empty()) AddHeaders(request, headerJson);
  co_await Exchange(std::move(request), [&](const HttpAnswer& answer) { DeliverText(answer, callback); });
}

Routine LoadTxt(std::string versionPath, platform::Delegate<void(std::string_view)> callback) {
  for (;;) {
    HttpAnswer answer;
    // The answer is carried out of the lambda, which is no routine and so can't await the dialog
    // below.
    co_await Exchange({.url = versionPath}, [&](const HttpAnswer& arrived) { answer = arrived; });
    if (answer.Error().empty()) {
      if (callback) callback(answer.body);
      co_return;
    }
    // Masked once, for both the log and the dialog.
    const std::string path = Mask(versionPath), error = Mask(answer.Error());
    platform::LogError(fmt::format("{0} error : {1}", path, error));
    const auto closed = std::make_shared<bool>();  // the dialog may outlive this routine
    GlobalDialog::ShowDialog("提示", "获取 version.txt error : " + error + " path : " + path, "取消", "重试",
                             [closed](int) { *closed = true; });
    // Each failure makes its own flag, so an earlier dialog can't end this wait.
    co_await platform::Until([&] { return *closed; });
  }
}

std::string EscapeURL(std::string_view text) {
  HOTFIX(text);
  return platform::EscapeForm(text);
}

std::string UnEscapeURL(std::string_view text) {
  HOTFIX(text);
  // Plus signs go first, so that an escaped plus survives: "a%2Bb+c" becomes "a%2Bb c", then "a+b
  // c". The other order would turn both into spaces.
  return platform::UnescapeUrl(TolvekCore::Replace(text, "+", " "));
}

// Called by scripts, a routine starts at once, and returns what they can stop.
DESCRIBE_NAMESPACE(GameUtility) {
  using platform::Text;
  FUNCTIONS(HttpRequest, HttpBytesRequest, EscapeURL, UnEscapeURL);
  METHOD("HttpPostRequest",
         [](const std::string& url, Text postData, Text headerJson, HttpRequestCallBack callback) {
           HttpPostRequest(url, postData, headerJson, callback);
         });
  // Scripts that start this routine pass by HttpRequest, and so its HOTFIX and its first log line
  // too.
  METHOD("COHttpRequest",
         [](std::string url, HttpRequestCallBack callback) { return Start(COHttpRequest(url, callback)); });
  METHOD("COBytesHttpRequest", [](std::string url, HttpBytesRequestCallBack callback) {
    return Start(COBytesHttpRequest(url, callback));
  });
}

}  // namespace GameUtility
