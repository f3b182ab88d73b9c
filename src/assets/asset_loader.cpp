/*
 * Copies and destroys objects for loaders that don't do it their own way, and describes the loader
 * and its monitor to scripts. Where a copy must be changed or searched before its hooks run, it is
 * first made under the template root and moved out afterwards.
 */
#include "assets/asset_loader.h"

#include <algorithm>

#include "base/methods.h"
#include "platform/gpu/material.h"
#include "platform/scene/templates.h"

namespace Engine::Ambrel {

IAssetLoader::SceneObject IAssetLoader::Instantiate(SceneObject original, SceneObject transform) {
  return platform::Instantiate(original, transform);
}

IAssetLoader::SceneObject IAssetLoader::Instantiate(SceneObject original, SceneObject transform,
                                                    bool instantiateInWorldSpace) {
  if (!instantiateInWorldSpace) return platform::Instantiate(original, transform);
  const SceneObject copy = platform::Instantiate(original, platform::TemplateRoot());
  // The original's world values, not its local ones: the copy shall stand where the original
  // stands, whatever its new parent's position.
  copy->SetLocalPosition(original->Position());
  copy->SetLocalRotation(original->Rotation());
  copy->SetLocalScale(original->Scale());
  copy->SetParentInPlace(transform);  // runs the copy's hooks, which find its final position
  // May be null by now, since a hook can destroy the copy.
  return copy;
}

platform::KeptObject IAssetLoader::Instantiate(Asset original) { return PlainCopy(original); }

// Needs a non-null original. Material is tried before SharedObject because it has its own Copy;
// what is none of the first three kinds is taken for a component.
platform::KeptObject IAssetLoader::PlainCopy(Asset original) {
  if (const SceneObject object = original.As<platform::SceneObject>())
    return Asset(platform::Instantiate(object));
  if (const auto material = original.As<platform::Material>()) return material->Copy();
  if (const auto shared = original.As<platform::SharedObject>()) return platform::CopyAsset(*shared);

  const auto component = original.As<platform::Component>();
  const platform::ComponentList siblings = component->object->Components();
  // The component's index finds its twin in the copy, even among several of one type: the third
  // component has place 2, and so has its copy.
  const auto place =
      std::size_t(std::ranges::distance(siblings.begin(), std::ranges::find(siblings, component.Get())));
  const SceneObject copy = platform::Instantiate(component->object, platform::TemplateRoot());
  const Asset copied = copy->Components()[place];  // before hooks can add or remove components
  // Leaves the template root for no parent; only now may the copy's hooks run.
  copy->SetParent({});
  return copied;
}

void IAssetLoader::Destroy(Asset target) { platform::Destroy(target); }
void IAssetLoader::DestroyImmediate(Asset target) { platform::DestroyNow(target); }

DESCRIBE(IAssetLoader, platform::SharedObject) {
  METHODS(Initialize, Release, LoadAsset, LoadAllSubAssets, LoadAssetAsync, LoadAllSubAssetsAsync, Bind,
          Unbind, ForceAssetRecyleCheck, Destroy, DestroyImmediate);
  using Place = IAssetLoader::SceneObject;
  METHOD("Instantiate",
         [](IAssetLoader& self, Asset original) { return self.Instantiate(original).ToAny(); });
  METHOD("Instantiate",
         [](IAssetLoader& self, Place original, Place parent) { return self.Instantiate(original, parent); });
  METHOD("Instantiate", [](IAssetLoader& self, Place original, Place parent, bool inWorldSpace) {
    return self.Instantiate(original, parent, inWorldSpace);
  });
}
DESCRIBE(IAssetLoadMonitor, platform::SharedObject) {
  METHODS(AssetLoadComplete, SubAssetsLoadComplete, BeforeInstantiate, AfterInstantiate);
}

}  // namespace Engine::Ambrel
