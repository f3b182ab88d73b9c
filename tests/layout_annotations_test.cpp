#include <gtest/gtest.h>

#include "devtools/window/layoutviewer/data_view_attributes.h"

namespace Engine::LayoutViewer {
namespace {

using Ambrel::GetAttribute;

TEST(LayoutAnnotations, AreFoundOnTheDataAssetsByReflection) {
  const platform::Type* tip =
      platform::Type::Find("Assets::Scripts::Project::BattleNew::ScriptConfigs::EventTipData");
  const platform::Type* clip = platform::Type::Find("RazavOvudodaze2V::UVClipData");
  ASSERT_TRUE(tip && clip);

  const auto* layout = GetAttribute<LayoutAttribute>(*tip, "IconName");
  ASSERT_TRUE(layout);
  EXPECT_EQ(layout->Width, 120);
  EXPECT_FALSE(GetAttribute<LayoutAttribute>(*tip, "Icon"));
  const auto* group = GetAttribute<GroupAttribute>(*tip);  // found by its base class
  ASSERT_TRUE(group);
  EXPECT_TRUE(group->Path && !group->Title);  // an empty text is not null
  EXPECT_GT(group->MaxWidth, layout->MaxWidth);

  EXPECT_TRUE(GetAttribute<LayoutEditorAttribute>(*clip));  // set on its base class
  EXPECT_FALSE(GetAttribute<DataViewAttribute>(*clip));
  EXPECT_TRUE(GetAttribute<ReorderableListAttribute>(*clip, "Frames"));
}

}  // namespace
}  // namespace Engine::LayoutViewer
