#include "standins/http_server.h"

#include <gtest/gtest.h>

#include "platform/device/http.h"

namespace {

platform::HttpAnswer Fetch(const platform::HttpRequest& request) {
  platform::HttpTransfer transfer;
  return FetchHttp(request, transfer);
}

TEST(HttpServer, TheLongestRouteAnswers) {
  HttpServer server;
  for (const std::string route : {"/files/", "/files/maps/", "/login", "/gone"})
    server.Route(route, [route](const auto&) { return HttpServer::Reply{.body = route}; });
  server.Route("/broken", [](const auto&) -> HttpServer::Reply { throw std::runtime_error("why"); });
  server.Unroute("/gone");

  const struct {
    const char* path;
    int status;
    const char* body;
  } cases[] = {{"/files/a", 200, "/files/"},
               {"/files/maps/a", 200, "/files/maps/"},
               {"/login?a=1", 200, "/login"},
               {"/login/more", 404, ""},
               {"/gone", 404, ""},
               {"/broken", 500, "why"}};
  for (const auto& [path, status, body] : cases) {
    const platform::HttpAnswer answer = Fetch({.url = server.Url(path)});
    EXPECT_EQ(answer.status, status) << path;
    EXPECT_EQ(answer.body, body) << path;
  }
}

TEST(HttpServer, HandlersSeeQueryFormHeadersAndALongBody) {
  HttpServer server;
  HttpServer::Request seen;
  server.Route("/a b", [&](const HttpServer::Request& request) {
    seen = request;
    return HttpServer::Reply{.headers = {{"X-Kind", "new"}}};
  });
  const std::string form = "name=A+%26+B&bare&long=" + std::string(200000, 'x');
  const platform::HttpAnswer answer =
      Fetch({.url = server.Url("/a b?id=7"), .method = "POST", .headers = {{"X-Token", "t"}}, .body = form});

  const auto paused = server.Pause();
  EXPECT_EQ(answer.Header("x-kind"), "new");
  EXPECT_EQ(seen.method, "POST");
  EXPECT_EQ(seen.Header("x-token"), "t");
  EXPECT_EQ(seen.Parameter("id"), "7");
  EXPECT_EQ(seen.Parameter("name"), "A & B");
  EXPECT_EQ(seen.Parameter("long").size(), 200000u);
  EXPECT_EQ(seen.body, form);
}

}  // namespace
