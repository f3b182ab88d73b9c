#include "assets/download_manager.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "base/clock.h"
#include "core/md5_utils.h"
#include "platform/audio/audio_clip.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "standins/http_server.h"
#include "support/asset_files.h"
#include "support/bundle_set.h"
#include "support/caught_log.h"
#include "support/hex.h"

namespace {

using namespace platform;
using Engine::Ambrel::Asset;

class WebAssets : public testing::Test {
 protected:
  WebAssets() {
    Serve("/my face", picture);
    Serve("/page", "<html>");
  }
  void Serve(const std::string& path, const std::string& body) {
    server.Route(path, [this, body](const auto&) { return ++transfers, HttpServer::Reply{.body = body}; });
  }
  void Ask(const std::string& address, Ref<SceneObject> object, const Type& type = TypeOf<Texture>()) {
    DownLoadAssetManager::Instance()->DownLoad(address, object, type,
                                               [this](Asset got) { answers.push_back(got); });
  }
  Asset Get(const std::string& address, const Type& type = TypeOf<Texture>()) {
    answers.clear();
    Ask(address, holder, type);
    WaitUntil([&] { return !answers.empty(); });
    return answers.at(0);
  }
  void WaitUntil(const std::function<bool()>& done) {  // steps frames in which no game time passes
    for (const double end = SteadySeconds() + 60; !done() && SteadySeconds() < end; std::this_thread::yield())
      app.Step(0);
    EXPECT_TRUE(done());
  }
  static std::string CacheOf(const std::string& address) {
    return GetFolders().persistent + "/DownLoadAssetCache/" + TolvekCore::Misc::MD5Utils::GetMD5(address) +
           ".png";
  }

  EmptyFolders folders;
  std::atomic<int> transfers = 0;
  HttpServer server;
  App app;
  CaughtLog log;
  const std::string picture = PngOf(3, 2), url = server.Url("/my face");
  const Ref<SceneObject> holder = SceneObject::Create("Holder");
  std::vector<Asset> answers;
};

TEST_F(WebAssets, FromTheWebThenFromMemoryThenFromTheCache) {
  const auto first = SceneObject::Create("First"), gone = SceneObject::Create("Gone");
  DownLoadAssetManager::Instance()->DownLoad(url, first, TypeOf<Sprite>(),
                                             [](Asset) { throw std::runtime_error("a caller's"); });
  Ask(url, gone);
  Ask(url, first);
  DestroyNow(gone);
  WaitUntil([&] { return ReadFile(CacheOf(url)) == picture; });
  ASSERT_EQ(answers.size(), 1u);
  const Ref<Texture> texture = answers[0].As<Texture>();
  EXPECT_EQ(texture->Width(), 3);
  EXPECT_TRUE(texture->keep);

  const auto second = SceneObject::Create("Second");
  Ask(url, second);
  EXPECT_EQ(answers.at(1).Get(), texture.Get());
  DestroyNow(first);
  app.Step(1.5);
  DestroyNow(second);
  app.Step(4.5);
  EXPECT_TRUE(texture);
  app.Step(1);
  EXPECT_FALSE(texture);

  OpenScripts();
  RunScript("CS.DownLoadAssetManager.Instance:DownLoad('" + url +
            "', CS.platform.SceneObject.Find('Holder'), 'Texture', function(got) got.name = 'seen' end)");
  EXPECT_EQ(NameOfAsset(Get(url)), "seen");
  CloseScripts();
  EXPECT_EQ(transfers, 1);
  EXPECT_EQ(log.entries.size(), 1u) << log.Text();
}

TEST_F(WebAssets, EveryFailureIsAnsweredAndLeavesNothing) {
  Serve("/huge", PngOf(2049, 2048));
  const std::string secret = "file://" + GetFolders().persistent + "/secret.png";
  ReplaceFile(secret.substr(7), picture);
  const struct {
    std::string address;
    const Type& type;
    std::string logged;
  } cases[] = {{server.Url("/none"), TypeOf<Texture>(), "下载失败: url：" + server.Url("/none") + "\n"},
               {server.Url("/page"), TypeOf<AudioClip>(), "下载失败: url：" + server.Url("/page") + "\n"},
               {server.Url("/huge"), TypeOf<Texture>(),
                "the picture is too large, with more than 2048 x 2048 pixels: " + server.Url("/huge") + "\n"},
               {secret, TypeOf<Texture>(), "下载失败: url：" + secret + "\n"},
               {url, TypeOf<SceneObject>(), "不支持的类型 platform::SceneObject\n"},
               {"", TypeOf<Texture>(), ""}};
  for (const auto& [address, type, logged] : cases) {
    log.entries.clear();
    EXPECT_FALSE(Get(address, type) || Get(address, type));
    EXPECT_EQ(log.Text(), logged + logged);
    EXPECT_FALSE(ReadFile(CacheOf(address)));
  }
}

TEST_F(WebAssets, ALargePictureArrives) {
  Serve("/large", PngOf(2048, 2048));
  const auto texture = Get(server.Url("/large")).As<Texture>();
  EXPECT_TRUE(texture && texture->Width() == 2048) << log.Text();
}

TEST_F(WebAssets, ADamagedCacheFileIsReplacedOnlyByWhatDecodes) {
  ReplaceFile(CacheOf(url), "damaged");
  Serve("/my face", "<html>");
  EXPECT_FALSE(Get(url));
  EXPECT_TRUE(log.Text().starts_with("DownLoadAssetManager : LoadLocalFile error : "));
  EXPECT_EQ(ReadFile(CacheOf(url)), "damaged");

  Serve("/my face", picture);
  EXPECT_TRUE(Get(url));
  WaitUntil([&] { return ReadFile(CacheOf(url)) == picture; });
}

TEST_F(WebAssets, ASoundArrivesThoughItCannotBeSaved) {
  Serve("/horn", "RIFF" + FromHex("28 00 00 00") + "WAVEfmt " +
                     FromHex("10 00 00 00 01 00 01 00 40 1F 00 00 80 3E 00 00 02 00 10 00") + "data" +
                     FromHex("04 00 00 00 01 00 02 00"));
  ReplaceFile(GetFolders().persistent + "/DownLoadAssetCache", "a file in the folder's place");
  EXPECT_EQ(Get(server.Url("/horn"), TypeOf<AudioClip>()).As<AudioClip>()->data->frames, 2);
  WaitUntil([&] { return log.Text().starts_with("DownLoadAssetManager save fail : "); });
}

}  // namespace
