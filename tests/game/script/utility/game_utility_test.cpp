#include "base/files.h"
#include "game/script/scripted_screen.h"
#include "game/script/utility/chat_markup.h"
#include "game/script/utility/scene_utility.h"
#include "platform/canvas/label.h"
#include "platform/gpu/image_file.h"
#include "presentation/views/environment_setting.h"
#include "support/played_game.h"
#include "ui/components/effects/render_order.h"

using namespace platform;
using namespace GameUtility;

namespace {

class Utility : public ScriptedScreen {
 protected:
  Utility() { Lua("U = CS.GameUtility"); }
};

TEST_F(Utility, MarkersBecomeTagsAndLinks) {
  EXPECT_EQ(Lua("note(U.ChatStringReplace 'a[3]b[24][07][[23][0][][1')"),
            "a<sprite=3>b[24][07][<sprite=23><sprite=0>[][1");
  const std::string place = "{localization:12-34}", link = "<ahref=12,34><color=green>12,34</color></a>";
  const std::pair<std::string, std::string> cases[] = {
      {"plain {share:x}", "plain {share:x}"},
      {"去" + place + "和" + place, "去" + link + "和" + link},
      {"{localization:x} :-} " + place + "{localization:1-}",
       "{localization:x} :-} " + link + "{localization:1-}"},
      {R"({"stype":6,"desc":"矿","unionName":""})" + place, "<color=#81CBFF>矿</color> " + link},
      {R"({"stype":6,"desc":"矿","unionName":"龙"})" + place,
       "<color=#81CBFF>矿</color><color=#c1b28e>[龙]</color> " + link},
      {R"({"stype":1,"desc":"城","more":[1]})" + place, "<color=#c1b28e>城 </color>" + link},
      {"stype and desc " + place, "stype and desc " + link},
      {place + "{share:look}lost{share:too}", link + "look"},
      {"{LOCALIZATION:1-2}{share:open", "{LOCALIZATION:1-2}"},
  };
  for (const auto& [text, decoded] : cases) EXPECT_EQ(DecodeLocationText(text), decoded);
}

TEST_F(Utility, TheAllianceComesFromTheFirstWholeMarker) {
  EXPECT_EQ(
      Lua("note(U.DecodeUnionText('1,2} {unionMsg:x,9}a{unionMsg:77,3}b{unionMsg:5,6}', 'Join', nil, 0))"),
      "1,2} {unionMsg:x,9}ab <ahref=Join><color=#73fb3e>Join</color></a>,77,3");
  EXPECT_EQ(Lua("note(U.DecodeUnionText('{UNIONMSG:1,2}', 'Join', 'old', 8))"), "{UNIONMSG:1,2},old,8");
  EXPECT_EQ(Lua("note(U.DecodeUnionText('{unionMsg:1,99999999999}{unionMsg:5,6}', 'Join', nil, 0))"),
            "{unionMsg:1,99999999999} <ahref=Join><color=#73fb3e>Join</color></a>,5,6")
      << "no country has that number: a player's own words";
}

TEST_F(Utility, ALinkGivesItsPlace) {
  const std::pair<const char*, const char*> cases[] = {
      {"（123，456）", "123,456"}, {"(-5,7)", "-5,7"}, {"abc", "-1,-1"},
      {"1, 2", "-1,-1"},           {"1,2,3", "8,9"},   {"12345,1", "8,9"}};
  for (const auto& [link, place] : cases)
    EXPECT_EQ(Lua(std::string("note(U.OnClickSpecFuntion('") + link + "', 8, 9))"), place) << link;
  EXPECT_TRUE(Refuses("U.OnClickSpecFuntion('坐标12,3', 0, 0)", "integer"))
      << "four units, though eight bytes";
}

TEST_F(Utility, TextIsMeasuredWithoutItsTags) {
  Label& label =
      *Show(R"({"name": "label", "components": [{"class": "Label", "fontSize": 20, "text": "ab城"}]})")
           ->Get<Label>();
  EXPECT_NEAR(CalcStingInLabelLength("<color=red>a>b</color>城<open", label), label.PreferredWidth(), 1);
  EXPECT_EQ(CalcStingInLabelLength("😀", label), 20) << "two units that no font has";
  label.font = nullptr;
  EXPECT_EQ(CalcStingInLabelLength("城a", label), 30);
}

TEST_F(Utility, NodesAreFoundAndMade) {
  const Ref<UIConstDepth> depth = FindOrCreateGameObject("Canvas/B/C");
  EXPECT_TRUE(depth->isUI && depth->isGraphicRaycaster && depth->sortOrder == 0);
  Frames(1);
  EXPECT_EQ(Lua(R"(
    local c = U.FindTransformChild(canvas:GetComponent 'Canvas', 'B/C')
    note(U.GetPath(c), c.layer, U.FindTransformChild(canvas, 'C'), U.FindOrCreateGameObject 'Canvas/B/C':Object() == c)
    note(U.FindOrCreateGameObject 'Canvas/B', U.FindOrCreateGameObject 'X//Y', U.GetWorldCorners(SceneObject.Create 'o'))
    note(xyz(U.GetWorldCorners(c)[1]))
    local action = c:AddComponent 'UIPopBackgroundCloseAction'
    U.StopBGCloseAction(nil, true) U.StopBGCloseAction(canvas, true) note(action.stopCloseAction))"),
            "Canvas/B/C,5,nil,true nil,nil,nil 0,300,0 true");
  EXPECT_TRUE(Refuses("U.FindTransformChild(5, 'a')", "obj is type err"));
  EXPECT_TRUE(Refuses("U.FindTransformChild(nil, 'a')", "obj is null"));
}

TEST_F(Utility, ScriptsSeeWhatIsUnderThePointerAndHandDragsOn) {
  Show(R"({"name": "low", "components": [{"class": "Image"}], "children": [
    {"name": "high", "rect": {"position": [50, 0]}, "components": [{"class": "Image"}]},
    {"name": "beside", "rect": {"position": [-100, 0]}}]})");
  Lua(R"(local L, beside = CS.EventTriggerCsListener, low:Child 'beside'
    note(U.IsRectTransformOverlap(low, low:Child 'high'), U.IsRectTransformOverlap(low, beside))
    L.AddAmbrelEvent(0, low, 2)
    for _, event in ipairs {5, 13, 14} do L.AddAmbrelEvent(1, beside, event) end
    function L._pointerEventDataEvent(id, event, data)
      if id == 1 then return note(event) end
      note(table.unpack(U.PointerEventLuaTable())) note(table.unpack(U.PointerEventObjNameLuaTable()))
      U.SendExecuteEventsInBeginDrag(beside, data) U.SendExecuteEventsInOnDrag(beside, data)
      U.SendExecuteEventsOnDragEnd(beside, data)
    end
    assert(diary == 'true,false', diary))");
  Tap(20, 0);
  EXPECT_EQ(Lua(), "Canvas/low/high,Canvas/low high,low 13 5 14");
}

TEST(Distances, ToASegment) {
  EXPECT_EQ(PointToSegDist({-3, 4, 0}, {}, {10, 0, 0}), 5);
  EXPECT_EQ(PointToSegDist({13, 0, 4}, {}, {10, 0, 0}), 5);
  EXPECT_NEAR(PointToSegDist({4, 3, 0}, {}, {10, 0, 0}), 3, 1e-5);
  const Vec3 end{3.3f, 7.1f, 1.7f};
  for (float part = .01f; part < 1; part += .01f)
    ASSERT_LT(PointToSegDist(end * part, {}, end), .01f) << part;
}

TEST_F(Utility, ASceneWithoutLightmapsChangesNothing) {
  const Environment before = environment;
  const Node scene = Show(R"({"name": "scene", "children": [
    {"components": [{"class": "EnvironmentSetting", "enabled": false, "Fog": true, "FogDensity": 0.5}]},
    {"name": "wall", "active": false, "components": [{"class": "MeshRenderer"}, {"class": "PrefabLightmapData", "_lightmapIndex": 0}]}]})");
  Lua("U.LoadEnviromentSetting(scene) U.LoadEnviromentSetting(scene:Child 'wall')");
  EXPECT_TRUE(TakeLog().ends_with("wall 场景不存在EnvironmentSetting组件\n"));
  EXPECT_EQ(environment.fogDensity, before.fogDensity);
  scene->Child(0)->Get<TolvekAmbrel::Scene::EnvironmentSetting>()->LightMaps = {Make<Texture>(2, 2)};
  Lua("U.LoadEnviromentSetting(scene)");
  EXPECT_TRUE(environment.fog && environment.fogDensity == .5f && environment.lightmaps.size() == 1);
  EXPECT_EQ(scene->Child("wall")->Get<Renderer>()->lightmapIndex, 0);
  environment = before;
}

// These functions wait in routines of the launcher.
class Waiting : public testing::Test {
 protected:
  Waiting() {
    played.Boot();
    played.Lua("U, diary = CS.GameUtility, '' function note(word) diary = diary .. word .. ';' end");
  }
  std::string Diary() { return ScriptTable::Globals().Get<std::string>("diary"); }
  PlayedGame played;
};

TEST_F(Waiting, ATilesDataComesWhenTheScriptHasArrived) {
  played.Lua(R"(
    realRequire = note
    U.GetMapTileDataByUV(1, 2, error)
    DebugHelper = {AmbrelEditorJumpPoint = function(u, v, arrived) U.delayFrame(2, arrived) end,
                   AmbrelEditorGetTileMapData = function(u, v) if u == 3 then return u .. ':' .. v end end}
    realRequire = type
    U.GetMapTileDataByUV(3, 4, note) U.GetMapTileDataByUV(0, 0, note))");
  played.Step(1);
  EXPECT_EQ(Diary(), "Editor.MyDebug.DebugHelper;");
  played.Step(1);
  EXPECT_EQ(Diary(), "Editor.MyDebug.DebugHelper;3:4;;");
}

TEST_F(Waiting, APanelIsCapturedFromTheWindow) {
  Screen screen(400, 300, false);
  const Ref<SceneObject> root = Instantiate(LoadTemplate(R"({"layer": 5,
    "components": [{"class": "Canvas", "mode": "Camera", "sortingOrder": 30000}], "children": [
      {"name": "panel", "layer": 5, "rect": {"position": [-180, 50], "sizeDelta": [79.5, 39.5]},
       "components": [{"class": "Image", "color": [1, 0, 0, 1]}], "children": [
        {"rect": {"position": [0, 10], "sizeDelta": [80, 20]}, "components": [{"class": "Image", "color": [0, 0, 1, 1]}]}]}]})"));
  root->Get<Canvas>()->camera = SceneObject::Find("UICamera")->Get<Camera>();
  played.game->world.render = [&] {
    DrawFrame();
    screen.Present();
  };
  const std::string file = GetFolders().persistent + "/shots/panel.png";
  ScriptTable::Globals().Set("file", file);
  ScriptTable::Globals().Set("panel", root->Child("panel"));
  played.Lua(R"(
    U.CaptureByUI(panel, nil, function() note 'at once' end)
    U.CaptureByUI(nil, file, error)
    U.CaptureByUI(CS.platform.SceneObject.Create 'plain', file, error)
    U.CaptureByUI(panel:GetComponent 'Image', file, function() note 'written' end))");
  EXPECT_EQ(Diary(), "at once;");
  EXPECT_TRUE(played.Logged("对象未含有 Component 或对象为空"));
  played.Step(1);
  EXPECT_EQ(Diary(), "at once;written;");
  const Bitmap shot = DecodeImage(ReadFile(file).value());
  ASSERT_EQ(std::pair(shot.width, shot.height), std::pair(80, 40));
  EXPECT_EQ(shot.pixels[5 * 80 + 50], (Color32{255, 0, 0, 255}));
  EXPECT_EQ(shot.pixels[35 * 80 + 50], (Color32{0, 0, 255, 255}));
  EXPECT_EQ(shot.pixels[5 * 80 + 10], (Color32{0, 0, 0, 255})) << "beside the screen";

  played.Lua("U.CaptureByUI(panel, file .. '/below/a.png', error)");
  played.Step(1);
  EXPECT_TRUE(played.Logged("CaptureByUI failed! path = " + file));
  EXPECT_EQ(played.log.Count(LogKind::Exception), 0) << played.log.Text();
}

}  // namespace
