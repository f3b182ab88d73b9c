#include "platform/video/video_player.h"

#include <gtest/gtest.h>

#include "platform/assets/object_archive.h"
#include "platform/audio/mixer.h"
#include "platform/gpu/screen.h"
#include "platform/scene/app.h"
#include "platform/scene/time.h"

#include "support/pictures.h"

namespace platform {
namespace {

struct Videos : testing::Test {
  App app;
  Ref<VideoPlayer> player = SceneObject::Create("film")->Add<VideoPlayer>();
  std::string told;

  Videos() {
    Watch(.1), loudest = 0;  // the sounds of earlier tests fade out
    player->clip = AssetAs<VideoClip>(BuiltInResources().Need("Launcher/film")[0]);
    player->prepareCompleted = [this](VideoPlayer&) { told += "prepared "; };
    player->loopPointReached = [this](VideoPlayer&) { told += "end "; };
    player->errorReceived = [this](VideoPlayer&, const std::string& error) { told += error; };
  }

  void Watch(double seconds) {
    for (const double until = Time::Real() + seconds; Time::Real() < until - 1e-6;) {
      std::vector<float> heard(Mixer::kRate / 30 * 2);
      Mixer::Mix(heard);
      for (const float value : heard) loudest = std::max(loudest, value);
      app.Step(1 / 30.);
    }
  }
  float loudest = 0;
};

TEST_F(Videos, PlayToTheirEnd) {
  EXPECT_EQ(player->clip->width, 1280);
  EXPECT_EQ(player->clip->height, 720);
  EXPECT_NEAR(player->Length(), 4.58, .01);
  player->Pause();
  player->Prepare();
  EXPECT_EQ(told, "");
  Watch(.5);
  EXPECT_EQ(told, "prepared ");
  EXPECT_EQ(player->Seconds(), 0);
  EXPECT_EQ(loudest, 0);

  player->Play();
  Watch(2.5);
  EXPECT_NEAR(player->Seconds(), 2.5, .05);
  EXPECT_GT(loudest, .1f);
  player->Pause();
  Watch(1);
  EXPECT_NEAR(player->Seconds(), 2.5, .05);
  player->StepForward();
  EXPECT_NEAR(player->Seconds(), 2.54, .05);
  player->playbackSpeed = 4;
  player->Play();
  Watch(.5);
  EXPECT_TRUE(player->IsPlaying());
  Watch(.1);
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_EQ(told, "prepared end ");
}

TEST_F(Videos, LoopAndStopWithTheirObject) {
  player->loop = true;
  player->Play();
  Watch(6);
  EXPECT_EQ(told, "prepared end ");
  EXPECT_NEAR(player->Seconds(), 6 - 4.58, .1);
  player->object->SetActive(false);
  EXPECT_EQ(Mixer::VoiceCount(), 0);
  player->object->SetActive(true);
  EXPECT_TRUE(player->IsPlaying());
}

TEST_F(Videos, TellWhatIsWrong) {
  EXPECT_THROW(VideoClip("no film"), std::runtime_error);
  EXPECT_THROW(VideoClip(*ReadFile("demo/assets/Sounds/victory.ogg")), std::runtime_error);
  std::string bytes = *player->clip->file;
  const VideoClip cut(std::string_view(bytes).substr(0, bytes.size() / 2));
  EXPECT_LT(cut.frameCount, player->clip->frameCount);
  std::size_t end = 0;
  for (int headers = 4; headers--;) end = bytes.find("OggS", end + 1);
  player->clip = Make<VideoClip>(std::string_view(bytes).substr(0, end));  // without pictures
  player->Play();
  Watch(.1);
  EXPECT_EQ(told, "the film is empty");
  EXPECT_FALSE(player->IsPlaying());
}

TEST_F(Videos, Picture) {
  Screen screen(64, 64, false);
  player->image = SceneObject::Create("screen")->Add<RawImage>();
  player->Play();
  EXPECT_TRUE(player->image->texture);  // else it is white until the first picture
  Watch(1);
  EXPECT_EQ(player->image->texture->Size(), (Vec2{1280, 720}));
  player->targetTexture = Make<Texture>(480, 270);
  Watch(1.6);
  ExpectPicture("film", *player->targetTexture);
}

}  // namespace
}  // namespace platform
