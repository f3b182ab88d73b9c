// Messages by name to the components of a scene object: each that has a described method of this name, which
// takes a std::string_view or nothing and returns nothing, is called. What it throws is logged, and so is a
// message that nobody takes.
#pragma once

#include <string>
#include <string_view>

namespace platform {

class SceneObject;

void SendMessageNow(SceneObject& object, std::string_view method, std::string_view text);
// For one that nobody needs to take: false then, and nothing is logged.
bool OfferMessage(SceneObject& object, std::string_view method, std::string_view text);

// From any thread, such as the Java side's; delivered before the next frame.
void SendMessage(std::string objectName, std::string method, std::string text);

// The world's own.
void DeliverMessages();
void DropMessages();

}  // namespace platform
