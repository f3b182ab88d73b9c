// The list of game servers. An old game has thousands, so they are converted as text, without a JSON tree.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace platform {
class JsonReader;
}

namespace VandSpace {

// The pieces of the SDK server's reply; they point into it.
class ServerListReply {
 public:
  explicit ServerListReply(std::string_view reply);  // never throws: what is unreadable is a refusal

  std::optional<std::string> refusal;  // the envelope's message, when it is no success

  // {"server_list":[...],"rnd_num":7 - without its end, for the roles to follow. Rows under a "server_header"
  // become objects. Throws when a piece is missing, or a row is longer than the header.
  std::string BeginResult() const;

 private:
  void ReadData(platform::JsonReader& reader);
  std::string_view list_, header_, random_;
};

// The server list that the game was given last.
class KeptServerList {
 public:
  void Set(std::string_view json);
  const std::string& Json() const { return json_; }
  std::string_view GameServerId(std::string_view serverId) const;  // empty if unknown; throws for a bad list

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  using Ids = std::unordered_map<std::string, std::string, Hash, std::equal_to<>>;
  Ids ReadIds() const;

  std::string json_;
  mutable std::optional<Ids> ids_;  // made at the first look-up
};

}  // namespace VandSpace
