// Films, tweens and sounds as the scripts of the whole game use them.
#include <gtest/gtest.h>

#include "assets/asseter.h"
#include "game/script/video_companions.h"
#include "game/script/video_help.h"
#include "platform/canvas/label.h"
#include "support/error_of.h"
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

  player->SetEnabled(false);  // it is told to play, and never gets to it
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

TEST(ScriptHelps, TweensAndSoundsReportByNumber) {
  PlayedGame played;
  played.Boot();
  played.Lua(R"(
    told, color, place = '', CS.platform.Color(1, 1, 1, 1), CS.platform.Vec3(0, 0, 0)
    CS.TweenHelp._tweenCompleteEvent = function(id) told = told .. id .. ' ' end
    local fade = CS.LuaTweenUtility.TweenToAlpha(function() return color end, function(c) color = c end, 0, .1)
    CS.TweenHelp.SetTweenCompleteEvent(5, fade)
    CS.TweenHelp.SetTweenCompleteEvent(6, fade)
    CS.LuaTweenUtility.TweenVector3(function() return place end, function(p) place = p end, CS.platform.Vec3(1, 2, 3), .1))");
  played.Step(2);
  played.Lua("assert(color.a > 0 and color.a < 1) color.g = .5");
  played.Step(10);
  played.Lua(R"(
    assert(told == '6 ' and color.a == 0 and color.g == .5 and place.z == 3)
    local audio = CS.TolvekAmbrel.Audio.AudioManager.Instance
    local music, sound = audio:PlayMusic('Sounds/victory', 1), audio:PlaySound('Sounds/victory', 1, 1)
    CS.AudioManagerHelp._playStateEvent = function(number, state)
      if state == 1 then print(number == music and 'music stopped' or number == sound and 'sound stopped') end
    end
    CS.AudioManagerHelp.SetMusicStateChangeEvent(music)
    CS.AudioManagerHelp.SetSoundStateChangeEvent(sound)
    audio:PlayMusic('Sounds/click', 1)
    audio:PlaySound('Sounds/click', 1, 1))");
  played.RunUntilLogged("music stopped");
  played.RunUntilLogged("sound stopped");
}

TEST(ScriptHelps, DotsAndPoolsBeginAnewAfterARestart) {
  PlayedGame played;
  played.Boot();
  for (int round = 0; round < 2; ++round) {
    played.log.entries.clear();
    played.Lua(R"(
      local Manager, app = CS.TolvekAmbrel.Resource.ResourcesManager, CS.TolvekAmbrel.App.QNApplication.Instance
      assert(not CS.RedPointHelp.GetNodeId('Test') and Manager.RESROOT == '')
      CS.RedPointHelp.AddRedPointNode('Test')
      Manager.RESROOT = 'root/'
      if not app:GetManager('TolvekAmbrel.Resource.ResourcesManager') then
        Manager.Instance:Init()
        app:AddManager(Manager.Instance)
      end
      Manager.Instance.PoolMg:LoadObjectFromPool('Effects$sparkle', function(it) print('got ' .. it.name) end, 'Test'))");
    played.RunUntilLogged("got Sparkle(Clone)");
    played.Restart();
  }
}

}  // namespace
