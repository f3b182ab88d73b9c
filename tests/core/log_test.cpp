/*
 * Checks which messages Log passes on, how it builds their text and which calls it lists. The
 * Logger fixture is itself the receiver: it registers with Log, and each channel stores its text
 * in `written` behind one letter. Tests then compare those letters or the whole text.
 */
#include "core/log.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "base/log.h"
#include "base/type.h"
#include "core/call_stack.h"

namespace TolvekCore {
namespace {

class Logger : public testing::Test, public LoggerUtility {
 protected:
  Logger() { Log::Init(this); }
  // Log holds a pointer to this fixture, so it is withdrawn here, and the level is turned off for
  // the tests that follow.
  ~Logger() override {
    Log::Init(nullptr);
    Log::Level = Log::LogLevel::Off;
  }
  void Debug(const std::string& message) override { written.push_back("D " + message); }
  void Info(const std::string& message) override { written.push_back("I " + message); }
  void Warning(const std::string& message) override { written.push_back("W " + message); }
  void Error(const std::string& message) override { written.push_back("E " + message); }

  std::vector<std::string> written;
};

TEST_F(Logger, LevelHoldsBackAllButErrors) {
  struct Case {
    const char* level;
    std::string channels;
  };
  // One letter per call below that gets through: two debug calls, info, warning, error and fatal.
  // Fatal arrives on the error channel, so "EE" remains even at "Off".
  for (const Case& c : {Case{"All", "DDIWEE"},
                        {"Debug", "DDIWEE"},
                        {"Info", "IWEE"},
                        {"Warning", "WEE"},
                        {"Error", "EE"},
                        {"Off", "EE"}}) {
    Log::Level = Log::LogLevel(platform::TypeOf<Log::LogLevel>().FindConstant(c.level)->value);
    written.clear();
    Log::Debug("a");
    Log::DebugColor("a");
    Log::Info("a");
    Log::Warning("a");
    Log::Error("a");
    Log::LogFatal("a");
    std::string channels;
    for (const std::string& message : written) channels += message[0];
    EXPECT_EQ(channels, c.channels) << c.level;
  }
}

TEST_F(Logger, Texts) {
  Log::Level = Log::LogLevel::All;
  const char* absent = nullptr;
  const std::runtime_error error("boom");
  Log::Warning("a", absent, std::string("b"), -1, 0.5, true);
  // Has to stay directly below the Warning call, whose line number it computes.
  const std::string line = std::to_string(__LINE__ - 1);
  Log::Warning(error, "a", 2);
  Log::LogFatal("a");
  Log::LogFatal(error, "a");
  Log::DebugColor("<color=red>", 7);
  ASSERT_EQ(written.size(), 5u);
  // The arguments are joined without separators and the null pointer adds nothing: a, b, -1, 0.5
  // and true give "ab-10.5true".
  EXPECT_TRUE(written[0].starts_with(
      "W Waining:ab-10.5true\nat TolvekCore::(anonymous namespace)::Logger_Texts_Test.TestBody( in "))
      << written[0];
  EXPECT_NE(written[0].find("log_test.cpp:" + line + ")\n"), written[0].npos) << written[0];
  // With an exception, its own text takes the place of the list of calls.
  EXPECT_EQ(written[1], "W Waining:a2\nboom\n");
  EXPECT_TRUE(written[2].starts_with("E Fatal:a\nat ")) << written[2];
  EXPECT_EQ(written[3], "E Error:a\nboom\n") << "a fatal exception is an error by name";
  EXPECT_EQ(written[4], "D <color=red>7");
}

TEST_F(Logger, TellsTheCallsThatLedThere) {
  CallStack::Prepare();
  std::string message;
  // The names of the calls may not be ready at first, so it logs again every 10 ms, for about 30
  // seconds at most.
  for (int i = 0; i < 3000 && message.find("Guarded") == message.npos; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    platform::Guarded([] { Log::Error("a"); });
    // Takes the message and empties `written` for the next try; at(0) throws if nothing was
    // logged.
    message = std::exchange(written, {}).at(0);
  }
  EXPECT_TRUE(message.starts_with("E Error:a\nat TolvekCore::")) << message;
  EXPECT_NE(message.find("Guarded( in base/log.h:"), message.npos) << message;
  // The list must begin with the caller, so neither the frames of Log itself nor those of system
  // libraries may appear.
  EXPECT_EQ(message.find("core/log."), message.npos) << "its own calls: " << message;
  EXPECT_EQ(message.find("/usr/"), message.npos) << "those of the library: " << message;
}

TEST_F(Logger, AssertThrowsAndLogsNothing) {
  Log::Assert(true, "fine");
  try {
    Log::Assert(false, "no target");
    FAIL();
  } catch (const std::runtime_error& error) {
    EXPECT_STREQ(error.what(), "no target");
  }
  EXPECT_THROW(Log::Assert(false), std::runtime_error);
  // The failure travels in the exception alone, so whoever catches it decides whether to log it.
  EXPECT_TRUE(written.empty());
}

}  // namespace
}  // namespace TolvekCore
