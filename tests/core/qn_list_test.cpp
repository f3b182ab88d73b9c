/*
 * Checks that QNList edits its slots in place, manages its storage and sorts stably. Letters
 * builds a list from a string, with a dot for a null slot, and Text turns it back, so each change
 * can be compared as plain text.
 */
#include "core/qn_list.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace TolvekCore {
namespace {

// Accepts dots and the letters a to e, the entries of kAll. Equal letters share one pointer, so
// they also compare equal by address.
QNList<const char*> Letters(const char* letters) {  // '.' for a blank slot
  static const char* const kAll[] = {"a", "b", "c", "d", "e"};
  QNList<const char*> list;
  for (; *letters; ++letters) list.Add(*letters == '.' ? nullptr : kAll[*letters - 'a']);
  return list;
}
std::string Text(const QNList<const char*>& list) {
  std::string text;
  for (const char* item : list) text += item ? item : ".";
  return text;
}

TEST(QNList, ChangesInPlace) {
  using List = QNList<const char*>;
  const char* a = Letters("a")[0];
  struct Case {
    const char* name;
    void (*change)(List& list, const char* a);
    const char* result;
  };
  // Each case starts from "b.cb", which has four slots, the blank included. Indexes -1 and 4 lie
  // outside: Insert appends there and RemoveAt does nothing.
  for (const Case& c : {
           Case{"insert in front", [](List& l, const char* a) { l.Insert(0, a); }, "ab.cb"},
           {"insert outside appends", [](List& l, const char* a) { l.Insert(-1, a), l.Insert(5, a); },
            "b.cbaa"},
           {"remove the first equal", [](List& l, const char*) { EXPECT_TRUE(l.Remove(l[0])); }, ".cb"},
           {"remove a blank slot", [](List& l, const char*) { EXPECT_TRUE(l.Remove(nullptr)); }, "bcb"},
           {"remove what is not there", [](List& l, const char* a) { EXPECT_FALSE(l.Remove(a)); }, "b.cb"},
           {"remove outside", [](List& l, const char*) { l.RemoveAt(-1), l.RemoveAt(4); }, "b.cb"},
           {"pop", [](List& l, const char*) { EXPECT_STREQ(l.Pop(), "b"); }, "b.c"},
       }) {
    List list = Letters("b.cb");
    c.change(list, a);
    EXPECT_EQ(Text(list), c.result) << c.name;
    EXPECT_EQ(list[list.Size()], nullptr) << c.name << ": the slot behind the list is clear";
  }
  // Contains does not report a blank slot, although Remove(nullptr) finds and removes one.
  EXPECT_FALSE(Letters(".").Contains(nullptr));
  EXPECT_EQ(List().Pop(), nullptr);
}

TEST(QNList, Storage) {
  QNList<int> list;
  EXPECT_EQ(list.ToArray().data(), nullptr);
  for (int i = 0; i < 33; ++i) list.Add(i);
  // The 33rd item no longer fits into 32 slots, so the capacity doubles.
  EXPECT_EQ(list.Capacity(), 64);
  EXPECT_EQ(list.ToArray().size(), 33u);
  EXPECT_EQ(list.ToArray().data(), &list[0]) << "its own storage, no copy";
  EXPECT_EQ(list[32], 32);
  // Indexes are checked against the capacity, not the size. ToArray has cut the storage from 64 to
  // 33 slots, so 33 is now out of range. Clear keeps that storage.
  EXPECT_THROW(list[33], std::out_of_range);
  EXPECT_THROW(list.SetSize(34), std::out_of_range);
  list.Clear();
  EXPECT_EQ(list.Capacity(), 33);
}

TEST(QNList, SortIsStable) {
  QNList<std::string> list;
  for (const char* item : {"c1", "a1", "b1", "a2", "c2", "b2", "a3"}) list.Add(item);
  // Compares the letters alone, so the digits reveal whether equal items kept their order.
  list.Sort([](const std::string& left, const std::string& right) { return left[0] - right[0]; });
  std::string sorted;
  for (const std::string& item : list) sorted += item;
  EXPECT_EQ(sorted, "a1a2a3b1b2c1c2");
}

}  // namespace
}  // namespace TolvekCore
