/*
 * Reads the server's friend rows into entries, putting a default for each missing or malformed
 * field, so that one bad field costs neither its row nor the list.
 */
#include "online/wire/Social.h"

namespace kirvane::online {

static FriendEntry friendFrom(const Table& row) {
  return {ifSound(whole<PlayerId>(1, MAX_PLAYER_ID, ""))(row.get("id"_n)), row.get("spielername"_n).text("?"),
          row.get("online"_n).isTrue(), row.get("presence_status"_n).text("offline")};
}

std::vector<FriendEntry> FriendEntry::listFrom(const Value& rows) {
  const Table list(rows);
  std::vector<FriendEntry> read;
  // Table lists count from 1.
  for (int at = 1; at <= list.length(); at++)
    if (const Table row(list.get(at)); !row.absent()) read.push_back(friendFrom(row));
  return read;
}

}  // namespace kirvane::online
