// How scripts build and send requests. They hold messages and tuples by number:
//   local m, t = ErlHelper.ErlKVMessageEntity(), ErlHelper.ErlArrayEntity()
//   ErlHelper.SetKVOfCmd(m, 'march')
//   ErlHelper.AddArrayOfInt(t, 7)
//   ErlHelper.AddKVOfErlArray(m, 'to', t)
//   ErlHelper.LuaSendSocket(m, ErlHelper.GetSerialNumber())
// A number is free again once its tuple was added to something, or its message sent. Main thread only.
#pragma once

#include "net/terms/messages.h"

namespace TolvekCore {

class ErlHelper {
 public:
  // The connection manager fills these in when it begins.
  static inline platform::Delegate<int()> NextSerial;  // the number of the next request
  static inline platform::Delegate<bool(int)> IsPending;  // whether the request with this number waits
  static inline platform::Delegate<void(const ErlKVMessage&, const SendSocketFun&)> Send;

  // Scripts set it: it gets every reply, with the number that the script gave to LuaSendSocket in front.
  using SendSocketFunAction = platform::Delegate<void(int serialNumber, std::string_view cmd,
                                                      const platform::Any& content, int state)>;
  static inline SendSocketFunAction _sendSocketFunAction;

  // How many numbers there are, in use or not. They only grow.
  static const int &ErlKVMessageBuffCount, &ErlArrayBuffCount;
};

}  // namespace TolvekCore
