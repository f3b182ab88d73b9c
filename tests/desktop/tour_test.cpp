// ./test ends by playing the tours themselves. These tests show that a tour fails when it should, and that it
// copes with an outside server that knows other players.
#include "desktop/tour.h"

#include <gtest/gtest.h>

#include "desktop/roads.h"
#include "support/new_phone.h"

using namespace platform;

namespace {

std::string EndOf(Tour& tour, std::string_view last) try {
  tour.PlayTo(last);
  return "reached";
} catch (const std::runtime_error& error) {
  return error.what();
}

TEST(Tour, EndsAtAnErrorLineUnlessItIsForgiven) {
  for (const bool forgiven : {false, true}) {
    const NewPhone phone;
    Tour tour(ShortRoad());
    tour.beforeStep = [](const Tour::Step&) { LogError("out of tune"); };
    if (forgiven) tour.forgives = [](const LogEntry& entry) { return entry.message == "out of tune"; };
    EXPECT_EQ(EndOf(tour, "splash"),
              forgiven ? "reached" : "The tour ends at 'splash': the log says: out of tune");
  }
}

TEST(Tour, BuysAtASharedServerToo) {
  HttpServer server;
  const SdkService service(server);
  const AccountService accounts(server);
  for (const Tour::Road& road : {LongRoad(), StandAloneRoad(), StandAloneRoad()}) {
    const NewPhone phone;
    Tour tour(road, {.sdkServer = server.Url(), .debug = true});
    EXPECT_EQ(EndOf(tour, "purchase"), "reached");
  }
}

TEST(Tour, EndsAtAButtonThatSomethingCovers) {
  const NewPhone phone;
  Tour tour(ShortRoad());
  tour.PlayTo("real-name");  // its form covers the login's button
  tour.finger.patienceSeconds = 0;
  tour.finger.patienceFrames = 20;
  ASSERT_TRUE(Finger::Reads("登录账号"));
  EXPECT_THROW(tour.finger.TapCaption("登录账号"), std::runtime_error);
}

}  // namespace
