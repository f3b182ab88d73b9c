// Numbers of rows that can grow with the level and grade of whoever asks: a unit, a skill, an effect.
//   IVaryingNumber Duration = ConstantVarNumber(1);
//   const double seconds = row.Duration.GetValue(&unit.LvExtension);
#pragma once

#include "config/row.h"

namespace TolvekCore {

struct ConfigLevelVar;

// The level and grade for which a number is read.
struct VaryingExtension {
  std::int32_t Lv = 1;
  std::int32_t Grade = 1;
  static const VaryingExtension DefaultEx;
};

struct LevelVaryingExtension : VaryingExtension {
  platform::Array<std::int32_t> PassiveLv = kEmpty;

  LevelVaryingExtension() = default;
  LevelVaryingExtension(std::int32_t lv, std::int32_t grade, const platform::Array<std::int32_t>& pLv);
  static const LevelVaryingExtension DEFALUT_LV_EX;
};

// A number cell: absent, ZERO, a constant, or a link to a ConfigLevelVar. A plain value of 16 bytes.
class IVaryingNumber {
 public:
  constexpr IVaryingNumber() = default;  // absent
  IVaryingNumber(const ConfigLevelVar* row) : kind_(row ? Level : Absent), row_(row) {}

  // An absent number throws NullReference. A null `ex` is DefaultEx.
  double GetValue(const VaryingExtension* ex = nullptr) const {
    return kind_ == Constant || kind_ == Zero ? value_ : LevelValue(ex);
  }
  const ConfigLevelVar* Row() const { return kind_ == Level ? row_ : nullptr; }
  explicit operator bool() const { return kind_ != Absent; }
  // A constant 0 doesn't equal ConstantVarNumber::ZERO.
  friend bool operator==(const IVaryingNumber& a, const IVaryingNumber& b) {
    return a.kind_ == b.kind_ && (a.kind_ == Level ? a.row_ == b.row_ : a.value_ == b.value_);
  }

 private:
  friend struct ConstantVarNumber;
  friend struct NumberForms;
  enum Kind : std::uint8_t { Absent, Zero, Constant, Level };
  constexpr IVaryingNumber(Kind kind, double value) : kind_(kind), value_(value) {}
  double LevelValue(const VaryingExtension* ex) const;

  Kind kind_ = Absent;
  union {
    double value_ = 0;
    const ConfigLevelVar* row_;
  };
};

struct ConstantVarNumber : IVaryingNumber {
  constexpr explicit ConstantVarNumber(double value = 0) : IVaryingNumber(Constant, value) {}
  static const IVaryingNumber ZERO;  // stored as a tag alone
};
inline constexpr IVaryingNumber ConstantVarNumber::ZERO{Zero, 0};

// A level-scaled number: a row of a table of its own, to which number cells of all tables link.
struct ConfigLevelVar : Config {
  double firstItem = 0;
  double tolerance = 0;  // added per level above the first
  platform::Array<double> extendArray{0.0};  // added by level; past its end the last entry stays
  platform::Array<double> gradeArray{0.0};  // added by grade in the same way

  ConfigLevelVar() = default;
  explicit ConfigLevelVar(std::int64_t rowId) : Config(rowId) {}
  ConfigLevelVar(bool invert, const ConfigLevelVar& src);  // shares the arrays of `src`

  // Below level 1 it is the first item, never negated.
  double GetValue(const VaryingExtension* ex) const;
  double GetValue(std::int32_t lv, std::int32_t grade, const platform::Array<std::int32_t>& passiveLv) const;
  bool IsInverted() const { return _invert; }

 private:
  friend void Describe(platform::Describer<ConfigLevelVar>);
  bool _invert = false;  // negates the value; never stored
};

namespace QNUtils {

// The values of all numbers; of an absent array an absent one.
platform::Array<double> GetValue(const platform::Array<IVaryingNumber>& numbers, const VaryingExtension* ex);
platform::Array<platform::Array<double>> GetValue(
    const platform::Array<platform::Array<IVaryingNumber>>& numbers, const VaryingExtension* ex);

}  // namespace QNUtils
}  // namespace TolvekCore
