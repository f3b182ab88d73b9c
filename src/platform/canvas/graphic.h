// What is seen on a canvas. A graphic fills a mesh within its object's rectangle; the canvas asks for it
// again only when the size has changed or somebody called one of the Set...Dirty. Settings are plain fields:
// whoever writes them in C++ says so with SetAllDirty (or uses a setter, which does); for scripts and
// animations it is done.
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
  Shared<Material> material;  // none: the default one
  bool raycastTarget = true;  // pointers can hit it
  bool maskable = true;  // masks and clip rectangles above it apply

  void SetColor(Color value);
  void SetMaterial(Shared<Material> value);

  virtual void SetVerticesDirty();
  virtual void SetMaterialDirty();
  virtual void SetLayoutDirty();
  void SetAllDirty();

  virtual Shared<Texture> MainTexture() const;  // white, unless there is a better one
  virtual Shared<Material> DefaultMaterial() const;
  // What it is drawn with: its material, within masks a variant that keeps to them.
  virtual Shared<Material> MaterialForRendering();
  virtual Shared<Material> GetModifiedMaterial(const Shared<Material>& base);
  int MaskDepth() const { return maskDepth_; }  // how many masks apply

  virtual void SetNativeSize() {}

  // Whether a pointer that is over the rectangle touches the graphic.
  virtual bool IsRaycastLocationValid(Vec2 /*screenPoint*/, Ref<Camera> /*eventCamera*/) { return true; }

  // A colour over all, which fades without making the mesh anew.
  Color Tint() const { return tint_; }
  void SetTint(Color tint);
  void CrossFadeColor(Color tint, float seconds, bool ignoreTimeScale = true);
  void CrossFadeAlpha(float alpha, float seconds, bool ignoreTimeScale = true);

  // Cuts it to a part of its canvas, beside what clips it from above. None: no longer.
  void SetClipRect(std::optional<Area> area);

  Ref<Canvas> GetCanvas() const;  // the one it is drawn on; may be none
  // Its rectangle, moved to whole pixels on a canvas that asks for it.
  Area GetPixelAdjustedRect() const;
  const UiMesh& GetMesh() const { return mesh_; }  // as drawn last

  void OnEnable() override;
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
