// Helpers of `base`, `core` and other low folders, as scripts use them.
#include <gtest/gtest.h>

#include "net/connect_manager.h"
#include "platform/scene/app.h"
#include "platform/script/scripts.h"

namespace {

TEST(HelpersInScripts, Work) {
  platform::App app;
  platform::OpenScripts();
  platform::RunScript(R"(
    root = CS.platform.SceneObject.Create('Root'); icon = CS.platform.SceneObject.Create('Icon', root)
    Reflect = CS.Engine.Ambrel.ReflectHelper
    function fails(text, ...)
      local ok, e = pcall(...)
      assert(not ok and e:find(text, 1, true), e)
    end)");
  for (const char* code : {
           "local t = CS.SystemTime.ToDateTime(86400 * 40); assert(t.month == 2 and "
           "CS.SystemTime.Timestamp(t) == 86400 * 40)",
           "assert(CS.Guard.AssertException(true, 'x')); fails('why', CS.Guard.AssertException, false, "
           "'why')",
           "CS.Guard.NotNull(root, 'hero'); fails('hero', CS.Guard.NotNull, nil, 'hero')",
           "fails('can not be Empty or Null.', CS.Guard.ElementNotEmptyOrNull, {'a', '', 'c'}, 'list')",
           "assert(icon:GetHierarchyPath() == 'Root/Icon')",
           "local kept = CS.platform.Preferences; kept.SetInt('visits', 2) "
           "assert(kept.GetInt('visits') == 2) "
           "kept.DeleteKey('visits') assert(kept.GetInt('visits') == 0 and kept.GetInt('visits', 7) == 7)",
           "local saved = CS.TolvekBridge.LayerDic(); icon.layer = 3; root:SetLayerAndSaveDic(5, saved) "
           "root:SetLayerAndSaveDic(6, saved) "
           "assert(icon.layer == 6); root:SetLayerByDic(saved); assert(root.layer == 0 and icon.layer == 3)",
           "fails('layer must be', root.SetLayer, root, 40); fails('layer must be', function() root.layer = "
           "40 end)",
           "assert(icon:SetPublicField('tag', 'x') and CS.QirRefExtends.GetNonPublicField(icon, 'tag') == "
           "'x')",
           "assert(icon:InvokePublicMethod('Path') == 'Root/Icon' and icon:GetPublicField('nothing') == nil)",
           "local image = icon:AddComponent('Image'); assert(Reflect.SetValueByPath(image, 'color.a', 0.5)) "
           "assert(Reflect.GetValueByPath(image, 'color.a') == 0.5 and "
           "Reflect.GetTypeByPath('platform.Image', 'color') == 'platform.Color')",
           "assert(Reflect.IsAssignableTo('platform.Outline', 'platform.Shadow') and "
           "Reflect.IsNumeric('float'))",
           "local clip = Reflect.Instance('platform.AnimationClip'); Reflect.CreateByMap(clip, '{\"name\": "
           "\"run\"}') "
           "assert(Reflect.Clone(clip).name == 'run')",
           "fails('layer must be', root.SetPublicField, root, 'layer', 40) fails('layer must be', "
           "Reflect.CreateByMap, root, '{\"layer\": 40}') "
           "fails('can only be read', CS.QirRefExtends.SetPublicField, CS.ConnectManager.manager(), "
           "'factory', nil)",
           "Reflect.RefreshTypes() assert(#Reflect.GetAssembly('platform').types > 99) "
           "assert(Reflect.GetAssembly('nothing') == nil)",
           "local data, views = 'Assets.Scripts.Project.BattleNew.ScriptConfigs.EventTipData', "
           "'Engine.LayoutViewer.' "
           "assert(Reflect.GetAttribute(data, 'IconName', views .. 'LayoutAttribute', true).Width == 120) "
           "assert(Reflect.GetAttribute(data, '', views .. 'GroupAttribute', false).Path == '') "
           "assert(Reflect.GetAttribute(data, 'Icon', views .. 'LayoutAttribute', true) == nil)",
           "assert(CS.TolvekCore.Decimal('-12.50'):ToString() == '-12.50' and "
           "Reflect.IsNumeric('TolvekCore.Decimal'))",
           "local sent = CS.TolvekCore.ByteBuffer(); CS.ErlArray(2):bytesWrite(sent) "
           "local got = CS.ErlArray(); got:bytesRead(CS.TolvekCore.ByteBuffer(sent:toArray())); "
           "assert(got.Length == 2)",
       }) {
    EXPECT_NO_THROW(platform::RunScript(code)) << code;
  }
  platform::RunScript(
      "lumo.hotfix(CS.ConnectManager, 'ping', function(self, address, port) return port + 1 end)");
  EXPECT_EQ(ConnectManager::manager().ping("nowhere", 41), 42);
  platform::CloseScripts();
  EXPECT_EQ(ConnectManager::manager().ping("nowhere", 41), 0);
}

}  // namespace
