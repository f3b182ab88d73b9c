#include "standins/sdk_service.h"

#include "core/text.h"

constexpr char kRoute[] = "/api/";

void SdkService::Start() {
  server_.Route(kRoute, [this](const HttpServer::Request& request) { return Answer(request); });
}

void SdkService::Stop() { server_.Unroute(kRoute); }

void SdkService::SetExtraData(std::string json) {
  const auto paused = server_.Pause();
  extraData_ = std::move(json);
}

HttpServer::Reply SdkService::Answer(const HttpServer::Request& request) const {
  const auto parts = TolvekCore::Split(request.path, "/");  // /api/p1001/channel_extra/o_system/android
  if (parts.size() != 6 || parts[3] != "channel_extra") return {.status = 404};
  return {.headers = {{"Content-Type", "application/json"}},
          .body = R"({"status":1,"msg":"ok","data":)" + extraData_ + "}"};
}
