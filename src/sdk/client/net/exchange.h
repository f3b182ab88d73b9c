// Sends requests and awaits answers for all of the SDK's HTTP clients. Callbacks may be empty, and what they
// throw is logged. The two routines call them in the next frame at the earliest.
#pragma once

#include <string>
#include <string_view>

#include "base/delegate.h"
#include "platform/scene/routine.h"

namespace platform {
class HttpCall;
struct HttpRequest;
}  // namespace platform

namespace VandSpace {

using TextCallback = platform::Delegate<void(std::string_view)>;

// Servers choose most of the addresses: throws for one that is not http or https.
platform::Shared<platform::HttpCall> SendToWeb(platform::HttpRequest request);
platform::Routine AwaitAnswer(platform::Shared<platform::HttpCall> call, TextCallback onBody,
                              TextCallback onError);

// Reads one of the game's own files, by path or address. `onText` gets "" if it can't be read.
platform::Routine ReadOwnFile(std::string path, TextCallback onText);

void Tell(const TextCallback& callback, std::string_view text);
void TellException(const TextCallback& onError, const std::exception& error);  // and logs it

}  // namespace VandSpace
