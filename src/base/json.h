// Reads and writes described values as JSON: members by name, in declared order. Members missing in the text
// keep their value, unknown ones are ignored; floats and 64-bit integers stay exact. A list gives an object's
// members in order: [1, 2] for {"x": 1, "y": 2}. For data without a class see json_tree.h.
#pragma once

#include "base/codec.h"

namespace platform {

// Says line and column.
struct JsonError : std::runtime_error {
  using runtime_error::runtime_error;
};

// Pointers to objects are read as names or ids, which `links` resolves; without links they keep their value.
// WriteJson writes the id, or null when the class has none.
void ReadJson(std::string_view text, const Type& type, void* value, Links* links = nullptr);
// Enumerations are written as numbers, or for people by name where there is one.
enum class JsonEnums { Numbers, Names };
void WriteJson(std::string& out, const Type& type, const void* value, JsonEnums enums = JsonEnums::Numbers);
void WriteJsonString(std::string& out, std::string_view text);  // with quotes

template <class T>
T FromJson(std::string_view text) {
  T value{};
  ReadJson(text, TypeOf<T>(), &value);
  return value;
}
template <class T>
std::string ToJson(const T& value) {
  std::string out;
  WriteJson(out, TypeOf<T>(), &value);
  return out;
}

// Walks a JSON text without building a tree. For formats in which the text decides how its members are read.
class JsonReader {
 public:
  explicit JsonReader(std::string_view text, Links* links = nullptr)
      : begin_(text.data()), at_(begin_), end_(begin_ + text.size()), links_(links) {}

  // The next character that counts: '{', '[', '"', a digit, ...; 0 at the end.
  char Peek();
  template <class F>
  void Object(F&& member) {  // member(name) reads or skips the value
    Each('{', '}', [&] {
      const std::string name = String();
      Expect(':');
      member(std::string_view(name));
    });
  }
  template <class F>
  void Array(F&& element) {
    Each('[', ']', element);
  }
  std::string String();
  std::string_view Scalar();  // a number, true, false or null
  std::string_view Skip();  // the skipped value's text
  void Value(const Type& type, void* value);
  void Member(const Type& type, std::string_view name, void* object);  // reads that member's value
  template <class T>
  T Value() {
    T value{};
    Value(TypeOf<T>(), &value);
    return value;
  }
  void Finish();  // nothing but space may follow
  // A reader for a skipped part, whose errors name the place in the whole text.
  JsonReader Inside(std::string_view part) const {
    JsonReader reader = *this;
    reader.at_ = part.data();
    reader.end_ = part.data() + part.size();
    return reader;
  }
  void RefuseUnknown() { strict_ = true; }  // members that a class doesn't have: for texts that people write
  void SetLinks(Links* links) { links_ = links; }
  Links* GetLinks() const { return links_; }
  [[noreturn]] void Fail(std::string_view why) const;

 private:
  template <class F>
  void Each(char open, char close, F&& item) {
    Expect(open);
    if (++depth_ > kDeepest) Fail("nested too deeply");
    if (Peek() == close) {
      ++at_;
    } else {
      do item();
      while (Take(','));
      Expect(close);
    }
    --depth_;
  }
  bool Take(char c);
  void Expect(char c);
  void Number(const Type& type, void* value);
  void FieldValue(const Field& field, void* object);
  void Items(const Type& type, void* value);
  void InOrder(const Type& type, void* value);
  void Link(const Type& type, void* value);
  unsigned Escape();

  static constexpr int kDeepest = 200;
  const char *begin_, *at_, *end_;
  Links* links_;
  int depth_ = 0;
  bool strict_ = false;
};

}  // namespace platform
