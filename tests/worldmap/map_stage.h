// A running scene with the map's camera, which sees 20 units from bottom to top round the origin.
#pragma once

#include <gtest/gtest.h>

#include <optional>

#include "base/error_of.h"
#include "platform/gpu/camera.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"
#include "support/caught_log.h"
#include "support/near.h"
#include "support/new_phone.h"
#include "worldmap/mach_army.h"

// The members are built before the constructor body runs, so the camera already exists when it
// gets its tag, place and size.
class MapStage : public testing::Test {
 protected:
  MapStage() {
    camera->object->tag = "MapCamera";
    camera->object->SetPosition({0, 0, -10});
    camera->orthographic = true;
    camera->orthographicSize = 10;
    platform::OpenScripts();
  }
  // Armies are kept by static calls on the manager, not by the fixture, so they are dropped here
  // lest the next test find them.
  ~MapStage() override {
    MachArmyManager::Release();
    platform::CloseScripts();
  }

  template <class T>
  static platform::Ref<T> New(platform::Vec3 position = {}) {
    const auto object = platform::SceneObject::Create("thing");
    object->SetPosition(position);
    return object->Add<T>();
  }
  // The three names are locals of one chunk, so each call declares them anew. Globals that a chunk
  // sets stay for later chunks.
  static void Lua(const std::string& chunk) {
    platform::RunScript(
        "local SceneObject, Vec2, Vec3 = CS.platform.SceneObject, CS.platform.Vec2, CS.platform.Vec3 " +
        chunk);
  }
  // The default step is exact in binary, so eight frames make exactly one second.
  void Frames(int count, double seconds = .125) { app.Run(count, seconds); }
  // The callback holds its own copy of the word but only a pointer to the fixture, so it must not
  // be called after the test has ended.
  auto Note(std::string word) {
    return [this, word] { diary += (diary.empty() ? "" : " ") + word; };
  }

  NewPhone phone;
  CaughtLog log;
  std::string diary;
  // Stands before camera because members are built in order, and camera's initializer already
  // creates a scene object.
  platform::App app;
  platform::Ref<platform::Camera> camera = New<platform::Camera>();
};
