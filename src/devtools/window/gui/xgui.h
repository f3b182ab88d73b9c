// The toolkit's controls at given places, and the state that they share. Each call draws one control in the
// current event of a GuiView and returns its new value; XGUILayout has a twin of each that finds the place.
// A window calls InitWindow first in every event, and makes the same calls in all events of a frame.
// Without a style a control takes its skin's. y grows down.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/any.h"
#include "devtools/window/gui/gui_types.h"

namespace Engine::Ambrel::GUIExtensions {

enum class SkinTarget : std::int32_t { Dark, Light, Game };  // the first two are looks of an editor's window

// Calls `End` once: at the end of the block, or when it is disposed before.
template <void (*End)()>
class GUIScope {
 public:
  GUIScope(const GUIScope&) = delete;
  void Dispose() {
    if (!std::exchange(disposed, true)) End();
  }

 protected:
  GUIScope() = default;
  ~GUIScope() = default;
  bool disposed = false;
};

class XGUI {
 public:
  using Image = platform::Shared<platform::Texture>;

  // ---- the state of an event ----
  static void InitWindow(Vec2 windowSize);
  static void ResetGlobalState();  // forgets the saved states and the listeners, and clears Changed
  static inline platform::Delegate<void()> OnResetGlobalState;

  static inline Vec2 WindowSize;
  static inline float SingleLineHeight = 16;  // follows the skin
  static inline float LabelWidth = 150;  // of the caption column of labelled fields
  static inline float VerticalSpace = 2, HorizontalSpace = 2;
  static inline int IndentLevel = 0;
  static inline Area LastControlRect;  // of the last GUIControl, laid-out control or group

  static constexpr bool& Changed = platform::Gui::changed;
  static constexpr bool& Enabled = platform::Gui::enabled;
  static constexpr platform::Color& Color = platform::Gui::color;
  static constexpr platform::Color& BackgroundColor = platform::Gui::backgroundColor;
  static constexpr platform::Color& ContentColor = platform::Gui::contentColor;
  static const platform::Matrix& Matrix() { return platform::Gui::Transform(); }
  static void SetMatrix(const platform::Matrix& matrix) { platform::Gui::SetTransform(matrix); }

  // ---- skins ----
  static constexpr platform::Shared<platform::GuiSkin>& Skin = platform::Gui::skin;
  static SkinTarget SkinType() { return skinType; }
  static void SetSkinType(SkinTarget value);
  static void CheckSkin();
  // For hosts outside the game: their mode, which is 0 in the game, and the skin for a mode.
  static inline int SkinMode = 0;
  static inline platform::Delegate<SkinTarget(int)> GetSkinTarget;
  static void InitGameSkinStyles();  // adds "Buttonleft", "Buttonmid" and "Buttonright" to the skin, once

  // ---- contents ----
  // These return the one temporary content, which is valid until the next such call.
  static const GuiContent& TrTempContent(std::string_view text, const Image& icon = {});
  static const GuiContent& TrTempContent(std::string_view text, std::string_view tooltip, const Image& icon);
  static const GuiContent& TrTempContent(const Image& icon, std::string_view tooltip = {});
  // New contents of a list of texts or of images.
  template <class List>
  static std::vector<GuiContent> TrTempContents(const List& captions) {
    return {std::begin(captions), std::end(captions)};
  }
  static std::vector<GuiContent> TrTempContents(std::span<const std::string> texts,
                                                std::span<const std::string> tooltips);
  static bool IsEmpty(Caption content) { return content.IsEmpty(); }

  // ---- plain controls ----
  static bool Button(const Area& position, Caption content, OptionalStyle style = {});
  static void Label(const Area& position, Caption content, OptionalStyle style = {});
  static void Box(const Area& position, Caption content, OptionalStyle style = {});  // by default as a label
  static void DrawTexture(const Area& position, const Image& image,
                          platform::ScaleToFit scaleMode = platform::ScaleToFit::Stretch,
                          bool alphaBlend = true, float imageAspect = 0);
  static void DrawTextureWithTexCoords(const Area& position, const Image& image, const Area& texCoords,
                                       bool alphaBlend = true);
  static std::string TextArea(const Area& position, std::string_view text, int maxLength = -1,
                              OptionalStyle style = {});
  static std::string Text(const Area& position, std::string_view text, int maxLength = -1,
                          OptionalStyle style = {});
  static bool Toggle(const Area& position, Caption content, bool value, OptionalStyle style = {});
  static int Toolbar(const Area& position, int selected, std::span<const GuiContent> contents,
                     OptionalStyle style = {});
  static int SelectionGrid(const Area& position, int selected, std::span<const GuiContent> contents,
                           int xCount, OptionalStyle style = {});

  // ---- labelled fields: indented, with the label in a column of LabelWidth unless it is empty ----
  static Area IndentedRect(const Area& source);
  // These three always look as the skin says.
  static void LabelField(const Area& position, Caption label, Caption value);
  static std::string TextField(const Area& position, Caption label, std::string_view value);
  static bool ToggleField(const Area& position, Caption label, bool value);
  // ByteField and ShotField keep the low bits of the number typed.
  static std::uint8_t ByteField(const Area& position, Caption label, std::uint8_t value,
                                OptionalStyle style = {});
  static std::int16_t ShotField(const Area& position, Caption label, std::int16_t value,
                                OptionalStyle style = {});
  static int IntField(const Area& position, Caption label, int value, OptionalStyle style = {});
  static std::int64_t LongField(const Area& position, Caption label, std::int64_t value,
                                OptionalStyle style = {});
  static float FloatField(const Area& position, Caption label, float value, OptionalStyle style = {});
  static double DoubleField(const Area& position, Caption label, double value, OptionalStyle style = {});
  static Vec2 Vector2Field(const Area& position, Caption label, Vec2 value, OptionalStyle style = {});
  static platform::Vec3 Vector3Field(const Area& position, Caption label, platform::Vec3 value,
                                     OptionalStyle style = {});
  // These take two rows, unless `wideMode` is set or `position` isn't high enough.
  static platform::Vec4 Vector4Field(const Area& position, Caption label, platform::Vec4 value, bool wideMode,
                                     OptionalStyle style = {});
  static Area RectField(const Area& position, Caption label, Area value, bool wideMode,
                        OptionalStyle style = {});
  // The field for `type`: int, bool, float, string, vector or rectangle. Throws for any other type, and when
  // the value is of another type. Draws nothing for a null `type`.
  static platform::Any ObjectField(const Area& position, Caption label, const platform::Any& value,
                                   const platform::Type* type, OptionalStyle style = {});
  static platform::Any ObjectField(const Area& position, Caption label, const platform::Any& value,
                                   OptionalStyle style = {});

  // ---- editing ----
  // Edits the content's text in place and sets Changed. With `secureText`, that string is edited, and the
  // content gets as many mask characters.
  static void DoTextField(const Area& position, int id, GuiContent& content, bool multiline, int maxLength,
                          const GuiStyle& style, std::string* secureText = nullptr, char16_t maskChar = 0);
  // For int, int64, float and double. A key that makes the text no number is undone; an empty field is 0.
  template <class Number>
  static Number DoEditValue(const Area& rect, Number value, OptionalStyle style = {});

  // ---- saved states; they nest ----
  static void BeginChangeCheck();
  static bool EndChangeCheck();  // whether a control changed its value since; outer checks see that too
  static void BeginDisabledGroup(bool disabled);
  static void EndDisabledGroup();
  static void BeginColor(platform::Color color);
  static void EndColor();
  static void BeginBackgroundColor(platform::Color color);
  static void EndBackgroundColor();
  static void BeginContentColor(platform::Color color);
  static void EndContentColor();

  struct DisabledScope : GUIScope<EndDisabledGroup> {
    explicit DisabledScope(bool disabled) { BeginDisabledGroup(disabled); }
    ~DisabledScope() { Dispose(); }
  };

  // ---- listeners: called, innermost first, before a field or a toggle returns a new value ----
  static void BeginDataWillChangeListerner(platform::Delegate<void()> callBack, bool notifyParent = true);
  static bool EndDataWillChangeListerner();  // whether the listener was called
  static void NotifyDataWillChange();

 private:
  static inline SkinTarget skinType = SkinTarget::Dark;
};

}  // namespace Engine::Ambrel::GUIExtensions
