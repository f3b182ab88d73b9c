#include "net/terms/terms.h"

#include <algorithm>

#include "base/methods.h"
#include "core/math.h"
#include "core/text.h"

namespace {

struct KindInfo {
  std::string_view name;
  int tag, otherTag = 0;
};
// In the order of ErlType::Kind.
constexpr KindInfo kKinds[] = {
    {"none", -1},
    {"ErlNullList", ErlNullList::TAG},
    {"ErlByte", ErlByte::TAG},
    {"ErlInt", ErlInt::TAG},
    {"ErlLong", ErlLong::TAG},
    {"ErlDouble", ErlDouble::TAG},
    {"ErlString", ErlString::TAG},
    {"ErlAtom", ErlAtom::TAG},
    {"ErlByteArray", ErlByteArray::TAG},
    {"ErlArray", ErlArray::TAG1, ErlArray::TAG2},
    {"ErlList", ErlList::TAG},
};

constexpr int kLeastCapacity = 4;  // of a tuple that grows

}  // namespace

// ---- making terms ----

ErlType::Cell ErlType::MakeText(Kind kind, std::string_view text, ErlRegion& region) {
  Cell cell;
  cell.kind = kind;
  cell.size = std::uint32_t(text.size());
  cell.body = new (region.Take(sizeof(Body) + text.size())) Body{&region};
  if (!text.empty()) std::memcpy(cell.body + 1, text.data(), text.size());
  return cell;
}

ErlType::Cell ErlType::MakeItems(Kind kind, std::size_t capacity, ErlRegion& region) {
  auto* items = static_cast<Items*>(region.Take(sizeof(Items) + capacity * sizeof(ErlType)));
  new (items) Items{{&region}, reinterpret_cast<ErlType*>(items + 1), 0, std::int32_t(capacity)};
  Cell cell;
  cell.kind = kind;
  cell.body = items;
  return cell;
}

ErlType::ErlType(Kind kind, std::string_view text) {
  const ErlRegion::Holder region = ErlRegion::Create(sizeof(Body) + text.size());
  cell_ = MakeText(kind, text, *region);
  Hold();
}

ErlType::ErlType(Kind kind, const ErlType* elements, std::size_t count) {
  const std::size_t capacity = std::max(count, std::size_t(kLeastCapacity));
  const ErlRegion::Holder region = ErlRegion::Create(sizeof(Items) + capacity * sizeof(ErlType));
  cell_ = MakeItems(kind, capacity, *region);
  Hold();
  for (std::size_t i = 0; i < count; ++i) Append(elements[i]);
}

void ErlType::Put(ErlType* place, const ErlType& term, ErlRegion& region) {
  Cell cell = term.cell_;
  cell.holds = false;
  if (cell.kind >= Kind::String) region.Keep(*cell.body->region);
  new (place) ErlType(cell);
}

void ErlType::Append(const ErlType& element) {
  Items& items = Elements();
  if (items.count == items.capacity) {
    const int capacity = std::max(2 * items.capacity, kLeastCapacity);
    void* more = items.region->Take(std::size_t(capacity) * sizeof(ErlType));
    std::memcpy(more, static_cast<void*>(items.first), std::size_t(items.count) * sizeof(ErlType));
    items.first = static_cast<ErlType*>(more);
    items.capacity = capacity;
  }
  Put(items.first + items.count, element, *items.region);
  ++items.count;
}

ErlArray::ErlArray(int length) : ErlArray() {
  platform::InRange(length, {0, 1 << 20}, "the length of a tuple");
  for (int i = 0; i < length; ++i) Append({});
}

std::vector<ErlType> ErlArray::Value() const {
  return std::vector(Elements().first, Elements().first + Elements().count);
}

void ErlArray::setValue(const std::vector<ErlType>& elements) {
  Elements().count = 0;
  for (const ErlType& element : elements) Append(element);
}

// ---- reading terms ----

void ErlType::Lacks(std::string_view ability) const {
  if (!*this) throw platform::NullReference("null reference: no term");
  throw std::runtime_error(std::string(kKinds[int(cell_.kind)].name) + " not found " + std::string(ability) +
                           " implement");
}

bool ErlType::isTag(int tag) const {
  const KindInfo& kind = kKinds[int(cell_.kind)];
  return tag == kind.tag || (tag && tag == kind.otherTag);
}

int ErlType::Length() const {
  switch (cell_.kind) {
    case Kind::String:
      return int(platform::Utf16Length(Bytes()));
    case Kind::Binary:
      return int(cell_.size);
    case Kind::Tuple:
    case Kind::List:
      return Elements().count;
    default:
      Lacks("count");
  }
}

const ErlType& ErlType::operator[](int index) const& {
  if (cell_.kind < Kind::Tuple) Lacks("[]");
  if (unsigned(index) >= unsigned(Elements().count)) throw std::out_of_range("array index out of range");
  return Elements().first[index];
}

template <class T>
T ErlType::Number(std::string_view type) const {
  switch (cell_.kind) {
    case Kind::Byte:
    case Kind::Int:
    case Kind::Long:
      return T(cell_.number);
    case Kind::Double:
      if constexpr (std::is_floating_point_v<T>) return cell_.real;
      return T(TolvekCore::QNMath::ToInteger<std::int64_t>(cell_.real));
    case Kind::String:
      return TolvekCore::ParseNumber<T>(Bytes()).value_or(0);
    default:
      Lacks(type);
  }
}
std::uint8_t ErlType::ValueByte() const { return Number<std::uint8_t>("Byte"); }
std::int32_t ErlType::ValueInt() const { return Number<std::int32_t>("Int"); }
std::int64_t ErlType::ValueLong() const { return Number<std::int64_t>("Long"); }
double ErlType::ValueDouble() const { return Number<double>("Long"); }

platform::Text ErlType::ValueString() const {
  switch (cell_.kind) {
    case Kind::None:
      Lacks("String");
    case Kind::Atom:
    case Kind::Binary:
    case Kind::Tuple:
      return {};
    case Kind::String:
      return TolvekCore::Decode(Bytes(), TolvekCore::TextEncoding::Utf8);
    default:
      return getValueString();
  }
}

platform::Any ErlType::ToAny() const {
  if (!*this) return {};
  if (const auto* tuple = As<ErlArray>()) return *tuple;
  return *this;
}

// ---- for scripts, which work with tuples and pass on other terms unread ----

namespace {

// In a record: the size in bytes, then the term as an element.
template <class T>
void WriteForm(std::string& out, const void* term) {
  TolvekCore::ByteBuffer bytes;
  static_cast<const T*>(term)->normalWrite(bytes);
  platform::Put(out, std::int32_t(bytes.length()));
  out += bytes.Unread();
}
template <class T>
void ReadForm(platform::Reader& in, void* place) {
  TolvekCore::ByteBuffer bytes(std::string(in.Take(in.Get<std::uint32_t>())));
  const ErlType term = TolvekCore::ByteKit::natureAnalyse(bytes);
  if constexpr (std::is_same_v<T, ErlType>) {
    *static_cast<ErlType*>(place) = term;
  } else {
    if (!term.As<T>()) throw std::runtime_error("no tuple");
    *static_cast<T*>(place) = *term.As<T>();
  }
}

}  // namespace

DESCRIBE(ErlType) {
  d.type.write = WriteForm<ErlType>;
  d.type.read = ReadForm<ErlType>;
}
DESCRIBE(ErlArray, ErlType) {
  d.type.write = WriteForm<ErlArray>;
  d.type.read = ReadForm<ErlArray>;
  CONSTRUCTORS((), (std::vector<ErlType>), (int));
  METHOD("CreateFromPool", [] { return ErlArray(); });  // messages have their own memory: there is no pool
  METHODS(isTag, bytesRead, bytesWrite, getValueString, ToLuaTable);
  METHOD("getString", [](const ErlArray& self, const platform::Text& key) { return self.getString(key); });
  METHOD("writeToJson", [](const ErlArray&, const platform::Any&, const platform::Any&) {});
  METHOD("Add", [](ErlArray& self, const platform::Any& element) {
    if (const auto* tuple = element.As<const ErlArray>()) return self.Add(*tuple);
    if (const auto* term = element.As<const ErlType>()) self.Add(*term);
  });
  METHOD("Item", [](const ErlArray& self, int index) { return self[index].ToAny(); });
  PROPERTY(Length, Length);
  PROPERTY(Value, Value, setValue);
}
