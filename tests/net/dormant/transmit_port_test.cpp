/*
 * Registers a handler for each of two port names, then sends bodies that start with a port name,
 * and checks from the gathered text that each body's remaining bytes reach the handler of that
 * name. A body for an unknown port still makes receive return true, but adds no text.
 */
#include "net/dormant/transmit_port.h"

#include <gtest/gtest.h>

namespace {

TEST(TransmitPort, EachBodyGoesToThePortThatItNames) {
  const auto connect = platform::Make<Connect>();
  TransmitPort ports;
  std::string got;
  for (const std::string name : {"chat", "map"}) {
    ports.addPort(name, [&got, name](platform::Ref<Connect>, const platform::Any& data, int) {
      got += name + ":" + data.ToString() + ";";
    });
  }
  for (const std::string name : {"map", "nobody", "chat"}) {
    TolvekCore::ByteBuffer body;
    body.writeUTF(name);
    body.writeBytes("to " + name);
    EXPECT_TRUE(ports.receive(*connect, body, 0));
  }
  EXPECT_EQ(got, "map:to map;chat:to chat;");
}

}  // namespace
