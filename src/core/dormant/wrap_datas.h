// A tree of values whose shape is known only at run time. Its leaves hold a number or a text and turn into
// any other scalar when asked; its inner nodes are arrays and objects. A writer turns a whole tree into one
// format:
//   auto unit = Make<WrapObject>();
//   unit->Add("level", Make<WrapInt>(7));
//   unit->Convert(writer);
#pragma once

#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "base/array.h"
#include "base/object.h"

namespace TolvekCore::WrapDatas {

enum class DataType {
  Byte,
  Sbyte,
  Short,
  UShort,
  Int,
  UInt,
  Long,
  ULong,
  Float,
  Double,
  Boole,
  String,
  Array,
  Object
};

class WrapArray;
class WrapObject;

// Receives every node, depth first; a container's content comes between its Before and After calls. Indices
// count from 0 within their container.
struct IDataWriter {
  virtual ~IDataWriter() = default;
  virtual void BeforeWriteArray(int count) = 0;
  virtual void BeforeWriteArrayElement(int index) = 0;
  virtual void AfterWriteArrayElement() = 0;
  virtual void AfterWriteArray() = 0;
  virtual void BeforeWriteObject(int count) = 0;
  virtual void BeforeWriteProperty(const std::string& name, int index) = 0;
  virtual void AfterWriteProperty() = 0;
  virtual void AfterWriteObject() = 0;
  virtual void Write(std::uint8_t value) = 0;
  virtual void Write(std::int8_t value) = 0;
  virtual void Write(std::int16_t value) = 0;
  virtual void Write(std::uint16_t value) = 0;
  virtual void Write(std::uint32_t value) = 0;
  virtual void Write(std::int64_t value) = 0;  // 32-bit ones too
  virtual void Write(std::uint64_t value) = 0;
  virtual void Write(float value) = 0;
  virtual void Write(double value) = 0;
  virtual void Write(bool value) = 0;
  virtual void Write(std::string_view value) = 0;
};

struct IDataConvert {
  virtual ~IDataConvert() = default;
  virtual void Convert(IDataWriter& writer) const = 0;
};

// Any node. The As functions convert: integers keep their low bits, fractions are cut toward zero, texts are
// parsed or throw std::invalid_argument. Reading a container as a scalar throws std::logic_error.
class IWrapData : public platform::SharedObject, public IDataConvert {
 public:
  virtual WrapDatas::DataType DataType() const = 0;
  std::uint8_t AsByte() const;
  std::int8_t AsSbyte() const;
  std::int16_t AsShort() const;
  std::uint16_t AsUShort() const;
  std::int32_t AsInt() const;
  std::uint32_t AsUInt() const;
  std::int64_t AsLong() const;
  std::uint64_t AsULong() const;
  float AsFloat() const;
  double AsDouble() const;
  bool AsBoole() const;  // of numbers: whether above 0
  virtual platform::Text AsString() const;
  virtual WrapArray* AsArray() { return nullptr; }  // null for scalars, an error for objects
  virtual WrapObject* AsObject() { return nullptr; }  // null for anything else

 protected:
  using Widest = std::variant<std::int64_t, std::uint64_t, double, platform::Text>;
  virtual Widest Scalar() const;
};
using Node = platform::Shared<IWrapData>;

template <class T, DataType kType>
class WrapScalar final : public IWrapData {
 public:
  T Value{};

  WrapScalar() {
    if constexpr (kType == DataType::String) Value = "";
  }
  WrapScalar(T value) : Value(std::move(value)) {}
  explicit operator T() const { return Value; }
  WrapDatas::DataType DataType() const override { return kType; }
  platform::Text AsString() const override;
  void Convert(IDataWriter& writer) const override;

 protected:
  Widest Scalar() const override;
};
using WrapByte = WrapScalar<std::uint8_t, DataType::Byte>;
using WrapSByte = WrapScalar<std::int8_t, DataType::Sbyte>;
using WrapShort = WrapScalar<std::int16_t, DataType::Short>;
using WrapUShort = WrapScalar<std::uint16_t, DataType::UShort>;
using WrapInt = WrapScalar<std::int32_t, DataType::Int>;
using WrapUInt = WrapScalar<std::uint32_t, DataType::UInt>;
using WrapLong = WrapScalar<std::int64_t, DataType::Long>;
using WrapULong = WrapScalar<std::uint64_t, DataType::ULong>;
using WrapFloat = WrapScalar<float, DataType::Float>;
using WrapDouble = WrapScalar<double, DataType::Double>;
using WrapString = WrapScalar<platform::Text, DataType::String>;

class WrapArray final : public IWrapData {
 public:
  explicit WrapArray(int capacity = 10) { list.reserve(std::size_t(capacity)); }
  int Count() const { return int(list.size()); }
  Node& operator[](int index) { return list.at(std::size_t(index)); }
  void Add(Node value);
  void Remove(int index);
  void Remove(const Node& data);  // the first that is this very node, if any
  void Clear() { list.clear(); }
  auto begin() const { return list.begin(); }
  auto end() const { return list.end(); }

  WrapDatas::DataType DataType() const override { return DataType::Array; }
  void Convert(IDataWriter& writer) const override;
  WrapArray* AsArray() override { return this; }

 private:
  std::vector<Node> list;
};

// Keeps its properties in the order in which they were added.
class WrapObject final : public IWrapData {
 public:
  explicit WrapObject(int capacity = 10) { map.reserve(std::size_t(capacity)); }
  int Count() const { return int(map.size()); }
  const Node& operator[](std::string_view name) const;  // throws std::out_of_range when there is none
  void Set(std::string_view name, Node value);  // adds or replaces
  bool HasKey(std::string_view name) const { return Find(name) != map.end(); }
  void Add(std::string_view name, Node value);
  void Remove(std::string_view name);
  void Clear() { map.clear(); }
  auto begin() const { return map.begin(); }
  auto end() const { return map.end(); }

  WrapDatas::DataType DataType() const override { return DataType::Object; }
  void Convert(IDataWriter& writer) const override;
  WrapArray* AsArray() override;
  WrapObject* AsObject() override { return this; }

 private:
  using Map = std::vector<std::pair<std::string, Node>>;  // a few names are found faster than hashed
  Map::const_iterator Find(std::string_view name) const;
  Map map;
};

}  // namespace TolvekCore::WrapDatas
