#pragma once
#include "online/wire/Forms.h"

namespace kirvane::online {

constexpr size_t MAX_SOCIAL_ROWS = 4096;

struct NamedPlayer {
  PlayerId id = 0;
  std::string name;
};

// As the server sent it: its texts may hold anything, and are made plain before they are shown.
struct FriendEntry {
  std::optional<PlayerId> playerId;
  std::string name;
  bool online = false;
  std::string status;

  // Makes do with whatever a record holds, and passes over a row that is none.
  static std::vector<FriendEntry> listFrom(const Value& rows);
};

// Whom the admitted player knows, in either generation.
struct Social {
  NamedPlayer player;
  std::vector<FriendEntry> friends;
  std::vector<NamedPlayer> blocked;
};

}  // namespace kirvane::online
