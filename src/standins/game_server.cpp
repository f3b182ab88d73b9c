/*
 * Accepts game clients and plays the server's end of their binary protocol, without threads and
 * without blocking. Update takes new connections and serves each client: received bytes are cut
 * into frames, decoded into requests and answered from the table or from a service. Answers and
 * pushes wait as Frames until they are due; then Send encodes them, with the faults that are
 * wanted, into the client's output, and Flush passes on what the socket takes. An exception while
 * a client is served ends that client alone.
 */
#include "standins/game_server.h"

#include <algorithm>

#include "base/base64.h"
#include "base/clock.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "core/compression.h"

using platform::JsonTree;
using platform::SocketError;
using platform::SteadySeconds;
using TolvekCore::ByteBuffer;

// One connection. `in` holds bytes that don't yet make a whole frame, `waiting` holds bodies that
// are not encoded yet, and `out` holds encoded bytes that the socket has not taken.
struct GameServer::Client {
  std::unique_ptr<platform::TcpSocket> socket;
  ErlConnect::ChallengeCode sends{}, receives{};
  std::string in, out;
  std::vector<Frame> waiting;
  bool torn = false, cut = false;  // faults of the frame being sent

  explicit Client(std::unique_ptr<platform::TcpSocket> accepted) : socket(std::move(accepted)) {
    std::random_device random;
    const auto ours = std::int32_t(random()), theirs = std::int32_t(random());
    sends = ErlConnect::getPK(ours);
    receives = ErlConnect::getPK(theirs);
    ByteBuffer hello;
    hello.writeShort(0);
    // The greeting tells the client both numbers, first the one whose code this server uses for
    // receiving. It is put straight into `out`, so it leaves before any frame and is not scrambled
    // itself.
    hello.writeInt(theirs);
    hello.writeInt(ours);
    out = hello.Unread();
  }
};

namespace {

ErlType ToTerm(const JsonTree& value) {
  if (value.is_number_integer()) {
    const auto number = value.get<std::int64_t>();
    // The smallest type that fits is sent: 5 becomes an ErlInt, while 3000000000 changes in the
    // cast to 32 bits and so becomes an ErlLong.
    if (std::int32_t(number) == number) return ErlInt(std::int32_t(number));
    return ErlLong(number);
  }
  if (value.is_string()) return ErlString(value.get_ref<const std::string&>());
  if (value.is_null()) return ErlNullList();
  if (value.contains("bytes"))
    return ErlByteArray(platform::FromBase64(value["bytes"].get<std::string>()).value());
  // What has no term of its own here travels as its JSON text: true as "true", 1.5 as "1.5", and
  // likewise an object without "bytes".
  if (!value.is_array()) return ErlString(value.dump());
  ErlArray tuple;
  for (const JsonTree& element : value) tuple.Add(ToTerm(element));
  return tuple;
}

std::string Body(std::string_view state, int id, std::string_view cmd, std::string_view key,
                 const ErlType& value) {
  ErlKVMessage message(state);
  message.addValue("id", ErlInt(id));
  message.addValue("cmd", ErlString(cmd));
  // A null value leaves its key out altogether, as for a table entry that has only a "state".
  if (value) message.addValue(key, value);
  ByteBuffer body;
  message.bytesWrite(body);
  return body.toArray();
}

}  // namespace

GameServer::GameServer(const std::string& host, int port)
    : listener_(platform::ResolveHost(host, port).at(0)),
      answers_(std::make_unique<JsonTree>(JsonTree::object())) {}
// Defined here because Client and JsonTree are complete types only in this file, and their
// unique_ptrs must be able to delete them.
GameServer::~GameServer() = default;

void GameServer::SetAnswers(std::string_view json) { *answers_ = platform::ParseJsonTree(json); }

void GameServer::Push(std::string_view cmd, const ErlType& msg) {
  // The id -1 marks a message that answers no request. It reaches only clients that are connected
  // now, and leaves with the next Update.
  for (const auto& client : clients_) client->waiting.push_back({0, Body("r_ok", -1, cmd, "msg", msg), ""});
}

void GameServer::Update() {
  while (auto socket = listener_.Accept(0)) clients_.push_back(std::make_unique<Client>(std::move(socket)));
  // Returning true removes the client and with it its socket. A SocketError is the ordinary end of
  // a connection and goes unlogged.
  std::erase_if(clients_, [this](const std::unique_ptr<Client>& client) {
    try {
      Serve(*client);
      return false;
    } catch (const SocketError&) {  // gone, or cut off
      return true;
    } catch (const std::exception& error) {
      platform::LogWarning(std::string("the server cannot read what a client sent: ") + error.what());
      return true;
    }
  });
}

void GameServer::Serve(Client& client) {
  // Reads at most 4096 bytes in one Update; the rest stays in the socket until the next one.
  if (client.socket->WaitReadable(0)) {
    char piece[4096];
    client.in.append(piece, client.socket->Receive(piece));
  }
  while (client.in.size() >= 2) {
    ByteBuffer frame(client.in);
    const int length = frame.readUnsignedShort();
    // The frame is not complete yet. Nothing has been taken from `in`, so the next Update reads
    // the length again.
    if (frame.length() < length) break;
    // The length doesn't count its own two bytes: a frame of length 5 takes 7 bytes from `in`. A
    // frame of length 0 is removed and gets no answer.
    client.in.erase(0, std::size_t(length) + 2);
    if (length > 0) Answer(client, ReadRequest(client, frame.Unread().substr(0, std::size_t(length))));
  }
  // Each frame has its own due time, so a delayed answer doesn't hold up those queued after it.
  // This comes after the reading, so an answer without delay leaves in the same Update as its
  // request.
  std::erase_if(client.waiting, [&](const Frame& frame) {
    if (frame.due > SteadySeconds()) return false;
    Send(client, frame);
    return true;
  });
  Flush(client);
}

ErlKVMessage GameServer::ReadRequest(Client& client, std::string_view frame) {
  const int flags = frame[0];
  ByteBuffer body(std::string(frame.substr(1)));
  // Undoes the steps in the reverse of the order in which a sender applies them: scrambling is
  // last there and so first here.
  if (flags & ErlConnect::kScrambled) ErlConnect::encryptionCode(body, client.receives);
  if (flags & ErlConnect::kCompressed) TolvekCore::ZIPUtil::Decompress(body);
  if (flags & ErlConnect::kChecksum && body.readInt() != ChecksumUtil::Adler32(body))
    throw std::runtime_error("wrong checksum");
  ErlKVMessage request;
  request.bytesRead(body);
  return request;
}

void GameServer::Answer(Client& client, const ErlKVMessage& request) {
  constexpr int kMostBinaryBytes = 65000;  // a frame's length has two bytes
  if (onRequest) onRequest(request);
  const std::string cmd(request.receiveState());
  const int id = request.getPort();
  const auto answer = [&](std::string_view key, const ErlType& value) {
    client.waiting.push_back({0, Body("r_ok", id, cmd, key, value), ""});
  };
  if (cmd == "echo") return answer("time", ErlInt(std::int32_t(platform::UnixMilliseconds() / 1000)));
  // The table goes before the services, so an entry for a command hides a service of that name.
  // "echo" is settled before both.
  if (answers_->contains(cmd)) return AnswerFromTable(client, id, cmd);
  try {
    if (!services.contains(cmd)) throw std::runtime_error("unknown command");
    const ErlType value = services[cmd](request);
    // A binary that is too large turns into an "err" answer instead of a frame whose length
    // overflows. The limit leaves 65535 - 65000 = 535 bytes for the rest of the message.
    if (value.As<ErlByteArray>() && value.Length() > kMostBinaryBytes) throw std::runtime_error("too large");
    answer("msg", value);
  } catch (const std::exception& error) {
    answer("err", ErlArray::Of(ErlString(error.what())));
  }
}

void GameServer::AnswerFromTable(Client& client, int id, const std::string& cmd) {
  JsonTree& answer = (*answers_)[cmd];
  const double due = SteadySeconds() + answer.value("delay", 0.0);
  std::string key = "msg";
  // If an entry has several of these, the last one found wins: "errFix" over "err", and "err" over
  // "msg".
  for (const char* other : {"err", "errFix"})
    if (answer.contains(other)) key = other;
  const ErlType value = answer.contains(key) ? ToTerm(answer[key]) : ErlType();
  client.waiting.push_back({due, Body(answer.value("state", "r_ok"), id, cmd, key, value),
                            answer.value("fault", ""), answer.value("packed", false)});
  // Erased from the table itself, so the fault strikes once for all clients together, and a
  // repeated request gets a sound answer. SetAnswers brings it back.
  answer.erase("fault");
  if (answer.contains("push")) {
    const JsonTree& push = answer["push"];
    // Has the same due time as the answer and is queued behind it, so the client gets the answer
    // first.
    client.waiting.push_back({due, Body("r_ok", -1, push.value("cmd", ""), "msg", ToTerm(push["msg"])), ""});
  }
}

void GameServer::Send(Client& client, const Frame& frame) {
  // Once a frame has been cut, anything after its first half would be read as its second, so
  // nothing more is sent.
  if (frame.fault == "lost" || client.cut) return;
  ByteBuffer body;
  // A frame is either packed or has a checksum, never both; the flags below say which.
  if (frame.packed) {
    body.writeBytes(TolvekCore::ZIPUtil::Compress(frame.body));
  } else {
    body.writeInt(ChecksumUtil::Adler32(ByteBuffer(frame.body)));
    body.writeBytes(frame.body);
  }
  ErlConnect::encryptionCode(body, client.sends);
  if (frame.fault == "false" || std::uniform_real_distribution<>(0, 1)(chance_) < falseShare) {
    ++falseFrames;
    // Changing the byte after scrambling leaves the length and the flags intact, so the client
    // still finds the end of the frame. The XOR with a value other than zero is sure to alter the
    // byte: 0x0F becomes 0x5A.
    body[int(chance_() % unsigned(body.length()))] ^= 0x55;
  }

  ByteBuffer out;
  // The length counts the flag byte but not itself. A body of 10 bytes gives the length 11 and 13
  // bytes in all, of which a cut sends 6.
  out.writeShort(body.length() + 1);
  out.writeByte(ErlConnect::kScrambled | ErlConnect::kKv |
                (frame.packed ? ErlConnect::kCompressed : ErlConnect::kChecksum));
  out.writeBytes(body.Unread());
  client.cut = frame.fault == "cut";
  client.torn = frame.fault == "torn";
  client.out += out.Unread().substr(0, std::size_t(out.length()) / (client.cut ? 2 : 1));
}

void GameServer::Flush(Client& client) {
  if (client.out.empty()) return;
  // A torn frame gives one byte to each Update, so the client has to put it together from many
  // reads.
  const std::string_view next = std::string_view(client.out).substr(0, client.torn ? 1 : client.out.npos);
  client.out.erase(0, client.socket->Send(next));
  if (!client.out.empty()) return;
  client.torn = false;
  // Thrown only when the first half has left entirely; Update catches it and drops the client,
  // which closes the connection.
  if (client.cut) throw SocketError("go on with a client that is cut off", 0);
}
