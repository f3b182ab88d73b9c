// Port handlers for connections that don't carry the game's requests.
#pragma once

#include <map>

#include "net/data_access.h"

// A body begins with the name of a port; its handler gets the rest, as bytes.
class TransmitPort : public PortHandler {
 public:
  void addPort(const std::string& portName, ReceiveFun receiveFun) {
    ports_[portName] = std::move(receiveFun);
  }
  ReceiveFun getPort(const std::string& portName) const;
  bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) override;

 private:
  std::map<std::string, ReceiveFun> ports_;
};

// ReceiveFunction also gets the whole body, as a message.
class ErlTransmitPort : public TransmitPort {
 public:
  ReceiveFun ReceiveFunction;
  bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) override;
};

// Handle answers to pings, and set `ping`. PingPort reads a time from the answer, ErlPingPort the clock.
class PingPort : public PortHandler {
 public:
  bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) override;
};
class ErlPingPort : public PortHandler {
 public:
  bool receive(Connect& connect, TolvekCore::ByteBuffer& data, std::int64_t receiveId) override;
};
