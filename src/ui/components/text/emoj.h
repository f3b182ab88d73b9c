// The emoji that an ExtendText shows: their database, a data asset, and the component on each picture.
#pragma once

#include <map>
#include <memory>

#include "base/type.h"
#include "platform/assets/data_assets.h"
#include "platform/canvas/image.h"

struct Emoj {
  std::string name;  // as written in tags
  std::vector<platform::Shared<platform::Sprite>> spriteList;  // several make a looping flip-book
  platform::Vec2 offset;  // moves the picture, whose middle is half its room above its line
  float scale = 1;  // of the room left in the text, not of the picture
  float speed = .3f;  // seconds for each sprite
  platform::Vec2 _size;

  platform::Vec2 Size() const { return _size; }
  void InitSize();  // sets `_size`: the largest sprite's, scaled
};

class EmojDatabase : public platform::DataAsset {
 public:
  std::vector<Emoj> emojs;  // read at the first look-up; of equal names the first counts

  std::shared_ptr<const Emoj> GetEmoj(std::string_view name);  // may be null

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
