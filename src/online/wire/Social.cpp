#include "online/wire/Social.h"

namespace kirvane::online {

FriendEntry FriendEntry::from(const Value& value) {
  const Table row(value);
  return {ifSound(whole<PlayerId>(1, MAX_PLAYER_ID, ""))(row.get("id"_n)), row.get("spielername"_n).text("?"),
          row.get("online"_n).isTrue(), row.get("presence_status"_n).text("offline")};
}

}  // namespace kirvane::online
