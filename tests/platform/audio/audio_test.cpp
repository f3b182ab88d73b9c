#include "platform/audio/audio.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

#include "base/bytes.h"
#include "base/files.h"
#include "platform/audio/mixer.h"
#include "platform/scene/app.h"

namespace platform {
namespace {

std::string Wav(int frames, int rate, std::int16_t value) {  // mono, every sample the same
  std::string data;
  for (int i = 0; i < frames; ++i) Put(data, value);
  std::string file = "RIFF";
  Put(file, std::uint32_t(36 + data.size()));
  file += "WAVEfmt ";
  Put(file, std::uint32_t(16));
  Put(file, std::uint16_t(1));
  Put(file, std::uint16_t(1));
  Put(file, std::uint32_t(rate));
  Put(file, std::uint32_t(rate * 2));
  Put(file, std::uint16_t(2));
  Put(file, std::uint16_t(16));
  file += "data";
  Put(file, std::uint32_t(data.size()));
  return file + data;
}

std::vector<float> Hear(double seconds) {
  std::vector<float> stereo(std::size_t(seconds * Mixer::kRate) * 2);
  Mixer::Mix(stereo);
  return stereo;
}

class Audio : public testing::Test {
 protected:
  App app;
  Ref<AudioSource> source = SceneObject::Create("source")->Add<AudioSource>();
  Shared<AudioClip> clip = Make<AudioClip>(Wav(12000, 24000, 16384));  // half a second at half volume
};

TEST_F(Audio, PlaysToItsEndAtItsOwnRate) {
  source->clip = clip;
  source->volume = 0.5f;
  source->Play();
  const auto heard = Hear(0.4);
  EXPECT_NEAR(heard[1000], 0.25, 1e-3);
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_NEAR(source->Seconds(), 0.4, 0.001);
  Hear(0.11);
  EXPECT_FALSE(source->IsPlaying());
  source->loop = true;
  source->Play();
  Hear(2.25);
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_NEAR(source->Seconds(), 0.25, 0.001);
  source->object->SetActive(false);
  EXPECT_EQ(Mixer::VoiceCount(), 0);
}

TEST_F(Audio, PausingKeepsThePlace) {
  source->clip = clip;
  source->Play();
  Hear(0.1);
  source->Pause();
  EXPECT_EQ(Hear(1)[1000], 0);
  EXPECT_FALSE(source->IsPlaying());
  source->UnPause();
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_NEAR(source->Seconds(), 0.11, 0.001);
  source->SetSeconds(.3);
  EXPECT_NEAR(source->Seconds(), .3, .001);
}

TEST_F(Audio, NothingClicks) {
  const struct {
    const char* name;
    std::function<void()> act;
    float after;
  } cases[] = {
      {"paused", [&] { source->Pause(); }, 0},
      {"resumed", [&] { source->UnPause(); }, .5f},
      {"moved", [&] { source->SetSeconds(.3); }, .5f},
      {"softer", [&] { source->volume = .4f; }, .2f},
      {"switched off", [&] { source->object->SetActive(false); }, 0},
  };
  source->clip = clip;
  source->loop = true;
  source->Play();
  float last = Hear(.1).back();
  for (const auto& c : cases) {
    c.act();
    app.Step(.01);
    for (const float value : Hear(.1)) {
      ASSERT_LT(std::fabs(value - last), .002) << c.name;
      last = value;
    }
    EXPECT_NEAR(last, c.after, 1e-3) << c.name;
  }
}

TEST_F(Audio, WhatIsNoNumberIsSilentAndHarmsNobody) {
  const float none = std::nanf(""), endless = INFINITY;
  const auto other = SceneObject::Create("other")->Add<AudioSource>();
  SceneObject::Create("ears")->Add<AudioListener>();
  for (const auto& one : {source, other}) {
    one->clip = clip;
    one->loop = true;
    one->Play();
  }
  const auto level = [&] {
    app.Step(.01);
    return Hear(.1).back();
  };
  for (const float bad : {none, endless, -1.f}) {
    source->volume = bad;
    EXPECT_NEAR(level(), .5, 1e-3) << bad;
    source->volume = 1;
    EXPECT_NEAR(level(), 1, 1e-3) << bad;
  }
  for (float AudioSource::* field : {&AudioSource::pitch, &AudioSource::spatial, &AudioSource::minDistance}) {
    const float before = std::exchange((*source).*field, none);
    EXPECT_GE(level(), .5) << "of the other at least";
    (*source).*field = before;
    EXPECT_NEAR(level(), 1, 1e-3);
  }
}

TEST_F(Audio, PlaceAndDistance) {
  SceneObject::Create("ears")->Add<AudioListener>();
  source->clip = clip;
  source->spatial = 1;
  source->minDistance = 0;
  source->maxDistance = 10;
  source->object->SetPosition({5, 0, 0});  // to the right, half way
  source->Play();
  const auto heard = Hear(0.1);
  EXPECT_NEAR(heard[2000], 0, 1e-3);
  EXPECT_NEAR(heard[2001], 0.25, 1e-3);
}

TEST_F(Audio, ReadsOgg) {
  const Shared<AudioClip> hit = Make<AudioClip>(*ReadFile("demo/assets/Sounds/sword_hit.ogg"));
  EXPECT_NEAR(hit->Seconds(), .9, .01);
  source->clip = hit;
  source->Play();
  const auto heard = Hear(.1);
  EXPECT_GT(*std::ranges::max_element(heard), .3f);
}

TEST_F(Audio, RefusesWhatIsNoSound) {
  EXPECT_THROW(AudioClip("text"), std::runtime_error);
  EXPECT_THROW(AudioClip("OggS and nothing more"), std::runtime_error);
}

TEST_F(Audio, AWavIsAsLongAsItSays) {
  std::string file = Wav(100, 24000, 1);
  file.replace(40, 4, "\xF0\xFF\xFF\x7F");
  EXPECT_THROW(source->clip = Make<AudioClip>(file), std::runtime_error);
  source->clip = Make<AudioClip>(Wav(0, 24000, 0));
  source->loop = true;
  source->Play();
  Hear(0.01);
  EXPECT_FALSE(source->IsPlaying());
}

}  // namespace
}  // namespace platform
