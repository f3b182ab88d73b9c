/*
 * Describes a small family of types to the reflection layer, then reads, writes, calls, clones and
 * fills their members by name alone. A fixture builds a fresh bag of items for its tests, while
 * static members keep what a test writes into them. Further tests carry objects through JSON,
 * through holders that remember the class of their value, and through attributes attached to types
 * and enum values. Many checks tell apart three outcomes: a found value, an empty result for a
 * missing member, and an exception for a wrong value or call.
 */
#include "core/reflection.h"

#include <gtest/gtest.h>

#include "base/json_tree.h"
#include "base/methods.h"
#include "core/attributes.h"
#include "core/reflection_list.h"
#include "support/caught_log.h"

namespace Engine::Ambrel {
namespace {

using namespace ReflectHelper;

enum class EKind : std::int16_t { None, Sword = 2, Bow = 3, Any = -1 };

struct Point {
  float x = 0, y = 0;
};
struct Item : platform::SharedObject {
  std::string name;
  EKind kind = EKind::None;
  Point pos;
};
struct Weapon : Item {
  std::int32_t damage = 0;
  platform::Array<std::int64_t> levels;
};
struct Bag : platform::SharedObject {
  std::vector<platform::Shared<Item>> items;
  std::vector<Point> points;
  platform::Text label;
  std::map<int, int> cache_;  // its type has no description
  // The map test writes this field directly and gets 7 from "7", while a write through the
  // property Volume multiplies by ten.
  int volume_ = 0;
  static inline int made = 0;

  int GetVolume() const { return volume_; }
  void SetVolume(int volume) { volume_ = volume * 10; }
  int GetCount() const { return int(items.size()); }
  // The out parameter shows that a call by name writes results back into the argument array, and a
  // null item must be refused before the reference is formed.
  int Put(Item& item, int times, platform::Out<std::string> name) {
    for (int i = 0; i < times; ++i) items.emplace_back(&item);
    name = item.name;
    return GetCount();
  }
  static int Twice(int number) { return 2 * number; }
};

DESCRIBE_ENUM(EKind, None, Sword, Bow, Any)
DESCRIBE(Point) { FIELDS(x, y); }
DESCRIBE(Item, platform::SharedObject) { FIELDS(name, kind, pos); }
DESCRIBE(Weapon, Item) { FIELDS(damage, levels); }
// FIELDS are found as serialized fields. LOCALS are reachable through GetNonPublicField and
// CreateByMap, but GetSerializeField doesn't find them.
DESCRIBE(Bag, platform::SharedObject) {
  FIELDS(items, points, label);
  LOCALS(cache_, volume_);
  PROPERTY(Volume, GetVolume, SetVolume);
  // Without a setter the property is read-only, which also keeps it out of the serialized
  // properties.
  PROPERTY(Count, GetCount);
  METHODS(Put, Twice);
  // A negative index turns into a huge size_t, so at() throws for it just as for one past the end.
  METHOD("Take", [](Bag& self, int index) { return self.items.at(std::size_t(index)); });
  METHOD("Clear", [](Bag& self) { self.items.clear(); });
  METHOD("Clear", [](Bag& self, int left) { self.items.resize(std::size_t(left)); });
  STATICS(made);
}

struct Reflection : testing::Test {
  Reflection() {
    bag.label = "old";
    bag.points = {{1, 2}, {3, 4}};
    // The three holders cover a plain item, an item of a derived class and an empty holder, which
    // paths must survive.
    bag.items = {platform::Make<Item>(), platform::Make<Weapon>(), {}};
    bag.items[1]->name = "axe";
    bag.items[1]->pos = {5, 6};
  }
  Bag bag;
};

TEST_F(Reflection, ValuesByPath) {
  const struct {
    const char* path;
    float value;
  } cases[] = {{"points[1].x", 3}, {"items[1].pos.y", 6}, {"items.Array.data[1].pos.x", 5}};
  // With true as third argument the spelling items.Array.data[1] is understood. Without it the
  // same element isn't found, as the list of failing paths below shows.
  for (const auto& c : cases) EXPECT_EQ(GetValueByPath(&bag, c.path, true).Get<float>(), c.value) << c.path;
  EXPECT_EQ(GetValueByPath(&bag, "items[1].name").Get<std::string>(), "axe");
  // The holder is declared for Item, yet damage is found because the path follows the class of the
  // object itself.
  EXPECT_EQ(GetValueByPath(&bag, "items[1].damage").Get<int>(), 0) << "members of the object's own class";
  EXPECT_EQ(GetValueByPath(&bag, "Count").Get<int>(), 3);
  EXPECT_EQ(GetValueByPath(&bag, "").As<Bag>(), &bag);
  // An empty holder, an index out of range, an unknown member and a malformed path all give an
  // empty value instead of an exception.
  for (const char* path : {"items[2].name", "items[2]", "items[-1]", "items[3]", "points[0].z", "points[x]",
                           "a..b", ".", "label[0]", "items.Array.data[1]"}) {
    EXPECT_FALSE(GetValueByPath(&bag, path)) << path;
  }

  EXPECT_TRUE(SetValueByPath(&bag, "items[1].pos.x", 7));
  EXPECT_TRUE(SetValueByPath(&bag, "label", "new"));
  EXPECT_TRUE(SetValueByPath(&bag, "points[0]", Point{8, 9}));
  EXPECT_TRUE(SetValueByPath(&bag, "Volume", 2));
  // The quotient is the double 200000, which an int32 field accepts because the value fits.
  EXPECT_TRUE(SetValueByPath(&bag, "items[1].damage", 2e15 / 1e10));
  EXPECT_EQ(GetValueByPath(&bag, "items[1].damage").Get<int>(), 200000) << "scripts divide";
  EXPECT_ANY_THROW(SetValueByPath(&bag, "items[1].damage", 5e9)) << "fits no int";
  EXPECT_TRUE(SetValueByPath(&bag, "Count", 9)) << "can only be read, and stays";
  EXPECT_TRUE(SetValueByPath(&bag, "items[0]", bag.items[1]));
  // A path that breaks off at an empty holder returns false, whereas a value of the wrong type for
  // an existing member throws.
  EXPECT_FALSE(SetValueByPath(&bag, "items[2].name", "x"));
  EXPECT_THROW(SetValueByPath(&bag, "label", 5), std::runtime_error);
  EXPECT_THROW(SetValueByPath(&bag, "items[0]", &bag), std::runtime_error);
  // Volume was set to 2 and its setter stores 2 * 10 = 20, so the write went through the property
  // and not to the field.
  EXPECT_TRUE(bag.items[1]->pos.x == 7 && bag.label == "new" && bag.points[0].y == 9 && bag.volume_ == 20);
  EXPECT_EQ(bag.items[0], bag.items[1]);

  // These lookups have only types to go by. The elements of items count as Item, so damage isn't
  // found here, though it was in the actual object above.
  EXPECT_EQ(GetTypeByPath(&platform::TypeOf<Bag>(), "items[0]"), &platform::TypeOf<Item>());
  EXPECT_EQ(GetTypeByPath(&platform::TypeOf<Bag>(), "Volume"), &platform::TypeOf<int>());
  EXPECT_STREQ(GetFieldInfoByPath(&platform::TypeOf<Bag>(), "items.Array.data[0].pos.y")->name, "y");
  EXPECT_FALSE(GetFieldInfoByPath(&platform::TypeOf<Bag>(), "items.Array.data[0].damage"));
}

TEST_F(Reflection, MembersByName) {
  using namespace QirRefExtends;
  EXPECT_EQ(GetNonPublicField(bag, "volume_").Get<int>(), 0);
  EXPECT_FALSE(GetPublicField(bag, "Volume"));
  // The number 3 is converted to the enum value Bow.
  EXPECT_TRUE(SetPublicField(*bag.items[1], "kind", 3));
  EXPECT_EQ(bag.items[1]->kind, EKind::Bow) << "a field of the base class";
  EXPECT_FALSE(SetPublicField(bag, "none", 1));
  EXPECT_TRUE(SetPublicStaticField(bag, "made", 5));
  EXPECT_EQ(GetPublicStaticField(bag, "made").Get<int>(), 5);

  // One slot for each parameter of Put, the last being room for the out value. Putting the axe
  // twice brings the bag from 3 items to 5, and its name lands in arguments[2].
  Any arguments[] = {bag.items[1], 2, nullptr};
  EXPECT_EQ(InvokePublicMethod(bag, "Put", arguments).Get<int>(), 5);
  EXPECT_EQ(arguments[2].Get<std::string>(), "axe");
  // The span starts at the second slot and holds just the 2, so Twice returns 4. The instance
  // lookup after it doesn't find static methods and gives an empty value.
  EXPECT_EQ(InvokePublicStaticMethod(bag, "Twice", {arguments + 1, 1}).Get<int>(), 4);
  EXPECT_FALSE(InvokePublicMethod(bag, "Twice", {arguments + 1, 1}));
  Any one = 1;
  EXPECT_EQ(InvokePublicMethod(bag, "Take", {&one, 1}).As<Item>(), bag.items[1].Get());
  EXPECT_THROW(InvokePublicMethod(bag, "Clear"), std::runtime_error) << "several of that name";
  EXPECT_THROW(InvokePublicMethod(bag, "Put"), std::invalid_argument);
  arguments[0] = nullptr;
  EXPECT_THROW(InvokePublicMethod(bag, "Put", arguments), platform::NullReference);

  // Two fields of Weapon itself and the three inherited from Item.
  EXPECT_EQ(GetAllSerializeFields(platform::TypeOf<Weapon>()).size(), 5u);
  EXPECT_TRUE(GetSerializeField(platform::TypeOf<Weapon>(), "name"));
  EXPECT_FALSE(GetSerializeField(platform::TypeOf<Bag>(), "volume_"));
  EXPECT_TRUE(GetSerializePropertie(platform::TypeOf<Bag>(), "Volume"));
  EXPECT_FALSE(GetSerializePropertie(platform::TypeOf<Bag>(), "Count"));
}

TEST_F(Reflection, Classes) {
  const platform::Type &item = platform::TypeOf<Item>(), &weapon = platform::TypeOf<Weapon>();
  EXPECT_EQ(GetType(GetClassName(weapon)), &weapon);
  EXPECT_EQ(GetType("TolvekCore.Misc.MD5Utils")->Name(), "MD5Utils");
  EXPECT_FALSE(GetType(""));
  // The type itself is left out unless the second argument asks for it.
  EXPECT_EQ(GetAllSubTypes(&item), std::vector{&weapon});
  EXPECT_EQ(GetAllSubTypes(&item, true), (std::vector{&item, &weapon}));
  EXPECT_TRUE(Instance(GetClassName(weapon)) && !Instance("Nobody"));

  EXPECT_TRUE(IsStruct(&platform::TypeOf<Point>()) && !IsStruct(&item));
  // An enum counts as numeric, a bool doesn't.
  EXPECT_TRUE(IsNumeric(&platform::TypeOf<EKind>()) && !IsNumeric(&platform::TypeOf<bool>()));
  EXPECT_EQ(GetDefaultEnum(&platform::TypeOf<EKind>())->name, "None");
  EXPECT_EQ(GetDefaultValue(&platform::TypeOf<platform::Text>()).Get<std::string>(), "");
  EXPECT_EQ(GetDefaultValue(&platform::TypeOf<int>()).Get<int>(), 0);
  EXPECT_FALSE(GetDefaultValue(&item));

  // The pointer's type is Item, but the copy must be a whole Weapon. The assertion has to come
  // before the static_cast, which relies on it.
  const auto copy = Clone(bag.items[1].Get());
  ASSERT_TRUE(dynamic_cast<Weapon*>(copy.Get()));
  EXPECT_EQ(static_cast<Weapon&>(*copy).name, "axe");
}

TEST_F(Reflection, ObjectsOutOfMaps) {
  CaughtLog log;
  // The keys volume and cache reach volume_ and cache_, the key unknown is passed over, and values
  // are converted: "7" to an int, "Bow" to the enum, true to 1. Lists come as maps from index to
  // element, and points lacks index 1 on purpose.
  const auto data = platform::JsonTree::parse(
      R"({"volume": "7", "label": "中", "unknown": 1, "cache": {"3": 4},
          "points": {"0": {"x": 1.5}, "2": {}},
          "items": {"0": {"name": "a", "kind": "Bow", "pos": {"y": true}}}})");
  ASSERT_TRUE(CreateByMap(&bag, data));
  // The list is replaced, not merged: the three items of the fixture give way to the single one in
  // the data.
  EXPECT_TRUE(bag.volume_ == 7 && bag.label == "中" && bag.points[0].x == 1.5f && bag.items.size() == 1);
  EXPECT_TRUE(bag.items[0]->name == "a" && bag.items[0]->kind == EKind::Bow && bag.items[0]->pos.y == 1);
  EXPECT_EQ(bag.cache_, (std::map<int, int>{{3, 4}}));
  ASSERT_TRUE(CreateByMap(&bag, platform::JsonTree::parse(R"({"label": null})")));
  EXPECT_FALSE(bag.label);
  EXPECT_FALSE(CreateByMap(&bag, 5));
  // The first line comes from the gap in points, which doesn't make the whole call fail. The
  // second comes from the 5, which is no map.
  EXPECT_EQ(log.Text(),
            "Failed to fill List, because the data can not find the 1 index\n"
            "Field value type does not match Map<string, object>.\n");
}

// ---- holders of any class ----

struct Outsider : platform::SharedObject {
  // Counts constructions, so that the test can prove that none took place.
  Outsider() { ++made; }
  static inline int made = 0;
};
DESCRIBE(Outsider, platform::SharedObject) {}

TEST_F(Reflection, PolymorphicHolders) {
  PolymorphicTypeObject<Item> holder, read;
  holder.Value = bag.items[1];
  holder.OnBeforeSerialize();
  // Only the class name and the JSON pass from one holder to the other, as they would through a
  // file.
  read.typeString = holder.typeString;
  read.json = holder.json;
  read.OnAfterDeserialize();
  ASSERT_TRUE(dynamic_cast<Weapon*>(read.Value.Get()));
  EXPECT_EQ(read.Value->name, "axe");

  // An unknown class name leaves the value as it was.
  read.typeString = "Nobody";
  read.OnAfterDeserialize();
  EXPECT_EQ(read.Value->name, "axe");
  // This class is known but isn't an Item, so the holder must refuse it by its type, before
  // constructing anything.
  read.typeString = GetClassName(platform::TypeOf<Outsider>());
  EXPECT_THROW(read.OnAfterDeserialize(), std::bad_cast);
  EXPECT_EQ(Outsider::made, 0) << "refused before it is made";
  holder.Value = nullptr;
  holder.OnBeforeSerialize();
  EXPECT_TRUE(holder.typeString.empty() && holder.json.empty());
}

TEST(ReflectionList, KeepsWhatLiesBeyondItsSize) {
  ReflectionList<int> list(std::vector{1, 2, 3});
  // Shrinking to 1 leaves 2 and 3 in the array. AddSize then writes 7 over the 2, and growing to 3
  // brings the old 3 back into view.
  list.SetSize(1);
  list.AddSize(1, 7);
  list.SetSize(3);
  EXPECT_TRUE(std::ranges::equal(list.list(), std::vector{1, 7, 3}));
  list.SetSize(100);
  EXPECT_EQ(list.array()[2], 3);
  list.Clear();
  EXPECT_EQ(list.Size(), 0);
}

// Attached at namespace scope, so the attributes are there before the tests of this program run.
const Attached bow(platform::TypeOf<EKind>(), "Bow", new DisplayNameAttribute("弓"));
const Attached item(platform::TypeOf<Item>(), new DisplayNameAttribute("物品"));

TEST_F(Reflection, Attributes) {
  EXPECT_EQ(AttributeHelper::GetAttribute<DisplayNameAttribute>(EKind::Bow)->Name, "弓");
  EXPECT_FALSE(AttributeHelper::GetAttribute<DisplayNameAttribute>(EKind::Sword));
  // A value without a name has no attributes, and asking for them is no error.
  EXPECT_FALSE(AttributeHelper::GetAttribute<DisplayNameAttribute>(EKind(77)));
  // Weapon gets the attribute from its base class Item; the last argument false in the next check
  // turns that inheritance off.
  EXPECT_EQ(GetAttribute<DisplayNameAttribute>(platform::TypeOf<Weapon>())->Name, "物品");
  EXPECT_FALSE(GetAttribute<DisplayNameAttribute>(platform::TypeOf<Weapon>(), {}, false));
}

}  // namespace
}  // namespace Engine::Ambrel
