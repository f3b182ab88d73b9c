// All that the SDK talks to. Neither half needs to be pumped.
//   HttpServer server;
//   SdkStandIn sdk(server);
//   sdk.java.failInit = true;
#pragma once

#include "standins/java_side.h"
#include "standins/sdk_service.h"

struct SdkStandIn {
  explicit SdkStandIn(HttpServer& server) : java(server.Url()), service(server) {}

  JavaSide java;
  SdkService service;
};
