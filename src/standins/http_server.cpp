/*
 * Runs an HTTP server on libmicrohttpd and answers from a table of routes. HttpExchange::Step
 * gathers a Request over several calls, Answer picks the handler under the mutex, and Send queues
 * the Reply, whose body NextPiece hands out piece by piece. The library's threads do all of this,
 * so routes_ is touched only with mutex_ held. Delays and broken endings happen after the mutex is
 * released and so hold up only their own connection.
 */
#include "standins/http_server.h"

#include <arpa/inet.h>
#include <microhttpd.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>

#include "base/any_case.h"
#include "platform/device/http.h"

namespace {

HttpServer::Pairs ValuesOf(MHD_Connection* connection, MHD_ValueKind kind) {
  HttpServer::Pairs values;
  MHD_get_connection_values(
      connection, kind,
      [](void* values, MHD_ValueKind, const char* name, const char* value) {
        // The library gives a null value for a parameter without "=", such as "a" in "?a&b=1"; it
        // is kept with an empty text.
        static_cast<HttpServer::Pairs*>(values)->emplace_back(name, value ? value : "");
        return MHD_YES;
      },
      &values);
  return values;
}

void ReadForm(std::string form, HttpServer::Pairs& into) {
  // Must come before the unescaping, or an escaped plus would become a space too: "1+2%2B3" has to
  // give "1 2+3".
  std::ranges::replace(form, '+', ' ');
  for (std::string_view rest = form; !rest.empty();) {
    const std::string_view field = rest.substr(0, rest.find('&'));
    // Removes the "&" along with the field; the last field has none, hence the min.
    rest.remove_prefix(std::min(field.size() + 1, rest.size()));
    const std::string_view name = field.substr(0, field.find('='));
    // Only the first "=" divides: "a=b=c" gives "a" and "b=c". For a field without one, the min
    // makes the value empty instead of letting substr throw.
    into.emplace_back(platform::UnescapeUrl(name),
                      platform::UnescapeUrl(field.substr(std::min(name.size() + 1, field.size()))));
  }
}

ssize_t NextPiece(void* kept, std::uint64_t at, char* piece, std::size_t room) {
  const auto& reply = *static_cast<HttpServer::Reply*>(kept);
  // A reply that is to break off stops at half: of 10 bytes 5 are sent. Send has announced the
  // full size, so the client can tell that something is missing.
  const std::size_t end = reply.body.size() / (reply.ending == HttpServer::Ending::Whole ? 1 : 2);
  if (at < end) return ssize_t(reply.body.copy(piece, std::min<std::size_t>(room, end - at), at));
  std::this_thread::sleep_for(std::chrono::milliseconds(20));  // lets the first half arrive; no busy loop
  // 0 means "nothing yet", and the library will ask again, so a stalled reply lasts until the
  // connection ends. The other value makes the library close the connection. A whole reply doesn't
  // get here, as the library stops asking at the announced size.
  return reply.ending == HttpServer::Ending::Stall ? 0 : MHD_CONTENT_READER_END_WITH_ERROR;
}

MHD_Result Send(MHD_Connection* connection, HttpServer::Reply answer) {
  // Sleeps on the thread of this one connection, after Answer has let go of the mutex, so other
  // requests go on.
  std::this_thread::sleep_for(std::chrono::duration<double>(answer.delay));
  auto& reply = *new HttpServer::Reply(std::move(answer));  // owned by the response
  MHD_Response* response =
      MHD_create_response_from_callback(reply.body.size(), 64 << 10, &NextPiece, &reply,
                                        [](void* kept) { delete static_cast<HttpServer::Reply*>(kept); });
  for (const auto& [name, value] : reply.headers)
    MHD_add_response_header(response, name.c_str(), value.c_str());
  const MHD_Result queued = MHD_queue_response(connection, unsigned(reply.status), response);
  // Gives up only this function's share; the queued response keeps its own until it is sent, and
  // then the callback above deletes the reply.
  MHD_destroy_response(response);
  return queued;
}

}  // namespace

// The library calls Step once for the head, once for each piece of the body, and once more when all is there.
struct HttpExchange {
  static MHD_Result Step(void* server, MHD_Connection* connection, const char* path, const char* method,
                         const char* /*version*/, const char* piece, std::size_t* size, void** kept) {
    // The library keeps this pointer for the request and passes it to each call; null marks the
    // first call, when only the head is there.
    if (!*kept) {
      *kept = new HttpServer::Request{method,
                                      path,
                                      ValuesOf(connection, MHD_GET_ARGUMENT_KIND),
                                      ValuesOf(connection, MHD_HEADER_KIND),
                                      {}};
      return MHD_YES;
    }
    auto& request = *static_cast<HttpServer::Request*>(*kept);
    if (*size > 0) {
      // Setting the size to 0 tells the library that the whole piece has been taken.
      request.body.append(piece, std::exchange(*size, 0));
      return MHD_YES;
    }
    // Compares only the beginning, since a charset may follow. The form's fields are appended, so
    // a query parameter of the same name is found first.
    if (request.Header("Content-Type").starts_with("application/x-www-form-urlencoded"))
      ReadForm(request.body, request.parameters);
    return Send(connection, static_cast<HttpServer*>(server)->Answer(request));
  }

  static void End(void*, MHD_Connection*, void** kept, MHD_RequestTerminationCode) {
    // Called when a request is over, also when it broke off before an answer. Deleting null does
    // nothing.
    delete static_cast<HttpServer::Request*>(std::exchange(*kept, nullptr));
  }
};

// The view points into the request and must not outlive it.
std::string_view HttpServer::Request::Parameter(std::string_view name) const {
  const auto found = std::ranges::find(parameters, name, &Pairs::value_type::first);
  return found == parameters.end() ? std::string_view() : found->second;
}

std::string_view HttpServer::Request::Header(std::string_view name) const {
  const auto found = std::ranges::find_if(
      headers, [&](const auto& header) { return platform::EqualsInAnyCase(header.first, name); });
  return found == headers.end() ? std::string_view() : found->second;
}

HttpServer::HttpServer(int port) {
  sockaddr_in loopback{};
  loopback.sin_family = AF_INET;
  loopback.sin_port = htons(std::uint16_t(port));
  // Binds to loopback alone, so other machines cannot connect. This address, with its port, takes
  // the place of the port argument below.
  loopback.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  daemon_ =
      MHD_start_daemon(MHD_USE_THREAD_PER_CONNECTION | MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_ITC,
                       std::uint16_t(port), nullptr, nullptr, &HttpExchange::Step, this, MHD_OPTION_SOCK_ADDR,
                       &loopback, MHD_OPTION_NOTIFY_COMPLETED, &HttpExchange::End, nullptr, MHD_OPTION_END);
  if (!daemon_) throw std::runtime_error("cannot serve HTTP on port " + std::to_string(port));
  // For port 0 the system has chosen one, and only the daemon knows which.
  port_ = MHD_get_daemon_info(daemon_, MHD_DAEMON_INFO_BIND_PORT)->port;
}

// Has to happen before the members go, since the library's threads use the mutex and the routes
// until they have been stopped.
HttpServer::~HttpServer() { MHD_stop_daemon(daemon_); }

std::string HttpServer::Url(std::string_view path) const {
  return "http://127.0.0.1:" + std::to_string(port_) + std::string(path);
}

void HttpServer::Route(std::string path, Handler handler) {
  // The mutex is not recursive and is held while a handler runs, so a handler must not call Route,
  // Unroute or Pause. A second handler for the same path replaces the first.
  const std::lock_guard lock(mutex_);
  routes_[std::move(path)] = std::move(handler);
}

void HttpServer::Unroute(const std::string& path) {
  const std::lock_guard lock(mutex_);
  routes_.erase(path);
}

HttpServer::Reply HttpServer::Answer(const Request& request) {
  const std::lock_guard lock(mutex_);
  // In the map's order a path comes before the longer ones that begin with it. Going backwards,
  // "/shop/list" is tried before "/shop/", which would match it as well.
  for (auto route = routes_.rbegin(); route != routes_.rend(); ++route) {  // longer paths first
    const auto& [path, handler] = *route;
    // "/shop/" serves itself and what is below it, but not "/shop".
    if (path.ends_with('/') ? !request.path.starts_with(path) : request.path != path) continue;
    try {
      return handler(request);
    } catch (const std::exception& error) {
      return {.status = 500, .body = error.what()};
    }
  }
  return {.status = 404};
}
