// A script asks for the network type, which the Java side's stand-in answers at once.
#include "benches/bench.h"
#include "platform/script/scripts.h"
#include "sdk/bridge/adapters.h"
#include "sdk/bridge/run_time.h"
#include "tests/support/sdk_world.h"

using namespace platform;

FIGURE("boot.sdk_command", "ns") {
  SdkWorld world;
  world.sdk.java.keepsCalls = false;
  const SdkAdapters adapters;
  SdkRunTime::Initialize(Make<TolvekSdk>());
  OpenScripts();
  RunScript(R"(
    local answered = 0
    local function count(cmd, content) if content == 'WIFI' then answered = answered + 1 end end
    function Ask()
      answered = 0
      for i = 1, 1000 do CS.SdkRunTime.Request(9904, '{}', count) end
      assert(answered == 1000)
    end)");
  const double time = Nanoseconds(FindScript<void()>("Ask"), 1000);
  CloseScripts();
  return time;
}
