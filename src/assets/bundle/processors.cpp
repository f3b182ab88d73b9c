/*
 * Runs signed code modules out of a bundle that has just been opened, and opens archives that
 * start after a fixed prefix. ProcessBundle passes each text asset that isn't empty to RunModule,
 * which gives LoadModule only the code that VerifySigned returned.
 */
#include "assets/bundle/processors.h"

#include "base/log.h"
#include "platform/assets/data_assets.h"
#include "platform/assets/object_archive.h"
#include "platform/device/device.h"
#include "platform/device/signature.h"

namespace Engine::Bundle {

using namespace platform;

namespace {

void RunModule(const TextAsset& module) {
  using Processor = BundleAssembliesProcessor;
  const std::optional<std::string_view> code = VerifySigned(module.bytes, Processor::CodeSigningKey);
  if (!code) return LogError("A code module is not signed with this build's key: " + module.name);
  try {
    // An unset delegate counts as a failed load: it is logged and the next module gets its turn.
    if (Processor::LoadModule && Processor::LoadModule(module.name, *code))
      LogInfo("<color=#7FFFD4>[Bundle]</color> Load Assembly: " + module.name);
    else
      LogError("Failed to parse assemblies file: " + module.name);
  } catch (const Processor::BadModule& error) {
    LogError(error.what());
  }
}

}  // namespace

void BundleAssembliesProcessor::ProcessBundle(ObjectArchive& assetBundle) {
  // Returns before LoadAll, so on iOS this step loads no assets either.
  if (Device().operatingSystem.starts_with("iOS")) return;
  for (const Ref<Object> asset : assetBundle.LoadAll()) {
    const Shared<TextAsset> module = AssetAs<TextAsset>(asset);
    if (module && !module->bytes.empty()) RunModule(*module);
  }
  LogInfo("<color=#7FFFD4>[Bundle]</color> Assemblies processing completed.");
}

Shared<ObjectArchive> BundleDefaultDecryptor::LoadFromFile(const std::string& bundlePath, std::uint32_t crc) {
  // With a prefix of 12, the archive begins at byte 12 of the file.
  return ObjectArchive::Open(bundlePath, crc, kPrefix);
}

Shared<OpenRequest> BundleDefaultDecryptor::LoadFromFileAsync(const std::string& bundlePath,
                                                              std::uint32_t crc) {
  return ObjectArchive::OpenAsync(bundlePath, crc, kPrefix);
}

}  // namespace Engine::Bundle
