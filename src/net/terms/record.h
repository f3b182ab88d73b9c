// The base of a record that the server sends or gets: a described class that travels as a tuple with its
// fields in the order of their list, or as a message with their names as keys.
#pragma once

#include "base/record.h"
#include "net/terms/messages.h"

// The list of fields defines the tuple. Null records, null arrays and empty slots are written as an empty
// tuple, which is read as a null record or an empty array.
struct ErlRecord : platform::PlainRecord, TolvekCore::IErlMessage {
  ErlKVMessage ToErlKVMessage() const override;
  ErlArray ToErlArray() const override;
  // Throws for a tuple that is too short or has a term of the wrong kind; what came before it stays.
  void Deserialize(const ErlType& erlType) override;

 protected:
  template <class T>
  using One = platform::Shared<T>;
  template <class T>
  using Many = platform::Array<platform::Shared<T>>;
};
