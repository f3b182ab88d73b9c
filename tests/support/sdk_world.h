// A world in which the SDK can run: the demo's resources, an English phone, and the stand-ins.
#pragma once

#include <thread>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/temporary_folder.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "platform/scene/app.h"
#include "sdk/client/lasting.h"
#include "standins/sdk_stand_in.h"

struct SdkWorld {
  SdkWorld() {
    platform::GetFolders() = {"demo", folder.Path(), folder.Path(), folder.Path()};
    platform::Preferences::Reload();
    platform::Device() = {.uniqueId = "d-1",
                          .model = "Phone",
                          .language = platform::SystemLanguage::English,
                          .reachability = platform::Reachability::LocalNetwork};
    platform::Requests() = {};
  }
  ~SdkWorld() { VandSpace::EndSdk(); }

  void RunFor(double seconds) { app.Run(int(seconds * 50 + .5), .02); }

  // Runs frames without game time until `done` returns true, for 20 seconds at most.
  template <class F>
  bool RunUntil(F done) {
    for (const double end = platform::SteadySeconds() + 20; !done() && platform::SteadySeconds() < end;) {
      app.Step(0);
      platform::PumpLog();
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return done();
  }

  std::string TakeCalls() {  // the latest calls of Java, one a line
    std::string lines;
    for (const std::string& call : std::exchange(sdk.java.calls, {}))
      lines += (lines.empty() ? "" : "\n") + call;
    return lines;
  }

  TemporaryFolder folder;
  platform::App app;
  HttpServer server;
  SdkStandIn sdk{server};
};
