#include "core/attributes.h"

#include <map>
#include <memory>

#include "base/methods.h"
#include "core/reflection.h"

namespace Engine::Ambrel {
namespace {

using Place = std::pair<const platform::Type*, std::string_view>;
std::multimap<Place, std::unique_ptr<Attribute>>& Attributes() {  // made when the first one comes
  static std::multimap<Place, std::unique_ptr<Attribute>> all;
  return all;
}

}  // namespace

Attached::Attached(const platform::Type& type, std::string_view member, Attribute* attribute) {
  Attributes().emplace(Place(&type, member), attribute);
}

const Attribute* GetAttribute(const platform::Type& type, std::string_view member,
                              const platform::Type& attributeType, bool inherit) {
  for (const platform::Type* part = &type; part; part = inherit ? part->base : nullptr) {
    const auto [begin, end] = Attributes().equal_range({part, member});
    for (auto i = begin; i != end; ++i) {
      const platform::Type* found = platform::FindType(*i->second);
      if (found && found->Is(attributeType)) return i->second.get();
    }
  }
  return nullptr;
}

DESCRIBE(Attribute, platform::Object) {}
DESCRIBE(DisplayNameAttribute, Attribute) {
  FIELDS(Name);
  READ_ONLY(Name);
}

// Scripts name classes and members by strings; the member "" is the class itself.
DESCRIBE_NAMESPACE(Engine::Ambrel::ReflectHelper) {
  METHOD("GetAttribute",
         [](std::string_view type, std::string_view member, std::string_view attributeType, bool inherit) {
           const platform::Type* of = ReflectHelper::GetType(type);
           const platform::Type* wanted = ReflectHelper::GetType(attributeType);
           const Attribute* found = of && wanted ? GetAttribute(*of, member, *wanted, inherit) : nullptr;
           return platform::Ref<Attribute>(const_cast<Attribute*>(found));
         });
}

}  // namespace Engine::Ambrel

DESCRIBE(LabelAttribute, Engine::Ambrel::Attribute) {
  FIELDS(Name);
  READ_ONLY(Name);
}
DESCRIBE(EnumLabelAttribute, Engine::Ambrel::Attribute) {
  FIELDS(header);
  READ_ONLY(header);
}
