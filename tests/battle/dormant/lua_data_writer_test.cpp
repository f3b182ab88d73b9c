/*
 * Writes one tree of wrapped values as Lua source, first compact and then indented, and finally
 * loads the text in Lua to see that keys and values keep their meaning.
 */
#include "battle/dormant/lua_data_writer.h"

#include <gtest/gtest.h>

#include "platform/script/script_table.h"
#include "platform/script/scripts.h"

namespace {

using namespace BattleNew;
using platform::Make;

TEST(LuaDataWriter, WritesTrees) {
  using namespace TolvekCore::WrapDatas;
  const auto tree = Make<WrapObject>();
  tree->Add("a", Make<WrapInt>(-5));
  tree->Add("b", Make<WrapString>("x\""));
  tree->Add("c", Make<WrapArray>());
  Instrction::LuaDataWriter writer;
  tree->Convert(writer);
  EXPECT_EQ(writer.ToString(), R"({a=-5,b="x\"",c={}})");

  writer.Clear();
  writer.PrintMode = true;
  tree->Convert(writer);
  EXPECT_EQ(writer.ToString(), "{\n    a = -5,\n    b = \"x\\\"\",\n    c = {\n    }\n}");

  writer.Clear();
  // The word end is a Lua keyword and the next key is no identifier, so neither can stand bare in
  // front of a value. Infinity has no literal in Lua and is compared with math.huge.
  tree->Add("end", Make<WrapDouble>(1 / 0.0));
  tree->Add("x=error(),y", Make<WrapFloat>(0.5f));
  (*tree)["c"]->AsArray()->Add(Make<WrapByte>(1));
  (*tree)["c"]->AsArray()->Add(Make<WrapULong>(2));
  tree->Convert(writer);
  platform::OpenScripts();
  platform::ScriptTable::Globals().Set("chunk", "return " + writer.ToString());
  EXPECT_NO_THROW(
      platform::RunScript("local v = assert(load(chunk, 'c', 't', {}))() "
                          "assert(v['end'] == math.huge and v['x=error(),y'] == 0.5 and v.c[2] == 2)"));
  platform::CloseScripts();
}

}  // namespace
