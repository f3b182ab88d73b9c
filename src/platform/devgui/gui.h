// The controls of immediate windows, for calls within OnGui: each shows itself, takes part in the event and
// returns its new value. There are no objects to keep: what must last from one event to the next is found by
// control ids, which are given out in calling order. So a window makes the same calls in every event of a
// frame.
#pragma once

#include <memory>
#include <span>
#include <typeinfo>

#include "platform/devgui/gui_style.h"
#include "platform/devgui/gui_view.h"

namespace platform {

enum class GuiFocus : std::uint8_t { Passive, Keyboard };
enum class ScaleToFit : std::uint8_t { Stretch, Crop, Fit };

// The current event, and the common controls at given places. Without a style they take their skin's.
class Gui {
 public:
  static GuiEvent& Event();

  // ---- state of the current event; each begins with the values given here ----
  static bool changed;  // a control's value has changed
  static bool enabled;
  static Color color, backgroundColor, contentColor;  // multiply what is drawn
  static Shared<GuiSkin> skin;
  static const Matrix& Transform();  // of the whole window; z is not used
  static void SetTransform(const Matrix& transform);

  // ---- controls ----
  // The same sequence of calls gives the same ids in every event. An id whose control has changed its kind
  // (`hint`) loses the pointer and the keys.
  static int ControlId(GuiFocus focus, int hint = 0);
  static int hotControl;  // has caught the pointer; 0: none
  static int keyboardControl;
  // The current event for this control: Ignored when another one has caught the pointer or the keys.
  static GuiEvent::Type TypeFor(int control);

  // A control's state of type T, made on first use. It replaces a state of another type, which lives until
  // the next layout.
  template <class T>
  static T& StateOf(int control) {
    if (T* known = FindState<T>(control)) return *known;
    auto made = std::make_shared<T>();
    Keep(control, typeid(T), made);
    return *made;
  }
  template <class T>
  static T* FindState(int control) {  // null when there is none of this type
    return static_cast<T*>(Find(control, typeid(T)));
  }

  static void Label(const Area& place, const GuiContent& content, const GuiStyle* style = nullptr);
  static void Box(const Area& place, const GuiContent& content, const GuiStyle* style = nullptr);
  // `aspect`: width by height; 0 for the texture's own.
  static void DrawTexture(const Area& place, const Shared<Texture>& texture,
                          ScaleToFit mode = ScaleToFit::Stretch, bool blend = true, float aspect = 0);
  static void DrawTextureWithTexCoords(const Area& place, const Shared<Texture>& texture, const Area& part,
                                       bool blend = true);
  static bool Button(const Area& place, const GuiContent& content, const GuiStyle* style = nullptr);
  static bool Toggle(const Area& place, bool value, const GuiContent& content,
                     const GuiStyle* style = nullptr);
  static int Toolbar(const Area& place, int selected, std::span<const GuiContent> contents,
                     const GuiStyle* style = nullptr);
  static int SelectionGrid(const Area& place, int selected, std::span<const GuiContent> contents, int columns,
                           const GuiStyle* style = nullptr);

  // ---- text ----
  static std::string TextField(const Area& place, std::string_view text, int maxLength = -1,
                               const GuiStyle* style = nullptr);
  static std::string TextArea(const Area& place, std::string_view text, int maxLength = -1,
                              const GuiStyle* style = nullptr);
  struct TextOptions {
    bool multiline = false;
    int maxLength = -1;  // in UTF-16 units; below 1: any
    char16_t mask = 0;  // shown in place of every character
  };
  // The routine behind all fields: edits the text in place and says so in `changed`.
  static void EditText(const Area& place, int control, std::string& text, const TextOptions& options,
                       const GuiStyle& style);

  // ---- scroll views ----
  // Shows the part of `content` that begins at `scroll`. Until EndScrollView, positions count from the corner
  // of `content`. Bars appear where they are needed; with GuiStyle::Empty(), never. Returns the new scroll
  // position.
  static Vec2 BeginScrollView(const Area& place, Vec2 scroll, const Area& content,
                              const GuiStyle* horizontalBar = nullptr, const GuiStyle* verticalBar = nullptr);
  static void EndScrollView();

  [[noreturn]] static void Exit() { throw GuiExit(); }

 private:
  static void* Find(int control, const std::type_info& type);
  static void Keep(int control, const std::type_info& type, std::shared_ptr<void> state);
};

}  // namespace platform
