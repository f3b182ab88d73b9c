#include "base/any.h"

#include <cmath>

#include "base/numbers.h"
#include "base/script_words.h"

namespace platform {
namespace {

[[noreturn]] void Mismatch(const char* want, const Type* got) {
  throw std::runtime_error(std::string(want) + " expected, got " + (got ? InWords(*got) : "none"));
}

const Type& Numeric(const Type* type) {  // a bool counts as a number
  if (!type || !(type->IsNumber() || type->kind == Kind::Bool)) Mismatch("a number", type);
  return *type;
}

}  // namespace

Any::Any(std::string_view text) {
  const std::string empty;
  *this = Any(TypeOf<std::string>(), &empty);
  SetText(text);
}

void Any::SetText(std::string_view text) {
  if (box_ && box_->holders == 1 && type_ == &TypeOf<std::string>())
    static_cast<std::string*>(const_cast<void*>(Address()))->assign(text);
  else
    *this = Any(text);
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
  return VisitNumber(Numeric(type_), Address(), [this](auto number) {
    if constexpr (std::is_floating_point_v<decltype(number)>) {
      if (number != std::trunc(number) || std::abs(number) >= 0x1p63f) Mismatch("a whole number", type_);
    }
    return std::int64_t(number);
  });
}

double Any::Number() const { return NumberAt(Numeric(type_), Address()); }

std::string_view Any::View() const {
  if (!type_ || type_->kind != Kind::String) Mismatch("a string", type_);
  return *static_cast<const std::string*>(Address());
}

std::string Any::ToString() const {
  if (!type_) return "";
  if (type_->kind == Kind::Bool) return Get<bool>() ? "true" : "false";
  if (type_->kind == Kind::String) return std::string(View());
  if (type_->IsNumber()) {
    const Constant* member = type_->constants.empty() ? nullptr : type_->FindConstant(Integer());
    if (member) return std::string(member->name);
    std::string text;
    VisitNumber(*type_, Address(), [&](auto number) { PutNumber(text, number); });
    return text;
  }
  const Object* object = GetObject();
  const Type* runtime = object ? FindType(*object) : nullptr;
  return std::string((runtime ? runtime : type_)->FullName());
}

}  // namespace platform
