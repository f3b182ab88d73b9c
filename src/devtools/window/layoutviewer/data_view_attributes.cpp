/*
 * Describes the attribute classes of the layout viewer, and two enums, with macros. Each entry
 * gives a class, its base and its fields, and does not repeat fields listed for the base; a base
 * from this namespace comes before the classes derived from it. Below DataViewAttribute the main
 * branches are attached descriptions, decoration, groups and type extensions.
 */
#include "devtools/window/layoutviewer/data_view_attributes.h"

namespace Engine::LayoutViewer {

DESCRIBE_ENUM(AttachPostion, After, Before)
DESCRIBE_ENUM(MemberDescriptionType, None, Warning, Error)

DESCRIBE(LayoutEditorAttribute, Ambrel::Attribute) {}
DESCRIBE(DataViewAttribute, Ambrel::Attribute) {}
DESCRIBE(DisplayAttribute, DataViewAttribute) {}
DESCRIBE(HideAttribute, DataViewAttribute) {}

DESCRIBE(AttachDescriptionAttribute, DataViewAttribute) {
  FIELDS(Postion, Width, MinWidth, MaxWidth, ExpandWdith, Height);
}
DESCRIBE(DescriptionAttribute, AttachDescriptionAttribute) { FIELDS(Message, Type); }

DESCRIBE(DecorateAttribute, DataViewAttribute) {}
DESCRIBE(ConditionalAttribute, DecorateAttribute) { FIELDS(Condition, Reverse); }
// Spelled ExpandWidth here but ExpandWdith in the entries for attached descriptions, groups and
// type extensions; a search by name has to use the spelling of the class at hand.
DESCRIBE(LayoutAttribute, DecorateAttribute) { FIELDS(Width, MinWidth, MaxWidth, ExpandWidth, Height); }
DESCRIBE(PriorityAttribute, DecorateAttribute) { FIELDS(Priority); }
DESCRIBE(ReadOnlyAttribute, DecorateAttribute) {}
namespace DataViewer {
// DecorateAttribute is found through the enclosing namespace, so it needs no qualifier here.
DESCRIBE(DefautExpandStateAttribute, DecorateAttribute) { FIELDS(IsExpand); }
}  // namespace DataViewer
DESCRIBE(DecorateForKeyAttribute, DecorateAttribute) { FIELDS(Key); }
DESCRIBE(HideHeaderAttribute, DecorateForKeyAttribute) {}
DESCRIBE(NotNullAttribute, DecorateForKeyAttribute) {}
DESCRIBE(SingleTypeAttribute, DecorateForKeyAttribute) {}
DESCRIBE(TitleAttribute, DecorateForKeyAttribute) { FIELDS(Text); }

DESCRIBE(GroupAttribute, DataViewAttribute) {
  FIELDS(Priority, Path, Title, Width, MinWidth, MaxWidth, ExpandWdith, Height);
}
DESCRIBE(FoldoutGroupAttribute, GroupAttribute) {}
DESCRIBE(HorizontalGroupAttribute, GroupAttribute) {}
DESCRIBE(VerticalGroupAttribute, GroupAttribute) {}
DESCRIBE(TabGroupAttribute, GroupAttribute) {}
DESCRIBE(TabItemAttribute, GroupAttribute) {}
// Joining and leaving derive from DataViewAttribute, not GroupAttribute, so they carry none of a
// group's sizes, title or priority.
DESCRIBE(JoinGroupAttribute, DataViewAttribute) { FIELDS(GroupPath, IncludeBehinds); }
DESCRIBE(ExitGroupAttribute, DataViewAttribute) { FIELDS(IncludeSelf); }

DESCRIBE(TypeExtensionAttribute, DataViewAttribute) {
  FIELDS(Width, MinWidth, MaxWidth, ExpandWdith, Height);
}
DESCRIBE(ButtonAttribute, TypeExtensionAttribute) {}
DESCRIBE(ImageAttribute, TypeExtensionAttribute) { FIELDS(PathPrefix, FileExtension); }
DESCRIBE(MaskEnumAttribute, TypeExtensionAttribute) {}
DESCRIBE(MinMaxValueAttribute, TypeExtensionAttribute) {
  FIELDS(MinLimit, MaxLimit, MinValueFieldOrProperty, MaxValueFieldOrProperty);
}
// The two limits come on top of the sizes listed for TypeExtensionAttribute.
DESCRIBE(RangeValueAttribute, TypeExtensionAttribute) { FIELDS(MinValue, MaxValue); }
DESCRIBE(ReorderableListAttribute, TypeExtensionAttribute) {
  FIELDS(DisplayFooter, DisplayHeader, CanDrag, InsertMode, AddMethod, RemoveMethod);
}

}  // namespace Engine::LayoutViewer
