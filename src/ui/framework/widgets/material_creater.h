// Makes materials for widgets from the names of shaders.
#pragma once

#include "base/delegate.h"
#include "platform/gpu/material.h"

struct QirMaterialCreater {
  using Shader = platform::Shared<platform::Shader>;
  using Material = platform::Shared<platform::Material>;

  // Set by LoadRegister; replaces Shader::Find.
  static inline platform::Delegate<Shader(std::string_view shaderName)> CustomGetShaderFunc;

  // All return null for an unknown shader.
  static Shader GetShader(std::string_view ShaderName);
  static Material CreateMaterial(std::string_view MatName, std::string_view ShaderName);
  static Material CreateMaterial(std::string_view MatName, Shader shader);
};
