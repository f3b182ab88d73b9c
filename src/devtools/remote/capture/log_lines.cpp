#include "devtools/remote/capture/log_lines.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/json.h"
#include "base/utf.h"

using platform::Field, platform::Kind, platform::Text;

namespace RemoteNetDebug {
namespace {

// The letter that follows the backslash in each byte's escape; 0 for a byte that needs none.
constexpr auto kEscapes = [] {
  std::array<char, 256> letters{};
  for (std::size_t c = 0; c < letters.size(); ++c) letters[c] = c < 32 || c > 126 ? 'u' : 0;
  for (const char* pair : {"\bb", "\tt", "\nn", "\ff", "\rr", "\"\"", "\\\\"})
    letters[std::size_t(pair[0])] = pair[1];
  return letters;
}();

// Whether none of eight bytes needs an escape. One that does sets its top bit in one of the terms.
bool ArePlain(std::uint64_t bytes) {
  constexpr std::uint64_t kEach = 0x0101010101010101;
  const auto below = [](std::uint64_t word, std::uint64_t limit) { return (word - kEach * limit) & ~word; };
  const std::uint64_t special = bytes | (bytes + kEach) | below(bytes, ' ') |
                                below(bytes ^ (kEach * '"'), 1) | below(bytes ^ (kEach * '\\'), 1);
  return !(special & (kEach * 0x80));
}

char* PutUnit(char* to, char32_t unit) {
  *to++ = '\\';
  *to++ = 'u';
  for (int shift = 12; shift >= 0; shift -= 4) *to++ = "0123456789ABCDEF"[unit >> shift & 15];
  return to;
}

char* PutPoint(char* to, char32_t point) {
  if (point <= 0xFFFF) return PutUnit(to, point);
  return PutUnit(PutUnit(to, 0xD800 + ((point - 0x10000) >> 10)), 0xDC00 + (point & 0x3FF));
}

// Writes the characters that begin between `at` and `end`, and moves `at` after them. Returns the new `to`.
char* PutEscaped(char* to, std::string_view text, std::size_t& at, std::size_t end) {
  while (at < end) {
    for (std::uint64_t bytes; at + 8 <= end; at += 8, to += 8) {
      std::memcpy(&bytes, text.data() + at, 8);
      if (!ArePlain(bytes)) break;
      std::memcpy(to, &bytes, 8);
    }
    while (at < end && !kEscapes[std::uint8_t(text[at])]) *to++ = text[at++];
    for (char letter; at < end && (letter = kEscapes[std::uint8_t(text[at])]);) {
      if (letter == 'u') {
        to = PutPoint(to, platform::NextCodePoint(text, at));
      } else {
        *to++ = '\\';
        *to++ = letter;
        ++at;
      }
    }
  }
  return to;
}

bool IsTime(const Field& field) {  // written as a date
  return field.kind == Kind::I64 && std::string_view(field.name) == "Time";
}

void AppendValue(std::string& out, const Field& field, const void* record) {
  const void* value = field.In(record);
  if (IsTime(field)) {
    out.append("\"").append(DateTexts::General(*static_cast<const Ticks*>(value))).append("\"");
  } else if (const auto* text = static_cast<const Text*>(value); field.kind == Kind::Text && *text) {
    out += '"';
    AppendEscaped(out, *text);
    out += '"';
  } else {
    platform::WriteJson(out, *field.type, value);
  }
}

}  // namespace

void AppendEscaped(std::string& out, std::string_view text) {
  constexpr std::size_t kPiece = 1024;
  char escaped[6 * kPiece + 6];  // 6 for each byte, but 12 if the last begins a surrogate pair
  for (std::size_t at = 0; at < text.size();)
    out.append(escaped, PutEscaped(escaped, text, at, std::min(at + kPiece, text.size())));
}

void AppendLine(std::string& out, const platform::Type& type, const void* record) {
  for (const Field& field : type.fields) {
    out.append(&field == type.fields.data() ? "{\"" : ",\"").append(field.name).append("\":");
    AppendValue(out, field, record);
  }
  out += '}';
}

void ReadLine(std::string_view line, const platform::Type& type, void* record) {
  platform::JsonReader reader(line);
  reader.Object([&](std::string_view name) {
    const Field* field = type.FindField(name);
    if (!field || !IsTime(*field)) return reader.Member(type, name, record);
    const std::optional<Ticks> time = DateTexts::Parse(reader.String());
    if (!time) reader.Fail("no date and time");
    *static_cast<Ticks*>(field->In(record)) = *time;
  });
  reader.Finish();
}

DESCRIBE(SmallLogInfoRecord) { FIELDS(Time, Type, Message, StackTrack); }
DESCRIBE(SmallNetmessageRecord) { FIELDS(Cmd, Time, ExtraData, StackTrace); }
DESCRIBE(SmallSDKRecord) { FIELDS(CMD, JsonData, IsUpMessage, cmd, Time, StackTrace); }

}  // namespace RemoteNetDebug
