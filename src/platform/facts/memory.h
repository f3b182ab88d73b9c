// How much memory the process and each living object take. Main thread only.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/type.h"

namespace platform {

struct ProcessMemory {  // bytes; nullopt where the system doesn't report them
  std::optional<std::int64_t> reserved;  // for the process's own data
  std::optional<std::int64_t> resident;  // the part of that which lies in memory
  std::optional<std::int64_t> heap, heapUsed;  // of the C library
};
ProcessMemory ReadProcessMemory();
void TrimHeap();  // gives the system back what the heap does not use

struct ObjectSize {
  std::string name;  // a component has that of its scene object
  std::string_view className;
  std::int64_t bytes = 0;  // itself and what it alone holds, on the graphics device too
};
// All scene objects, components and assets of a class, whether active or not; of `Object`, every one of them.
std::vector<ObjectSize> MeasureObjects(const Type& kind);

}  // namespace platform
