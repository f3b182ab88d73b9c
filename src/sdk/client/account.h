// Which account is logged in, and which login may change that: the newest that the channel has answered.
// VandSDKImpl keeps both.
#pragma once

#include <memory>
#include <string>

#include "base/object.h"
#include "sdk/client/ticket.h"

namespace platform {
class SceneObject;
}

namespace VandSpace {

// One object for as long as the account stays logged in, through any further login of its own. What is done
// in its name holds a weak pointer to it; once that has expired, nobody may go on.
struct Account {
  std::string vand_uid;
};

// The channel has let the player in; now the SDK's server decides. Whoever works for the login holds on to
// it: when nobody does any more, it has failed.
struct Login {
  const Ticket ticket;  // none when the channel has changed the account by itself
  const std::string data;  // the channel's
  // Who was logged in before, until the server has named somebody else. It lies here, and so ends with a
  // login that fails.
  std::shared_ptr<const Account> account;
  platform::Ref<platform::SceneObject> realNameForm;
  bool awaitsServer = false;  // meanwhile nobody knows whose account it is
  bool isOver = false;  // late replies change nothing
};

}  // namespace VandSpace
