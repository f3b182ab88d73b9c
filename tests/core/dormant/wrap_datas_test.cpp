/*
 * Checks a tree of scalars, arrays and objects: walking it with a writer, converting its scalars
 * and editing its containers. Convert visits nodes depth first and frames each container, element
 * and property with a before and an after call, which the recorder turns into text. Numeric nodes
 * wrap or cut when they don't fit the target, whereas strings are parsed strictly and throw.
 */
#include "core/dormant/wrap_datas.h"

#include <gtest/gtest.h>

namespace TolvekCore::WrapDatas {
namespace {

using platform::Make;

// Writes down which calls it got.
struct Notes : IDataWriter {
  // Numbers are noted by the overload that was chosen and strings by their content, so a check
  // sees the type but not the value of a number.
  std::string all;
  void BeforeWriteArray(int count) override { all += "[" + std::to_string(count) + " "; }
  void BeforeWriteArrayElement(int index) override { all += std::to_string(index) + ":"; }
  void AfterWriteArrayElement() override { all += ","; }
  void AfterWriteArray() override { all += "]"; }
  void BeforeWriteObject(int count) override { all += "{" + std::to_string(count) + " "; }
  void BeforeWriteProperty(const std::string& name, int index) override {
    all += std::to_string(index) + name + "=";
  }
  void AfterWriteProperty() override { all += ";"; }
  void AfterWriteObject() override { all += "}"; }
  void Write(std::uint8_t) override { all += "u8"; }
  void Write(std::int8_t) override { all += "i8"; }
  void Write(std::int16_t) override { all += "i16"; }
  void Write(std::uint16_t) override { all += "u16"; }
  void Write(std::uint32_t) override { all += "u32"; }
  void Write(std::int64_t) override { all += "i64"; }
  void Write(std::uint64_t) override { all += "u64"; }
  void Write(float) override { all += "f32"; }
  void Write(double) override { all += "f64"; }
  void Write(bool) override { all += "bool"; }
  void Write(std::string_view value) override { all += value; }
};

TEST(WrapDatas, AWalkTellsAllNodesInOrder) {
  const auto array = Make<WrapArray>();
  array->Add(Make<WrapInt>(1));
  array->Add(Make<WrapByte>(std::uint8_t(1)));
  array->Add(Make<WrapArray>());
  const auto root = Make<WrapObject>();
  root->Add("b", array);
  root->Add("a", Make<WrapString>("text"));
  root->Set("c", Make<WrapFloat>(1.f));
  Notes notes;
  root->Convert(notes);
  // Properties keep the order in which they were added, b before a. WrapInt arrives as a 64-bit
  // number, and the empty array still gets its opening and closing calls.
  EXPECT_EQ(notes.all, "{3 0b=[3 0:i64,1:u8,2:[0 ],];1a=text;2c=f32;}");

  // Set accepts null, and the walk is what fails on it.
  root->Set("b", nullptr);
  EXPECT_THROW(root->Convert(notes), platform::NullReference);
}

TEST(WrapDatas, ScalarsTurnIntoOthers) {
  const auto small = Make<WrapSByte>(std::int8_t(-5));
  EXPECT_EQ(small->AsInt(), -5);
  // Negative values wrap: 256 - 5 = 251, and 2^32 - 5 below.
  EXPECT_EQ(small->AsByte(), 251);
  EXPECT_EQ(small->AsUInt(), 4294967291);
  EXPECT_FALSE(small->AsBoole()) << "only what is above 0 is true";
  EXPECT_EQ(small->AsString(), "-5");
  EXPECT_FALSE(small->AsArray() || small->AsObject());

  // The fraction goes first, then the value wraps: 300 - 256 = 44. Cutting is towards zero, so
  // -1.5 gives -1.
  EXPECT_EQ(Make<WrapDouble>(300.7)->AsByte(), 44);
  EXPECT_EQ(Make<WrapDouble>(-1.5)->AsInt(), -1);
  EXPECT_EQ(Make<WrapDouble>(-1.5)->AsUInt(), 4294967295);
  // Above the signed 64-bit range, so a detour through a signed integer would spoil it.
  EXPECT_EQ(Make<WrapDouble>(1e19)->AsULong(), 10000000000000000000u);
  EXPECT_EQ(Make<WrapFloat>(0.1f)->AsString(), "0.1");
  EXPECT_EQ(Make<WrapULong>(~0ull)->AsDouble(), 18446744073709551616.0);

  EXPECT_EQ(Make<WrapString>(" 12 ")->AsInt(), 12);
  EXPECT_EQ(Make<WrapString>("-1.5e1")->AsFloat(), -15);
  EXPECT_TRUE(Make<WrapString>(" True ")->AsBoole());
  // Unlike a number above 0, the text "1" is not a boolean.
  EXPECT_THROW(Make<WrapString>("1")->AsBoole(), std::invalid_argument);
  EXPECT_THROW(Make<WrapString>("x")->AsInt(), std::invalid_argument);
  // Text is checked against the range of the target, where a number node would wrap.
  EXPECT_THROW(Make<WrapString>("256")->AsByte(), std::invalid_argument);
  EXPECT_THROW(Make<WrapString>(platform::Text())->AsInt(), std::invalid_argument);
  EXPECT_TRUE(Make<WrapString>()->AsString()) << "empty, not absent";
}

TEST(WrapDatas, Containers) {
  const auto array = Make<WrapArray>();
  const Node one = Make<WrapInt>(1), two = Make<WrapInt>(2);
  for (const Node& node : {one, two, one}) array->Add(node);
  // Removes the first match alone, and by identity: one, two, one becomes two, one. The new node
  // with an equal value on the next line therefore removes nothing.
  array->Remove(one);
  array->Remove(Make<WrapInt>(2));
  EXPECT_TRUE(array->Count() == 2 && (*array)[0] == two);
  // An int is taken as a position.
  array->Remove(0);
  EXPECT_EQ((*array)[0], one);
  EXPECT_THROW(array->Remove(1), std::out_of_range);
  EXPECT_THROW(array->Add(nullptr), std::invalid_argument);
  EXPECT_THROW(array->AsInt(), std::logic_error);
  EXPECT_EQ(array->AsArray(), array.Get());
  // An array answers null when asked for an object, but an object asked for an array throws, as
  // the end of this test shows.
  EXPECT_FALSE(array->AsObject());

  const auto object = Make<WrapObject>();
  object->Add("a", one);
  // Add refuses a key that is taken or empty; Set replaces the value.
  EXPECT_THROW(object->Add("a", two), std::invalid_argument);
  EXPECT_THROW(object->Add("", two), std::invalid_argument);
  object->Set("a", two);
  EXPECT_EQ((*object)["a"], two);
  // Removing an unknown key does nothing, but reading one throws.
  object->Remove("b");
  object->Remove("a");
  EXPECT_FALSE(object->HasKey("a"));
  EXPECT_THROW((*object)["a"], std::out_of_range);
  EXPECT_THROW(object->AsArray(), std::logic_error);
}

}  // namespace
}  // namespace TolvekCore::WrapDatas
