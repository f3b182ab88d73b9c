// Base of all that a canvas draws. A graphic fills a mesh within its object's rectangle; the canvas asks for
// a new one only when the size has changed or one of the Set...Dirty was called. Settings are plain fields:
// C++ code that writes them calls SetAllDirty afterwards, or uses a setter. Scripts and animations need not.
#pragma once

#include <optional>

#include "platform/gpu/material.h"
#include "platform/gpu/ui_mesh.h"
#include "platform/scene/scene.h"

namespace platform {

class Camera;
class Canvas;

const Shared<Material>& DefaultUiMaterial();

class Graphic : public Component {
 public:
  Graphic();
  Color color;
  Shared<Material> material;  // null: DefaultMaterial()
  bool raycastTarget = true;  // pointers can hit it
  bool maskable = true;  // masks and clip rectangles above it apply

  void SetColor(Color value);
  void SetMaterial(Shared<Material> value);

  virtual void SetVerticesDirty();
  virtual void SetMaterialDirty();
  virtual void SetLayoutDirty();
  void SetAllDirty();

  virtual Shared<Texture> MainTexture() const;  // white by default
  virtual Shared<Material> DefaultMaterial() const;
  // The material to draw with: below masks, a variant that keeps within them.
  virtual Shared<Material> MaterialForRendering();
  virtual Shared<Material> GetModifiedMaterial(const Shared<Material>& base);
  int MaskDepth() const { return maskDepth_; }

  virtual void SetNativeSize() {}

  // Whether a pointer that is over the rectangle touches the graphic.
  virtual bool IsRaycastLocationValid(Vec2 /*screenPoint*/, Ref<Camera> /*eventCamera*/) { return true; }

  // A colour that multiplies the whole graphic; fading it doesn't rebuild the mesh.
  Color Tint() const { return tint_; }
  void SetTint(Color tint);
  void CrossFadeColor(Color tint, float seconds, bool ignoreTimeScale = true);
  void CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale = true);

  // Limits the graphic to an area of the root canvas, within any clip rectangles above. nullopt: no limit.
  void SetClipRect(std::optional<Area> area);

  Ref<Canvas> GetCanvas() const;  // the nearest one above; may be null
  // The rectangle, moved to whole pixels when the root canvas is `pixelPerfect`.
  Area GetPixelAdjustedRect() const;
  const UiMesh& GetMesh() const { return mesh_; }  // as drawn last

  void OnEnable() override;
  void OnDisable() override;
  void OnAnimated() override;

 protected:
  // Adds what is seen to an empty mesh.
  virtual void Populate(UiMesh& mesh) = 0;
  virtual bool CanPopulate() const { return true; }  // false: the old mesh stays
  bool wholePixels_ = false;  // small shapes that must begin on a pixel to be sharp

 private:
  friend class CanvasContent;
  void Rebuild();

  Color tint_;
  std::optional<Area> clip_;
  bool verticesDirty_ = true, materialDirty_ = true, looksChanged_ = true;
  std::uint8_t maskDepth_ = 0;
  Vec2 builtSize_;
  UiMesh mesh_;
  Area bounds_;  // of the mesh
  Shared<Texture> shownTexture_;
  Shared<SharedObject> fade_;  // the running tween of the tint
};

}  // namespace platform
