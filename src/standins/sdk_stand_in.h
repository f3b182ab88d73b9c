// Stand-ins for everything that the SDK talks to. None needs an update each frame.
//   HttpServer server;
//   SdkStandIn sdk(server);
//   sdk.java.failInit = true;
#pragma once

#include "standins/account_service.h"
#include "standins/java_side.h"
#include "standins/sdk_service.h"

struct SdkStandIn {
  explicit SdkStandIn(HttpServer& server) : java(server.Url()), service(server), accounts(server) {}

  JavaSide java;
  SdkService service;
  AccountService accounts;
};
