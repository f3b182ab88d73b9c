// Frame-by-frame animation from a sheet of sprites. A clip is the sprites whose names begin with its name, in
// the order of the sheet. A frame of the game shows at most one new frame of the clip; leftover time is
// dropped.
#pragma once

#include <map>

#include "application/ovo_switch.h"
#include "core/callback.h"
#include "platform/canvas/image.h"
#include "platform/gpu/renderer.h"
#include "platform/motion/curve.h"
#include "platform/scene/routine.h"

namespace TolvekAmbrel::GUI::QirUI::Components {

class Simple2DPlayer : public App::OvoSwitch {
 public:
  using Sprites = std::vector<platform::Shared<platform::Sprite>>;

  float FPS = 30;
  std::string _AtlasPath;  // loaded at its start
  bool UseFixedUpdate = false;
  std::string AnimName;  // the clip played last; it restarts when a sheet arrives
  platform::WrapMode ClipWrapMode = platform::WrapMode::Loop;  // for that restart
  TolvekCore::CallBack<> onStop;

  // Returns false when there is no such clip, and before the first sheet has arrived. The first call before
  // then plays once the sheet is there; others are dropped.
  bool Play(std::string_view clipName, platform::WrapMode wrapMode, bool reverse);
  void Stop();
  void setAtlasPath(std::string_view atlasPath);  // stops; the latest of several is loaded
  const Sprites& getSpriteList(std::string_view clipName);

  bool isPlaying() const { return _isPlaying; }
  float currentClipLength() const { return _currentClipLength; }  // seconds
  double time() const { return _time; }  // since the clip began

  void Initialization() override { setAtlasPath(_AtlasPath); }
  void OnUpdate() override;
  void OnFixedStep() override;
  void OnDestroy() override { _PimgList.clear(); }

 protected:
  virtual void OnStop() {}
  virtual void updateSprite() {}
  platform::Shared<platform::Sprite> CurrentSprite() const;  // may be null

  Sprites _PimgList;  // the frames of the clip

 private:
  void TakeAtlas(Sprites sprites);
  platform::Routine PlayWhenLoaded(std::string clipName, platform::WrapMode wrapMode, bool reverse);
  void Advance(float seconds);
  void LoopCore();

  Sprites allSprite;
  std::map<std::string, Sprites, std::less<>> m_Dic;
  platform::WrapMode _currentWrapMode = platform::WrapMode::Default;
  bool _currentReverse = false, _isPlaying = false;
  bool _isInit = false;  // a sheet has arrived at least once
  float _currentClipLength = 0;
  double _time = 0;
  float _f = 0;  // seconds since the last step
  int _frameNum = 0;
  unsigned request_ = 0;  // number of the latest request for a sheet
  platform::Ref<platform::Running> waitingPlay_;
};

// Plays in an image, which takes the size of each frame and is transparent without a clip.
class SimpleImagePlayer : public Simple2DPlayer {
 public:
  platform::Ref<platform::Image> _image;  // null: the one beside it, or a new one
  std::vector<std::string> pivotNames;  // of the sprites whose pivot the image takes
  std::vector<platform::Vec2> pivotVecs;  // unused; stored screens have it

  void Initialization() override;

 protected:
  void OnStop() override { hasImage(); }
  void updateSprite() override;

 private:
  bool hasImage();  // also shows or hides it
};

// Plays in the scene. A renderer that this component had to add is seen only while a clip plays.
class SimpleSpritePlayer : public Simple2DPlayer {
 public:
  platform::Ref<platform::SpriteRenderer> _image;  // null: the one beside it, or a new one

  void Initialization() override;

 protected:
  void OnStop() override;
  void updateSprite() override;

 private:
  bool _hasImage = true;  // false: Initialization added `_image`
};

}  // namespace TolvekAmbrel::GUI::QirUI::Components
