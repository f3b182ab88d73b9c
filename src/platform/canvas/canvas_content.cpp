#include "platform/canvas/canvas_content.h"

#include <cmath>

#include "base/log.h"
#include "platform/canvas/layout.h"
#include "platform/canvas/mask.h"
#include "platform/canvas/size_listener.h"
#include "platform/gpu/font.h"

namespace platform {

// ---- collecting the tree ----

void CanvasContent::Refresh() {
  if (inUse_) return;
  const auto stale = [](const auto& inner) { return inner.first->overrideSorting != inner.second; };
  if (arrangement_ != SceneObject::Arrangements() || std::ranges::any_of(inner_, stale)) Arrange();
  UpdateGroups();
  UpdateClips();
}

void CanvasContent::Arrange() {
  arrangement_ = SceneObject::Arrangements();
  groups_.clear();
  clips_.clear();
  stencils_.clear();
  layouts_.clear();
  sizeListeners_.clear();
  inner_.clear();
  for (Sheet& sheet : sheets_) sheet.place = -1;
  sheetCount_ = 0;
  Collect(*root_.object, SheetOf(root_), {});

  std::erase_if(sheets_, [](const Sheet& sheet) { return sheet.place < 0; });
  if (!std::ranges::is_sorted(sheets_, {}, &Sheet::place)) std::ranges::sort(sheets_, {}, &Sheet::place);
  const auto same = [](const Step& a, const Step& b) { return a.SameAs(b); };
  for (Sheet& sheet : sheets_) {
    if (!std::ranges::equal(sheet.steps, sheet.newSteps, same)) {
      sheet.steps.swap(sheet.newSteps);
      sheet.changed = true;
    }
    sheet.newSteps.clear();
  }
}

std::size_t CanvasContent::SheetOf(Canvas& canvas) {
  auto sheet = std::ranges::find(sheets_, &canvas, &Sheet::canvas);
  if (sheet == sheets_.end()) sheet = sheets_.insert(sheet, Sheet{&canvas});
  sheet->place = sheetCount_++;
  return std::size_t(sheet - sheets_.begin());
}

void CanvasContent::Collect(SceneObject& object, std::size_t sheet, Above above) {
  object.CountInArrangements();
  if (!object.IsActive()) return;
  if (const Ref<Canvas> canvas = object.Get<Canvas>(); canvas && canvas.Get() != &root_) {
    if (!canvas->IsRunning()) return;
    inner_.push_back({canvas.Get(), canvas->overrideSorting});
    if (canvas->overrideSorting) {
      sheet = SheetOf(*canvas);
      above = {.group = above.group};
    }
  }
  if (const Ref<CanvasGroup> group = object.Get<CanvasGroup>(); group && group->IsRunning()) {
    groups_.push_back({group.Get(), above.group});
    above.group = int(groups_.size()) - 1;
  }
  for (Component* component : object.Components()) {
    if (!component->IsRunning()) continue;
    if (auto* layout = SceneObject::As<LayoutController>(component)) layouts_.push_back(layout);
    if (auto* listener = SceneObject::As<SizeListener>(component))
      sizeListeners_.push_back({component, listener});
  }

  const Ref<Graphic> found = object.Get<Graphic>();
  Graphic* graphic = found && found->IsRunning() ? found.Get() : nullptr;
  const Ref<Mask> mask = graphic ? object.Get<Mask>() : nullptr;
  const bool masks = mask && mask->IsRunning() && above.depth < kMaxMaskDepth;
  const auto add = [&](Act act) { sheets_[sheet].newSteps.push_back({graphic, act, above}); };
  if (graphic) add(masks ? Act::BeginMask : Act::Draw);

  Above below = above;
  if (masks) {
    stencils_.push_back({mask.Get(), above.stencil});
    below.stencil = int(stencils_.size()) - 1;
    ++below.depth;
  }
  if (const Ref<RectMask> clip = object.Get<RectMask>(); clip && clip->IsRunning()) {
    clips_.push_back({clip.Get(), above.clip});
    below.clip = int(clips_.size()) - 1;
  }
  for (int i = 0; i < object.ChildCount(); ++i) Collect(*object.Child(i), sheet, below);
  if (masks) add(Act::EndMask);
}

void CanvasContent::UpdateGroups() {
  const Group none{nullptr, -1};
  for (Group& group : groups_) {
    const CanvasGroup& own = *group.group;
    const bool alone = group.above < 0 || own.ignoreParentGroups;
    const Group& above = alone ? none : groups_[std::size_t(group.above)];
    group.alpha = above.alpha * own.alpha;
    group.blocks = above.blocks && own.blocksRaycasts;
  }
  for (std::size_t i = 0; i < groups_.size(); ++i) {  // listeners may change the list
    CanvasGroup& group = *groups_[i].group;
    if (std::exchange(group.told_, group.interactable) != group.interactable) group.TellListeners();
  }
}

void CanvasContent::UpdateClips() {
  if (clips_.empty()) return;
  const Matrix toRoot = Inverse(root_.object->World());
  for (Clip& clip : clips_) {
    const SceneObject& object = *clip.mask->object;
    clip.area = AreaIn(toRoot * object.World(), LocalArea(object));
    if (clip.above >= 0) clip.area = Overlap(clip.area, clips_[std::size_t(clip.above)].area);
  }
}

// ---- drawing ----

void CanvasContent::SettleLayouts() {
  Refresh();
  for (LayoutController* layout : layouts_) layout->MarkIfChanged();
  if (!RebuildMarkedLayouts()) return;
  Refresh();
  for (LayoutController* layout : layouts_) layout->Remember();
}

// Returns whether any listener was called.
bool CanvasContent::TellSizes() {
  const Use use(*this);
  bool told = false;
  for (const auto& [component, listener] : sizeListeners_) {
    if (!component->IsRunning()) continue;
    const Vec2 size = component->object->Size();
    if (std::exchange(listener->told_, size) == size) continue;
    Guarded([listener] { listener->OnSizeChanged(); }, "OnSizeChanged");
    told = true;
  }
  return told;
}

void CanvasContent::Prepare() {
  SettleLayouts();
  if (TellSizes()) SettleLayouts();

  if (std::exchange(fontRestarts_, Font::Restarts()) != Font::Restarts()) rebuildAll_ = true;
  const bool all = std::exchange(rebuildAll_, false);
  const Use use(*this);
  for (Sheet& sheet : sheets_) {
    for (Step& step : sheet.steps) {
      step.graphic->verticesDirty_ |= all;
      sheet.changed |= Update(step);
    }
    if (std::exchange(sheet.changed, false)) Batch(sheet);
  }
}

// True when the step must be drawn differently from last time.
bool CanvasContent::Update(Step& step) {
  Graphic& graphic = *step.graphic;
  const Above above = Applied(step);
  bool changed = std::exchange(graphic.looksChanged_, false);
  if (const std::uint32_t placements = graphic.object->Placements(); placements != step.placements) {
    step.placements = placements;
    if (graphic.object->Size() != graphic.builtSize_) graphic.verticesDirty_ = true;
    changed = true;
  }
  if (graphic.verticesDirty_) {
    graphic.Rebuild();
    changed = true;
  }
  if (graphic.materialDirty_ || above.depth || step.act != Act::Draw || !step.material) {
    graphic.materialDirty_ = false;
    graphic.maskDepth_ = std::uint8_t(above.depth);
    Shared<Material> material = MaterialFor(step);
    changed |= material != step.material;
    step.material = std::move(material);
  }
  const float alpha = above.group < 0 ? 1 : groups_[std::size_t(above.group)].alpha;
  std::optional<Area> clip = graphic.clip_;
  if (above.clip >= 0) {
    const Area& area = clips_[std::size_t(above.clip)].area;
    clip = clip ? Overlap(*clip, area) : area;
  }
  changed |= alpha != step.alpha || clip != step.clip;
  step.alpha = alpha;
  step.clip = clip;
  return changed;
}

Shared<Material> CanvasContent::MaterialFor(const Step& step) const {
  Graphic& graphic = *step.graphic;
  if (step.act == Act::Draw) return graphic.MaterialForRendering();
  const Shared<Material> base = graphic.material ? graphic.material : graphic.DefaultMaterial();
  const Ref<Mask> mask = graphic.object->Get<Mask>();  // null when the mask ended after the lists were made
  const bool seen = mask && mask->showMaskGraphic;
  const StencilUse begin = seen ? StencilUse::Begin : StencilUse::BeginOnly;
  return StencilMaterial(base, step.act == Act::EndMask ? StencilUse::End : begin, Applied(step).depth);
}

void CanvasContent::Batch(Sheet& sheet) {
  const Matrix toRoot = Inverse(root_.object->World());
  const float pixels = root_.ScaleFactor();
  const Vec2 center = root_.PixelSize() * .5f;
  // Moves the upper left corner of small shapes to a whole pixel, unless they are turned or scaled.
  const auto sharpen = [&](Matrix& place, const Area& area) {
    if (root_.mode == CanvasMode::World || std::fabs(place.x[0] - 1) + std::fabs(place.x[1]) > 1e-3f) return;
    const auto missing = [&](float at, float middle) {
      const float pixel = at * pixels + middle;
      return (std::round(pixel) - pixel) / pixels;
    };
    const Vec3 corner = place * Vec3{area.x, area.MaxY()};
    place.origin += Float4{missing(corner.x, center.x), missing(corner.y, center.y), 0, 0};
  };

  sheet.batcher.Reset();
  for (const Step& step : sheet.steps) {
    const Graphic& graphic = *step.graphic;
    Color tint = graphic.tint_;
    tint.a *= step.alpha;
    if (graphic.mesh_.indices.empty() || tint.a <= 0) continue;

    Matrix place = toRoot * graphic.object->World();
    if (graphic.wholePixels_) sharpen(place, LocalArea(*graphic.object));
    const Area clip = step.clip.value_or(Area{});
    if (step.clip && (clip.IsEmpty() || !clip.Overlaps(AreaIn(place, graphic.bounds_)))) continue;
    sheet.batcher.Add(graphic.mesh_, place, step.material, graphic.shownTexture_, clip, ToColor32(tint));
  }
}

void CanvasContent::Draw(DrawList& draws) const {
  for (const Sheet& sheet : sheets_)
    sheet.batcher.Draw(draws, root_.object->World(), root_.ShowingOf(*sheet.canvas));
}

// ---- pointers ----

bool CanvasContent::Hits(const Step& step, Vec2 screen) const {
  Graphic& graphic = *step.graphic;
  if (step.act == Act::EndMask || !graphic.raycastTarget) return false;
  const Above above = Applied(step);
  if (above.group >= 0 && !groups_[std::size_t(above.group)].blocks) return false;

  const Ref<Camera> camera = root_.EventCamera();
  const auto point = ScreenToLocal(*graphic.object, screen, camera);
  if (!point || !LocalArea(*graphic.object).Contains(*point)) return false;
  if (above.clip >= 0) {
    const auto onRoot = ScreenToLocal(*root_.object, screen, camera);
    if (!onRoot || !clips_[std::size_t(above.clip)].area.Contains(*onRoot)) return false;
  }
  for (int i = above.stencil; i >= 0; i = stencils_[std::size_t(i)].above)
    if (!stencils_[std::size_t(i)].mask->IsRaycastLocationValid(screen, camera)) return false;
  const Ref<Mask> own = step.act == Act::BeginMask ? graphic.object->Get<Mask>() : nullptr;
  if (own && !own->IsRaycastLocationValid(screen, camera)) return false;
  return graphic.IsRaycastLocationValid(screen, camera);
}

}  // namespace platform
