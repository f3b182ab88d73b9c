/*
 * Drives the handle API from Lua, where objects are named by small integers instead of references.
 * A shown template with GoComponents registers its root and its listed elements, later calls reach
 * objects by those numbers, and destroying the root frees them for reuse. The exact numbers are
 * asserted because scripts may hold on to one, so the order of handing out and freeing is part of
 * what is checked. Handles for sprites and for pools are covered as well.
 */
#include "game/script/go_api.h"
#include "platform/canvas/image.h"
#include "platform/gpu/text_mesh.h"
#include "presentation/pool/pool_manager.h"
#include "scripted_screen.h"
#include "ui/components/motion/followers.h"
#include "ui/framework/widgets/element_template.h"
#include "ui/framework/widgets/qir_shadow.h"

using namespace platform;
using LumoCall::GoComponents, LumoCall::UObjectIndexMap;

namespace {

using Handles = ScriptedScreen;

// An entry of _elementComponent names a child and a component type. Its place in the list is the
// element index: 0 is the icon, 1 the name.
constexpr const char* kUnit = R"({"name": "unit",
  "components": [{"class": "GoComponents", "_elementComponent": ["icon#SpriteRenderer", "name#TextMesh"]}],
  "children": [{"name": "icon", "components": [{"class": "MeshFilter"}, {"class": "SpriteRenderer"}]},
               {"name": "name", "components": [{"class": "TextMesh"}]}]})";

// The root's handle first, then those of the elements in the order they are listed.
std::vector<int> HandlesOf(Ref<SceneObject> object) {
  std::vector<int> all = object->Get<GoComponents>()->ElementIds();
  all.insert(all.begin(), object->Get<GoComponents>()->ObjectId());
  return all;
}

TEST_F(Handles, TheRootComesFirstAndTheOneFreedLastIsUsedAgainFirst) {
  const Node first = Show(kUnit);
  // The root takes 1, then the elements are numbered from the last to the first: name gets 2 and
  // icon 3.
  EXPECT_EQ(HandlesOf(first), (std::vector{1, 3, 2}));
  EXPECT_EQ(Lua("note(Api.GetElementCount(1), Api.GetElementObjectId(1, 0), Api.GetGameObject(3).name)"),
            "2,3,icon");
  // While the hook runs, the handle must still lead to the object. The hook then fails on purpose,
  // which must not stop the handles from being freed.
  Lua("function Api.onMainObjectDestroyEvent(id) note(id, Api.GetTransform(id).name) error 'no' end");
  DestroyNow(first);
  EXPECT_EQ(Lua("Api.onMainObjectDestroyEvent = nil"), "1,unit");
  // The error raised by the hook went to the log; taking it also empties the log.
  EXPECT_NE(TakeLog(), "");
  // Freed in the order 1, 2, 3 and reused from the end: the root gets 3, name 2 and icon 1.
  EXPECT_EQ(HandlesOf(Show(kUnit)), (std::vector{3, 1, 2})) << "a failing hook keeps no handle";
  // Handle 3 is the new root. Its copy takes 4 and, for its two elements, 5 and 6, so the next
  // copy starts at 7; that one goes under handle 1, the icon.
  EXPECT_EQ(Lua("note(Api.InstantiateMainObjectId(3), Api.InstantiateMainObjectIdByParent(3, 1)) "
                "note(Api.GetTransform(4):Path(), Api.GetTransform(7):Path())"),
            "4,7 Canvas/unit(Clone),Canvas/unit/icon/unit(Clone)");
}

TEST_F(Handles, WhatWasRegisteredBeforeAClearFreesNothing) {
  const Node old = Show(kUnit);
  // ReleaseAll empties the table and drops the position hook, but the destroy hook stays, as the
  // notes further down show.
  Lua("Api.onMainObjectDestroyEvent, Api.onGetPositionEvent = note, note Api.ReleaseAll()");
  EXPECT_EQ(Lua("note(Api.ToMainObjectId(unit))"), "0");
  const Node fresh = Show(kUnit);
  // The old unit once had the numbers that now belong to the fresh one. Its end must neither free
  // them nor call the destroy hook.
  DestroyNow(old);
  EXPECT_EQ(HandlesOf(fresh), (std::vector{1, 3, 2}));
  EXPECT_EQ(Lua("Api.GetPosition(1) note(Api.GetTransform(2).name)"), "name");
  DestroyNow(fresh);
  EXPECT_EQ(Lua(), "1");
  EXPECT_EQ(TakeLog(), "");

  // Here the hook clears the table in the middle of the destruction and registers the canvas,
  // which receives handle 1. The rest of the destruction must not free that number, though it was
  // the unit's own.
  const Node last = Show(kUnit);
  Lua("function Api.onMainObjectDestroyEvent() Api.ReleaseAll() Api.ToMainObjectId(canvas) end");
  DestroyNow(last);
  EXPECT_EQ(GoComponents::GetTransform(1), canvas) << "also when its own hook cleared";
}

TEST_F(Handles, WrongHandlesGiveNoneOrAnError) {
  Show(kUnit);
  // Zero and the tested negative handles quietly give nil, and TryGetTransform reports an unused
  // number without logging.
  EXPECT_EQ(
      Lua("note(Api.GetTransform(0), Api.GetTransform(-5), Api.GetGameObject(0), Api.GetGameObject(-1)) "
          "note(CS.LumoCall.GoComponents.TryGetTransform(9))"),
      "nil,nil,nil,nil false,nil");
  EXPECT_EQ(TakeLog(), "");
  // An unused number within the table gives nil and a log line, while 100000, far beyond it, is an
  // error in the list below.
  EXPECT_EQ(Lua("note(Api.GetTransform(9))"), "nil");
  EXPECT_EQ(TakeLog(), "无法找到对象id:9\n");
  // Among the causes are a component the object lacks, an element index of 2 where there are two
  // elements, an element used as a root, and a number that stands for no sprite. The last chunk
  // also leaves the unit inactive, which the next step needs.
  for (const char* chunk :
       {"Api.GetTransform(100000)", "Api.GetGameObject(-2)", "Api.SetActive(9, true)",
        "Api.SetTextOftext(3, '')", "Api.GetElementObjectId(1, 2)", "Api.GetElementCount(2)",
        "Api.GetMainObjectId(canvas)", "Api.SetSpriteRendererOfSprite(3, 2)",
        "Api.SetSizeWithCurrentAnchors(1, 0, 5)", "Api.SetActive(1, false) Api.InstantiateMainObjectId(1)"})
    EXPECT_TRUE(Refuses(chunk));

  TakeLog();
  // An object created under an inactive parent has not woken and so has no handle: the result is
  // 0, and the log shows the active state along its path. Once the unit is active, it gets the
  // next free number, 4.
  EXPECT_EQ(Lua("late = SceneObject.Create('late', unit) note(Api.ToMainObjectId(late))"), "0");
  EXPECT_EQ(TakeLog(), "ToMainObjectId 对象还未唤醒, 就开始使用了:Canvas(True)/unit(False)/late(True)\n");
  EXPECT_EQ(Lua("Api.SetActive(1, true) note(Api.GetMainObjectId(late))"), "4");
}

TEST_F(Handles, PlaceObjectsAndFillTheirComponents) {
  const Node unit = Show(kUnit);
  // The unit holds 1 to 3, so the plate is 4 and its elements, numbered from the last, are Image
  // 5, QirShadow 6, UIFollowWorld 7, Label 8 and Camera 9. An entry with nothing before the #
  // means the object itself.
  const Node plate = Show(R"({"name": "plate", "components": [{"class": "Image", "sprite": "ui/gold"},
    {"class": "QirShadow"}, {"class": "UIFollowWorld"}, {"class": "GoComponents", "_elementComponent":
      ["text#Camera", "text#Label", "#UIFollowWorld", "#QirShadow", "#Image"]}],
    "children": [{"name": "text", "components": [{"class": "Label"}, {"class": "Camera"}]}]})");
  // Takes the sprite off the image so that the script has to put it back by handle; the Shared
  // keeps it alive meanwhile.
  const Shared<Sprite> gold = std::exchange(plate->Get<Image>()->sprite, nullptr);
  Set("gold", UObjectIndexMap::AddMapObject(gold.Get()));
  // The unit stands at 1,2,3, scaled by 2 and turned by 90 degrees, so the icon's local 1,0,0
  // becomes 0,2,0 and ends at 1,4,3. Set to zero it falls back to 1,2,3. A world angle of 120
  // under a parent at 90 leaves a local 30. The text sizes are read before and after the font
  // grows, so they must be measured anew.
  EXPECT_EQ(Lua(R"(
    Api.onGetPositionEvent = note
    Api.SetPosition(1, 1, 2, 3) Api.SetLocalScale(1, 2, 2, 2) Api.SetLocalEulerAngles(1, 0, 0, 90)
    Api.SetLocalPosition(3, 1, 0, 0) Api.GetPosition(3) Api.SetLocalPositionToZero(3) Api.GetPosition(3)
    Api.SetEulerAngles(3, 0, 0, 120) note(Api.GetTransform(3):Angles().z)
    Api.SetSpriteRendererOfSprite(3, gold) Api.SetSpriteRendererOfFlip(3, false, true)
    Api.SetSpriteRendererOfSortingOrder(3, 7) Api.SetTextMeshOftext(2, 'Ann') Api.SetBehaviourOfDisable(2)

    Api.SetImageOfsprite(5, gold) Api.SetShadowOfeffectColor(6, 1, 0, 0, 1) Api.SetSizeWithCurrentAnchors(4, 1, 30)
    Api.SetUIFollowWorldOfWorkCamera(7, 9) Api.DoUIFollowWorldOfStartFollow(7, 0, 0, 5)
    Api.SetTextOftext(8, 'abc')
    local width, height = Api.GetTextOfPreferredWidth(8), Api.GetTextOfPreferredHeight(8)
    Api.SetTextOfFontSize(8, 28)
    note(Api.GetTextOfPreferredWidth(8) > width * 1.5, Api.GetTextOfPreferredHeight(8) > height * 1.5))"),
            "1,4,3 1,2,3 30 true,true");
  const SpriteRenderer& icon = *unit->Child("icon")->Get<SpriteRenderer>();
  EXPECT_TRUE(icon.sprite == gold && !icon.flipX && icon.flipY && icon.sortingOrder == 7);
  const TextMesh& name = *unit->Child("name")->Get<TextMesh>();
  EXPECT_TRUE(name.text == "Ann" && !name.Enabled());
  // Axis 1 is the height: it becomes 30, and the width stays at 100.
  EXPECT_TRUE(plate->Get<Image>()->sprite == gold && plate->Size() == (Vec2{100, 30}));
  EXPECT_EQ(plate->Get<QirShadow>()->EffectColor().r, 1);
  EXPECT_EQ(plate->Get<UIFollowWorld>()->WorkCamera, plate->Child("text")->Get<Camera>());
}

TEST_F(Handles, FillBatchedGroups) {
  // Numbered from the last entry, the image group is 2, the text group 3 and the template 4, with
  // the root at 1.
  const Node marks = Show(R"({"name": "marks", "components": [
    {"class": "QirUIElementTemplate", "sourceImageGroup": "i", "destImageGroup": "i", "sourceTextGroup": "t",
     "destTextGroup": "t"},
    {"class": "GoComponents", "_elementComponent": ["#QirUIElementTemplate", "t#QirUITextGroup", "i#QirUIImageGroup"]}],
    "children": [{"name": "i", "components": [{"class": "QirUIImageGroup"}]},
                 {"name": "t", "components": [{"class": "QirUITextGroup"}]}]})");
  // Elements in a group have ids of their own, counting from 1. The image is 1, its copy 2, and
  // the copy made through the template 3. The copy is taken after the image was switched off, so
  // it is inactive too.
  EXPECT_EQ(Lua(R"(
    local image = Api.AddQirUIImageGroupOfDrawElement(2, 0, 1, 2, 3, 4)
    Api.SetQirUIImageGroupElementOfSpriteIndex(2, image, 5) Api.SetQirUIImageGroupElementOfPosition(2, image, 6, 7)
    Api.SetQirUIImageGroupElementOfSize(2, image, 8, 9) Api.SetQirUIImageGroupElementOfActive(2, image, false)
    local copy = Api.CopyQirUIImageGroupOfDrawElement(2, image)
    note(copy, Api.GetQirUIImageGroupElementOfActive(2, copy), Api.CopyQirUIElementOfImageIndex(4, image))
    Api.RemoveQirUIImageGroupOfDrawElement(2, image)
    local text = Api.AddQirUITextGroupOfDrawElement(3, 'a', 1, 2)
    Api.SetQirUITextGroupElementOfText(3, text, 'b') Api.SetQirUITextGroupElementOfPosition(3, text, 3, 4)
    note(Api.CopyQirUITextGroupOfDrawElement(3, text), Api.GetQirUITextGroupElementOfActive(3, 2)))"),
            "2,false,3 2,true");
  const QirUIImageGroup& images = *marks->Child("i")->Get<QirUIImageGroup>();
  // The copy keeps the values set before it was made, although its source has been removed.
  const ImageElement image = *images.FindElement(2);
  EXPECT_EQ((std::vector<float>{float(image.spriteIndex), image.x, image.y, image.w, image.h}),
            (std::vector<float>{5, 6, 7, 8, 9}));
  EXPECT_FALSE(images.FindElement(1));
  const TextElement text = *marks->Child("t")->Get<QirUITextGroup>()->FindElement(2);
  EXPECT_TRUE(text.text == "b" && text.x == 3 && text.y == 4);
  EXPECT_TRUE(Refuses("Api.GetQirUIImageGroupElementOfActive(2, -1)"));
  EXPECT_TRUE(Refuses("Api.ClearQirUITextGroupOfDrawElement(2)")) << "a group of the other kind";
}

TEST_F(Handles, SpawnFromPools) {
  loader->files["unit"] = LoadTemplate(kUnit);
  PoolManager::Instance().Create("Units");
  // An unknown pool gives -1. A known one gets a handle at once, but spawning yields 0 until its
  // template has loaded.
  EXPECT_EQ(Lua("pool, root = Api.AddPool('Units', 'unit'), Api.ToMainObjectId(canvas) "
                "note(Api.AddPool('None', 'unit'), pool, Api.PoolSpawnImmediate(pool, root))"),
            "-1,1,0");
  PoolManager::Instance().PreLoad("unit", 0, {}, "Units", {});
  // Delivers the template requested by the preload, after which the pool can spawn.
  loader->Answer();
  // The canvas already has handle 1, so the unit gets 2. The calls ending in _s ignore a wrong
  // object or pool handle, and the unit stays active. Spawning again returns 2, since a pooled
  // object keeps its handle while it is inactive.
  EXPECT_EQ(Lua(R"(
    local id = Api.PoolSpawnImmediate(pool, root)
    local unit = Api.GetTransform(id)
    note(id, unit:Parent().name, unit:IsActive())
    Api.PoolDeSpawn_s(pool, 9) Api.PoolDeSpawn_s(-1, id) Api.PoolDeSpawn_s(5, id) note(unit:IsActive())
    Api.PoolDeSpawn(pool, id) note(unit:IsActive(), Api.PoolSpawnImmediate(pool, root))
    Api.PoolDeSpawn_s(pool, id) note(unit:IsActive()))"),
            "2,Canvas,true true false,2 false");
  EXPECT_TRUE(Refuses("Api.RemovePool(pool) Api.PoolSpawnImmediate(pool, root)"));
  // The manager is a shared instance, so the pools made here have to go before another test runs.
  PoolManager::Instance().DestroyAll();
}

}  // namespace
