// Effects beside a graphic that rework its mesh: shadows and outlines.
#pragma once

#include "platform/canvas/graphic.h"

namespace platform {

// Base of components that change the mesh of the graphic on their object.
class GraphicEffect : public Component, public MeshEffect {
 public:
  Ref<Graphic> GetGraphic() const { return object->Get<Graphic>(); }
  void SetVerticesDirty();  // of the graphic, where there is one

  void OnEnable() override { SetVerticesDirty(); }
  void OnDisable() override { SetVerticesDirty(); }
  void OnAnimated() override { SetVerticesDirty(); }
};

// Puts copies of the mesh below it, one for each offset, in the red, green and blue of `tint`. Their alpha is
// `alpha` (0 to 255), or that part of the copied vertex's, cut off to a whole number.
void AddCopiesBelow(UiMesh& mesh, std::initializer_list<Vec2> offsets, Color32 tint, float alpha,
                    bool useVertexAlpha);

class Shadow : public GraphicEffect {  // a copy below, moved by the distance
 public:
  Color effectColor{0, 0, 0, .5f};
  Vec2 effectDistance{1, -1};
  bool useGraphicAlpha = true;  // what is half seen has half a shadow

  void SetEffectColor(Color value);
  void SetEffectDistance(Vec2 value);
  void Modify(UiMesh& mesh) override;

 protected:
  void AddCopies(UiMesh& mesh, std::initializer_list<Vec2> offsets) const;  // below what is there
};

class Outline : public Shadow {  // four copies, towards the corners
 public:
  void Modify(UiMesh& mesh) override;
};

}  // namespace platform
