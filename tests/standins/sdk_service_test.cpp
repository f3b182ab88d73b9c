#include "standins/sdk_service.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/temporary_folder.h"
#include "platform/device/http.h"
#include "standins/sdk_common.h"
#include "support/caught_log.h"

namespace {

// A login makes an account, which is then saved.
void LogIn(const HttpServer& server, std::string_view uid) {
  platform::HttpTransfer transfer;
  FetchHttp({.url = server.Url(fmt::format("/api/p1/login_three/o_system/android?uid={}&token={}",
                                           platform::EscapeForm(uid), SdkCommon::ChannelToken(uid)))},
            transfer);
}

TEST(SdkService, AccountsThatCannotBeReadAreSetAside) {
  const TemporaryFolder folder;
  const std::string file = folder / "accounts.json";
  CaughtLog log;
  int unread = 0;
  for (const std::string damaged : {R"({"v1":{"gold":600000})", "", "[]", "null"}) {
    platform::ReplaceFile(file, damaged);
    for (const char* uid : {"7", "8\xff"}) {  // the second start finds what the first one saved
      HttpServer server;
      SdkService service(server);
      service.KeepAccounts(file);
      LogIn(server, uid);
    }
    const std::string kept = platform::ReadFile(file).value_or("");
    EXPECT_TRUE(kept.starts_with(R"({"v7":{)") && kept.find(R"("v8)") != kept.npos) << kept;
    EXPECT_EQ(platform::ReadFile(fmt::format("{}.unread{}", file, ++unread)), damaged);
  }
  EXPECT_EQ(log.Count(platform::LogKind::Warning), unread);
}

}  // namespace
