// Processors and decryptors, which the database can name for a bundle. A processor gets the archive once it
// is open and each main asset once it is loaded; a decryptor opens the file. The game's own are here.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

#include "base/delegate.h"

namespace platform {
class ObjectArchive;
class OpenRequest;
}  // namespace platform

namespace Engine::Bundle {

class IBundleProcessor : public platform::SharedObject {
 public:
  virtual void ProcessBundle(platform::ObjectArchive& assetBundle) = 0;  // an exception fails the open
  virtual platform::Ref<platform::Object> ProcessAsset(platform::Ref<platform::Object> asset) {
    return asset;
  }
};

class IBundleDecryptor : public platform::SharedObject {
 public:
  // `crc` 0: not checked.
  virtual platform::Shared<platform::ObjectArchive> LoadFromFile(const std::string& bundlePath,
                                                                 std::uint32_t crc) = 0;
  virtual platform::Shared<platform::OpenRequest> LoadFromFileAsync(const std::string& bundlePath,
                                                                    std::uint32_t crc) = 0;
};

// Runs the text assets of its bundle as code modules: those that are signed (platform/device/signature.h)
// with the build's key. Without a key none runs.
class BundleAssembliesProcessor : public IBundleProcessor {
 public:
  static constexpr std::string_view kTypeName = "Engine.Bundle.BundleAssembliesProcessor";
  struct BadModule : std::runtime_error {
    using runtime_error::runtime_error;
  };

  static inline std::string CodeSigningKey;  // the public key
  // Returns false when it can't use the code. BadModule skips this module; any other error fails the open.
  static inline platform::Delegate<bool(std::string_view name, std::string_view code)> LoadModule;

  void ProcessBundle(platform::ObjectArchive& assetBundle) override;
};

class BundleDefaultDecryptor : public IBundleDecryptor {
 public:
  static constexpr std::string_view kTypeName = "Engine.Bundle.BundleDefaultDecryptor";
  static constexpr std::size_t kPrefix = 12;  // bytes before the archive, never read

  platform::Shared<platform::ObjectArchive> LoadFromFile(const std::string& bundlePath,
                                                         std::uint32_t crc) override;
  platform::Shared<platform::OpenRequest> LoadFromFileAsync(const std::string& bundlePath,
                                                            std::uint32_t crc) override;
};

}  // namespace Engine::Bundle

// Databases name these two, so they must exist; they have nothing to do.
namespace CoreFoundation::Assets::Bundle {

class BundleFindLuaScriptProcessor : public Engine::Bundle::IBundleProcessor {
 public:
  static constexpr std::string_view kTypeName = "CoreFoundation.Assets.Bundle.BundleFindLuaScriptProcessor";
  void ProcessBundle(platform::ObjectArchive&) override {}
};

class BundleFindShaderProcessor : public Engine::Bundle::IBundleProcessor {
 public:
  static constexpr std::string_view kTypeName = "CoreFoundation.Assets.Bundle.BundleFindShaderProcessor";
  void ProcessBundle(platform::ObjectArchive&) override {}
};

}  // namespace CoreFoundation::Assets::Bundle
