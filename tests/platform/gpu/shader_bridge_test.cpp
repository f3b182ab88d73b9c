#include "platform/gpu/shader_bridge.h"

#include <gtest/gtest.h>

namespace {

using TolvekBridge::ShaderBridge;

TEST(ShaderBridge, HooksReplaceThePackagedShaders) {
  platform::Shader::AddLibrary("shader \"Test/Packaged\"\n");
  const auto found = [](std::string_view name) {
    std::string text;
    ShaderBridge::FindAsync(name,
                            [&](ShaderBridge::Shader shader) { text = shader ? shader->name : "none"; });
    return text;
  };
  EXPECT_EQ(found("Test/Packaged"), "Test/Packaged");
  EXPECT_EQ(found("Test/Unknown"), "none");

  ShaderBridge::CustomFind = [](std::string_view) { return ShaderBridge::Shader(); };
  EXPECT_THROW(found("Test/Packaged"), platform::NullReference) << "only one of the two hooks";
  ShaderBridge::CustomFindAsync = [](std::string_view name, ShaderBridge::ShaderCallback callBack) {
    callBack(ShaderBridge::Find(name));
  };
  EXPECT_EQ(found("Test/Packaged"), "none");
  ShaderBridge::CustomFind = nullptr;
  ShaderBridge::CustomFindAsync = nullptr;
}

}  // namespace
