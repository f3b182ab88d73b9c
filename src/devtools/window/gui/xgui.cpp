/*
 * Holds the settings and listeners that controls share during an event, and passes plain controls
 * on to platform::Gui. InitWindow comes first: it restores the layout defaults, drops what an
 * earlier event left on the stacks, then picks the skin. A Begin call saves a setting and replaces
 * it, and its End call puts the saved value back, so pairs must nest. Text fields and toggles run
 * through Notifying, which compares Changed and the value around the control and tells the
 * listeners before the new value reaches the caller.
 */
#include "devtools/window/gui/xgui.h"

#include <stdexcept>

#include "base/log.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Gui;

namespace {

// The values that one setting had before, innermost last.
template <class T>
class SavedStates {
 public:
  // Keeps a reference, so Begin and End write straight into the platform's own setting.
  explicit SavedStates(T& setting) : setting_(setting) {}
  void Begin(T value) { saved_.push_back(std::exchange(setting_, value)); }
  bool End() {  // false when none was saved
    if (saved_.empty()) return false;
    setting_ = saved_.back();
    saved_.pop_back();
    return true;
  }
  // Forgets the saved values without writing one back: the setting keeps whatever it holds now,
  // and an End that comes later finds nothing to restore.
  void Clear() { saved_.clear(); }

 private:
  T& setting_;
  std::vector<T> saved_;
};

// NotifyParent lets a notification go on to the listener outside this one. DataChanged records
// that this listener was reached, and EndDataWillChangeListerner returns it.
struct DataChangeListenerInfo {
  platform::Delegate<void()> Callback;
  bool NotifyParent = false, DataChanged = false;
};

// The single content that the TrTempContent overloads fill and return by reference, so a second
// call overwrites what the first one returned.
GuiContent tempContent;
SavedStates changedStack(Gui::changed), enabledStack(Gui::enabled);
SavedStates colorStack(Gui::color), backgroundColorStack(Gui::backgroundColor),
    contentColorStack(Gui::contentColor);
std::vector<DataChangeListenerInfo> dataWillChangeListeners;

// Runs a control, and notifies the listeners if it was the first to set Changed and returns another value.
template <class T, class Control>
auto Notifying(const T& value, Control control) {
  // Changed may still be set by an earlier control, and then this one doesn't notify.
  // BeginChangeCheck clears the flag, so a control inside a new check can notify again.
  const bool before = Gui::changed;
  auto result = control();
  // The caller still holds the old value at this point, so a listener can record the state before
  // the change.
  if (!before && Gui::changed && result != value) XGUI::NotifyDataWillChange();
  return result;
}

}  // namespace

// ---- the start of an event ----

void XGUI::InitWindow(Vec2 windowSize) {
  WindowSize = windowSize;
  LastControlRect = {0, 0, windowSize.x, 1};
  LabelWidth = 150;
  VerticalSpace = HorizontalSpace = 2;
  IndentLevel = 0;
  // Comes before CheckSkin, so the skin is chosen after the stacks are emptied and
  // OnResetGlobalState has run.
  ResetGlobalState();
  CheckSkin();
}

void XGUI::ResetGlobalState() {
  changedStack.Clear();
  Changed = false;
  dataWillChangeListeners.clear();
  enabledStack.Clear();
  colorStack.Clear();
  backgroundColorStack.Clear();
  contentColorStack.Clear();
  // Runs last, so the handler finds empty stacks and a cleared Changed.
  if (OnResetGlobalState) platform::Guarded(OnResetGlobalState);
}

// ---- skins ----

void XGUI::SetSkinType(SkinTarget value) {
  // The line height is set only when the skin really changes; CheckSkin can therefore run in each
  // event without undoing a height that was set by hand.
  if (std::exchange(skinType, value) == value) return;
  if (value == SkinTarget::Game) SingleLineHeight = 21;
  if (value == SkinTarget::Dark) SingleLineHeight = 16;
}

void XGUI::CheckSkin() {
  // Mode 0, or a host that gave no GetSkinTarget, means the game's skin.
  SetSkinType(SkinMode && GetSkinTarget ? GetSkinTarget(SkinMode) : SkinTarget::Game);
}

void XGUI::InitGameSkinStyles() {
  static constexpr struct {
    const char *name, *pictures;
    platform::GuiSides border, margin;
  } kButtons[] = {{"Buttonleft", "button.left.btn left", {5, 2, 3, 4}, {6, 0, 3, 3}},
                  {"Buttonmid", "button.mid.btn mid", {3, 3, 3, 4}, {0, 0, 3, 3}},
                  {"Buttonright", "button.right.btn right", {2, 5, 3, 4}, {0, 4, 3, 3}}};

  // The marker is a style inside the skin itself, not a static flag, so another skin object gets
  // its own button styles when this is called for it.
  if (Skin->Find("initFlagStyle")) return;
  Skin->customStyles.push_back(platform::Make<GuiStyle>(platform::GuiStyleValues{.name = "initFlagStyle"}));
  for (const auto& button : kButtons) {
    const auto picture = [&](const char* state) {
      // The state is put between the name and the extension: "button.left.btn left" with " on"
      // gives "button.left.btn left on.png".
      return XGUIUtility::GetBuiltinBackground(std::string(button.pictures) + state + ".png");
    };
    Skin->customStyles.push_back(StyleLike(*Skin->label, [&](GuiStyle& style) {
      style.name = button.name;
      style.alignment = platform::TextAnchor::MiddleCenter;
      style.border = button.border;
      style.padding = {6, 6, 2, 3};
      style.margin = button.margin;
      style.normal.background = picture("");
      style.onActive.background = picture(" onact");
      style.onFocused.background = picture(" on focus");
      style.onNormal.background = picture(" on");
    }));
  }
}

// ---- contents ----

const GuiContent& Caption::Content() const {
  // A ready content wins over an image, and an image over text. The last two go through the shared
  // temporary content, so use the result before another caption is turned into a content.
  if (content_) return *content_;
  return image_ ? XGUI::TrTempContent(*image_) : XGUI::TrTempContent(text_);
}

const GuiContent& XGUI::TrTempContent(std::string_view text, std::string_view tooltip, const Image& icon) {
  // Text, tooltip and image are all overwritten, so nothing of the previous caption shows through.
  tempContent.text = text;
  tempContent.tooltip = tooltip;
  tempContent.image = icon;
  return tempContent;
}
const GuiContent& XGUI::TrTempContent(std::string_view text, const Image& icon) {
  return TrTempContent(text, {}, icon);
}
const GuiContent& XGUI::TrTempContent(const Image& icon, std::string_view tooltip) {
  return TrTempContent({}, tooltip, icon);
}

std::vector<GuiContent> XGUI::TrTempContents(std::span<const std::string> texts,
                                             std::span<const std::string> tooltips) {
  // Checked before a content is made. Surplus tooltips are ignored: three texts with four tooltips
  // pass, three with two throw.
  if (tooltips.size() < texts.size()) throw std::out_of_range("a text has no tooltip");
  std::vector<GuiContent> contents = TrTempContents(texts);
  for (std::size_t i = 0; i < contents.size(); ++i) contents[i].tooltip = tooltips[i];
  return contents;
}

// ---- plain controls ----

namespace {

// Only a repaint needs what a control shows; the other events are spared the copy.
const GuiContent& Shown(const Caption& content) {
  // Outside a repaint the control receives whatever text the last caption left behind, so nothing
  // may depend on the content then.
  return Gui::Event().type == GuiEvent::Repaint ? content.Content() : tempContent;
}

}  // namespace

bool XGUI::Button(const Area& position, Caption content, OptionalStyle style) {
  return Gui::Button(position, Shown(content), style.Get());
}

void XGUI::Label(const Area& position, Caption content, OptionalStyle style) {
  Gui::Label(position, Shown(content), style.Get());
}

void XGUI::Box(const Area& position, Caption content, OptionalStyle style) {
  Gui::Box(position, Shown(content), &style.Or(Skin->label));
}

void XGUI::DrawTexture(const Area& position, const Image& image, platform::ScaleToFit scaleMode,
                       bool alphaBlend, float imageAspect) {
  Gui::DrawTexture(position, image, scaleMode, alphaBlend, imageAspect);
}

void XGUI::DrawTextureWithTexCoords(const Area& position, const Image& image, const Area& texCoords,
                                    bool alphaBlend) {
  Gui::DrawTextureWithTexCoords(position, image, texCoords, alphaBlend);
}

std::string XGUI::TextArea(const Area& position, std::string_view text, int maxLength, OptionalStyle style) {
  return Notifying(text, [&] { return Gui::TextArea(position, text, maxLength, style.Get()); });
}

std::string XGUI::Text(const Area& position, std::string_view text, int maxLength, OptionalStyle style) {
  return Notifying(text, [&] { return Gui::TextField(position, text, maxLength, style.Get()); });
}

bool XGUI::Toggle(const Area& position, Caption content, bool value, OptionalStyle style) {
  return Notifying(value, [&] { return Gui::Toggle(position, value, Shown(content), style.Get()); });
}

int XGUI::Toolbar(const Area& position, int selected, std::span<const GuiContent> contents,
                  OptionalStyle style) {
  // Goes straight to the platform, without Notifying: a new selection doesn't reach the data
  // listeners. The same holds for SelectionGrid.
  return Gui::Toolbar(position, selected, contents, style.Get());
}

int XGUI::SelectionGrid(const Area& position, int selected, std::span<const GuiContent> contents, int xCount,
                        OptionalStyle style) {
  return Gui::SelectionGrid(position, selected, contents, xCount, style.Get());
}

// ---- saved states ----

void XGUI::BeginChangeCheck() { changedStack.Begin(false); }

bool XGUI::EndChangeCheck() {
  // Read before End, which overwrites Changed with the saved outer value.
  const bool inside = Changed;
  if (!changedStack.End()) platform::LogError("Change stack is empty, did you call BeginChangeCheck first?");
  // Passes an inner change outwards and keeps an earlier outer one. With false outside and true
  // inside, both end up true; with true outside and false inside, Changed is true again but the
  // result is false.
  Changed |= inside;
  return inside;
}

// Combined with the present state, so an inner group with `disabled` false can't enable controls
// inside a disabled outer group.
void XGUI::BeginDisabledGroup(bool disabled) { enabledStack.Begin(Enabled && !disabled); }
// An End without a saved value does nothing, which also covers a group whose stack was cleared by
// ResetGlobalState in between.
void XGUI::EndDisabledGroup() { enabledStack.End(); }
void XGUI::BeginColor(platform::Color color) { colorStack.Begin(color); }
void XGUI::EndColor() { colorStack.End(); }
void XGUI::BeginBackgroundColor(platform::Color color) { backgroundColorStack.Begin(color); }
void XGUI::EndBackgroundColor() { backgroundColorStack.End(); }
void XGUI::BeginContentColor(platform::Color color) { contentColorStack.Begin(color); }
void XGUI::EndContentColor() { contentColorStack.End(); }

// ---- listeners ----

void XGUI::BeginDataWillChangeListerner(platform::Delegate<void()> callBack, bool notifyParent) {
  // Refused here, at the faulty call, rather than ignored later when a change is reported.
  if (!callBack) throw std::invalid_argument("missing argument: callBack");
  dataWillChangeListeners.push_back({std::move(callBack), notifyParent});
}

bool XGUI::EndDataWillChangeListerner() {
  if (dataWillChangeListeners.empty()) {
    platform::LogError("Data will change stack is empty, did you call BeginDataChangedCheck first?");
    return false;
  }
  // Read before the entry is popped.
  const bool told = dataWillChangeListeners.back().DataChanged;
  dataWillChangeListeners.pop_back();
  return told;
}

void XGUI::NotifyDataWillChange() {
  // A callback may open or close listeners, or reset them all.
  for (std::size_t i = dataWillChangeListeners.size(); i-- > 0 && i < dataWillChangeListeners.size();) {
    // Set before the callback, because afterwards the entry may be gone or the vector moved.
    dataWillChangeListeners[i].DataChanged = true;
    // A copy, since a callback that opens a listener can reallocate the vector, and one that
    // closes it destroys the delegate that is running. Listeners opened meanwhile aren't called,
    // as the index only goes down.
    const DataChangeListenerInfo listener = dataWillChangeListeners[i];
    if (listener.Callback) platform::Guarded(listener.Callback);
    if (!listener.NotifyParent) return;
  }
}

}  // namespace Engine::Ambrel::GUIExtensions
