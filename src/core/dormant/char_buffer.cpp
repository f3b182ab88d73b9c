#include "core/dormant/char_buffer.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>

#include "base/hash.h"

namespace TolvekCore {
namespace {

void Check(const CharBuffer::Chars& data, int pos, int len) {
  if (pos < 0 || len < 0 || len > data.size() - pos) throw std::out_of_range("array index out of range");
}

}  // namespace

CharBuffer::CharBuffer(int capacity) {
  if (capacity < 1) Fail(" <init>, invalid capatity:", capacity);
  array.Resize(capacity);
}

CharBuffer::CharBuffer(Chars data) : array(std::move(data)), _top(array.size()) {
  if (!array) throw std::invalid_argument(ToString() + " <init>, null data");
}

CharBuffer::CharBuffer(Chars data, int index, int length) : CharBuffer(std::move(data)) {
  if (index < 0 || index > capacity()) Fail(" <init>, invalid index:", index);
  if (length < 0 || length > capacity() - index) Fail(" <init>, invalid length:", length);
  _offset = index;
  _top = index + length;
}

CharBuffer::CharBuffer(std::string_view str) {
  if (!str.data()) throw std::invalid_argument(ToString() + " <init>, null str");
  const std::u16string units = platform::ToUtf16(str);
  array.Resize(int(units.size()) + CAPACITY);
  Append(units);
}

void CharBuffer::setCapacity(int len) {
  if (len <= capacity()) return;
  std::int64_t size = capacity();
  while (size < len) size = 2 * size + 1;
  Chars larger;
  std::copy_n(array.data(), _top, larger.Resize(int(size)));
  array = larger;
}

void CharBuffer::setTop(int top) {
  if (top < _offset) Fail(" setTop, invalid top:", top);
  setCapacity(top);
  _top = top;
}

void CharBuffer::setOffset(int offset) {
  if (offset < 0 || offset > _top) Fail(" setOffset, invalid offset:", offset);
  _offset = offset;
}

char16_t CharBuffer::read() {
  if (length() < 1) throw platform::EndOfData();
  return array[_offset++];
}

void CharBuffer::read(const Chars& data, int pos, int len) {
  Check(data, pos, len);
  if (length() < len) throw platform::EndOfData();
  std::copy_n(array.data() + _offset, len, data.data() + pos);
  _offset += len;
}

CharBuffer& CharBuffer::append(Chars data, int pos, int len) {
  if (!data) return Append(u"null");
  Check(data, pos, len);
  return Append({data.data() + pos, std::size_t(len)});
}

CharBuffer& CharBuffer::Append(std::u16string_view units) {
  const int size = int(units.size());
  if (size > capacity() - _top) setCapacity(_top + std::max(size, 32));
  std::ranges::copy(units, array.data() + _top);
  _top += size;
  return *this;
}

CharBuffer::Chars CharBuffer::toArray() const {
  Chars chars;
  std::ranges::copy(Readable(), chars.Resize(length()));
  return chars;
}

std::int32_t CharBuffer::hashCode() const { return platform::Hash31(Readable(), std::identity()); }

bool CharBuffer::equals(const CharBuffer& other) const {
  return _top == other._top && _offset == other._offset &&
         std::equal(array.data(), array.data() + _top, other.array.data());
}

std::string CharBuffer::ToString() const {
  return fmt::format("TolvekCore.CharBuffer[{},{},{}]", _top, _offset, capacity());
}

void CharBuffer::Fail(std::string_view what, int number) const {
  throw std::invalid_argument(fmt::format("{}{}{}", ToString(), what, number));
}

}  // namespace TolvekCore
