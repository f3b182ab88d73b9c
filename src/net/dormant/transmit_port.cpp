/*
 * Handles bodies in two ways: by the port name at their start, looked up in the table that addPort
 * fills, or as ping answers. ErlTransmitPort runs the named handler first and then reads the same
 * bytes again. Each receive returns true, even when no handler wanted the body.
 */
#include "net/dormant/transmit_port.h"

#include "core/math.h"
#include "core/time_kit.h"

using platform::Any;
using TolvekCore::ByteBuffer;

ReceiveFun TransmitPort::getPort(const std::string& portName) const {
  const auto port = ports_.find(portName);
  return port == ports_.end() ? ReceiveFun() : port->second;
}

bool TransmitPort::receive(Connect& connect, ByteBuffer& data, std::int64_t) {
  const platform::Text name = data.readUTF();
  if (const ReceiveFun handler = getPort(std::string(name.View()))) handler(&connect, data.Unread(), 0);
  return true;
}

bool ErlTransmitPort::receive(Connect& connect, ByteBuffer& data, std::int64_t receiveId) {
  TransmitPort::receive(connect, data, receiveId);
  if (!ReceiveFunction) return true;
  // The base class has read past the name, so go back to the start; otherwise the message would be
  // parsed from its middle.
  data.setOffset(0);
  ErlKVMessage message;
  message.bytesRead(data);
  ReceiveFunction(&connect, message, 0);
  return true;
}

bool PingPort::receive(Connect& connect, ByteBuffer& data, std::int64_t) {
  // An answer of 1500 with PingTime 1420 gives a ping of 80.
  connect.ping = TolvekCore::QNMath::ToInteger<std::int64_t>(data.readDouble() - double(connect.PingTime));
  connect.PingTime = 0;
  return true;
}

bool ErlPingPort::receive(Connect& connect, ByteBuffer&, std::int64_t) {
  connect.ping = TolvekCore::TimeKit::CurrentTimeMillis() - connect.PingTime;
  connect.PingTime = 0;
  return true;
}
