#include "game/lifetime.h"

#include <gtest/gtest.h>

#include "assets/bundle/database.h"
#include "base/error_of.h"
#include "devtools/remote/capture/log_files.h"
#include "devtools/remote/link/net_remote_connect.h"
#include "devtools/remote/link/records.h"
#include "game/script/scripted_screen.h"
#include "platform/assets/data_assets.h"
#include "sdk/bridge/run_time.h"
#include "support/played_game.h"
#include "ui/components/text/emoji_text.h"
#include "ui/framework/manager/ui_log.h"

using Engine::Bundle::BundleDatabase;
using RemoteNetDebug::CMD, RemoteNetDebug::RunLuaCodeData, RemoteNetDebug::RuntimeSaveToLocal;
using Link = RemoteNetDebug::NetRemoteConnect;

TEST(Lifetime, ADatabaseWithTypesThatTheGameDoesNotKnowIsRefused) {
  ConnectFloors();
  for (const auto list : {&BundleDatabase::processors, &BundleDatabase::decryptors}) {
    const auto database = platform::Make<BundleDatabase>();
    ((*database).*list).push_back("Newer");
    EXPECT_EQ(ErrorOf([&] { database->Initialize(); }), "未找到类型:Newer");
  }
}

TEST_F(ScriptedScreen, TheNextScriptsHaveTheirOwnFaces) {
  const auto index = platform::Make<platform::TextAsset>();
  index->bytes = "head";
  const auto read = [&] {
    const Node label = Show(R"({"name": "chat", "components": [{"class": "EmojiText"}]})");
    label->Get<EmojiText>()->m_EmojiData = index;
    label->Get<EmojiText>()->SetText("hi");
    Frames(1);
    return label->Get<EmojiText>()->emojiContent;
  };
  EXPECT_EQ(read() + read(), "head");
  platform::ReleaseScriptFunctions();
  EXPECT_EQ(read(), "head");
}

TEST(Lifetime, WhatDevelopersReadIsThereFromTheStartToTheEnd) {
  PlayedGame played;
  played.Boot();
  TolvekAmbrel::GUI::QirUI::Debug::UiLog::Error("no such page");
  EXPECT_TRUE(played.Logged("Error:no such page"));

  Launcher::Instance()->isOpenDebugger = true;
  Link::StartServer("127.0.0.1", 0);
  Link::StartClient("127.0.0.1", Link::ServerPort());
  played.RunUntil(Link::ServerIsConnected);
  Link::ServerSend(CMD::RunLuaCode, RunLuaCodeData{"print('asked')"});
  played.RunUntilLogged("asked");

  SdkRunTime::luaNotifyHandle = [](auto&&...) {};
  platform::ReleaseScriptFunctions();
  EXPECT_FALSE(SdkRunTime::luaNotifyHandle);

  played.game.reset();
  EXPECT_FALSE(Link::HasServer() || Link::HasClient());
  EXPECT_FALSE(std::filesystem::is_empty(RuntimeSaveToLocal::LogRoot()));
}
