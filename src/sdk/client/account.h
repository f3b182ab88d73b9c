// Which account is logged in, and which login may change that: the newest that the channel has answered.
// VandSDKImpl keeps both.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/object.h"
#include "sdk/client/ticket.h"

namespace platform {
class SceneObject;
}

namespace VandSpace {

// Lives as long as the account stays logged in, also through further logins. Work in its name, such as a
// payment, holds a weak pointer and stops once that has expired.
struct Account {
  std::string vand_uid;
};

// A login that the channel has accepted and the SDK's server has yet to confirm. The callbacks that work on
// it share it; when none is left, the login has failed.
struct Login {
  const std::string data;  // the channel's login data, JSON
  // The requests that hear how it ends, oldest first: also those of the logins that it has replaced. None if
  // the channel has changed the account by itself.
  std::vector<Ticket> tickets;
  // The previous account, until the server names a new one. Held only here, so it expires if the login fails.
  std::shared_ptr<const Account> account;
  platform::Ref<platform::SceneObject> realNameForm;
  bool awaitsServer = false;  // the server is being asked for the account; payments wait
  bool isOver = false;  // late replies change nothing
};

}  // namespace VandSpace
