/*
 * Keeps the messages and tuples that scripts are building in two tables, and offers scripts
 * functions that take the numbers of their slots. A script takes a number, fills the slot, and
 * gives the number up by adding the tuple to something, sending the message or freeing it by hand.
 * A request leaves through ErlHelper::Send, and its reply comes back through _sendSocketFunAction
 * with the script's serial number. The tables are shared by all scripts, so a number used after it
 * was given up may already mean another script's entity.
 */
#include "net/terms/erl_helper.h"

#include <optional>

#include "base/methods.h"
#include "core/index_map.h"
#include "core/log.h"

namespace TolvekCore {
namespace {

// Holds things by number: from 15 down to 0, then from 31 down to 16 and so on.
template <class T>
class Entities {
 public:
  int size = 16;

  int Add(T entity) {
    const int index = numbers_.SpawnIndex();
    // SpawnIndex may have raised maxCount, so the table must grow before the slot is filled: with
    // 0 to 15 in use, the next number is 31 and needs 32 slots. Growing invalidates references
    // from operator[].
    size = numbers_.maxCount;
    entities_.resize(std::size_t(size));
    entities_[unsigned(index)] = std::move(entity);
    return index;
  }
  platform::Any Find(int index) const {  // none for a free number
    // at() throws for numbers outside the table, negative ones included, since -1 becomes a huge
    // unsigned value.
    const std::optional<T>& entity = entities_.at(unsigned(index));
    return entity ? platform::Any(*entity) : platform::Any();
  }
  T& operator[](int index) {
    std::optional<T>& entity = entities_.at(unsigned(index));
    if (!entity) platform::ThrowNull(typeid(T));
    return *entity;
  }
  void Free(int index) {
    std::optional<T>& entity = entities_.at(unsigned(index));
    // Freeing twice is logged and changes nothing. Without this check the number would go back to
    // numbers_ twice, and two entities could get it.
    if (!entity) {
      Log::LogFatal("重复回收索引", platform::TypeOf<T>().FullName(), ", ", index);
      return;
    }
    numbers_.DeSpawnIndex(index);
    entity.reset();
    // Warns once per table: warned_ is touched only when the difference exceeds 32.
    if (numbers_.maxCount - numbers_.indexPoolCount > 32 && !std::exchange(warned_, true))
      Log::LogFatal("erlhelper 使用index过大提示");
  }

 private:
  std::vector<std::optional<T>> entities_ = std::vector<std::optional<T>>(16);
  IndexArray numbers_{IndexArray::Order::Highest};
  bool warned_ = false;
};

Entities<ErlKVMessage> messages;
Entities<ErlArray> tuples;

using Key = const platform::Text&;  // an absent key is the empty one

// Term decides the kind that is sent, Value the type in which the script's argument arrives.
template <class Term, class Value>
void AddToMessage(int message, Key key, Value value) {
  messages[message].addValue(key, Term(value));
}
template <class Term, class Value>
void AddToTuple(int tuple, Value value) {
  tuples[tuple].Add(Term(value));
}

void AddTupleToMessage(int message, Key key, int value) {
  // Both lookups throw for a free number before anything changes. Free comes last because it
  // destroys the tuple that addValue reads.
  messages[message].addValue(key, tuples[value]);
  tuples.Free(value);
}
void AddTupleToTuple(int tuple, int element) {
  tuples[tuple].Add(tuples[element]);
  // The number is gone after this, so a script that needs the same tuple in two places builds it
  // twice.
  tuples.Free(element);
}
void AddMessageToMessage(int message, Key key, int value) {  // a message is no term: it arrives as nil
  messages[message].addValue(key, {});
  messages.Free(value);
}

void Send(int message, int serialNumber) {
  // Takes the message out and frees its number before sending, so the number is free even if
  // sending throws.
  const ErlKVMessage sent = messages[message];
  messages.Free(message);
  ErlHelper::Send(sent, [serialNumber](std::string_view cmd, const platform::Any& content, int state) {
    // The handler is looked up when the reply comes, so one set after the request still gets it;
    // with none set the reply is dropped.
    if (ErlHelper::_sendSocketFunAction) ErlHelper::_sendSocketFunAction(serialNumber, cmd, content, state);
  });
}

}  // namespace

// References to the tables' own `size`, so scripts read the current value without a copy to keep
// up to date.
const int &ErlHelper::ErlKVMessageBuffCount = messages.size, &ErlHelper::ErlArrayBuffCount = tuples.size;

DESCRIBE(ErlHelper) {
  METHOD("ErlKVMessageEntity", [] { return messages.Add(ErlKVMessage()); });
  METHOD("GetErlKVMessage", [](int message) { return messages.Find(message); });
  METHOD("UnErlKVMessageEntity", [](int message) { messages.Free(message); });
  METHOD("SetKVOfCmd", [](int message, std::string_view cmd) { messages[message].setCmd(cmd); });
  METHOD("AddKVOfByte", &AddToMessage<ErlByte, std::uint8_t>);
  METHOD("AddKVOfInt", &AddToMessage<ErlInt, std::int32_t>);
  METHOD("AddKVOfLong", &AddToMessage<ErlLong, std::int64_t>);
  METHOD("AddKVOfDouble", &AddToMessage<ErlDouble, double>);
  METHOD("AddKVOfString", &AddToMessage<ErlString, const platform::Text&>);
  METHOD("AddKVOfErlArray", &AddTupleToMessage);
  METHOD("AddKVOfErlKVMessage", &AddMessageToMessage);

  METHOD("ErlArrayEntity", [] { return tuples.Add(ErlArray()); });
  METHOD("GetErlArray", [](int tuple) { return tuples.Find(tuple); });
  METHOD("UnErlArrayEntity", [](int tuple) { tuples.Free(tuple); });
  METHOD("AddArrayOfByte", &AddToTuple<ErlByte, std::uint8_t>);
  METHOD("AddArrayOfInt", &AddToTuple<ErlInt, std::int32_t>);
  METHOD("AddArrayOfLong", &AddToTuple<ErlLong, std::int64_t>);
  METHOD("AddArrayOfDouble", &AddToTuple<ErlDouble, double>);
  METHOD("AddArrayOfString", &AddToTuple<ErlString, const platform::Text&>);
  METHOD("AddArrayOfArray", &AddTupleToTuple);

  // A lambda, because NextSerial is filled in later than this description is made; it must be read
  // at each call.
  METHOD("GetSerialNumber", [] { return ErlHelper::NextSerial(); });
  METHOD("HasSerialNumber", [](int serial) { return ErlHelper::IsPending(serial); });
  METHOD("LuaSendSocket", &Send);
  STATICS(_sendSocketFunAction, ErlKVMessageBuffCount, ErlArrayBuffCount);
}

}  // namespace TolvekCore
