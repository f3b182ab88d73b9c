// The SDK's own user interface: one canvas above the game's, and panels that exist once each, made at their
// first use. Services that need a scene object are such panels, too.
//   class VandTips : public VandSingleUI<VandTips> {
//     static constexpr VandResPathAttr kResPath{"VandSDK/Prefabs/VandTipsView"};
//     static constexpr VandResTypeAttr kResType{VandResType::Template};
#pragma once

#include <string_view>

#include "base/type.h"
#include "platform/scene/scene.h"
#include "sdk/client/lasting.h"

namespace platform {
class Image;
}

namespace VandSpace {

enum class VandResType : int {
  Template,  // the path names a template in the built-in resources
  NewObject  // the path is the name of an empty object
};
struct VandResPathAttr {
  std::string_view Path;
};
struct VandResTypeAttr {
  VandResType Type;
};

class VandUI {
 public:
  static constexpr std::string_view ROOT_CANVAS_NAME = "VandUICanvas";

  VandUI();
  static VandUI& GetInstance() { return Lasting<VandUI>(); }
  platform::Ref<platform::SceneObject> GetRootCanvas() const { return rootCanvas; }

  template <class T>
  platform::Ref<T> Init() {  // throws when its template is missing
    const platform::Ref<platform::SceneObject> object = MakeObject(GetResPath<T>(), GetResType<T>(), false);
    const platform::Ref<T> panel = object->template Add<T>();
    if (object) Place(*object, rootCanvas);
    return panel;
  }

  template <class T>
  static std::string_view GetResPath() {
    if constexpr (requires { T::kResPath; }) return T::kResPath.Path;
    LogUndeclared(platform::TypeOf<T>().Name(), "path");
    return {};
  }
  template <class T>
  static VandResType GetResType() {
    if constexpr (requires { T::kResType; }) return T::kResType.Type;
    LogUndeclared(platform::TypeOf<T>().Name(), "type");
    return VandResType::Template;
  }

  static void ChangeImageAtPath(platform::Ref<platform::Image> image, std::string_view path);
  // Also for the older account SDK's canvas.
  static platform::Ref<platform::SceneObject> MakeObject(std::string_view path, VandResType type,
                                                         bool lasting);
  static void Place(platform::SceneObject& object, platform::Ref<platform::SceneObject> canvas);

 private:
  static void LogUndeclared(std::string_view panel, std::string_view what);

  platform::Ref<platform::SceneObject> rootCanvas;
};

template <class T>
class VandSingleUI : public platform::Component {
 public:
  static platform::Ref<T> Instance() {
    if (!m_instance) m_instance = VandUI::GetInstance().Init<T>();
    return m_instance;
  }

  void OnCreate() override {  // panels that override it do without all this
    if (m_instance && m_instance != static_cast<T*>(this)) return platform::DestroyNow(object);
    m_instance = static_cast<T*>(this);
    object->KeepAcrossLoads();
    InitData();
  }
  virtual void InitData() {}
  virtual void Startup() {}

  void DestroySelf() {
    m_instance = nullptr;
    platform::DestroyNow(object);
  }

  // Lets a game restyle a panel: sets the built-in sprite at `path`, if both it and the image exist.
  static void ChangeImageAtPath(platform::Ref<platform::Image> image, std::string_view path) {
    VandUI::ChangeImageAtPath(image, path);
  }

 private:
  static inline platform::Ref<T> m_instance;
};

}  // namespace VandSpace
