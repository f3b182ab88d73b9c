// While it lives, `secret` is the only key whose values count as secret.
#pragma once

#include <string_view>

#include "base/secrets.h"

class SecretKeys {
 public:
  explicit SecretKeys(std::string_view secret) {
    key_ = secret;
    Secrets::IsSecret = [](std::string_view key) { return key == key_; };
  }
  ~SecretKeys() { Secrets::IsSecret = before_; }

 private:
  static inline std::string_view key_;
  const decltype(Secrets::IsSecret) before_ = Secrets::IsSecret;
};
