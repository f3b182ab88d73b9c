#include "ui/framework/pieces/sprite_players.h"

#include "base/methods.h"
#include "platform/scene/time.h"
#include "ui/framework/manager/ui_asset_loader.h"
#include "ui/framework/widgets/qir_graphic.h"

using namespace platform;

namespace TolvekAmbrel::GUI::QirUI::Components {

// ---- sheets and clips ----

void Simple2DPlayer::setAtlasPath(std::string_view atlasPath) {
  const std::string path(atlasPath);
  const Ref<Simple2DPlayer> self = this;
  Stop();
  if (!self) return;
  _PimgList.clear();
  m_Dic.clear();
  allSprite.clear();
  _AtlasPath = path;
  const unsigned request = ++request_;
  if (path.empty()) return;
  Core::QirUIAssetLoader::LoadAllSprites(path, [self, request](Sprites sprites) {
    if (self && self->request_ == request) self->TakeAtlas(std::move(sprites));
  });
}

void Simple2DPlayer::TakeAtlas(Sprites sprites) {
  allSprite = std::move(sprites);
  m_Dic.clear();  // drops empty clips that were requested before the sheet came
  _isInit = true;
  if (!AnimName.empty()) Play(AnimName, ClipWrapMode, false);
}

const Simple2DPlayer::Sprites& Simple2DPlayer::getSpriteList(std::string_view clipName) {
  if (const auto known = m_Dic.find(clipName); known != m_Dic.end()) return known->second;
  Sprites& clip = m_Dic[std::string(clipName)];
  for (const Shared<Sprite>& sprite : allSprite)
    if (sprite && sprite->name.starts_with(clipName)) clip.push_back(sprite);
  return clip;
}

// ---- playing ----

Routine Simple2DPlayer::PlayWhenLoaded(std::string clipName, WrapMode wrapMode, bool reverse) {
  while (!_isInit) co_await FrameEnd();
  Play(clipName, wrapMode, reverse);
}

bool Simple2DPlayer::Play(std::string_view clipName, WrapMode wrapMode, bool reverse) {
  if (!_isInit) {
    if (!waitingPlay_ && object->IsActive())
      waitingPlay_ = StartRoutine(PlayWhenLoaded(std::string(clipName), wrapMode, reverse));
    return false;
  }
  AnimName = std::string(clipName);
  _currentWrapMode = wrapMode;
  _currentReverse = reverse;
  if (allSprite.empty()) return true;
  _PimgList = getSpriteList(AnimName);
  if (_PimgList.empty()) return false;
  _currentClipLength = 1 / FPS * float(_PimgList.size());
  _time = _f = 0;
  _frameNum = reverse ? int(_PimgList.size()) - 1 : 0;
  updateSprite();
  _isPlaying = true;
  return true;
}

void Simple2DPlayer::Stop() {
  _isPlaying = false;
  _time = _f = 0;
  _frameNum = 0;
  OnStop();
  if (onStop) onStop();
}

void Simple2DPlayer::OnUpdate() {
  if (!UseFixedUpdate) Advance(Time::Delta());
}

void Simple2DPlayer::OnFixedStep() {
  if (UseFixedUpdate) Advance(Time::kFixedDelta);
}

void Simple2DPlayer::Advance(float seconds) {
  if (!_isPlaying) return;
  _time += seconds;
  _f += seconds;
  LoopCore();
}

void Simple2DPlayer::LoopCore() {
  if (_f < 1 / FPS) return;
  if (_PimgList.empty()) return Stop();  // Play was called for an unknown clip
  _f = 0;
  const int last = int(_PimgList.size()) - 1, next = _frameNum + (_currentReverse ? -1 : 1);
  _frameNum = std::clamp(next, 0, last);
  if (next != _frameNum) {
    if (_currentWrapMode == WrapMode::ClampForever) return;
    if (_currentWrapMode == WrapMode::Loop)
      _frameNum = last - _frameNum;
    else if (_currentWrapMode == WrapMode::PingPong)
      _currentReverse = !_currentReverse;
    else
      return Stop();
  }
  updateSprite();
}

Shared<Sprite> Simple2DPlayer::CurrentSprite() const {
  return std::size_t(_frameNum) < _PimgList.size() ? _PimgList[std::size_t(_frameNum)] : nullptr;
}

// ---- in an image ----

void SimpleImagePlayer::Initialization() {
  if (!_image) _image = object->Get<Image>();
  if (!_image) {
    _image = object->Add<Image>();
    _image->SetEnabled(false);
  }
  _image->SetColor(QirMesh::WithAlpha(_image->color, 0));
  Simple2DPlayer::Initialization();
}

bool SimpleImagePlayer::hasImage() {
  if (_image) _image->SetColor(QirMesh::WithAlpha(_image->color, _PimgList.empty() ? 0 : 1));
  return bool(_image);
}

void SimpleImagePlayer::updateSprite() {
  if (!hasImage()) return;
  const Shared<Sprite> sprite = CurrentSprite();
  _image->SetEnabled(true);
  _image->SetSprite(sprite);
  _image->SetNativeSize();
  if (!sprite || std::ranges::find(pivotNames, sprite->name) == pivotNames.end()) return;
  Rect rect = *_image->object->GetRect();
  rect.position = {};
  rect.pivot = sprite->pivot;
  _image->object->SetRect(rect);
}

// ---- in the scene ----

void SimpleSpritePlayer::Initialization() {
  if (!_image) {
    _hasImage = bool(object->Get<SpriteRenderer>());
    _image = object->GetOrAdd<SpriteRenderer>();
  }
  Simple2DPlayer::Initialization();  // calls Stop, which hides an added renderer
}

void SimpleSpritePlayer::OnStop() {
  if (_image && !_hasImage) _image->color.a = 0;
}

void SimpleSpritePlayer::updateSprite() {
  if (!_image) return;
  _image->sprite = CurrentSprite();
  if (!_hasImage) _image->color.a = 1;
}

DESCRIBE(Simple2DPlayer, App::OvoSwitch) {
  FIELDS(FPS, _AtlasPath, UseFixedUpdate, AnimName, ClipWrapMode);
  LOCALS(onStop);
  PROPERTY(isPlaying, isPlaying);
  PROPERTY(currentClipLength, currentClipLength);
  PROPERTY(time, time);
  METHODS(Play, Stop, setAtlasPath, getSpriteList);
}
DESCRIBE(SimpleImagePlayer, Simple2DPlayer) { FIELDS(_image, pivotNames, pivotVecs); }
DESCRIBE(SimpleSpritePlayer, Simple2DPlayer) { FIELDS(_image); }

}  // namespace TolvekAmbrel::GUI::QirUI::Components
