#include "ui/framework/widgets/material_creater.h"

#include "base/hotfix.h"
#include "base/methods.h"

QirMaterialCreater::Shader QirMaterialCreater::GetShader(std::string_view ShaderName) {
  HOTFIX(ShaderName);
  return CustomGetShaderFunc ? CustomGetShaderFunc(ShaderName) : platform::Shader::Find(ShaderName);
}

QirMaterialCreater::Material QirMaterialCreater::CreateMaterial(std::string_view MatName,
                                                                std::string_view ShaderName) {
  return CreateMaterial(MatName, GetShader(ShaderName));
}

QirMaterialCreater::Material QirMaterialCreater::CreateMaterial(std::string_view MatName, Shader shader) {
  HOTFIX(MatName, shader);
  if (!shader) return nullptr;
  const Material material = platform::Make<platform::Material>(shader);
  material->name = MatName;
  return material;
}

DESCRIBE(QirMaterialCreater) {
  using Self = QirMaterialCreater;
  STATICS(CustomGetShaderFunc);
  METHODS(GetShader);
  METHOD("CreateMaterial",
         [](std::string_view name, std::string_view shader) { return Self::CreateMaterial(name, shader); });
  METHOD("CreateMaterial",
         [](std::string_view name, Self::Shader shader) { return Self::CreateMaterial(name, shader); });
}
