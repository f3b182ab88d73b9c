#include "game/lifetime.h"

#include "application/application.h"
#include "application/launcher.h"
#include "application/utility/http_requests.h"
#include "assets/asseter_ex.h"
#include "assets/bundle/database.h"
#include "base/log.h"
#include "config/registry.h"
#include "devtools/remote/capture/log_files.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/tools/function_sampler.h"
#include "game/load_register.h"
#include "game/main_object.h"
#include "game/script/event_hooks.h"
#include "game/script/go_api.h"
#include "game/script/list_hooks.h"
#include "game/start/start_up.h"
#include "net/connect_manager.h"
#include "net/game_net_base.h"
#include "platform/motion/tween.h"
#include "platform/scene/time.h"
#include "platform/script/scripts.h"
#include "presentation/animation/animation_2d.h"
#include "presentation/animation/gpu_animation.h"
#include "presentation/animation/gpu_instancing.h"
#include "presentation/audio/audio_manager.h"
#include "presentation/graphics/graphics_manager.h"
#include "presentation/graphics/lights.h"
#include "presentation/pool/pool_item.h"
#include "presentation/pool/pool_manager.h"
#include "presentation/views/resources_manager.h"
#include "sdk/bridge/net_monitor.h"
#include "sdk/bridge/run_time.h"
#include "sdk/bridge/sdk_manager.h"
#include "ui/components/input/event_trigger_listener.h"
#include "ui/components/motion/root_tweener.h"
#include "ui/components/red_point_tree.h"
#include "ui/components/text/emoji_text.h"
#include "ui/framework/manager/ui_log.h"
#include "worldmap/mach_army.h"
#include "worldmap/map_tile_data_manager.h"
#include "worldmap/renderer/renderer_helper.h"

using RemoteNetDebug::NetRemoteConnect, RemoteNetDebug::RuntimeSaveToLocal;
using TolvekAmbrel::App::QNApplication, TolvekAmbrel::Audio::AudioManager;

namespace {

void RunEach(std::initializer_list<void (*)()> steps) {
  for (void (*const step)() : steps) platform::Guarded(step);
}

template <class Manager>
void End() {
  if constexpr (requires { Manager::Exists(); }) {  // makes no manager just to end it
    if (Manager::Exists()) Manager::Instance()->DestroySelf();
  } else {
    Manager::Instance().DestroySelf();
  }
}

void WakeWithLauncher() {
  RunEach({
      [] { RuntimeSaveToLocal::Instance()->Startup(); },
      [] { AppStartUp::Instance()->Startup(); },
  });
}

void EndWithLauncher() {
  NetRemoteConnect::CloseClient();
  NetRemoteConnect::CloseServer();
}

void StartWithApplication() {
  using namespace TolvekAmbrel::GUI::QirUI::Debug;
  RunEach({
      [] { UiLog::init(platform::Make<QNLoggerBridge>(), true); },
      [] {
        const auto application = QNApplication::Instance();
        if (!application->GetManager<AudioManager>()) application->AddManager(*AudioManager::Instance());
      },
  });
}

void ReleaseForScripts() {
  RunEach({
      [] {
        if (SdkRunTime::Sdk) SdkRunTime::Release();
      },
      LumoProfiler::FunctionSampler::Release,
      EventTriggerCsListener::Release,
      EventTriggerListener::Release,
      EmojiText::Release,
      LumoCall::GoApi::ReleaseAll,
  });
}

}  // namespace

void ConnectFloors() {
  // Long before the first loader: an update accepts only a database whose types can be created.
  Engine::Bundle::BundleDatabase::CreateCustomProcessor = Main::CreateCustomProcessor;
  Engine::Bundle::BundleDatabase::CreateCustomDecryptor = Main::CreateCustomDecryptor;
  Launcher::atWake = WakeWithLauncher;
  Launcher::atFrame = NetRemoteConnect::Update;
  Launcher::atEnd = EndWithLauncher;
  QNApplication::atStart = StartWithApplication;
  platform::releaseForScripts = ReleaseForScripts;
  AsseterEx::DespawnPooledItems = DisposablePoolItem::DespawnPooledItems;
  platform::RecyclingListView::onDestroyed = RecyclingListViewHelp::ReportEnd;
  platform::RecyclingGridView::onDestroyed = RecyclingGridViewHelp::ReportEnd;
  GameUtility::recordHttpSent = SDKNetMonitor::AddHttpSendRecord;
  GameUtility::recordHttpReceived = SDKNetMonitor::AddHttpRevRecord;
}

void EndManagers() {
  using namespace TolvekAmbrel;
  RunEach({
      TolvekCore::ConfigManager2::Reset,
      End<RazavOvudodaze2V::AnimationManager>,
      End<AudioManager>,
      [] {
        if (const auto graphics = Graphics::GraphicsManager::Instance()) graphics->DestroySelf();
      },
      End<QNApplication>,
      End<Main>,
      End<GPUAnim::GPUAnimManager>,
      End<GPUAnim::GPUAnimUtility>,
      End<Graphics::LightManager>,
      GameNetBase::Dispose,
      [] { DataAccess::getInstance().DestroySelf(); },
      [] { ConnectManager::manager().DestroySelf(); },
      End<Resource::ResourcesManager>,
      End<RedPointManager>,
      [] {
        if (SDKManager::Exists()) SDKManager::Inst()->OnDestroy();
      },
      End<MachArmyManager>,
      MapTileDataManager::Dispose,
      End<PoolManager>,
      platform::Tween::KillAll,
      TiledMapRendererHelper::Release,
      UIRootTweenerManager::Release,
      [] {
        if (platform::ScriptsAreOpen()) platform::CollectScriptGarbage();
      },
      // A battle that ends here calls no Exit, and scripts may have paused or hurried it.
      [] { platform::Time::SetScale(1); },
  });
}

void ReleaseAssets() {
  RunEach({
      Engine::Ambrel::Asseter::Release,
      [] { LoadRegister::instance->Release(); },
  });
}
