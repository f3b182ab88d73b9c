/*
 * Passes requests for shaders and materials on to the hooks, or to the packaged shaders while
 * CustomFind is unset.
 */
#include "platform/gpu/shader_bridge.h"

namespace TolvekBridge {

ShaderBridge::Shader ShaderBridge::Find(std::string_view shaderName) {
  return CustomFind ? CustomFind(shaderName) : platform::Shader::Find(shaderName);
}

void ShaderBridge::FindAsync(std::string_view shaderName, ShaderCallback callBack) {
  // CustomFind decides here too; without it the callback runs before FindAsync returns.
  CustomFind ? CustomFindAsync(shaderName, std::move(callBack)) : callBack(Find(shaderName));
}

void ShaderBridge::LoadMaterial(std::string_view path, platform::Ref<platform::Object> weakObj,
                                MaterialCallback ac) {
  CustomGetMaterialFunc(path, weakObj, std::move(ac));
}

}  // namespace TolvekBridge
