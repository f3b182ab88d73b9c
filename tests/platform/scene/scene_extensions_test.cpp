/*
 * Checks the search, layer and disposal helpers on one small tree that the fixture builds anew for
 * each case. Searches return lists of references, which Names turns into the names of the owning
 * objects, so an expected string shows both what was found and in which order. Icon and IClickable
 * overlap in Button, which lets the same tree serve searches by class and by interface.
 */
#include "platform/scene/scene_extensions.h"

#include <gtest/gtest.h>

#include "platform/scene/app.h"

namespace TolvekBridge {
namespace {

using platform::SceneObject;

struct IClickable {
  virtual ~IClickable() = default;
};
struct Icon : platform::Component {};
struct Button : Icon, IClickable {};

// Root [Icon] > Panel [Button, Icon] > Row [Button]; Panel > Off [Button], inactive
class SceneExtensions : public testing::Test {
 protected:
  using Find = TransformExtends;
  SceneExtensions() {
    root->Add<Icon>();
    panel->Add<Button>();
    panel->Add<Icon>();
    row->Add<Button>();
    off->Add<Button>();
    off->SetActive(false);
  }
  template <class T>
  static std::string Names(const std::vector<platform::Ref<T>>& found) {
    std::string names;
    // An interface such as IClickable has no object member, so the reference is turned into one to
    // Component first.
    for (const auto& one : found) names += one.template As<platform::Component>()->object->name + " ";
    return names;
  }

  // Declared before the objects because members are initialised in this order, and their Create
  // calls need a running App.
  platform::App app;
  Find::Object root = SceneObject::Create("Root"), panel = SceneObject::Create("Panel", root),
               row = SceneObject::Create("Row", panel), off = SceneObject::Create("Off", panel);
};

TEST_F(SceneExtensions, Searches) {
  EXPECT_EQ(Names(Find::FindComponentListInChildren<Icon>(root, true)), "Root Panel Panel Row Off ");
  EXPECT_EQ(Names(Find::FindComponentListInChildren<Icon>(panel, true)), "Panel Row Off ")
      << "its own first one";
  // Without its own components the search goes upward from the parent, nearest first.
  EXPECT_EQ(Names(Find::FindComponentListInParent<Icon>(row, false)), "Panel Panel Root ");
  // Starts at row yet covers the whole tree.
  EXPECT_EQ(Names(Find::FindAllComponents<Button>(row)), "Panel Row Off ");
  EXPECT_EQ(Names(Find::FindInterfacesInChildren<IClickable>(root, false)), "Panel Row Off ");
  EXPECT_EQ(Names(Find::FindInterfacesInParent<IClickable>(row, true)), "Row Panel ");
  EXPECT_EQ(Names(Find::GetInterfacesInChlidren<IClickable>(panel)), "Panel Row ") << "active ones";
  EXPECT_EQ(Names(Find::GetInterfaces<IClickable>(root)), "");
  EXPECT_EQ(Names(Find::GetInterfaces<Button>(row)), "") << "no interface";
  EXPECT_FALSE(Find::FindInterfaceInParent<IClickable>(panel, false));
  EXPECT_TRUE(Find::FindInterfaceInParent<IClickable>(panel, true));
}

TEST_F(SceneExtensions, FiltersAndActions) {
  int told = 0;
  const auto inRow = [this](auto& found) {
    // IClickable is no base of Component, so this casts across to the other base of the found
    // object.
    return dynamic_cast<platform::Component&>(found).object == row.Get();
  };
  const auto count = [&](auto&) { ++told; };
  EXPECT_EQ(Names(Find::FindComponentListInChildren<Icon>(root, true, inRow, count)), "Root Row ");
  EXPECT_EQ(told, 4) << "of all but its own";
  told = 0;
  EXPECT_EQ(Names(Find::FindInterfaceListInChildren<IClickable>(root, true, inRow, count)), "Row ");
  EXPECT_EQ(told, 1) << "of those taken";
}

TEST_F(SceneExtensions, Layers) {
  const auto layers = [this] {
    std::string text;
    for (const auto& object : {root, panel, row, off}) text += std::to_string(object->layer);
    return text;
  };
  row->layer = 3;
  // Row is on the excepted layer 3 and keeps it.
  Find::SetLayer(root, 5, 3);
  EXPECT_EQ(layers(), "5535");
  Find::LayerDic saved;
  Find::SetLayerAndSaveDic(panel, 6, &saved);
  // The second call must not overwrite what the first one saved. Otherwise restoring would give 6
  // instead of 5, 3 and 5.
  Find::SetLayerAndSaveDic(panel, 7, &saved);
  EXPECT_EQ(layers(), "5777");
  Find::SetLayerByDic(root, saved);
  EXPECT_EQ(layers(), "5535");
}

TEST_F(SceneExtensions, Ends) {
  GameObjectExtends::DisposeChildren(panel);
  EXPECT_TRUE(row) << "until the frame ends";
  app.Step(0.01);
  EXPECT_FALSE(row || off);
  EXPECT_TRUE(panel);
  // A dead object yields none instead of an error.
  EXPECT_FALSE(AmbrelEngineObjectExtention::SafeAddComponent<Icon>(row));
  EXPECT_EQ(AmbrelEngineObjectExtention::SafeAddComponent<Icon>(root), root->Get<Icon>());
}

}  // namespace
}  // namespace TolvekBridge
