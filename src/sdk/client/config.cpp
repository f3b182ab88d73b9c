#include "sdk/client/config.h"

#include "base/json.h"
#include "platform/device/packaged_files.h"

namespace VandSpace {

SdkSettings SdkSettings::Read() {
  return platform::FromJson<SdkSettings>(platform::PackagedFiles("settings").Load("sdk.json").value_or("{}"));
}

DESCRIBE(SdkSettings) { FIELDS(developmentCenter, center); }

}  // namespace VandSpace
