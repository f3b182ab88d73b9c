// Reports the game's events to analytics services. Each is one command to the SDK, which nobody waits for.
#pragma once

#include <string>

namespace GameUtility {

void QNDorDorBiStep(const std::string& eventName, const std::string& propertiesJson);
void SendDmp(const std::string& eventName, const std::string& payload);
void QNBiSdk(int id);  // a step of the game, by its number
void QNPelloriBiSdk(std::string_view eventName);  // to the publisher: see SDKEventName

// These do nothing: the game no longer has their services, but scripts still call them.
void QNBiStep(std::string_view id, std::string_view openID, std::string_view RegChannelDis,
              std::string_view loginChannel);
void KavrinDravo(std::string_view biInfo);

}  // namespace GameUtility
