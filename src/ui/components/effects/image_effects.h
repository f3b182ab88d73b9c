// Effects that reuse art: half a picture shown whole, many sprites on one quad, a set of images in gray.
#pragma once

#include "platform/canvas/effects.h"
#include "platform/canvas/image.h"

// Shows a symmetric picture from a sprite of its left or lower half, or its lower left quarter. In a tiled
// image every second tile is mirrored; a filled one stays as it is.
class UIImageMirror : public platform::GraphicEffect {
 public:
  enum class MirrorType : int { Horizontal, Vertical, Quarter };
  MirrorType m_MirrorType = MirrorType::Horizontal;

  MirrorType mirrorType() const { return m_MirrorType; }
  void SetMirrorType(MirrorType value);
  void SetNativeSize();  // the size of the whole picture

  void Modify(platform::UiMesh& mesh) override;

 private:
  bool Mirrors(int axis) const {
    return m_MirrorType != (axis ? MirrorType::Horizontal : MirrorType::Vertical);
  }
};

// Shows a simple image as rows and columns of sprites from one texture. Its material ("UI/SpriteTiled") picks
// the sprite and the offset of each cell, counted from the lower left.
class SpriteTiled : public platform::GraphicEffect {
 public:
  static constexpr int kCells = 50;

  std::vector<platform::Shared<platform::Sprite>> sprites;  // at least one; they repeat
  int _row = 2, _column = 6;
  std::vector<platform::Vec4> _outerUVs, _offsetDatas;  // of each cell; filled at its start when empty

  void SetRowColumn(int row, int column);
  void SetOffsetData(std::vector<platform::Vec4> offsets);
  void SetOffsetAt(int index, platform::Vec4 offset);  // ignores an unknown cell

  void OnStart() override;
  void Modify(platform::UiMesh& mesh) override;

 private:
  platform::Shared<platform::Material> _material;
};

class UISaturationSet : public platform::Component {
 public:
  std::vector<platform::Ref<platform::Image>> uiImageArray;
  std::vector<platform::Ref<platform::RawImage>> uiRawImageArray;
  platform::Shared<platform::Material> SaturationMat, NormalMat;  // gray, and not

  void SetSaturationGray(bool gray);
};
