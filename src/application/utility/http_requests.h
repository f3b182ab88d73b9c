// Plain GET and POST, answered on the main thread. Requests run on the launcher: they outlive the screen that
// made them, and a soft restart ends them unanswered. Launcher::IsDropSend drops them at once. Every callback
// may be empty. Secrets are masked in logs and records, not in what is sent and delivered.
#pragma once

#include <string>

#include "base/delegate.h"
#include "platform/scene/routine.h"

namespace GameUtility {

using HttpRequestCallBack = platform::Delegate<void(bool result, std::string_view data)>;  // body, or error
// `result` is "" when `data` is the body, else the error.
using HttpBytesRequestCallBack = platform::Delegate<void(std::string_view result, platform::Text data)>;

// A GET may take ten seconds, a POST any time. `headerJson`: an object of texts, or empty; at its first fault
// a warning is logged and the request goes with the headers before it.
void HttpRequest(const std::string& url, HttpRequestCallBack callback);
void HttpBytesRequest(const std::string& url, HttpBytesRequestCallBack callback);
void HttpPostRequest(const std::string& url, std::string_view postData, std::string_view headerJson,
                     HttpRequestCallBack callback);

// The same requests as routines to await, without recordHttpSent.
platform::Routine COHttpRequest(std::string url, HttpRequestCallBack callback);
platform::Routine COBytesHttpRequest(std::string url, HttpBytesRequestCallBack callback);
platform::Routine COHttpPostRequest(std::string url, std::string postData, std::string headerJson,
                                    HttpRequestCallBack callback);

// Never gives up: each failure shows the launcher's dialog, and either button tries again.
platform::Routine LoadTxt(std::string versionPath, platform::Delegate<void(std::string_view text)> callback);

std::string EscapeURL(std::string_view text);  // as in a form: a space is "+"
std::string UnEscapeURL(std::string_view text);

// For the SDK's traffic monitor, which masks what it is given. Binary requests aren't reported.
inline platform::Delegate<void(std::string_view url, std::string_view postData, std::string_view headerJson)>
    recordHttpSent;
inline platform::Delegate<void(std::string_view body, std::string_view error)> recordHttpReceived;

}  // namespace GameUtility
