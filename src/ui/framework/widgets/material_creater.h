// Makes materials for widgets from the names of shaders.
#pragma once

#include "base/delegate.h"
#include "platform/gpu/material.h"

struct QirMaterialCreater {
  using Shader = platform::Shared<platform::Shader>;
  using Material = platform::Shared<platform::Material>;

  // Filled by LoadRegister. Where it is set, its answer is final.
  static inline platform::Delegate<Shader(std::string_view shaderName)> CustomGetShaderFunc;

  // All answer none for a shader that there is not.
  static Shader GetShader(std::string_view ShaderName);
  static Material CreateMaterial(std::string_view MatName, std::string_view ShaderName);
  static Material CreateMaterial(std::string_view MatName, Shader shader);
};
