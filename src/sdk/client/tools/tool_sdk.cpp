#include "sdk/client/tools/tool_sdk.h"

#include "sdk/client/android_channel.h"
#include "sdk/client/tools/tools_android.h"
#include "sdk/client/tools/tools_default.h"

namespace VandSpace {

void ToolSDK::Init() {
  toolSDK = CreateToolsAndroid();
  if (!VandUtils::HasNative()) toolSDK = CreateToolsDefault();
}

void ToolSDK::StartRecord(S serverHost, VoiceQuality quality, int duration) {
  const char* number = quality == VoiceQuality::Low ? "1" : quality == VoiceQuality::Middle ? "2" : "3";
  toolSDK->StartRecord(serverHost, number, duration);
}

}  // namespace VandSpace
