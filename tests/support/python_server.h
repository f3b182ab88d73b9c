// Runs a server that is not our code, as a peer for our clients: a Python program on loopback that prints its
// port. It ends with this object.
#pragma once

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>
#include <string>

class PythonServer {
 public:
  explicit PythonServer(const std::string& program) {
    int output[2];
    if (pipe(output) != 0 || (process_ = fork()) < 0) throw std::runtime_error("cannot start a process");
    if (process_ == 0) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);  // even when the test crashes
      dup2(output[1], STDOUT_FILENO);
      execl("/usr/bin/python3", "/usr/bin/python3", "-u", "-c", program.c_str(), nullptr);
      _exit(1);
    }
    close(output[1]);
    for (char digit; read(output[0], &digit, 1) == 1 && digit != '\n';) port_ = port_ * 10 + (digit - '0');
    close(output[0]);
    if (port_) return;
    End();
    throw std::runtime_error("the server did not start: see tools/packages.txt");
  }
  ~PythonServer() { End(); }
  PythonServer(const PythonServer&) = delete;

  int Port() const { return port_; }

 private:
  void End() const {
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
  }

  pid_t process_ = 0;
  int port_ = 0;
};

// Sends the text message "hello", then every message back.
struct WebSocketEcho : PythonServer {
  WebSocketEcho()
      : PythonServer(R"(
import asyncio, websockets
async def echo(socket):
    try:
        await socket.send("hello")
        async for message in socket: await socket.send(message)
    except websockets.ConnectionClosed: pass
async def main():
    server = await websockets.serve(echo, "127.0.0.1", 0)
    print(server.sockets[0].getsockname()[1])
    await asyncio.Future()
asyncio.run(main()))") {}
};
