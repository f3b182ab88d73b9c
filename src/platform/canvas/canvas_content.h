// The inside of a root canvas: its graphics in drawing order, what masks, clip rectangles and groups above do
// to them, and the draws made of them. For this folder alone.
#pragma once

#include "platform/canvas/canvas.h"
#include "platform/canvas/graphic.h"
#include "platform/gpu/ui_batcher.h"

namespace platform {

struct LayoutController;
class Mask;
class RectMask;
class SizeListener;

class CanvasContent {
 public:
  explicit CanvasContent(Canvas& root) : root_(root) {}

  void Prepare();
  void Draw(DrawList& draws) const;
  void RebuildAll() { rebuildAll_ = true; }

  // Calls hit(graphic) for graphics under the pointer that stand on this canvas, the uppermost first.
  template <class F>
  void Raycast(const Canvas& canvas, Vec2 screen, F hit) {
    Refresh();
    const Use use(*this);
    for (const Sheet& sheet : sheets_) {
      if (sheet.canvas != &canvas) continue;
      for (std::size_t i = sheet.steps.size(); i--;)
        if (Hits(sheet.steps[i], screen)) hit(*sheet.steps[i].graphic);
    }
  }

 private:
  // `above`: index in its list of the next group, clip or stencil further up; -1: none.
  struct Group {
    CanvasGroup* group;
    int above;
    float alpha = 1;
    bool blocks = true;
  };
  struct Clip {
    const RectMask* mask;
    int above;
    Area area = {};  // on the root canvas
  };
  struct Stencil {
    Mask* mask;
    int above;
  };
  struct Above {
    int group = -1, clip = -1, stencil = -1, depth = 0;
    friend bool operator==(const Above&, const Above&) = default;
  };
  enum class Act : std::uint8_t { Draw, BeginMask, EndMask };
  struct Step {
    Graphic* graphic;
    Act act;
    Above above;
    // As drawn last:
    std::uint32_t placements = 0;
    float alpha = 1;
    std::optional<Area> clip = {};
    Shared<Material> material = {};
    bool SameAs(const Step& other) const {
      return graphic == other.graphic && act == other.act && above == other.above;
    }
  };
  struct Sheet {  // what is sorted as one: the root's graphics, or those of a canvas that sorts for itself
    Canvas* canvas;
    int place = 0;  // order in the tree; -1: no longer there
    std::vector<Step> steps = {}, newSteps = {};
    UiBatcher batcher = {};
    bool changed = true;
  };

  // Keeps the lists unchanged while they are walked, whatever graphics call. Their pointers stay good to the
  // frame's end; when anything has ended, the next frame collects them anew.
  struct Use {
    CanvasContent& content;
    explicit Use(CanvasContent& used) : content(used) { ++content.inUse_; }
    ~Use() { --content.inUse_; }
  };

  // What masks and groups apply to a step.
  static Above Applied(const Step& step) {
    return step.graphic->maskable ? step.above : Above{.group = step.above.group};
  }

  void Refresh();  // updates the lists, groups and clip rectangles
  void Arrange();
  std::size_t SheetOf(Canvas& canvas);
  void Collect(SceneObject& object, std::size_t sheet, Above above);
  void UpdateGroups();
  void UpdateClips();
  void SettleLayouts();
  bool TellSizes();
  bool Update(Step& step);
  Shared<Material> MaterialFor(const Step& step) const;
  void Batch(Sheet& sheet);
  bool Hits(const Step& step, Vec2 screen) const;

  Canvas& root_;
  std::uint32_t arrangement_ = 0;
  unsigned fontRestarts_ = 0;
  bool rebuildAll_ = false;
  std::vector<Sheet> sheets_;
  int inUse_ = 0;
  int sheetCount_ = 0;  // found so far
  std::vector<Group> groups_;
  std::vector<Clip> clips_;
  std::vector<Stencil> stencils_;
  std::vector<LayoutController*> layouts_;
  std::vector<std::pair<Component*, SizeListener*>> sizeListeners_;
  std::vector<std::pair<const Canvas*, bool>>
      inner_;  // canvases within, and whether they sort for themselves
};

}  // namespace platform
