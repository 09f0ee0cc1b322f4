/*
 * Turns the social layer's questions and requests into calls on the client, with both requests
 * going through ask, which reports failure as false.
 */
#include "online/client/Friends.h"

#include "online/client/AuthoritativeClient.h"

namespace kirvane::online {

bool Friends::isAdmitted() const {
  return client_.isAdmitted();
}

std::optional<PlayerId> Friends::playerId() const {
  return client_.playerId() ? std::optional(client_.playerId()) : std::nullopt;
}

bool Friends::requestSocialSnapshot() {
  return ask(outbound::socialSnapshot);
}

bool Friends::sendFriendRequest(const std::string& name) {
  return ask([&] { return outbound::socialFriendRequest(name); });
}

// The message is built inside the try, so an Error from building it also gives false.
bool Friends::ask(const std::function<Table()>& build) try {
  if (!isAdmitted()) return false;
  client_.connection().send(build());
  return true;
} catch (const Error&) {
  return false;
}

}  // namespace kirvane::online
