/*
 * Turns type names, number ranges and exceptions into wording for people who write scripts.
 * InWords goes by a type's constants first, then by its kind, and uses ScriptName for classes.
 * ErrorText tries the most telling source first: a script's own error, an index with its count, a
 * JSON message without its tag, then a table of known beginnings; other text passes unchanged. The
 * one piece of shared state is the findScriptPlace hook, which is null until it is set.
 */
#include "base/script_words.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "base/delegate.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/record.h"

namespace platform {

std::string (*findScriptPlace)() = nullptr;
std::string ScriptPlace() { return findScriptPlace && OnMainThread() ? findScriptPlace() : std::string(); }

std::string WithDots(std::string_view name) {
  std::string text;
  for (const char c : name) {
    if (c != ':') text += c;
    // The first colon of a pair adds the dot and the second finds it there: "A::B" grows to "A."
    // and then to "A.B".
    if (c == ':' && !text.ends_with('.')) text += '.';
  }
  return text;
}

const Type* TypeNamed(std::string_view name) {
  // The name is tried as written first. Only one with a dot has another spelling to try, so "A.B"
  // is then looked up as "A::B".
  if (const Type* type = Type::Find(name); type || name.find('.') == name.npos) return type;
  std::string full;
  for (const char c : name) c == '.' ? full += "::" : full += c;
  return Type::Find(full);
}

std::string WholeNumbers::InWords() const {
  std::string text = "a whole number from ";
  PutNumber(text, least);
  return PutNumber(text += " to ", most);
}

namespace {

// The enumeration must have constants, or the closing bracket would stand without an opening one:
// `lead` gives " (" before the first member and ", " before the others. With 40 members all are
// shown; with 41 the list ends in "...".
std::string WithMembers(const Type& enumeration) {
  constexpr std::size_t kMostShown = 40;
  std::string text = ScriptName(enumeration);
  const char* lead = " (";
  for (const Constant& member :
       enumeration.constants.first(std::min(kMostShown, enumeration.constants.size()))) {
    text.append(std::exchange(lead, ", ")).append(member.name);
  }
  return text + (enumeration.constants.size() > kMostShown ? ", ...)" : ")");
}

}  // namespace

std::string InWords(const Type& type) {
  // Comes before the switch, so that an enumeration is told by its members and not by its kind.
  if (!type.constants.empty()) return WithMembers(type);
  switch (type.kind) {
    case Kind::None:
      return "nothing";
    case Kind::Bool:
      return "a boolean";
    case Kind::F32:
    case Kind::F64:
      return "a number";
    case Kind::String:
    case Kind::View:
    case Kind::Text:
      return "a string";
    case Kind::List:
    case Kind::Array:
    case Kind::Table:
      return "a table";
    case Kind::Function:
      return "a function";
    case Kind::Any:
      return "a value";
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared:
      return ScriptName(*type.element) + (TakesTable(type) ? " or a table" : "");
    case Kind::Struct:
      // A map without a description of its own has no name that a script could know.
      return type.map && !type.described ? "a table" : ScriptName(type);
    default:
      return "a whole number";
  }
}

// ---- errors of the C++ library ----

namespace {

// "vector::_M_range_check: __n (which is 5) >= this->size() (which is 3)"
std::optional<std::string> IndexInWords(std::string_view what) {
  constexpr std::string_view kNumber = "(which is ";
  const std::size_t index = what.find(kNumber), size = what.rfind(kNumber);
  // Both numbers follow the same phrase, the index first and the size last. If the phrase occurs
  // once, both searches find the same place, and the message is not of this form.
  if (index == what.npos || size == index) return {};
  const auto numberAt = [&](std::size_t at) {
    std::uint64_t number = 0;
    // Reading stops at the closing bracket. An index of -1 arrives as 18446744073709551615, and
    // the cast makes it -1 again.
    std::from_chars(what.data() + at + kNumber.size(), what.data() + what.size(), number);
    return std::int64_t(number);  // a negative index was printed as unsigned
  };
  std::string text = "index ";
  PutNumber(text, numberAt(index));
  return PutNumber(text += " is out of range: the count is ", numberAt(size));
}

struct Phrase {
  std::string_view begin, meaning;
};
// The first beginning that matches wins. Index errors can start with "vector::" too, so ErrorText
// must try IndexInWords before this table, or they would be told as too many items.
constexpr Phrase kPhrases[] = {
    {"map::at", "there is no such key"},
    {"_Map_base::at", "there is no such key"},
    {"unordered_map::at", "there is no such key"},
    {"stoi", "this text is no number"},
    {"stol", "this text is no number"},
    {"stoul", "this text is no number"},
    {"stof", "this text is no number"},
    {"stod", "this text is no number"},
    {"cannot create std::", "too many items"},
    {"vector::", "too many items"},
    {"deque::", "too many items"},
    {"basic_string::", "the text would be too long"},
    {"std::bad_cast", "a value or object of another kind expected"},
    {"std::bad_alloc", "out of memory"},
    {"std::bad_array_new_length", "out of memory"},
    {"bad_function_call", "there is no function to call"},
    {"bad optional access", "there is no value"},
    {"std::get: ", "a value of another kind expected"},
    {"std::exception", "unknown error"},
};

}  // namespace

std::string ErrorText(const std::exception& error) {
  const std::string_view what = error.what();
  if (dynamic_cast<const ScriptError*>(&error)) return std::string(what);  // a script's, or explained already
  if (auto text = IndexInWords(what)) return *std::move(text);
  // Drops the tag in square brackets up to the first space. Without a space, npos + 1 is 0 and the
  // whole text is kept.
  if (what.starts_with("[json.exception.")) return std::string(what.substr(what.find(' ') + 1));
  const auto known =
      std::ranges::find_if(kPhrases, [&](const Phrase& phrase) { return what.starts_with(phrase.begin); });
  return std::string(known == std::end(kPhrases) ? what : known->meaning);
}

}  // namespace platform
