// A buffer of quads that a widget writes in place and hands to its mesh in one call. One serves all objects
// of a class, since meshes are built one at a time. It only grows: quads that a caller does not write keep
// their old contents.
#pragma once

#include <span>

#include "base/type.h"
#include "core/reflection_list.h"
#include "platform/gpu/ui_mesh.h"

class UIVertexObject : public platform::SharedObject {
 public:
  static constexpr float scaleFactor = 25;
  static constexpr int defaultLineCount = 1000;  // quads that there is room for at first

  UIVertexObject();

  std::span<platform::UiVertex> vertexs;  // the whole storage; valid until it grows
  platform::Color32 color{1, 1, 1, 1};  // of new vertices
  platform::Vec2 uv[4] = {{0, 0}, {0, 1}, {scaleFactor, 1}, {scaleFactor, 0}};  // of the corners of new quads

  // Makes room for so many quads, and returns all vertices: quad q is vertices 4q to 4q + 3, lower left,
  // upper left, upper right, lower right. Growing keeps what was written.
  std::span<platform::UiVertex> GetBuffer(int lineCountRequest);
  void AddUIVertexStream(platform::UiMesh& vh);  // as many quads as GetBuffer was last asked for

  void ResetVertexArray(int start, int end);  // sets `color` and `uv`, at `end` too
  platform::Vec2 GetUVByIndex(int index) const { return uv[index & 3]; }
  static std::span<platform::UiVertex> UIVertexListToArray(std::vector<platform::UiVertex>& list) {
    return list;
  }

 private:
  friend void Describe(platform::Describer<UIVertexObject>);
  void Grow(int quads);

  ReflectionList<platform::UiVertex> vertexList{0};
  int _lineCountRequest = 0;
};
