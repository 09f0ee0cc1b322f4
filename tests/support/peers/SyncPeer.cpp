/*
 * Plays the sync service out of memory. A request to one of the served paths goes through serve,
 * which settles what needs no device (creating, linking, fetching a shared mod list) and hands the
 * rest to serveDevice once token and account fit. A tampering kept for that method and path then
 * alters the finished reply, so the state has already changed, whatever the caller gets to see.
 * The same mutex guards the requests and what a test does to the saves, so a test's change falls
 * between two requests.
 */
#include "support/peers/SyncPeer.h"

#include <algorithm>
#include <set>

#include "base/text/Json.h"

namespace kirvane {

namespace {

using Reply = HttpPeer::Reply;

Reply told(std::initializer_list<std::pair<Name, Value>> fields, int status = 200) {
  return {status, Json::encode(Table::make(fields))};
}

Reply refused(int status, const char* why) {
  return told({{"error"_n, why}}, status);
}

// Text that is not JSON gives an empty value instead of a failure, so a bad body is refused by the
// route that reads it.
Table decoded(const std::string& json) {
  return Table(Json::decode(json).valueOr({}));
}

std::string entryOf(const std::map<std::string, std::string>& map, const char* key) {
  return map.contains(key) ? map.at(key) : "";
}

// Works one way only: a field too many fails, a missing one passes.
bool hasOnly(const Table& record, const std::set<std::string_view>& fields) {
  return std::ranges::all_of(record.entries(), [&](const auto& entry) { return fields.contains(entry.first.text()); });
}

// An upload as the service takes it: one field more, and it refuses all of it.
bool isUpload(const Table& body) {
  const Table meta = body.table("meta"_n);
  // Names are checked on three levels, the body, its meta and the summary in that; the values are
  // not looked at.
  return hasOnly(body, {"version", "slot", "meta", "blob", "baseRev", "force"}) &&
         hasOnly(meta, {"savedAt", "sessionStart", "playthroughId", "format", "engine", "playTime", "summary"}) &&
         hasOnly(meta.table("summary"_n), {"name", "badges", "timeText", "dexCount"});
}

}  // namespace

SyncPeer::SyncPeer(HttpPeer::Speaks speaks) : http_(speaks) {
  for (const char* path : {"create", "link", "state", "save", "mods", "modshare", "unlink"})
    http_.answer(std::string("/sync/") + path, [this](const HttpPeer::Request& request) {
      // Held until the tampering is done as well. A tampering must therefore not call saves, put,
      // restore or tamper, since this mutex cannot be locked twice by one thread.
      const std::lock_guard lock(mutex_);
      Reply reply = serve(request);
      if (const Tampering& tampering = tamperings_[request.method + " " + request.path]) tampering(request, reply);
      return reply;
    });
}

std::map<std::string, SyncPeer::Save> SyncPeer::saves() {
  const std::lock_guard lock(mutex_);
  return saves_;
}

void SyncPeer::put(const std::string& key, const std::string& blob, const std::string& meta) {
  const std::lock_guard lock(mutex_);
  // An unknown key starts at revision 0, so its first blob gets 1, and one put over revision 4
  // gets 5.
  saves_[key] = {saves_[key].rev + 1, blob, meta};
}

// The revisions go back with the blobs, so a device may then know a higher one than the service
// has. Devices and mod lists stay as they are.
void SyncPeer::restore(std::map<std::string, Save> old) {
  const std::lock_guard lock(mutex_);
  saves_ = std::move(old);
}

void SyncPeer::tamper(const std::string& method, const std::string& path, Tampering tampering) {
  const std::lock_guard lock(mutex_);
  tamperings_[method + " " + path] = std::move(tampering);
}

// The caller holds the mutex. Devices are counted over all accounts, so a new account does not
// hand out the id or token of an earlier one again.
Reply SyncPeer::addDevice(const std::string& label) {
  const std::string device = "device-" + std::to_string(++devicesEver_);
  labels_[device] = label;
  return told({{"account"_n, "account-" + std::to_string(accounts_)},
               {"device"_n, device},
               {"deviceToken"_n, TOKEN_START + device},
               {"code1"_n, CODE1},
               {"code2"_n, CODE2}});
}

Reply SyncPeer::serve(const HttpPeer::Request& request) {
  const std::string route = request.method + " " + request.path;
  const Table body = decoded(request.body);
  if (route == "POST /sync/create") {
    // The new account takes the place of the former: with the labels gone, the old tokens get 401.
    accounts_++;
    labels_.clear();
    saves_.clear();
    return addDevice(body.get("device"_n).text());
  }
  if (route == "POST /sync/link") {
    // Before the first account even the right codes find nothing.
    const bool known = accounts_ && body.get("code1"_n).text() == CODE1 && body.get("code2"_n).text() == CODE2;
    return known ? addDevice(body.get("device"_n).text()) : refused(404, "no account has these codes");
  }
  if (route == "GET /sync/modshare") {
    const bool known = !sharedMods_.empty() && entryOf(request.query, "code") == SHARE_CODE;
    return known ? Reply{200, sharedMods_} : refused(404, "no such mod list");
  }
  // The id is copied for serveDevice because unlinking may erase the very entry that it refers to.
  // The return then keeps the loop from going on over a changed map.
  for (const auto& [device, label] : labels_)
    if (entryOf(request.headers, "x-sync-token") == TOKEN_START + device &&
        entryOf(request.headers, "x-sync-account") == "account-" + std::to_string(accounts_))
      return serveDevice(request, route, std::string(device));
  return refused(401, "unknown device");
}

Reply SyncPeer::serveDevice(const HttpPeer::Request& request, const std::string& route, const std::string& device) {
  const Table body = decoded(request.body);
  if (route == "GET /sync/state") {
    Table devices = Table::make(), rows = Table::make();
    for (const auto& [id, label] : labels_)
      devices.append(Table::make({{"id"_n, id}, {"label"_n, label}, {"current"_n, id == device}}));
    for (const auto& [key, save] : saves_)
      rows.set(Value(key), Table::make({{"rev"_n, save.rev}, {"meta"_n, decoded(save.meta)}}));
    return told({{"devices"_n, devices}, {"saves"_n, rows}});
  }
  if (route == "GET /sync/save") {
    // The id asked for is the playthrough's, not the slot: version "oxa" and id "p" make the key
    // "oxa/p", just as an upload does.
    const auto found = saves_.find(entryOf(request.query, "version") + "/" + entryOf(request.query, "id"));
    if (found == saves_.end()) return refused(404, "no such save");
    return told(
        {{"rev"_n, found->second.rev}, {"blob"_n, found->second.blob}, {"meta"_n, decoded(found->second.meta)}});
  }
  if (route == "PUT /sync/save") {
    if (body.absent() || !isUpload(body)) return refused(400, "no upload");
    // An unknown key is entered here with revision 0, which lets a first upload pass without a
    // conflict.
    Save& save = saves_[body.get("version"_n).text() + "/" + body.table("meta"_n).get("playthroughId"_n).text()];
    // With revision 3 kept, an upload based on 3 is stored as 4, while one based on 2 gets 409
    // with revision 3 and its meta, unless it is forced.
    if (save.rev && save.rev != body.get("baseRev"_n).integer() && !body.get("force"_n).isTrue())
      return told({{"rev"_n, save.rev}, {"remoteMeta"_n, decoded(save.meta)}}, 409);
    save = {save.rev + 1, body.get("blob"_n).text(), Json::encode(body.get("meta"_n))};
    return told({{"rev"_n, save.rev}});
  }
  if (route == "POST /sync/unlink")
    return labels_.erase(body.get("device"_n).text()) ? Reply{200, "{}"} : refused(404, "no such device");
  // No return here: the next line answers the upload with the list just stored.
  if (route == "PUT /sync/mods") mods_ = request.body;
  if (request.path == "/sync/mods") return {200, mods_};
  if (route != "POST /sync/modshare") return refused(405, "no such request");
  sharedMods_ = request.body;
  return told({{"code"_n, SHARE_CODE}});
}

}  // namespace kirvane
