// Attributes that tell an editor's viewer how to show a data class: groups, titles, sizes, special editors.
// They are plain records; the viewer is no part of the game. Attach them as below, and find them with
// GetAttribute. A text that is not given is null.
//   static const Attached title = OnMember<Tip>("IconName", new TitleAttribute("Icon"));
#pragma once

#include <cstdint>
#include <limits>
#include <string_view>
#include <utility>

#include "core/attributes.h"

namespace Engine::LayoutViewer {

using Ambrel::Attached;
using platform::Text;

enum class AttachPostion : std::int32_t { After, Before };
enum class MemberDescriptionType : std::int32_t { None, Warning, Error };

// Flags of `kTargets`: what an attribute may be attached to.
inline constexpr int kOnTypes = 1, kOnMembers = 2, kOnMethods = 4;
inline constexpr float kAnyWidth = 2147483648.f;

struct LayoutEditorAttribute : Ambrel::Attribute {  // the class is shown by the viewer
  static constexpr int kTargets = kOnTypes;
};

struct DataViewAttribute : Ambrel::Attribute {
  static constexpr int kTargets = kOnTypes | kOnMembers | kOnMethods;

 protected:
  DataViewAttribute() = default;
};

struct DisplayAttribute final : DataViewAttribute {
  static constexpr int kTargets = kOnMembers;
};
struct HideAttribute final : DataViewAttribute {
  static constexpr int kTargets = kOnMembers;
};

// ---- texts beside a member ----

struct AttachDescriptionAttribute : DataViewAttribute {
  static constexpr int kTargets = kOnTypes | kOnMembers;
  AttachPostion Postion = AttachPostion::After;
  float Width = 0, MinWidth = 0, MaxWidth = kAnyWidth;
  bool ExpandWdith = true;
  float Height = 0;

 protected:
  AttachDescriptionAttribute() = default;
};
struct DescriptionAttribute : AttachDescriptionAttribute {
  DescriptionAttribute(Text message, MemberDescriptionType type) : Message(std::move(message)), Type(type) {}
  Text Message;
  MemberDescriptionType Type;
};

// ---- decorations ----

struct DecorateAttribute : DataViewAttribute {
  static constexpr int kTargets = kOnMembers | kOnMethods;

 protected:
  DecorateAttribute() = default;
};
struct ConditionalAttribute final : DecorateAttribute {
  static constexpr int kTargets = kOnTypes | kOnMembers | kOnMethods;
  explicit ConditionalAttribute(Text condition, bool reverse = false)
      : Condition(std::move(condition)), Reverse(reverse) {}
  Text Condition;
  bool Reverse;
};
struct LayoutAttribute : DecorateAttribute {
  float Width = 0, MinWidth = 0, MaxWidth = kAnyWidth;
  bool ExpandWidth = true;
  float Height = 0;
};
struct PriorityAttribute : DecorateAttribute {
  explicit PriorityAttribute(int priority = 0) : Priority(priority) {}
  int Priority;
};
struct ReadOnlyAttribute final : DecorateAttribute {};

namespace DataViewer {
struct DefautExpandStateAttribute final : DecorateAttribute {
  explicit DefautExpandStateAttribute(bool isExpand) : IsExpand(isExpand) {}
  bool IsExpand;
};
}  // namespace DataViewer

struct DecorateForKeyAttribute : DecorateAttribute {
  Text Key;

 protected:
  explicit DecorateForKeyAttribute(Text key = {}) : Key(std::move(key)) {}
};
struct HideHeaderAttribute final : DecorateForKeyAttribute {};
struct NotNullAttribute final : DecorateForKeyAttribute {};
struct SingleTypeAttribute final : DecorateForKeyAttribute {};
struct TitleAttribute : DecorateForKeyAttribute {
  explicit TitleAttribute(platform::Text text) : Text(std::move(text)) {}
  platform::Text Text;
};

// ---- groups ----

struct GroupAttribute : DataViewAttribute {
  static constexpr int kTargets = kOnTypes;
  int Priority = 0;
  Text Path, Title;
  float Width = 0, MinWidth = 0, MaxWidth = std::numeric_limits<float>::max();
  bool ExpandWdith = false;
  float Height = 0;

 protected:
  explicit GroupAttribute(Text path = {}) : Path(std::move(path)) {}
};
struct FoldoutGroupAttribute : GroupAttribute {
  explicit FoldoutGroupAttribute(Text path) : GroupAttribute(std::move(path)) {}
};
struct HorizontalGroupAttribute : GroupAttribute {
  explicit HorizontalGroupAttribute(Text path) : GroupAttribute(std::move(path)) {}
};
struct VerticalGroupAttribute : GroupAttribute {
  explicit VerticalGroupAttribute(Text path) : GroupAttribute(std::move(path)) {}
};
struct TabGroupAttribute : GroupAttribute {
  explicit TabGroupAttribute(Text path) : GroupAttribute(std::move(path)) {}
};
struct TabItemAttribute : GroupAttribute {
  explicit TabItemAttribute(Text path) : GroupAttribute(std::move(path)) {}
};

struct JoinGroupAttribute : DataViewAttribute {
  static constexpr int kTargets = kOnMembers | kOnMethods;
  JoinGroupAttribute(Text path, bool includeBehinds)
      : GroupPath(std::move(path)), IncludeBehinds(includeBehinds) {}
  Text GroupPath;
  bool IncludeBehinds;
};
struct ExitGroupAttribute : DataViewAttribute {
  static constexpr int kTargets = kOnMembers | kOnMethods;
  explicit ExitGroupAttribute(bool includeSelf) : IncludeSelf(includeSelf) {}
  bool IncludeSelf;
};

// ---- special editors ----

struct TypeExtensionAttribute : DataViewAttribute {
  static constexpr int kTargets = kOnMembers | kOnMethods;
  float Width = 0, MinWidth = 0, MaxWidth = kAnyWidth;
  bool ExpandWdith = true;
  float Height = 0;

 protected:
  TypeExtensionAttribute() = default;
};
struct ButtonAttribute final : TypeExtensionAttribute {
  static constexpr int kTargets = kOnMethods;
};
struct ImageAttribute : TypeExtensionAttribute {
  explicit ImageAttribute(Text pathPrefix = {}, Text fileExtension = {})
      : PathPrefix(std::move(pathPrefix)), FileExtension(std::move(fileExtension)) {}
  Text PathPrefix, FileExtension;
};
struct MaskEnumAttribute final : TypeExtensionAttribute {};
struct MinMaxValueAttribute : TypeExtensionAttribute {
  MinMaxValueAttribute(float minLimit, float maxLimit, Text maxValueFieldOrProperty)
      : MinMaxValueAttribute(minLimit, maxLimit, {}, std::move(maxValueFieldOrProperty)) {}
  MinMaxValueAttribute(float minLimit, float maxLimit, Text minValueFieldOrProperty,
                       Text maxValueFieldOrProperty)
      : MinLimit(minLimit),
        MaxLimit(maxLimit),
        MinValueFieldOrProperty(std::move(minValueFieldOrProperty)),
        MaxValueFieldOrProperty(std::move(maxValueFieldOrProperty)) {}
  float MinLimit, MaxLimit;
  Text MinValueFieldOrProperty, MaxValueFieldOrProperty;
};
struct RangeValueAttribute final : TypeExtensionAttribute {
  static constexpr int kTargets = kOnMembers;
  RangeValueAttribute(float minValue, float maxValue) : MinValue(minValue), MaxValue(maxValue) {}
  float MinValue, MaxValue;
};
struct ReorderableListAttribute : TypeExtensionAttribute {
  bool DisplayFooter = true, DisplayHeader = true, CanDrag = true, InsertMode = false;
  Text AddMethod, RemoveMethod;
};

// ---- attaching; an attribute in the wrong place does not compile ----

template <class A, class Base, class Field, class Value>
A* With(A* attribute, Field Base::* field, Value value) {
  attribute->*field = Field(value);
  return attribute;
}
template <class T, class A>
  requires(bool(A::kTargets& kOnTypes))
Attached OnType(A* attribute) {
  return {platform::TypeOf<T>(), attribute};
}
template <class T, class A>
  requires(bool(A::kTargets& kOnMembers))
Attached OnMember(std::string_view member, A* attribute) {
  return {platform::TypeOf<T>(), member, attribute};
}
template <class T, class A>
  requires(bool(A::kTargets& kOnMethods))
Attached OnMethod(std::string_view method, A* attribute) {
  return {platform::TypeOf<T>(), method, attribute};
}

}  // namespace Engine::LayoutViewer
