// Effects that move the letters of the label beside them. Spaces count as letters, tags don't.
#pragma once

#include "platform/canvas/effects.h"

enum class HorizontalAligmentType : int { Left, Center, Right };

// Spreads the letters between two line feeds, away from the side by which they are aligned.
class UITextSpacing : public platform::GraphicEffect {
 public:
  float _textSpacing = 1;

  void Modify(platform::UiMesh& mesh) override;

 private:
  class Line {  // in a list of triangles with six vertices for each letter
   public:
    Line(int startVertexIndex, int length) : _startVertexIndex(startVertexIndex), _vertexCount(6 * length) {}
    int StartVertexIndex() const { return _startVertexIndex; }
    int EndVertexIndex() const { return _startVertexIndex + _vertexCount - 1; }
    int MidVertexIndex() const { return EndVertexIndex() / 2; }
    int VertexCount() const { return _vertexCount; }

   private:
    int _startVertexIndex, _vertexCount;
  };
  static float Spacings(HorizontalAligmentType side, const Line& line, int vertex, bool last);
};

// Each line becomes a column, read downwards; the first stands at the right.
class UIVirticalText : public platform::GraphicEffect {
 public:
  float spacing = 1;  // from letter to letter, in font sizes
  // Values of the last mesh: the steps between columns and letters, and the middle of the first letter.
  float lineSpacing = 1, textSpacing = 1, xOffset = 0, yOffset = 0;

  void Modify(platform::UiMesh& mesh) override;
};
