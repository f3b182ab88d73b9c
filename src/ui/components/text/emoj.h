// The emoji that an ExtendText shows: their database, a data asset, and the component on each picture.
#pragma once

#include <map>
#include <memory>

#include "base/type.h"
#include "platform/assets/data_assets.h"
#include "platform/canvas/image.h"

struct Emoj {
  std::string name;  // as tags say it
  std::vector<platform::Shared<platform::Sprite>> spriteList;  // several make a looping flip-book
  platform::Vec2 offset;  // added to its place, which is half its room above the top of its line
  float scale = 1;  // of its room
  float speed = .3f;  // seconds for each sprite
  platform::Vec2 _size;

  platform::Vec2 Size() const { return _size; }
  void InitSize();  // that of the largest sprites, scaled
};

class EmojDatabase : public platform::DataAsset {
 public:
  std::vector<Emoj> emojs;  // read at the first look-up; of equal names the first counts

  std::shared_ptr<const Emoj> GetEmoj(std::string_view name);  // may be none

 private:
  friend void Describe(platform::Describer<EmojDatabase>);
  void BuildDictionary();
  std::map<std::string, std::shared_ptr<const Emoj>, std::less<>> _dic;
};

class EmojImage : public platform::Component {  // enabled only for a flip-book
 public:
  const std::shared_ptr<const Emoj>& GetEmoj() const { return emoj; }
  void SetEmoj(std::shared_ptr<const Emoj> value);
  void SetImage();
  platform::Ref<platform::Image> cachedImage();  // the one beside it, added when missing

  void OnFrame() override;

 private:
  std::shared_ptr<const Emoj> emoj;
  platform::Ref<platform::Image> image;
};
