// Scripts see the content of an `Any`.
#include "base/any.h"

#include <gtest/gtest.h>

#include "base/methods.h"
#include "platform/script/scripts.h"

using namespace platform;

namespace AnyTest {

struct Bag : SharedObject {
  std::vector<Any> items;
  std::string Take(std::vector<Any> given) {
    items = std::move(given);
    std::string text;
    for (const Any& item : items) text += item.ToString() + "|";
    return text;
  }
  const std::vector<Any>& Items() const { return items; }
};
DESCRIBE(Bag, SharedObject) {
  LOCALS(items);
  METHODS(Take, Items);
  METHOD("Put", [](Bag&, std::vector<int>, int) { return std::string("list"); });
  METHOD("Put", [](Bag&, Any, int) { return std::string("any"); });
  METHOD("Put", [](Bag&, Any given) { return given; });
  CONSTRUCTORS(());
}

TEST(AnyInScripts, ThereAndBack) {
  OpenScripts();
  RunScript(R"(
    local bag = CS.AnyTest.Bag()
    assert(bag:Take({1, 2.5, 'x', true, bag}) == '1|2.5|x|true|AnyTest::Bag|')
    local items = bag:Items()
    assert(#items == 5 and items[0] == 1 and items[1] == 2.5 and items[2] == 'x' and items[3] == true)
    assert(items[4] == bag)
    assert(not pcall(bag.Take, bag, {coroutine.running()}))
    bag:Take({print, math})
    assert(bag:Items()[0] == print and bag:Items()[1] == math)
    bag:Take({CS.AnyTest.Bag()})
    items = nil
    collectgarbage()
    assert(bag:Items()[0]:Take({}) == '', 'an object lives as long as the value that holds it')
    bag:Take({})
  )");
  CloseScripts();
}

TEST(AnyInScripts, AmongOverloadsItTakesTheTablesAndFunctionsThatNoOtherDoes) {
  OpenScripts();
  RunScript(R"(
    local bag = CS.AnyTest.Bag()
    assert(bag:Put(math) == math and bag:Put(print) == print)
    assert(bag:Put({1}, 2) == 'list' and bag:Put({1}, 4 / 2) == 'list')
    assert(bag:Put(print, 2) == 'any' and bag:Put(print, 4 / 2) == 'any')
  )");
  CloseScripts();
}

}  // namespace AnyTest
