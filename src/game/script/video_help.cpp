#include "game/script/video_help.h"

#include "assets/asset_binding.h"
#include "base/hotfix.h"
#include "base/log.h"
#include "base/methods.h"
#include "game/script/video_companions.h"
#include "platform/device/preferences.h"

using namespace platform;
using Engine::Ambrel::AssetBinding, Engine::Ambrel::Asseter, Engine::Ambrel::BindId,
    Engine::Ambrel::kNoBinding;

// Beside a player: what keeps its clip loaded.
struct VideoClipBinding : Component {
  AssetBinding clip;
};
DESCRIBE(VideoClipBinding, Component) {}

namespace {

constexpr std::string_view kGetImage = "VideoPlayer.GetQirRawImage";

void Report(VideoHelp::State state, VideoPlayer& player) {
  if (VideoHelp::_onPrepareUpdateEvent) VideoHelp::_onPrepareUpdateEvent(state, player);
}

void OnPrepared(VideoPlayer& player) {
  if (player.IsPlaying()) VideoHelp::Show(&player);
  Report(VideoHelp::kPrepared, player);
}
void OnEnded(VideoPlayer& player) { Report(VideoHelp::kEnded, player); }
void OnFailed(VideoPlayer& player, const std::string&) { Report(VideoHelp::kFailed, player); }

// Gives the player its clip. Null when there is no such clip.
Ref<VideoPlayer> LoadClip(const Target& target, std::string_view path) {
  LogInfo("视频加载" + std::string(path));
  BindId binding = kNoBinding;
  const auto clip = AssetAs<VideoClip>(Asseter::LoadAsset(path, target.As<Object>(), binding));
  if (!clip) {
    LogError("视频无法加载" + std::string(path));
    return {};
  }
  const Ref<VideoPlayer> player = VideoHelp::GetVideoPlayer(target);
  player->clip = clip;
  AssetBinding& held = player->object->GetOrAdd<VideoClipBinding>()->clip;
  held.Accept(held.NewRequest(), binding);
  return player;
}

void SetShown(const Target& target, bool shown) {
  VideoHelp::GetPlayeringNode(target)->SetActive(shown);
  VideoHelp::GetImage(target)->SetColor(shown ? Color{1, 1, 1, 1} : Color{0, 0, 0, 0});
  VideoHelp::ReVideoPreventJammedTime(*VideoHelp::GetVideoPlayer(target), shown);
}

}  // namespace

// ---- the parts of a node ----

Ref<VideoPlayer> VideoHelp::GetVideoPlayer(const Target& target) {
  HOTFIX(target);
  return ComponentOf<VideoPlayer>(target, "VideoPlayer.GetVideoPlayer", Complaint::Short);
}

Ref<SceneObject> VideoHelp::GetPlayeringNode(const Target& target) {
  HOTFIX(target);
  const Ref<SceneObject> child = ObjectOf(target, kGetImage, Complaint::Short).Child("Playering");
  if (!child) throw std::invalid_argument(std::string(kGetImage) + " 无法转化对象");
  return child;
}

Ref<RawImage> VideoHelp::GetImage(const Target& target) {
  HOTFIX(target);
  if (RawImage* image = target.As<RawImage>()) return image;
  const Ref<SceneObject> child = ObjectOf(target, kGetImage, Complaint::Short).Child("Playering/render");
  if (child) return child->Get<RawImage>();
  throw std::invalid_argument(std::string(kGetImage) + " 无法找到子对象 " +
                              (target.As<Component>() ? "Component" : "SceneObject"));
}

// ---- clips and textures ----

void VideoHelp::LoadVideo(const Target& target, std::string_view path) {
  HOTFIX(target, path);
  const Ref<Player> player = LoadClip(target, path);
  if (!player) return;
  Hide(target);
  UnRegisterEvents(*player);
  RegisterEvents(*player);
  player->Pause();
  player->Prepare();
}

void VideoHelp::PlayVideo(const Target& target, std::string_view path) {
  HOTFIX(target, path);
  const Ref<Player> player = LoadClip(target, path);
  if (!player) return;
  Hide(target);
  ReVideoTexture(*player);
  UnRegisterEvents(*player);
  RegisterEvents(*player);
  player->Play();
  player->Prepare();
}

void VideoHelp::ReVideoTexture(Player& videoPlayer) {
  HOTFIX(videoPlayer);
  VideoWidth = videoPlayer.clip->width;
  VideoHeight = videoPlayer.clip->height;
  videoPlayer.targetTexture = Temporary(VideoWidth, VideoHeight, VideoDepth > 0);
  GetImage(&videoPlayer)->SetTexture(videoPlayer.targetTexture);  // the old one has lost its last holder
}

void VideoHelp::UnVideo(const Target& target) {
  HOTFIX(target);
  const Ref<Player> player = GetVideoPlayer(target);
  if (std::exchange(player->targetTexture, nullptr)) GetImage(target)->SetTexture(nullptr);
  if (!std::exchange(player->clip, nullptr)) return;
  player->Stop();
  if (const auto binding = player->object->Get<VideoClipBinding>()) binding->clip.Release();
}

// ---- playing ----

void VideoHelp::Play(const Target& target) {
  HOTFIX(target);
  const Ref<Player> player = GetVideoPlayer(target);
  ReVideoTexture(*player);
  Show(target);
  player->Play();
}

void VideoHelp::Pause(const Target& target) {
  HOTFIX(target);
  GetVideoPlayer(target)->Pause();
}

void VideoHelp::Stop(const Target& target) {
  HOTFIX(target);
  GetVideoPlayer(target)->Stop();
  Hide(target);
}

void VideoHelp::Show(const Target& target) {
  HOTFIX(target);
  SetShown(target, true);
}

void VideoHelp::Hide(const Target& target) {
  HOTFIX(target);
  SetShown(target, false);
}

float VideoHelp::GetMusicSize() {
  HOTFIX();
  return Preferences::GetFloat("Music", 1);
}

void VideoHelp::SetDirectAudioVolume(const Target& target, float volume) {
  HOTFIX(target, volume);
  GetVideoPlayer(target)->SetDirectAudioVolume(0, volume);
}

// ---- events ----

void VideoHelp::ReVideoPreventJammedTime(Player& videoPlayer, bool isPlay) {
  HOTFIX(videoPlayer, isPlay);
  if (const auto guard = videoPlayer.object->Get<VideoPreventJammed>()) guard->videoTime = isPlay ? 0 : -1;
}

void VideoHelp::RegisterEvents(Player& videoPlayer) {
  HOTFIX(videoPlayer);
  videoPlayer.prepareCompleted += OnPrepared;
  videoPlayer.loopPointReached += OnEnded;
  videoPlayer.errorReceived += OnFailed;
  if (const auto guard = videoPlayer.object->Get<VideoPreventJammed>()) {
    guard->errorEvent += OnFailed;
    guard->outTimeEvent += OnEnded;
  }
}

void VideoHelp::UnRegisterEvents(Player& videoPlayer) {
  HOTFIX(videoPlayer);
  videoPlayer.prepareCompleted -= OnPrepared;
  videoPlayer.loopPointReached -= OnEnded;
  videoPlayer.errorReceived -= OnFailed;
  if (const auto guard = videoPlayer.object->Get<VideoPreventJammed>()) {
    guard->errorEvent -= OnFailed;
    guard->outTimeEvent -= OnEnded;
  }
}

void VideoHelp::Release() {
  HOTFIX();
  _onPrepareUpdateEvent = nullptr;
}

DESCRIBE(VideoHelp) {
  STATICS(_onPrepareUpdateEvent, VideoWidth, VideoHeight, VideoDepth);
  METHODS(GetVideoPlayer, GetPlayeringNode, GetImage, LoadVideo, PlayVideo, UnVideo, Play, Pause, Stop, Show,
          Hide, ReVideoTexture, ReVideoPreventJammedTime, RegisterEvents, UnRegisterEvents, GetMusicSize,
          SetDirectAudioVolume, Release);
}
