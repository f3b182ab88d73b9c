#include "sdk/client/net/data_sdk.h"

#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "sdk/client/cache.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/tools/tool_sdk.h"

namespace VandSpace {
namespace {

// The shape that the server's operations share. A request's state lies in its callbacks, not in DataSDK.
struct Operation {
  std::string VandSDKUrls::* address;
  bool showLoading;
  int success, failure;

  void Get() const {
    const auto onSuc = [*this](std::string_view reply) { Report(VandNetworkBean::Parse(reply)); };
    const auto onError = [*this](std::string_view error) { ReportResult(failure, error); };
    VandNetwork::Instance()->DoGet(VandSDKUrls::Get().*address, onSuc, onError, showLoading, true);
  }
  void Report(const VandNetworkBean& reply) const {
    reply.IsSuccess() ? ReportResult(success, JsonOf(reply.Data)) : ReportResult(failure, reply.Msg);
  }
};

constexpr Operation kExtraData{&VandSDKUrls::Channel_Extra_Url, false, VandSDKCode::Get_Init_Extra_Data_Suc,
                               VandSDKCode::Get_Init_Extra_Data_Fail};

Dictionary AppInfo() {
  const platform::DeviceFacts& device = platform::Device();
  ToolSDK& tools = ToolSDK::GetInstance();
  return {{"device_id", device.uniqueId},
          {"device_name", device.name},
          {"device_type", device.deviceType},
          {"device_model", device.model},
          {"package_name", device.appIdentifier},
          {"app_name", device.productName},
          {"app_version", device.appVersion},
          {"app_hot_update_version", platform::Preferences::GetString("vand-local-hot-version")},
          {"channel_id", VandSDKCache::Get().channel_id},
          {"carrier_type", tools.GetCarrierType().View()},
          {"network_type", tools.GetNetworkType().View()},
          {"app_versionCode", std::to_string(tools.GetVersionCode())}};
}

}  // namespace

void DataSDK::GetInitExtraData() { kExtraData.Get(); }

void DataSDK::GetAppInfo() {
  std::string info;
  try {
    info = JsonOf(AppInfo());
  } catch (const std::exception& error) {
    return ReportResult(VandSDKCode::Get_App_Info_Fail, error.what());
  }
  ReportResult(VandSDKCode::Get_App_Info_Suc, info);
}

}  // namespace VandSpace
