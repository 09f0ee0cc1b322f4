/*
 * Builds the `mod` table that a mod's code works with. Most entries are small functions bound to a
 * ModSeat, which gives each call the mod's manifest and the state shared by all mods; what a mod
 * registers, saves or subscribes to is filed there under its id. Bad arguments are mostly raised
 * as errors, while failed file reads come back as an absent value with a message. makeModApi puts
 * the table together, lets the services add to it, and last sets the fallback that finds `game`,
 * `battle` and `world`.
 */
#include "mods/api/ModApi.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Record.h"
#include "base/SparseLog.h"
#include "base/Tables.h"
#include "base/text/DateTime.h"
#include "battle/BattleAPI.h"
#include "battle/gen2/SeenByMods.h"
#include "core/Game.h"
#include "core/OnlineSession.h"
#include "host/Window.h"
#include "host/system/Power.h"
#include "mods/api/ContentApi.h"
#include "mods/manifest/SafePath.h"
#include "render/ImageHandle.h"
#include "world/WorldAPI.h"
#include "world/checkpoint/Checkpoint.h"
#include "world/gen2/WorldAPI.h"

namespace kirvane {

namespace {

using Call = const ModSeat::Call&;

// Events, hooks and buttons.

Value subscribe(Call call) {
  // Arguments count from 1, because 0 is the table a method is called on with a colon. The mod's
  // id goes along as the owner of the subscription.
  return call.commons.events->on(call[1], call[2], call[3], call.id());
}

Value subscribeOnce(Call call) {
  return call.commons.events->once(call[1], call[2], call[3], call.id());
}

void emitOwnEvent(Call call) {
  // The closing dot belongs to the check: a mod "map" may emit "mod.map.open", but not
  // "mod.maps.open", which is another mod's.
  const std::string prefix = "mod." + call.id() + ".", name = call[1].text();
  if (!name.starts_with(prefix)) throw Error(formatText("[%s] mods may only emit %s* events", call.id(), prefix));
  call.commons.events->emit(name, call[2]);
}

Value wrapHook(Call call) {
  return call.commons.hooks->wrap(call[1], call[2], call[3], call.id());
}

Table inputOf(const ModSeat& seat) {
  return Table::make(
      {{"tap"_n, seat.bind([](Call call) { call.commons.input.tap(call.id(), call[1], call[2]); })},
       {"press"_n, seat.bind([](Call call) { return call.commons.input.press(call.id(), call[1], call[2]); })},
       {"release"_n, seat.bind([](Call call) { return call.commons.input.release(call.id(), call[1]); })}});
}

// What a mod publishes and keeps.

Value findMod(Call call) {
  // Works with a dot and with a colon: mod.find("x") has the id at 0, mod:find("x") at 1.
  const std::string id = call[call[1].absent() ? 0 : 1].text();
  const Value exports = call.commons.exports.get(id);
  // makeModApi files the exports, so a mod whose table hasn't been made yet isn't found.
  if (exports.absent()) return {};
  return Table::make(
      {{"id"_n, id}, {"version"_n, call.commons.roster.find(id)->manifest.version}, {"exports"_n, exports}});
}

Value registerCommand(Call call) {
  if (call[1].text().empty()) throw Error("command verb is required");
  if (call[2].kind() != Kind::function) throw Error("command handler must be a function");
  // Goes straight to the registry and not through the mod's `content`, so the two checks above are
  // the ones made on this way.
  call.commons.content["commands"].register_(call[1].text(), call[2], call.id());
  return call[2];
}

Value addMigration(Call call) {
  if (call[1].text().empty()) throw Error("migrations need the version they upgrade from");
  if (call[2].kind() != Kind::function) throw Error("migration must be a function");
  // Steps are kept per mod in the order they were added; nothing here sorts them by version.
  call.commons.migrations.ensure(call.id()).append(Table::make({{"since"_n, call[1]}, {"apply"_n, call[2]}}));
  return call[2];
}

Value defineOptions(Call call) {
  const ListOf<Table> rows(call[1]);
  if (rows.absent()) throw Error("options schema must be a table of rows");
  // All rows are looked at before anything is stored, so one bad row leaves the former schema in
  // force.
  for (const Table& row : rows)
    if (row.get("key"_n).text().empty()) throw Error("each options row needs a string key");
  call.commons.optionSchemas.set(call.id(), rows);
  return rows;
}

Value optionValue(Call call) {
  // A stored value comes first, then the default of the row with that key, then absent. Only an
  // absent value is passed over, so an option stored as false stays false.
  if (const Value stored = call.commons.modOptions.table(call.id()).get(call[1]); !stored.absent()) return stored;
  for (const Table& row : ListOf<Table>(call.commons.optionSchemas.get(call.id())))
    if (row.get("key"_n).is(call[1])) return row.get("default"_n);
  return {};
}

Value savedValue(Call call) {
  const Value value = call.commons.modSave.table(call.id()).get(call[1]);
  // The mod's own fallback, its second argument, stands in only for a value that was never saved;
  // it isn't saved by this.
  return value.absent() ? call[2] : value;
}

void saveValue(Call call) {
  call.commons.modSave.ensure(call.id()).set(call[1], call[2]);
}

Table logOf(const ModSeat& seat) {
  const auto line = [](Call call) {
    // Skips the log table and the message. log:info("hp %d", 12) leaves 12 as the filling and
    // gives "[id] hp 12". The min keeps the start within the list when fewer than two arguments
    // came.
    const Values filling(call.given.begin() + std::min<size_t>(2, call.given.size()), call.given.end());
    return formatText("[%s] %s", call.id(), formatText(call[1].shown(), filling));
  };
  return Table::make({{"info"_n, seat.bind([=](Call call) { Logger::info(line(call)); })},
                      {"warn"_n, seat.bind([=](Call call) { Logger::warn(line(call)); })},
                      {"error"_n, seat.bind([=](Call call) { Logger::error(line(call)); })}});
}

// The mod's own files.

std::string folderOrInside(Call call, const char* label) {
  // No path, or an empty one, means the mod's whole folder. Anything else goes through
  // SafePath::join, whose label names the calling method.
  return call[1].absent() || call[1].is("") ? call.manifest.path : SafePath::join(call.manifest.path, call[1], label);
}

Values readOwnFile(Call call) {
  // Unlike list and info, this has no default for a missing path, as a folder can't be read.
  const Result<std::string> bytes = call.commons.files.read(SafePath::join(call.manifest.path, call[1], "mod:read"));
  return bytes ? Values{*bytes} : Values{Value(), bytes.message()};
}

Value listOwnFolder(Call call) {
  return listFrom(call.commons.files.list(folderOrInside(call, "mod:list")));
}

Value ownFileInfo(Call call) {
  const std::optional<FileInfo> info = call.commons.files.info(folderOrInside(call, "mod:info"));
  if (!info || info->type == FileInfo::Type::other) return {};
  if (info->type == FileInfo::Type::folder) return Table::make({{"type"_n, "directory"}});
  return Table::make({{"type"_n, "file"}, {"size"_n, info->size}});
}

Value ownImage(Call call) {
  const std::string path = SafePath::join(call.manifest.path, call[1], "mod.assets:image");
  Table cache = call.commons.imageCache;
  // The cache is asked before the window, so an image loaded once can be had without a window.
  // What is there must still hold an image, or it is loaded again.
  if (ImageHandle::imageOf(cache.get(path))) return cache.get(path);
  if (!Window::isOpen()) throw Error(formatText("[%s] mod.assets:image needs a graphics context", call.id()));
  const Result<std::string> bytes = call.commons.files.read(path);
  // A failed read is carried on as the failure of the decoding, so one test below reports either
  // with its own message.
  const Result<PixelData> pixels = bytes ? PixelData::decode(*bytes) : bytes.failure();
  if (!pixels) throw Error(formatText("could not load image %s: %s", path, pixels.message()));
  cache.set(path, ImageHandle::make(Image(*pixels)));
  return cache.get(path);
}

// Who uses the path can't tell whose it is.
Value ownPath(Call call) {
  const std::string path = SafePath::join(call.manifest.path, call[1], "mod.assets:path");
  // Only a warning: the path is returned all the same, and the mod may still use it for a file
  // that comes later.
  if (!call.commons.files.info(path)) SparseLog::warn("[%s] mod.assets:path: there is no file %s", call.id(), path);
  return path;
}

Table assetsOf(const ModSeat& seat, const Table& content) {
  Table assets = Table::make({{"path"_n, seat.bind(ownPath)},
                              {"image"_n, seat.bind(ownImage)},
                              {"list"_n, seat.bind(listOwnFolder)},
                              {"info"_n, seat.bind(ownFileInfo)}});
  assets.meta(Table::make({{"__index"_n, content}}));  // where older mods look for the registries
  return assets;
}

// The world around the game.

Table datetimeOf() {
  // These need no seat: the format follows the options in the save of the game table that the mod
  // passes as its first argument, and the second is the timestamp.
  const auto formatter = [](std::string (*format)(const Table& options, const Value& timestamp)) {
    return Function([format](const Values& given) {
      return Values{format(Table(given[1]).table("save"_n).table("options"_n), given[2])};
    });
  };
  return Table::make({{"date"_n, formatter(DateTime::date)},
                      {"time"_n, formatter(DateTime::time)},
                      {"dateTime"_n, formatter(DateTime::dateTime)}});
}

Values powerForMods(const Values&) {
  const PowerInfo power = PowerInfo::now();
  // Two results, state and percentage; the second is absent when the charge isn't known.
  return {power.state, orAbsent(power.percent)};
}

// Online play, of which mods see no more than this.

Value isAdmitted(Call call) {
  return call.commons.game && call.commons.game->online();
}

// The world's own, and then the other players with their followers.
ListOf<Value> entitiesInSight(const Game* game, const Table& own) {
  // Own entities come first, so they keep their places whether or not a server adds players after
  // them.
  ListOf<Value> all(listFrom(ListOf<Value>(own)));
  const OnlineOverworld* server = game ? OnlineOverworld::of(*game) : nullptr;
  if (!server) return all;
  for (const Table& avatar : server->drawPlayers()) all.append(avatar);
  return all;
}

// Entities that aren't the world's own are handed out as copies, which draw alike and move nobody.
Value presentationEntities(Call call) {
  const Table own = Table(call[1]).table("entities"_n);
  // A table as second argument picks the entities; without one, everybody in sight is meant.
  const ListOf<Value> wanted =
      call[2].kind() == Kind::table ? ListOf<Value>(call[2]) : entitiesInSight(call.commons.game, own);
  Table seen = Table::make(), shown = Table::make();
  // The list ends at its first gap. With own {p} and wanted {p, a, p} the result is p itself and a
  // copy of a, since the second p has been seen.
  for (int at = 1; !wanted.at(at).absent(); at++) {
    const Value entity = wanted.at(at);
    if (isListed(seen, entity)) continue;
    seen.append(entity);
    Table copy = entity.kind() == Kind::table && !isListed(own, entity) ? Merge::shallowCopy(Table(entity)) : Table();
    // The copy is shallow and shares the metatable, so methods found through that still work on
    // it.
    if (!copy.absent()) copy.meta(Table(entity).meta());
    shown.append(copy.absent() ? entity : copy);
  }
  return shown;
}

Table onlineOf(const ModSeat& seat) {
  return Table::make(
      {{"isAdmitted"_n, seat.bind(isAdmitted)}, {"presentationEntities"_n, seat.bind(presentationEntities)}});
}

// `game` is read anew each time, and the two views of it are made when they are first asked for.
Value memberOnAccess(Call call) {
  Game* game = call.commons.game;
  const std::string name = call[1].text();
  // Before there is a game nothing is stored, so a mod that asks too early can ask again later and
  // get its view.
  if (!game) return {};
  if (name == "game") return game->face();
  Value view;
  if (name == "battle")
    view =
        Held<BattleAPI>::make(*game, game->generation() == 1 ? BattleAPI::gen1Battle : gen2::battleSeenByMods).face();
  if (name == "world")
    view = game->generation() == 1 ? Held<WorldAPI>::make(*game, call.id()).face()
                                   : Held<gen2::WorldAPI>::make(*game, call.id()).face();
  // Stored in the mod's table, the view is found there next time and this function isn't called
  // for it. `game` returned earlier and is never stored, which is why it stays current.
  if (Table mod(call[0]); !view.absent() && !mod.absent()) mod.set(call[1], view);
  return view;
}

}  // namespace

Table makeModApi(const std::shared_ptr<ModCommons>& commons, const ModManifest& manifest) {
  const ModSeat seat(commons, manifest);
  const int generation = commons->content.generation();
  // Made once and used twice, as `content` and as the fallback of `assets`, so a deprecation told
  // through one isn't repeated through the other.
  const Table content = makeContentApi(seat, generation);
  Table mod = Table::make(
      {{"id"_n, manifest.id},
       {"version"_n, manifest.version},
       {"path"_n, manifest.path},
       {"target"_n, Table::make({{"generation"_n, generation}, {"version"_n, orAbsent(commons->target.version)}})},
       {"developer"_n, commons->developer},
       {"manifest"_n, manifest.record()},
       {"DELETE"_n, Merge::DELETE()},
       {"content"_n, content},
       {"exports"_n, Table::make()},
       {"find"_n, seat.bind(findMod)},
       {"commands"_n, Table::make({{"register"_n, seat.bind(registerCommand)}})},
       {"migrations"_n, Table::make({{"add"_n, seat.bind(addMigration)}})},
       {"options"_n, Table::make({{"define"_n, seat.bind(defineOptions)}, {"get"_n, seat.bind(optionValue)}})},
       {"save"_n, Table::make({{"get"_n, seat.bind(savedValue)}, {"set"_n, seat.bind(saveValue)}})},
       {"log"_n, logOf(seat)},
       {"events"_n, Table::make({{"on"_n, seat.bind(subscribe)},
                                 {"once"_n, seat.bind(subscribeOnce)},
                                 {"emit"_n, seat.bind(emitOwnEvent)}})},
       {"hooks"_n, Table::make({{"wrap"_n, seat.bind(wrapHook)}})},
       {"input"_n, inputOf(seat)},
       {"online"_n, onlineOf(seat)},
       {"datetime"_n, datetimeOf()},
       {"device"_n, Table::make({{"powerInfo"_n, Function(powerForMods)}})},
       {"checkpoints"_n, Checkpoint::face()},
       {"datasets"_n,
        Table::make({{"open"_n, seat.bind([](Call call) { return call.commons.datasets.open(call[1]); })}})},
       {"read"_n, seat.bind(readOwnFile)},
       {"list"_n, seat.bind(listOwnFolder)},
       {"info"_n, seat.bind(ownFileInfo)},
       {"assets"_n, assetsOf(seat, content)}});
  commons->services.plugInto(mod, manifest);
  // Lua asks __index only for fields the table lacks, so an entry set above or by a service takes
  // precedence over memberOnAccess.
  mod.meta(Table::make({{"__index"_n, seat.bind(memberOnAccess)}}));
  // This is the very table the mod fills, so what it adds to mod.exports later is seen by others
  // through find. It is read after the services have run, in case one has set it.
  commons->exports.set(manifest.id, mod.get("exports"_n));
  return mod;
}

}  // namespace kirvane
