// A growable buffer of UTF-16 units with a place to write and a place to read: the character twin of
// ByteBuffer. 0 <= offset <= top <= capacity; what lies between offset and top is readable.
// Reading past the top throws platform::EndOfData, a place outside the array std::out_of_range, other misuse
// std::invalid_argument.
#pragma once

#include "base/array.h"
#include "base/bytes.h"
#include "core/text.h"

namespace TolvekCore {

class CharBuffer {
 public:
  using Chars = platform::Array<char16_t>;
  static constexpr int CAPACITY = 32;

  CharBuffer() : CharBuffer(CAPACITY) {}
  explicit CharBuffer(int capacity);
  explicit CharBuffer(Chars data);  // shares the array
  CharBuffer(Chars data, int index, int length);
  explicit CharBuffer(std::string_view str);
  CharBuffer(const CharBuffer&) = delete;  // two would write to one array

  int capacity() const { return array.size(); }
  int top() const { return _top; }
  int offset() const { return _offset; }
  int length() const { return _top - _offset; }
  const Chars& getArray() const { return array; }
  void setCapacity(int len);  // never shrinks
  void setTop(int top);  // grows when needed
  void setOffset(int offset);

  char16_t read();
  char16_t read(int pos) const { return array[pos]; }
  void read(const Chars& data, int pos, int len);
  void write(char16_t c) {  // does not grow
    array[_top] = c;
    ++_top;
  }
  void write(char16_t c, int pos) { array[pos] = c; }
  void write(const Chars& data, int pos, int len) { append(data, pos, len); }

  // Appends the value as text; "null" for an absent text or null.
  template <class T>
  CharBuffer& append(const T& value) {
    bool absent = std::is_null_pointer_v<T>;
    if constexpr (std::is_same_v<T, platform::Text> || std::is_pointer_v<T>) absent = !value;
    return Append(absent ? u"null" : platform::ToUtf16(ToText(value)));
  }
  CharBuffer& append(Chars data) { return append(data, 0, data.size()); }
  CharBuffer& append(Chars data, int pos, int len);

  void clear() { _top = _offset = 0; }
  Chars toArray() const;
  std::string getString() const { return platform::ToUtf8(Readable()); }
  std::int32_t hashCode() const;
  bool equals(const CharBuffer& other) const;  // in offset, top and all units below the top
  std::string ToString() const;  // TolvekCore.CharBuffer[top,offset,capacity]

 private:
  std::u16string_view Readable() const { return {array.data() + _offset, std::size_t(length())}; }
  CharBuffer& Append(std::u16string_view units);
  [[noreturn]] void Fail(std::string_view what, int number) const;

  Chars array;  // as long as the capacity
  int _top = 0;
  int _offset = 0;
};

}  // namespace TolvekCore
