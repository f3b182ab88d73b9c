/*
 * Turns a string into a mesh measured in font pixels and keeps it in laid_ until something it was
 * made from changes. Preparing, drawing, recording and asking for bounds all reach that mesh
 * through LayOut, so whichever comes first builds it. The step from pixels to world units happens
 * only in the matrix from Placed.
 */
#include "platform/gpu/text_mesh.h"

#include "base/methods.h"

namespace platform {

static Shared<Mesh> MakeMesh(std::string_view text, const TextSettings& settings) {
  TextGenerator generator;
  generator.Generate(text, settings);
  UiMesh quads;
  generator.Fill(quads);

  const auto mesh = Make<Mesh>();
  const auto take = [&]<class T>(Channel channel, T UiVertex::* part) {
    std::ranges::transform(quads.vertices, mesh->Resize<T>(channel, quads.vertices.size()).begin(), part);
  };
  take(Channel::Position, &UiVertex::position);
  take(Channel::Color, &UiVertex::color);
  take(Channel::Uv0, &UiVertex::uv);
  mesh->Triangles().assign(quads.indices.begin(), quads.indices.end());
  return mesh;
}

const TextMesh::Laid& TextMesh::LayOut() const {
  const TextSettings settings{.font = font ? font : DefaultFont(),
                              .size = fontSize,
                              .color = ToColor32(color),
                              .anchor = anchor,
                              .rich = richText,
                              .wrap = false,
                              .overflow = true};
  // Read before the mesh is made. If drawing letters moves the generation from 3 to 4, laid_ keeps
  // 3 and the next call lays out once more.
  const unsigned generation = settings.font->Generation();
  if (laid_.text != text || laid_.settings != settings || laid_.generation != generation)
    laid_ = {text, settings, generation, MakeMesh(text, settings)};
  return laid_;
}

Draw TextMesh::Drawn(const Shared<Material>& material) const {
  const Laid& laid = LayOut();
  // Picture comes from the font in the laid settings, since the `font` field may be null.
  return {.mesh = laid.mesh,
          .material = material,
          .texture = laid.settings.font->Picture(),
          .block = block,
          .pose = Pose()};
}

Matrix TextMesh::Placed() const {
  // With a characterSize of .01, 32 pixels become 0.32 units before the object's own scale.
  // Changing it needs no new mesh.
  return platform::Placed(object->World(), {}, {}, {characterSize, characterSize, 1});
}

void TextMesh::Draw(DrawList& draws) {
  if (!text.empty()) draws.Add(Drawn(FirstMaterial()), Placed(), Shown());
}

void TextMesh::Record(CommandList& list, const Shared<Material>& material, int) const {
  if (!text.empty()) list.Add(Drawn(material), Placed());
}

Box TextMesh::Bounds() const {
  const Box& box = LayOut().mesh->Bounds();
  return box.IsEmpty() ? box : Moved(box, Placed());
}

DESCRIBE(TextMesh, Renderer) {
  FIELDS(text, font, fontSize, characterSize, anchor, color, richText);
  RANGE(fontSize, 1, 300);
}

}  // namespace platform
