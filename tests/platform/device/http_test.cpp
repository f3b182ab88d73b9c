#include "platform/device/http.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <thread>

#include "base/files.h"
#include "platform/device/socket.h"
#include "support/caught_log.h"

namespace platform {
namespace {

// Answers on loopback, one request a connection. "SLOW" in an answer holds back what follows until the server
// ends.
class Server {
 public:
  using Answer = std::function<std::string(const std::string& head, const std::string& body)>;

  explicit Server(Answer answer) : answer_(std::move(answer)), thread_([this] { Serve(); }) {}
  ~Server() {
    ends_ = true;
    thread_.join();
  }
  std::string Url(std::string_view path) const {
    return "http://127.0.0.1:" + std::to_string(listener_.Port()) + std::string(path);
  }

 private:
  void Serve() {
    std::vector<std::unique_ptr<TcpSocket>> held;
    while (!ends_) {
      auto socket = listener_.Accept(0.01);
      if (!socket) continue;
      try {
        std::string request;
        std::size_t end = request.npos;
        while ((end = request.find("\r\n\r\n")) == request.npos) Read(*socket, request);
        std::size_t length = 0;
        if (const std::size_t at = request.find("Content-Length: "); at < end)
          length = std::stoul(request.substr(at + 16));
        while (request.size() < end + 4 + length) Read(*socket, request);
        const std::string answer = answer_(request.substr(0, end + 2), request.substr(end + 4));
        const std::size_t slow = answer.find("SLOW");
        socket->SendAll(answer.substr(0, slow));
        if (slow != answer.npos) held.push_back(std::move(socket));
      } catch (const SocketError&) {  // the client has gone
      }
    }
  }
  static void Read(TcpSocket& socket, std::string& into) {
    char piece[4096];
    if (socket.WaitReadable(5)) into.append(piece, socket.Receive(piece));
  }

  TcpListener listener_{ResolveHost("127.0.0.1", 0).at(0)};
  Answer answer_;
  std::atomic<bool> ends_ = false;
  std::thread thread_;
};

std::string Reply(std::string_view status, std::string_view body, std::string_view headers = {}) {
  return "HTTP/1.1 " + std::string(status) + "\r\nContent-Length: " + std::to_string(body.size()) +
         "\r\nConnection: close\r\n" + std::string(headers) + "\r\n" + std::string(body);
}

HttpAnswer Fetch(const HttpRequest& request) {
  HttpTransfer transfer;
  return FetchHttp(request, transfer);
}

TEST(Http, MethodsHeadersRangesAndStatus) {
  std::string head, body;
  const Server server([&](const std::string& gotHead, const std::string& gotBody) {
    head = gotHead;
    body = gotBody;
    if (head.starts_with("HEAD")) return std::string("HTTP/1.1 200 OK\r\nContent-Length: 1234\r\n\r\n");
    if (head.starts_with("GET /moved"))
      return Reply("302 Found", "elsewhere", "Location: /new\r\nX-Kind: old\r\n");
    if (head.starts_with("GET /file")) return Reply("302 Found", "", "Location: file:///etc/hostname\r\n");
    if (head.starts_with("GET /none")) return Reply("404 Not Found", "no such thing");
    return Reply("200 OK", "castle", "X-Kind: new\r\n");
  });

  HttpAnswer answer =
      Fetch({.url = server.Url("/a b?q=\u4e2d"), .headers = {{"X-Token", "7"}, {"X-Empty", ""}}, .from = 5});
  EXPECT_EQ(answer.Error(), "");
  EXPECT_EQ(answer.status, 200);
  EXPECT_EQ(answer.body, "castle");
  EXPECT_EQ(answer.Header("x-kind"), "new");
  EXPECT_TRUE(head.starts_with("GET /a%20b?q=%e4%b8%ad ")) << head;
  for (const char* line : {"X-Token: 7\r\n", "X-Empty:\r\n", "Range: bytes=5-\r\n"}) {
    EXPECT_NE(head.find(line), head.npos) << line << head;
  }

  answer = Fetch({.url = server.Url("/"), .method = "POST", .body = std::string("a\0b", 3)});
  EXPECT_EQ(body, std::string("a\0b", 3));

  answer = Fetch({.url = server.Url("/"), .method = "HEAD"});
  EXPECT_EQ(answer.Header("Content-Length"), "1234");
  EXPECT_EQ(answer.Error(), "");

  answer = Fetch({.url = server.Url("/moved")});
  EXPECT_EQ(answer.body, "castle");
  EXPECT_EQ(answer.Header("X-Kind"), "new");
  EXPECT_NE(Fetch({.url = server.Url("/file")}).networkError, "");  // no server may send us to our own files

  answer = Fetch({.url = server.Url("/none")});
  EXPECT_EQ(answer.networkError, "");
  EXPECT_EQ(answer.Error(), "HTTP 404");
  EXPECT_EQ(answer.body, "no such thing");
}

TEST(Http, BodyGoesToAFileOrReceiverOnlyWhenAllIsWell) {
  const Server server([](const std::string& head, const std::string&) {
    if (head.starts_with("GET /cut"))
      return std::string("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf");
    if (head.starts_with("GET /none")) return Reply("500 Broken", "sorry");
    return Reply("200 OK", "castle");
  });
  const std::string file = testing::TempDir() + "http_download";
  ReplaceFile(file, "old");
  EXPECT_EQ(Fetch({.url = server.Url("/none"), .file = file}).body, "sorry");
  EXPECT_NE(Fetch({.url = server.Url("/cut"), .file = file}).networkError, "");
  EXPECT_EQ(ReadFile(file), "old");
  EXPECT_EQ(Fetch({.url = server.Url("/"), .file = file}).Error(), "");
  EXPECT_EQ(ReadFile(file), "castle");
  EXPECT_FALSE(std::filesystem::exists(file + ".part"));
  EXPECT_EQ(Fetch({.url = "file://" + file}).body, "castle");
  EXPECT_NE(Fetch({.url = server.Url("/"), .file = testing::TempDir()}).networkError,
            "");  // a folder is in the way

  std::string taken;
  const auto take = [&](std::string_view piece) {
    taken += piece;
    return true;
  };
  Fetch({.url = server.Url("/none"), .take = take});
  EXPECT_EQ(taken, "");
  Fetch({.url = server.Url("/"), .take = take});
  EXPECT_EQ(taken, "castle");
  const auto refuse = [](const HttpAnswer& answer) { return answer.Header("Content-Length") != "6"; };
  EXPECT_NE(Fetch({.url = server.Url("/"), .take = take, .begin = refuse}).networkError, "");
  EXPECT_EQ(taken, "castle");
}

TEST(Http, CallsEndOnTheMainThread) {
  const Server server([](const std::string& head, const std::string&) {
    return head.starts_with("GET /slow") ? "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalfSLOW"
                                         : Reply("200 OK", "castle");
  });
  const CaughtLog log;
  const auto main = std::this_thread::get_id();
  std::map<std::string, std::string> ended;
  const auto note = [&](const char* name) {
    return [&, name](HttpCall& call) {
      EXPECT_EQ(std::this_thread::get_id(), main);
      ended[name] = call.Answer().networkError.empty() ? call.Answer().body : "error";
      throw std::runtime_error("of one caller");  // must not keep the others from their answers
    };
  };
  SendHttp({.url = server.Url("/")}, note("quick"));
  const Shared<HttpCall> aborted = SendHttp({.url = server.Url("/slow")}, note("aborted"));
  SendHttp({.url = server.Url("/slow"), .timeout = 0.2}, note("late"));
  while (aborted->Received() < 4) std::this_thread::yield();
  EXPECT_EQ(aborted->Total(), 100);
  EXPECT_FLOAT_EQ(aborted->Progress(), 0.04f);
  EXPECT_FALSE(aborted->IsDone());
  aborted->Abort();
  while (ended.size() < 3) PumpHttp();
  EXPECT_EQ(ended, (std::map<std::string, std::string>{
                       {"quick", "castle"}, {"aborted", "error"}, {"late", "error"}}));
}

}  // namespace
}  // namespace platform
