// A real web server on loopback over a new, empty folder, for the figures of downloads.
#pragma once

#include <fmt/core.h>
#include <signal.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>
#include <stdexcept>
#include <string>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/http.h"
#include "standins/http_server.h"

class WebServer {
 public:
  // Writes the settings, starts nginx and returns only once it answers, so a figure can download
  // at once. In the settings, doubled braces stand for single ones, {0} is the home folder and {1}
  // the port.
  WebServer() {
    const std::string settings = home_ / "nginx.conf";
    platform::ReplaceFile(settings, fmt::format(R"(
        daemon off; master_process off; pid {0}/pid; error_log {0}/log; events {{}}
        http {{
          access_log off; sendfile on; keepalive_requests 100000;
          client_body_temp_path {0}/temp; proxy_temp_path {0}/temp; fastcgi_temp_path {0}/temp;
          uwsgi_temp_path {0}/temp; scgi_temp_path {0}/temp;
          server {{ listen 127.0.0.1:{1}; root {0}/site; }}
        }})",
                                                home_.Path(), port_));
    // The path is relative, so the program must be started from the folder that holds `benches`.
    // The list must end with a null pointer.
    const char* arguments[] = {"benches/nginx", "-e", "stderr", "-c", settings.c_str(), nullptr};
    if (posix_spawn(&process_, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ) != 0)
      throw std::runtime_error("benches/nginx is not to be found from here");
    // With WNOHANG `waitpid` returns 0 as long as the server runs; anything else means that it has
    // ended, and waiting on would never stop.
    for (; !Answers(); usleep(10'000))
      if (waitpid(process_, nullptr, WNOHANG) != 0) throw std::runtime_error("there is no web server");
  }
  // Waits for the server to end before the members are destroyed, so its folder is not removed
  // while it still runs.
  ~WebServer() {
    kill(process_, SIGTERM);
    waitpid(process_, nullptr, 0);
  }

  std::string Folder() const { return home_ / "site"; }
  std::string Url(std::string_view name = {}) const {
    return fmt::format("http://127.0.0.1:{}/{}", port_, name);
  }

 private:
  // Any status will do, even an error page, since it shows that the server is listening.
  bool Answers() const {
    platform::HttpTransfer transfer;
    return platform::FetchHttp({.url = Url()}, transfer).status != 0;
  }

  TemporaryFolder home_;
  int port_ = HttpServer().Port();  // one that was free just now
  pid_t process_ = 0;
};

// The same seed gives the same bytes. One is added because this generator treats a seed of 0 like
// 1, so seeds 0 and 1 would otherwise give equal bytes.
inline std::string RandomBytes(std::size_t size, unsigned seed) {
  std::string bytes(size, '\0');
  std::minstd_rand random(seed + 1);
  for (char& byte : bytes) byte = char(random() >> 8);
  return bytes;
}

// Adds user and system time. The web server is a process of its own, so its work is not in here.
inline double ProcessorSeconds() {  // of all threads of this program
  rusage used;
  getrusage(RUSAGE_SELF, &used);
  return double(used.ru_utime.tv_sec + used.ru_stime.tv_sec) +
         double(used.ru_utime.tv_usec + used.ru_stime.tv_usec) / 1e6;
}
