/*
 * Builds the save of a new game from boot data, and brings the player of an existing one back to a
 * healing spot or home. A new game starts as a skeleton with the stored options, passes through
 * the mods, and only then begins its playthrough. The homes fall back on each other: without a
 * healing spot in the boot data, the start spot decides. The postGameHomeOk flag links the credits
 * to the next load: false asks for the rescue, true rules it out, and when it is absent the map
 * and the signs of a win decide.
 */
#include "save/NewGame.h"

#include "base/Merge.h"
#include "core/Version.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "save/OptionsFile.h"
#include "save/Playthrough.h"

namespace kirvane {

namespace {

constexpr const char *BEDROOM = "OXAS_ATTIC", *HOME_TOWN = "WISKET_TOWN", *HALL_OF_FAME = "HALL_OF_FAME";
constexpr Name HOME_AFTER_CREDITS{"postGameHomeOk"};

Direction startFacing(const Table& boot) {
  return directionNamed(boot.get("startFacing"_n).text()).value_or(Direction::down);
}

void healAt(Save save, const Spot& spot) {
  save.set("lastHeal"_n, spot.record());
  save.lastOutdoor(spot);
}

Player newPlayer(const Table& boot) {
  Player player(Table::make());
  player.spot(startSpot(boot));
  // A start in the bedroom faces up whatever startFacing says, except in the edition named here.
  const bool beforeTheConsole = player.spot().map == BEDROOM && boot.get("version"_n).text() != "corsel";
  player.facing(beforeTheConsole ? Direction::up : startFacing(boot));
  player.name(boot.get("playerName"_n).text("OXA"));
  player.rival(boot.get("rivalName"_n).text("TULM"));
  player.ensureId();
  return player;
}

Save skeleton(const Table& boot, const Options& options) {
  Save save(Table::make({{"meta"_n, Table::make({{"format"_n, Version::SAVE_FORMAT}, {"mods"_n, Table::make()}})},
                         {"version"_n, boot.get("version"_n).text("oxa")},
                         {"player"_n, newPlayer(boot)},
                         {"pcItems"_n, Table::make({{"POTION"_n, 1}})},
                         {"money"_n, boot.get("startMoney"_n).integer(3000)},
                         {"voskdex"_n, Table::make({{"seen"_n, Table::make()}, {"owned"_n, Table::make()}})},
                         {"repelSteps"_n, 0},
                         {"options"_n, options}}));
  for (const Name& empty : {"flags"_n, "inventory"_n, "party"_n, "box"_n, "defeatedTrainers"_n, "modData"_n})
    save.ensure(empty);
  healAt(save, defaultHeal(boot));
  return save;
}

}  // namespace

Spot startSpot(const Table& boot) {
  return {boot.get("startMap"_n).text(BEDROOM), boot.get("startX"_n).integer(3), boot.get("startY"_n).integer(6)};
}

// Each missing part of a named spot comes from the start spot, so a record with only a map gets
// the start's x and y. A start in the bedroom heals in the home town instead.
Spot defaultHeal(const Table& boot) {
  const Spot start = startSpot(boot);
  if (const Table named = boot.table("lastHeal"_n); !named.absent())
    return {named.get("map"_n).text(start.map), named.get("x"_n).integer(start.x), named.get("y"_n).integer(start.y)};
  return start.map == BEDROOM ? Spot{HOME_TOWN, 5, 6} : start;
}

Spot wakeWhereHealed(Save save, const Table& boot) {
  Player player = save.player();
  // Of a game that came from a cartridge nothing is known but where it stands.
  if (!save.lastHeal().absent() && Spot::of(save.lastHeal()) == player.spot())
    save.set("lastHeal"_n, defaultHeal(boot).record());
  // Read only now, since the record may just have been replaced.
  const Spot safe = save.lastHeal().absent() ? startSpot(boot) : Spot::of(save.lastHeal());
  player.spot(safe);
  // The door of the house that the player wakes in must lead out of that house.
  if (const Table outdoor = save.lastHeal().table("outdoor"_n); !outdoor.absent())
    save.set("lastOutdoor"_n, Merge::shallowCopy(outdoor));
  else if (safe == startSpot(boot))
    save.lastOutdoor(defaultHeal(boot));
  return safe;
}

// An answer that isn't a table is refused. Members that are missing or of another kind are then
// taken from the plain save, but only at the top level: what a mod leaves out inside player stays
// out.
Table shapedByMods(const Table& plain) {
  const auto isSave = [](const Values& answer) { return answer[0].kind() == Kind::table; };
  Table save(askMods("save.new_game"_n, Runtime::unchanged, {plain}, isSave)[0]);
  // A mod may have built one of its own, without all that a game needs.
  for (const auto& [key, member] : plain.entries())
    if (save.get(key).kind() != member.kind()) save.set(key, member);
  return save;
}

Save newGame(const Table& boot, SaveState& state) {
  const Save save(shapedByMods(skeleton(boot, OptionsFile(state).load())));
  // Works on the save that the mods gave back, which may be another table than the skeleton.
  Playthrough(save, state).begin();
  return save;
}

Spot applyPostGameHome(Save save, const Table& boot) {
  const Spot home = defaultHeal(boot);
  healAt(save, home);
  Player player(save.ensure("player"_n));
  player.spot(home);
  player.facing(startFacing(boot));
  // Marks the move as done; otherwise a flag of false would bring the player home at each load.
  save.set(HOME_AFTER_CREDITS, true);
  return home;
}

void continueAtHome(Save save) {
  save.set(HOME_AFTER_CREDITS, false);
}

bool needsPostGameRescue(const Save& save) {
  // False is enough by itself, wherever the player stands. Without the flag, a player in the hall
  // of fame is moved only if a win is recorded or the save was imported.
  if (save.get(HOME_AFTER_CREDITS).isFalse()) return true;
  // The teams of a cartridge's save stay in its image.
  const bool hasWon = save.hallOfFame().length() > 0 || !save.get("rawImport"_n).absent();
  return save.player().spot().map == HALL_OF_FAME && !save.get(HOME_AFTER_CREDITS).truthy() && hasWon;
}

}  // namespace kirvane
