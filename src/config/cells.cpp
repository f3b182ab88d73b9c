#include "config/cells.h"

#include "core/string_utils.h"

namespace TolvekCore {
namespace {

using platform::Kind;
using platform::Type;

template <class T>
bool ReadNumber(std::string_view text, void* value) {
  const std::optional<T> number = ParseNumber<T>(text);
  if (number) *static_cast<T*>(value) = *number;
  return number.has_value();
}

bool ReadNumber(std::string_view text, const Type& type, void* value) {
  switch (type.kind) {
    case Kind::I8:
      return ReadNumber<std::int8_t>(text, value);
    case Kind::U8:
      return ReadNumber<std::uint8_t>(text, value);
    case Kind::I16:
      return ReadNumber<std::int16_t>(text, value);
    case Kind::U16:
      return ReadNumber<std::uint16_t>(text, value);
    case Kind::I32:
      return ReadNumber<std::int32_t>(text, value);
    case Kind::U32:
      return ReadNumber<std::uint32_t>(text, value);
    case Kind::I64:
      return ReadNumber<std::int64_t>(text, value);
    case Kind::U64:
      return ReadNumber<std::uint64_t>(text, value);
    case Kind::F32:
      return ReadNumber<float>(text, value);
    default:
      return ReadNumber<double>(text, value);
  }
}

bool ReadLooseNumber(std::string_view text, const Type& type, void* value) {
  if (text.empty()) return std::memset(value, 0, type.size), true;
  return ReadNumber(type.size > 1 ? Replace(text, "_", "-") : std::string(text), type, value);
}

bool ReadFlag(std::string_view text, bool plain, void* value) {
  const bool yes = StringUtils::IEquals(text, "true");
  *static_cast<bool*>(value) = yes || (text == "1" && !plain);
  return yes || !plain || StringUtils::IEquals(text, "false");
}

void ReadMember(std::string_view text, bool plain, const Type& type, void* value) {
  const platform::Constant* member = text.empty() && !plain ? &type.constants[0] : type.FindConstant(text);
  if (member) {
    std::memcpy(value, &member->value, type.size);
  } else if (!ReadNumber(text, type, value)) {
    throw std::runtime_error("no member of " + std::string(type.Name()) + ": " + std::string(text));
  }
}

int Depth(const Type& type) { return type.kind == Kind::Array ? 1 + Depth(*type.element) : 0; }

}  // namespace

bool CellForm::Read(std::string_view text, const Type& type, void* value) const {
  if (type.kind == Kind::Array) {
    const std::size_t depth = std::size_t(Depth(type));
    if (depth > separators.size()) return false;
    const std::vector<std::string_view> items = Split(text, separators.substr(depth - 1, 1));
    auto* item = static_cast<char*>(type.resize(value, int(items.size()), nullptr));
    for (const std::string_view part : items) {
      if (!Read(part, *type.element, item)) {
        if (depth == 1 || !keepsGoodLists) return false;
        type.element->destroy(item);
        type.element->construct(item);
      }
      item += type.element->size;
    }
    return true;
  }
  if (!type.constants.empty()) return ReadMember(text, plain, type, value), true;
  if (type.kind > Kind::Bool && type.kind <= Kind::F64) {
    return plain ? ReadNumber(text, type, value) : ReadLooseNumber(text, type, value);
  }
  switch (type.kind) {
    case Kind::Bool:
      return ReadFlag(text, plain, value);
    case Kind::String:
      *static_cast<std::string*>(value) = text;
      return true;
    case Kind::Text:
      *static_cast<platform::Text*>(value) = text;
      return true;
    default:
      return readOther && readOther(text, type, value);
  }
}

}  // namespace TolvekCore
