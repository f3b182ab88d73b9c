#include "net/terms/wire.h"

#include "base/utf.h"
#include "core/log.h"

namespace ErlWire {

void ThrowEnd() { throw platform::EndOfData(); }
void Throw(const char* what) { throw std::runtime_error(what); }

std::string FromLatin1(std::string_view bytes) {
  std::string text;
  for (const char c : bytes) platform::PutUtf8(text, static_cast<unsigned char>(c));
  return text;
}

void AddCharacter(std::u16string& text, std::int32_t code) {
  if (code < 0x10000) {
    text += char16_t(code);
  } else if (code > 0x10FFFF) {
    text += u'\uFFFD';
  } else {
    text += char16_t(0xD7C0 + (code >> 10));
    text += char16_t(0xDC00 | (code & 0x3FF));
  }
}

void WarnOfLists(int count) {
  if (!count) return;
  ErlList::UsedErlList = true;
  TolvekCore::Log::LogFatal("需要服务器处理字符串:", count);  // not the texts, which may be secrets
}

}  // namespace ErlWire

using namespace ErlWire;
using TolvekCore::ByteBuffer;

// ---- reading ----

Input ErlReader::Items(int at, Tag tag, Input in) {
  const int count = in.TakeCount(tag);
  if (std::size_t(count) > elementsLeft_) ThrowEnd();
  elementsLeft_ -= std::size_t(count);
  if (++depth_ > kMostNested) Throw(kTooDeep);

  const Kind kind = tag == kList ? Kind::List : Kind::Tuple;
  ErlType* const list = new (to + at) ErlType(ErlType::MakeItems(kind, std::size_t(count), region_));
  list->Elements().count = count;
  ErlType* const neighbours = std::exchange(to, list->Elements().first);
  in = ReadElements(*this, in, 0, count);
  to = neighbours;
  --depth_;
  if (tag != kList) return in;

  in.Take<std::uint8_t>();  // the list's tail
  ++lists;
  return in;
}

namespace {

// Reads one term of a buffer into a region of its own.
template <class Read>
ErlType Analyse(ByteBuffer& data, Read read) {
  const ErlRegion::Holder region = ErlRegion::CreateForMessage();
  ErlType term;
  ErlReader reader(*region, std::size_t(data.length()));
  reader.to = &term;
  const Input rest = read(reader, Input(data.Unread()));
  data.setOffset(data.top() - int(rest.Left()));
  WarnOfLists(reader.lists);
  return ErlType(std::as_const(term));  // a copy, which holds the region
}

}  // namespace

ErlType TolvekCore::ByteKit::simpleAnalyse(ByteBuffer& data) {
  const int at = data.position();
  const int size = at < 2 ? 0 : data.buffer()[unsigned(at - 2)] << 8 | data.buffer()[unsigned(at - 1)];
  return Analyse(data, [&](ErlReader& reader, Input in) { return ReadWhole(reader, in, std::size_t(size)); });
}

ErlType TolvekCore::ByteKit::complexAnalyse(ByteBuffer& data) {
  return Analyse(data, [](ErlReader& reader, Input in) { return ReadVersioned(reader, in); });
}

ErlType TolvekCore::ByteKit::natureAnalyse(ByteBuffer& data) {
  return Analyse(data, [](ErlReader& reader, Input in) { return ReadElements(reader, in, 0, 1); });
}

ErlType TolvekCore::ByteKit::natureSampleAnalyse(ByteBuffer& data) {
  switch (Input(data.Unread()).Peek()) {
    case kByte:
    case kInt:
    case kString:
    case kBinary:
    case kLong:
      return natureAnalyse(data);
    default:
      return {};
  }
}

void ErlType::bytesRead(ByteBuffer& data) {
  if (!isTag(Input(data.Unread()).Peek())) return;
  const bool whole = cell_.kind == Kind::String || cell_.kind == Kind::Binary;
  const ErlType read =
      whole ? TolvekCore::ByteKit::simpleAnalyse(data) : TolvekCore::ByteKit::natureAnalyse(data);
  if (cell_.kind < Kind::Tuple) {
    *this = read;
    return;
  }
  if (cell_.kind == Kind::List) Elements().count = 0;
  for (int i = 0; i < read.Length(); ++i) Append(read[i]);
}

// ---- writing ----

// Appends to a buffer, whose top moves only with Finish: when writing throws, nothing is written.
class ErlWriter {
 public:
  explicit ErlWriter(ByteBuffer& out) : out_(out) { Open(out.top()); }
  void WriteWhole(const ErlType& term);
  void WriteElements(const ErlType* from, int count);
  void Finish() { out_.setTop(Top()); }

 private:
  using Kind = ErlType::Kind;
  static constexpr int kMostBytes = 11;  // of a number, or of what comes before other content

  int Top() { return int(at_ - out_.buffer().data()); }
  void Open(int top) {
    at_ = out_.buffer().data() + top;
    end_ = out_.buffer().data() + out_.capacity();
  }
  void Need(std::size_t bytes) {
    if (std::size_t(end_ - at_) < bytes) [[unlikely]]
      Grow(bytes);
  }
  void Grow(std::size_t bytes) {
    const int top = Top();
    out_.setCapacity(top + std::int64_t(bytes));
    Open(top);
  }
  template <class T>
  void Put(Tag tag, T value) {
    *at_++ = tag;
    value = platform::SwapBytes(value);
    std::memcpy(at_, &value, sizeof value);
    at_ += sizeof value;
  }
  void PutBytes(std::string_view bytes) {
    Need(bytes.size());
    std::memcpy(at_, bytes.data(), bytes.size());
    at_ += bytes.size();
  }
  void WriteLong(std::int64_t value);
  void WriteAtom(std::string_view text);
  void WriteItems(const ErlType& list);

  ByteBuffer& out_;
  std::uint8_t *at_, *end_;
  int depth_ = 0;
};

void ErlWriter::WriteLong(std::int64_t value) {
  at_[0] = kLong;
  at_[1] = 8;
  at_[2] = value < 1;  // the sign; set for 0
  const std::uint64_t digits = value < 0 ? 0 - std::uint64_t(value) : std::uint64_t(value);
  std::memcpy(at_ + 3, &digits, 8);
  at_ += 11;
}

void ErlWriter::WriteAtom(std::string_view text) {
  const std::u16string characters = platform::ToUtf16(text);
  if (characters.empty()) {
    *at_++ = kNil;
    return;
  }
  if (characters.size() > 0x7FFF) throw std::length_error("atom too long to send");
  Put(kAtom, std::uint16_t(characters.size()));
  Need(characters.size());
  for (const char16_t character : characters) *at_++ = std::uint8_t(character);
}

void ErlWriter::WriteItems(const ErlType& term) {
  const bool list = term.cell_.kind == Kind::List;
  const ErlType::Items& items = term.Elements();
  if (list && !items.count) {
    *at_++ = kNil;
    return;
  }
  if (list || items.count > 255)
    Put(list ? kList : kLargeTuple, items.count);
  else
    Put(kTuple, std::uint8_t(items.count));
  if (++depth_ > kMostNested) Throw(kTooDeep);
  WriteElements(items.first, items.count);
  --depth_;
  if (!list) return;
  Need(1);
  *at_++ = kNil;
}

void ErlWriter::WriteElements(const ErlType* from, int count) {
  for (const ErlType* end = from + count; from != end; ++from) {
    Need(kMostBytes);
    const ErlType::Cell& cell = from->cell_;
    switch (cell.kind) {
      case Kind::None:
      case Kind::Nil:
        *at_++ = kNil;
        break;
      case Kind::Byte:
        Put(kByte, std::uint8_t(cell.number));
        break;
      case Kind::Int:
        Put(kInt, std::int32_t(cell.number));
        break;
      case Kind::Long:
        WriteLong(cell.number);
        break;
      case Kind::Double:
        throw std::runtime_error("不支持ErlDouble");
      case Kind::String:
        if (cell.size > 0xFFFF) throw std::length_error("text too long to send");
        Put(kString, std::uint16_t(cell.size));
        PutBytes(from->Bytes());
        break;
      case Kind::Atom:
        WriteAtom(from->Bytes());
        break;
      case Kind::Binary:
        if (cell.size) Throw(kInnerBytes);
        *at_++ = kNil;
        break;
      case Kind::Tuple:
      case Kind::List:
        WriteItems(*from);
        break;
    }
  }
}

void ErlWriter::WriteWhole(const ErlType& term) {
  const Kind kind = term.cell_.kind;
  const bool text = kind == Kind::String || (kind == Kind::Binary && term.cell_.size);
  if (!text) return WriteElements(&term, 1);
  Need(1);
  *at_++ = kind == Kind::String ? kString : kBinary;
  PutBytes(term.Bytes());
}

void ErlType::bytesWrite(ByteBuffer& data) const {
  ErlWriter writer(data);
  writer.WriteWhole(*this);
  writer.Finish();
}

void ErlType::normalWrite(ByteBuffer& data) const {
  ErlWriter writer(data);
  writer.WriteElements(this, 1);
  writer.Finish();
}
