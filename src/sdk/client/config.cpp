#include "sdk/client/config.h"

#include "base/json.h"
#include "platform/device/packaged_files.h"

using namespace platform;

namespace VandSpace {

SdkSettings& SdkSettings::Get() {
  struct Packaged {
    SdkSettings settings = FromJson<SdkSettings>(PackagedFiles("settings").Load("sdk.json").value_or("{}"));
  };
  return Lasting<Packaged>().settings;
}

void SdkSettings::MoveTo(std::string_view origin) {
  for (std::string* address : {&developmentCenter, &center, &accountUrl, &payUrl})
    address->replace(0, address->find('/', sizeof "https://"), origin);
}

DESCRIBE(SdkSettings) {
  FIELDS(developmentCenter, center, realNameKey, accountUrl, payUrl, accountKey, savedLoginKey);
}

}  // namespace VandSpace
