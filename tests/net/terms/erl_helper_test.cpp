/*
 * Drives ErlHelper from Lua, where messages and tuples under construction are known by numbers
 * instead of objects. The scripts take numbers, fill what they stand for, send or release them,
 * and check when a number stops being valid. The C++ side replaces the sending functions to catch
 * the bytes and to play the reply, and reads the game log for reported misuse.
 */
#include "net/terms/erl_helper.h"

#include <gtest/gtest.h>

#include "platform/script/scripts.h"
#include "support/caught_game_log.h"
#include "support/hex.h"

using namespace TolvekCore;

namespace {

// Opens the scripts for each test. The destructor clears _sendSocketFunAction before closing them,
// because a test may have put a Lua function there.
class Helper : public testing::Test {
 protected:
  Helper() {
    platform::OpenScripts();
    platform::RunScript("H = CS.TolvekCore.ErlHelper");
  }
  ~Helper() override {
    ErlHelper::_sendSocketFunAction = {};
    platform::CloseScripts();
  }

  CaughtGameLog log_;
};

TEST_F(Helper, ScriptsSendRequestsAndGetReplies) {
  ByteBuffer sent;
  SendSocketFun reply;
  ErlHelper::NextSerial = [] { return 9; };
  ErlHelper::IsPending = [](int serial) { return serial == 9; };
  // Keeps the reply function instead of sending anything, so that the test can answer later, after
  // the script has ended.
  ErlHelper::Send = [&](const ErlKVMessage& message, const SendSocketFun& receive) {
    message.bytesWrite(sent);
    reply = receive;
  };
  // A number is used up when what it stands for is added elsewhere or sent: t and inner are nil
  // after being added, and m after LuaSendSocket.
  platform::RunScript(R"(
    H._sendSocketFunAction = function(...) got = table.concat({...}, ' ') end
    local m, t, inner = H.ErlKVMessageEntity(), H.ErlArrayEntity(), H.ErlArrayEntity()
    H.SetKVOfCmd(m, 'go')
    H.AddArrayOfByte(t, 1)
    H.AddArrayOfString(inner, 'a')
    H.AddArrayOfArray(t, inner)
    H.AddKVOfErlArray(m, 't', t)
    H.AddKVOfInt(m, 'i', -2)
    H.AddKVOfErlKVMessage(m, 'k', H.ErlKVMessageEntity())
    H.AddKVOfString(m, nil, 'x')
    assert(H.GetErlArray(t) == nil and H.GetErlArray(inner) == nil and H.GetErlKVMessage(m))
    H.LuaSendSocket(m, H.GetSerialNumber())
    assert(H.GetErlKVMessage(m) == nil and H.HasSerialNumber(9) and not H.HasSerialNumber(8)))");
  // Key t has length 0B: the version byte 83 and ten bytes of tuple. The nested message under k
  // becomes a plain 6A, and the nil key is written with length 0.
  EXPECT_EQ(Hex(sent.Unread()),
            "02 67 6F 01 74 00 0B 83 68 02 61 01 68 01 6B 00 01 61 "
            "01 69 00 05 62 FF FF FF FE 01 6B 00 01 6A 00 00 02 6B 78");
  reply("go", std::string_view("return 1"), 0);
  platform::RunScript("assert(got == '9 go return 1 0', got)");
  EXPECT_EQ(log_.text, "");
}

TEST_F(Helper, NumbersComeBack) {
  // Numbers are handed out from the top of each new block: 15 down to 0, then 31 after the pool
  // has doubled to 32. The 33rd tuple doubles it again to 64.
  platform::RunScript(R"(
    local taken = {}
    for i = 1, 17 do taken[i] = H.ErlArrayEntity() end
    assert(taken[1] == 15 and taken[16] == 0 and taken[17] == 31 and H.ErlArrayBuffCount == 32)
    H.UnErlArrayEntity(5)
    H.UnErlArrayEntity(5)
    assert(H.ErlArrayEntity() == 5)
    for i = 18, 33 do taken[i] = H.ErlArrayEntity() end
    assert(H.ErlArrayBuffCount == 64)
    for _, tuple in ipairs(taken) do H.UnErlArrayEntity(tuple) end)");
  // The second release of 5 is only reported, and 5 is handed out once more. Growth to 64 brings
  // the warning about large numbers, while growth to 32 did not.
  EXPECT_EQ(log_.text, "Fatal:重复回收索引ErlArray, 5\nFatal:erlhelper 使用index过大提示\n");
}

TEST_F(Helper, MisuseIsAnErrorToCatch) {
  // Adding t to itself uses up its number, so the next call on t fails just as one with a number
  // out of range does.
  platform::RunScript(R"(
    local t = H.ErlArrayEntity()
    H.AddArrayOfArray(t, t)
    assert(not pcall(H.AddArrayOfInt, t, 1))
    assert(not pcall(H.AddArrayOfInt, 4096, 1))
    assert(not pcall(H.AddArrayOfInt, -1, 1))
    assert(not pcall(H.GetErlArray, -1))
    assert(not pcall(H.UnErlArrayEntity, 4096)))");
}

TEST_F(Helper, ScriptsWorkWithTuples) {
  // The tuple outlives its released number. Adding to inner after it was put into tuple changes
  // both, since they share one tuple; Add(nil) adds nothing, hence Length 2.
  platform::RunScript(R"(
    local number = H.ErlArrayEntity()
    H.AddArrayOfInt(number, 7)
    local inner = H.GetErlArray(number)
    H.UnErlArrayEntity(number)

    local tuple = CS.ErlArray()
    tuple:Add(inner)
    tuple:Add(nil)
    tuple:Add(inner[0])
    inner:Add(inner[0])
    assert(tuple.Length == 2 and tuple[0].Length == 2 and tuple:ToLuaTable('') == '{{7,7},7}')
    assert(tuple:isTag(104) and tuple:getString('k') == '"k:[{7,7},7]')
    assert(not pcall(function() return tuple[2] end))
    tuple.Value = {inner}
    assert(tuple:getValueString() == '{{7,7}}' and #tuple.Value == 1))");
}

}  // namespace
