// XGUI's labelled fields, and the number editor behind most of them.
#include <optional>
#include <stdexcept>
#include <typeinfo>

#include "core/text.h"
#include "devtools/window/gui/xgui.h"
#include "devtools/window/gui/xgui_utility.h"

namespace Engine::Ambrel::GUIExtensions {

using platform::Any;
using platform::TypeOf;
using platform::Vec3;
using platform::Vec4;

// ---- editing ----

namespace {

// One string serves the number fields together, because one control at a time has the keyboard
// focus. It keeps the text as typed, which may differ from the value's own text.
std::string currentEditingString;  // of the number field with the keyboard focus
GuiContent editTextContent;

// Empty text counts as 0, and text that is no number gives nullopt. For float and double "1,234.5"
// is read as 1234.5; for whole numbers the comma stays in the text that ParseNumber gets.
template <class Number>
std::optional<Number> Parse(std::string text) {
  if (text.empty()) return Number{};
  if constexpr (std::is_floating_point_v<Number>) std::erase(text, ',');  // thousands separators
  return TolvekCore::ParseNumber<Number>(text);
}

// Returns a field's value after its text was changed to `typed`; sets the text that it shows from now on.
template <class Number>
Number Accept(std::string typed, Number value) {
  const std::optional<Number> candidate = Parse<Number>(typed);
  if (!candidate) {
    // The rejected key is undone by writing the old value out afresh, so the field shows the
    // value's plain text again.
    currentEditingString = TolvekCore::ToText(value);
    return value;
  }
  const bool same = *candidate == value;
  // Text that means the same value stays as typed: with 1.5, typing "1.50" keeps "1.50". An
  // emptied field stays empty although its value becomes 0, so that a new number can be typed.
  // Otherwise the text becomes that of the new value.
  currentEditingString = same || typed.empty() ? std::move(typed) : TolvekCore::ToText(*candidate);
  if (same) return value;
  // Told before the return, while the caller still has the old value.
  XGUI::NotifyDataWillChange();
  return *candidate;
}

}  // namespace

void XGUI::DoTextField(const Area& position, int id, GuiContent& content, bool multiline, int maxLength,
                       const GuiStyle& style, std::string* secureText, char16_t maskChar) {
  // With secureText the platform edits the real string, and the mask is just for what it shows.
  platform::Gui::EditText(position, id, secureText ? *secureText : content.text,
                          {.multiline = multiline, .maxLength = maxLength, .mask = maskChar}, style);
  // One mask character for each UTF-16 unit, so a character that needs two units gets two. The
  // content never receives the real text.
  if (secureText)
    content.text = platform::ToUtf8(std::u16string(platform::Utf16Length(*secureText), maskChar));
}

template <class Number>
Number XGUI::DoEditValue(const Area& rect, Number value, OptionalStyle style) {
  // Taken in each event, focused or not, so that the controls after it keep the same ids through a
  // frame.
  const int id = XGUIUtility::GetControlID(platform::GuiFocus::Keyboard);
  // Both are read before the editor runs, since DoTextField may change the focus and set Changed.
  const bool hadFocus = XGUIUtility::KeyboardControl == id, changedBefore = Changed;
  // The buffer is shared by the number fields and refilled on each call, so it carries nothing
  // from one field to the next.
  std::string& text = editTextContent.text;
  text.clear();
  // A focused field shows the string being edited, and a value changed from elsewhere doesn't
  // appear until the focus leaves. Other fields show the value.
  hadFocus ? void(text = currentEditingString) : TolvekCore::AppendText(text, value);
  DoTextField(rect, id, editTextContent, false, -1, style.Or(Skin->textField));
  // The text is parsed only when Changed went from false to true during this call; otherwise the
  // value comes back untouched.
  if (hadFocus) return !changedBefore && Changed ? Accept(text, value) : value;
  // The field gained the focus in this event: its text becomes the starting point for the next
  // one, in place of what another field left there.
  if (XGUIUtility::KeyboardControl == id) currentEditingString = text;
  return value;
}
// The template's body is in this file, so other files can use it just for the four types
// instantiated here.
template int XGUI::DoEditValue(const Area&, int, OptionalStyle);
template std::int64_t XGUI::DoEditValue(const Area&, std::int64_t, OptionalStyle);
template float XGUI::DoEditValue(const Area&, float, OptionalStyle);
template double XGUI::DoEditValue(const Area&, double, OptionalStyle);

// ---- single values ----

namespace {

// Draws the label and returns the place of the value.
Area LabelColumn(const Area& position, Caption label) {
  // With indent level 1, a label width of 150 and a place from x 0 to 300, the label takes 15 to
  // 165 and the value 165 to 300. Without a label the value gets the whole of 15 to 300.
  const Area rect = XGUI::IndentedRect(position);
  if (label.IsEmpty()) return rect;
  const Area column{rect.x, rect.y, XGUI::LabelWidth, rect.height};
  XGUI::Label(column, label);
  return {column.MaxX(), rect.y, rect.MaxX() - column.MaxX(), rect.height};
}

}  // namespace

Area XGUI::IndentedRect(const Area& source) {
  // Each level moves the left edge by 15 and takes as much off the width, so the right edge stays
  // put.
  const auto indent = float(IndentLevel * 15);
  return {source.x + indent, source.y, source.width - indent, source.height};
}

void XGUI::LabelField(const Area& position, Caption label, Caption value) {
  // The label is drawn while the place is worked out, before the value's caption is turned into a
  // content; both may use the one temporary content.
  Label(LabelColumn(position, label), value);
}

std::string XGUI::TextField(const Area& position, Caption label, std::string_view value) {
  return Text(LabelColumn(position, label), value);
}

bool XGUI::ToggleField(const Area& position, Caption label, bool value) {
  return Toggle(LabelColumn(position, label), {}, value);
}

std::uint8_t XGUI::ByteField(const Area& position, Caption label, std::uint8_t value, OptionalStyle style) {
  // Typing 300 gives 44, and -1 gives 255.
  return std::uint8_t(IntField(position, label, value, style));
}

std::int16_t XGUI::ShotField(const Area& position, Caption label, std::int16_t value, OptionalStyle style) {
  // Typing 40000 gives -25536.
  return std::int16_t(IntField(position, label, value, style));
}

int XGUI::IntField(const Area& position, Caption label, int value, OptionalStyle style) {
  return DoEditValue(LabelColumn(position, label), value, style);
}

std::int64_t XGUI::LongField(const Area& position, Caption label, std::int64_t value, OptionalStyle style) {
  return DoEditValue(LabelColumn(position, label), value, style);
}

float XGUI::FloatField(const Area& position, Caption label, float value, OptionalStyle style) {
  return DoEditValue(LabelColumn(position, label), value, style);
}

double XGUI::DoubleField(const Area& position, Caption label, double value, OptionalStyle style) {
  return DoEditValue(LabelColumn(position, label), value, style);
}

// ---- vectors and rectangles ----

namespace {

// One component: where its letter stands in the cell, and where its editor begins.
struct Cell {
  // Offsets count from the cell's left edge: the letter Y stands from 2 to 13, and its editor
  // takes the rest from 13 on.
  const char* letter;
  float left, width, editor;
};
constexpr Cell kX{"X", 0, 13, 13}, kY{"Y", 2, 11, 13}, kZ{"Z", 2, 11, 13}, kW{"W", 2, 13, 15},
    kH{"H", 2, 13, 13};

// Refers to the calling field's own copy of the value, so EditComponents edits that copy in place.
// Use it within the call only.
struct Component {
  const Cell& cell;
  float& value;
};

void EditComponents(const Area& position, Caption label, std::initializer_list<Component> components,
                    bool wideMode, OptionalStyle style) {
  const Area rect = LabelColumn(position, label);
  const float line = XGUI::SingleLineHeight, step = line + XGUI::VerticalSpace;
  // Two rows need two lines and the space between them: with a line of 16 and a space of 2 that is
  // 34, so a height of 33 still gives one row.
  const bool oneRow = wideMode || rect.height < step + line;
  const int columns = oneRow ? int(components.size()) : 2;
  const float width = rect.width / float(columns), height = oneRow ? rect.height : line;
  for (int i = 0; const auto& [cell, value] : components) {
    // In two rows of two, component 2 has column 0 and row 1, below component 0.
    const float x = rect.x + float(i % columns) * width, y = rect.y + float(i / columns) * step;
    XGUI::Label({x + cell.left, y, cell.width, height}, cell.letter);
    // Every component runs its editor even after one has changed, so the number of control ids
    // taken stays the same.
    value = XGUI::DoEditValue({x + cell.editor, y, width - cell.editor, height}, value, style);
    ++i;
  }
}

template <class T>
const T& Unbox(const Any& value) {
  // Null when another type is inside, which becomes bad_cast instead of a converted value.
  const T* inside = value.As<const T>();
  if (!inside) throw std::bad_cast();
  return *inside;
}

}  // namespace

Vec2 XGUI::Vector2Field(const Area& position, Caption label, Vec2 value, OptionalStyle style) {
  EditComponents(position, label, {{kX, value.x}, {kY, value.y}}, true, style);
  return value;
}

Vec3 XGUI::Vector3Field(const Area& position, Caption label, Vec3 value, OptionalStyle style) {
  EditComponents(position, label, {{kX, value.x}, {kY, value.y}, {kZ, value.z}}, true, style);
  return value;
}

Vec4 XGUI::Vector4Field(const Area& position, Caption label, Vec4 value, bool wideMode, OptionalStyle style) {
  EditComponents(position, label, {{kX, value.x}, {kY, value.y}, {kZ, value.z}, {kW, value.w}}, wideMode,
                 style);
  return value;
}

Area XGUI::RectField(const Area& position, Caption label, Area value, bool wideMode, OptionalStyle style) {
  EditComponents(position, label, {{kX, value.x}, {kY, value.y}, {kW, value.width}, {kH, value.height}},
                 wideMode, style);
  return value;
}

// ---- any of them ----

Any XGUI::ObjectField(const Area& position, Caption label, const Any& value, const platform::Type* type,
                      OptionalStyle style) {
  // The result is empty here too, not the value that was passed in.
  if (!type) return {};
  // Types are compared by address, so `type` must be the object that TypeOf returns.
  if (type == &TypeOf<int>()) return IntField(position, label, Unbox<int>(value), style);
  if (type == &TypeOf<bool>()) return ToggleField(position, label, Unbox<bool>(value));
  if (type == &TypeOf<float>()) return FloatField(position, label, Unbox<float>(value), style);
  // The one type that accepts an empty value, and shows it as empty text.
  if (type == &TypeOf<std::string>())
    return TextField(position, label, value ? Unbox<std::string>(value) : "");
  if (type == &TypeOf<Vec2>()) return Vector2Field(position, label, Unbox<Vec2>(value));
  if (type == &TypeOf<Vec3>()) return Vector3Field(position, label, Unbox<Vec3>(value));
  if (type == &TypeOf<Vec4>()) return Vector4Field(position, label, Unbox<Vec4>(value), false);
  if (type == &TypeOf<Area>()) return RectField(position, label, Unbox<Area>(value), false);
  throw std::logic_error(std::string(type->FullName()));
}

Any XGUI::ObjectField(const Area& position, Caption label, const Any& value, OptionalStyle style) {
  return ObjectField(position, label, value, value.GetType(), style);
}

}  // namespace Engine::Ambrel::GUIExtensions
