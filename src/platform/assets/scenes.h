// Scenes from files. A scene is written as a template, whose children become its roots.
#pragma once

#include <string_view>

#include "platform/scene/scene.h"

namespace platform {

// Both open the scene beside those already open; new objects go into it from now on.
Ref<SceneObject> LoadScene(std::string_view name, SceneObject& content);
Ref<SceneObject> LoadScene(std::string_view name);  // the built-in resource "Scenes/NAME"; throws without one
bool IsBuiltInScene(std::string_view name);
std::vector<std::string> BuiltInScenes();  // their names, in alphabetical order
double TimeSinceSceneLoad();  // game time

}  // namespace platform
