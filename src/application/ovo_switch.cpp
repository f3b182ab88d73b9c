#include "application/ovo_switch.h"

#include "application/application.h"
#include "base/methods.h"

using platform::Delegate;

DESCRIBE(IOvoSwitch) {}

namespace TolvekAmbrel::App {

static platform::Routine WaitThenDo(Delegate<bool()> condition, Delegate<void()> callback) {
  co_await platform::Until([&] { return !condition || condition(); });  // empty once its owner has gone
  if (condition && callback) callback();
}

void OvoSwitch::WaitConditionWhenDo(Component& who, Delegate<bool()> condition, Delegate<void()> callback) {
  if (!condition())
    who.StartRoutine(WaitThenDo(std::move(condition), std::move(callback)));
  else if (callback)
    callback();
}

void OvoSwitch::PublicStaticProcess(IOvoSwitch& component) {
  Finish(component);
  if (QNApplication::Instance()) return;
  platform::LogWarning("非正常流程,现在启动QNApplication");
  platform::SceneObject::Create("QNApplication")->Add<QNApplication>();
}

void OvoSwitch::OnFrame() {
  if (QNApplication::IsInited) OnUpdate();
}

const std::string& OvoSwitch::ClassNameOf(const Component& component) {
  static std::unordered_map<const platform::Type*, std::string> names;
  const platform::Type* type = platform::FindType(component);
  const auto [known, isNew] = names.try_emplace(type);
  if (isNew && type) known->second = TolvekCore::Replace(type->FullName(), "::", ".");
  return known->second;
}

bool OvoSwitch::IsNamed(std::string_view fullName) const {
  return !fullName.empty() && ClassNameOf(*this) == fullName;
}

void OvoSwitch::SetOtherParma(std::string_view target, std::string_view stringData) {
  if (IsNamed(target)) ImportData(stringData);
}

void OvoSwitch::RemoveCall(std::string_view className) {
  if (IsNamed(className)) OnRemoved();
}

DESCRIBE(OvoSwitch, platform::Component) {
  INTERFACES(IOvoSwitch);
  METHODS(ExportData, ImportData, SetOtherParma, RemoveCall, OnAwake, WaitConditionWhenDo);
}

}  // namespace TolvekAmbrel::App
