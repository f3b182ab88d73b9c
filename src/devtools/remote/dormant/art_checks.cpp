#include "devtools/remote/dormant/art_checks.h"

#include <fmt/core.h>

#include <cmath>

#include "core/text_order.h"

namespace Package::ArtResTools {

const std::string ArtResToolsCfg::MODEL_ERROR_1 = fmt::format("模型顶点数不得超过{}", MODEL_MAX_VERS);
const std::string ArtResToolsCfg::MODEL_ERROR_2 = fmt::format("模型三角面数不得超过{}", MODEL_MAX_TRIS);
const std::string ArtResToolsCfg::ERROR_REASON_4 =
    fmt::format("相机最小剪裁面数值不得小于{}", MIN_CLIPPING_PLANES);
const std::string ArtResToolsCfg::ERROR_REASON_5 =
    fmt::format("相机最小剪裁面数值不得大于{}", MAX_CLIPPING_PLANES);

}  // namespace Package::ArtResTools

namespace Package::EditorDraw {
namespace {

using platform::Any;

bool IsFraction(const Any& value) { return value.As<const float>() || value.As<const double>(); }
bool IsNumber(const Any& value) { return IsFraction(value) || value.As<const int>(); }

std::string Grouped(double number) {
  std::string text = fmt::format("{:.2f}", number);
  if (!std::isfinite(number)) return text;
  const int first = text.starts_with('-');
  for (int at = int(text.find('.')) - 3; at > first; at -= 3) text.insert(std::size_t(at), ",");
  return text;
}

int CompareValues(const Any& a, const Any& b) {
  if (!a || !b) return int(bool(a)) - int(bool(b));
  if (!IsNumber(a) || !IsNumber(b)) return TolvekCore::CompareTexts(a.ToString(), b.ToString());
  return int(a.Get<double>() > b.Get<double>()) - int(a.Get<double>() < b.Get<double>());
}

}  // namespace

Any SimpleData::Get(int row) const {
  const auto found = dic.find(row);
  return found == dic.end() ? Any() : found->second;
}

platform::Text SimpleData::GetField(int i) const {
  const Any value = Get(i);
  if (!value) return {};
  return IsFraction(value) ? Grouped(value.Get<double>()) : value.ToString();
}

int SimpleData::Comparer(const TableData& data, int i) const {
  const int order = CompareValues(Get(i), dynamic_cast<const SimpleData&>(data).Get(i));
  return order != 0 || i == 0 ? order : Comparer(data, 0);
}

}  // namespace Package::EditorDraw
