#include "core/guard.h"

#include <gtest/gtest.h>

#include <thread>

#include "core/code_timer.h"
#include "support/caught_log.h"

namespace {

TEST(Guard, SaysWhatIsMissing) {
  const std::vector<std::string> texts = {"a", "", "c"}, none;
  EXPECT_TRUE(Guard::AssertException(true, "fine"));
  EXPECT_NO_THROW(Guard::ElementNotEmptyOrNull(none, "texts"));
  EXPECT_THROW(Guard::CountGreaterZero(none, "texts"), std::invalid_argument);
  EXPECT_THROW(Guard::NotNull(static_cast<int*>(nullptr), "number"), std::invalid_argument);
  EXPECT_THROW(Guard::NotEmptyOrNull("", "text"), std::invalid_argument);
  EXPECT_THROW(Guard::Requires<std::bad_cast>(false), std::bad_cast);
  try {
    Guard::ElementNotEmptyOrNull(texts, "texts");
    FAIL();
  } catch (const Guard::ArgumentNullException& error) {
    EXPECT_STREQ(error.what(), "Argument element can not be Empty or Null.");
    EXPECT_EQ(error.ParamName, "texts");
  }
}

TEST(CodeTimer, KeepsAndLogsResults) {
  CaughtLog log;
  int runs = 0;
  CodeTimer::Time("", 3, [&] { ++runs; });
  EXPECT_EQ(runs, 0);
  CodeTimer::Time("sleep", 3, [&] {
    ++runs;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  });
  EXPECT_EQ(runs, 3);
  const CodePerformance& result = CodeTimer::Results().at("sleep").at(0);
  EXPECT_GE(std::stoi(result.costTime), 3);
  EXPECT_EQ(log.Text(), "sleep耗时:" + result.costTime + "\n");
  CodeTimer::Clear();
  CodeTimer::Time("more", 1, [] {});
  EXPECT_TRUE(CodeTimer::Results().empty());
}

}  // namespace
