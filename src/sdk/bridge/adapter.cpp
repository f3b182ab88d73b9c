/*
 * Gives the SDK's adapters their common helpers: readable class names, debug logs and timing,
 * commands passed on to SDKProxy, and file work. The file helpers tell of a failure by their
 * result or the log, so an adapter need not catch anything.
 */
#include "sdk/bridge/adapter.h"

#include <fmt/core.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/device/http.h"
#include "sdk/bridge/proxy.h"

using namespace platform;
namespace fs = std::filesystem;

namespace SDK {

std::string SDKAdapter::ClassName(const std::type_info& type) {
  // The inner call must come first: once "::" has become ".", the anonymous prefix would no longer
  // match. "SDK::QNCommon" becomes "SDK.QNCommon".
  return TolvekCore::Replace(TolvekCore::Replace(ReadableName(type), "(anonymous namespace)::", ""),
                             "::", ".");
}

void SDKAdapter::DebugLog(std::string_view log) {
  if (debug) LogMasked(log, LogKind::Warning);
}

void SDKAdapter::StartWatch() { stopwatch = SteadySeconds(); }

void SDKAdapter::StopWatch() const {
  // The cast drops fractions: 0.0129 seconds are logged as 12.
  DebugLog(fmt::format("{} : {}", Name(), std::int64_t((SteadySeconds() - stopwatch) * 1000)));
}

void SDKAdapter::BindCommand(std::string_view name, SDKCommandBindHandler handler) {
  SDKProxy::BindCommand(name, std::move(handler));
}

void SDKAdapter::CommandCallback(std::string_view code, const Text& json) {
  SDKProxy::CommandCallBack(code, json);
}

bool SDKAdapter::SafeWriteAllText(const std::string& outFile, std::string_view text) {
  if (outFile.empty()) return false;
  try {
    ReplaceFile(outFile, text);
    return true;
  } catch (const std::exception& error) {
    LogWarning(fmt::format("SafeWriteAllText failed! path = {} with err = {}", outFile, error.what()));
    return false;
  }
}

std::optional<std::string> SDKAdapter::SafeReadAllText(const std::string& inFile) {
  // The error_code keeps the test from throwing. A folder counts as missing too.
  if (std::error_code none; !fs::is_regular_file(inFile, none)) return std::nullopt;
  std::optional<std::string> text = ReadFile(inFile);
  if (!text)
    LogError(fmt::format("SafeReadAllText failed! path = {} with err = {}", inFile, std::strerror(errno)));
  return text;
}

void SDKAdapter::CheckFileAndCreateDirWhenNeeded(const std::string& filePath) {
  const fs::path folder = fs::path(filePath).parent_path();
  // A bare file name has an empty parent, and nothing to create.
  if (!folder.empty()) Guarded([&] { fs::create_directories(folder); });
}

// The strings are taken by value, because the coroutine still needs them after it has waited.
Routine SDKAdapter::CopyFileFromAssets(std::string srcFilename, std::string dstFilePath) {
  const std::string source = fs::absolute(GetFolders().packaged).string() + "/" + srcFilename;
  LogWarning(fmt::format("ifsResPath : {} & dstFilePath : {}", source, dstFilePath));
  // Escaping also encodes the slashes, which must be put back to separate folders.
  const std::string address = "file://" + TolvekCore::Replace(EscapeUrl(source), "%2F", "/");
  const Shared<HttpCall> call = SendHttp({.url = address});
  co_await call;
  // After a failed read the destination is left as it was.
  if (call->Answer().Error().empty()) SafeWriteAllText(dstFilePath, call->Answer().body);
}

}  // namespace SDK
