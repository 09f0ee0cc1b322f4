/*
 * Brings a stored second-generation save to the shape that the game code expects, in place.
 * Migration climbs one format at a time through a table of steps, from the number that the save
 * carries. Normalizing fills in what is absent and pulls numbers and lists into range; validation
 * then takes out stored bytes and states that are out of range and hands them back in a report.
 * The order matters: filling in stamps today's format on a save that has none, and leaves some
 * fields of the wrong kind for validation to report.
 */
#include "save/gen2/SaveRepair.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "core/GameVersion.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Glyphid.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Voskrus.h"
#include "save/gen2/HallOfFame.h"
#include "save/gen2/MomShopping.h"
#include "save/gen2/NewGame.h"

namespace kirvane::gen2 {

namespace {

void unlessSet(Table record, const Name& key, const Value& value) {
  if (record.get(key).absent()) record.set(key, value);
}

// What is neither a number nor a text that spells one counts as `otherwise`.
double storedNumber(const Table& record, const Name& key, double otherwise = 0) {
  // The fallback serves twice: for what gives no number, and for a number that is not finite. A
  // NaN would pass through std::clamp unchanged.
  return Value(record.get(key).numeric().value_or(otherwise)).finite(otherwise);
}

// Tables count from 1, so the last entry stands at the length. With a limit of 10, a list of 12
// loses entry 12, then 11.
void cutList(Table list, int longest) {
  while (list.length() > longest) list.remove(list.length());
}

// Each turns a save of its format, from 1 on, into one of the next.
constexpr void (*MIGRATIONS[Save::FORMAT - 1])(Save) = {
    [](Save save) {
      HallOfFame::record(save);
      save.set("spawnAfterChampion"_n, {});
    },
    [](Save save) { unlessSet(save, "scriptMem"_n, Table::make()); },
    [](Save save) { Mail::state(save); },
    [](Save save) {
      unlessSet(save, "events"_n, Table::make());
      unlessSet(save, "mapScenes"_n, Table::make());
    },
    [](Save save) { unlessSet(save, "playerState"_n, Save::PLAYER_NORMAL); },
    [](Save save) {
      unlessSet(save.ensure("mom"_n), "whichItem"_n, 0);
      unlessSet(save.mom(), "triggerBalance"_n, MomShopping::MOM_MONEY);
    },
};

void repairPlayer(Save::Player player, const std::string& edition) {
  // Gender comes before the name, since the default name is chosen by it.
  unlessSet(player, "gender"_n, MALE);
  unlessSet(player, "name"_n, defaultPlayerName(edition, player.gender().text()));
  player.ensureId();
  // std::fmax and std::fmin pass over a NaN, so a broken amount ends as 0. A negative one does
  // too, and too large a one ends at its maximum.
  for (const auto& [key, most] : {std::pair{"money"_n, Save::MAX_MONEY}, {"coins"_n, Save::MAX_COINS}})
    player.set(key, std::fmin(std::fmax(player.get(key).number(), 0), most));
  player.ensure("badges"_n);
  player.ensure("ambrelBadges"_n);
}

void repairMother(Table mom) {
  unlessSet(mom, "name"_n, UNNAMED_MOTHER);
  unlessSet(mom, "active"_n, false);
  unlessSet(mom, "savingMoney"_n, false);
  mom.set("savedMoney"_n, std::clamp<double>(storedNumber(mom, "savedMoney"_n), 0, Save::MAX_MONEY));
  mom.set("whichItem"_n, std::fmax(std::floor(storedNumber(mom, "whichItem"_n)), 0));
  mom.set("triggerBalance"_n,
          std::clamp<double>(std::floor(storedNumber(mom, "triggerBalance"_n, MomShopping::MOM_MONEY)), 0,
                             Save::MAX_MONEY + MomShopping::MOM_MONEY));
}

void repairMonsters(const Save& save) {
  Party party = save.party();
  // Entry PARTY_SIZE + 1 is taken again and again, as those behind it move up. They go to the
  // boxes before the loop below, which walks the boxes too and so stamps them as well.
  while (party.length() > Save::PARTY_SIZE)
    if (const Monster extra(party.remove(Save::PARTY_SIZE + 1)); !extra.absent()) Boxes::depositAnywhere(save, extra);
  for (Monster monster : Mon::partyAndBoxes(save)) {
    if (!monster.voskrus().absent()) monster.voskrus(Voskrus::byteOf(monster));
    Mon::stampOT(save, monster);
  }
}

// A map of the save whose values are bytes, and how the report names a key and a value of it.
struct ByteMap {
  Name field, keyAs, valueAs;
  Value (*soundKey)(const Value& stored);  // absent for one that no game writes
};

template <int COUNT>
Value numberBelow(const Value& stored) {
  return orAbsent(wholeNumber(stored, 0, COUNT - 1));
}

Value anyMapId(const Value& stored) {
  return stored.text().empty() ? Value() : stored;
}

// Rebuilds the field from its sound entries and returns the others. Events of 5: 7 and 6: 300 keep
// byte 5 and report the 300 under 6, as a value may be 0 to 255.
Table validateBytes(Save save, const ByteMap& map) {
  Table kept = Table::make(), lost = Table::make();
  const Value stored = save.get(map.field);
  // A field that is no table is reported whole, without a key, and the loop then finds no entries.
  if (!stored.absent() && stored.kind() != Kind::table) lost.append(Table::make({{map.valueAs, stored}}));
  // Sorted, so that which of two equal keys wins does not hang on the table's own order.
  for (const auto& [key, value] : sortedEntries(Table(stored))) {
    // Of 5 and "5" the second finds its place taken.
    const Value place = map.soundKey(key);
    const auto byte = wholeNumber(value, 0, 0xFF);
    if (!place.absent() && byte && kept.get(place).absent())
      kept.set(place, *byte);
    else
      lost.append(Table::make({{map.keyAs, key}, {map.valueAs, value}}));
  }
  save.set(map.field, kept);
  return lost;
}

Table validatePlayerState(Save save) {
  const Value state = save.get("playerState"_n);
  if (std::ranges::count(Save::PLAYER_STATES, state.text())) return Table::make();
  save.set("playerState"_n, Save::PLAYER_NORMAL);
  // An absent state is filled in without a report, since nothing was lost.
  return state.absent() ? Table::make() : Table::list({Table::make({{"state"_n, state}})});
}

}  // namespace

bool LoadReport::emptyReport() const {
  return std::ranges::all_of(entries(), [](const auto& list) { return Table(list.second).length() == 0; });
}

void SaveRepair::migrate(Save save) {
  if (save.absent()) return;
  // A save without a number counts as format 1. A number outside the range falls back to FORMAT,
  // so that no step runs.
  const auto oldest = wholeNumber(save.get("format"_n).numeric().value_or(1), 1, Save::FORMAT);
  // A save of format 3 starts with MIGRATIONS[2]. The number goes up after its step, so it names
  // the last format that was reached in full.
  for (int format = oldest.value_or(Save::FORMAT); format < Save::FORMAT; format++) {
    MIGRATIONS[format - 1](save);
    save.set("format"_n, format + 1);
  }
}

void SaveRepair::fillIn(Save save) {
  unlessSet(save, "format"_n, Save::FORMAT);
  // Settled before the player, whose default name depends on the edition.
  const EditionRecord* edition = GameVersion::info(save.version());
  if (!edition || edition->generation != 2) save.set("version"_n, GameVersion::active().id);
  save.set("generation"_n, 2);

  repairPlayer(Save::Player(save.ensure("player"_n)), save.version());
  if (save.rival().absent()) save.ensure("rival"_n).set("name"_n, UNNAMED_RIVAL);
  repairMother(save.ensure("mom"_n));
  // One who has the player's name has lost her own.
  if (Save::Mother mother = save.mom(); mother.name() == save.player().name()) mother.name(UNNAMED_MOTHER);
  for (const Name& key : {"party"_n, "boxes"_n, "boxNames"_n, "inventory"_n, "pcItems"_n, "phoneContacts"_n,
                          "tradeFlags"_n, "glyphidDex"_n, "flags"_n, "rtc"_n, "meta"_n})
    save.ensure(key);
  save.ensure("voskdex"_n).ensure("seen"_n);
  save.ensure("voskdex"_n).ensure("caught"_n);
  Mail::state(save);
  HallOfFame::record(save);
  // What were put into a box that does not exist would be lost.
  Boxes::setCurrent(save, wholeNumber(save.get("currentBox"_n), 1, Save::NUM_BOXES).value_or(1));
  // Rounded down first, so 3.7 counts as 3; a number outside the range becomes 0 rather than the
  // nearest limit.
  save.set("firstGlyphidSeen"_n,
           wholeNumber(std::floor(storedNumber(save, "firstGlyphidSeen"_n)), 0, Glyphid::NUM_GLYPHID).value_or(0));
  if (save.playTime().absent())
    save.set("playTime"_n, Table::make({{"hours"_n, 0}, {"minutes"_n, 0}, {"seconds"_n, 0}, {"frames"_n, 0}}));

  // Of the wrong kind these stay, for `validate` to report.
  for (const Name& key : {"events"_n, "mapScenes"_n, "scriptMem"_n}) unlessSet(save, key, Table::make());
  unlessSet(save, "playerState"_n, Save::PLAYER_NORMAL);
}

void SaveRepair::normalize(Save save) {
  if (save.absent()) return;
  // This goes first, since the lines below read the version, the party and the boxes that it
  // settles.
  fillIn(save);
  if (Mon::hasCaughtData(save.version())) {
    save.belmireState();
    save.battleTowerState();
  }
  cutList(Glyphid::dex(save), Glyphid::NUM_GLYPHID);
  cutList(HallOfFame::record(save).teams(), HallOfFame::NUM_TEAMS);
  repairMonsters(save);
}

LoadReport SaveRepair::validate(Save save) {
  if (save.absent()) save = Save(Table::make());
  if (!std::ranges::count(Save::DEX_MODES, save.get("lastDexMode"_n).text()))
    save.set("lastDexMode"_n, Save::DEX_MODES[0]);
  return LoadReport(Table::make({
      {"lostScriptMem"_n, validateBytes(save, {"scriptMem"_n, "addr"_n, "value"_n, numberBelow<0x10000>})},
      {"lostEvents"_n, validateBytes(save, {"events"_n, "byte"_n, "value"_n, numberBelow<Save::EVENT_BYTES>})},
      {"lostMapScenes"_n, validateBytes(save, {"mapScenes"_n, "map"_n, "scene"_n, anyMapId})},
      {"lostPlayerState"_n, validatePlayerState(save)},
      {"lostMail"_n, Mail::validate(save)},
  }));
}

}  // namespace kirvane::gen2
