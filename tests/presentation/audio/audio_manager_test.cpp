#include "presentation/audio/audio_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "platform/audio/mixer.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"

namespace TolvekAmbrel::Audio {
namespace {

using namespace platform;

class Sounds : public testing::Test {
 protected:
  Sounds() {
    AudioManager::LoadAudioClipEvent = [this](std::string_view, Ref<Object>, AudioManager::Delivery done) {
      waiting.push_back(done);
    };
    AudioManager::UnLoadAudioClipEvent = [this](std::int64_t id) { return unbound.push_back(id), true; };
  }
  ~Sounds() override { AudioManager::Release(); }

  void Deliver(std::int64_t bindId,
               double seconds = 10) {  // answers the oldest request with a steady half level
    const auto frames = std::int64_t(seconds * Mixer::kRate);
    const AudioData data{Mixer::kRate, 1, frames, std::vector<std::int16_t>(std::size_t(frames), 16384), {}};
    Answer(Make<AudioClip>(std::make_shared<const AudioData>(data)), bindId);
  }
  void Answer(Shared<AudioClip> clip, std::int64_t bindId) {
    const AudioManager::Delivery done = waiting.at(0);
    waiting.erase(waiting.begin());
    done(clip, bindId);
  }
  float Hear(double seconds) {  // returns the level at the end
    std::vector<float> stereo(Mixer::kRate / 8 * 2);
    for (; seconds > 0; seconds -= .125) {
      app.Step(.125);
      Mixer::Mix(stereo);
    }
    quietest = *std::ranges::min_element(stereo) * 2;
    return stereo.back() * 2;
  }
  StateCallback Tell() {
    return [this](eAudioStateType type) { story += std::string(NameOf(type)) + " "; };
  }

  App app;
  CaughtLog log;
  const Ref<AudioManager> audio = AudioManager::Instance();
  std::vector<AudioManager::Delivery> waiting;
  std::vector<std::int64_t> unbound;
  std::string story;
  float quietest = 0;  // of the last Hear
};

TEST_F(Sounds, AFadeBeginsWhenTheClipHasComeAndIsHeard) {
  audio->SetMusicVolume(.8f);
  audio->FadeInMusic("a", .5f, 2);
  EXPECT_EQ(Hear(1), 0);
  EXPECT_FALSE(audio->IsMusicPlaying());
  Deliver(-1);
  EXPECT_NEAR(Hear(.5), .1, .002);
  EXPECT_NEAR(Hear(2), .4, .002);
  audio->FadeOutMusic(2, false);
  Hear(1);
  audio->FadeOutMusic(4, false);  // counts the second already passed
  EXPECT_NEAR(Hear(1), .2, .002);
  EXPECT_NEAR(Hear(3), 0, .002);
  EXPECT_TRUE(audio->IsMusicPlaying());
}

TEST_F(Sounds, MusicLoopsUntilAnotherTakesItsPlace) {
  audio->SetMusicStateChangeEvent(audio->PlayMusic("a", 1), Tell());
  Deliver(1, 3);
  Hear(3.5);
  EXPECT_EQ(story, "Started Started Finish ");
  audio->CrossFadeMusic("b", 1, 2);
  Deliver(2);
  audio->FadeInMusic(2);  // cannot bring the old one back
  EXPECT_NEAR(Hear(1), 1, .002);
  EXPECT_EQ(audio->MusicGroup()->PlayingAudioByTrackNumber(-1), 2);
  Hear(1.25);
  EXPECT_EQ(story, "Started Started Finish Stop ");
}

TEST_F(Sounds, ALoopGoesRoundWithoutAHoleAndEndsWithItsPass) {
  const int number = audio->PlayMusic("a", 1);
  audio->SetMusicStateChangeEvent(number, Tell());
  Deliver(1, .3);
  for (int i = 0; i < 8; ++i) {
    Hear(.125);
    if (i > 0) EXPECT_NEAR(quietest, 1, .002);  // a sound begins with a frame of silence
  }
  EXPECT_EQ(story, "Started Started Finish Started Finish ");
  story.clear();
  Hear(.125);
  audio->MusicGroup()->SetLoopByPlayerNumber(number, false);
  EXPECT_EQ(Hear(.125), 0) << "1.2 s are four passes";
  Hear(.125);
  EXPECT_EQ(story, "Started Finish Finish Stop ");
}

TEST_F(Sounds, VolumesAndFadesThatAreNoNumbersCountAsZero) {
  const float none = std::nanf("");
  audio->PlayMusic("a", 1);
  Deliver(1);
  audio->SetMusicVolume(none);
  EXPECT_EQ(audio->MusicVolume(), 0);
  EXPECT_NEAR(Hear(.25), 0, .002);
  audio->SetMusicVolume(1);
  audio->FadeOutMusic(none, false);
  EXPECT_NEAR(Hear(.25), 1, .002);
  audio->FadeOutMusic(1, false);
  EXPECT_NEAR(Hear(.5), .5, .002);
  audio->FadeInMusic(none);
  audio->CrossFadeMusic("a", none, none);
  EXPECT_NEAR(Hear(.25), 0, .002);
}

TEST_F(Sounds, APausedGroupStaysSilent) {
  audio->SetSoundPause(true);
  EXPECT_EQ(audio->PlaySound("a", 0, 1), -1);
  audio->SetMusicPause(true);
  audio->SetMusicStateChangeEvent(audio->PlayMusic("a", 1), Tell());
  Deliver(1);
  EXPECT_EQ(Hear(1), 0);
  audio->SetMusicPause(false);
  EXPECT_NEAR(Hear(1), 1, .002);
  EXPECT_EQ(story, "Started Recover ");
}

TEST_F(Sounds, TracksDisplaceAndLateClipsAreLetGo) {
  const int first = audio->PlaySound("a", 3, 1), second = audio->PlaySound("a", 3, 1);
  const int loose = audio->PlaySound("a", 0, 1), looseToo = audio->PlaySound("a", 0, 1);
  audio->SetSoundStateChangeEvent(second, [](eAudioStateType) { throw std::runtime_error("clumsy"); });
  audio->SetSoundStateChangeEvent(looseToo, Tell());
  Deliver(1, 1);
  Deliver(2, 1);
  Hear(.25);  // the callbacks of the others are still to come
  Deliver(3, 1);
  Deliver(4, 1);
  EXPECT_TRUE(!audio->IsSoundPlaying(first) && audio->IsSoundPlaying(second) && audio->IsSoundPlaying(loose));
  EXPECT_EQ(audio->GetSoundPlayingNumber(0), 2);
  Hear(1.5);
  EXPECT_EQ(story, "Started Finish Stop ");
  EXPECT_EQ(unbound, (std::vector<std::int64_t>{1, 3, 4}));
  EXPECT_EQ(log.entries.size(), 1u);
}

TEST_F(Sounds, AMissingClipEndsItsVoiceAndPlaysOnceItIsBack) {
  const int number = audio->PlaySound("a", 0, 1);
  Answer(nullptr, -1);
  EXPECT_FALSE(audio->IsSoundPlaying(number));
  audio->PlaySound("a", 0, 1);
  Deliver(1);
  EXPECT_NEAR(Hear(.25), 1, .002);
}

TEST_F(Sounds, TheCacheKeepsTheNewestAndThePinned) {
  audio->LoadAudioClip("pinned");
  Deliver(9);
  std::int64_t id = 0;
  for (const char* path : {"a", "b", "c"}) {
    audio->PlaySound(path, 0, 1);
    Deliver(++id, .1);
    Hear(.5);
  }
  EXPECT_EQ(unbound, (std::vector<std::int64_t>{1, 2}));
  audio->UnLoadAudioClip("pinned");
  audio->UnLoadAudioClip("c");
  audio->LoadAudioClip("c");  // its old entry's turn in the queue must not drop this one
  Deliver(4);
  audio->PlaySound("d", 0, 1);
  audio->PlaySound("c", 0, 1);
  EXPECT_EQ(waiting.size(), 1u);
  EXPECT_EQ(unbound, (std::vector<std::int64_t>{1, 2, 9, 3}));
}

TEST_F(Sounds, ACallersSourceAndTheManagerMayGoAtAnyTime) {
  const auto source = SceneObject::Create("Mill")->Add<AudioSource>();
  source->loop = true;
  const int number = audio->CrossFadeSoundByAudioSource(*source, "a", 0, 1, 0);
  Deliver(1, .2);
  EXPECT_NEAR(Hear(1), 1, .002);
  audio->SetSoundStateChangeEvent(number, [this](eAudioStateType) { audio->DestroySelf(); });
  DestroyNow(source->object);
  Hear(.25);
  EXPECT_FALSE(audio);
}

TEST_F(Sounds, ASourcePlaysItsNewestSoundAndALostOneIsReplaced) {
  const auto source = SceneObject::Create("Mill")->Add<AudioSource>();
  for (const char* path : {"a", "b"}) {
    audio->CrossFadeSoundByAudioSource(*source, path, 3, 1, 1);
    Deliver(1);
    EXPECT_NEAR(Hear(1.5), 1, .002) << path;
  }
  audio->FadeOutAllSound(0);

  audio->SetSoundStateChangeEvent(audio->PlaySound("c", 0, 1),
                                  [this](eAudioStateType) { DestroyNow(audio->object->Get<AudioSource>()); });
  Deliver(2);
  Hear(.25);
  audio->PlaySound("d", 0, 1);
  Deliver(3);
  EXPECT_NEAR(Hear(.25), 1, .002);
}

TEST_F(Sounds, ALoopOnAnObjectThatIsSwitchedOffIsSilentUntilItIsBack) {
  const auto source = SceneObject::Create("Mill")->Add<AudioSource>();
  source->loop = true;
  audio->CrossFadeSoundByAudioSource(*source, "a", 0, 1, 0);
  Deliver(1);
  for (const bool on : {false, true}) {
    source->object->SetActive(on);
    EXPECT_NEAR(Hear(.5), on, .002);
  }
}

TEST_F(Sounds, FromScripts) {
  OpenScripts();
  RunScript(R"(audio = CS.TolvekAmbrel.Audio.AudioManager.Instance
               audio.SoundVolume = 0.5
               audio:SetSoundStateChangeEvent(audio:PlaySound("a", 1, 0.5), function(type) heard = type end))");
  Deliver(1);
  EXPECT_NEAR(Hear(.25), .25, .002);
  RunScript("audio:FadeOutAllSound(0) assert(heard == CS.TolvekAmbrel.Audio.eAudioStateType.Stop)");
  CloseScripts();
}

}  // namespace
}  // namespace TolvekAmbrel::Audio
