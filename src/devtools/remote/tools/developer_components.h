// Small components that developers put into a scene by hand. The game adds none of them.
#pragma once

#include <string>
#include <vector>

#include "base/array.h"
#include "platform/scene/routine.h"
#include "platform/scene/scene.h"

namespace platform {
class Canvas;
}

// Shows one built-in template after another at ten times the game's speed, so that every variant of their
// shaders has been drawn.
class MatVariantFind : public platform::Component {
 public:
  platform::Array<std::string> files;  // paths; null once a run has ended
  platform::Ref<platform::SceneObject> root;

  void OnStart() override { StartRoutine(Check()); }

 private:
  platform::Routine Check();
};

// The key G logs the path of the object under the pointer.
class GetUIPathHelper : public platform::Component {
 public:
  platform::Ref<platform::Canvas> canvas;  // never read

  platform::Ref<platform::SceneObject> GetOverUI() const;  // the uppermost, or null
  void OnFrame() override;
};

// The key Space flips this object like a card; B puts it back.
class RazarRotateTest : public platform::Component {
 public:
  float rotateTime = 1;
  platform::Ref<platform::SceneObject> effectObj, effectTransform;  // a template, and the parent of its copy

  void OnFrame() override;

 private:
  void MoveToX(float x, float seconds);
};

// Counts the objects below it and measures a distance, for an inspector to show.
class TestObjectNumber : public platform::Component {
 public:
  int number = 0;
  // True: counts this object and all descendants, by their own active flag; false: only the children, by
  // whether they are active in the scene.
  bool seeInChildrenAll = true;
  bool seeActive = true, seeNotActive = true;  // with both off it counts all, too
  bool isUIBehaviour = true;  // with seeInChildrenAll: counts UI components instead
  platform::Vec3 WordPosition;
  std::vector<platform::Ref<platform::SceneObject>> lineTarget;  // a guide line, which only an editor draws
  platform::Ref<platform::SceneObject> distanceTarget;
  float distance = 0;

  void Copy() const;  // copies the position as "1.23+2+-3.34"
  void OnFrame() override;

 private:
  int Count() const;
};
