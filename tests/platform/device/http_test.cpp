/*
 * Runs the HTTP client against small servers inside the test process and looks at both ends: what
 * a server's callback received and what the caller got back. The first tests fetch and wait
 * through Fetch, and cover redirects, receivers and size limits. The later ones use SendHttp,
 * whose calls go on in the background, to show that silent servers block neither other requests
 * nor other work, and that callbacks run on the thread that calls PumpHttp.
 */
#include "platform/device/http.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/resource.h>

#include <chrono>
#include <map>
#include <thread>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/socket.h"
#include "support/caught_log.h"
#include "support/reply_server.h"

namespace platform {
namespace {

HttpAnswer Fetch(const HttpRequest& request) {
  HttpTransfer transfer;
  return FetchHttp(request, transfer);
}

TEST(Http, MethodsHeadersRangesAndStatus) {
  std::string head, body;
  const ReplyServer server([&](const std::string& gotHead, const std::string& gotBody) {
    head = gotHead;
    body = gotBody;
    // An answer to HEAD announces a length but carries no body, so the client must not wait for
    // the 1234 bytes.
    if (head.starts_with("HEAD")) return std::string("HTTP/1.1 200 OK\r\nContent-Length: 1234\r\n\r\n");
    // The redirect has a body and an X-Kind of its own; if either leaked into the final answer,
    // the checks for "castle" and "new" below would fail.
    if (head.starts_with("GET /moved"))
      return Reply("302 Found", "elsewhere", "Location: /new\r\nX-Kind: old\r\n");
    if (head.starts_with("GET /file")) return Reply("302 Found", "", "Location: file:///etc/hostname\r\n");
    if (head.starts_with("GET /none")) return Reply("404 Not Found", "no such thing");
    return Reply("200 OK", "castle", "X-Kind: new\r\n");
  });

  // The space must go out as %20 and U+4E2D as its UTF-8 bytes e4 b8 ad, each percent-encoded,
  // while "?" and "=" keep their meaning. An empty header value is still sent, and from = 5
  // becomes an open range, "bytes=5-".
  HttpAnswer answer =
      Fetch({.url = server.Url("/a b?q=\u4e2d"), .headers = {{"X-Token", "7"}, {"X-Empty", ""}}, .from = 5});
  EXPECT_EQ(answer.Error(), "");
  EXPECT_EQ(answer.status, 200);
  EXPECT_EQ(answer.body, "castle");
  EXPECT_EQ(answer.Header("x-kind"), "new");
  EXPECT_TRUE(head.starts_with("GET /a%20b?q=%e4%b8%ad ")) << head;
  for (const char* line : {"X-Token: 7\r\n", "X-Empty:\r\n", "Range: bytes=5-\r\n"})
    EXPECT_NE(head.find(line), head.npos) << line << head;

  // The length is given because the body holds a zero byte, at which a plain C string would end
  // after "a".
  answer = Fetch({.url = server.Url("/"), .method = "POST", .body = std::string("a\0b", 3)});
  EXPECT_EQ(body, std::string("a\0b", 3));

  answer = Fetch({.url = server.Url("/"), .method = "HEAD"});
  EXPECT_EQ(answer.Header("Content-Length"), "1234");
  EXPECT_EQ(answer.Error(), "");

  answer = Fetch({.url = server.Url("/moved")});
  EXPECT_EQ(answer.body, "castle");
  EXPECT_EQ(answer.Header("X-Kind"), "new");
  EXPECT_NE(Fetch({.url = server.Url("/file")}).networkError, "");  // no server may send us to our own files
  const std::string unanswered = Fetch({.url = "http://127.0.0.1:1/"}).networkError;
  EXPECT_TRUE(unanswered.starts_with("Network error: ")) << unanswered;  // scripts know it by this prefix

  // A status such as 404 is an answer, not a network failure: networkError stays empty, the body
  // is kept, and only Error() turns the status into text.
  answer = Fetch({.url = server.Url("/none")});
  EXPECT_EQ(answer.networkError, "");
  EXPECT_EQ(answer.Error(), "HTTP 404");
  EXPECT_EQ(answer.body, "no such thing");
}

TEST(Http, AnotherHostGetsNeitherOwnHeadersNorAnOwnBody) {
  std::string got, next;
  const auto note = [&](const std::string& head, const std::string& body) {
    got = head + body;
    return Reply("200 OK", "castle");
  };
  // The first server redirects everything except /here with a 307, which asks the client to repeat
  // the same method and body at the new place. The second server notes whatever reaches it.
  const ReplyServer other(note), server([&](const std::string& head, const std::string& body) {
    return head.find(" /here") == head.npos ? Reply("307 Elsewhere", "", "Location: " + next + "\r\n")
                                            : note(head, body);
  });
  const CaughtLog log;
  const auto ask = [&](const char* method, std::string location) {
    got.clear();
    next = std::move(location);
    // The result has a sign each for the ordinary header, the own header and the body, "+" if it
    // arrived, followed by the error. A GET that stays on its host gives "++-", since its body
    // isn't sent; sent to the other host it loses the own header too and gives "+--".
    const HttpAnswer answer = Fetch({.url = server.Url("/"),
                                     .method = method,
                                     .headers = {{"X-Version", "1"}},
                                     .body = "price=6",
                                     .ownHeaders = {{"X-Token", "7"}},
                                     .ownBody = true});
    std::string arrived;
    for (const char* part : {"X-Version: 1", "X-Token: 7", "price=6"})
      arrived += got.find(part) == got.npos ? "-" : "+";
    return arrived + answer.Error();
  };
  const std::string refused = "---Network error: redirected to another host";
  EXPECT_EQ(ask("GET", "/here"), "++-");
  EXPECT_EQ(ask("POST", server.Url("/here")), "+++");
  EXPECT_EQ(ask("GET", other.Url("/")), "+--");
  // A POST whose body is its own can't be repeated elsewhere without giving that body away, so it
  // is refused before the other server hears anything: got stays empty, hence "---".
  EXPECT_EQ(ask("POST", other.Url("/?order=1")), refused);
  EXPECT_NE(log.Text().find(other.Url("/?order=1")), std::string::npos) << log.Text();
  // A location without a scheme still names a host, and "localhost" counts as another one than the
  // address, although both lead to this machine.
  EXPECT_EQ(ask("POST", "//localhost/"), refused);
  EXPECT_NE(ask("POST", "https://127.0.0.1:1/"), refused);  // allowed: the same host by HTTPS
}

TEST(Http, TheReceiverGetsOnlyWhatIsNoErrorAndMayRefuseOrThrow) {
  const ReplyServer server([](const std::string& head, const std::string&) {
    return head.starts_with("GET /none") ? Reply("500 Broken", "sorry") : Reply("200 OK", "castle");
  });
  std::string taken;
  const auto take = [&](std::string_view piece) {
    taken += piece;
    return true;
  };
  // The body of an error status goes into the answer and not to the receiver, which would
  // otherwise mix "sorry" into its data.
  EXPECT_EQ(Fetch({.url = server.Url("/none"), .take = take}).body, "sorry");
  EXPECT_EQ(taken, "");
  Fetch({.url = server.Url("/"), .take = take});
  EXPECT_EQ(taken, "castle");
  // "castle" has 6 bytes, so this begin refuses the answer by its headers. That happens before the
  // first piece is handed over: taken stays "castle" and doesn't become "castlecastle".
  const auto refuse = [](const HttpAnswer& answer) { return answer.Header("Content-Length") != "6"; };
  EXPECT_NE(Fetch({.url = server.Url("/"), .take = take, .begin = refuse}).networkError, "");
  EXPECT_EQ(taken, "castle");
  // An exception from the receiver doesn't escape from Fetch; its text becomes the networkError.
  const auto fail = [](std::string_view) -> bool { throw std::runtime_error("no room"); };
  EXPECT_EQ(Fetch({.url = server.Url("/"), .take = fail}).networkError, "no room");
}

TEST(Http, KeepsNoMoreThan64MegabytesAndOfAnError64Kilobytes) {
  // 64 << 20 is 67,108,864, so this is one byte more than may be kept.
  const std::string endless((64 << 20) + 1, 'x');
  const ReplyServer server([&](const std::string& head, const std::string&) {
    // The length alone is beyond the limit here; the body never follows.
    if (head.starts_with("GET /announced"))
      return std::string("HTTP/1.1 200 OK\r\nContent-Length: 99999999\r\n\r\n");
    if (head.starts_with("GET /headers")) return "HTTP/1.1 200 OK\r\nX: " + endless;
    return (head.starts_with("GET /none") ? "HTTP/1.1 404 Not Found\r\n\r\n" : "HTTP/1.1 200 OK\r\n\r\n") +
           endless;
  });
  for (const char* path : {"/", "/announced", "/headers"})
    EXPECT_NE(Fetch({.url = server.Url(path)}).networkError, "") << path;
  // The body of an error is cut at 64 << 10 = 65,536 bytes and the request doesn't fail for it, so
  // the caller still learns the status.
  const HttpAnswer error = Fetch({.url = server.Url("/none")});
  EXPECT_EQ(error.Error(), "HTTP 404");
  EXPECT_EQ(error.body.size(), 64u << 10);
}

TEST(Http, NoNumberOfSilentServersKeepsWorkFromRunning) {
  // Nobody accepts here, but the system completes connections for a listening socket by itself, so
  // requests can connect and then wait for an answer that never comes.
  const TcpListener silent(ResolveHost("127.0.0.1", 0).at(0));
  const std::string url = "http://127.0.0.1:" + std::to_string(silent.Port());
  std::vector<Shared<HttpCall>> calls;
  for (int i = 0; i < 40; ++i) {
    calls.push_back(SendHttp({.url = url}));
    // Requests with a receiver are tried beside those without, so that neither kind may hold a
    // thread for each waiting call.
    calls.push_back(SendHttp({.url = url, .take = [](std::string_view) { return true; }}));
  }
  const ReplyServer server([](const std::string&, const std::string&) { return Reply("200 OK", "castle"); });
  EXPECT_EQ(SendHttp({.url = server.Url("/")})->Answer().body, "castle");
  EXPECT_EQ(RunInBackground([] { return 7; })->Result(), 7);
  for (const auto& call : calls) EXPECT_FALSE(call->IsDone());
}

TEST(Http, AThousandSilentRequestsLeaveRoomForOthers) {
  const TemporaryFolder folder;
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  // Only the soft limit is lowered. The hard limit stays, because an ordinary process couldn't
  // raise it again to restore the usual one at the end.
  const rlimit ofAPhone{.rlim_cur = 1024, .rlim_max = usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &ofAPhone);
  const TcpListener silent(ResolveHost("127.0.0.1", 0).at(0));
  const std::string url = "http://127.0.0.1:" + std::to_string(silent.Port());
  // More calls than the 1024 descriptors now allowed, so they can't all have a socket at the same
  // time.
  std::vector<Shared<HttpCall>> calls(1100);
  for (Shared<HttpCall>& call : calls) call = SendHttp({.url = url});
  // This request waits its turn, but no longer than its timeout.
  EXPECT_EQ(SendHttp({.url = url, .timeout = 0.2})->Answer().failure, HttpFailure::TimedOut);
  // Writing a file needs a descriptor too; this fails if the waiting requests have used them all
  // up.
  EXPECT_NO_THROW(ReplaceFile(folder / "room", "own"));
  const ReplyServer server([](const std::string&, const std::string&) { return Reply("200 OK", "castle"); });
  EXPECT_EQ(SendHttp({.url = server.Url("/"), .timeout = 60})->Answer().body, "castle");
  // The silent calls must still be waiting: room for the others may not come from ending them.
  for (const auto& call : calls) EXPECT_FALSE(call->IsDone());
  setrlimit(RLIMIT_NOFILE, &usual);
}

// Without probes, a request never hears that its server gave up while the phone was in a tunnel.
TEST(Http, TheSystemProbesSilentConnections) {
  TcpListener silent(ResolveHost("127.0.0.1", 0).at(0));
  const auto call = SendHttp({.url = "http://127.0.0.1:" + std::to_string(silent.Port()), .method = "POST"});
  // Once the connection is accepted, the client's socket exists and is connected, so the search
  // below can find it.
  const auto accepted = silent.Accept(30);
  int probes = 0;
  // The call doesn't reveal its socket, so the test looks through the descriptors for the one
  // whose peer has the listener's port. The accepted end isn't mistaken for it, as its peer is the
  // client's port. Descriptors that are no connected sockets fail in getpeername and are passed
  // over.
  for (int file = 0; file < 1024; ++file) {
    sockaddr_in peer{};
    socklen_t size = sizeof peer;
    if (getpeername(file, reinterpret_cast<sockaddr*>(&peer), &size) != 0) continue;
    if (ntohs(peer.sin_port) == silent.Port())
      getsockopt(file, SOL_SOCKET, SO_KEEPALIVE, &probes, &(size = sizeof probes));
  }
  EXPECT_TRUE(probes);
}

TEST(Http, CallsEndOnTheMainThread) {
  const ReplyServer server([](const std::string& head, const std::string&) {
    return head.starts_with("GET /slow") ? "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalfSLOW"
                                         : Reply("200 OK", "castle");
  });
  const CaughtLog log;
  const auto main = std::this_thread::get_id();
  std::map<std::string, std::string> ended;
  const auto note = [&](const char* name) {
    // The name is captured by value because the callback runs long after note has returned; the
    // rest refers to locals of the test, which waits for all four callbacks.
    return [&, name](HttpCall& call) {
      EXPECT_EQ(std::this_thread::get_id(), main);
      ended[name] = call.Answer().networkError.empty() ? call.Answer().body : "error";
      throw std::runtime_error("of one caller");  // must not keep the others from their answers
    };
  };
  const TemporaryFolder folder;
  const std::string file = folder / "file";
  ReplaceFile(file, "own");
  // The returned handles are dropped here, and the calls must still run to their end and report
  // it.
  SendHttp({.url = server.Url("/")}, note("quick"));
  SendHttp({.url = "file://" + file}, note("file"));
  const Shared<HttpCall> aborted = SendHttp({.url = server.Url("/slow")}, note("aborted"));
  SendHttp({.url = server.Url("/slow"), .timeout = 0.2}, note("late"));
  while (aborted->Received() < 4) std::this_thread::yield();
  // Four of the announced 100 bytes have come, "half", so the progress is 4 / 100 = 0.04.
  EXPECT_EQ(aborted->Total(), 100);
  EXPECT_FLOAT_EQ(aborted->Progress(), 0.04f);
  EXPECT_FALSE(aborted->IsDone());
  // An aborted call still gets its callback, with an error; without it the loop below would never
  // reach four entries.
  aborted->Abort();
  while (ended.size() < 4) PumpHttp();
  EXPECT_EQ(ended, (std::map<std::string, std::string>{
                       {"quick", "castle"}, {"file", "own"}, {"aborted", "error"}, {"late", "error"}}));
}

}  // namespace
}  // namespace platform
