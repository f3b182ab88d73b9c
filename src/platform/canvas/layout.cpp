#include "platform/canvas/layout.h"

#include "base/log.h"
#include "base/methods.h"

namespace platform {
namespace {

std::vector<Ref<SceneObject>> marked;

template <class T, class F>
void EachRunning(const SceneObject& object, F call) {
  for (Component* component : object.Components()) {
    T* found = component->IsRunning() ? SceneObject::As<T>(component) : nullptr;
    if (found) call(*found);
  }
}

bool HasController(const SceneObject& object) {
  bool found = false;
  EachRunning<LayoutController>(object, [&](LayoutController&) { found = true; });
  return found;
}

template <class Controller>
void LetControl(const SceneObject& object, int axis) {
  EachRunning<Controller>(object, [&](Controller& controller) {
    axis ? controller.SetLayoutVertical() : controller.SetLayoutHorizontal();
  });
}

void AskForRoom(const SceneObject& object, int axis) {
  if (!object.IsActive()) return;
  for (int i = 0; i < object.ChildCount(); ++i) AskForRoom(*object.Child(i), axis);
  EachRunning<LayoutSource>(object, [&](LayoutSource& source) {
    axis ? source.CalculateLayoutInputVertical() : source.CalculateLayoutInputHorizontal();
  });
  LetControl<ContentSizeFitter>(object, axis);  // the group above counts on its size
}

void GivePlaces(const SceneObject& object, int axis) {
  if (!object.IsActive()) return;
  LetControl<ContentSizeFitter>(object, axis);  // again, as the group above may have resized it
  LetControl<LayoutGroup>(object, axis);
  for (int i = 0; i < object.ChildCount(); ++i) GivePlaces(*object.Child(i), axis);
}

}  // namespace

LayoutSize LayoutSizeOf(const SceneObject& object, int axis) {
  struct Best {
    float value = -1;
    int priority = -1;
    void Take(float other, int rank) {  // of equal rank the larger one
      if (other < 0 || rank < priority || (rank == priority && other <= value)) return;
      value = other;
      priority = rank;
    }
  } min, preferred, flexible;
  EachRunning<LayoutSource>(object, [&](LayoutSource& source) {
    const LayoutSize size = source.GetLayoutSize(axis);
    const int rank = source.LayoutPriority();
    min.Take(size.min, rank);
    preferred.Take(size.preferred, rank);
    flexible.Take(size.flexible, rank);
  });
  const float least = std::max(min.value, 0.f);
  return {least, std::max(least, preferred.value), std::max(flexible.value, 0.f)};
}

// ---- marking and rebuilding ----

void MarkLayout(SceneObject& object) {
  SceneObject* top = &object;
  for (SceneObject* above = object.Parent().Get(); above; above = above->Parent().Get()) {
    const Ref<LayoutGroup> group = above->Get<LayoutGroup>();
    if (!group || !group->IsRunning()) break;
    top = above;
  }
  if (std::ranges::find(marked, Ref<SceneObject>(top)) != marked.end()) return;
  if (top != &object || HasController(object)) marked.push_back(top);
}

void RebuildLayout(SceneObject& root) {
  for (const int axis : {0, 1}) {
    AskForRoom(root, axis);
    GivePlaces(root, axis);
  }
}

bool RebuildMarkedLayouts() {
  if (marked.empty()) return false;
  std::vector<Ref<SceneObject>> now;
  now.swap(marked);  // objects marked during the rebuild wait for the next one
  for (const Ref<SceneObject>& object : now)
    if (object && object->IsActive()) Guarded([&] { RebuildLayout(*object); }, object->name);
  return true;
}

// ---- elements ----

LayoutSize LayoutElement::GetLayoutSize(int axis) {
  return axis ? LayoutSize{minHeight, preferredHeight, flexibleHeight}
              : LayoutSize{minWidth, preferredWidth, flexibleWidth};
}

void ContentSizeFitter::Fit(int axis, FitMode mode) {
  if (mode == FitMode::Unconstrained) return;
  const LayoutSize wanted = LayoutSizeOf(*object, axis);
  Rect rect = *object->GetRect();
  const float space = At(object->Size() - rect.sizeDelta, axis);  // given by the anchors
  At(rect.sizeDelta, axis) = (mode == FitMode::MinSize ? wanted.min : wanted.preferred) - space;
  object->SetRect(rect);
}

// ---- groups ----

LayoutGroup::LayoutGroup() { NeedRect(*object); }

bool LayoutGroup::TakesPart(const SceneObject& child) const {
  const Ref<LayoutElement> element = child.Get<LayoutElement>();
  return child.IsActive() && child.GetRect() && !(element && element->IsRunning() && element->ignoreLayout);
}

void LayoutGroup::CalculateLayoutInputHorizontal() {
  children_.clear();
  for (int i = 0; i < object->ChildCount(); ++i) {
    const Ref<SceneObject> child = object->Child(i);
    if (TakesPart(*child)) children_.push_back(child);
  }
}

std::uint64_t LayoutGroup::Look() const {
  std::uint64_t look = 14695981039346656037ull;
  const auto add = [&](auto value) {
    std::uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    look = (look ^ bits) * 1099511628211ull;
  };
  const auto addSize = [&](const SceneObject& one) {
    const Vec2 size = one.Size();
    add(size.x);
    add(size.y);
  };
  addSize(*object);
  for (int i = 0; i < object->ChildCount(); ++i) {
    const SceneObject& child = *object->Child(i);
    if (!child.ActiveSelf()) continue;
    add(child.Id());
    addSize(child);
  }
  return look;
}

void LayoutGroup::MarkIfChanged() {
  if (seen_ != Look()) MarkLayout(*object);
}

float LayoutGroup::StartOffset(int axis, float content) const {
  const float spare = At(object->Size(), axis) - content - Padding(axis);
  return (axis ? padding.top : padding.left) + spare * Alignment(axis);
}

void LayoutGroup::SetChildAlongAxis(SceneObject& child, int axis, float offset) {
  SetChildAlongAxis(child, axis, offset, At(child.GetRect()->sizeDelta, axis));
}

void LayoutGroup::SetChildAlongAxis(SceneObject& child, int axis, float offset, float size) {
  Rect rect = *child.GetRect();
  At(rect.anchorMin, axis) = At(rect.anchorMax, axis) = float(axis);
  At(rect.sizeDelta, axis) = size;
  const float pivot = At(rect.pivot, axis);
  At(rect.position, axis) = axis ? -offset - size * (1 - pivot) : offset + size * pivot;
  child.SetRect(rect);
}

DESCRIBE_ENUM(FitMode, Unconstrained, MinSize, PreferredSize)
DESCRIBE(LayoutSize) { FIELDS(min, preferred, flexible); }
DESCRIBE(LayoutSource) {}
DESCRIBE(LayoutController) {}
DESCRIBE(LayoutElement, Component) {
  FIELDS(ignoreLayout, minWidth, minHeight, preferredWidth, preferredHeight, flexibleWidth, flexibleHeight,
         layoutPriority);
  INTERFACES(LayoutSource);
}
DESCRIBE(ContentSizeFitter, Component) {
  FIELDS(horizontalFit, verticalFit);
  INTERFACES(LayoutController);
  METHODS(SetLayoutHorizontal, SetLayoutVertical);
}
DESCRIBE(LayoutGroup, Component) {
  FIELDS(padding, childAlignment);
  INTERFACES(LayoutSource, LayoutController);
  METHODS(CalculateLayoutInputHorizontal, CalculateLayoutInputVertical, SetLayoutHorizontal,
          SetLayoutVertical);
}

}  // namespace platform
