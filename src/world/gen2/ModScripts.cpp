/*
 * Turns script rows that mods write with the first generation's verbs into rows of this
 * generation's commands. rowsOf decides for each row: one already known passes, a verb in VERBS is
 * rewritten by its function, and the rest fail with a reason. The three public ways in differ in
 * what a failure costs: the whole script, nothing but a warning, or the one row. In a row, field 1
 * is the verb and its arguments start at 2.
 */
#include "world/gen2/ModScripts.h"

#include <algorithm>

#include "base/ModCode.h"
#include "base/SparseLog.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/ModField.h"
#include "hooks/ModTag.h"
#include "script/gen2/ScriptRow.h"
#include "world/gen2/Scripts.h"

namespace kirvane::gen2 {

namespace {

// A facing that names a direction gives `warpfacing` with its number; any other gives a plain
// `warp`.
Table warpRow(const Value& mapId, Cell cell, const Value& facing) {
  const auto way = directionNamed(facing.text());
  return scriptRow(way ? "warpfacing" : "warp", {{"facing"_n, way ? Value(static_cast<int>(*way)) : Value()},
                                                 {"map"_n, mapId},
                                                 {"x"_n, cell.x},
                                                 {"y"_n, cell.y}});
}

// The row stays with somebody whom the mod has brought, for longer than this world and its save may be there.
Table fieldRow(const World& world, const ModField& field, bool on) {
  // The function holds the game, not the world, and asks for the save when it runs, so it writes
  // to the save of that moment. Clearing stores an absent value, not false.
  const Function write = ModCode::ours([&game = world.game(), field, on](const Values&) {
    field.set(game.save(), on ? Value(true) : Value());
    return Values{};
  });
  return scriptRow("perform", {{"action"_n, write}});
}

// Field 2 is first tried as a key of the dataset's texts. If none is found, it is shown itself as
// the text.
Result<Table> showText(const World& world, const Table& row, const std::string&) {
  const Value text = world.data().scriptText().get(row.get(2));
  return Table::list({scriptRow("rawtext", {{"text"_n, text.text(row.get(2).shown())}})});
}

// A name that ModField recognises becomes a `perform` row that writes the field. Otherwise the
// flag must be an event number: clear_flag with 12 becomes `clearevent` with event 12.
Result<Table> writeFlag(const World& world, const Table& row, const std::string& modId) {
  const bool on = row.get(1).is("set_flag");
  if (const auto field = ModField::named(row.get(2), modId)) return Table::list({fieldRow(world, *field, on)});
  const Result<int> flag = ModScripts::flagNumbered(row.get(2));
  if (!flag) return flag.failure();
  return Table::list({scriptRow(on ? "setevent" : "clearevent", {{"event"_n, *flag}})});
}

// Map and cell are checked during translation, so a bad target is refused before the script ever
// runs.
Result<Table> warp(const World& world, const Table& row, const std::string&) {
  const Cell cell = Cell::from(row.get(3), row.get(4));
  if (const auto place = ModScripts::placeable(world, row.get(2), cell); !place) return place.failure();
  return Table::list({warpRow(row.get(2), cell, row.get(5))});
}

// Anything but "wild" in field 2 means a trainer. Field 4 is the level or the member, and 1 when
// it is missing. One row becomes three, which must stay in this order: load, start, return to the
// map.
Result<Table> startBattle(const World&, const Table& row, const std::string&) {
  const Value opponent = row.get(3), number = row.get(4).integer(1);
  return Table::list({row.get(2).is("wild") ? scriptRow("loadwildmon", {{"species"_n, opponent}, {"level"_n, number}})
                                            : scriptRow("loadtrainer", {{"class"_n, opponent}, {"member"_n, number}}),
                      scriptRow("startbattle"), scriptRow("reloadmapafterbattle")});
}

// The verbs of the first generation that this one knows as well, each as rows of the cartridge's commands.
using RowsOfVerb = Result<Table> (*)(const World&, const Table& row, const std::string& modId);
RowsOfVerb verbNamed(const Value& name) {
  static constexpr std::pair<std::string_view, RowsOfVerb> VERBS[] = {{"show_text", showText},
                                                                      {"set_flag", writeFlag},
                                                                      {"clear_flag", writeFlag},
                                                                      {"warp", warp},
                                                                      {"start_battle", startBattle}};
  const auto found = std::ranges::find(VERBS, name.text(), &std::pair<std::string_view, RowsOfVerb>::first);
  return found == std::end(VERBS) ? nullptr : found->second;
}

// Known commands are asked for before VERBS, so a command that a mod has registered under a name
// such as "warp" wins over the translation.
Result<Table> rowsOf(const World& world, const Table& row, const std::string& modId) {
  const Value verb = row.get(1);
  if (!ScriptRow(row).op().absent() || !world.game().data().table("commands"_n).get(verb).absent())
    return Table::list({row});
  if (const auto rows = verbNamed(verb)) return rows(world, row, modId);
  return Failure{"unsupported script command in a Gen 2 game: " + verb.shown()};
}

}  // namespace

// The first refused row ends the work, and the rows gathered before it are dropped; the caller
// gets a whole script or a reason.
Result<Table> ModScripts::translated(const World& world, const Table& script, const std::string& modId) {
  Table all = Table::make();
  for (const Table& row : ListOf<Table>(script)) {
    const Result<Table> rows = rowsOf(world, row, modId);
    if (!rows) {
      SparseLog::warn("[%s] a script was refused: %s", modId, rows.message());
      return rows.failure();
    }
    for (const Table& each : recordsOf(*rows)) all.append(each);
  }
  return all;
}

// A refused row goes into the result unchanged and in its place, so the rows around it keep their
// order.
Table ModScripts::translatedWhereKnown(const World& world, const Table& script, const std::string& modId) {
  Table all = Table::make();
  for (const Table& row : ListOf<Table>(script)) {
    const Result<Table> rows = rowsOf(world, row, modId);
    if (!rows) SparseLog::warn("[%s] a row of a script will be skipped: %s", modId, rows.message());
    for (const Table& each : recordsOf(rows.valueOr(Table::list({row})))) all.append(each);
  }
  return all;
}

// Callers must tell two results apart: absent means that the verb isn't one of ours, while an
// empty table means that it is, but the row was refused and should do nothing.
Table ModScripts::rowsOnMap(const World& world, const Table& row) {
  const auto verb = verbNamed(row.get(1));
  if (!verb) return {};
  const std::string map = world.map().id();
  const Result<Table> rows = verb(world, row, ModTag::author(map));
  if (rows) return *rows;
  SparseLog::warn("%sa row of a script on %s was skipped: %s", ModTag::record(map), map, rows.message());
  return Table::make();
}

// A value that is no number reads as -1 and fails along with negative ones. The highest flag is
// COUNT - 1.
Result<int> ModScripts::flagNumbered(const Value& flag) {
  if (const int number = flag.integer(-1); number >= 0 && number < EventFlags::COUNT) return number;
  return Failure{"Gen 2 event flags are numbers: " + flag.shown() + " is none"};
}

// The map is loaded only to test its bounds. An unknown map and a cell outside give different
// reasons, which reach the mod's log through the translation.
Result<void> ModScripts::placeable(const World& world, const Value& mapId, Cell cell) {
  const Map there = Map::load(world.game().data(), mapId.text());
  if (there.absent()) return Failure{"unknown map: " + mapId.shown()};
  return there.inBounds(cell) ? Result<void>() : Failure{"outside the map"};
}

}  // namespace kirvane::gen2
