// Films for scripts. A video node carries a VideoPlayer, and below it "Playering/render" a RawImage that
// shows the film; "Playering" is hidden until there is a picture. A target is the player, another component
// of the node, or the node; all else throws. video_companions.h has what may stand beside the player.
#pragma once

#include "game/script/target.h"
#include "platform/video/video_player.h"

struct VideoHelp {
  using Player = platform::VideoPlayer;
  enum State { kPrepared = 1, kEnded = 2, kFailed = 3 };  // a film that is stuck has failed
  using PrepareUpdateAction = platform::Delegate<void(int state, Player& videoPlayer)>;

  static inline PrepareUpdateAction _onPrepareUpdateEvent;
  static inline int VideoWidth = 1920, VideoHeight = 1080;  // of the latest texture
  static inline int VideoDepth = 24;  // bits of its depth buffer; the device has 24 or none
  static void Release();

  static platform::Ref<Player> GetVideoPlayer(const Target& target);  // null when there is none
  static platform::Ref<platform::SceneObject> GetPlayeringNode(const Target& target);
  static platform::Ref<platform::RawImage> GetImage(const Target& target);  // null when there is none

  // Both keep the clip loaded for the target. A missing clip is logged, and the player stays as it was.
  static void LoadVideo(const Target& target, std::string_view path);  // prepares it for Play
  static void PlayVideo(const Target& target, std::string_view path);  // shown once it is prepared
  static void UnVideo(const Target& target);  // releases clip and texture

  static void Play(const Target& target);
  static void Pause(const Target& target);
  static void Stop(const Target& target);
  static void Show(const Target& target);
  static void Hide(const Target& target);

  static void ReVideoTexture(Player& videoPlayer);  // makes one of the clip's size
  static void ReVideoPreventJammedTime(Player& videoPlayer, bool isPlay);
  static void RegisterEvents(Player& videoPlayer);
  static void UnRegisterEvents(Player& videoPlayer);

  static float GetMusicSize();  // the player's choice of volume
  static void SetDirectAudioVolume(const Target& target, float volume);
};
