#include <gtest/gtest.h>

#include <algorithm>

#include "base/codec.h"
#include "base/error_of.h"
#include "base/secrets.h"
#include "core/script_map.h"
#include "devtools/remote/inspector/scene_inspector.h"
#include "devtools/remote/inspector/serializer.h"
#include "platform/canvas/input_field.h"
#include "platform/gpu/renderer.h"
#include "platform/gpu/sprite.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"
#include "support/hex.h"

using namespace platform;
using namespace RemoteNetDebug;
using Helper = AmbrelGameObjectHelper;

namespace Inspected {

enum class Mood { Calm, Wild };
DESCRIBE_ENUM(Mood, Calm, Wild)

struct Prices : TolvekCore::ScriptMap<std::string, float> {};
DESCRIBE(Prices, SharedObject) { Prices::DescribeMap(d); }

struct Sample : Component {
  int count = 1, fixed = 2, inner = 3, told = 0;
  Text note;
  std::string name = "skipped", token = "secret";
  Color color;
  std::vector<int> empty;
  float speed = 0;

  float Speed() const { return speed; }
  void SetSpeed(float now) { speed = now; }
  int Broken() const { throw std::runtime_error("no luck"); }
  void OnAnimated() override { ++told; }
};
DESCRIBE(Sample, Component) {
  FIELDS(count, note, name, token, color, empty);
  RANGE(count, 0, 9);
  READ_ONLY_LOCALS(fixed);
  HIDDEN(inner);
  PROPERTY(Broken, Broken);
  PROPERTY(Speed, Speed, SetSpeed);
  PROPERTY(Pace, Speed, SetSpeed);  // the same value by another name
}

struct Unlit : Sample {
  Color Shown() const { return {}; }
  void SetColor(Color now) { color = now; }
};
DESCRIBE(Unlit, Sample) { PROPERTY(color, Shown, SetColor); }  // hides the field

}  // namespace Inspected

namespace {

using namespace Inspected;

template <class T>
std::string Wire(const T& live) {  // its kind, then its payload
  const auto value = SerializeTypeHelper::GetSerializeValue(TypeOf<T>(), &live);
  if (!value) return "nothing";
  const std::string entry = ToBytes(SerializeType{.SerializeValue = *value});
  EXPECT_EQ(ToBytes(FromBytes<SerializeType>(entry)), entry);
  return std::to_string(int(value->ValueType())) + ": " + Hex(entry.substr(7));
}

std::string Shown(const Any& live) { return SerializeTypeHelper::GetSerializeValue(live)->ToString(); }

TEST(InspectorValues, HaveTheirWireForms) {
  const auto texture = Make<Texture>(1, 1), destroyed = Make<Texture>(1, 1);
  texture->name = "t";
  destroyed->Destroy();
  const auto prices = Make<Prices>();
  EXPECT_EQ(Wire(prices), "nothing");
  prices->Set("a", 1);
  const std::pair<std::string, std::string> cases[] = {
      {Wire(5), "0: 02 05 00 00 00"},
      {Wire(true), "0: 0B 01"},
      {Wire(std::int16_t(-1)), "0: 04 FF FF"},
      {Wire(u'é'), "0: 0A C3 A9"},
      {Wire(std::string("abc")), "0: 0C 03 61 62 63"},
      {Wire(Text()), "-1: 0E " + Hex("Null Reference")},
      {Wire(Vec2{1, 2}), "1: 00 00 80 3F 00 00 00 40"},
      {Wire(Mood::Wild), "8: 0E " + Hex("Inspected.Mood") + " 04 " + Hex("Wild")},
      {Wire(texture), "5: 01 74"},
      {Wire(destroyed), "5: 10 " + Hex("Null TextureName")},
      {Wire(Shared<Sprite>()), "-1: 0E " + Hex("Null Reference")},
      {Wire(Color32{1, 2, 3, 4}), "0: 0C 0C " + Hex("(1, 2, 3, 4)")},
      {Wire(std::vector<std::uint8_t>{7, 8}), "1000: 00 00 00 00 02 00 00 00 00 07 00 08"},
      {Wire(std::vector<std::vector<int>>(2)), "nothing"},
      {Wire(std::vector<Shared<Texture>>{nullptr, texture}),
       "1000: 00 00 00 00 02 00 00 00 0C 0E " + Hex("Null Reference") + " 0C 01 74"},
      {Wire(prices), "1001: 00 00 00 00 00 00 00 00 01 00 00 00 0C 01 61 08 00 00 80 3F"}};
  for (const auto& [wire, wanted] : cases) EXPECT_EQ(wire, wanted);
}

TEST(InspectorValues, EndInATextWhereTheyNestTooDeeply) {
  Any nested = 1;
  for (int level = 1; level <= 40; ++level) {
    nested = std::vector<Any>{nested};
    if (level == 16) EXPECT_EQ(Shown(nested), std::string(16, '[') + "1" + std::string(16, ']'));
  }
  EXPECT_TRUE(Shown(nested).starts_with(std::string(16, '[') + "std.vector"));
  EXPECT_TRUE(Wire(nested).starts_with("1000"));
}

TEST(InspectorValues, FromAPeerAreChecked) {
  const auto read = [](const std::string& hex) {
    std::string text;
    const auto error = ErrorOf(
        [&] { text = FromBytes<SerializeType>(FromHex("00 00 00 " + hex)).SerializeValue.ToString(); });
    return error.value_or(text);
  };
  std::string endless = "E8 03 00 00";
  for (int i = 0; i < 20; ++i) endless += " E8 03 00 00 01 00 00 00";
  EXPECT_EQ(read("06 00 00 00 01 74"), "t");
  EXPECT_EQ(read("00 00 00 00 0D 0F 00 00 00 00 00 00 00 00 00 00 00 00 00 01 80"), "-1.5");
  EXPECT_EQ(read("00 00 00 00 63"), "");
  EXPECT_EQ(read("0C 00 00 00"), "unknown kind of value: 12");
  EXPECT_EQ(read("E8 03 00 00 0C 00 00 00 FF FF FF 7F"), "unknown kind of value: 12");
  EXPECT_EQ(read("E7 03 00 00 00 00 00 00 FF FF FF 7F FE"), "end of data");
  EXPECT_EQ(read(endless), "values nested too deeply");
}

class Inspector : public testing::Test {
 protected:
  AmbrelComponent Look(std::size_t index, InspectorMode mode = InspectorMode::Normal) {
    return Helper::GetComponents(object.Id(), mode).value().ambrelComponentList.at(index);
  }
  static std::string Members(const AmbrelComponent& component) {
    std::string text;
    for (const SerializeType& entry : component.SerializeValueList)
      text += entry.FileNameStr + (entry.CanWrite ? "=" : ":") + entry.SerializeValue.ToString() + " ";
    return text;
  }
  static void Edit(AmbrelComponent& component, std::string_view name, SerializeValueBase value) {
    std::ranges::find(component.SerializeValueList, name, &SerializeType::FileNameStr)->SerializeValue =
        value;
  }
  void SendBack(const AmbrelComponent& component) {
    Helper::UpdateComponentProperties(
        {object.Id(), component.InstanceID, "", component.Enable, -1, component});
  }

  Inspector() {
    Secrets::IsSecret = [](std::string_view key) { return key == "token"; };
  }
  ~Inspector() override { Secrets::IsSecret = before_; }

  App app;
  CaughtLog log;
  const Ref<SceneObject> object = SceneObject::Create("hero");

 private:
  const Delegate<bool(std::string_view)> before_ = Secrets::IsSecret;
};

TEST_F(Inspector, ListsTheScenesAndThenWhatIsKept) {
  const auto hand = SceneObject::Create("hand", object), kept = SceneObject::Create("kept");
  kept->KeepAcrossLoads();
  object->SetActive(false);
  object->SetLocalScale({0, 1, 0});
  hand->SetLocalScale({0, 0, 1});
  hand->tag = "Player", hand->layer = 5;
  EXPECT_FALSE(Helper::GetComponents(kept.Id()));

  const std::vector<AmbrelScene> scenes = Helper::GetAmbrelSceneList().ambrelSceneList;
  ASSERT_EQ(scenes.size(), 2u);
  const AmbrelGameObject &hero = scenes[0].gameObjectList.at(0), &child = hero.childNodeList.at(0);
  EXPECT_EQ(child.InstanceID, hand.Id());
  EXPECT_EQ(child.Tag + std::to_string(child.Layer), "Player5");
  EXPECT_TRUE(child.ActiveSelf && !child.ActiveInHierarchy && child.ScaleInZero && !hero.ScaleInZero);
  EXPECT_EQ(scenes[1].InstanceID, 0x7FFFFFFF);
  EXPECT_EQ(scenes[1].gameObjectList.at(0).Name, "kept");
  EXPECT_TRUE(Helper::GetComponents(kept.Id()) && Helper::GetComponents(hand.Id()));
  DestroyNow(kept);
  EXPECT_FALSE(Helper::GetComponents(kept.Id()));
}

TEST_F(Inspector, AnObjectTakesOnlyTheChangeThatIsNamed) {
  using enum UpdateGameObjectProperties::OperateType;
  Helper::UpdateGameObjectProperties({object.Id(), false, 5, "ignored", SetLayer});
  EXPECT_TRUE(object->ActiveSelf() && object->tag.empty());
  Helper::UpdateGameObjectProperties({object.Id(), false, 6, "Player", SetTag});
  EXPECT_THROW(Helper::UpdateGameObjectProperties({object.Id(), true, 32, "", SetLayer}), std::out_of_range);
  EXPECT_EQ(object->tag + std::to_string(object->layer), "Player5");
}

TEST_F(Inspector, ShowsMembersByMode) {
  object->Add<Sample>();
  const std::string fields = "count=1 note=Null Reference token:*** color=(1, 1, 1, 1) fixed:2 ";
  EXPECT_EQ(Members(Look(1)), fields + "Speed=0 Pace=0 ");
  EXPECT_EQ(log.Text(), "Sample    Broken访问异常\nno luck\n");
  EXPECT_EQ(Members(Look(1, InspectorMode::Debug)), fields + "inner:3 Speed=0 Pace=0 ");
}

TEST_F(Inspector, AppliesWhatFitsAndNothingElse) {
  const auto sample = object->Add<Sample>();
  AmbrelComponent edited = Look(1, InspectorMode::Debug);
  Edit(edited, "count", {PrimitiveValue{10}});  // out of its range
  for (const char* name : {"fixed", "inner"}) Edit(edited, name, {PrimitiveValue{7}});
  Edit(edited, "color", {ColorValue{{1, 0, 0, 1}}});
  Edit(edited, "Speed", {PrimitiveValue{2.5f}});
  SendBack(edited);
  EXPECT_EQ(Members(Look(1, InspectorMode::Debug)),
            "count=1 note=Null Reference token:*** color=(1, 0, 0, 1) fixed:2 inner:3 Speed=2.5 Pace=2.5 ");
  EXPECT_TRUE(!sample->note && sample->token == "secret" && sample->told > 0);

  edited = Look(1);
  Edit(edited, "Speed", {PrimitiveValue{4}});  // a number of another type
  Edit(edited, "note", {PrimitiveValue{std::string("set")}});
  SendBack(edited);
  EXPECT_TRUE(sample->speed == 2.5f && sample->note.View() == "set");
}

TEST_F(Inspector, SetsOnlyWhatAToolChanged) {
  const auto unlit = object->Add<Unlit>();
  unlit->color = {1, 0, 0, 1};
  AmbrelComponent edited = Look(1);
  SendBack(edited);
  EXPECT_TRUE(unlit->color == (Color{1, 0, 0, 1}) && unlit->told == 0);
  Edit(edited, "color", {ColorValue{{0, 1, 0, 1}}});
  SendBack(edited);
  EXPECT_EQ(unlit->color, (Color{0, 1, 0, 1}));
}

TEST_F(Inspector, WhatAPlayerTypesIsHisOwn) {
  const auto field = object->Add<InputField>();
  const auto label = SceneObject::Create("Text", object)->Add<Label>();
  field->textComponent = label;
  const auto shows = [&](std::string_view text) {
    const std::string both =
        Members(Look(1)) + Members(Helper::GetComponents(label->object->Id())->ambrelComponentList.at(1));
    return both.find(text) != both.npos;
  };
  field->SetText("typed");
  label->SetText("typed");
  EXPECT_TRUE(shows("text=typed"));
  for (const bool personal : {true, false}) {
    field->personal = personal;
    field->contentType = personal ? ContentType::Standard : ContentType::Password;
    EXPECT_FALSE(shows("typed"));
    AmbrelComponent edited = Look(1);
    Edit(edited, "text", {PrimitiveValue{std::string("***")}});
    if (personal) Edit(edited, "personal", {PrimitiveValue{false}});
    if (!personal) Edit(edited, "contentType", {EnumValue{"platform.ContentType", "Standard"}});
    SendBack(edited);
    EXPECT_EQ(field->text, "typed") << "the mask is no value";
    EXPECT_FALSE(shows("typed")) << "a tool cannot end the guard";
  }
}

TEST_F(Inspector, ADisabledRendererStaysSo) {
  const auto renderer = object->Add<MeshRenderer>();
  renderer->SetEnabled(false);
  AmbrelComponent edited = Look(1);
  SendBack(edited);
  EXPECT_FALSE(renderer->Enabled());
  edited.Enable = true;
  SendBack(edited);
  EXPECT_TRUE(renderer->Enabled());
}

TEST_F(Inspector, ThePlacementIsEditedLikeAComponent) {
  AmbrelComponent edited = Look(0);
  EXPECT_TRUE(edited.Name == "Placement" && edited.Enable && !edited.IsActiveAndEnabled);
  Edit(edited, "localPosition", {Vector3Value{{1, 2, 3}}});
  SendBack(edited);
  EXPECT_EQ(object->Position(), (Vec3{1, 2, 3}));

  object->SetRect({});
  edited = Look(0);
  Edit(edited, "sizeDelta", {Vector2Value{{30, 40}}});
  SendBack(edited);
  EXPECT_EQ(object->Size(), (Vec2{30, 40}));
}

}  // namespace
