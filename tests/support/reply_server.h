// A web server on loopback whose answers a test writes byte by byte, valid or broken.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>

#include "platform/device/socket.h"

// Serves one request per connection. Sends an answer only up to the word "SLOW", if it has one, and keeps
// that connection open.
class ReplyServer {
 public:
  using Answer = std::function<std::string(const std::string& head, const std::string& body)>;

  explicit ReplyServer(Answer answer) : answer_(std::move(answer)), thread_([this] { Serve(); }) {}
  ~ReplyServer() {
    ends_ = true;
    thread_.join();
  }
  std::string Url(std::string_view path) const {
    return "http://127.0.0.1:" + std::to_string(listener_.Port()) + std::string(path);
  }

 private:
  void Serve() {
    std::vector<std::unique_ptr<platform::TcpSocket>> held;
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
      } catch (const platform::SocketError&) {  // the client has gone
      }
    }
  }
  static void Read(platform::TcpSocket& socket, std::string& into) {
    char piece[4096];
    if (socket.WaitReadable(5)) into.append(piece, socket.Receive(piece));
  }

  platform::TcpListener listener_{platform::ResolveHost("127.0.0.1", 0).at(0)};
  Answer answer_;
  std::atomic<bool> ends_ = false;
  std::thread thread_;
};

inline std::string Reply(std::string_view status, std::string_view body, std::string_view headers = {}) {
  return "HTTP/1.1 " + std::string(status) + "\r\nContent-Length: " + std::to_string(body.size()) +
         "\r\nConnection: close\r\n" + std::string(headers) + "\r\n" + std::string(body);
}
