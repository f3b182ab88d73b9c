#include "application/launcher.h"

#include "application/game_system_config.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "platform/scene/scripted_singleton.h"

using TolvekCore::ToText;

AppInfo::AppInfo() {
  const platform::DeviceFacts& device = platform::Device();
  AppVersoin = device.appVersion;
  DeviceId = device.uniqueId;
  DeviceName = device.name;
  GraphicsDeviceName = device.graphicsName;
  GraphicsMemorySize = ToText(device.graphicsMegabytes);
  ProcessorCount = ToText(device.processorCount);
  ProcessorFrequency = ToText(device.processorMegahertz);
  ProcessorType = device.processorType;
}

Launcher::Launcher() = default;
Launcher::~Launcher() = default;

void Launcher::Init() {
  HOTFIX(this);
  CurrentSDKType = eSDKType::Tolvek;
  platform::LogInfo("当前SDK类型 => " + ToText(CurrentSDKType));
  TargetPlatform = int(eTargetPlatform::Android);
  platform::LogInfo("目标平台" + ToText(eTargetPlatform(TargetPlatform)));
  appInfo = platform::Make<AppInfo>();
  if (atWake) atWake();
}

void Launcher::OnFrame() {
  if (atFrame) atFrame();
}

void Launcher::OnFocus(bool focused) {
  if (onApplicationFocusHandle) onApplicationFocusHandle(focused);
}

void Launcher::OnDestroy() {
  const bool isCopy = Exists() && mInstance != this;  // from a scene that was loaded again
  if (!isCopy && atEnd) atEnd();
}

std::string Launcher::GetCurrLanguageString() const {
  HOTFIX(this);
  return LocalizationUtility::GetCurrLanguageString(LocalizationCountry, currLanguageType);
}

void Launcher::GetPublishConfig() {
  HOTFIX(this);
  sdkQnPublishConfig = GameSystemConfig::GetQnSdkPublishConfig(publishType);
}

void Launcher::SetHotType() {
  HOTFIX(this);
  hotType = OpenHot ? eHotTypeEnum::BuitinHot : eHotTypeEnum::None;
}

void Launcher::SetSdkServerType(eSdkServerType sdkServerType) {
  HOTFIX(this, sdkServerType);
  sdkQnPublishConfig->sdkServerType = sdkServerType;
}

DESCRIBE_ENUM(eSdkServerType, drelleCenter)
DESCRIBE_ENUM(Launcher::LogLevelShow, All, Debug, Info, Warning, Error, Off)
DESCRIBE_ENUM(Launcher::PublishTypeEnum, PUBLISH_INT, PUBLISH_PATCH, PUBLISH_RELEASE, PUBLISH_B2,
              PUBLISH_IOSAudit, PUBLISH_TEST)
DESCRIBE_ENUM(Launcher::PackageTypeEnum, Normal, CloudGame, CloudGameTry, Google)
DESCRIBE_ENUM(Launcher::eHotTypeEnum, None, BuitinHot, SkerraHot)
DESCRIBE_ENUM(Launcher::eSDKType, Normal, Kavrin, Tolvek)
DESCRIBE_ENUM(Launcher::eTargetPlatform, Windows, Android, Ios, WebGl)

DESCRIBE(AppInfo, platform::SharedObject) {
  FIELDS(AppVersoin, ResVersoin, SvnVersoin, DeviceId, PhoneName, MemoryTotal, CarrierType, NetworkType, IMEI,
         idfv, IDFA, TolvekDeviceId, Platform, PhoneDeviceId, OSVersion, DeviceName, GraphicsDeviceName,
         GraphicsMemorySize, ProcessorCount, ProcessorFrequency, ProcessorType);
  CONSTRUCTORS(());
}

DESCRIBE(Launcher, platform::Component) {
  DescribeSingleton(d);
  FIELDS(publishType, packageType, LocalizationCountry, ShowSplash, UseBundle, DownloadBackgroud,
         UseNativeShader, OpenHot, AssetServerHook, IsRemoveSeparatePackage, AssetServer, AssetServerToken,
         isOpenDebugger, IsRemoteDebug, IsDropSend, isCapsuleBody, LogLevel, IsNativeLua, isOpenAppStartDebug,
         UseEscPause, isNotch, IsTuoGuan, IsSDK, IsShowTeach, IsOpenRecharge, bShieldClose, TextBattleLog,
         IsReleaseServer, KavrinIsTest, IsDropRecv, LogFilter, playCG, currLanguageType, hotType);
  LOCALS(sdkNormalPublishConfig, CurrentSDKType, TargetPlatform, sdkQnPublishConfig, appInfo, OnEscHandle,
         OnF1Handle, onApplicationFocusHandle);
  METHODS(GetCurrLanguageString, GetPublishConfig, SetHotType, SetSdkServerType);
}
