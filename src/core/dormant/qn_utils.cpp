#include "core/dormant/qn_utils.h"

#include <fmt/format.h>

#include <cmath>
#include <random>

#include "base/codec.h"
#include "core/reflection.h"

namespace TolvekCore::QNUtils {
namespace {

double Number(std::string_view text) {
  const std::optional<double> number = ParseNumber<double>(text);
  if (!number) throw std::invalid_argument("not a number: " + std::string(text));
  return *number;
}

std::string Without(std::string_view text, char unwanted) {
  std::string rest(text);
  std::erase(rest, unwanted);
  return rest;
}

}  // namespace

double PropFormat(std::string_view v, double nowV, double baseV, double percentage) {
  const bool minus = v.find('-') != v.npos, plus = v.find('+') != v.npos;
  double amount = PropFormat(Without(v, minus ? '-' : '+'));
  if (v.find('%') != v.npos) {
    const bool ofNow = v.find("%%") != v.npos;
    amount = std::nearbyint(amount * percentage * (ofNow ? nowV : baseV));
  }
  if (minus) amount = nowV - amount;
  return plus ? nowV + amount : amount;
}

double PropFormat(std::string_view prop) { return Number(Without(prop, '%')); }

std::string PropAdd(std::string_view a1, std::string_view a2) {
  if (a1.ends_with('%')) return ToText(PropFormat(a1) + PropFormat(a2)) + '%';
  return ToText(Number(a1) + Number(a2));
}

int DrawAnew(int highest) {
  static std::mt19937 random{std::random_device()()};
  return std::uniform_int_distribution(0, highest)(random);
}

std::string ToHexString(std::span<const std::uint8_t> bytes) {
  std::string text;
  for (const std::uint8_t byte : bytes) text += fmt::format("{:02X} ", byte);
  return text;
}

std::vector<std::uint8_t> FromHexString(std::string_view str) {
  std::vector<std::string_view> parts = Split(str, " ");
  parts.pop_back();  // empty, after the last space
  std::vector<std::uint8_t> bytes;
  for (const std::string_view part : parts) {
    const char* end = part.data() + part.size();
    const auto [stop, error] = std::from_chars(part.data(), end, bytes.emplace_back(), 16);
    if (error != std::errc() || stop != end) throw std::invalid_argument("not a byte: " + std::string(part));
  }
  return bytes;
}

platform::Text DoSerializeObject(const platform::Object* obj) {
  if (!obj) return {};
  const platform::Type& type = platform::TypeOf(*obj);
  std::string bytes;
  platform::PutString(bytes, Engine::Ambrel::ReflectHelper::GetClassName(type));
  platform::WriteFields(bytes, type, obj);
  return bytes;
}

platform::Shared<platform::SharedObject> DoDeserializeObject(const platform::Text& bytes,
                                                             const platform::Type& binder) {
  if (!bytes) return {};
  platform::Reader in(bytes.View());
  const platform::Type& type = Engine::Ambrel::ReflectHelper::GetSubType(binder, in.String());
  auto object = Engine::Ambrel::ReflectHelper::Create(type);
  if (!object) throw std::runtime_error("no shared class: " + std::string(type.FullName()));
  platform::ReadFields(in, type, object.Get());
  return object;
}

}  // namespace TolvekCore::QNUtils
