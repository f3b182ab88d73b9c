/*
 * Reads the settings at the first Get and keeps them; a file without a positive RAND_Q and eight
 * addends throws, and the next call then reads again.
 */
#include "net/link_settings.h"

#include "base/json.h"
#include "platform/device/packaged_files.h"

const LinkSettings& LinkSettings::Get() {
  static const auto settings = platform::PackagedFiles("server").Read("link.json", [](std::string_view text) {
    auto read = platform::FromJson<LinkSettings>(text);
    if (read.RAND_Q <= 0 || read.addends.size() != 8) throw std::runtime_error("wrong numbers");
    return read;
  });
  return settings;
}

DESCRIBE(LinkSettings) { FIELDS(RAND_MASK, RAND_A, RAND_Q, RAND_M, addends); }
