/*
 * Keeps a message's command and key-value pairs in one memory region and turns them into wire
 * bytes and back. On the wire each pair is a key with a length byte, a two-byte size and the
 * value. Writing fills in the size once the value is there; reading builds the terms in the
 * message's region through ErlReader. Where a reply starts with state, id and cmd,
 * ReadMessageHeader must take them before the four-argument bytesRead gets the rest. The
 * one-argument bytesRead takes a single leading text instead and finds the id among the pairs.
 */
#include "net/terms/messages.h"

#include <algorithm>

#include "base/methods.h"
#include "base/secrets.h"
#include "core/log.h"
#include "net/terms/wire.h"

using ErlWire::Input;
using TolvekCore::ByteBuffer;

namespace {

constexpr std::size_t kMostPairs = 4096;  // finding a key looks at every pair

std::string TakeKey(Input& in) { return ErlWire::FromLatin1(in.TakeBytes(in.Take<std::uint8_t>())); }

// Takes a string that is the whole value of a key: its length counts the tag.
std::string_view TakeWholeText(Input& in) {
  // A length of 6 means the tag and five characters. A length of 0 still takes one byte, because
  // substr(1) would throw on an empty view.
  return in.TakeBytes(std::max<std::size_t>(in.Take<std::uint16_t>(), 1)).substr(1);
}

// An Input reads ahead without moving the buffer; only this call makes the progress count.
void SetPosition(ByteBuffer& data, Input rest) { data.setOffset(data.top() - int(rest.Left())); }

// Skips a value of an unknown kind by its size, of which only the lower 16 bits are sent.
Input SkipTo(Input in, const std::uint8_t* start, std::uint16_t size) {
  // The subtraction wraps in 16 bits, which makes up for the cut size. A value of 65550 bytes is
  // sent with size 14; after 65546 bytes were read, 14 - 65546 wraps to 4, just what is left. It
  // holds as long as fewer than 65536 bytes remain.
  in.TakeBytes(std::uint16_t(size - (in.at - start)));
  return in;
}

Input TakeValue(Input in, ErlReader& reader, ErlType* to) {
  const auto size = in.Take<std::uint16_t>();
  // Leaves `*to` as it was, so the caller must pass an empty term.
  if (!size) return in;
  const std::uint8_t* start = in.at;
  reader.to = to;
  // The reader serves all values of a message, so the mark from an earlier one must go.
  reader.metUnknown = false;
  in = ReadValue(reader, in, size);
  // Known kinds end where reading them ended. The size is used only after an unknown one, as it
  // may be cut.
  return reader.metUnknown ? SkipTo(in, start, size) : in;
}

}  // namespace

ErlKVMessage::ErlKVMessage(std::string_view cmd) {
  ErlRegion* region = ErlRegion::CreateForMessage().release();
  // The content lies inside the region that it points to; after release() the region is reached
  // only through content_.
  content_ = new (region->Take(sizeof(Content))) Content{region};
  setCmd(cmd);
}

ErlType ErlKVMessage::getValue(std::string_view key) const {
  const auto pair = std::ranges::find(Pairs(), key, &Pair::key);
  // An absent key and a key with an empty value look the same to the caller.
  return pair == Pairs().end() ? ErlType() : pair->value;
}

void ErlKVMessage::addValue(std::string_view key, const ErlType& value) {
  Content& content = *content_;
  Pair* end = content.pairs + content.count;
  // A key that is already there keeps its place and gets the new value, even in a full message;
  // only new keys count against kMostPairs.
  Pair* pair = std::find_if(content.pairs, end, [&](const Pair& other) { return other.key == key; });
  if (pair == end) {
    if (content.count == kMostPairs) throw std::length_error("too many keys in a message");
    if (content.count == content.capacity) {
      // Room grows from 8 to 16, 32 and so on. The old array isn't given back to the region, and
      // doubling keeps that waste small.
      content.capacity = std::max<std::size_t>(2 * content.capacity, 8);
      void* more = content.region->Take(content.capacity * sizeof(Pair));
      if (content.count) std::memcpy(more, static_cast<void*>(content.pairs), content.count * sizeof(Pair));
      content.pairs = static_cast<Pair*>(more);
    }
    // The key is copied because the pair keeps only a view, which must last as long as the region.
    pair = new (content.pairs + content.count) Pair{content.region->TakeCopy(key), {}};
    ++content.count;
  }
  ErlType::Put(&pair->value, value, *content.region);
}

void ErlKVMessage::Recycle() {
  // The array of pairs keeps its capacity for the next use; the id and receiveState stay as they
  // are.
  content_->cmd = {};
  content_->count = 0;
}

int ErlKVMessage::getPort() const {
  const ErlType port = getValue("");
  // Accepts both widths of whole number; anything else, an absent key included, gives 0.
  return port.isTag(ErlInt::TAG) || port.isTag(ErlByte::TAG) ? port.ValueInt() : 0;
}

// ---- writing ----

void ErlKVMessage::bytesWriteKey(ByteBuffer& data, std::string_view key) {
  // The length has one byte: 300 would go out as 44, and the reader would take the rest of the key
  // for the size and value.
  if (key.size() > 0xFF) throw std::length_error("key too long to send: " + std::string(key));
  data.writeByte(int(key.size()));
  data.writeBytes(key);
}

void ErlKVMessage::bytesWriteInfo(ByteBuffer& data) const {
  for (const Pair& pair : Pairs()) {
    bytesWriteKey(data, pair.key);
    data.writeShort(0);  // room for the size, written below
    const int start = data.top();
    const bool tuple = pair.value.isTag(ErlArray::TAG1);
    // The version byte precedes a tuple and counts towards its size.
    if (tuple) data.writeByte(VER);
    pair.value.bytesWrite(data);
    const int size = data.top() - start;
    // A tuple may be longer, since its own counts tell the reader where it ends. One of 70000
    // bytes goes out with size 4464, the lower 16 bits.
    if (size > 0xFFFF && !tuple) throw std::length_error("value too long to send: " + std::string(pair.key));
    data[start - 2] = std::uint8_t(size >> 8);
    data[start - 1] = std::uint8_t(size);
  }
}

void ErlKVMessage::bytesWrite(ByteBuffer& data) const {
  // If a key or value can't be sent, the buffer is cut back to here, so no half message stays
  // behind what was already in it.
  const int top = data.top();
  try {
    bytesWriteKey(data, Cmd());
    bytesWriteInfo(data);
  } catch (...) {
    data.setTop(top);
    throw;
  }
}

// ---- reading ----

void ErlKVMessage::ReadMessageHeader(ByteBuffer& buffer, std::string& state, int& id, std::string& cmd) {
  Input in(buffer.Unread());
  const auto expectKey = [&](std::string_view key) {
    if (TakeKey(in) != key) throw std::runtime_error("未找到消息关键字段:" + std::string(key));
  };
  // Cleared first, so that after an error the caller doesn't see the values of an earlier message.
  id = 0;
  cmd.clear();
  state = TakeKey(in);

  expectKey("id");
  const auto size = in.Take<std::uint16_t>();
  const std::uint8_t* start = in.at;
  const std::uint8_t tag = in.Take<std::uint8_t>();
  // An id of any other kind is skipped and stays 0.
  if (tag == ErlWire::kByte)
    id = in.Take<std::uint8_t>();
  else if (tag == ErlWire::kInt)
    id = in.Take<std::int32_t>();
  else
    in = SkipTo(in, start, size);

  expectKey("cmd");
  cmd = TolvekCore::Decode(TakeWholeText(in), TolvekCore::TextEncoding::Utf8);
  SetPosition(buffer, in);
}

void ErlKVMessage::bytesReadInfo(ByteBuffer& data) {
  // Declared outside the try block because its position is needed after an error too. When a value
  // fails, it still stands behind that value's key, since TakeValue works on a copy.
  Input in(data.Unread());
  ErlReader reader(*content_->region, in.Left());
  try {
    for (std::size_t read = 0; in.Left(); ++read) {
      if (read == kMostPairs) throw std::length_error("too many keys in a message");  // repeated keys count
      const std::string key = TakeKey(in);
      // A new empty term each time, as a value of size 0 leaves it untouched.
      ErlType value;
      in = TakeValue(in, reader, &value);
      // When a key is repeated, the last value wins.
      addValue(key, value);
    }
  } catch (const std::exception& error) {
    // A broken rest doesn't throw: the pairs read so far stay, and the caller gets a shorter
    // message.
    TolvekCore::Log::Warning(error, "message ends after ", Pairs().size(), " keys: ", Cmd());
  }
  ErlWire::WarnOfLists(reader.lists);
  SetPosition(data, in);
}

void ErlKVMessage::bytesRead(ByteBuffer& data, std::string_view state, int id, std::string_view cmd) {
  setId(id);
  content_->receiveState = content_->region->TakeCopy(state);
  setCmd(cmd);
  bytesReadInfo(data);
}

void ErlKVMessage::bytesRead(ByteBuffer& data) {
  Input in(data.Unread());
  const std::string state = TakeKey(in);
  SetPosition(data, in);
  // The leading text serves as both state and command for now.
  bytesRead(data, state, 0, state);
  // The id must wait until here, because getPort looks among the pairs just read.
  setId(getPort());
  if (!RequestedCmd) return;
  // For a request that is known, its command replaces the leading text; an empty answer keeps the
  // text.
  if (const std::string cmd = RequestedCmd(id()); !cmd.empty()) setCmd(cmd);
}

// ---- for people ----

ErlType ErlKVMessage::Shown(const Pair& pair) {
  return Secrets::IsSecret(pair.key) ? ErlString(Secrets::kShown) : pair.value;
}

std::string ErlKVMessage::toJsonString() const {
  std::string text = "{";
  for (const Pair& pair : Pairs()) {
    text += Shown(pair).getString(pair.key);
    // Compares addresses to find the last pair, so the loop must go by reference.
    if (&pair != &Pairs().back()) text += ',';
  }
  return text + '}';
}

std::string ErlKVMessage::toString() const {
  // Two lists in the same order: the second value belongs to the second key. Secret values are
  // replaced, their keys stay.
  std::string keys, values;
  for (const Pair& pair : Pairs()) {
    const char* separator = &pair == &Pairs().front() ? "" : ",";
    keys.append(separator).append(pair.key);
    values.append(separator).append(Shown(pair).getValueString());
  }
  return "[_cmd=" + std::string(Cmd()) + ",_key=[" + keys + "],_value=[" + values + "]]";
}

DESCRIBE(TolvekCore::IErlMessage) {}
DESCRIBE(ErlKVMessage) {
  d.type.write = [](std::string& out, const void* message) {
    ByteBuffer bytes;
    static_cast<const ErlKVMessage*>(message)->bytesWrite(bytes);
    // The length goes first so that reading knows where the message ends. The id and receiveState
    // aren't written as such.
    platform::Put(out, std::int32_t(bytes.length()));
    out += bytes.Unread();
  };
  d.type.read = [](platform::Reader& in, void* message) {
    ByteBuffer bytes(std::string(in.Take(in.Get<std::uint32_t>())));
    // Uses the one-argument form, so the state becomes the written command and the id comes from
    // the pairs.
    static_cast<ErlKVMessage*>(message)->bytesRead(bytes);
  };
}
