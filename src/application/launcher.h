// The one component of the first scene, from which everything else is made. It carries the switches of a
// build, which are stored with that scene, and outlives every soft restart.
#pragma once

#include "application/languages.h"
#include "base/delegate.h"
#include "platform/scene/singleton.h"

struct SdkNormalPublishConfig;
struct SdkQnPublishConfig;
enum class eSdkServerType : int { drelleCenter };

// Versions and the device, for reports; what is absent here the scripts fill in.
struct AppInfo : platform::SharedObject {
  AppInfo();

  std::string AppVersoin, ResVersoin = "1.0.0.0", SvnVersoin = "0", DeviceId;
  platform::Text PhoneName, MemoryTotal, CarrierType, NetworkType, IMEI, idfv, IDFA, TolvekDeviceId, Platform,
      PhoneDeviceId;
  std::string OSVersion = "0", DeviceName, GraphicsDeviceName, GraphicsMemorySize, ProcessorCount,
              ProcessorFrequency, ProcessorType;
};

class Launcher : public OvoSingleton<Launcher> {
 public:
  enum class LogLevelShow : int {
    All,
    Debug,
    Info,
    Warning,
    Error,
    Off
  };  // names of Log::LogLevel, with other numbers
  enum class PublishTypeEnum : int {
    PUBLISH_INT,
    PUBLISH_PATCH,
    PUBLISH_RELEASE,
    PUBLISH_B2,
    PUBLISH_IOSAudit,
    PUBLISH_TEST
  };
  enum class PackageTypeEnum : int { Normal, CloudGame, CloudGameTry, Google };
  enum class eHotTypeEnum : int { None, BuitinHot, SkerraHot };
  enum class eSDKType : int { Normal, Kavrin, Tolvek };
  enum class eTargetPlatform : int { Windows, Android, Ios, WebGl };
  using OnKeyCodeHandle = platform::Delegate<void()>;

  Launcher();
  ~Launcher() override;

  // The edition
  PublishTypeEnum publishType = PublishTypeEnum::PUBLISH_INT;
  PackageTypeEnum packageType = PackageTypeEnum::Normal;
  eLocalizationCountryEnum LocalizationCountry = eLocalizationCountryEnum::Chinese;
  bool ShowSplash = false;

  // Assets and updates
  bool UseBundle = false, DownloadBackgroud = false, UseNativeShader = false;
  bool OpenHot = false, AssetServerHook = false, IsRemoveSeparatePackage = true;
  std::string AssetServer, AssetServerToken;

  // For developers
  bool isOpenDebugger = false, IsRemoteDebug = false, IsDropSend = false, isCapsuleBody = false;
  LogLevelShow LogLevel = LogLevelShow::All;

  // For the scripts alone
  bool IsNativeLua = true, isOpenAppStartDebug = true, UseEscPause = true, isNotch = false;
  bool IsTuoGuan = false, IsSDK = false, IsShowTeach = false, IsOpenRecharge = false, bShieldClose = false;
  bool TextBattleLog = false, IsReleaseServer = false, KavrinIsTest = false;
  bool IsDropRecv = false, LogFilter = false, playCG = false;
  platform::Shared<SdkNormalPublishConfig> sdkNormalPublishConfig;

  // Set while the game starts
  eSDKType CurrentSDKType = eSDKType::Normal;
  int TargetPlatform = 0;  // an eTargetPlatform; ask RunsOn
  eLanguageEnum currLanguageType = eLanguageEnum::Cn;
  eHotTypeEnum hotType = eHotTypeEnum::None;
  platform::Shared<SdkQnPublishConfig> sdkQnPublishConfig;  // null when publishType has none
  platform::Shared<AppInfo> appInfo;

  // Set by scripts
  OnKeyCodeHandle OnEscHandle, OnF1Handle;
  platform::Delegate<void(bool)> onApplicationFocusHandle;

  // Called when the launcher wakes, in each frame, and when it ends. The game fills them in.
  static inline platform::Delegate<void()> atWake, atFrame, atEnd;

  void Init() override;
  bool RunsOn(eTargetPlatform target) const { return TargetPlatform == int(target); }
  std::string GetCurrLanguageString() const;
  void GetPublishConfig();  // looks up sdkQnPublishConfig
  void SetHotType();  // by OpenHot
  void SetSdkServerType(eSdkServerType sdkServerType);  // throws without a publish configuration

  void OnFrame() override;
  void OnFocus(bool focused) override;
  void OnDestroy() override;
};
