#include "devtools/remote/capture/log_forwarding.h"

#include "application/utility/app_information.h"
#include "base/codec.h"
#include "platform/scene/scene.h"

using namespace RemoteNetDebug;

void RemoteDebug::Start() {
  if (platform::FindComponent<RemoteDebug>()) return;  // it has outlived a soft restart
  const auto object = platform::SceneObject::Create("RemoteDebug");
  object->KeepAcrossLoads();
  object->Add<RemoteDebug>();
}

void RemoteDebug::OnCreate() {
  const platform::EndPoint place{.address = {127, 0, 0, 1}, .port = Port};
  try {
    server_ = std::make_unique<platform::TcpListener>(place);
  } catch (const platform::SocketError& error) {  // the game is played without a viewer
    return platform::LogWarning(std::string("no log viewer can be served: ") + error.what());
  }
  AwaitViewer();
  listener_.emplace(
      [this](const platform::LogEntry& entry) {
        CaptureLogThread(entry.message, entry.stack, ToLogType(entry.kind));
      },
      platform::LogListener::On::LoggingThread);
}

void RemoteDebug::AwaitViewer() {
  auto link = std::make_unique<FramedLink>(unheard_, progress_);
  link->Start([this] { return server_->Accept(NetHelper::ThreadSleepTime / 1000.0); });
  const std::lock_guard lock(mutex_);
  transfer.swap(link);
}

void RemoteDebug::OnFrame() {
  unheard_.Clear();
  if (transfer && transfer->HadPeer() && !transfer->Connected()) AwaitViewer();
  if (HasViewer() == bool(GameUtility::logViewer)) return;
  GameUtility::logViewer = nullptr;
  if (HasViewer()) GameUtility::logViewer = {this, &RemoteDebug::OnEditorLine};
}

void RemoteDebug::OnEditorLine(platform::LogKind kind, std::string_view tag, std::string_view message,
                               std::string_view json) {
  std::string text = std::string(tag) + ": " + std::string(message);
  if (!json.empty()) text.append("\n").append(json);
  CaptureLogThread(text, "", ToLogType(kind));
}

void RemoteDebug::CaptureLogThread(std::string_view info, std::string_view stacktrace, LogType type) {
  const std::lock_guard lock(mutex_);
  if (!HasViewer()) return;
  const LogInfo line{LocalNow(), type, WithoutSecrets(info), WithoutSecrets(stacktrace)};
  transfer->Send(CMD::ConsoleLog, platform::ToBytes(line));
}

void RemoteDebug::OnDestroy() {
  GameUtility::logViewer = nullptr;
  listener_.reset();  // waits until no thread is inside the listener
  transfer.reset();
  server_.reset();
}

DESCRIBE(RemoteDebug, platform::Component) {}

namespace DebugPlus {

static void Hand(LogType type, std::string_view title, std::string_view json, std::string_view stackTrace,
                 std::string_view traceback) {
  if (!DebugCore::ReceveHandle) return;
  DebugCore::ReceveHandle({.jsonStr = std::string(json),
                           .title = std::string(title),
                           .logType = type,
                           .stackTrace = std::string(stackTrace),
                           .traceback = std::string(traceback)});
}

void DebugCore::Log(std::string_view title, std::string_view json, std::string_view stackTrace,
                    std::string_view traceback) {
  Hand(LogType::Log, title, json, stackTrace, traceback);
}

void DebugCore::LogWarning(std::string_view title, std::string_view json, std::string_view stackTrace,
                           std::string_view traceback) {
  Hand(LogType::Warning, title, json, stackTrace, traceback);
}

void DebugCore::LogError(std::string_view title, std::string_view json, std::string_view stackTrace,
                         std::string_view traceback) {
  Hand(LogType::Error, title, json, stackTrace, traceback);
}

DESCRIBE(DebugData) {
  FIELDS(jsonStr, title, timeData, logType, stackTrace, traceback);
  LOCALS(CollapseCounter);
  d.type.write = [](std::string& out, const void* record) {
    if (std::string& title = static_cast<const DebugData*>(record)->title; title.empty()) title = "Null";
    platform::WriteFields(out, platform::TypeOf<DebugData>(), record);
  };
}

}  // namespace DebugPlus

DESCRIBE(DebugSetting) {
  FIELDS(isSDK, isSKD, isShowSplash, isDebug, isHotUpdate, eSdkServerType, assetServerToken, isGuide);
}
