#include "base/date_text.h"

#include <fmt/format.h>

namespace platform {

std::string DateText(const DateTime& time, char between) {
  return fmt::format("{:04}{}{:02}{}{:02}", time.year, between, time.month, between, time.day);
}

std::string TimeText(const DateTime& time) {
  return fmt::format("{:02}:{:02}:{:02}", time.hour, time.minute, time.second);
}

}  // namespace platform
