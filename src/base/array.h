// Array<T> and Text: a sequence and a string whose copies share their contents. Both may be absent (null),
// which differs from empty. Stored records use them where the binary form tells the two apart; elsewhere use
// std::vector and std::string.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <new>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "base/large_blocks.h"

namespace platform {

// Lies in memory before the elements. Small arrays decoded together lie in one chunk, which counts their
// holders for them all: `holders` is then the negative distance in bytes to that count.
struct ArrayHead {
  std::int32_t holders;
  std::int32_t size;

  std::int32_t& Holders() {
    auto* own = &holders;
    return *own >= 0 ? *own : *reinterpret_cast<std::int32_t*>(reinterpret_cast<char*>(own) + *own);
  }
};

// Hands out memory for many small arrays at a time. A chunk is freed with the last array in it.
class ArrayChunks {
 public:
  // Copying may overwrite so many bytes after an array, until the next Take.
  static constexpr std::size_t kSlack = 16;
  ArrayChunks() = default;
  ArrayChunks(const ArrayChunks&) = delete;
  ArrayChunks& operator=(const ArrayChunks&) = delete;
  ~ArrayChunks() { Drop(); }

  ArrayHead* Take(std::size_t bytes, std::int32_t size) {  // `size` elements, `bytes` in all
    const std::size_t whole = (sizeof(ArrayHead) + bytes + 7) & ~std::size_t(7);
    if (whole > std::size_t(end_ - at_)) [[unlikely]]
      Renew(whole);
    auto* head = reinterpret_cast<ArrayHead*>(at_);
    head->holders = std::int32_t(chunk_ - at_);
    head->size = size;
    ++*reinterpret_cast<std::int32_t*>(chunk_);
    at_ += whole;
    return head;
  }

 private:
  static constexpr std::size_t kSize = 8 << 10;
  void Renew(std::size_t bytes);
  void Drop();
  char *chunk_ = nullptr, *at_ = nullptr, *end_ = nullptr;
};

template <class T>
class Array {
 public:
  Array() = default;
  Array(std::initializer_list<T> items) {
    T* to = Resize(int(items.size()));
    for (const T& item : items) *to++ = item;
  }
  Array(const Array& other) : data_(other.data_) {
    if (data_) ++Head().Holders();
  }
  Array(Array&& other) noexcept : data_(std::exchange(other.data_, nullptr)) {}
  Array& operator=(Array other) noexcept {
    std::swap(data_, other.data_);
    return *this;
  }
  ~Array() {
    if (data_) Drop();
  }

  explicit operator bool() const { return data_; }
  int size() const { return data_ ? Head().size : 0; }
  T* data() const { return data_; }
  T* begin() const { return data_; }
  T* end() const { return data_ + size(); }
  T& operator[](int i) const {
    if (unsigned(i) >= unsigned(size())) [[unlikely]] {
      if (!data_) throw std::out_of_range("null reference: array");
      throw std::out_of_range("array index out of range");
    }
    return data_[i];
  }

  // Copies `count` elements. `readable` bytes can be read at `elements`; a surplus speeds up short arrays.
  void CopyFrom(const void* elements, int count, std::size_t readable, ArrayChunks* chunks) {
    static_assert(std::is_trivially_copyable_v<T>);
    const std::size_t bytes = std::size_t(count) * sizeof(T);
    if (!chunks || bytes > 256 || readable < bytes + ArrayChunks::kSlack) {
      ArrayHead* head = NewHead(count, chunks);
      if (count) std::memcpy(head + 1, elements, bytes);
      return Adopt(head);
    }
    ArrayHead* head = chunks->Take(bytes, count);
    auto* to = reinterpret_cast<char*>(head + 1);
    auto* from = static_cast<const char*>(elements);
    for (std::size_t done = 0; done < bytes; done += 16) std::memcpy(to + done, from + done, 16);
    Adopt(head);
  }

  // Replaces the contents with `count` default elements and returns the first.
  T* Resize(int count, ArrayChunks* chunks = nullptr) {
    T* data = reinterpret_cast<T*>(NewHead(count, chunks) + 1);
    for (T* item = data; item != data + count; ++item) new (item) T();
    *this = Array();
    return data_ = data;
  }

 private:
  // Memory for `count` elements, which are not constructed yet.
  static ArrayHead* NewHead(int count, ArrayChunks* chunks) {
    static_assert(alignof(T) <= 8);
    const std::size_t bytes = std::size_t(count) * sizeof(T);
    if (std::is_trivially_destructible_v<T> && chunks && bytes <= 1024) return chunks->Take(bytes, count);
    void* memory = ::operator new(sizeof(ArrayHead) + bytes);
    if (bytes >= kLargePage) [[unlikely]]
      PreferLargePages(memory, sizeof(ArrayHead) + bytes);
    return new (memory) ArrayHead{1, count};
  }
  void Adopt(ArrayHead* head) {
    if (data_) Drop();
    data_ = reinterpret_cast<T*>(head + 1);
  }
  ArrayHead& Head() const { return reinterpret_cast<ArrayHead*>(data_)[-1]; }
  void Drop() {
    std::int32_t& holders = Head().Holders();
    if (--holders == 0) Free(&holders);
  }
  // `holders` is also where the memory to free begins.
  [[gnu::noinline]] void Free(std::int32_t* holders) {
    if constexpr (!std::is_trivially_destructible_v<T>)
      for (T* item = end(); item != data_;) (--item)->~T();
    ::operator delete(holders);
  }
  T* data_ = nullptr;
};

// Immutable text that may be absent. An absent Text converts to a string_view with null data, and back.
class Text {
 public:
  Text() = default;
  Text(std::string_view text, ArrayChunks* chunks = nullptr) {
    if (text.data()) chars_.CopyFrom(text.data(), int(text.size()), text.size(), chunks);
  }
  Text(const char* text) : Text(std::string_view(text)) {}
  Text(const std::string& text) : Text(std::string_view(text)) {}

  void CopyFrom(std::string_view text, std::size_t readable, ArrayChunks* chunks) {
    chars_.CopyFrom(text.data(), int(text.size()), readable, chunks);
  }

  explicit operator bool() const { return bool(chars_); }
  operator std::string_view() const { return {chars_.data(), std::size_t(chars_.size())}; }
  std::string_view View() const { return *this; }
  bool empty() const { return chars_.size() == 0; }  // absent or without characters

  friend bool operator==(const Text& a, const Text& b) { return bool(a) == bool(b) && a.View() == b.View(); }
  template <class S>
    requires(std::is_convertible_v<const S&, std::string_view> && !std::is_same_v<S, Text>)
  friend bool operator==(const Text& a, const S& b) {
    return a && a.View() == std::string_view(b);
  }

 private:
  Array<char> chars_;
};

}  // namespace platform
