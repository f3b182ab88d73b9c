// The tree of scene objects: named places with children and components. The scene owns them all; keep `Ref`s.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/vector.h"
#include "platform/scene/component.h"

namespace platform {

// Position and size of a UI rectangle relative to its parent's rectangle. Plain data: get, change, set.
struct Rect {
  Vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f}, pivot{.5f, .5f}, position, sizeDelta{100, 100};

  Vec2 OffsetMin() const { return position - sizeDelta * pivot; }
  Vec2 OffsetMax() const { return position + sizeDelta * (Vec2{1, 1} - pivot); }
  void SetOffsets(Vec2 min, Vec2 max) {
    sizeDelta = max - min;
    position = min + sizeDelta * pivot;
  }
  friend bool operator==(const Rect&, const Rect&) = default;
};

// The components of an object, in the order of adding. A loop over them may call anything: it visits
// components added meanwhile, and skips those that ended.
class ComponentList {
 public:
  class Iterator {
   public:
    using value_type = Component*;
    using difference_type = std::ptrdiff_t;
    Iterator() = default;
    explicit Iterator(const std::vector<Component*>& all) : all_(&all) { GoTo(0); }
    Component* operator*() const { return now_; }
    Iterator& operator++() {
      GoTo(index_ < all_->size() && (*all_)[index_] == now_ ? index_ + 1 : NextAfterChange());
      return *this;
    }
    Iterator operator++(int) { return std::exchange(*this, ++Iterator(*this)); }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.now_ == b.now_; }

   private:
    void GoTo(std::size_t index) {
      index_ = index;
      now_ = index < all_->size() ? (*all_)[index] : nullptr;
    }
    std::size_t NextAfterChange() const;
    const std::vector<Component*>* all_ = nullptr;
    Component* now_ = nullptr;  // its memory lasts to the frame's end
    std::size_t index_ = 0;
  };

  explicit ComponentList(const std::vector<Component*>& all) : all_(all) {}
  Iterator begin() const { return Iterator(all_); }
  Iterator end() const { return {}; }
  bool empty() const { return all_.empty(); }
  std::size_t size() const { return all_.size(); }
  Component* operator[](std::size_t index) const { return all_.at(index); }
  Component* back() const { return all_.at(all_.size() - 1); }

 private:
  const std::vector<Component*>& all_;
};

class SceneObject final : public Object {
 public:
  static constexpr int kDeepest = 250;  // levels of a tree: deeper ones throw, so that recursion is safe

  static Ref<SceneObject> Create(std::string_view name, Ref<SceneObject> parent = {});
  // "A/B" from a root, or a single name anywhere; active objects only.
  static Ref<SceneObject> Find(std::string_view path);
  ~SceneObject() override;

  std::string name, tag;
  int layer = 0;  // 0 to 31

  bool ActiveSelf() const { return activeSelf_; }
  bool IsActive() const { return active_; }  // itself and all its parents
  void SetActive(bool on);
  void KeepAcrossLoads();

  // Components. T may be a class or an interface; none when there is no such component.
  template <class T>
  Ref<T> Add();
  template <class T>
  Ref<T> Get() const {
    for (Component* component : components_)
      if (T* found = As<T>(component)) return found;
    return {};
  }
  template <class T>
  Ref<T> GetOrAdd() {
    const Ref<T> found = Get<T>();
    return found ? found : Add<T>();
  }
  template <class T>
  Ref<T> GetInParents() const {  // itself first
    for (const SceneObject* object = this; object; object = object->parent_)
      if (const Ref<T> found = object->Get<T>()) return found;
    return {};
  }
  template <class T>
  std::vector<Ref<T>> GetInChildren(bool inactive = false) const {  // itself first, depth first
    std::vector<Ref<T>> found;
    Visit([&](const SceneObject& object) {
      if (!inactive && !object.active_) return;
      for (Component* component : object.components_)
        if (T* one = As<T>(component)) found.push_back(one);
    });
    return found;
  }
  ComponentList Components() const { return ComponentList(components_); }
  template <class T>
  static T* As(Component* component) {  // dynamic_cast that remembers its answer for each class
    std::vector<std::ptrdiff_t>& offsets = detail::castOffsets<T>;
    if (component->class_ >= offsets.size()) offsets.resize(component->class_ + 1u, detail::kNotAsked);
    std::ptrdiff_t& offset = offsets[component->class_];
    char* start = reinterpret_cast<char*>(component);
    if (offset == detail::kNotAsked) {
      T* found = dynamic_cast<T*>(component);
      offset = found ? reinterpret_cast<char*>(found) - start : detail::kIsNone;
    }
    return offset == detail::kIsNone ? nullptr : reinterpret_cast<T*>(start + offset);
  }

  // Hierarchy
  Ref<SceneObject> Parent() const;
  void SetParent(Ref<SceneObject> parent);  // keeps the local placement; none: a root of the newest scene
  void SetParentInPlace(Ref<SceneObject> parent);  // keeps the world placement
  int ChildCount() const { return int(Kids().size()); }
  Ref<SceneObject> Child(int index) const { return Kids().at(std::size_t(index)); }
  Ref<SceneObject> Child(std::string_view path) const;  // "A/B", inactive included
  std::vector<Ref<SceneObject>> Children() const {  // a copy: safe while the list changes
    return {Kids().begin(), Kids().end()};
  }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped; later siblings are drawn above
  std::string Path() const;

  // Placement. World values are computed when asked for. Setting NaN or infinity changes nothing, and is
  // logged once for each object: a single 0 / 0 would otherwise stay with everything that follows the object.
  Vec3 LocalPosition() const {
    if (rect_) World();
    return position_;
  }
  Quat LocalRotation() const { return rotation_; }
  Vec3 LocalScale() const { return scale_; }
  void SetLocalPosition(Vec3 position);
  void SetLocalRotation(Quat rotation) {
    if (!IsFinite(rotation)) return WarnOfPlacement();
    rotation_ = rotation;
    Touch();
  }
  void SetLocalScale(Vec3 scale) {
    if (!IsFinite(scale)) return WarnOfPlacement();
    scale_ = scale;
    Touch();
  }
  Vec3 Position() const { return World().Origin(); }
  Quat Rotation() const;
  Vec3 Scale() const;
  void SetPosition(Vec3 position);
  void SetRotation(Quat rotation);
  const Matrix& World() const {
    if (dirty_) Place();
    return world_;
  }
  std::uint32_t Placements() const {  // changes whenever the world placement or the size may have changed
    World();
    return placements_;
  }

  // UI rectangle, for objects that have one
  const Rect* GetRect() const { return rect_ ? &rect_->rect : nullptr; }
  void SetRect(const Rect& rect);  // costs nothing when it is the same
  Vec2 Size() const {
    World();
    return rect_ ? rect_->size : Vec2{};
  }

  // Changes when objects with a rectangle or their components are added, moved, switched or ended: whoever
  // keeps a list of them then renews it.
  static std::uint32_t Arrangements() { return arrangements_; }
  void CountInArrangements() { counted_ = true; }  // as if it and its children had a rectangle

  template <class F>
  void Visit(const F& visit) const {  // itself first, depth first; the tree must not change meanwhile
    visit(*this);
    for (const SceneObject* child : Kids()) child->Visit(visit);
  }

 private:
  friend struct World;
  friend class App;
  friend class Component;
  struct RectState {
    Rect rect;
    Vec2 size;
  };
  SceneObject(std::string_view name, SceneObject* parent);

  void AddMade(Component* component, std::uint16_t classIndex, std::uint8_t hooks);

  // Children that leave make holes, closed when the list is next looked at.
  const std::vector<SceneObject*>& Kids() const {
    if (holes_) CloseHoles();
    return children_;
  }
  void CloseHoles() const;
  void NoteArrangement() const {
    if (rect_ || counted_ || (parent_ && parent_->counted_)) ++arrangements_;
  }
  int Depth() const;  // a scene has 0
  int Height() const;  // without children 1
  void Attach(SceneObject* parent);
  void Detach();

  void Touch() {
    if (!dirty_) MarkDirty();
  }
  void MarkDirty();
  void Place() const;
  void WarnOfPlacement();

  static std::uint32_t arrangements_;
  mutable Matrix world_;
  mutable bool dirty_ = true;  // then all descendants are dirty too
  bool activeSelf_ = true, active_ = false, dying_ = false, counted_ = false, warned_ = false;
  mutable std::uint32_t holes_ = 0, index_ = 0, placements_ = 0;  // index: own place in the parent's list
  SceneObject* parent_ = nullptr;  // null only for the scenes themselves
  mutable Vec3 position_;  // follows from the rectangle, where there is one
  Vec3 scale_{1, 1, 1};
  Quat rotation_;
  mutable std::vector<SceneObject*> children_;
  std::vector<Component*> components_;
  mutable std::unique_ptr<RectState> rect_;
};

// Scenes are hidden roots. New objects go into the one opened last; those kept across loads have one of their
// own. A scene has no parent and no placement; destroying it closes it.
Ref<SceneObject> OpenScene(std::string_view name);
void CloseScene(Ref<SceneObject> scene);
std::vector<Ref<SceneObject>> LoadedScenes();

template <class T>
Ref<T> FindComponent() {  // the first in any loaded scene, inactive included
  for (const Ref<SceneObject>& scene : LoadedScenes())
    if (auto found = scene->GetInChildren<T>(true); !found.empty()) return found[0];
  return {};
}

void Destroy(Ref<Object> object);  // at the end of the frame; ignores an empty Ref
void DestroyNow(Ref<Object> object);  // hooks run and references die at once

template <class T>
Ref<T> SceneObject::Add() {
  T* made;
  {
    detail::Attaching attaching(this);
    made = new T;
  }
  const Ref<T> component = made;
  AddMade(made, detail::ClassIndex<T>(), detail::HooksOf<T>());
  return component;  // none when its own OnCreate has destroyed it
}

}  // namespace platform
