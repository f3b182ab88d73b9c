// The adapters that carry the numbered commands to the SDK client and to the Java side.
#pragma once

// Registers the adapters: create one before the first scene opens. Its destructor ends the SDK; then another
// may be created.
class SdkAdapters {
 public:
  SdkAdapters();
  ~SdkAdapters();
  SdkAdapters(const SdkAdapters&) = delete;
  SdkAdapters& operator=(const SdkAdapters&) = delete;
};
