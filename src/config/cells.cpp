#include "config/cells.h"

#include "base/numbers.h"
#include "core/string_utils.h"

namespace TolvekCore {
namespace {

using platform::Kind;
using platform::Type;

bool ReadNumber(std::string_view text, const Type& type, void* value) {
  return platform::VisitNumber(type, value, [&](auto& number) {
    const auto read = ParseNumber<std::remove_cvref_t<decltype(number)>>(text);
    if (read) number = *read;
    return read.has_value();
  });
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
  if (member)
    std::memcpy(value, &member->value, type.size);
  else if (!ReadNumber(text, type, value))
    throw std::runtime_error("no member of " + std::string(type.Name()) + ": " + std::string(text));
}

int Depth(const Type& type) { return type.kind == Kind::Array ? 1 + Depth(*type.element) : 0; }

}  // namespace

std::vector<std::vector<std::string>> TableLines(std::string_view text) {
  std::vector<std::vector<std::string>> lines;
  for (const std::string_view line : Split(text, "\r\n")) {
    if (line.empty()) continue;
    const std::vector<std::string_view> cells = Split(line, "\t");
    lines.emplace_back(cells.begin(), cells.end());
  }
  return lines;
}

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
  if (type.IsNumber()) return plain ? ReadNumber(text, type, value) : ReadLooseNumber(text, type, value);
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
