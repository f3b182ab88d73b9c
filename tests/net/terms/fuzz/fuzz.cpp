#include "net/terms/fuzz/any_bytes.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  any_bytes::Try({reinterpret_cast<const char*>(data), size});
  return 0;
}
