/*
 * Takes the adapters through their life and routes direct commands to a bound handler or to the
 * Android activity. The state sits in one Registry: Register fills its list, and Init sorts the
 * list, enters each adapter by name and initialises it. Only then do Update, the application
 * events and Command get through. Command finds the native name in SDKDataBaseMap; answers return
 * through CommandCallBack to the manager that Init stored.
 */
#include "sdk/bridge/proxy.h"

#include <fmt/core.h>

#include <algorithm>
#include <map>

#include "application/launcher.h"
#include "application/utility/game_utility.h"
#include "base/log.h"
#include "base/methods.h"
#include "sdk/bridge/commands.h"
#include "sdk/bridge/sdk_manager.h"
#include "sdk/client/lasting.h"

using namespace platform;

namespace SDK {
namespace {

struct Registry {
  // The event is a static member of SDKProxy and would outlive the Registry, so its handlers are
  // dropped here.
  ~Registry() { SDKProxy::OnSDKProxyApplicationPauseEvent = nullptr; }

  bool isInitialized = false;
  std::map<std::string, SDKCommandBindHandler, std::less<>> handlerDict;
  Ref<SDKManager> sdk;
  std::vector<Shared<SDKAdapter>> mAdapterList;
  std::map<std::string_view, const Method*> mIOSMethodDic;  // SDKManager's methods that begin with "_"
  std::map<std::string, Shared<SDKAdapter>, std::less<>> mAdapterDic;  // by the name of their class
};
Registry& Own() { return VandSpace::Lasting<Registry>(); }

void EachAdapter(void (SDKAdapter::*operation)()) {
  const std::vector<Shared<SDKAdapter>>& adapters = Own().mAdapterList;
  for (std::size_t i = 0; i < adapters.size(); ++i) {
    // The index and the copied Shared let an operation register or clear adapters: the size is
    // read again on each round, and the running adapter stays alive.
    const Shared<SDKAdapter> adapter = adapters[i];
    (*adapter.*operation)();
  }
}

template <class F>
std::int64_t MillisecondsOf(F work) {
  const std::int64_t before = GameUtility::stopwatch().ElapsedMilliseconds();
  work();
  return GameUtility::stopwatch().ElapsedMilliseconds() - before;
}

void FindIosMethods() {
  for (const Method& method : MembersOf(TypeOf<SDKManager>()).methods)
    if (method.name[0] == '_') Own().mIOSMethodDic[method.name] = &method;
}

void SortAdapters() {
  // Ascending by weight, ties by Id: the pairs (5, 2), (1, 9), (5, 1) end as (1, 9), (5, 1), (5,
  // 2).
  std::ranges::sort(Own().mAdapterList, {},
                    [](const auto& adapter) { return std::pair(adapter->weight, adapter->Id()); });
}

}  // namespace

void SDKProxy::Register(Shared<SDKAdapter> adapter) {
  // Must come before the push_back, which moves the adapter away.
  SDKBrige::BindCommand(adapter);
  Own().mAdapterList.push_back(std::move(adapter));
}

void SDKProxy::Init(Ref<SDKManager> sdkHandler) {
  SDKAdapter::debug = Launcher::Exists() && Launcher::Instance()->isOpenDebugger;
  LogInfo(fmt::format("SDK 反射处理耗时：{}ms", MillisecondsOf(FindIosMethods)));
  // Stored before the adapters start, so that one can already call CommandCallBack from its Init.
  Own().sdk = sdkHandler;
  LogInfo(fmt::format("SDK 排序耗时：{}ms", MillisecondsOf(SortAdapters)));
  // Walks a copy, because an adapter's Init may register another one and so reallocate the list.
  // An adapter added that way is neither initialised nor entered by name here.
  for (const Shared<SDKAdapter>& adapter : std::vector(Own().mAdapterList)) {
    const std::string name = adapter->Name();
    // Entered before its Init runs, so an adapter can look up itself and those sorted before it,
    // but not yet the later ones. Of two with the same name the later one stays.
    Own().mAdapterDic[name] = adapter;
    LogInfo("Sdk开始初始化: " + name);
    LogInfo(fmt::format("Sdk完成初始化: {} 耗时: {}/ms", name, MillisecondsOf([&] { adapter->Init(); })));
  }
  // Set last: a Command sent from an adapter's Init is still refused.
  Own().isInitialized = true;
}

void SDKProxy::Shutdown() {
  EachAdapter(&SDKAdapter::Shutdown);
  Own().mAdapterList.clear();
}

void SDKProxy::Update() {
  if (Own().isInitialized) EachAdapter(&SDKAdapter::Update);
}

void SDKProxy::OnApplication() {
  if (Own().isInitialized) EachAdapter(&SDKAdapter::OnApplication);
}

void SDKProxy::OnApplicationPause(bool paused) {
  if (Own().isInitialized && OnSDKProxyApplicationPauseEvent) OnSDKProxyApplicationPauseEvent(paused);
}

std::string SDKProxy::Command(int cmd, std::span<const JavaValue> parameters) {
  static constexpr char kRefused[] = R"({"ret":"false"})", kDone[] = R"({"ret":"true"})";
  const std::string_view name = SDKDataBaseMap::GetCSProtoNameByNum(cmd);
  if (!Own().isInitialized || name.empty()) return kRefused;
  if (const auto bound = Own().handlerDict.find(name); bound != Own().handlerDict.end())
    return bound->second(name, {parameters.begin(), parameters.end()});
  // A Java method name can't contain a dot, so a dotted name can be served by a bound handler but
  // not by the activity.
  if (name.find('.') != name.npos) return kRefused;
  CurrentActivity().Peer().Call(name, parameters);
  return kDone;
}

void SDKProxy::BindCommand(std::string_view name, SDKCommandBindHandler handler) {
  if (Own().handlerDict.emplace(name, std::move(handler)).second) return;
  LogError(fmt::format("SDKProxy BindCommand have same name : {}", name));
}

void SDKProxy::CommandCallBack(std::string_view code, const Text& data) {
  Own().sdk->OnGetMessage(code, data);
}

SDKAdapter* SDKProxy::GetSDKAdapterByType(const std::type_info& type) {
  // Finds the adapter only if ClassName gives the same text as the adapter's Name(), which Init
  // used as the key.
  return GetSDKAdapterByName(SDKAdapter::ClassName(type));
}

SDKAdapter* SDKProxy::GetSDKAdapterByName(std::string_view typeName) {
  const auto found = Own().mAdapterDic.find(typeName);
  return found == Own().mAdapterDic.end() ? nullptr : found->second.Get();
}

}  // namespace SDK
