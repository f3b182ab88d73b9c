// The adapters that carry the numbered commands to the SDK client and to the Java side.
#pragma once

// Make one before the first scene opens: it registers them. When it ends, the bridge and the client forget
// everything, as at the end of the process, and another may follow.
class SdkAdapters {
 public:
  SdkAdapters();
  ~SdkAdapters();
  SdkAdapters(const SdkAdapters&) = delete;
  SdkAdapters& operator=(const SdkAdapters&) = delete;
};
