// What the program knows of the device it runs on, and what it asks of it. Both are plain data: the system
// fills in the facts, and a test sets them to play another phone. Main thread only.
//   Device().language = SystemLanguage::English;
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/delegate.h"

namespace platform {

// The numbers are saved with the player's choice of language.
enum class SystemLanguage : int {
  Chinese = 6,  // when the system doesn't say whether simplified or traditional
  English = 10,
  French = 14,
  German = 15,
  Japanese = 22,
  Korean = 23,
  Russian = 30,
  Thai = 36,
  Vietnamese = 39,
  ChineseSimplified = 40,
  ChineseTraditional = 41,
  Unknown = 42
};

enum class Reachability : int { NotReachable, CarrierNetwork, LocalNetwork };

enum class BatteryStatus { Unknown, Charging, Discharging, NotCharging, Full };
struct Battery {
  float level = -1;  // from 0 to 1; negative when unknown or without a battery
  BatteryStatus status = BatteryStatus::Unknown;
};

struct Insets {  // in pixels from the edges of the screen
  float left = 0, bottom = 0, right = 0, top = 0;
};

struct DeviceFacts {
  std::string appVersion = "1.0.0";
  std::string appIdentifier = "game.client";  // the name of its package
  std::string productName = "Game", deviceType = "Desktop";
  std::string absoluteUrl;  // the web page that started the game; empty when it is installed
  bool webPlayer = false;  // it runs inside a browser or a mini-game host
  std::string uniqueId, name, model, operatingSystem;

  std::string processorType;
  int processorCount = 1, processorMegahertz = 0, memoryMegabytes = 0;
  std::string graphicsName;  // known once there is a screen
  int graphicsMegabytes = 0;  // 0: unknown

  SystemLanguage language = SystemLanguage::Unknown;
  Insets cutouts;  // what notches and system bars cover: see SafeArea in gpu/screen.h

  // These change while the program runs. When unset, the functions below ask the system each time.
  std::optional<Reachability> reachability;
  std::optional<Battery> battery;
  std::optional<std::vector<std::string>> addresses;
};

DeviceFacts& Device();
DeviceFacts ReadDeviceFacts();  // as the system reports them; Device() begins with these

Reachability NetworkReach();  // whether the internet can be reached, and through which network
Battery ReadBattery();

// The device's IPv4 addresses as text, without the loopback's. Throws when the system won't tell.
std::vector<std::string> OwnAddresses();

// What the program asks of the frame loop.
struct DeviceRequests {
  bool quit = false;  // after this frame
  int frameRate = 60;  // at most; 0 or less: the usual 60
  bool neverSleep = false;  // the screen stays on
  Delegate<void()> lowMemory;  // called between frames when the system runs short: add to it with +=
};

DeviceRequests& Requests();
inline void RequestQuit() { Requests().quit = true; }

}  // namespace platform
