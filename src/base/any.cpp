#include "base/any.h"

#include <charconv>
#include <cmath>

namespace platform {
namespace {

constexpr bool IsNumber(Kind kind) { return kind >= Kind::Bool && kind <= Kind::F64; }

[[noreturn]] void Mismatch(const char* want, const Type* got) {
  throw std::runtime_error(std::string(want) + " expected, got " +
                           (got ? std::string(got->FullName()) : "none"));
}

template <class T>
T Load(const void* value) {
  T loaded;
  std::memcpy(&loaded, value, sizeof loaded);
  return loaded;
}

std::int64_t LoadInteger(const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::I8:
      return Load<std::int8_t>(value);
    case Kind::I16:
      return Load<std::int16_t>(value);
    case Kind::U16:
      return Load<std::uint16_t>(value);
    case Kind::I32:
      return Load<std::int32_t>(value);
    case Kind::U32:
      return Load<std::uint32_t>(value);
    case Kind::I64:
    case Kind::U64:
      return Load<std::int64_t>(value);  // the same 64 bits
    default:
      return Load<std::uint8_t>(value);
  }
}

template <class T>
std::string Digits(T number) {
  char digits[32];
  return {digits, std::to_chars(digits, digits + sizeof digits, number).ptr};
}

}  // namespace

Any::Any(std::string_view text) {
  const std::string copy(text);
  *this = Any(TypeOf<std::string>(), &copy);
}

Any::Any(const Type& type, const void* value) : type_(&type) {
  if (!type.construct || !type.copy) throw std::logic_error("no value: " + std::string(type.FullName()));
  if (!type.destroy && type.size <= sizeof small_) {
    std::memcpy(&small_, value, type.size);
    return;
  }
  auto* box = new (::operator new(sizeof(Box) + type.size)) Box;
  box_ = box;
  type.construct(box + 1);
  box->type = &type;
  type.copy(box + 1, value);
}

Any::Box::~Box() {
  if (type && type->destroy) type->destroy(this + 1);
}

Object* Any::GetObject() const {
  const bool refers = type_->kind == Kind::Ref || type_->kind == Kind::Shared;
  return refers ? platform::GetObject(*type_, Address()) : nullptr;
}

std::int64_t Any::Integer() const {
  if (!type_ || !IsNumber(type_->kind)) Mismatch("a number", type_);
  if (type_->kind != Kind::F32 && type_->kind != Kind::F64) return LoadInteger(*type_, Address());
  const double number = Number();
  if (number != std::trunc(number) || std::abs(number) >= 0x1p63) Mismatch("a whole number", type_);
  return std::int64_t(number);
}

double Any::Number() const {
  if (!type_ || !IsNumber(type_->kind)) Mismatch("a number", type_);
  if (type_->kind == Kind::F64) return Load<double>(Address());
  if (type_->kind == Kind::F32) return Load<float>(Address());
  const std::int64_t integer = LoadInteger(*type_, Address());
  return type_->kind == Kind::U64 ? double(std::uint64_t(integer)) : double(integer);
}

std::string_view Any::View() const {
  if (!type_ || type_->kind != Kind::String) Mismatch("a text", type_);
  return *static_cast<const std::string*>(Address());
}

std::string Any::ToString() const {
  if (!type_) return "";
  switch (type_->kind) {
    case Kind::Bool:
      return Get<bool>() ? "true" : "false";
    case Kind::F32:
      return Digits(Load<float>(Address()));
    case Kind::F64:
      return Digits(Number());
    case Kind::U64:
      return Digits(Get<std::uint64_t>());
    case Kind::String:
      return std::string(View());
    default:
      break;
  }
  if (IsNumber(type_->kind)) {
    const Constant* constant = type_->FindConstant(Integer());
    return constant ? std::string(constant->name) : Digits(Integer());
  }
  const Object* object = GetObject();
  const Type* runtime = object ? TypeOf(*object) : nullptr;
  return std::string((runtime ? runtime : type_)->FullName());
}

}  // namespace platform
