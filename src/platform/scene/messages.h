// Messages from outside the frame loop, such as the Java side's, to a scene object by its name.
#pragma once

#include <string>

namespace platform {

// From any thread. Before the next frame, each component of the object that has a described method of this
// name, which takes a std::string_view or nothing and returns nothing, is called. What it throws is logged,
// and so is a message that nobody takes.
void SendMessage(std::string objectName, std::string method, std::string text);

// The world's own.
void DeliverMessages();
void DropMessages();

}  // namespace platform
