// Effects beside a graphic that rework its mesh: shadows and outlines.
#pragma once

#include "platform/canvas/graphic.h"

namespace platform {

class GraphicEffect : public Component, public MeshEffect {
 public:
  Ref<Graphic> GetGraphic() const { return object->Get<Graphic>(); }
  void SetVerticesDirty();  // does nothing without a graphic

  void OnEnable() override { SetVerticesDirty(); }
  void OnDisable() override { SetVerticesDirty(); }
  void OnAnimated() override { SetVerticesDirty(); }
};

// Puts a copy of the mesh below it for each offset, in the red, green and blue of `tint`. The copy's alpha is
// `alpha` (0 to 255); with `useVertexAlpha`, the vertex's own times `alpha` / 255. Fractions are cut off.
void AddCopiesBelow(UiMesh& mesh, std::initializer_list<Vec2> offsets, Color32 tint, float alpha,
                    bool useVertexAlpha);

class Shadow : public GraphicEffect {  // a copy below, moved by `effectDistance`
 public:
  Color effectColor{0, 0, 0, .5f};
  Vec2 effectDistance{1, -1};
  bool useGraphicAlpha = true;  // the shadow fades with the graphic

  void SetEffectColor(Color value);
  void SetEffectDistance(Vec2 value);
  void Modify(UiMesh& mesh) override;

 protected:
  void AddCopies(UiMesh& mesh, std::initializer_list<Vec2> offsets) const;  // AddCopiesBelow in `effectColor`
};

class Outline : public Shadow {  // four copies, towards the corners
 public:
  void Modify(UiMesh& mesh) override;
};

}  // namespace platform
