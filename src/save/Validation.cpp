/*
 * Walks through a save once and changes it in place to fit the dataset, while a report gathers
 * what was lost, restored or moved. What waits in quarantine is tried first, then come the
 * monsters, the items, the bag order, the places and the catalogue. Unknown monsters and items are
 * kept whole inside the save, and unknown moves on their monster, so a later run with a fuller
 * dataset can put them back. Marks and bag positions of unknown ids are simply dropped.
 */
#include "save/Validation.h"

#include <algorithm>
#include <cmath>

#include "base/Logger.h"
#include "core/Data.h"
#include "inventory/Bag.h"
#include "kirvane/Kirvane.h"
#include "save/NewGame.h"

namespace kirvane {

namespace {

constexpr Name ORPHANED{"orphaned"}, MONS{"mons"}, ITEMS{"items"}, SPECIES{"species"}, ID{"id"},
    LAID_ASIDE{"movesLaidAside"};
// Map sizes count blocks and places count cells: a map 10 blocks wide has the cells 0 to 19.
constexpr int BLOCK_CELLS = 2;

// A record that is set to false counts as unknown, just like a missing one.
bool known(const Table& records, const Value& id) {
  return records.get(id).truthy();
}

// What is no number becomes the lowest value, and so does NaN, because fmax returns its other
// argument then. Between 1 and 100, 250 gives 100 and NaN gives 1. Fractions within the range
// stay.
double bounded(const Value& value, double lowest, double highest) {
  return std::fmin(std::fmax(value.numeric().value_or(lowest), lowest), highest);
}

void boundAll(Table values, double highest) {
  for (const auto& [key, value] : values.entries()) values.set(key, bounded(value, 0, highest));
}

// Bounded before the cast, which would be undefined for a double that no int can hold: 7.9 gives
// 7, -3 gives 0 and 1e12 gives INT32_MAX. NaN and infinity give nothing, so that each caller picks
// its own default.
std::optional<int> wholeCount(const Value& value) {
  const double number = value.numeric().value_or(NAN);
  return std::isfinite(number) ? std::optional(static_cast<int>(bounded(number, 0, INT32_MAX))) : std::nullopt;
}

// Serves a single run, as report_ is filled along the way and never emptied. Tables are handed
// around by value, yet a change to such a copy reaches the save.
class Validation {
 public:
  Validation(Save save, const Table& data) : save_(std::move(save)), data_(data) {}

  LoadReport run() {
    // Reclaiming comes before the checks, so a monster that returns to a box is repaired there
    // with the others.
    reclaimMonsters();
    reclaimItems();
    checkMonsters(save_.party(), "party");
    const Table boxes = save_.table("boxes"_n);
    for (int box = 1; box <= boxes.length(); box++) checkMonsters(boxes.table(box), "box " + std::to_string(box));
    // The day care holds one monster in a field, not in a list, so an unknown one is cleared
    // instead of removed by position.
    if (Table dayCare = save_.table("daycare"_n); !dayCare.table("mon"_n).absent())
      if (!keeps(dayCare.get("mon"_n), "daycare")) dayCare.set("mon"_n, {});
    checkItems(save_.inventory(), "inventory");
    checkItems(save_.pcItems(), "pcItems");
    checkBagOrder();
    checkPlaces();
    checkCatalogue();
    // With nothing left waiting the whole record goes, so no empty lists stay behind in the save.
    if (quarantined(MONS).length() + quarantined(ITEMS).length() == 0) save_.set(ORPHANED, {});
    return report_;
  }

 private:
  Table quarantined(const Name& kind) const { return save_.table(ORPHANED).table(kind); }

  void quarantine(const Name& kind, const Value& entry) {
    Table orphaned = save_.ensure(ORPHANED);
    for (const Name& list : {MONS, ITEMS}) orphaned.ensure(list);
    orphaned.table(kind).append(entry);
  }

  // A dataset may raise a limit. One that lowers it takes nothing away from a save.
  int limit(const Name& constant, int usual) const {
    // With a usual limit of 100, a dataset's 120 gives 120 and its 50 still gives 100.
    return std::max(data_.constants().get(constant).integer(), usual);
  }

  void reclaimMonsters() {
    Table waiting = quarantined(MONS);
    // Backwards, as removing an entry shifts those behind it, which have been dealt with by then.
    for (int position = waiting.length(); position >= 1; position--) {
      const Monster monster(waiting.get(position));
      if (!known(data_.species(), monster.get(SPECIES))) continue;
      const auto box = save_.boxes().deposit(monster);
      // No box took it, so it goes on waiting. It leaves the quarantine after it has been stored,
      // not before.
      if (!box) continue;
      waiting.remove(position);
      report_.restoredMons().append(Table::make({{SPECIES, monster.get(SPECIES)}, {"box"_n, *box}}));
    }
  }

  void reclaimItems() {
    Table waiting = quarantined(ITEMS);
    for (int position = waiting.length(); position >= 1; position--) {
      const Table item = waiting.table(position);
      const Value id = item.get(ID);
      if (!known(data_.items(), id)) continue;
      waiting.remove(position);
      // An entry without a usable count stands for one item.
      const int count = wholeCount(item.get("count"_n)).value_or(1);
      // What came from the PC returns there, and so does what the bag refuses. The count is added
      // to what the PC holds: 3 that return to 5 make 8.
      const bool forBag = item.get("from"_n).text() != "pcItems" && !save_.inventory().absent();
      if (!forBag || !Bag(save_, data_.record()).add(id.text(), count))
        save_.ensure("pcItems"_n).set(id, save_.pcItems().get(id).number() + count);
      report_.restoredItems().append(Table::make({{ID, id}, {"count"_n, count}}));
    }
  }

  void checkMonsters(Table list, const std::string& from) {
    for (int position = list.length(); position >= 1; position--)
      if (!keeps(list.get(position), from)) list.remove(position);
  }

  // False when it went into the quarantine.
  bool keeps(const Value& entry, const std::string& from) {
    const Monster monster(entry);
    if (known(data_.species(), monster.get(SPECIES))) {
      repair(monster);
      return true;
    }
    // An empty place in a list is removed without being quarantined or reported.
    if (entry.absent()) return false;
    quarantine(MONS, entry);
    report_.lostMons().append(Table::make({{SPECIES, monster.get(SPECIES)}, {"from"_n, from}}));
    return false;
  }

  // The values are bounded first, so that Stats::ensure is handed numbers within range. A monster
  // with an empty list of moves is left so and gets no fallback move.
  void repair(Monster monster) const {
    boundAll(monster.dvs(), Stats::HIGHEST_DV);
    boundAll(monster.statExp(), Stats::MOST_STAT_EXP);
    monster.set("level"_n, bounded(monster.get("level"_n), 1, limit("levelCap"_n, Monster::HIGHEST_LEVEL)));
    Stats::ensure(monster.speciesIn(data_.record()), monster);
    if (monster.moves().length() > 0) repairMoves(monster);
  }

  // A slot is either a bare id or a table that holds one under `id`.
  static Value idOf(const Value& slot) { return Table(slot).absent() ? slot : Table(slot).get(ID); }

  // A move that is unknown waits with its monster until it is known again, and there is room for it.
  void repairMoves(Monster monster) const {
    const int most = limit("moveMax"_n, Monster::MOST_MOVES);
    ListOf<MoveSlot> moves = monster.moves();
    const auto row = [&](const Value& slot) {
      return Table::make({{SPECIES, monster.get(SPECIES)}, {"move"_n, idOf(slot)}});
    };
    // Unknown moves leave before the surplus is cut, so they don't cost a known one its place: of
    // five moves with one unknown and room for four, the four known ones stay.
    for (int position = moves.length(); position >= 1; position--) {
      const Value slot = moves.get(position);
      if (known(data_.moves(), idOf(slot))) continue;
      report_.lostMoves().append(row(slot));
      monster.ensure(LAID_ASIDE).append(slot);
      moves.remove(position);
    }
    // Cut from the end. These moves are known, so they are not laid aside but gone, with the log
    // as their one trace.
    for (; moves.length() > most; moves.remove(moves.length()))
      Logger::warn("%s loses the move %s: it knows too many", monster.species(), idOf(moves.get(moves.length())));
    Table waiting = monster.table(LAID_ASIDE);
    for (int position = waiting.length(); position >= 1 && moves.length() < most; position--) {
      const Value slot = waiting.get(position);
      if (!known(data_.moves(), idOf(slot))) continue;
      report_.restoredMoves().append(row(slot));
      moves.append(slot);
      waiting.remove(position);
    }
    if (waiting.empty()) monster.set(LAID_ASIDE, {});
    const std::string fallback = data_.constants().get("fallbackMove"_n).text(Kirvane::FALLBACK_MOVE);
    // Reached when no move could be kept or brought back. A fallback that the dataset lacks would
    // be one more unknown move.
    if (moves.length() == 0 && known(data_.moves(), fallback))
      moves.append(Kirvane::freshSlot(data_.record(), fallback));
    for (const MoveSlot& slot : moves)
      if (!slot.absent()) repairPp(slot);
  }

  void repairPp(MoveSlot slot) const {
    // The ups are bounded before the slot is asked for its full PP. A slot without the field stays
    // without it.
    if (const Value ups = slot.get("ppUps"_n); !ups.absent())
      slot.ppUps(std::min(wholeCount(ups).value_or(0), MoveSlot::MOST_PP_UPS));
    const int base = wholeCount(data_.moves().table(slot.get(ID)).get("pp"_n)).value_or(0);
    // A stored count is made whole and not negative, but may exceed the full amount. A missing or
    // unusable one is filled up.
    slot.pp(wholeCount(slot.get("pp"_n)).value_or(slot.fullPp(base)));
  }

  void checkItems(Table counts, const char* from) {
    auto entries = counts.entries();
    // Sorted by the shown id, so that the order in the quarantine and the report does not hang on
    // the table's own.
    std::ranges::sort(entries, {}, [](const auto& entry) { return entry.first.shown(); });
    for (const auto& [id, count] : entries) {
      if (known(data_.items(), id)) continue;
      counts.set(id, {});
      // Called twice, so the quarantine and the report hold separate tables and a change to one
      // can't reach the other.
      const auto row = [&, id = id, count = count] {
        return Table::make({{ID, id}, {"count"_n, count}, {"from"_n, from}});
      };
      quarantine(ITEMS, row());
      report_.lostItems().append(row());
    }
  }

  void checkBagOrder() const {
    Table order = save_.table("bagOrder"_n);
    for (int position = order.length(); position >= 1; position--)
      if (!known(data_.items(), order.get(position))) order.remove(position);
  }

  // A mod may have reshaped the map since.
  bool liesOn(const Table& place, const Value& mapId) const {
    // An unknown map has no size, so no place lies on it. A missing coordinate becomes NaN, fails
    // the comparison and counts as outside too.
    const Table map = data_.maps().table(mapId);
    const auto within = [&](const Name& axis, const Name& blocks) {
      const double at = place.get(axis).number(NAN);
      return at >= 0 && at < map.get(blocks).number() * BLOCK_CELLS;
    };
    return within("x"_n, "width"_n) && within("y"_n, "height"_n);
  }

  // One that came from a cartridge names no cell.
  bool isKnownOutdoor(const Table& outdoor) const {
    // One coordinate is enough to count as a cell. The place then fails for want of the other.
    const bool namesCell = !outdoor.get("x"_n).absent() || !outdoor.get("y"_n).absent();
    return namesCell ? liesOn(outdoor, outdoor.get(ID)) : known(data_.maps(), outdoor.get(ID));
  }

  // Reports it when the record is there and its place is not.
  bool isAdrift(const char* field, const Name& key, const Value& to) const {
    const Table place = save_.table(Value(field));
    if (place.absent() || liesOn(place, place.get(key))) return false;
    report_.addRemapped(place.get(key), to, field);
    return true;
  }

  // The heal point is mended first, because the player is sent there. The player's own move waits
  // until the end, when the heal point and its outdoor record have been put right.
  void checkPlaces() {
    const Table boot = data_.boot();
    const Spot home = boot.table("lastHeal"_n).absent() ? startSpot(boot) : defaultHeal(boot);
    if (isAdrift("lastHeal", "map"_n, home.map)) save_.set("lastHeal"_n, home.record());
    const Spot safe = save_.lastHeal().absent() ? startSpot(boot) : Spot::of(save_.lastHeal());
    const bool moved = isAdrift("player", "map"_n, safe.map);
    // isKnownOutdoor has to be asked first: isAdrift alone would report a record that names a
    // known map but no cell.
    if (!isKnownOutdoor(save_.lastOutdoor()) && isAdrift("lastOutdoor", ID, {})) save_.set("lastOutdoor"_n, {});
    if (const Table outdoor = save_.lastHeal().table("outdoor"_n); !outdoor.absent() && !isKnownOutdoor(outdoor))
      save_.lastHeal().set("outdoor"_n, {});
    if (moved) wakeWhereHealed(save_, boot);
  }

  void checkCatalogue() const {
    // Marks for unknown species are cleared without a report and do not come back by themselves.
    for (Table marks : {save_.seen(), save_.owned()})
      for (const auto& [species, mark] : marks.entries())
        if (!known(data_.species(), species)) marks.set(species, {});
    // A team keeps the size that it won with.
    for (const auto& team : ListOf<ListOf<Table>>(save_.hallOfFame()))
      for (Table member : team)
        if (!member.absent() && !known(data_.species(), member.get(SPECIES))) member.set(SPECIES, {});
  }

  Save save_;
  Data data_;
  LoadReport report_ = LoadReport::blank();
};

}  // namespace

LoadReport validate(Save save, const Table& data) {
  return Validation(std::move(save), data).run();
}

}  // namespace kirvane
