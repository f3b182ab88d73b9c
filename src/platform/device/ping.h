// Asks IPv4 hosts whether they are there, by ICMP echo. For a worker thread.
#pragma once

#include <functional>
#include <span>
#include <stop_token>
#include <string>

namespace platform {

// Asks all hosts in order, without waiting between them, and calls `answered` once for each that answers.
// Returns when all have answered, `seconds` after the last request, or soon after a stop. Throws SocketError
// when this program has no right to ask.
void Ping(std::span<const std::string> addresses, double seconds,
          const std::function<void(const std::string& address)>& answered, std::stop_token stop = {});

}  // namespace platform
