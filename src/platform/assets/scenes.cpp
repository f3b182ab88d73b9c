#include "platform/assets/scenes.h"

#include "platform/assets/object_archive.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"

namespace platform {

static double loadedAt = 0;

static std::string PathOf(std::string_view name) { return "Scenes/" + std::string(name); }

Ref<SceneObject> LoadScene(std::string_view name, SceneObject& content) {
  // Copied as a whole, where no hook runs, so that references between its roots hold.
  const Ref<SceneObject> copy = Instantiate(&content, TemplateRoot());
  loadedAt = Time::Now();
  const Ref<SceneObject> scene = OpenScene(name);
  for (const Ref<SceneObject>& root : copy->Children())
    if (root) root->SetParent({});
  DestroyNow(copy);
  return scene;
}

Ref<SceneObject> LoadScene(std::string_view name) {
  return LoadScene(name, *BuiltInResources().Need(PathOf(name)).front().As<SceneObject>());
}

bool IsBuiltInScene(std::string_view name) { return BuiltInResources().Contains(PathOf(name)); }

std::vector<std::string> BuiltInScenes() {
  std::vector<std::string> names;
  for (const std::string& path : BuiltInResources().Paths())
    if (path.starts_with(PathOf(""))) names.push_back(path.substr(PathOf("").size()));
  return names;
}

double TimeSinceSceneLoad() { return Time::Now() - loadedAt; }

}  // namespace platform
