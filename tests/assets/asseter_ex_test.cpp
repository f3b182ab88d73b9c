#include "assets/asseter_ex.h"

#include "assets/bundle/small_game.h"
#include "platform/script/scripts.h"

namespace Engine::Bundle {
namespace {

class ScriptAssets : public SmallGame {
 protected:
  ScriptAssets() {
    Start();
    OpenScripts();
    RunScript(R"lua(
      Ex, Asseter, holder = CS.AsseterEx, CS.Engine.Ambrel.Asseter, CS.platform.SceneObject.Find("Holder")
      got = {}
      Ex.LuaCallBack = function(id, result, bindId) got[id] = {result = result, bindId = bindId} end
      function Keep(id) return function(result, bindId) Ex.LuaCallBack(id, result, bindId) end end
      function Open()
        local list, bundles = {}, Asseter.Loader:OpenBundles()
        for i = 0, #bundles - 1 do
          local b = bundles[i]
          list[i + 1] = ("%s (%d references, %d holders)"):format(b.Name, b.ReferenceCount, b.WeakBindCount)
        end
        return table.concat(list, ", ")
      end)lua");
  }
  ~ScriptAssets() override {
    CloseScripts();
    AsseterEx::DespawnPooledItems = nullptr;
  }
};

TEST_F(ScriptAssets, AScriptLoadsLetsGoAndSeesTheBundlesClose) {
  RunScript(R"lua(
    house = Ex.LoadAssetAndInst("town", holder)
    Ex.LoadAssetAsync("hello", holder, 1)
    Ex.LoadSubAssetAsync("icons", "gold", holder, 2)
    Ex.LoadAllSubAssetAsync("icons", nil, 3)
    Ex.LoadAssetAsyncAndInst("town", holder, 4)
    Ex.LoadAssetAsyncAndInst("motto", holder, 5))lua");
  Answers();
  RunScript(R"lua(
    assert(got[1].result.text == "shipped" and got[2].result.name == "gold" and #got[3].result == 2)
    assert(got[4].result:Path() == "Holder/House(Clone)" and got[5].result.text == "ever onward")
    assert(Open() == "icons (1 references, 1 holders), texts (1 references, 1 holders), " ..
                     "town (2 references, 0 holders)", Open())
    assert(Ex.Unbind(got[1].bindId) and Ex.Unbind(got[2].bindId) and Ex.Unbind(Ex.Bind("town", holder)))
    Ex.Destroy(house)
    Ex.DestroyImmediate(got[4].result))lua");
  app.Run(150);
  EXPECT_NE(Open(), "");
  app.Run(120);
  RunScript(R"lua(assert(Open() == "", Open()))lua");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(ScriptAssets, LoadAndCopyWithACallback) {
  RunScript(R"lua(
    local doomed = CS.platform.SceneObject.Create("Doomed")
    Ex.LoadAssetAsyncAndInst("camp", holder, Keep(1))
    Ex.LoadAssetAsyncAndInst("camp", nil, Keep(2))
    Ex.LoadAssetAsyncAndInst("camp", doomed, Keep(3))
    Ex.LoadAssetAsyncAndInst("hello", holder, Keep(4))
    Ex.LoadAssetAsync("camp", nil, Keep(5))
    Ex.LoadSubAssetAsync("icons", "wood", nil, Keep(6))
    Ex.LoadAllSubAssetAsync("icons", nil, Keep(7))
    Ex.DestroyImmediate(doomed))lua");
  Answers();
  RunScript(R"lua(
    assert(got[1].result:Path() == "Holder/House" and got[2].result:IsActive())
    assert(got[3].result == got[5].result and got[4].result == nil)
    holder:SetPosition(CS.platform.Vec3(7, 0, 0))
    for place, inWorldSpace in pairs{[0] = true, [7] = false} do
      assert(Asseter.Loader:Instantiate(got[5].result, holder, inWorldSpace):Position().x == place)
    end
    assert(got[6].result == got[7].result[1]))lua");
  EXPECT_EQ(log.Text(), "不是场景对象的资源不能实例化:hello\n");
}

TEST_F(ScriptAssets, PooledObjectsGoBackInsteadOfBeingDestroyed) {
  const auto pooled = SceneObject::Create("Pooled");
  const auto component = pooled->Add<MeshFilter>();
  AsseterEx::DespawnPooledItems = [&](Ref<SceneObject> object) {
    story += object->name + " ";
    return object == pooled;
  };
  for (const Asset target : {Asset(pooled), Asset(component), Asset(holder)})
    AsseterEx::DestroyImmediate(target);
  EXPECT_TRUE(pooled && !component && !holder);
  EXPECT_EQ(story, "Pooled Holder ");
}

TEST_F(ScriptAssets, GroupsPreloadingAndHotFixes) {
  RunScript(R"lua(
    local told = ""
    Ex.GroupDownload("a", function() told = told .. "a" end)
    Ex.GroupLuaDownload("b", function() told = told .. "b" end)
    Ex.GroupDownload("c", nil)
    Ex.YbDownloadAsset({"c"})
    Ex.PreloadAssetsImpl = function(paths) told = told .. paths[0] end
    Ex.YbDownloadAsset({"d"})
    lumo.hotfix(CS.Engine.Bundle.AssetBundleLoader, "ForceAssetRecyleCheck", function() told = told .. "e" end)
    Ex.ForceAssetRecyleCheck()
    assert(told == "abde", told)

    Ex.LuaCallBack = nil
    Ex.LoadAssetAsync("hello", nil, 1))lua");
  Answers();
  RunScript("Ex.Release() assert(not Asseter.Loader)");
  EXPECT_EQ(log.Text(), "");
}

}  // namespace
}  // namespace Engine::Bundle
