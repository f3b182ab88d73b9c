/*
 * Describes ISerializeable without members and writes texts that may be absent.
 */
#include "core/serialize.h"

namespace TolvekCore {
DESCRIBE(ISerializeable) {}
}  // namespace TolvekCore

namespace TolvekCore::IO::SerializeUtils {
void WriteNullableString(std::string& writer, std::string_view value) {
  // An empty text that is present still writes 1; an absent one is the single byte 0.
  writer += char(value.data() != nullptr);
  if (value.data()) platform::PutString(writer, value);
}

}  // namespace TolvekCore::IO::SerializeUtils
