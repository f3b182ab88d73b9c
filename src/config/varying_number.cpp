#include "config/varying_number.h"

#include <algorithm>
#include <charconv>

#include "base/hash.h"
#include "base/json.h"
#include "base/methods.h"
#include "config/registry.h"

namespace TolvekCore {

using platform::Array;

const VaryingExtension VaryingExtension::DefaultEx;
const LevelVaryingExtension LevelVaryingExtension::DEFALUT_LV_EX;

LevelVaryingExtension::LevelVaryingExtension(std::int32_t lv, std::int32_t grade,
                                             const Array<std::int32_t>& pLv)
    : VaryingExtension{lv, grade} {
  if (pLv.size() > 0) std::ranges::copy(pLv, PassiveLv.Resize(pLv.size()));  // else nothing is allocated
}

double IVaryingNumber::LevelValue(const VaryingExtension* ex) const {
  if (kind_ == Absent) {
    const std::string place = ConfigManagerImpl::PlaceOf(this);
    throw platform::NullReference("null reference: a row leaves out a number that is needed" +
                                  (place.empty() ? "; see build/sheets" : ": " + place));
  }
  return row_->GetValue(ex);
}

ConfigLevelVar::ConfigLevelVar(bool invert, const ConfigLevelVar& src)
    : Config(src.id),
      firstItem(src.firstItem),
      tolerance(src.tolerance),
      extendArray(src.extendArray),
      gradeArray(src.gradeArray),
      _invert(invert) {}

namespace {

double TermAt(const Array<double>& terms, std::int64_t index) {  // an empty table adds nothing
  if (!terms.size()) return 0;
  return terms[int(std::clamp<std::int64_t>(index, 0, terms.size() - 1))];
}

}  // namespace

double ConfigLevelVar::GetValue(const VaryingExtension* ex) const {
  if (!ex) ex = &VaryingExtension::DefaultEx;
  const std::int64_t level = std::int64_t(ex->Lv) - 1, grade = std::int64_t(ex->Grade) - 1;
  if (level < 0) return firstItem;
  const double value =
      firstItem + tolerance * double(level) + TermAt(extendArray, level) + TermAt(gradeArray, grade);
  return _invert ? -value : value;
}

double ConfigLevelVar::GetValue(std::int32_t lv, std::int32_t grade,
                                const Array<std::int32_t>& passiveLv) const {
  const LevelVaryingExtension ex(lv, grade, passiveLv);
  return GetValue(&ex);
}

Array<double> QNUtils::GetValue(const Array<IVaryingNumber>& numbers, const VaryingExtension* ex) {
  Array<double> values;
  if (!numbers) return values;
  std::ranges::transform(numbers, values.Resize(numbers.size()),
                         [&](const IVaryingNumber& number) { return number.GetValue(ex); });
  return values;
}

Array<Array<double>> QNUtils::GetValue(const Array<Array<IVaryingNumber>>& numbers,
                                       const VaryingExtension* ex) {
  Array<Array<double>> values;
  if (!numbers) return values;
  std::ranges::transform(numbers, values.Resize(numbers.size()),
                         [&](const Array<IVaryingNumber>& inner) { return GetValue(inner, ex); });
  return values;
}

// The stored forms of a number cell.
//   binary: presence byte, then a tag: 0 for ZERO; -1 a double follows; else a group key and a row id
//   JSON: null, 0, 2.5, "@level:7"
struct NumberForms {
  static constexpr std::int32_t kZero = 0, kConstant = -1,
                                kLevelVarGroup = platform::Hash31("ConfigLevelVar");
  static constexpr std::string_view kLevelTag = "@level:";

  static void Give(platform::Type& type) {
    type.read = Read;
    type.write = Write;
    type.readJson = ReadJson;
    type.writeJson = WriteJson;
    type.holds = [](const void* value) { return bool(*static_cast<const IVaryingNumber*>(value)); };
  }
  static IVaryingNumber Linked(platform::Links* links, std::int32_t group, std::int64_t id) {
    if (!links) throw std::logic_error("a link, and nobody to find it");
    platform::Object* row = links->Find(group, id);
    if (!row) return {};
    const auto* level = dynamic_cast<const ConfigLevelVar*>(row);
    if (!level) throw std::runtime_error("row " + std::to_string(id) + " is no varying number");
    return level;
  }
  static void Read(platform::Reader& in, void* value) {
    auto& number = *static_cast<IVaryingNumber*>(value);
    number = {};
    if (!in.Get<std::uint8_t>()) return;
    const auto tag = in.Get<std::int32_t>();
    if (tag == kZero)
      number = ConstantVarNumber::ZERO;
    else if (tag == kConstant)
      number = ConstantVarNumber(in.Get<double>());
    else
      number = Linked(in.links, tag, in.Get<std::int64_t>());
  }
  static void Write(std::string& out, const void* value) {
    const auto& number = *static_cast<const IVaryingNumber*>(value);
    out += char(bool(number));
    if (const ConfigLevelVar* row = number.Row()) {
      platform::Put(out, kLevelVarGroup);
      platform::Put(out, row->id);
    } else if (number == ConstantVarNumber::ZERO) {
      platform::Put(out, kZero);
    } else if (number) {
      platform::Put(out, kConstant);
      platform::Put(out, number.GetValue());
    }
  }
  static void ReadJson(platform::JsonReader& in, void* value) {
    auto& number = *static_cast<IVaryingNumber*>(value);
    const char first = in.Peek();
    if (first == 'n') {
      in.Scalar();
      number = {};
    } else if (first != '"') {
      const auto constant = in.Value<double>();
      number = constant == 0 ? ConstantVarNumber::ZERO : ConstantVarNumber(constant);
    } else {
      const auto before = in;
      const std::string tag = in.String();
      std::int64_t id = 0;
      const char* end = tag.data() + tag.size();
      if (!tag.starts_with(kLevelTag) || std::from_chars(tag.data() + kLevelTag.size(), end, id).ptr != end)
        before.Fail("a number or \"@level:ID\" expected");
      number = Linked(in.GetLinks(), kLevelVarGroup, id);
      if (!number) before.Fail("no ConfigLevelVar with id " + std::to_string(id));
    }
  }
  static void WriteJson(std::string& out, const void* value) {
    const auto& number = *static_cast<const IVaryingNumber*>(value);
    if (const ConfigLevelVar* row = number.Row()) {
      out += '"' + std::string(kLevelTag) + std::to_string(row->id) + '"';
    } else if (number) {
      const double constant = number.GetValue();
      platform::WriteJson(out, platform::TypeOf<double>(), &constant);
    } else {
      out += "null";
    }
  }
};

DESCRIBE(VaryingExtension) { FIELDS(Lv, Grade); }
DESCRIBE(LevelVaryingExtension, VaryingExtension) {
  FIELDS(PassiveLv);
  CONSTRUCTORS((), (std::int32_t, std::int32_t, const Array<std::int32_t>&));
}
DESCRIBE(IVaryingNumber) {
  NumberForms::Give(d.type);
  METHOD("GetValue",
         [](const IVaryingNumber& self, const VaryingExtension& ex) { return self.GetValue(&ex); });
  METHOD("GetValue", [](const IVaryingNumber& self) { return self.GetValue(); });
}
DESCRIBE(ConstantVarNumber, IVaryingNumber) {
  NumberForms::Give(d.type);
  CONSTRUCTORS((double));
}
DESCRIBE(ConfigLevelVar, Config) {
  COLUMNS((firstItem, "value at level 1"), (tolerance, "increase per level"),
          (extendArray, "extra value by level"), (gradeArray, "extra value by grade"));
  LOCALS(_invert);
  METHOD("GetValue",
         [](const ConfigLevelVar& self, const VaryingExtension& ex) { return self.GetValue(&ex); });
}

}  // namespace TolvekCore
