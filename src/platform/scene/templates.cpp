#include "platform/scene/templates.h"

#include <unordered_map>

#include "base/json.h"
#include "base/script_words.h"
#include "platform/scene/world.h"

namespace platform {
namespace {

std::unordered_map<const Type*, FindAsset>& Providers() {
  static std::unordered_map<const Type*, FindAsset> all;
  return all;
}

// "Fader", "Game.Fader" or "Game::Fader".
const Type* FindComponentClass(std::string_view name) {
  if (const Type* type = TypeNamed(name); type && type->add) return type;
  static std::unordered_map<std::string_view, const Type*> shortNames;
  if (const auto known = shortNames.find(name); known != shortNames.end()) return known->second;
  for (const Type* type = Type::First(); type; type = type->next)
    if (type->add && type->Name() == name) return shortNames[type->Name()] = type;
  return nullptr;
}

class TemplateLoader : Links {
 public:
  TemplateLoader(std::string_view json, Links* assets) : in_(json), assets_(assets) {}

  SceneObject* Load() {
    in_.RefuseUnknown();
    in_.SetLinks(this);
    try {
      ReadObject(TemplateRoot());
      in_.Finish();
      for (const Made& made : made_) ReadFields(made);  // every object exists now: references can be found
    } catch (...) {
      DestroyNow(root_);
      throw;
    }
    return root_.Get();
  }

 private:
  struct Made {
    Component* component;
    std::string_view json;
  };

  void ReadObject(Ref<SceneObject> parent) {
    SceneObject* object = SceneObject::Create("", parent).Get();
    if (!root_) root_ = object;
    in_.Object([&](std::string_view name) {
      if (name == "name")
        object->name = in_.String();
      else if (name == "tag")
        object->tag = in_.String();
      else if (name == "layer")
        in_.Member(TypeOf<SceneObject>(), name, object);
      else if (name == "active")
        object->SetActive(in_.Value<bool>());
      else if (name == "position")
        object->SetLocalPosition(in_.Value<Vec3>());
      else if (name == "angles")
        object->SetLocalRotation(FromEuler(in_.Value<Vec3>()));
      else if (name == "scale")
        object->SetLocalScale(in_.Value<Vec3>());
      else if (name == "rect")
        object->SetRect(in_.Value<Rect>());
      else if (name == "components")
        in_.Array([&] { AddComponent(*object); });
      else if (name == "children")
        in_.Array([&] { ReadObject(object); });
      else
        in_.Fail("no such part of an object: " + std::string(name));
    });
  }

  void AddComponent(SceneObject& object) {
    const std::string_view json = in_.Skip();
    std::string className;
    JsonReader in = in_.Inside(json);
    in.Object(
        [&](std::string_view name) { name == "class" ? void(className = in.String()) : void(in.Skip()); });
    const Type* type = FindComponentClass(className);
    if (!type) in_.Inside(json).Fail("unknown component class: " + className);
    type->add(&object);
    made_.push_back({object.Components().back(), json});
  }

  void ReadFields(const Made& made) {
    const Type& type = TypeOf(*made.component);
    JsonReader in = in_.Inside(made.json);
    in.Object([&](std::string_view name) {
      if (name == "class") return void(in.Skip());
      if (name == "enabled") return made.component->SetEnabled(in.Value<bool>());
      in.Member(type, name, made.component);
    });
  }

  Object* Find(const Type& wanted, std::string_view name) override {
    if (wanted.Is(TypeOf<SharedObject>()) || (name.starts_with('@') && !name.starts_with("@_"))) {
      return assets_ ? assets_->Find(wanted, name)
                     : found_.emplace_back(NeedProvidedAsset(wanted, name)).Get();
    }
    const std::size_t mark = name.rfind('#');
    const Type* chosen = mark == name.npos ? nullptr : FindComponentClass(name.substr(mark + 1));
    return chosen ? FindPart(*chosen, name.substr(0, mark)) : FindPart(wanted, name);
  }

  Object* FindPart(const Type& wanted, std::string_view path) const {
    const Ref<SceneObject> object = path.empty() ? root_ : root_->Child(path);
    if (!object) throw std::invalid_argument("template names no object: " + std::string(path));
    if (TypeOf<SceneObject>().Is(wanted)) return object.Get();
    if (const Ref<Component> component = ComponentOf(*object, wanted)) return component.Get();
    throw std::invalid_argument(std::string(path) + " has no " + std::string(wanted.Name()));
  }

  JsonReader in_;
  Links* const assets_;
  Ref<SceneObject> root_;
  std::vector<Made> made_;
  std::vector<Shared<SharedObject>> found_;  // kept alive until fields hold them
};

// ---- copies ----

// While a tree is copied, each original's entry in `Slots` names its copy.
class TreeCopy {
 public:
  ~TreeCopy() {
    for (const std::uint32_t slot : marked_) Slots::table[slot].copy = 0;
  }

  SceneObject* Copy(const SceneObject& original) {
    SceneObject* copy = CopyObjects(original, TemplateRoot());  // outside the scene: no hook runs yet
    for (const auto& [to, from] : components_) {
      to->SetEnabled(from->Enabled());
      for (const Type* type = FindType(*from); type; type = type->base) CopyFields(*type, to, from);
    }
    return copy;
  }

 private:
  void Mark(const Object& original, const Object& copy) {
    Slots::Of(original).copy = Slots::IndexOf(copy);
    marked_.push_back(Slots::IndexOf(original));
  }

  SceneObject* CopyObjects(const SceneObject& from, Ref<SceneObject> parent) {
    SceneObject* copy = SceneObject::Create(from.name, parent).Get();
    Mark(from, *copy);
    copy->layer = from.layer;
    copy->tag = from.tag;
    copy->SetActive(from.ActiveSelf());
    copy->SetLocalPosition(from.LocalPosition());
    if (from.GetRect()) copy->SetRect(*from.GetRect());  // x and y follow from it, in whatever parent
    copy->SetLocalRotation(from.LocalRotation());
    copy->SetLocalScale(from.LocalScale());
    for (Component* component : from.Components()) {
      const Type* type = FindType(*component);
      if (!type || !type->add) {
        throw std::logic_error("cannot copy a component without description: " +
                               ReadableName(typeid(*component)));
      }
      type->add(copy);
      Mark(*component, *copy->Components().back());
      components_.push_back({copy->Components().back(), component});
    }
    for (const Ref<SceneObject>& child : from.Children()) CopyObjects(*child, copy);
    return copy;
  }

  static void CopyFields(const Type& type, void* to, const void* from) {
    for (const Field& field : type.fields) CopyStored(*field.type, field.In(to), field.In(from));
  }

  static void CopyStored(const Type& type, void* to, const void* from) {
    if (type.kind == Kind::Ref) {
      const Object* object = GetObject(type, from);
      const std::uint32_t copy = object ? Slots::Of(*object).copy : 0;
      if (copy) return SetObject(type, to, Slots::table[copy].object);
    }
    if (type.items && type.element->kind >= Kind::Struct) {  // its elements may hold references
      const Items items = type.items(const_cast<void*>(from));
      if (!items.data) return type.copy(to, from);
      auto* copies = static_cast<char*>(type.resize(to, items.size, nullptr));
      for (std::size_t i = 0; i < std::size_t(items.size); ++i) {
        const std::size_t offset = i * type.element->size;
        CopyStored(*type.element, copies + offset, static_cast<const char*>(items.data) + offset);
      }
      return;
    }
    if (type.copy) type.copy(to, from);
    if (type.kind == Kind::Struct && !type.read)
      for (const Type* part = &type; part; part = part->base) CopyFields(*part, to, from);
  }

  std::vector<std::pair<Component*, const Component*>> components_;
  std::vector<std::uint32_t> marked_;
};

}  // namespace

Ref<SceneObject> TemplateRoot() { return world->scenes[1]; }

void ProvideAssets(const Type& type, FindAsset find) { Providers()[&type] = std::move(find); }

Shared<SharedObject> NeedProvidedAsset(const Type& wanted, std::string_view name) {
  for (const Type* type = &wanted; type; type = type->base) {
    const auto provider = Providers().find(type);
    if (provider == Providers().end()) continue;
    if (Shared<SharedObject> asset = provider->second(name)) return asset;
  }
  throw std::invalid_argument("there is no " + std::string(wanted.Name()) + " \"" + std::string(name) + "\"");
}

Ref<Component> AddComponent(Ref<SceneObject> object, std::string_view className) {
  const Type* type = FindComponentClass(className);
  if (!type) throw std::invalid_argument("unknown component class: " + std::string(className));
  return static_cast<Component*>(type->add(&*object));
}

Ref<Component> GetComponent(Ref<SceneObject> object, std::string_view className) {
  const Type* type = FindComponentClass(className);
  if (!type) throw std::invalid_argument("unknown component class: " + std::string(className));
  return ComponentOf(*object, *type);
}

Ref<Component> ComponentOf(const SceneObject& object, const Type& type) {
  for (Component* component : object.Components()) {
    const Type* its = FindType(*component);  // null for a class without description
    if (its && its->Is(type)) return component;
  }
  return {};
}

Ref<SceneObject> LoadTemplate(std::string_view json, Links* assets) {
  return TemplateLoader(json, assets).Load();
}

Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<SceneObject> parent) {
  SceneObject* copy = TreeCopy().Copy(*original);
  copy->name += "(Clone)";
  try {
    copy->SetParent(parent);  // stored fields are set: creation hooks run now
  } catch (...) {
    DestroyNow(copy);
    throw;
  }
  return copy;
}

}  // namespace platform
