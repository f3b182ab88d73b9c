/*
 * Holds a reusable array of vertices, four to a quad, with colour and texture corners filled in as
 * the array grows. A caller asks for room, writes into the returned span, and then has exactly the
 * requested quads copied into a mesh.
 */
#include "ui/framework/widgets/ui_vertex_object.h"

#include "base/methods.h"

using namespace platform;

UIVertexObject::UIVertexObject() { Grow(defaultLineCount); }

void UIVertexObject::Grow(int quads) {
  constexpr int kMostQuads = 1 << 20;
  const int old = int(vertexs.size()), size = 4 * InRange(quads, {0, kMostQuads}, "lineCountRequest");
  vertexList.SetSize(size);
  vertexs = vertexList.list();
  // Only the added vertices get the defaults: growing from 1000 to 1200 quads resets 4000 to 4799.
  ResetVertexArray(old, size - 1);
}

std::span<UiVertex> UIVertexObject::GetBuffer(int lineCountRequest) {
  if (lineCountRequest > int(vertexs.size() / 4)) Grow(lineCountRequest);
  // A negative count would become a huge size in AddUIVertexStream.
  _lineCountRequest = std::max(lineCountRequest, 0);
  return vertexs;
}

void UIVertexObject::AddUIVertexStream(UiMesh& vh) {
  vertexList.SetSize(4 * _lineCountRequest);
  std::ranges::copy(vertexList.list(), vh.AddQuads(std::size_t(_lineCountRequest)));
}

void UIVertexObject::ResetVertexArray(int start, int end) {
  if (start > end) return;
  if (start < 0 || end >= int(vertexs.size())) throw std::out_of_range("UIVertexObject: no such vertex");
  for (int i = start; i <= end; ++i) {
    vertexs[std::size_t(i)].color = color;
    vertexs[std::size_t(i)].uv = GetUVByIndex(i);
  }
}

DESCRIBE(UIVertexObject, SharedObject) {
  STATICS(scaleFactor, defaultLineCount);
  LOCALS(color);
  HIDDEN(vertexs, uv, vertexList, _lineCountRequest);
  CONSTRUCTORS(());
  METHODS(ResetVertexArray, GetUVByIndex);
}
