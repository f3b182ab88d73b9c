// What the start shows before the loading screen: the edition's film, then a picture that fades in.
#include <algorithm>

#include "application/launcher.h"
#include "application/loading/launcher_loading.h"
#include "game/script/video_help.h"
#include "game/start/start_up.h"
#include "platform/motion/tween.h"
#include "platform/scene/time.h"
#include "platform/video/video_player.h"

using platform::Graphic, platform::Ref, platform::Routine, platform::SceneObject, platform::VideoPlayer;

static void SetAlpha(Graphic& image, float alpha) {
  platform::Color color = image.color;
  color.a = alpha;
  image.SetColor(color);
}

Routine AppStartUp::ShowSplash() {
  const Ref<LauncherLoading> loading = LauncherLoading::GetOrCreateLoading();
  if (Launcher::Instance()->ShowSplash) {
    loading->SetActiveLoading(false);  // an earlier dialog may have shown it
    PlaySplashAnimation([self = Ref<AppStartUp>(this)] { self->splashDone_ = true; });
    co_await platform::Until([this] { return splashDone_; });
  }
  loading->SetActiveLoading(true);
  loadingRoot->Child("Canvas/Splash")->SetActive(false);
}

Ref<SceneObject> AppStartUp::PlaySplashAnimation(Action complete) {
  const Ref<SceneObject> splash = GetOrCreateLoadingRoot()->Child("Canvas/Splash");
  splash->SetActive(false);
  for (const auto& [name, alpha] : {std::pair{"splash", 1.f}, {"splash2", 0.f}}) {
    SetAlpha(*splash->Child(name)->Get<Graphic>(), alpha);
    splash->Child(name)->SetActive(false);
  }
  PlayKavrinCG([splash, complete] {
    const Ref<Graphic> image = splash->Child("splash2")->Get<Graphic>();
    splash->SetActive(true);
    image->object->SetActive(true);
    platform::TweenTo<float>([image] { return image->color.a; }, [image](float a) { SetAlpha(*image, a); }, 1,
                             1.5f)
        ->SetEase(platform::Ease::OutQuart)
        ->OnComplete(complete);
  });
  return splash;
}

void AppStartUp::PlayKavrinCG(Action complete) {
  const Ref<SceneObject> film = GetOrCreateLoadingRoot()->Child("Canvas/KavrinCG");
  const Ref<VideoPlayer> player = VideoHelp::GetVideoPlayer(film);
  const auto end = [film, complete] {
    film->SetActive(false);
    if (complete) complete();
  };
  if (!player->clip) return end();  // a player without a clip reports no end
  film->SetActive(true);  // it plays when it is shown
  VideoHelp::SetDirectAudioVolume(player, VideoHelp::GetMusicSize());
  player->loopPointReached = [end](VideoPlayer&) { end(); };
  player->errorReceived = [end](VideoPlayer&, const std::string&) { end(); };
}

Routine AppStartUp::_delay(float second, Action action) {
  co_await platform::Seconds(second);
  if (action) action();
}

Routine AppStartUp::_fade(Ref<Graphic> image, float alphaValue, float duration, Action onComplete) {
  const float from = image->color.a;
  for (float part = 0; part < 1;) {
    co_await platform::NextFrame();
    part = std::min(part + platform::Time::Delta() / duration, 1.f);
    SetAlpha(*image, from + (alphaValue - from) * part);
  }
  if (onComplete) onComplete();
}
