// Whether and how the device reaches the network, and under which addresses.
#pragma once

#include <string>

#include "base/array.h"

namespace VandSpace::VandUtils {

int GetNetType();  // 0: not at all, 1: through the carrier, 2: through a local network
inline bool IsNetValide() { return GetNetType() != 0; }
void StartNetMonitor();  // looks every 3 seconds, and reports a change as Net_Type_Change

enum class ADDRESSFAM { IPv4, IPv6 };
platform::Text GetIP(ADDRESSFAM Addfam);  // of the last interface that has one; null without IPv6
std::string GetMacAddress();  // the first one found; empty after a failure, which is logged

}  // namespace VandSpace::VandUtils
