/*
 * Passes fuzzer input to the byte checks, with every key under three bytes counted as secret, so
 * that short inputs reach the hiding of secrets too.
 */
#include "net/terms/fuzz/any_bytes.h"

static const bool known = [] {
  Secrets::IsSecret = [](std::string_view key) { return key.size() < 3; };
  return true;
}();

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  any_bytes::Try({reinterpret_cast<const char*>(data), size});
  return 0;
}
