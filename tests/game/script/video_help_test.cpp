#include <gtest/gtest.h>

#include "assets/asseter.h"
#include "base/error_of.h"
#include "game/script/video_companions.h"
#include "game/script/video_help.h"
#include "platform/canvas/label.h"
#include "support/played_game.h"

using namespace platform;
using Engine::Ambrel::Asseter;

namespace {

class Films : public testing::Test {
 protected:
  Films() {
    played.Boot();
    node = Asseter::Instantiate(Asseter::LoadAsset<SceneObject>("UI/film", nullptr));
    player = node->Get<VideoPlayer>();
    VideoHelp::_onPrepareUpdateEvent = [this](int state, VideoPlayer&) { states += std::to_string(state); };
  }
  ~Films() override { VideoHelp::Release(); }
  bool IsShown() const { return node->Child("Playering")->ActiveSelf(); }

  PlayedGame played;
  Ref<SceneObject> node;
  Ref<VideoPlayer> player;
  std::string states;
};

TEST_F(Films, AFilmIsShownOncePreparedAndTellsItsEndOnce) {
  played.Lua(
      "local film = CS.platform.SceneObject.Find 'Film(Clone)' "
      "CS.VideoHelp.PlayVideo(film, 'Films/dawn') CS.VideoHelp.PlayVideo(film, 'Films/dawn')");
  EXPECT_FALSE(IsShown());
  played.Step(1);
  EXPECT_TRUE(IsShown());
  EXPECT_EQ(VideoHelp::GetImage(player)->texture->Size(),
            (Vec2{float(player->clip->width), float(player->clip->height)}));
  EXPECT_EQ(VideoHelp::VideoWidth, player->clip->width);
  played.Step(40, player->Length() / 30);
  EXPECT_EQ(states, "12");

  VideoHelp::LoadVideo(node, "Films/dawn");
  VideoHelp::LoadVideo(node, "Films/none");
  played.Step(40);
  EXPECT_EQ(states, "121") << "a paused film is neither stuck nor over";
  EXPECT_TRUE(!IsShown() && played.Logged("视频无法加载Films/none"));
  player->playbackSpeed = .01f;
  VideoHelp::Play(node);
  played.Step(12, player->Length() / 10);
  EXPECT_EQ(states, "1212") << "by the guard's clock";
  EXPECT_FALSE(player->IsPlaying());

  const Ref<VideoClip> clip = player->clip;
  VideoHelp::UnVideo(node);
  Asseter::ForceAssetRecyleCheck();
  played.Step(2);
  EXPECT_FALSE(clip || player->targetTexture || VideoHelp::GetImage(node)->texture);
}

TEST_F(Films, AFilmThatStandsStillIsPushedOnAndElseHasFailed) {
  player->playbackSpeed = 0;
  VideoHelp::PlayVideo(node, "Films/dawn");
  played.Step(35, .001);
  EXPECT_GT(player->Seconds(), 0);
  EXPECT_EQ(states, "1");

  player->SetEnabled(false);  // disabled, it never begins to play
  VideoHelp::Play(node);
  played.Step(31, .001);
  EXPECT_EQ(states, "1");
  played.Step(32, .001);
  EXPECT_EQ(states, "133");
  EXPECT_EQ(node->Get<VideoPreventJammed>()->videoTime, -1);
}

TEST_F(Films, TheFirstSubtitleThatFitsIsShown) {
  const Ref<VideoSubtitle> subtitles = node->Get<VideoSubtitle>();
  subtitles->AddSubtitleBlock(1, 1, 2, "first");
  subtitles->AddSubtitleBlock(2, .5, 3, "second");
  player->playbackSpeed = 0;
  VideoHelp::PlayVideo(node, "Films/dawn");
  for (const auto& [time, text] :
       {std::pair{.4f, ""}, {.5f, "second"}, {2, "first"}, {3.1f, ""}, {3, "second"}}) {
    subtitles->offset = time;
    played.Step(1);
    EXPECT_EQ(subtitles->subtitletext->text, text);
    EXPECT_EQ(subtitles->TextBg->ActiveSelf(), *text != 0);
  }
  subtitles->Stop();
  EXPECT_FALSE(subtitles->Enabled() || subtitles->TextBg->ActiveSelf() ||
               subtitles->subtitleBlockList.size());
}

TEST_F(Films, WrongTargetsAreNamed) {
  const Ref<SceneObject> bare = SceneObject::Create("Bare");
  EXPECT_EQ(ErrorOf([] { VideoHelp::Pause(7); }), "VideoPlayer.GetVideoPlayer 无法转化对象");
  EXPECT_EQ(ErrorOf([&] { VideoHelp::Show(bare); }), "VideoPlayer.GetQirRawImage 无法转化对象");
  EXPECT_EQ(ErrorOf([&] { VideoHelp::GetImage(bare->Add<VideoPlayer>()); }),
            "VideoPlayer.GetQirRawImage 无法找到子对象 Component");
  EXPECT_EQ(ErrorOf([] { ObjectOf(nullptr, "Op"); }), "Op 不能传递null");
  EXPECT_EQ(ErrorOf([] { ObjectOf(WhiteTexture(), "Op"); }), "Op 无法转化对象platform.Texture");
}

}  // namespace
