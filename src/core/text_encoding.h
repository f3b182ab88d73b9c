// Converts text between UTF-8, its form in the program, and the encodings of files and messages.
#pragma once

#include <string>
#include <string_view>

namespace TolvekCore {

enum class TextEncoding { Utf8, Utf16, BigEndianUtf16 };

std::string Encode(std::string_view text, TextEncoding encoding);
std::string Decode(std::string_view bytes, TextEncoding encoding);  // what is malformed reads as U+FFFD
std::string_view ByteOrderMark(TextEncoding encoding);  // tells a text file's encoding at its start

}  // namespace TolvekCore
