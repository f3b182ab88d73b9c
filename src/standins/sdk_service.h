// Plays the SDK's server on the loopback HTTP server, from when it is made.
#pragma once

#include <string>

#include "standins/http_server.h"

class SdkService {
 public:
  explicit SdkService(HttpServer& server) : server_(server) { Start(); }
  ~SdkService() { Stop(); }

  void Start();
  void Stop();  // its requests fail until the next Start

  // The JSON object that the channel's operator has set. The game looks for the text "HotResCfg" in it.
  void SetExtraData(std::string json);

 private:
  HttpServer::Reply Answer(const HttpServer::Request& request) const;

  HttpServer& server_;
  std::string extraData_ = R"({"HotResCfg":"{\"data\":{}}"})";
};
