// Terms, the values that travel between the game and its server: numbers, texts, bytes, tuples and the like.
//   ErlArray row = ErlArray::Of(ErlInt(7), ErlString("Ann"));
//   row.Add(ErlLong(id));
//   send(row[1].ValueString());
// A term is a small handle. Copies are the same term, and each keeps its memory alive; what [] returns is
// only lent by the tuple, so copy it to keep it. One thread at a time uses a term. Misuse throws.
#pragma once

#include <atomic>
#include <vector>

#include "base/any.h"
#include "core/byte_buffer.h"
#include "net/terms/region.h"

class ErlType {
 public:
  ErlType() = default;  // none: a missing value, an empty place in a tuple
  ErlType(const ErlType& other) : cell_(other.cell_) { Hold(); }
  ErlType(ErlType&& other) noexcept : cell_(other.cell_) {
    if (cell_.holds)
      other.cell_ = {};
    else
      Hold();
  }
  ErlType& operator=(ErlType other) noexcept {
    std::swap(cell_, other.cell_);
    return *this;
  }
  ~ErlType() {
    if (cell_.holds) cell_.body->region->Release();
  }

  explicit operator bool() const { return cell_.kind != Kind::None; }
  bool isTag(int tag) const;  // value.isTag(ErlArray::TAG1): it is a tuple
  template <class T>
  const T* As() const& {  // as an ErlArray, ErlList or ErlByteArray; null when it is something else
    return cell_.kind == T::kKind ? static_cast<const T*>(this) : nullptr;
  }
  template <class T>
  const T* As() const&& = delete;  // would point into a temporary
  platform::Any ToAny() const;  // for scripts, which know tuples as ErlArray

  int Length() const;  // elements of a tuple or list, UTF-16 units of a text, bytes
  const ErlType& operator[](int index) const&;
  ErlType operator[](int index) const&& { return (*this)[index]; }  // a copy, since the tuple is a temporary

  // A string gives the number that it spells, else 0.
  std::uint8_t ValueByte() const;
  std::int32_t ValueInt() const;
  std::int64_t ValueLong() const;
  double ValueDouble() const;
  platform::Text ValueString() const;  // absent for tuples, atoms and bytes

  // Reads a term of this kind, if one comes next. A tuple appends what it reads.
  void bytesRead(TolvekCore::ByteBuffer& data);
  // bytesWrite: the whole value of a key; normalWrite: an element of a tuple. On a throw nothing is written.
  void bytesWrite(TolvekCore::ByteBuffer& data) const;
  void normalWrite(TolvekCore::ByteBuffer& data) const;

  std::string getString(std::string_view key) const;  // for people to read
  std::string getValueString() const;
  void ToLuaTable(std::string& builder) const;  // appends a Lua expression

 protected:
  enum class Kind : std::uint8_t { None, Nil, Byte, Int, Long, Double, String, Atom, Binary, Tuple, List };
  struct Body {  // the bytes of a text follow
    ErlRegion* region;
  };
  struct Items : Body {
    ErlType* first;
    std::int32_t count, capacity;
  };
  struct Cell {
    Kind kind = Kind::None;
    bool holds = false;  // whether this handle keeps its region; terms inside a region never do
    std::uint32_t size = 0;  // of a text, in bytes
    union {
      std::int64_t number = 0;
      double real;
      Body* body;  // of String and the kinds after it
    };
  };

  explicit ErlType(Kind kind) { cell_.kind = kind; }
  ErlType(Kind kind, std::int64_t number) : ErlType(kind) { cell_.number = number; }
  ErlType(Kind kind, std::string_view text);
  ErlType(Kind kind, const ErlType* elements, std::size_t count);

  static Cell MakeText(Kind kind, std::string_view text, ErlRegion& region);
  static Cell MakeItems(Kind kind, std::size_t capacity, ErlRegion& region);
  std::string_view Bytes() const { return {reinterpret_cast<const char*>(cell_.body + 1), cell_.size}; }
  Items& Elements() const { return *static_cast<Items*>(cell_.body); }
  static void Put(ErlType* place, const ErlType& term, ErlRegion& region);  // the place is inside the region
  void Append(const ErlType& element);
  bool IsText() const;  // of a list: nothing but characters

  Cell cell_;

 private:
  friend class ErlReader;
  friend class ErlWriter;
  friend class ErlKVMessage;
  explicit ErlType(const Cell& cell) : cell_(cell) {}
  void Hold() {
    if (cell_.kind < Kind::String) return;
    cell_.body->region->Hold();
    cell_.holds = true;
  }
  template <class T>
  T Number(std::string_view type) const;
  [[noreturn]] void Lacks(std::string_view ability) const;
  std::string ListText() const;
  void PutText(std::string& out, int depth) const;
  void PutLua(std::string& out, int depth) const;
};

class ErlByte : public ErlType {
 public:
  static constexpr int TAG = 97;
  ErlByte(std::uint8_t value) : ErlType(Kind::Byte, value) {}
};

class ErlInt : public ErlType {
 public:
  static constexpr int TAG = 98;
  ErlInt(std::int32_t value) : ErlType(Kind::Int, value) {}
};

class ErlLong : public ErlType {
 public:
  static constexpr int TAG = 110;
  ErlLong(std::int64_t value = 0) : ErlType(Kind::Long, value) {}
};

class ErlDouble : public ErlType {  // cannot be sent
 public:
  static constexpr int TAG = 98;
  ErlDouble(double value) : ErlType(Kind::Double) { cell_.real = value; }
};

class ErlString : public ErlType {
 public:
  static constexpr int TAG = 107;
  ErlString(std::string_view value) : ErlType(Kind::String, value) {}
};

class ErlAtom : public ErlType {  // characters up to U+00FF
 public:
  static constexpr int TAG = 100;
  explicit ErlAtom(std::string_view value) : ErlType(Kind::Atom, value) {}
};

class ErlByteArray : public ErlType {  // only as the whole value of a key
 public:
  static constexpr Kind kKind = Kind::Binary;
  static constexpr int TAG = 109;
  explicit ErlByteArray(std::string_view bytes) : ErlType(Kind::Binary, bytes) {}
  TolvekCore::ByteBuffer Value() const { return TolvekCore::ByteBuffer(toArray()); }  // a copy, to be read
  std::string toArray() const { return std::string(Bytes()); }
  platform::Text toUTFString() const { return Value().readUTF(); }
};

class ErlNullList : public ErlType {  // nil
 public:
  static constexpr int TAG = 106;
  ErlNullList() : ErlType(Kind::Nil) {}
};

class ErlArray : public ErlType {  // a tuple
 public:
  static constexpr Kind kKind = Kind::Tuple;
  static constexpr int TAG1 = 104, TAG2 = 105;  // up to 255 elements, and more
  ErlArray() : ErlArray(nullptr, 0) {}
  explicit ErlArray(const std::vector<ErlType>& elements) : ErlArray(elements.data(), elements.size()) {}
  explicit ErlArray(int length);  // of empty places
  template <class... Terms>
  static ErlArray Of(const Terms&... terms) {
    const ErlType elements[] = {terms...};
    return ErlArray(elements, sizeof...(terms));
  }

  std::vector<ErlType> Value() const;
  void setValue(const std::vector<ErlType>& elements);
  void Add(const ErlType& element) {
    if (element) Append(element);
  }

 private:
  ErlArray(const ErlType* elements, std::size_t count) : ErlType(Kind::Tuple, elements, count) {}
};

// A list of numbers, which the server should send as a string. Reading one is logged and sets UsedErlList.
class ErlList : public ErlType {
 public:
  static constexpr Kind kKind = Kind::List;
  static constexpr int TAG = 108;
  static inline std::atomic<bool> UsedErlList = false;
  ErlList() : ErlType(Kind::List, nullptr, 0) {}
  void Add(const ErlType& element) { Append(element); }
  bool isString() const { return IsText(); }  // nothing but characters
};

// Decoders for the places of a term. Where a kind isn't allowed, they return none and read nothing.
namespace TolvekCore::ByteKit {

ErlType simpleAnalyse(ByteBuffer& data);  // the whole value of a key, after its length
ErlType complexAnalyse(ByteBuffer& data);  // the value after a version byte
ErlType natureAnalyse(ByteBuffer& data);  // an element of a tuple or list
ErlType natureSampleAnalyse(ByteBuffer& data);  // as natureAnalyse, but only numbers and texts

}  // namespace TolvekCore::ByteKit
