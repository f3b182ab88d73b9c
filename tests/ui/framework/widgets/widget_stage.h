// The small screen of the platform's tests, with short ways to put widgets on it and to read their meshes.
#pragma once

#include "platform/canvas/graphic.h"
#include "platform/canvas/stage.h"
#include "platform/script/scripts.h"

class WidgetStage : public Stage {
 protected:
  template <class T>
  platform::Ref<T> Put(platform::Vec2 size = {100, 100}, platform::Ref<platform::SceneObject> parent = {}) {
    const auto object = platform::SceneObject::Create("widget", parent ? parent.Get() : canvas->object);
    object->SetRect({.sizeDelta = size});
    return object->Add<T>();
  }
  const platform::UiVertices& Vertices(platform::Ref<platform::Graphic> graphic) {  // a frame later
    Frame();
    return graphic->GetMesh().vertices;
  }
  static platform::Shared<platform::Sprite> SpriteOf(int width, int height, platform::Border border = {}) {
    return platform::MakeSprite(platform::Make<platform::Texture>(width, height), border);
  }
  // `New(class)` puts a widget on the canvas.
  static void Lua(const std::string& chunk) {
    platform::OpenScripts();
    EXPECT_NO_THROW(platform::RunScript(R"(
      local Objects = CS.platform.SceneObject
      local function New(class) return Objects.Create("widget", Objects.Find("Canvas")):AddComponent(class) end
    )" + chunk));
    platform::CloseScripts();
  }
};
