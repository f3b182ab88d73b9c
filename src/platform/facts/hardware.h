// What the system reports of the display and the sensors now. What it doesn't report is left empty, never
// guessed. Other facts are in device/device.h. Main thread only.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

struct Resolution {
  int width = 0, height = 0, refreshRate = 0;
};

struct DisplayFacts {  // all empty without a window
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
const Abilities& DeviceAbilities();  // read at the first call

}  // namespace platform
