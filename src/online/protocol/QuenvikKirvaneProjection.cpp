/*
 * Reads the server's monsters and items into typed values, with its numbers replaced by the
 * dataset's ids, and raises Error on what breaks a rule. One rule for a monster's state is built
 * at construction and used by `buildMon`, which leaves identity and place unset. The party and
 * storage readers check those themselves, refuse duplicates across the list, and join them to the
 * state with `withIdentity`. Items are read apart from this, straight from the dataset's item
 * table. `MonState::record` goes the other way, from the typed state to a `Monster` table.
 */
#include "online/protocol/QuenvikKirvaneProjection.h"

#include <set>

#include "base/Tables.h"
#include "core/Data.h"
#include "kirvane/Stats.h"
#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

using MonFields = Schema<ServerMon>;

constexpr int HIGHEST_SLOT = 225, MOST_EXPERIENCE = 2000000, HIGHEST_MAX_HP = 999;
constexpr MonsterId HIGHEST_MONSTER_ID = 2147483647;
// Places 0 to 5 belong to the party, which leaves 6 to 225, or 220 places, for storage.
constexpr size_t STORAGE_PLACES = HIGHEST_SLOT + 1 - PARTY_SLOTS, MOST_ITEM_ROWS = 160;
constexpr size_t HP_AT = static_cast<size_t>(Stat::hp);

StatBlock statBlockOf(const ServerMon::PerStat& numbers) {
  StatBlock block(Table::make());
  for (const Stat stat : Stats::ORDER) block.put(stat, numbers[static_cast<size_t>(stat)]);
  return block;
}

// HP has no DV of its own in the record: it is put together from the lowest bit of each other DV,
// in the order of the keys. For 15, 10, 7 and 9 the bits are 1, 0, 1 and 1, so the HP DV grows
// through 1, 2 and 5 to 11. The loop starts after HP and so needs HP to be the first stat.
ServerMon::PerStat dvsIn(const Value& value) {
  require(!value.absent(), "bootstrap Kirvane has no DVs");
  ServerMon::PerStat dvs{};
  for (size_t at = HP_AT + 1; at < dvs.size(); at++) {
    const Name& stat = StatBlock::KEYS[at];
    dvs[at] = integerIn(stat.text() + std::string(" DV"), 0, Stats::HIGHEST_DV)(Table(value).get(stat));
    dvs[HP_AT] = dvs[HP_AT] * 2 + dvs[at] % 2;
  }
  return dvs;
}

ServerMon::PerStat statExpIn(const Value& value) {
  require(value.kind() == Kind::table, "bootstrap stat exp is invalid");
  ServerMon::PerStat gained{};
  for (size_t at = 0; at < gained.size(); at++) {
    const Name& stat = StatBlock::KEYS[at];
    // A stat that is left out keeps the 0 it started with.
    if (const Value points = Table(value).get(stat); !points.absent())
      gained[at] = integerIn(stat.text() + std::string(" stat exp"), 0, Stats::MOST_STAT_EXP)(points);
  }
  return gained;
}

// Stats are only worked out anew at a level-up or in a box, so they may lag behind the effort made since.
bool isReachable(int maxHp, const ServerMon& mon, const Species& species) {
  // Tries each effort from none up to what the present stat exp allows. With base HP 45, DV 11,
  // level 50 and stat exp 10000, `inborn` is 112 and `mostEffort` is 100 / 4 = 25, so any maximum
  // from 56 + 60 = 116 to 68 + 60 = 128 is accepted. The cap of 255 matters at the top, where the
  // root of 65535 rounds up to 256.
  const int mostEffort = std::min(255, static_cast<int>(std::ceil(std::sqrt(mon.statExp[HP_AT])))) / 4;
  const double inborn = (1.0 * species.baseStats()[Stat::hp] + mon.dvs[HP_AT]) * 2;
  for (int effort = 0; effort <= mostEffort; effort++)
    if (std::floor((inborn + effort) * mon.level / 100) + mon.level + 10 == maxHp) return true;
  return false;
}

Rule<std::vector<ServerMon::Move>> knownMoves(std::map<int, std::string> moveByIndex) {
  using M = ServerMon::Move;
  // The index is held by value, since the rule goes on being used after `knownMoves` has returned.
  // A number in range still fails if the dataset has no move for it.
  const auto id = [=, number = integerIn("move_id", 1, HIGHEST_MOVE)](const Value& value) {
    const auto found = moveByIndex.find(number(value));
    require(found != moveByIndex.end(), "bootstrap move is unavailable");
    return found->second;
  };
  const auto move = Schema<M>::open("bootstrap move is unavailable")
                        .field("move_id"_n, &M::id, id)
                        .field("pp"_n, &M::pp, integerIn("move PP", 0, 255))
                        .optional("pp_ups"_n, &M::ppUps, integerIn("move PP Ups", 0, MoveSlot::MOST_PP_UPS));
  return [moves = listOf(move, MOVE_SLOTS, "bootstrap Kirvane has more than four moves")](const Value& value) {
    require(Table(value).length() > 0, "bootstrap Kirvane has no usable Gen-1 move");
    return moves(value);
  };
}

// The entry and its state may each give the species and the level.
Value agreed(const Table& entry, Name key, std::string_view differ) {
  // Only two values that are both present can disagree. If neither is there, the absent value is
  // passed on for the caller's range check.
  const Value outer = entry.get(key), inner = entry.table("gen1"_n).get(key);
  require(outer.absent() || inner.absent() || outer.is(inner), differ);
  return outer.absent() ? inner : outer;
}

// The order of the steps matters, as later ones read what earlier ones stored. Species and level
// come first, then DVs and stat exp, from which `stats` works out the stats; only then is there a
// maximum to hold the current HP against.
Rule<ServerMon> bootstrapEntry(const Data& data) {
  using M = ServerMon;
  // This copies `data` into the rule: the constructor passes a temporary, and the rule outlives
  // it.
  const auto speciesOf = [=](const M& mon) { return Species(data.species().get(mon.species)); };
  const auto kind = [byDex = indexByNumber(data.species(), "species")](M& mon, const Table& entry) {
    const Value number = agreed(entry, "species_id"_n, "bootstrap Kirvane species identities differ");
    const Value level = agreed(entry, "level"_n, "bootstrap Kirvane levels differ");
    mon.speciesId = integerIn("species_id", 1, HIGHEST_SPECIES)(number);
    require(byDex.contains(mon.speciesId), "bootstrap species is unavailable");
    mon.species = byDex.at(mon.speciesId);
    mon.level = integerIn("level", 1, HIGHEST_WIRE_LEVEL)(level);
  };
  const auto stats = [=](M& mon, const Value& maxHp) {
    const StatBlock worked = Stats::calc(speciesOf(mon), mon.level, statBlockOf(mon.dvs), statBlockOf(mon.statExp));
    for (const Stat stat : Stats::ORDER) mon.stats[static_cast<size_t>(stat)] = worked[stat];
    // Without a maximum from the server the worked-out HP stands. Otherwise the server's figure
    // replaces it, even if lower, provided some earlier effort could have given it.
    if (maxHp.absent()) return;
    mon.stats[HP_AT] = integerIn("maximum HP", 1, HIGHEST_MAX_HP)(maxHp);
    require(isReachable(mon.stats[HP_AT], mon, speciesOf(mon)), "bootstrap maximum HP differs from Gen-1 mechanics");
  };
  const auto hp = [](M& mon, const Value& value) { mon.hp = integerIn("current HP", 0, mon.stats[HP_AT])(value); };
  const auto catchRate = [=](M& mon, const Value& value) {
    // An absent rate falls back to the species' own, which needs the species that `kind` has set.
    mon.catchRate = integerIn("catch rate", 0, 255)(value.absent() ? Value(speciesOf(mon).catchRate()) : value);
  };
  return MonFields::open("bootstrap Kirvane entry is invalid")
      .within("gen1"_n, MonFields::open("bootstrap Kirvane has no Gen-1 state")
                            .optional("no_evo"_n, &M::noEvo, flag("bootstrap no_evo marker is invalid")))
      .across(kind)
      .within(
          "gen1"_n,
          MonFields::open()
              .field("dvs"_n, &M::dvs, &dvsIn)
              .optional("stat_exp"_n, &M::statExp, &statExpIn)
              .custom("max_hp"_n, stats)
              .custom("current_hp"_n, hp)
              .field("experience"_n, &M::exp, integerIn("experience", 0, MOST_EXPERIENCE))
              .optional("status"_n, &M::status, orFalse(text(1, MAX_NAME_BYTES, "bootstrap status is invalid")))
              .custom("catch_rate"_n, catchRate)
              .optional("nickname"_n, &M::nickname, orFalse(text(0, MAX_NAME_BYTES, "bootstrap nickname is invalid")))
              .field("moves"_n, &M::moves, knownMoves(indexByNumber(data.moves(), "move")))
              .field("game_version"_n, &M::gameVersion, textIfAny));
}

Whole<MonsterId> monsterId() {
  return whole<MonsterId>(1, HIGHEST_MONSTER_ID, "kirvane_id must be an integer in 1..2147483647");
}

// Assigns only the `MonIdentity` part, so the state and the game version stay as `buildMon` read
// them.
ServerMon withIdentity(ServerMon mon, const MonIdentity& identity) {
  static_cast<MonIdentity&>(mon) = identity;
  return mon;
}

}  // namespace

// The move list and stat blocks are new tables on each call, so they aren't shared between
// records. `noEvo` is given as true or left absent, not as false.
Monster MonState::record(const Table& shown) const {
  Table slots = Table::make();
  for (const Move& move : moves) {
    MoveSlot slot = MoveSlot::make(move.id, move.pp);
    slot.ppUps(move.ppUps);
    slots.append(slot);
  }
  return Monster(with(shown, {{"species"_n, species},
                              {"level"_n, level},
                              {"exp"_n, exp},
                              {"dvs"_n, statBlockOf(dvs)},
                              {"statExp"_n, statBlockOf(statExp)},
                              {"stats"_n, statBlockOf(stats)},
                              {"hp"_n, hp},
                              {"catchRate"_n, catchRate},
                              {"moves"_n, slots},
                              {"noEvo"_n, noEvo ? Value(true) : Value()},
                              {"status"_n, orAbsent(status)},
                              {"nickname"_n, orAbsent(nickname)}}));
}

std::map<int, std::string> indexByNumber(const Table& records, const std::string& label) {
  std::map<int, std::string> index;
  for (const auto& [id, value] : records.entries()) {
    const Table record(value);
    // A record with a `dex` is filed under that, even if it has an `index` too. One whose number
    // isn't a number is passed over, but two with the same number raise Error, since the server's
    // number would then be ambiguous.
    const Value number = record.get(record.get("dex"_n).absent() ? "index"_n : "dex"_n);
    if (number.kind() != Kind::number) continue;
    require(index.emplace(number.integer(), id.text()).second, "duplicate " + label + " numeric identity");
  }
  return index;
}

QuenvikKirvaneProjection::QuenvikKirvaneProjection(Table data) : data_(std::move(data)) {
  require(!data_.absent(), "Kirvane data is required");
  // The species and move indexes are built here, once, so a duplicate number in either raises
  // Error now and not at the first monster.
  entry_ = bootstrapEntry(Data(data_));
}

ServerMon QuenvikKirvaneProjection::buildMon(const Value& entry) const {
  return entry_(entry);
}

std::vector<ServerMon> QuenvikKirvaneProjection::projectParty(const Value& entries, bool requireSlotIndex) const {
  using P = MonIdentity;
  const auto identity = Schema<P>::open("bootstrap Kirvane entry is invalid")
                            .field("party_slot"_n, &P::partySlot, integerIn("party_slot", 0, PARTY_SLOTS - 1))
                            .field("kirvane_id"_n, &P::kirvaneId, monsterId());
  // Ordered by slot, so entries may arrive in any order. Duplicates are refused before any
  // monster's full state is read.
  std::map<int, std::pair<P, Table>> bySlot;
  std::set<MonsterId> ids;
  for (const Table& entry :
       ListOf<Table>(denseList(entries, PARTY_SLOTS, "bootstrap party must contain at most six Kirvane"))) {
    const P place = identity(entry);
    require(bySlot.try_emplace(*place.partySlot, place, entry).second, "duplicate bootstrap party_slot");
    require(ids.insert(place.kirvaneId).second, "duplicate bootstrap Kirvane identity");
  }
  std::vector<ServerMon> party;
  for (auto& [slot, member] : bySlot) {
    auto& [place, entry] = member;
    // Slots must run from 0 without a gap: 2, 0, 1 comes out as 0, 1, 2, but 0, 2 fails, because
    // the second member is expected in slot 1.
    require(slot == std::ssize(party), "bootstrap party slots must be contiguous");
    place.runtimeRevision = integerIn("runtime_revision", 1)(entry.get("runtime_revision"_n));
    if (const Value index = entry.get("slot_index"_n); requireSlotIndex || !index.absent())
      place.slotIndex = integerIn("slot_index", 0, HIGHEST_SLOT)(index);
    party.push_back(withIdentity(buildMon(entry), place));
  }
  return party;
}

std::vector<ServerMon> QuenvikKirvaneProjection::projectStorage(const Value& entries) const {
  using P = MonIdentity;
  constexpr auto IN_PARTY = "storage Kirvane must not have a party slot";
  // The checks below add to these sets as entries are read, so the sets and the schema that refers
  // to them must be new for each call; a static schema would carry one list's ids into the next.
  std::set<MonsterId> ids;
  std::set<int> slots;
  const auto placeOf =
      Schema<P>::open(IN_PARTY)
          .forbid("party_slot"_n, IN_PARTY)
          .field("kirvane_id"_n, &P::kirvaneId, monsterId())
          .field("slot_index"_n, &P::slotIndex, integerIn("slot_index", PARTY_SLOTS, HIGHEST_SLOT))
          .field("runtime_revision"_n, &P::runtimeRevision, integerIn("runtime_revision", 1))
          .check(
              [&](const P& place) {
                // This also records the slot for the next check, which wants the newest slot to be
                // the greatest so far. After 6 and 9, an 8 is new but isn't the greatest, so it
                // fails. Swapping the two checks would break this.
                return ids.insert(place.kirvaneId).second && slots.insert(*place.slotIndex).second;
              },
              "duplicate storage Kirvane identity")
          .check([&](const P& place) { return place.slotIndex == *slots.rbegin(); }, "storage slots must be sorted");
  const auto stored = [&](const Value& entry) {
    const P place = placeOf(entry);
    return withIdentity(buildMon(entry), place);
  };
  return listOf(stored, STORAGE_PLACES, "bootstrap storage must contain at most 220 Kirvane")(entries);
}

// The item number is read only to find duplicates and is dropped when a row is copied as a
// `ServerItem`. Rows with an amount of 0 are removed last, so they still have to be valid and
// still count as duplicates.
std::vector<ServerItem> QuenvikKirvaneProjection::projectItems(const Value& entries) const {
  struct Row : ServerItem {
    int number = 0;
  };
  constexpr auto UNAVAILABLE = "bootstrap item is unavailable";
  const Table items = Data(data_).items();
  require(!items.absent(), "item data is required");
  const auto isLocal = [&](const std::string& key) { return !items.get(key).absent(); };
  const auto row = Schema<Row>::open("bootstrap item entry is invalid")
                       .field("item_key"_n, &Row::key, where(gameKey(ANY_SIZE, UNAVAILABLE), isLocal, UNAVAILABLE))
                       .field("item_number"_n, &Row::number, integerIn("item_number", 1))
                       .field("amount"_n, &Row::amount, integerIn("item amount", 0));
  const std::vector<Row> rows = listOf(row, MOST_ITEM_ROWS, "bootstrap item list is invalid")(entries);
  require(distinct(&Row::key)(rows) && distinct(&Row::number)(rows), "duplicate bootstrap item identity");
  std::vector<ServerItem> bag;
  std::ranges::copy_if(rows, std::back_inserter(bag), [](const Row& item) { return item.amount > 0; });
  return bag;
}

}  // namespace kirvane::online
