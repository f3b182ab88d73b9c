// Tweens, sounds, red dots and pools as the scripts of the whole game use them.
#include <gtest/gtest.h>

#include "support/played_game.h"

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

  played.Lua(
      "CS.LuaTweenUtility.TweenToAlpha(function() return color end, function(c) color = c end, 1, 99)");
  played.Step(2);
  played.Lua("CS.LoadRegister.instance:RMLoadObject('UI/film', print)");
  played.Restart();
  EXPECT_EQ(played.log.Count(platform::LogKind::Exception), 0) << "what outlives its scripts ends quietly";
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
