// The values inside the binary records of ConfigManager: big-endian, chosen by type. A list is its 16-bit
// count and its items; a text has the buffer's length prefix and may be absent.
#pragma once

#include <map>
#include <optional>

#include "base/type.h"
#include "core/byte_buffer.h"

namespace TolvekCore::ConfigTools {

using platform::Type;

// Numbers, bool, enumerations, texts and lists of these; of any other type nothing is written or read.
void WriteSimpleBuffer(const Type& t, const void* value, ByteBuffer& buffer);
void ReadSimpleBuffer(const Type& t, void* value, ByteBuffer& buffer);

const Type& GetArrayElementType(const Type& t);  // with no array around it
int GetArrayDimension(const Type& t);
int GetGenericDimension(const Type& t);  // depth of nested std::vector
const Type& GetGenericElementType(const Type& t);

// Parse "a:1+2|b:3" into a map. getDicAr splits each value at "+", getSDicAr at "~". An empty text gives
// null; a part without ":" or a key given twice throws.
std::optional<std::map<std::string, std::string>> getDic(std::string_view scriptArgss);
std::optional<std::map<std::string, std::vector<std::string>>> getDicAr(std::string_view scriptArgss);
std::optional<std::map<std::string, std::vector<std::string>>> getSDicAr(std::string_view scriptArgss);

}  // namespace TolvekCore::ConfigTools
