// Bytes as tests write them: "68 01 61 05".
#pragma once

#include <string>
#include <string_view>

inline std::string Hex(std::string_view bytes) {
  std::string hex;
  for (const char byte : bytes) {
    if (!hex.empty()) hex += ' ';
    for (const int digit : {byte >> 4 & 15, byte & 15}) hex += "0123456789ABCDEF"[digit];
  }
  return hex;
}

inline std::string FromHex(std::string_view hex) {
  std::string bytes;
  for (std::size_t i = 0; i < hex.size(); i += 3)
    bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}
