/*
 * Passes each fuzzer input to the frame checks, whose exceptions end the run as a finding.
 */
#include "net/fuzz/any_frames.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  any_frames::Try({reinterpret_cast<const char*>(data), size});
  return 0;
}
