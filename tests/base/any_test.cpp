#include "base/any.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

enum class EColor : std::uint8_t { Red, Blue };
struct Named {
  virtual ~Named() = default;
};
struct Unit : SharedObject, Named {};
struct Building : SharedObject {};
DESCRIBE_ENUM(EColor, Red, Blue)

TEST(Any, Values) {
  struct Case {
    Any value;
    std::string text;
  };
  for (const Case& c : {Case{nullptr, ""},
                        {"", ""},
                        {static_cast<const char*>(nullptr), ""},
                        {Text("ab"), "ab"},
                        {-3, "-3"},
                        {std::uint64_t(-1), "18446744073709551615"},
                        {0.1f, "0.1"},
                        {200000.0, "200000"},
                        {1e300, "1E+300"},
                        {true, "true"},
                        {EColor::Blue, "Blue"},
                        {EColor(7), "7"},
                        {std::vector<int>(2), "std::vector<int>"}}) {
    const Any copy = c.value;
    EXPECT_EQ(copy.ToString(), c.text);
    EXPECT_EQ(bool(copy), c.value.GetType() != nullptr);
  }
  EXPECT_EQ(Any(std::int16_t(-3)).Get<std::int64_t>(), -3);
  EXPECT_EQ(Any(3.0).Get<EColor>(), EColor(3));
  EXPECT_EQ(Any("abc").Get<std::string>(), "abc");
  EXPECT_EQ(Any(std::vector<int>(3)).As<const std::vector<int>>()->size(), 3u);
  EXPECT_EQ(Any(7).As<const double>(), nullptr);
  EXPECT_THROW(Any(3.5).Get<int>(), std::runtime_error);
  EXPECT_THROW(Any("3").Get<int>(), std::runtime_error);
  EXPECT_THROW(Any().Get<std::string_view>(), std::runtime_error);
}

TEST(Any, TextTakesTheRoomOfTheLastUnlessThatIsShared) {
  Any told = 3;
  told.SetText("a text that is too long to need no room of its own");
  const char* room = told.Get<std::string_view>().data();
  told.SetText("the next");
  EXPECT_EQ(told.Get<std::string_view>(), "the next");
  EXPECT_EQ(static_cast<const void*>(told.Get<std::string_view>().data()), room);
  const Any kept = told;
  told.SetText("the last");
  EXPECT_EQ(kept.Get<std::string_view>(), "the next");
  EXPECT_EQ(told.Get<std::string_view>(), "the last");
}

TEST(Any, Objects) {
  auto unit = Make<Unit>();
  const Any lent = unit.Get(), byInterface = static_cast<Named*>(unit.Get());
  Any kept = unit;
  EXPECT_EQ(lent.As<Unit>(), unit.Get());
  EXPECT_EQ(byInterface.As<Unit>(), unit.Get());
  EXPECT_EQ(kept.As<Named>(), unit.Get());
  EXPECT_EQ(lent.As<Building>(), nullptr);
  unit = nullptr;
  EXPECT_TRUE(lent.As<Unit>()) << "still kept";
  kept = nullptr;
  EXPECT_FALSE(lent.As<Unit>());
}

}  // namespace
}  // namespace platform
