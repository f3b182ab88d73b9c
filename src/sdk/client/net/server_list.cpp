#include "sdk/client/net/server_list.h"

#include <stdexcept>
#include <vector>

#include "base/json.h"
#include "sdk/client/net/envelope.h"

using namespace platform;

namespace VandSpace {
namespace {

std::string ReadText(JsonReader& reader) {  // as TextOf does it
  if (reader.Peek() == '"') return reader.String();
  const std::string_view value = reader.Skip();
  return std::string(value == "null" ? "" : value);
}

// What stands before each value of a row, such as "id": and ,"name":
std::vector<std::string> ReadColumns(std::string_view header) {
  std::vector<std::string> columns;
  JsonReader reader(header);
  reader.Array([&] {
    std::string column = columns.empty() ? "" : ",";
    WriteJsonString(column, ReadText(reader));
    columns.push_back(column + ':');
  });
  return columns;
}

void AppendRows(std::string& out, std::string_view rows, const std::vector<std::string>& columns) {
  JsonReader reader(rows);
  out += '[';
  reader.Array([&] {
    if (out.back() == '}') out += ',';
    out += '{';
    std::size_t column = 0;
    reader.Array([&] {
      if (column == columns.size()) throw std::invalid_argument("a server has more values than the header");
      out.append(columns[column++]).append(reader.Skip());
    });
    out += '}';
  });
  out += ']';
}

}  // namespace

ServerListReply::ServerListReply(std::string_view reply) {
  std::string envelope;  // the reply with nothing in its data
  try {
    JsonReader reader(reply);
    reader.Object([&](std::string_view key) {
      const bool isData = key == "data" && reader.Peek() == '{';
      if (isData) ReadData(reader);
      WriteJsonString(envelope += envelope.empty() ? '{' : ',', key);
      envelope.append(":").append(isData ? "{}" : reader.Skip());
    });
    reader.Finish();
    envelope += '}';
  } catch (const JsonError&) {
    envelope.clear();
  }
  if (const auto bean = VandNetworkBean::Parse(envelope); !bean.IsSuccess()) refusal = bean.Msg;
}

void ServerListReply::ReadData(JsonReader& reader) {
  reader.Object([&](std::string_view key) {
    const std::string_view value = reader.Skip();
    if (key == "server_list") list_ = value;
    if (key == "server_header") header_ = value;
    if (key == "rnd_num") random_ = value;
  });
}

std::string ServerListReply::BeginResult() const {
  if (list_.empty() || random_.empty()) throw std::invalid_argument("no server_list, or no rnd_num");
  constexpr std::size_t kGrowth = 5, kForRoles = 4096;  // so that `result` rarely reallocates
  std::string result;
  result.reserve(list_.size() * (header_.empty() ? 1 : kGrowth) + kForRoles);
  result = R"({"server_list":)";
  header_.empty() ? void(result += list_) : AppendRows(result, list_, ReadColumns(header_));
  result.append(R"(,"rnd_num":)").append(random_);
  return result;
}

void KeptServerList::Set(std::string_view json) {
  json_ = json;
  ids_.reset();
}

std::string_view KeptServerList::GameServerId(std::string_view serverId) const {
  if (!ids_) ids_ = ReadIds();
  const auto found = ids_->find(serverId);
  return found == ids_->end() ? std::string_view() : found->second;
}

KeptServerList::Ids KeptServerList::ReadIds() const {
  Ids ids;
  JsonReader reader(json_);
  const auto readServer = [&] {
    std::optional<std::string> id;
    std::string gameServerId;
    reader.Object([&](std::string_view key) {
      if (key == "server_id") return void(id = ReadText(reader));
      key == "game_server_id" ? void(gameServerId = ReadText(reader)) : void(reader.Skip());
    });
    if (id) ids.emplace(std::move(*id), std::move(gameServerId));  // keeps the first of equal ids
  };
  reader.Object(
      [&](std::string_view key) { key == "server_list" ? reader.Array(readServer) : void(reader.Skip()); });
  return ids;
}

}  // namespace VandSpace
