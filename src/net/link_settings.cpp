#include "net/link_settings.h"

#include <algorithm>

#include "base/json.h"
#include "net/terms/secrets.h"
#include "platform/device/packaged_files.h"

const LinkSettings& LinkSettings::Get() {
  static const auto settings = platform::PackagedFiles("server").Read("link.json", [](std::string_view text) {
    auto read = platform::FromJson<LinkSettings>(text);
    if (read.RAND_Q <= 0 || read.addends.size() != 8) throw std::runtime_error("wrong numbers");
    return read;
  });
  return settings;
}

static const bool known = [] {
  Secrets::IsSecret = [](std::string_view key) {
    return std::ranges::find(LinkSettings::Get().secretKeys, key) != LinkSettings::Get().secretKeys.end();
  };
  return true;
}();

DESCRIBE(LinkSettings) { FIELDS(RAND_MASK, RAND_A, RAND_Q, RAND_M, addends, secretKeys); }
