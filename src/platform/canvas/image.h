// Pictures on a canvas: a sprite drawn whole, as a frame, tiled or partly; or a whole texture.
#pragma once

#include "platform/canvas/graphic.h"
#include "platform/canvas/layout.h"
#include "platform/gpu/sprite.h"

namespace platform {

enum class ImageType : int {
  Simple,
  Sliced,  // the border keeps its size, the middle stretches
  Tiled,  // the middle repeats
  Filled  // a part of it, for bars and clocks
};
enum class FillMethod : int { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Image : public Graphic, public LayoutSource {
 public:
  Shared<Sprite> sprite;  // null: a plain rectangle
  Shared<Sprite> overrideSprite;  // shown instead while it is set
  ImageType type = ImageType::Simple;
  bool preserveAspect = false;  // simple and filled ones keep the sprite's proportions
  bool fillCenter = true;  // for Sliced and Tiled
  FillMethod fillMethod = FillMethod::Radial360;
  float fillAmount = 1;
  bool fillClockwise = true;
  // Where the fill begins, counted from 0. Horizontal: left, right. Vertical: bottom, top. 90 degrees: the
  // corner it turns round, from the lower left on clockwise. 180 degrees: the edge, bottom, left, top, right.
  // 360: bottom, right, top, left.
  int fillOrigin = 0;
  float pixelsPerUnitMultiplier = 1;

  void SetSprite(Shared<Sprite> value);
  void SetOverrideSprite(Shared<Sprite> value);
  void SetFillAmount(float amount);  // from 0 to 1
  const Shared<Sprite>& ActiveSprite() const { return overrideSprite ? overrideSprite : sprite; }
  float PixelsPerUnit() const;  // texels of the sprite per canvas unit

  void SetNativeSize() override;
  Shared<Texture> MainTexture() const override;
  LayoutSize GetLayoutSize(int axis) override;

 protected:
  void Populate(UiMesh& mesh) override;
  // Where the sprite's texels are drawn, without the empty edges that were cut off.
  Area DrawingArea(bool keepAspect) const;
  void AddSliced(UiMesh& mesh, float pixelsPerUnit) const;
  void AddTiled(UiMesh& mesh, float pixelsPerUnit) const;
  void AddFilled(UiMesh& mesh) const;
};

class RawImage : public Graphic {
 public:
  Shared<Texture> texture;
  Area uvRect{0, 0, 1, 1};  // beyond 0 to 1 it repeats, where the texture does

  void SetTexture(Shared<Texture> value);
  void SetNativeSize() override;
  Shared<Texture> MainTexture() const override;

 protected:
  void Populate(UiMesh& mesh) override;
};

}  // namespace platform
