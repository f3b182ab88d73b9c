// Collects what a window draws, in drawing order, into one mesh. Pictures and text share a shader, so a whole
// window is usually one draw; clipping is done here, where it costs nothing more. Inside this folder only.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "platform/devgui/gui_style.h"
#include "platform/gpu/draw_list.h"
#include "platform/gpu/text.h"

namespace platform {

// A text laid out once and kept while it is in use. Lines align with x = 0, in pixels, and go down from y =
// 0.
struct GuiText {
  std::vector<TextQuad> quads;  // what can be seen
  Vec2 size;
};

class GuiPainter {
 public:
  // Where the innermost group stands, and the part of it that can be seen.
  struct Space {
    Matrix place;  // units to pixels of the screen, whose origin is its lower left corner
    Area clip;
    float Scale() const { return Length(Vec3{place.y[0], place.y[1], 0}); }  // pixels for a unit
  };
  Space space;

  GuiPainter();
  ~GuiPainter();
  void Reset();
  void AddRectangle(const Area& box, Color32 color);
  // `part`: of the texture, 0 to 1. `opaque`: whatever its alpha.
  void AddPicture(const Shared<Texture>& texture, const Area& part, const Area& box, Color32 color,
                  bool opaque = false);
  void AddFrame(const Sprite& sprite, const GuiSides& border, const Area& box, Color32 color);
  // `at`: the point in the window from which the text's places count.
  void AddText(std::span<const TextQuad> quads, Vec2 size, Vec2 at, Color32 color);
  void Draw(DrawList& draws, const Showing& showing) const;

  // Valid until the next call. `width`: where lines end, in units; 0: nowhere.
  const GuiText& LayOut(std::string_view text, const GuiStyleValues& style, Color32 color, float width);

 private:
  enum Kind : std::uint8_t { Picture, Text, Plain, OpaquePicture };  // as the shader knows them
  void OpenBatch(const Shared<Texture>& texture);
  void AddQuad(const Area& box, const Area& uv, Color32 color, Kind kind);

  Shared<Mesh> mesh_ = Make<Mesh>();  // a submesh for each texture in turn
  std::vector<Shared<Texture>> textures_;
  static int count_;  // of all painters
};

}  // namespace platform
