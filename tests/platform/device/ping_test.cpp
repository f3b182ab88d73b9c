/*
 * Pings two loopback addresses and a text that is no address, and expects the callback once for
 * each address, in the order of the list; a SocketError skips the test.
 */
#include "platform/device/ping.h"

#include <gtest/gtest.h>

#include <vector>

#include "platform/device/socket.h"

TEST(Ping, TellsEachHostThatAnswersOnce) {
  const std::string hosts[] = {"127.0.0.1", "no address", "127.0.0.2"};
  std::vector<std::string> answered;
  try {
    platform::Ping(hosts, 30, [&](const std::string& host) { answered.push_back(host); });
  } catch (const platform::SocketError& error) {
    GTEST_SKIP() << error.what();
  }
  EXPECT_EQ(answered, (std::vector{hosts[0], hosts[2]}));
}
