// Object trees from authored files, and copies of trees. A template is an object outside the scene: none of
// its hooks run. Instantiate copies templates and live objects alike, with their stored fields; references
// into the copied tree go to the copies.
//   {"name": "Panel", "position": [1, 2, 3],
//    "components": [{"class": "Fader", "seconds": 5, "icon": "Row/Icon"}],
//    "children": [{"name": "Row", "children": [{"name": "Icon", "active": false}]}]}
// Also: "layer", "tag", "angles", "scale", "rect" (see Rect in scene.h), and "enabled" of a component.
// References are paths below the root; where a field takes any component, "Row/Icon#Image" says which. Names
// of shared assets, and of other templates after an "@", are looked up in `assets`. What begins with "@_" is
// a path: screens name their nodes so.
#pragma once

#include <functional>

#include "base/type.h"
#include "platform/scene/scene.h"

namespace platform {

struct Links;

// Throws JsonError with line and column. Without `assets`, only those of ProvideAssets are found.
Ref<SceneObject> LoadTemplate(std::string_view json, Links* assets = nullptr);
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<SceneObject> parent = {});  // "Panel(Clone)"
Ref<SceneObject> TemplateRoot();  // the inactive parent of all templates

// By the name of its class: "Fader", "Game.Fader" or "Game::Fader". Throws when there is no such class.
Ref<Component> AddComponent(Ref<SceneObject> object, std::string_view className);
Ref<Component> GetComponent(Ref<SceneObject> object, std::string_view className);  // none when it is missing

// The object's first component of this class, or none.
Ref<Component> ComponentOf(const SceneObject& object, const Type& type);

// Says how fields of type Shared<T> find assets that lie in no file, such as the font "default". `find`
// returns null for an unknown name.
using FindAsset = std::function<Shared<SharedObject>(std::string_view name)>;
void ProvideAssets(const Type& type, FindAsset find);
Shared<SharedObject> NeedProvidedAsset(const Type& wanted,
                                       std::string_view name);  // throws when there is none

}  // namespace platform
