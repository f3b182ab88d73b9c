/*
 * Keeps the tree of scene objects: its hierarchy, activity and placement, the adding of
 * components, the closing of scenes, and the names under which scripts reach all this. Setting a
 * placement only marks an object and its descendants dirty; matrices are computed when somebody
 * asks for them. A child that leaves makes a hole in its parent's list, which Kids() closes before
 * the list is walked. Activation, component hooks and endings are handed to the shared World, so
 * the tree is brought into its new state first and World is told afterwards.
 */
#include "platform/scene/scene.h"

#include <algorithm>

#include "base/log.h"
#include "base/methods.h"
#include "base/script_coroutine.h"
#include "platform/scene/facing.h"
#include "platform/scene/routine.h"
#include "platform/scene/tags.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"
#include "platform/scene/world.h"
#include "platform/scene/yielders.h"

namespace platform {
namespace {

void CheckDepth(int depth) {
  if (depth > SceneObject::kDeepest) throw std::length_error("scene objects are nested too deeply");
}

}  // namespace

// A new object is itself switched on and has no components to tell, so it can copy its parent's
// state directly. A scene gets no parent and stays inactive here.
SceneObject::SceneObject(std::string_view text, SceneObject* parent) : name(text) {
  if (!parent) return;
  Attach(parent);
  active_ = parent->active_;
}
SceneObject::~SceneObject() = default;

std::uint32_t SceneObject::arrangements_ = 0;

Ref<SceneObject> SceneObject::Create(std::string_view name, Ref<SceneObject> parent) {
  // Checked before anything is allocated: a parent at depth 250 is refused, one at 249 still takes
  // a child.
  if (parent) CheckDepth(parent->Depth() + 1);
  return new SceneObject(name, parent ? parent.Get() : world->NewestScene());
}

// ---- hierarchy ----

int SceneObject::Depth() const {
  int depth = 0;
  for (const SceneObject* above = parent_; above; above = above->parent_) ++depth;
  return depth;
}

int SceneObject::Height() const {
  int below = 0;
  for (const SceneObject* child : Kids()) below = std::max(below, child->Height());
  return below + 1;
}

// Closes holes once they fill more than half of the list, so that a list nobody looks at can't
// grow without end: of 10 entries, 6 holes are closed, 5 are left. The index is taken after that,
// because closing changes the size.
void SceneObject::Attach(SceneObject* parent) {
  parent_ = parent;
  if (parent->holes_ > parent->children_.size() / 2) parent->CloseHoles();  // else only Kids() closes them
  index_ = std::uint32_t(parent->children_.size());
  parent->children_.push_back(this);
  NoteArrangement();
}

// Leaves a null in place, so the siblings' indexes stay right without a shift. The old parent
// stays in parent_ until Attach replaces it, and NoteArrangement still reads it here.
void SceneObject::Detach() {
  parent_->children_[index_] = nullptr;
  ++parent_->holes_;
  NoteArrangement();
}

// Moves the children forward in place, keeping their order: a, null, c becomes a, c with indexes 0
// and 1. The write position never passes the read position, so no unread child is overwritten.
void SceneObject::CloseHoles() const {
  std::uint32_t count = 0;
  for (SceneObject* child : children_) {
    if (!child) continue;
    child->index_ = count;
    children_[count++] = child;
  }
  children_.resize(count);
  holes_ = 0;
}

// A root's parent_ is its hidden scene, which is reported as no parent; Path() therefore starts at
// the root.
Ref<SceneObject> SceneObject::Parent() const { return parent_ && parent_->parent_ ? parent_ : nullptr; }

std::string SceneObject::Path() const { return Parent() ? parent_->Path() + "/" + name : name; }

// Siblings may share a name, so a dead end doesn't stop the search: for "A/B", when the first A
// has no B, the next A is tried.
Ref<SceneObject> SceneObject::Child(std::string_view path) const {
  const std::string_view head = path.substr(0, path.find('/'));
  for (SceneObject* child : Kids()) {
    if (child->name != head) continue;
    if (head.size() == path.size()) return child;
    if (const auto found = child->Child(path.substr(head.size() + 1))) return found;
  }
  return {};
}

Ref<SceneObject> SceneObject::Find(std::string_view path) {
  for (SceneObject* scene : world->scenes) {
    if (!scene->active_) continue;
    Ref<SceneObject> found = scene->Child(path);
    // Only a single name that no root of this scene has is searched at any depth. Visit can't be
    // stopped early, so the test of `found` keeps the first match; the test of parent_ leaves out
    // the scene itself.
    if (!found && path.find('/') == path.npos) {
      scene->Visit([&](const SceneObject& object) {
        if (!found && object.active_ && object.parent_ && object.name == path)
          found = const_cast<SceneObject*>(&object);
      });
    }
    if (found && found->IsActive()) return found;
  }
  return {};
}

void SceneObject::KeepAcrossLoads() { SetParent(world->scenes[0]); }

void SceneObject::SetActive(bool on) {
  activeSelf_ = on;
  // A scene has no parent to ask and counts as if below an active one, except the templates'
  // scene, which stays inactive whatever its own switch says.
  world->SetActive(this, parent_ ? parent_->active_ : this != world->scenes[1]);
}

// All checks come before the first change, so a throw leaves the tree as it was.
void SceneObject::SetParent(Ref<SceneObject> to) {
  if (!parent_) throw std::invalid_argument("a scene has no parent");
  SceneObject* parent = to ? to.Get() : world->NewestScene();
  for (const SceneObject* above = parent; above; above = above->parent_)
    if (above == this) throw std::invalid_argument("an object cannot be its own parent");
  if (parent == parent_ || dying_) return;
  // A move to the same level or higher can't deepen the tree and skips the walk through the
  // descendants. Otherwise the deepest level counts: below a parent at depth 3, a subtree of
  // height 2 reaches 5.
  if (const int depth = parent->Depth(); depth >= Depth()) CheckDepth(depth + Height());
  // Collected before the move, since a hook may change the tree, which Visit doesn't allow. The
  // Refs and the test in the last loop leave out components that an earlier hook has ended.
  std::vector<Ref<Component>> told;
  Visit([&](const SceneObject& object) {
    for (Component* component : object.components_)
      if (component->created_ && component->hooks_ & kParentChanged) told.push_back(component);
  });
  Detach();
  Attach(parent);
  Touch();
  world->SetActive(this, parent->active_);
  for (const Ref<Component>& component : told)
    if (component && !component->dying_) World::Guard(*component, [&] { component->OnParentChanged(); });
}

// World values are read before the parent changes. The scale comes last, since Scale() measures
// along the object's own axes and so needs the final rotation. Each axis is corrected by
// proportion: local 2, wanted 4, now 8 gives 1. An axis that is now 0 keeps its local value, as no
// factor could mend it.
void SceneObject::SetParentInPlace(Ref<SceneObject> to) {
  const Vec3 position = Position(), scale = Scale();
  const Quat rotation = Rotation();
  SetParent(to);
  SetPosition(position);
  SetRotation(rotation);
  const Vec3 now = Scale();
  const auto fit = [](float local, float want, float is) { return is == 0 ? local : local * want / is; };
  SetLocalScale(
      {fit(scale_.x, scale.x, now.x), fit(scale_.y, scale.y, now.y), fit(scale_.z, scale.z, now.z)});
}

int SceneObject::SiblingIndex() const {
  if (!parent_) return 0;
  parent_->Kids();  // closes holes: then the index is the place
  return int(index_);
}

void SceneObject::SetSiblingIndex(int index) {
  if (!parent_ || dying_) return;
  // This also closes the holes, so the loop below meets no null. Moving a from 0 to 2 in a, b, c,
  // d gives b, c, a, d, and only places 0 to 2 are renumbered.
  const int from = SiblingIndex();
  std::vector<SceneObject*>& all = parent_->children_;
  const int to = std::clamp(index, 0, int(all.size()) - 1);
  const auto begin = all.begin();
  if (from < to) std::rotate(begin + from, begin + from + 1, begin + to + 1);
  if (to < from) std::rotate(begin + to, begin + from, begin + from + 1);
  for (int i = std::min(from, to); i <= std::max(from, to); ++i)
    all[std::size_t(i)]->index_ = std::uint32_t(i);
  NoteArrangement();
}

// ---- placement ----

void SceneObject::MarkDirty() {  // a dirty object has only dirty descendants, so a second change stops here
  dirty_ = true;
  for (SceneObject* child : Kids()) child->Touch();
}

void SceneObject::Place() const {
  dirty_ = false;
  ++placements_;
  if (!parent_) return;
  // Places the parent first if it is dirty, which also renews the outer size read below.
  const Matrix& above = parent_->World();
  // In a parent of 200 by 100 with a central pivot, the corner is (-100, -50). Anchors from 0 to 1
  // with sizeDelta 0 give the size 200 by 100 and, with a central pivot, the place (0, 0). A
  // parent without a rectangle has no space, so anchors have no effect there.
  if (rect_) {
    const Rect& rect = rect_->rect;
    const RectState* outer = parent_->rect_.get();
    const Vec2 space = outer ? outer->size : Vec2{};
    const Vec2 corner = outer ? Vec2{} - space * outer->rect.pivot : Vec2{};
    const Vec2 anchors = rect.anchorMax - rect.anchorMin;
    const Vec2 place = corner + space * (rect.anchorMin + anchors * rect.pivot) + rect.position;
    rect_->size = space * anchors + rect.sizeDelta;
    position_.x = place.x;
    position_.y = place.y;
  }
  world_ = Placed(above, position_, rotation_, scale_);
}

void SceneObject::WarnOfPlacement() {
  if (!std::exchange(warned_, true)) LogWarning(Path() + " stays as it was placed: it was given no number");
}

void SceneObject::SetLocalPosition(Vec3 position) {
  if (!IsFinite(position)) return WarnOfPlacement();
  // Place() derives x and y from the rectangle and would overwrite them, so the difference goes
  // into the rectangle's position: from x 30 to 50 adds 20. Only z is kept in position_ itself.
  if (rect_) {
    const Vec3 old = LocalPosition();
    rect_->rect.position = rect_->rect.position + Vec2{position.x - old.x, position.y - old.y};
  }
  position_ = position;
  Touch();
}

static bool IsFinite(const Rect& rect) {
  return IsFinite(rect.anchorMin) && IsFinite(rect.anchorMax) && IsFinite(rect.pivot) &&
         IsFinite(rect.position) && IsFinite(rect.sizeDelta);
}

void SceneObject::SetRect(const Rect& rect) {
  if (!IsFinite(rect)) return WarnOfPlacement();
  if (!rect_) {
    rect_ = std::make_unique<RectState>();
    // Comes after rect_ is made, since only then does the object count as one with a rectangle.
    NoteArrangement();
  } else if (rect_->rect == rect) {
    return;
  }
  rect_->rect = rect;
  Touch();
}

void SceneObject::SetPosition(Vec3 position) {
  if (parent_) SetLocalPosition(InversePoint(parent_->World(), position));
}

// Few parents are rotated, and the check is cheaper than the product.
static Quat Turned(Quat by, Quat rotation) { return by == Quat{} ? rotation : by * rotation; }

Quat SceneObject::Rotation() const { return parent_ ? Turned(parent_->Rotation(), rotation_) : Quat{}; }

void SceneObject::SetRotation(Quat rotation) {
  if (parent_) SetLocalRotation(Turned(Inverse(parent_->Rotation()), rotation));
}

// Turns each matrix column back by the world rotation and reads its own axis, which keeps the sign
// of a mirrored scale. With a quarter turn about z and x scaled by 2, the column (0, 2, 0) turns
// back to (2, 0, 0).
Vec3 SceneObject::Scale() const {
  const Matrix& matrix = World();
  const Quat back = Inverse(Rotation());
  const auto axis = [&](Float4 column) { return back * Vec3{column[0], column[1], column[2]}; };
  return {axis(matrix.x).x, axis(matrix.y).y, axis(matrix.z).z};
}

// ---- components ----

namespace detail {
namespace {
SceneObject* attachingTo = nullptr;
}
// Hands the object to the Component constructor, which gets no arguments. The previous one is
// remembered and restored, so a component may add others while it is being constructed.
Attaching::Attaching(SceneObject* object) : outer(attachingTo) {
  if (!object || !object->Id()) ThrowNull(typeid(SceneObject));  // a callback may have destroyed it
  attachingTo = object;
}
Attaching::~Attaching() { attachingTo = outer; }

// Numbers run from 0 without gaps, because As() uses them as places in its table.
std::uint16_t NewClassIndex() {
  static std::uint16_t count = 0;
  return count++;
}
}  // namespace detail

Component::Component() : object(detail::attachingTo) {
  if (!object) throw std::logic_error("components are made with SceneObject::Add");
}

void SceneObject::AddMade(Component* component, std::uint16_t classIndex, std::uint8_t hooks) {
  component->class_ = classIndex;
  component->hooks_ = hooks;
  // Rising numbers keep the list sorted by added_, which the search in NextAfterChange needs. The
  // component is in the list before Settle, so that hooks can already find it.
  component->added_ = ++world->componentsAdded;
  components_.push_back(component);
  world->Settle(component);
}

// Finds the first component added after the current one, even if that has left the list: with 3,
// 5, 8 and the loop at 5, removing 5 leads to 8. When none follows, the result is the list's size,
// which ends the loop.
std::size_t ComponentList::Iterator::NextAfterChange() const {
  return std::size_t(std::ranges::upper_bound(*all_, now_->added_, {}, &Component::added_) - all_->begin());
}

void Component::SetEnabled(bool on) {
  enabled_ = on;
  // Before creation only the flag is stored.
  if (created_) world->Settle(this);
}

// ---- scenes and endings ----

std::vector<Ref<SceneObject>> LoadedScenes() {
  std::vector<Ref<SceneObject>> all(world->scenes.begin(), world->scenes.end());
  all.erase(all.begin() + 1);  // templates
  return all;
}

Ref<SceneObject> OpenScene(std::string_view name) {
  world->AddScene(name, true);
  return world->scenes.back();
}

void CloseScene(Ref<SceneObject> scene) {
  std::vector<SceneObject*>& all = world->scenes;
  // The search starts behind the lasting scenes, so these are refused, like objects that are no
  // scene. The scene leaves the list before it ends, so hooks that run meanwhile no longer find it
  // there.
  const auto found = std::find(all.begin() + World::kLastingScenes, all.end(), scene.Get());
  if (found == all.end()) throw std::invalid_argument("not a scene that can be closed");
  all.erase(found);
  world->End(scene.Get());
}

void Destroy(Ref<Object> object) {
  if (object) world->doomed.push_back(object);
}

void DestroyNow(Ref<Object> object) {
  Object* thing = object.Get();
  if (auto* sceneObject = dynamic_cast<SceneObject*>(thing)) {
    // A scene must also leave the list of scenes, so it goes through CloseScene, which throws for
    // a lasting one.
    const bool isScene = std::ranges::count(world->scenes, sceneObject);
    isScene ? CloseScene(sceneObject) : world->End(sceneObject);
  } else if (auto* component = dynamic_cast<Component*>(thing)) {
    world->End(component);
  } else if (auto* shared = dynamic_cast<SharedObject*>(thing)) {
    shared->Destroy();
  }
}

// ---- what scripts see ----

DESCRIBE(Rect) { FIELDS(anchorMin, anchorMax, pivot, position, sizeDelta); }
DESCRIBE(SceneObject, Object) {
  LOCALS(name, tag, layer);
  RANGE(layer, 0, 31);
  METHODS(ActiveSelf, IsActive, SetActive, KeepAcrossLoads, Parent, SetParent, SetParentInPlace, ChildCount,
          Path, SiblingIndex, SetSiblingIndex, LocalPosition, SetLocalPosition, LocalScale, SetLocalScale,
          Position, SetPosition, SetRect, Size);
  // Returns a copy: a script has to pass its changes to SetRect. Without a rectangle it gets the
  // default, centred and 100 by 100.
  METHOD("GetRect", [](const SceneObject& self) { return self.GetRect() ? *self.GetRect() : Rect(); });
  METHOD("Create", [](std::string_view name) { return SceneObject::Create(name); });
  METHOD("Create",
         [](std::string_view name, Ref<SceneObject> parent) { return SceneObject::Create(name, parent); });
  METHOD("Find", &SceneObject::Find);
  METHOD("FindWithTag", &FindWithTag);
  METHOD("Child", [](SceneObject& self, int index) { return self.Child(index); });
  METHOD("Child", [](SceneObject& self, std::string_view path) { return self.Child(path); });
  METHOD("Angles", [](const SceneObject& self) { return ToEuler(self.LocalRotation()); });
  METHOD("SetAngles", [](SceneObject& self, Vec3 degrees) { self.SetLocalRotation(FromEuler(degrees)); });
  METHOD("Forward", &Forward);
  METHOD("SetForward", &SetForward);
  METHOD("AddComponent", &AddComponent);
  METHOD("GetComponent", &GetComponent);
  METHOD("Instantiate", [](Ref<SceneObject> original) { return Instantiate(original); });
  METHOD("Instantiate",
         [](Ref<SceneObject> original, Ref<SceneObject> parent) { return Instantiate(original, parent); });
  METHOD("Destroy", [](SceneObject& self) { Destroy(&self); });
  METHOD("Id", [](const SceneObject& self) { return self.Id(); });  // callbacks name the object by it
}

// Runs a script's function as a routine: each call continues it and returns what to wait for. A coroutine
// that returns nothing waits a frame; one that has ended, and any other function that returns nothing, ends
// the routine.
//   self:StartRoutine(coroutine.wrap(function() coroutine.yield(CS.Yielders.EndOfFrame) ... end))
static Routine WaitFor(Delegate<Shared<SharedWait>()> next) {
  // The state is asked before each call, because resuming an ended coroutine is an error in Lua,
  // and again after it, because the call itself may have ended the coroutine.
  while (next && StateOf(next.Script()) != CoroutineState::Ended) {
    const Shared<SharedWait> wait = next();
    if (!wait && StateOf(next.Script()) != CoroutineState::Living) co_return;
    co_await (wait ? operator co_await(wait) : NextFrame());
  }
}

DESCRIBE(Time) { METHODS(Delta, UnscaledDelta, Real, Frame, Scale); }
DESCRIBE(Running, Object) {}  // scripts only hold one, to stop it
DESCRIBE(Component, Object) {
  METHODS(Enabled, SetEnabled, IsRunning);
  METHOD("StartRoutine", [](Component& self, Delegate<Shared<SharedWait>()> next) {
    // The routine takes the delegate by value, so it stays valid across the waits.
    return self.StartRoutine(WaitFor(std::move(next)));
  });
  METHOD("StopRoutine", [](Component&, Ref<Running> running) { Component::StopRoutine(running); });
  METHOD("Object", [](Component& self) { return Ref<SceneObject>(self.object); });
  METHOD("Id", [](const Component& self) { return self.Id(); });
}

}  // namespace platform
