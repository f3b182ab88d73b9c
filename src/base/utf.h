// Converts UTF-8, the form of all text here, to code points and UTF-16 and back. Each byte that is no valid
// UTF-8 reads as U+FFFD.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

char32_t NextCodePoint(std::string_view text, std::size_t& at);  // moves `at` past it
void PutUtf8(std::string& out, char32_t point);  // lone surrogates keep their 3-byte form

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
std::size_t Utf16Length(std::string_view text);

}  // namespace platform
