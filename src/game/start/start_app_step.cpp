#include "game/start/start_app_step.h"

#include <fmt/core.h>

#include "application/utility/game_utility.h"
#include "base/log.h"
#include "game/main_object.h"
#include "game/start/start_up.h"
#include "platform/scene/templates.h"
#include "platform/script/time_limit.h"
#include "sdk/bridge/analytics_events.h"
#include "sdk/bridge/sdk_event.h"

using platform::LogInfo, platform::Until;

// Processor time for one call into the scripts: until their first screen is ready, and from then on.
static constexpr int kSecondsToStart = 60, kSecondsToPlay = 10;

platform::Routine StartAppStep::Execute() {
  LogInfo("初始化StartAppStep");
  SetProgress(.3f);
  platform::Instantiate(NeedBuiltInTemplate("Launcher/LauncherPrefab"))->name = "QirUIArea";
  SetTips(LauncherLoading::LauncherText("VS_32"));

  platform::SetScriptSeconds(kSecondsToStart);
  Stopwatch watch;
  const platform::Ref<Main> main = Main::Instance();
  main->Startup();
  LogInfo(fmt::format("Main.Instance.Startup() 执行时间 =>{0} ms", watch.ElapsedMilliseconds()));
  watch = {};
  SetProgress(.8f);

  co_await Until([main] { return main->LuaLoginSceneLoadindCompleted; });
  platform::SetScriptSeconds(kSecondsToPlay);
  LogInfo(fmt::format("等待LuaLoginSceneLoadindCompleted的时间 =>{0} ms", watch.ElapsedMilliseconds()));
  SetProgress(1);
  co_await Until([this] { return IsProgressFinish(); });
  GameUtility::QNPelloriBiSdk(SDKEventName::FinishLoadingRes);
  co_await platform::NextFrame();
}

void StartAppStep::OnComplete() { AppStartUp::Instance()->RemoveLoading(); }
