// A buffer of quads that a widget writes in place and hands to its mesh in one call. One serves all objects
// of a class, since meshes are built one at a time. It only grows, and never clears: what a caller does not
// write keeps what it held.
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
  platform::Color32 color{1, 1, 1, 1};  // of fresh vertices
  platform::Vec2 uv[4] = {{0, 0}, {0, 1}, {scaleFactor, 1}, {scaleFactor, 0}};  // of their corners

  // Room for so many quads: quad q is vertices 4q to 4q + 3, lower left, upper left, upper right, lower
  // right. Growing keeps what was written.
  std::span<platform::UiVertex> GetBuffer(int lineCountRequest);
  void AddUIVertexStream(platform::UiMesh& vh);  // as many quads as were last asked for

  void ResetVertexArray(int start, int end);  // makes them fresh, `end` included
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
