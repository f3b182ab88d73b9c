#include "base/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/hash.h"
#include "base/numbers.h"
#include "base/record.h"
#include "base/script_words.h"
#include "base/utf.h"

namespace platform {
namespace {

void PutMembers(std::string& out, const Type& type, const void* record, JsonEnums enums, bool& first) {
  if (type.base) PutMembers(out, *type.base, record, enums, first);
  for (const Field& field : type.fields) {
    if (!std::exchange(first, false)) out += ',';
    WriteJsonString(out, field.name);
    out += ':';
    WriteJson(out, *field.type, field.In(record), enums);
  }
}

}  // namespace

void WriteJsonString(std::string& out, std::string_view text) {
  out += '"';
  for (const char c : text) {
    if (c == '"' || c == '\\') {
      out += '\\';
      out += c;
    } else if (std::uint8_t(c) < 32) {
      static constexpr char hex[] = "0123456789abcdef";
      out += "\\u00";
      out += hex[c >> 4];
      out += hex[c & 15];
    } else {
      out += c;
    }
  }
  out += '"';
}

void WriteJson(std::string& out, const Type& type, const void* value, JsonEnums enums) {
  if (enums == JsonEnums::Names && !type.constants.empty()) {
    const auto constant = std::ranges::find_if(
        type.constants, [&](const Constant& c) { return std::memcmp(&c.value, value, type.size) == 0; });
    if (constant != type.constants.end()) return WriteJsonString(out, constant->name);
  }
  if (type.IsNumber()) {
    return VisitNumber(type, value, [&](auto number) {
      const bool hasForm = std::isfinite(double(number));  // in JSON
      hasForm ? PutNumber(out, number) : out += "null";
    });
  }
  switch (type.kind) {
    case Kind::Bool:
      out += *static_cast<const bool*>(value) ? "true" : "false";
      break;
    case Kind::String:
      WriteJsonString(out, *static_cast<const std::string*>(value));
      break;
    case Kind::View:
      WriteJsonString(out, *static_cast<const std::string_view*>(value));
      break;
    case Kind::Text: {
      const Text& text = *static_cast<const Text*>(value);
      text ? WriteJsonString(out, text) : void(out += "null");
      break;
    }
    case Kind::Array:
    case Kind::List: {
      const Items items = type.items(const_cast<void*>(value));
      if (type.kind == Kind::Array && !items.data) {
        out += "null";
        break;
      }
      out += '[';
      for (int i = 0; i < items.size; ++i) {
        if (i) out += ',';
        WriteJson(out, *type.element, static_cast<char*>(items.data) + std::size_t(i) * type.element->size,
                  enums);
      }
      out += ']';
      break;
    }
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared: {
      const Object* object = GetObject(type, value);
      if (object && HoldsRecord(type)) return WriteJson(out, *type.element, object, enums);
      const std::int64_t* id = object ? StoredId(*object) : nullptr;
      id ? PutNumber(out, *id) : out += "null";
      break;
    }
    case Kind::Struct: {
      if (type.writeJson) {
        type.writeJson(out, value);
        break;
      }
      bool first = true;
      out += '{';
      PutMembers(out, type, value, enums, first);
      out += '}';
      break;
    }
    default:
      out += "null";  // functions have no form
  }
}

void ReadJson(std::string_view text, const Type& type, void* value, Links* links) {
  JsonReader reader(text, links);
  reader.Value(type, value);
  reader.Finish();
}

void JsonReader::Fail(std::string_view why) const {
  const auto line = std::count(begin_, at_, '\n') + 1;
  const char* lineStart = at_;
  while (lineStart != begin_ && lineStart[-1] != '\n') --lineStart;
  throw JsonError("bad JSON, line " + std::to_string(line) + ", column " +
                  std::to_string(at_ - lineStart + 1) + ": " + std::string(why));
}

char JsonReader::Peek() {
  while (at_ != end_ && std::uint8_t(*at_) <= ' ') ++at_;
  return at_ == end_ ? '\0' : *at_;
}

bool JsonReader::Take(char c) {
  if (Peek() != c) return false;
  ++at_;
  return true;
}

void JsonReader::Expect(char c) {
  if (!Take(c)) Fail(std::string("'") + c + "' expected");
}

void JsonReader::Finish() {
  if (Peek()) Fail("more after the end");
}

unsigned JsonReader::Escape() {  // the four digits after \u
  unsigned unit = 0;
  if (end_ - at_ < 4 || std::from_chars(at_, at_ + 4, unit, 16).ptr != at_ + 4) Fail("four digits expected");
  at_ += 4;
  return unit;
}

std::string JsonReader::String() {
  std::string text;
  if (!Take('"')) Fail("a text in quotes expected");
  while (true) {
    const char* plain = at_;
    while (at_ != end_ && *at_ != '"' && *at_ != '\\') ++at_;
    text.append(plain, at_);
    if (at_ == end_) Fail("text without end");
    if (*at_++ == '"') return text;
    if (at_ == end_) Fail("text without end");
    const char c = *at_++;
    if (c == 'u') {
      char32_t point = Escape();
      if (point >= 0xD800 && point < 0xDC00 && end_ - at_ >= 6 && at_[0] == '\\' && at_[1] == 'u') {
        at_ += 2;
        const char32_t second = Escape();
        if (second >= 0xDC00 && second < 0xE000)
          point = 0x10000 + ((point - 0xD800) << 10) + (second - 0xDC00);
        else
          PutUtf8(text, std::exchange(point, second));
      }
      PutUtf8(text, point);
    } else {
      static constexpr std::string_view kNamed = "nrtbf", kMeant = "\n\r\t\b\f";
      const auto i = kNamed.find(c);
      text += i == kNamed.npos ? c : kMeant[i];
    }
  }
}

std::string_view JsonReader::Scalar() {
  Peek();
  const char* begin = at_;
  const auto ends = [](char c) {
    return std::uint8_t(c) <= ' ' || c == ',' || c == ']' || c == '}' || c == '"';
  };
  at_ = std::find_if(at_, end_, ends);
  if (begin == at_) Fail("a value expected");
  return {begin, std::size_t(at_ - begin)};
}

std::string_view JsonReader::Skip() {
  const char first = Peek();
  const char* begin = at_;
  if (first == '"') {
    const char* stop = std::find_if(at_ + 1, end_, [](char c) { return c == '"' || c == '\\'; });
    stop != end_ && *stop == '"' ? void(at_ = stop + 1) : void(String());  // most texts have no escapes
  } else if (first == '[') {
    Array([&] { Skip(); });
  } else if (first == '{') {
    Object([&](std::string_view) { Skip(); });
  } else if (const std::string_view word = Scalar(); first != '-' && (first < '0' || first > '9')) {
    constexpr std::string_view kWords[] = {"true", "false", "null", "NaN", "Infinity"};
    if (std::ranges::find(kWords, word) == std::end(kWords)) Fail("a value expected");
  }
  return {begin, std::size_t(at_ - begin)};
}

void JsonReader::Number(const Type& type, void* value) {
  if (Peek() == '"' && !type.constants.empty()) {  // an enumeration by name
    const std::string name = String();
    const Constant* constant = type.FindConstant(name);
    if (!constant) Fail(InWords(type) + " expected, not " + name);
    std::memcpy(value, &constant->value, type.size);
    return;
  }
  if (Peek() == '"') Fail("a number expected, not a text");
  const std::string_view text = Scalar();
  const char* textEnd = text.data() + text.size();
  const bool good = VisitNumber(type, value, [&]<class T>(T& number) {
    T read{};
    const auto [end, error] = std::from_chars(text.data(), textEnd, read);
    if constexpr (std::is_integral_v<T>) {
      if (const auto whole = end == textEnd ? std::nullopt : WholeNumberAs<T>(text))
        return number = *whole, true;
    }
    if (error != std::errc() || end != textEnd) return false;
    number = read;
    return true;
  });
  if (good) return;
  at_ = text.data();
  Fail(InWords(type) + " expected, not " + std::string(text));
}

void JsonReader::Items(const Type& type, void* value) {
  int count = 0;
  JsonReader ahead = *this;
  ahead.Array([&] {
    ahead.Skip();
    ++count;
  });
  auto* item = static_cast<char*>(type.resize(value, count, nullptr));
  Array([&] {
    Value(*type.element, item);
    item += type.element->size;
  });
}

void JsonReader::Member(const Type& type, std::string_view name, void* object) {
  const Field* field = type.FindField(name);
  if (!field && strict_) Fail(std::string(type.Name()) + " has no field " + std::string(name));
  field ? FieldValue(*field, object) : void(Skip());
}

void JsonReader::FieldValue(const Field& field, void* object) {
  if (field.range && Peek() != 'n') {
    std::uint64_t number = 0;
    JsonReader(*this).Number(*field.type, &number);
    try {
      field.range->Check(NumberAt(*field.type, &number), field.name);
    } catch (const std::out_of_range& error) {
      Fail(error.what());
    }
  }
  Value(*field.type, field.In(object));
}

void JsonReader::InOrder(const Type& type, void* value) {
  std::size_t next = 0;
  Array([&] {
    if (next == type.fields.size()) Fail("too many values for a " + std::string(type.Name()));
    FieldValue(type.fields[next++], value);
  });
}

void JsonReader::Link(const Type& type, void* value) {
  const bool named = Peek() == '"';
  const JsonReader start = *this;
  const std::string name = named ? String() : "";
  const std::int64_t id = named ? 0 : Value<std::int64_t>();
  try {
    if (named) return SetObject(type, value, links_->Find(*type.element, name));
    const std::string_view group = type.element->Name();
    platform::Object* object = links_->Find(Hash31(group), id);
    if (!object) throw std::invalid_argument("no " + std::string(group) + " with id " + std::to_string(id));
    SetObject(type, value, object);
  } catch (const std::exception& error) {  // no such object, or one of another class
    start.Fail(error.what());
  }
}

void JsonReader::Value(const Type& type, void* value) {
  if (type.readJson) return type.readJson(*this, value);
  if (Peek() == 'n' && type.kind != Kind::Bool) {  // null: a text, array or pointer becomes null, others stay
    if (Scalar() != "null") Fail("a value expected");
    if (type.kind == Kind::Text || type.kind == Kind::Array) {
      type.destroy(value);
      type.construct(value);
    } else if (type.kind >= Kind::Pointer && type.kind <= Kind::Shared && (links_ || HoldsRecord(type))) {
      SetObject(type, value, nullptr);
    }
    return;
  }
  switch (type.kind) {
    case Kind::Bool: {
      const std::string_view text = Scalar();
      if (text != "true" && text != "false") Fail("true or false expected");
      *static_cast<bool*>(value) = text == "true";
      break;
    }
    case Kind::String:
      *static_cast<std::string*>(value) = String();
      break;
    case Kind::Text:
      *static_cast<Text*>(value) = Text(String());
      break;
    case Kind::Array:
    case Kind::List:
      Items(type, value);
      break;
    case Kind::Struct:
      if (Peek() == '[') return InOrder(type, value);
      Object([&](std::string_view name) { Member(type, name, value); });
      break;
    case Kind::Pointer:
    case Kind::Ref:
    case Kind::Shared:
      if (HoldsRecord(type)) return Value(*type.element, RenewRecord(type, value));
      links_ ? Link(type, value) : void(Skip());
      break;
    case Kind::View:
    case Kind::Function:
    case Kind::Any:
    case Kind::Table:
    case Kind::None:
      Skip();
      break;
    default:
      Number(type, value);
  }
}

}  // namespace platform
