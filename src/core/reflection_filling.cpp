// ReflectHelper::CreateByMap: sets an object's members from a JSON tree.
#include <algorithm>
#include <cmath>

#include "base/json_tree.h"
#include "base/log.h"
#include "base/numbers.h"
#include "core/math.h"
#include "core/reflected_places.h"
#include "core/reflection.h"
#include "core/text.h"

using platform::JsonTree;
using namespace reflected;

namespace Engine::Ambrel::ReflectHelper {
namespace {

// Reports faults after which filling goes on or CreateByMap returns false. Members that are
// ambiguous or read-only throw instead.
void LogFault(const std::string& message) { platform::WriteLog(platform::LogKind::Exception, message); }

// The member called `name`, apart from "_" at its end. Fields go before properties; two that match throw.
Member FindForMap(const Type& type, std::string_view name) {
  std::vector<Member> fields, properties;
  const auto add = [&](std::string_view known, const Member& member) {
    // Only the known name loses its "_", not the one asked for: "speed" finds a member "speed_",
    // but "speed_" finds nothing.
    if (known.substr(0, known.find_last_not_of('_') + 1) == name)
      (member.property ? properties : fields).push_back(member);
    return false;
  };
  VisitMembers(type, add);
  // Variables declared by scripts, those of the base classes included, count as fields here, so
  // one that shares its name with a field makes the look-up throw.
  for (const Type* part = &type; part; part = part->base) {
    if (!part->script) continue;
    for (const platform::Variable& variable : part->script->variables)
      add(variable.name, {.variable = &variable});
  }
  // Properties matter only when no field matches: a field "hp_" beside a property "hp" is no
  // conflict, and the field is taken.
  const std::vector<Member>& found = fields.empty() ? properties : fields;
  if (found.size() > 1) throw std::invalid_argument("two members are called " + std::string(name));
  return found.empty() ? Member() : found[0];
}

// The data may give a number, its text, a boolean, or the name of an enumeration's member.
void FillNumber(const Place& place, const JsonTree& data) {
  if (data.is_null()) return;
  // Strings are taken without their quotes, anything else as its JSON text, so 3 and "3" are read
  // alike.
  const std::string text = data.is_string() ? data.get<std::string>() : data.dump();
  // Names of enumeration members are tried before numbers. The copy takes only as many bytes as
  // the enumeration has.
  if (const platform::Constant* member = place.type->FindConstant(text)) {
    std::memcpy(place.address, &member->value, place.type->size);
    return;
  }
  const std::optional<double> number = text == "true"    ? 1
                                       : text == "false" ? 0
                                                         : TolvekCore::ParseNumber<double>(text);
  // The lines below read *number, so they rely on Refuse not returning.
  if (!number) place.Refuse(text);
  if (place.type->kind == Kind::Bool) {
    *static_cast<bool*>(place.address) = *number != 0;
    return;
  }
  platform::VisitNumber(*place.type, place.address, [&]<class T>(T& target) {
    // Read directly as T first, because a double would round large 64-bit integers:
    // 9007199254740993 would become 9007199254740992.
    if (const auto exact = TolvekCore::ParseNumber<T>(text)) {
      target = *exact;
    } else if constexpr (std::is_floating_point_v<T>) {
      target = T(*number);
    } else {
      // Fractions go to the nearest integer, 2.6 to 3. Comparing with the rounded value catches
      // what T can't hold: 300 for an 8-bit number is refused, not cut off.
      const double whole = std::nearbyint(*number);
      const T rounded = TolvekCore::QNMath::ToInteger<T>(whole);
      if (double(rounded) != whole) place.Refuse(text);
      target = rounded;
    }
  });
}

// These three and Fill call each other, one level deeper for each level of the data.
void FillMembers(const Place& record, const JsonTree& data);
void FillList(const Place& list, const JsonTree& data);
void FillMap(const Place& map, const JsonTree& data);

void Fill(const Place& place, const JsonTree& data) {
  const Type& type = *place.type;
  if (type.kind == Kind::Bool || type.IsNumber()) {
    FillNumber(place, data);
  } else if (type.kind == Kind::String || type.kind == Kind::Text) {
    if (!data.is_null() && !data.is_string()) place.Refuse(data.dump());
    place.Set(data.is_null() ? Any() : Any(data.get<std::string>()));
  } else if (type.map) {
    FillMap(place, data);
  } else if (type.items) {
    FillList(place, data);
  } else if (IsStruct(&type)) {
    FillMembers(place, data);
  } else if (type.kind == Kind::Shared) {
    // The old object is replaced, not changed, and only after the new one is filled, so an
    // exception on the way leaves the old one in place. Null data names no members and thus gives
    // a new object as its class makes it.
    const platform::Shared<platform::SharedObject> object = Create(*type.element);
    FillMembers(Place::Of(object.Get()), data);
    platform::SetObject(type, place.address, object.Get());
  } else {
    LogFault("Unsupported data type: " + std::string(type.Name()));
  }
}

void FillList(const Place& list, const JsonTree& data) {  // `data` has the names "0", "1", ...
  std::vector<const JsonTree*> elements;
  // Counts up to the number of entries, whatever their names: {"0": a, "2": b} looks for "0" and
  // "1", logs the missing "1" and gives a list of one element. A JSON array has no names, so each
  // of its elements is logged and the list becomes empty.
  for (std::size_t i = 0; i < data.size(); ++i) {
    const std::string index = std::to_string(i);
    if (data.contains(index))
      elements.push_back(&data[index]);
    else
      LogFault("Failed to fill List, because the data can not find the " + index + " index");
  }
  // The length is final before the first element is filled, so no element moves while it is
  // written.
  list.type->resize(list.address, int(elements.size()), nullptr);
  for (std::size_t i = 0; i < elements.size(); ++i) Fill(list.Element(int(i)), *elements[i]);
}

void FillMap(const Place& map, const JsonTree& data) {
  const platform::MapForm& form = *map.type->map;
  if (form.key->kind > Kind::Text && !IsStruct(form.key)) LogFault("The map key type must be a value type.");
  form.clear(map.address);
  for (const auto& [name, value] : data.items()) {
    const Value key = New(*form.key);
    // The name becomes a JSON string, from which FillNumber can read a numeric key: "7" gives 7.
    Fill({form.key, key.get()}, name);
    // Names that give an equal key, such as "7" and "7.0" for an integer, share one entry, and the
    // later one is filled over the earlier.
    Fill({form.value, form.entry(map.address, key.get())}, value);
  }
}

void FillMembers(const Place& record, const JsonTree& data) {
  for (const auto& [name, value] : data.items()) {
    // Names that the class doesn't know are skipped without a message.
    const Member member = FindForMap(*record.type, name);
    if (!member) continue;
    if (member.IsReadOnly()) throw std::invalid_argument(name + " can only be read");
    if (member.field) {
      const Place place = record.Member(*member.field);
      place.type->map ? Fill(place, value) : place.Change([&](const Place& fresh) { Fill(fresh, value); });
    } else {
      // Without a field there is no place to write to, so a new value is filled and handed to Set.
      // Members of a struct that the data leaves out therefore get the values of a new struct, not
      // the current ones.
      const Type& type = member.MemberType();
      const Value filled = New(type);
      Fill({&type, filled.get()}, value);
      member.Set(record, Place{&type, filled.get()}.Get());
    }
  }
}

}  // namespace

// Null data returns false silently, other data that is no object is logged too. Exceptions from
// single members pass through, and the members set before them stay set.
bool CreateByMap(Object* obj, const nlohmann::ordered_json& datas) {
  if (!obj || datas.is_null()) return false;
  if (!datas.is_object()) {
    LogFault("Field value type does not match Map<string, object>.");
    return false;
  }
  FillMembers(Place::Of(obj), datas);
  return true;
}

}  // namespace Engine::Ambrel::ReflectHelper
