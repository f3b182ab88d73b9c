// Many small sprites of one sheet as one graphic and one draw: health bars, icons, marks on a map. All take
// the group's colour. An element whose sprite is missing is left out.
#pragma once

#include "platform/assets/data_assets.h"
#include "ui/framework/widgets/element_group.h"

class QirUIImageAtlas : public platform::DataAsset {
 public:
  platform::Shared<platform::Texture> texture;  // on which all its sprites lie
  std::vector<platform::Shared<platform::Sprite>> sprites;

  const platform::Sprite* FindSprite(int index) const;
  int GetSpriteNameCount() const { return int(sprites.size()); }
  std::string GetSpriteName(int index) const;  // empty when there is none
};

struct ImageElement {
  int spriteIndex = 0;
  float x = 0, y = 0;  // its centre
  float w = 0, h = 0;
  bool active = false;
};

class QirUIImageGroup : public ElementGroup<platform::Graphic, ImageElement> {
 public:
  enum class eElementSizeType : int {
    None,  // the element's w and h
    PreserveAspect,  // the largest size in w and h that keeps the sprite's proportions
    NativeSize
  };
  enum class Type : int { Simple, Sliced };

  eElementSizeType elementSizeType = eElementSizeType::None;
  float elementScale = 1;
  platform::Shared<QirUIImageAtlas> imageAtlas;
  Type type = Type::Simple;

  int AddDrawElement(int spriteIndex, float x, float y, float w, float h) {
    return Add({spriteIndex, x, y, w, h, true});
  }
  void SetElementOfSpriteIndex(int elementIndex, int spriteIndex) {
    Change(elementIndex).spriteIndex = spriteIndex;
  }
  void SetElementOfSize(int elementIndex, float w, float h);

  int GetSpriteNameCount() const { return imageAtlas ? imageAtlas->GetSpriteNameCount() : 0; }
  std::string GetSpriteName(int index) const { return imageAtlas ? imageAtlas->GetSpriteName(index) : ""; }

  platform::Shared<platform::Texture> MainTexture() const override;

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  struct Look;
  platform::Vec2 SizeOf(const Element& element, const Look& look) const;
};
