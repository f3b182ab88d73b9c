// Whether and how the device reaches the network.
#pragma once

namespace VandSpace::VandUtils {

int GetNetType();  // 0: not at all, 1: through the carrier, 2: through a local network
inline bool IsNetValide() { return GetNetType() != 0; }
void StartNetMonitor();  // looks every 3 seconds, and reports a change as Net_Type_Change

}  // namespace VandSpace::VandUtils
