// Where shaders and materials come from: the packaged shaders, until the asset system puts its own hooks
// here.
#pragma once

#include "base/delegate.h"
#include "platform/gpu/material.h"

namespace TolvekBridge {

struct ShaderBridge {
  using Shader = platform::Shared<platform::Shader>;
  using Material = platform::Shared<platform::Material>;
  using ShaderCallback = platform::Delegate<void(Shader shader)>;
  using MaterialCallback = platform::Delegate<void(Material material)>;

  // CustomFind and CustomFindAsync replace the packaged shaders; set both or none. CustomGetMaterialFunc is
  // needed before LoadMaterial; it keeps the material as long as `holder` lives.
  static inline platform::Delegate<Shader(std::string_view shaderName)> CustomFind;
  static inline platform::Delegate<void(std::string_view shaderName, ShaderCallback callBack)>
      CustomFindAsync;
  static inline platform::Delegate<void(std::string_view path, platform::Ref<platform::Object> holder,
                                        MaterialCallback ac)>
      CustomGetMaterialFunc;

  static Shader Find(std::string_view shaderName);  // null when there is no such shader
  static void FindAsync(std::string_view shaderName, ShaderCallback callBack);  // maybe called at once
  static void LoadMaterial(std::string_view path, platform::Ref<platform::Object> weakObj,
                           MaterialCallback ac);
};

}  // namespace TolvekBridge
