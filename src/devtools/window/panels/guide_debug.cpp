/*
 * Runs the tutorial guides by calling script functions looked up by path, and edits the network
 * receive delay. On each draw the action loads the script module, asks it whether the guides can
 * be controlled, and shows either the controls or a notice. Every lookup passes one gate, so a
 * missing environment, a stopped manager or a failed load gives an empty result. The panel must be
 * entered before it is drawn, since entering creates the action that drawing uses.
 */
#include "devtools/window/panels/guide_debug.h"

#include <fmt/format.h>

#include "application/script/lumo_manager.h"
#include "base/any.h"
#include "base/log.h"
#include "devtools/window/gui/xgui_layout.h"
#include "devtools/window/panels/parts.h"
#include "net/game_net_base.h"

namespace Engine::Ambrel::DebugGUI {

using namespace GUIExtensions;
using platform::Any;

namespace {

constexpr LayoutOption kNarrow = LayoutOption::Width(100), kWide = LayoutOption::Width(200);

// The script that loads the module, once it has failed: it isn't tried again, and the module has no
// functions. A restart of the scripts empties this, as the next ones may have the module.
platform::Delegate<void()> failed;

// The environment is tested first, so the manager is asked only when it exists.
bool MayAsk() { return FindLuaEnv() && !LumoManager::Instance()->IsStopped() && !failed; }

void RequireModule() {
  if (!MayAsk()) return;
  // Lua's require returns a loaded module at once, so running this on every draw does not load it
  // again.
  const auto load =
      platform::CompileScript(fmt::format("require('{0}')", GuideDebug::debugGuideLuaPath), "chunk");
  if (!platform::Guarded(load)) failed = load;
}

template <class Signature>
platform::Delegate<Signature> Find(std::string_view path) {
  return MayAsk() ? platform::FindScript<Signature>(path) : nullptr;
}

template <class... Arguments>
Any Call(std::string_view path, Arguments... arguments) {  // empty when there is no such function
  // The types of the arguments form the signature: a bool argument looks for Any(bool), an id for
  // Any(std::int64_t).
  const auto function = Find<Any(Arguments...)>(path);
  return function ? function(arguments...) : Any();
}

bool CanGuideControl() {
  try {
    const Any answer = Call("DebugGuide.CanGuideControl");
    // The type is tested before the value is read, so an empty or non-bool answer means no, as
    // does a script error.
    return answer.As<const bool>() && answer.Get<bool>();
  } catch (const std::exception&) {
    return false;
  }
}

std::int64_t DrawIdField(std::int64_t id) {
  return XGUILayout::LongField("", id, {}, {FittingWidth(300, 300)});
}

void DrawIdRow(std::string_view label, const GuideDebugAction::DrawId& hook, std::int64_t& id) {
  const XGUILayout::HorizontalScope row;
  XGUILayout::Box(label, {kNarrow});
  // The id goes through the hook first, so the plain field starts from the hook's result and has
  // the last word.
  if (hook) id = hook(id);
  id = DrawIdField(id);
}

}  // namespace

void GuideDebugAction::OnEnable() { recvNetDelay = GameNetBase::recvNetDelay; }

void GuideDebugAction::DrawToolBar() {
  if (!FindLuaEnv()) return;
  RequireModule();
  const bool control = CanGuideControl();
  if (control && RepaintAction) RepaintAction();
  DrawDelay();
  std::int64_t step = 0;
  if (control) {
    if (const Any current = Call("DebugGuide.GetCurrentGuideStep")) step = current.Get<std::int64_t>();
    XGUILayout::Label(fmt::format("当前引导步骤:{0}", step), {}, {kWide});
    followOperateGuide = XGUILayout::Toggle("跟随游戏内引导", followOperateGuide);
  }
  isAuto = XGUILayout::Toggle("自动引导", isAuto, {}, {kNarrow});
  if (isAuto != IsEditorGuideAutoRuning) Call("DebugGuide.SetEditorGuideAutoRuning", isAuto);
  // Set before the row is drawn, so the field shows the followed step: at step 7 a typed start id
  // is replaced by 7.
  if (followOperateGuide) guidStartID = step;
  DrawIdRow("开始步骤:", DrawGuidStartIDAction, guidStartID);
  DrawIdRow("结束步骤:", DrawGuidEndIDAction, guidEndID);
  control ? DrawControl() : XGUILayout::Label("引导Window未运行！等待引导Window启动。");
}

void GuideDebugAction::DrawDelay() {
  const XGUILayout::HorizontalScope row;
  XGUILayout::Box("网络接收延迟:", {kNarrow});
  XGUI::BeginChangeCheck();
  recvNetDelay = XGUILayout::FloatField("", recvNetDelay);
  // Without an edit nothing is written, so drawing alone does not overwrite the delay in force.
  if (!XGUI::EndChangeCheck()) return;
  GameNetBase::recvNetDelay = recvNetDelay;
  if (recvNetDelay <= 0) GameNetBase::TryRecvNetData();
}

void GuideDebugAction::DrawControl() {
  static const GuiContent content[] = {"0.1", "0.5", "1"};
  constexpr float FreamTime[] = {.1f, .5f, 1};
  // Find tells a missing function from an empty answer: the first leaves the flag as it was, the
  // second clears it.
  if (const auto isRuning = Find<Any()>("DebugGuide.IsEditorGuideRuning")) {
    const Any answer = isRuning();
    IsEditorGuideRuning = answer && answer.Get<bool>();
  }
  tabIndex = XGUILayout::Toolbar(tabIndex, content, {}, {kWide});
  // The labels and the times share an index and must keep the same order: tab 1 reads "0.5" and
  // gives .5.
  guidFreamTime = FreamTime[tabIndex];
  if (XGUILayout::Button(IsEditorGuideRuning ? "关闭这个引导" : "开启这个引导", {}, {kWide}))
    IsEditorGuideRuning ? void(Call("DebugGuide.StopEditorGuide")) : StartGuide();
  if (XGUILayout::Button("重置引导", {}, {kWide})) ResetGuide();
  DrawIdRow("触发引导结束id:", DrawEndTriggerIDAction, endTriggerID);
  if (XGUILayout::Button("确定关闭触发引导", {}, {kWide})) Call("DebugGuide.EndTriggerGuide", endTriggerID);
}

void GuideDebugAction::StartGuide() const {
  const auto start = Find<void(std::int64_t, std::int64_t, bool, float)>("DebugGuide.StartEditorGuide");
  platform::LogInfo("StartEditorGuideFunc" + FactText(bool(start)).text);
  if (start) start(guidStartID, guidEndID, isAuto, guidFreamTime);
}

// Can be called without a draw before it, so it loads the module itself.
void GuideDebugAction::ResetGuide() {
  if (!FindLuaEnv()) return;
  RequireModule();
  Call("DebugGuide.GuideReset");
  Call("DebugGuide.ResetTriggerGuide");
}

void GuideDebug::Init() {
  // A later entry keeps the action, and with it the ids already typed.
  if (guideDebugAction) return;
  GuideDebugAction& action = guideDebugAction.emplace();
  action.DrawGuidStartIDAction = action.DrawGuidEndIDAction = action.DrawEndTriggerIDAction = DrawIdField;
}

void GuideDebug::OnEnter() {
  Init();
  // Runs at every entry, so a delay changed while the panel was closed is shown.
  guideDebugAction->OnEnable();
}

void GuideDebug::OnDraw() {
  DebuggerPanel::OnDraw();
  // value() throws if the panel was never entered.
  guideDebugAction.value().DrawToolBar();
}

DESCRIBE(GuideDebug, DebuggerPanel) {}
DESCRIBE(GuideDebugSolution) { FIELDS(GuideStartID, GuideEndID, IsAuto, GuideFreamTime, FollowOPerateGuide); }
DESCRIBE(GuideDebugConfig, platform::SharedObject) { FIELDS(Solutions); }

}  // namespace Engine::Ambrel::DebugGUI
