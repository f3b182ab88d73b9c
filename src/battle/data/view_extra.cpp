/*
 * Picks the events of a frame that have a view record, copies each into a reused view object and
 * serializes it at once into slots_. Keep puts the frame's header before these slots and stores
 * the result in the battle's region, from where the getters pack it again on request. The buffers
 * and view objects are shared by all calls, so what they hold lasts only until the next one.
 */
#include "battle/data/view_extra.h"

#include <algorithm>

#include "battle/sim/zr_battle.h"

namespace BattleSystem {
namespace {

using platform::Field, platform::Type, platform::TypeOf;

// A view record has the fields that its logic record declares itself, in the same order, so that they can be
// copied one by one. Throws where somebody has changed only one of the two.
std::span<const Field> FieldsFor(const Type& view, const Type& data) {
  // Names are compared as text, types by the identity of their descriptions. A different number of
  // fields also makes the lists unequal.
  const auto isSame = [](const Field& a, const Field& b) {
    return std::string_view(a.name) == b.name && a.type == b.type;
  };
  if (std::ranges::equal(view.fields, data.fields, isSame)) return data.fields;
  throw std::logic_error(std::string(view.Name()).append(" lacks fields of ").append(data.Name()));
}

}  // namespace

const BattleFrameData* BringMarkerToFront(std::vector<LogicEvent>& datas) {
  if (datas.empty()) throw std::invalid_argument("数据为空或者没有帧数据");
  const auto marker = std::ranges::find_if(datas, &LogicEvent::As<BattleFrameData>);
  if (datas.size() == 1 || marker == datas.end()) return nullptr;
  // The others keep their order: a, b, marker, c becomes marker, a, b, c.
  std::rotate(datas.begin(), marker, marker + 1);
  return datas[0].As<BattleFrameData>();
}

template <class View, class Data>
const View* ViewExtraManager::Fill(EViewDataType type, const Data& data) {
  // The check runs once for each pair of types, on first use. It also lets the loop below advance
  // from without a bound of its own.
  static const std::span<const Field> fields = FieldsFor(TypeOf<View>(), TypeOf<Data>());
  View& view = std::get<View>(views_);
  view.DataType = std::uint8_t(type);
  const Field* from = fields.data();
  for (const Field& to : TypeOf<View>().fields) to.type->copy(to.In(&view), from++->In(&data));
  return &view;
}

const ViewBaseData* ViewExtraManager::Convert(const LogicEvent& event) {
// One name must serve for the view record, its enumerator and, with Data added, the logic record.
// A new kind also needs its place in views_, or std::get does not compile.
#define CONVERT(View) \
  if (const auto* data = event.As<View##Data>()) return Fill<View>(EViewDataType::View, *data);
  PX_EACH(CONVERT, OpeningProcessStart, RoundStart, HeroRageChange, HeroSkillCast, CooperationSkillCast,
          CooperationSkillCharge, BossInfoChange, RoleResurrect)
#undef CONVERT
  return nullptr;
}

void ViewExtraManager::ParseOneFrameData(std::vector<LogicEvent>& datas) {
  const BattleFrameData* marker = BringMarkerToFront(datas);
  if (!marker) return;
  slots_.clear();
  std::uint32_t count = 0;
  for (const LogicEvent& event : datas) {
    if (const ViewBaseData* view = Convert(event)) {
      // Serialized before the next event is converted, because two events of one kind in a frame
      // use the same view object.
      SerializeableHelper::Serialize(slots_, view);
      ++count;
    }
  }
  // Nothing is kept for such a frame, so FindFrame finds no slot for its number.
  if (!count) return;
  const std::string_view frame = Keep(marker->Frame, count);
  // Packing is skipped when nobody listens; the frame has been kept by then either way.
  if (battle.Scene->MayBeHeard(EBattleEvent::BattleFrameData)) {
    told_.SetText(PackRecord(frame, packed_));
    battle.Scene->Raise(EBattleEvent::BattleFrameData, told_);
  }
}

// The slot of a ViewFrameData whose Datas are the slots just written.
std::string_view ViewExtraManager::Keep(std::int32_t frame, std::uint32_t count) {
  // Put together by hand so that the events need not be serialized twice. The layout has to agree
  // with what SerializeableHelper writes for a ViewFrameData, and FindFrame relies on exactly two
  // bytes before the frame number.
  bytes_ = {3, char(BattleInstanceHelper::Tags().TagOf(platform::TypeOf<ViewFrameData>()))};
  platform::PutVarint(bytes_, std::uint32_t(frame));
  bytes_ += char(true);
  platform::PutVarint(bytes_, count);
  bytes_ += slots_;
  // The copy gives the stored view bytes that outlive bytes_, which the next frame overwrites.
  auto* kept = static_cast<char*>(battle.Scene->region.Take(bytes_.size()));
  return viewFrameDatas.emplace_back(kept, bytes_.copy(kept, bytes_.size()));
}

platform::Text ViewExtraManager::GetOneFrameData(const ViewFrameData* frame) {
  if (!frame) return {};
  bytes_.clear();
  SerializeableHelper::Serialize(bytes_, frame);
  return PackRecord(bytes_, packed_);
}

platform::Text ViewExtraManager::GetFrameDataByIndex(int index) {
  if (index < 0) throw std::out_of_range("index");
  if (index >= std::ssize(viewFrameDatas)) return {};
  return PackRecord(viewFrameDatas[std::size_t(index)], packed_);
}

std::string_view ViewExtraManager::FindFrame(std::int32_t frame) const {
  const auto numberOf = [](std::string_view slot) {
    return std::int32_t(platform::Reader(slot.substr(2)).Varint());
  };
  // The binary search needs frames kept in rising order. With 3, 7 and 9 kept, a search for 8
  // stops at 9, whose number differs, and so returns an empty view.
  const auto found = std::ranges::lower_bound(viewFrameDatas, frame, {}, numberOf);
  return found != viewFrameDatas.end() && numberOf(*found) == frame ? *found : std::string_view();
}

platform::Text ViewExtraManager::GetLastFrameData() {
  if (viewFrameDatas.empty()) return {};
  return PackRecord(viewFrameDatas.back(), packed_);
}

}  // namespace BattleSystem
