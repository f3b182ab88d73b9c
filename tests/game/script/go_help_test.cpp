/*
 * Calls the helpers for objects, colours, canvases and cameras from Lua and compares what the
 * scripts note with expected text. Values noted in one call are joined by commas and separate
 * calls by spaces. Most tests run on a scripted screen with a canvas; the last boots the whole
 * game, because it connects the remote debugger over a real socket.
 */
#include "game/script/go_help.h"

#include <fmt/format.h>
#include <unistd.h>

#include "devtools/remote/capture/monitors.h"
#include "platform/device/socket.h"
#include "scripted_screen.h"
#include "support/played_game.h"
#include "ui/framework/widgets/scale_hiding.h"

using namespace platform;

namespace {

class Helpers : public ScriptedScreen {
 protected:
  Helpers() { Lua("Go, Cam = CS.GoHelp, CS.CameraHelp"); }
};

// Sits on the canvas above the tested object and counts how often a helper reports a changed
// scale.
struct ScaleListener : Component, ITriggerChildrenScaleChange {
  int told = 0;
  void OnTriggerChildrenScaleChange() override { ++told; }
};

TEST_F(Helpers, EachDoesItsJobOnAnObjectOrItsComponent) {
  // Each case is a chunk, the text it must note and the number of scale notices. Hiding by scale
  // zeroes x and y and leaves z, from which showing restores them: 2,2,5 becomes 0,0,5 and then
  // 5,5,5. The width of 30 gives a sizeDelta of 30 - 200 = -170, as the anchors span 200.
  // SetParent with true keeps the world place 0, with false the local one, which lands at 200.
  const struct {
    const char *chunk, *noted;
    int scaleNotices = 0;
  } cases[] = {
      {"Go.SetLocalPosition(image, 1, 2, 3) Go.AddLocalPosition(it, 1, 1, 1) note(xyz(it:LocalPosition()))",
       "2,3,4"},
      {"Go.SetLocalScale(it, 1, 2, 3) Go.SetLocalScaleY(it, 5) "
       "note(Go.GetLocalScaleX(it), Go.GetLocalScaleY(it), Go.GetLocalScaleZ(it))",
       "1,5,3", 2},
      {"it:SetLocalScale(Vec3(2, 2, 5)) Go.SetLocalScaleActive(it, false) note(xyz(it:LocalScale())) "
       "note(Go.IsLocalScaleActiveSelf(it), Go.IsLocalScaleActive(it:Child(0))) "
       "Go.SetLocalScaleActive(it, true) note(xyz(it:LocalScale()))",
       "0,0,5 false,false 5,5,5", 2},
      {"it:SetLocalScale(Vec3(2, 2, 2)) Go.SetEulerAngles(it, 0, 9, 0) Go.ResetPRS(it) "
       "note(it:LocalScale().x, it:Angles().y)",
       "1,0"},
      {"Go.SetEulerAngles(it, 10, 20, 30) local o = SceneObject.Create 'o' Go.SetRotationLookCamera(o, "
       "image) "
       "note(xyz(o:Angles()))",
       "10,20,30"},
      {"local r = it:GetRect() r.anchorMin = CS.platform.Vec2(0, 0) it:SetRect(r) "
       "Go.SetWdithWithCurrentAnchors(it, 30) "
       "Go.SetHeightWithCurrentAnchors(it, 40) Go.SetAnchoredPosition(it, 5, 6) "
       "note(it:Size().x, it:Size().y, it:GetRect().sizeDelta.x, it:GetRect().position.y)",
       "30,40,-170,6"},
      {"local o = SceneObject.Create 'o' Go.SetWdithWithCurrentAnchors(o, 30) Go.SetAnchoredPosition(o, 5, "
       "6) "
       "note(o:Size().x, o:Position().x)",
       "0,0"},
      {"local a, b = SceneObject.Create 'a', SceneObject.Create 'b' Go.SetParent(a, image, true) "
       "Go.SetParent(b, it, false) note(a:Position().x, b:Position().x)",
       "0,200"},
      {"Go.SetGameObjectLayer(it, 5) note(Go.GetChild(it, 1).layer)", "5"},
      {"Go.SetPanelRenderState(it, false) "
       "for i = 0, 1 do note(it:Child(i):GetComponent 'Canvas':Enabled()) end",
       "false true"},
      {"local s = it:AddComponent 'Slider' s.value = 1 Go.SetSliderMaxValue(s, .5) Go.SetSliderMaxValue(nil, "
       "1) "
       "note(s.maxValue, s.value)",
       "0.5,0.5"},
      {"CS.GraphicHelp.SetColor(image, 1, .5, 0, 1) CS.GraphicHelp.SetColorA(image, .25) "
       "note(image.color.g, image.color.a) CS.GraphicHelp.SetColorToWhite(image) note(image.color.b)",
       "0.5,0.25 1"},
      {"Cam.SetCanvasInheritOrderInLayer(it, 4) local c = it:GetComponent 'Canvas' "
       "note(c.overrideSorting, c.sortingOrder) Cam.ClearCanvas(it)",
       "true,4"},
  };
  const Ref<ScaleListener> listener = canvas->Add<ScaleListener>();
  for (const auto& [chunk, noted, scaleNotices] : cases) {
    // The object is built anew for each case, so no scale, parent or canvas setting carries over.
    // It has an active and an inactive child.
    Show(R"({"name": "it", "components": [{"class": "Image"}], "children": [
      {"components": [{"class": "Canvas"}]}, {"active": false, "components": [{"class": "Canvas"}]}]})");
    // The chunk gets both the object and its Image component, since a helper must accept either.
    EXPECT_EQ(Lua(std::string("local image = it:GetComponent 'Image' ") + chunk), noted) << chunk;
    // Reading the count also resets it for the next case. Only the scale helpers report; a direct
    // SetLocalScale on the object does not.
    EXPECT_EQ(std::exchange(listener->told, 0), scaleNotices) << chunk;
  }
  EXPECT_TRUE(Refuses("Go.SetParent(it, nil, true)", "GoHelp.GetTrans 不能传递null"));
  EXPECT_TRUE(Refuses("Go.SetActive(Vec3(), true)", "GoHelp.GetTrans 无法转化对象platform.Vec3"));
  // The object has two children, so 2 is the first index out of range.
  EXPECT_TRUE(Refuses("Go.GetChild(it, 2)"));
}

TEST_F(Helpers, ChildrenAreShownByNumberAndCopiedWhenTooFew) {
  // The row starts without children, and its GoArray names the inactive star as the template to
  // copy. The object called bare has neither children nor a template.
  Show(R"({"name": "stars", "children": [{"name": "star", "active": false}, {"name": "row", "components":
    [{"class": "GoArray", "value": ["star"]}]}, {"name": "bare"}]})");
  // Takes a setter and the matching test, applies the setter to the row and draws its children, a
  // star for a shown one and a dash for a hidden one.
  Lua(R"(function show(way, is, ...)
    local row, shown = stars:Child 'row', ''
    local changed = way(row, ...)
    for i = 0, row:ChildCount() - 1 do shown = shown .. (is(row:Child(i)) and '*' or '-') end
    note(changed, shown)
  end)");
  // Surplus children are hidden and not destroyed, so the row has 3, 3, 3, 5 and 5 of them in
  // turn. A negative number hides them all.
  EXPECT_EQ(Lua("for _, n in ipairs {3, 1, 3, 5, -1} do show(Go.SetChildrenActiveNumber, stars.ActiveSelf, "
                "n, true) end"),
            "true,*** true,*-- false,*** true,***** true,-----");
  // Works on the five children left by the chunk above and judges them by scale: 0 hides them, 6
  // copies one more, 2 leaves the first two visible.
  EXPECT_EQ(Lua("for _, n in ipairs {0, 6, 2} do show(Go.SetChildrenScaleNumber, Go.IsLocalScaleActiveSelf, "
                "n) end"),
            "true,----- true,****** true,**----");
  // Without a template the last argument decides: with true the call returns false, with false it
  // raises an error.
  EXPECT_EQ(Lua("note(Go.SetChildrenActiveNumber(stars:Child 'bare', 2, true))"), "false");
  EXPECT_TRUE(Refuses("Go.SetChildrenActiveNumber(stars:Child 'bare', 2, false)"));
  EXPECT_TRUE(Refuses("Go.SetChildrenActiveNumber(stars, 1 << 30, false)", "count"));
}

TEST_F(Helpers, CamerasTellWhatLiesUnderAPoint) {
  Instantiate(LoadTemplate(R"({"name": "world", "children": [
    {"name": "eye", "position": [0, 0, -10], "components": [{"class": "Camera", "orthographic": true, "orthographicSize": 15, "cullingMask": 0}]},
    {"name": "box", "layer": 3, "position": [10, 0, 0], "components": [{"class": "BoxCollider"}]}]})"));
  // Layer numbers wrap at 32: 33 sets bit 1, 4 sets bit 4, and 36 clears bit 4 again, leaving a
  // mask of 2. The screen is 400 by 300 and shows 30 units in height, so pixel 300, 150 lies at x
  // = 100 / 10 = 10, where the box is. The layer argument is a mask: 8 meets layer 3, 3 does not.
  // Turned by 45 degrees, the eye at z = -10 meets the background at x = 10.
  EXPECT_EQ(Lua(R"(
    local eye = SceneObject.Find 'eye':GetComponent 'Camera'
    Cam.AddCullingMaskLayer(eye, 33) Cam.AddCullingMaskLayer(eye, 4) Cam.RemoveCullingMaskLayer(eye, 36)
    note(eye.cullingMask, Cam.RaycastToTransformByScenePoint(eye, 300, 150).name, Cam.RaycastToTransformByScenePoint(eye, 0, 0))
    note(Cam.RaycastToTransformByScenePointLayer(eye, 300, 150, 8).name, Cam.RaycastToTransformByScenePointLayer(eye, 300, 150, 3))
    note(Cam.ScreenPointToRay(eye, 300, 150, 0).origin.x)
    Go.SetEulerAngles(eye, 0, 45, 0) note(xyz(Cam.GetIntersectWithBackground(eye, 200, 160, 0))))"),
            "2,box,nil box,nil 10 10,1,0");
}

TEST(DeveloperSwitch, GuardsTheRemoteDebugger) {
  PlayedGame played;
  played.Boot();
  // The port is fixed, so each run takes a loopback address of its own.
  const std::string host = fmt::format("127.1.{}.{}", getpid() >> 8 & 255, getpid() & 255);
  // Listens before the script connects; the connections wait in its queue until they are accepted
  // further down.
  platform::TcpListener tool(platform::ResolveHost(host, 1089).at(0));
  played.Lua("host = '" + host + "'");
  // While the debugger is off, connecting opens nothing and just logs the reason. The switch also
  // turns the log level off, and later back to All.
  played.Lua(
      "Go = CS.GoHelp Go.OpenDebugger(false) Go.ConnectServer(host, print) assert(not Go.IsConnectServer())");
  EXPECT_EQ(Launcher::Instance()->LogLevel, Launcher::LogLevelShow::Off);
  EXPECT_TRUE(played.Logged("isOpenDebugger is false"));
  played.Lua(
      "Go.OpenDebugger(true) for i = 1, 2 do Go.ConnectServer(host, print) end assert(Go.IsConnectServer())");
  EXPECT_EQ(Launcher::Instance()->LogLevel, Launcher::LogLevelShow::All);
  EXPECT_TRUE(tool.Accept(30) && tool.Accept(30));  // the second call closed the first connection
  played.Lua("Go.CloseClient() assert(not Go.IsConnectServer())");
  RemoteNetDebug::ReleaseMonitors();
}

}  // namespace
