// A folder on the loopback HTTP server, as patch, update and package servers offer theirs: with ranges, and
// on request with the faults of real networks.
//   FileServer files(http, "/cdn/", folder);
//   files.Misbehave([](const FileServer::Asked& asked) { return asked.count == 1 ? Fault::Cut : Fault::None;
//   });
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "standins/http_server.h"

class FileServer {
 public:
  enum class Fault {
    None,
    Error,  // status 503
    Delay,  // the answer comes a third of a second late
    Stall,  // half of the body, then silence
    Cut,  // half of the body, then the connection ends
    Alter,  // one byte of the body is wrong
    IgnoreRange  // the whole file, with status 200
  };
  struct Asked {
    std::string method, name;  // the name is relative to the folder
    std::int64_t from = 0;
    int count = 0;  // how often this file has been asked for, this time included
  };

  FileServer(HttpServer& server, std::string route, std::string folder);  // the route ends in "/"
  ~FileServer();
  FileServer(const FileServer&) = delete;
  FileServer& operator=(const FileServer&) = delete;

  std::string Url(std::string_view name = {}) const { return server_.Url(route_) + std::string(name); }
  void Misbehave(std::function<Fault(const Asked&)> choose);  // called on the server's threads; empty: never
  std::vector<Asked> TakeRequests();  // since the last call, in order

 private:
  HttpServer::Reply Answer(const HttpServer::Request& request);

  HttpServer& server_;
  const std::string route_, folder_;
  std::function<Fault(const Asked&)> choose_;
  std::vector<Asked> requests_;
  std::map<std::string, int> counts_;
};
