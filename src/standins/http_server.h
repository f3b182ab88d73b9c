// The one HTTP server of the demo and the tests, on loopback. Services put their routes on it:
//   server.Route("/notices", [](const HttpServer::Request& request) {
//     return HttpServer::Reply{.body = NoticesOf(request.Parameter("channel"))};
//   });
// Handlers run on the server's threads, one at a time, and so touch no Object. What one throws is answered
// with status 500, a path without a route with 404.
#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct MHD_Daemon;

class HttpServer {
 public:
  using Pairs = std::vector<std::pair<std::string, std::string>>;

  struct Request {
    std::string method, path;  // the path is unescaped, and without the query
    Pairs parameters;  // unescaped, in order: of the query, then of a body that is a form
    Pairs headers;
    std::string body;

    std::string_view Parameter(std::string_view name) const;  // the first; empty when absent
    std::string_view Header(std::string_view name) const;  // whatever the case; empty when absent
  };
  enum class Ending { Whole, Cut, Stall };  // after half of the body: the connection ends, or nothing comes
  struct Reply {
    int status = 200;
    Pairs headers;
    std::string body;
    double delay = 0;  // seconds before the first byte; other requests are served meanwhile
    Ending ending = Ending::Whole;
  };
  using Handler = std::function<Reply(const Request&)>;

  explicit HttpServer(int port = 0);  // 0: any free one. Throws when the port is taken.
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;
  HttpServer& operator=(const HttpServer&) = delete;

  int Port() const { return port_; }
  std::string Url(std::string_view path = {}) const;  // http://127.0.0.1:8080/notices

  // A route that ends in "/" also serves every path below it; the longest route wins.
  void Route(std::string path, Handler handler);
  void Unroute(const std::string& path);  // afterwards its handler is not running, and never runs again

  // While the result lives no handler runs: for other threads to reach what handlers use.
  [[nodiscard]] std::unique_lock<std::mutex> Pause() { return std::unique_lock(mutex_); }

 private:
  friend struct HttpExchange;
  Reply Answer(const Request& request);

  std::mutex mutex_;
  std::map<std::string, Handler> routes_;
  MHD_Daemon* daemon_ = nullptr;
  int port_ = 0;
};
