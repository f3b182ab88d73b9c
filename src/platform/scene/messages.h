// Messages by name to the components of a scene object: each that has a described method of this name, which
// takes a std::string_view or nothing and returns nothing, is called. What it throws is logged, and so is a
// message that nobody takes.
#pragma once

#include <string>
#include <string_view>

namespace platform {

class SceneObject;

void SendMessageNow(SceneObject& object, std::string_view method, std::string_view text);
// Returns false, and logs nothing, when nobody takes the message.
bool OfferMessage(SceneObject& object, std::string_view method, std::string_view text);

// From any thread, such as the Java side's; delivered before the next frame.
void SendMessage(std::string objectName, std::string method, std::string text);

// For World alone.
void DeliverMessages();
void DropMessages();

}  // namespace platform
