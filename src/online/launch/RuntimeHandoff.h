#pragma once
#include "base/Result.h"
#include "online/wire/Rules.h"

namespace kirvane::online {

// The way from here into the separate 3D client of the same world. The server has ended the player's stay here before
// it gives one out. It holds credentials: it goes to that client's launcher and nowhere else.
struct RuntimeHandoffBundle {
  std::string target, targetServerId, address, ticket, keyBase64, expiresAt;
};

class RuntimeHandoff {
 public:
  static constexpr const char *MOBILE = "mobile", *SKERV = "skerv";  // its maps

  // Reads the members of the server's message; raises Error with this text when one of them is unsound.
  static Rule<RuntimeHandoffBundle> bundle(std::string failure);
  static bool isPossible();  // on this system
  // Hands it over and ends the game. A failure leaves the game running, with no server.
  static Result<void> launchUe(const RuntimeHandoffBundle& bundle);
};

}  // namespace kirvane::online
