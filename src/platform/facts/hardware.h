// What the system tells of the display and the sensors at this moment. What it does not tell is
// absent, never guessed. Other facts are in device/device.h. Main thread only.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

struct Resolution {
  int width = 0, height = 0, refreshRate = 0;
};

struct DisplayFacts {  // all absent without a window
  std::optional<std::string> driverVersion;
  std::optional<Resolution> current;
  std::vector<Resolution> supported;
  std::optional<float> dotsPerInch;
  std::optional<bool> fullScreen, cursorVisible, cursorLocked;
  std::optional<int> swapInterval;
};
DisplayFacts ReadDisplayFacts();

struct Abilities {
  std::optional<bool> audio, accelerometer, gyroscope, vibration;
};
const Abilities& DeviceAbilities();  // asked for once

}  // namespace platform
