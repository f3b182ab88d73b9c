/*
 * Runs a websocket client on a thread of its own and exchanges messages with the owner through two
 * queues. The owner's calls lock the mutex, change the state or `outgoing`, and wake the thread;
 * the thread sends what is queued and puts what happens into `events`, which NextEvent takes out
 * one by one. Run makes the library's context, Connect tries the host's addresses in turn and then
 * serves the connection, and the library reports back through Callback. The destructor ends the
 * loop and joins the thread.
 */
#include "platform/device/web_socket.h"

#include <libwebsockets.h>

#include <atomic>
#include <chrono>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "platform/device/socket.h"

namespace platform {

// All calls of the library are made on `thread`, but for the one in Wake.
struct WebSocket::Service {
  std::mutex mutex;  // guards the next four members
  State state = State::Connecting;
  std::deque<Event> events;
  std::deque<std::string> outgoing;  // each begins with room for the library's header
  lws_context* context = nullptr;

  // Set by the owner or by Tell, and read without the mutex in the loops of the thread.
  std::atomic<bool> ending = false;
  lws* connection = nullptr;  // null unless it is open
  bool refused = false;  // by the address that was tried last
  std::string why;
  std::string message;  // as far as it has come
  std::thread thread;

  void Wake() {  // with `mutex` held
    if (context) lws_cancel_service(context);
  }

  void Tell(Event::Kind kind, std::string data = {}) {
    const std::lock_guard lock(mutex);
    // Nothing follows Failed or Closed. So Run can tell Closed at its end in any case: it counts
    // only if no end was told before.
    if (state == State::Closed) return;
    // If Close came first, the state stays Closing and isn't turned back to Open.
    if (kind == Event::Opened && state == State::Connecting) state = State::Open;
    if (kind == Event::Failed || kind == Event::Closed) state = State::Closed, ending = true;
    events.push_back({kind, std::move(data)});
  }

  void Run(std::string url) {
    static std::once_flag quiet;
    std::call_once(quiet, [] { lws_set_log_level(0, nullptr); });
    const bool secure = url.starts_with("wss://");
    if (!secure && !url.starts_with("ws://")) return Tell(Event::Failed, "no websocket address: " + url);

    // The empty entry ends the list for the library.
    static constexpr lws_protocols kProtocols[] = {{.name = "client", .callback = &Callback}, {}};
    lws_context_creation_info settings{};
    settings.port = CONTEXT_PORT_NO_LISTEN;
    settings.protocols = kProtocols;
    settings.user = this;
    settings.gid = settings.uid = -1;
    settings.fd_limit_per_thread = 8;
    settings.http_proxy_address = "";  // else it takes the environment's proxy
    if (secure) settings.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
    lws_context* const made = lws_create_context(&settings);
    if (!made) return Tell(Event::Failed, "cannot start a websocket");
    SetContext(made);
    Connect(url, secure);
    // Before the context is destroyed, so that a Wake from another thread can't use a dying one.
    SetContext(nullptr);
    Tell(Event::Closed);
    lws_context_destroy(made);
  }

  void SetContext(lws_context* now) {
    const std::lock_guard lock(mutex);
    context = now;
  }

  void Connect(std::string url, bool secure) {  // and serves the connection until it ends
    // Made first, because lws_parse_uri cuts up `url` in place.
    why = "cannot connect to " + url;
    const char *scheme, *path;  // cut out of `url`, like the host
    lws_client_connect_info to{};
    if (lws_parse_uri(url.data(), &scheme, &to.host, &to.port, &path)) return Tell(Event::Failed, why);
    const std::string wholePath = *path == '/' ? path : std::string("/") + path;
    to.context = context;
    to.path = wholePath.c_str();
    to.ssl_connection = secure ? LCCSCF_USE_SSL : 0;
    std::vector<EndPoint> addresses = LookUp(to.host);
    ConnectToNext(to, addresses);
    while (!ending) {
      // The callback only sets the flag, and the next attempt starts here, outside the library's
      // call. Being a flag, it moves on by one address even if a refusal is reported twice.
      if (std::exchange(refused, false)) {
        ConnectToNext(to, addresses);
        continue;
      }
      // Asked anew in each round, since Write sends a single message. A Send or Close after this
      // line isn't missed: its Wake makes lws_service return.
      AskToWrite();
      if (lws_service(context, 0) < 0) return;
    }
  }

  // Done here, since nothing could end the library's own lookup.
  std::vector<EndPoint> LookUp(const std::string& host) {
    const auto found = LookUpHost(host, 0);
    // Wake can't interrupt this wait, so it looks at `ending` every 20 milliseconds. If that is
    // set, the list comes back empty and ConnectToNext does nothing.
    while (!ending && found.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready) {
    }
    try {
      if (!ending) return found.get();
    } catch (const SocketError& error) {
      why = error.what();
    }
    return {};
  }

  void ConnectToNext(lws_client_connect_info& to, std::vector<EndPoint>& addresses) {
    if (ending) return;
    if (addresses.empty()) return Tell(Event::Failed, why);
    const std::string address = addresses.front().Address();
    addresses.erase(addresses.begin());
    // Only the address changes from one attempt to the next; `host` keeps the name, which the
    // handshake needs.
    to.address = address.c_str();
    if (!lws_client_connect_via_info(&to)) refused = true;
  }

  void AskToWrite() {
    std::unique_lock lock(mutex);
    const bool wanted = !outgoing.empty() || state == State::Closing;
    lock.unlock();
    if (connection && wanted) lws_callback_on_writable(connection);
  }

  bool Write() {  // one message; false closes the connection
    std::unique_lock lock(mutex);
    if (outgoing.empty()) {
      // Closing takes effect only once the queue is empty, so messages accepted before Close still
      // go out.
      if (state != State::Closing) return true;
      lws_close_reason(connection, LWS_CLOSE_STATUS_NORMAL, nullptr, 0);
      return false;
    }
    std::string bytes = std::move(outgoing.front());
    outgoing.pop_front();
    lock.unlock();
    // The library writes its header into the LWS_PRE bytes before the text, which Send has
    // reserved; they don't count in the length.
    auto* start = reinterpret_cast<unsigned char*>(bytes.data()) + LWS_PRE;
    return lws_write(connection, start, bytes.size() - LWS_PRE, LWS_WRITE_BINARY) >= 0;
  }

  void Receive(std::string_view piece) {
    message += piece;
    // A message may come in several pieces; they gather in `message` until the last one, so an
    // event holds a whole message.
    if (!lws_is_final_fragment(connection)) return;
    Tell(lws_frame_is_binary(connection) ? Event::Binary : Event::Text, std::exchange(message, {}));
  }

  static int Callback(lws* connection, lws_callback_reasons reason, void*, void* data, std::size_t size) {
    const auto self = [&]() -> Service& {
      // The context carries the Service that Run gave it as `user`. The cases run on the service
      // thread, so `connection`, `why` and `message` need no lock.
      return *static_cast<Service*>(lws_context_user(lws_get_context(connection)));
    };
    const char* text = static_cast<const char*>(data);
    switch (reason) {
      case LWS_CALLBACK_CLIENT_ESTABLISHED:
        self().connection = connection;
        self().Tell(Event::Opened);
        return 0;
      case LWS_CALLBACK_CLIENT_RECEIVE:
        self().Receive({text, size});
        return 0;
      case LWS_CALLBACK_CLIENT_WRITEABLE:
        // A result of -1 makes the library close the connection, after which the closed case tells
        // the owner.
        return self().Write() ? 0 : -1;
      case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
        self().refused = true;
        if (text) self().why = text;
        return 0;
      case LWS_CALLBACK_CLIENT_CLOSED:
        self().connection = nullptr;
        self().Tell(Event::Closed);
        return 0;
      default:
        return 0;
    }
  }
};

// The Service is complete before the thread starts, and stays in place behind its pointer as long
// as the thread runs.
WebSocket::WebSocket(std::string_view url) : service_(std::make_unique<Service>()) {
  service_->thread = std::thread(&Service::Run, service_.get(), std::string(url));
}

WebSocket::~WebSocket() {
  {
    const std::lock_guard lock(service_->mutex);
    // Set before the wake-up, so the loop sees it when lws_service returns. If there is no context
    // yet, Wake does nothing, but the thread tests `ending` before it serves. Queued messages may
    // be lost here; Close lets them go first.
    service_->ending = true;
    service_->Wake();
  }
  service_->thread.join();
}

WebSocket::State WebSocket::ReadyState() const {
  const std::lock_guard lock(service_->mutex);
  return service_->state;
}

std::optional<WebSocket::Event> WebSocket::NextEvent() {
  const std::lock_guard lock(service_->mutex);
  if (service_->events.empty()) return {};
  Event event = std::move(service_->events.front());
  service_->events.pop_front();
  return event;
}

bool WebSocket::Send(std::string_view bytes) {
  const std::lock_guard lock(service_->mutex);
  // Refused while connecting as well as after Close, so nothing is queued before the connection is
  // open.
  if (service_->state != State::Open) return false;
  service_->outgoing.emplace_back(LWS_PRE, '\0').append(bytes);
  service_->Wake();
  return true;
}

void WebSocket::Close() {
  const std::lock_guard lock(service_->mutex);
  if (service_->state == State::Closed) return;
  // Without a connection Write is never called and couldn't finish the closing, so the loop is
  // ended directly; Run then tells Closed.
  if (service_->state == State::Connecting) service_->ending = true;  // there is no handshake yet
  service_->state = State::Closing;
  service_->Wake();
}

}  // namespace platform
