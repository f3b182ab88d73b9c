// The base class of the adapters, which serve the SDK's numbered commands. An adapter also derives from an
// interface in bridge/records, and is registered with SDKProxy.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "base/any.h"
#include "platform/device/java.h"
#include "platform/scene/routine.h"

// Called in place of the activity's method `name`.
using SDKCommandBindHandler = platform::Delegate<std::string(
    std::string_view name, const std::vector<platform::JavaValue>& parameters)>;

namespace SDK {

class SDKAdapter : public platform::SharedObject {
 public:
  std::string Prefix;
  int initState = -1;
  std::vector<platform::Any> tempParameterList;
  static inline bool debug = false;  // turns DebugLog on; set from the launcher
  int weight = 100;  // the lightest is initialised and updated first

  virtual platform::Routine Initialize() { co_await platform::NextFrame(); }
  virtual void Init() {}
  virtual void Shutdown() {}
  virtual void Update() {}
  virtual void OnApplication() {}

  std::string Name() const { return ClassName(typeid(*this)); }
  static std::string ClassName(const std::type_info& type);  // "SDK.QNCommon"

  // Helpers for files. None throws; failures are logged, except a missing source.
  static bool SafeWriteAllText(const std::string& outFile, std::string_view text);
  static std::optional<std::string> SafeReadAllText(const std::string& inFile);
  static void CheckFileAndCreateDirWhenNeeded(const std::string& filePath);
  static platform::Routine CopyFileFromAssets(std::string srcFilename, std::string dstFilePath);

 protected:
  static void DebugLog(std::string_view log);
  void StartWatch();
  void StopWatch() const;  // logs the milliseconds since StartWatch
  static void BindCommand(std::string_view name, SDKCommandBindHandler handler);
  static void CommandCallback(std::string_view code, const platform::Text& json);

 private:
  double stopwatch = 0;  // seconds, at StartWatch
};

}  // namespace SDK
