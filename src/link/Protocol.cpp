/*
 * Packs monsters into plain tables for a peer and rebuilds them from such tables against the
 * receiver's own dataset. Both generations share packedCommon() on the way out and PackedMon on
 * the way in, which reads each field with a range and a substitute. An unpacker first settles
 * species and moves, where it can still fail, then level and stats, and calls complete() last,
 * since health is bounded by the maximum worked out before. Stats are never sent.
 */
#include "link/Protocol.h"

#include "base/Numbers.h"
#include "base/Tables.h"
#include "base/text/Json.h"
#include "core/Data.h"
#include "kirvane/Growth.h"
#include "kirvane/Kirvane.h"
#include "kirvane/gen2/Mon.h"
#include "link/Wire.h"

namespace kirvane {

namespace {

constexpr int UNSTATED_LEVEL = 5, SUBSTITUTE_PP = 35, HIGHEST_TRAINER_ID = 65535;
constexpr const char *UNKNOWN_SPECIES = "unknown KIRVANE", *NO_SHARED_MOVES = "no shared moves";

// Copies only the named keys into a new table, so other fields of the source do not travel and the
// source is not changed.
Table pickedFields(const Table& source, std::initializer_list<Name> keys) {
  Table picked = Table::make();
  for (const Name& key : keys) picked.set(key, source.get(key));
  return picked;
}

Table packedStats(const Table& stats) {
  return pickedFields(stats, {"hp"_n, "attack"_n, "defense"_n, "speed"_n, "special"_n});
}

// What both generations send.
Table packedCommon(const Table& monster) {
  const auto packMove = [](const Table& move) { return pickedFields(move, {"id"_n, "pp"_n, "ppUps"_n}); };
  return with(pickedFields(monster, {"species"_n, "level"_n, "hp"_n, "status"_n, "nickname"_n, "ot"_n, "otId"_n}),
              {{"dvs"_n, packedStats(monster.table("dvs"_n))},
               {"statExp"_n, packedStats(monster.table("statExp"_n))},
               {"moves"_n, listFrom(recordsOf(monster.table("moves"_n)), packMove)},
               {"extra"_n, Wire::plain(monster.get("extra"_n))}});
}

// A packed monster of either generation, or one of its moves. Nothing in it is taken on trust.
class PackedMon : public Record {
 public:
  using Record::Record;
  std::string species() const { return get("species"_n).text(); }

  // Empty for whatever is not a finite number, so each caller names its own substitute.
  std::optional<int> whole(const Name& key, int lowest, int highest) const {
    return finiteNumber(get(key)) ? Wire::num(get(key), lowest, highest) : std::nullopt;
  }

  // A forced level wins over the sent one but is held to the same range: forced to 1 where the
  // lowest is 2, the monster gets 2. With neither stated it is 5.
  int level(int lowest, const UnpackOptions& options) const {
    const int own = whole("level"_n, lowest, Monster::HIGHEST_LEVEL).value_or(UNSTATED_LEVEL);
    return std::clamp(options.forceLevel.value_or(own), lowest, Monster::HIGHEST_LEVEL);
  }

  // A stat that is missing or is no number counts as 0.
  StatBlock stats(const Name& key, int highest) const {
    StatBlock block(Table::make());
    for (const Name& stat : StatBlock::KEYS) block.set(stat, PackedMon(get(key)).whole(stat, 0, highest).value_or(0));
    return block;
  }

  // The first four that the dataset knows. None at all only when that is to refuse the monster.
  Table moves(const Data& data, const UnpackOptions& options, bool withMaxPp) const {
    Table known = Table::make();
    for (const PackedMon& sent : recordsOf<PackedMon>(table("moves"_n))) {
      const std::string id = sent.get("id"_n).text();
      const Table move = data.moves().table(Value(id));
      // Unknown moves are skipped without using up a place: of five sent with the second unknown,
      // the first, third, fourth and fifth are kept.
      if (move.absent() || known.length() == Monster::MOST_MOVES) continue;
      MoveSlot slot = MoveSlot::make(id, 0);
      if (!sent.get("ppUps"_n).absent()) slot.ppUps(sent.whole("ppUps"_n, 0, MoveSlot::MOST_PP_UPS).value_or(0));
      // The PP ups must be in the slot by now, because fullPp() reckons with them. The floor of 0
      // keeps the range below valid.
      const int most = std::max(slot.fullPp(move.get("pp"_n).integer()), 0);
      slot.pp(sent.whole("pp"_n, 0, most).value_or(0));
      if (withMaxPp) slot.set("maxPp"_n, most);
      known.append(slot);
    }
    // When strict, the empty list goes back and the unpackers turn it into NO_SHARED_MOVES.
    // Otherwise one substitute move takes its place, so the list is never empty.
    if (known.length() > 0 || options.strict) return known;
    const std::string id = data.constants().get("fallbackMove"_n).text(Kirvane::FALLBACK_MOVE);
    // The dataset may lack even the substitute; its PP is then 35.
    const int pp = data.moves().table(Value(id)).get("pp"_n).integer(SUBSTITUTE_PP);
    return Table::list({with(MoveSlot::make(id, pp), {{"maxPp"_n, withMaxPp ? Value(pp) : Value()}})});
  }

  // Its health, its names and the data of mods, also of those that this game lacks.
  void complete(Table monster, int maxHp, const Table& statuses, const UnpackOptions& options) const {
    const auto status = optionalText("status"_n);
    // A forced level also heals: the status is dropped here and the health set to its maximum
    // below. A status that this dataset does not know is dropped as well.
    const bool ails = !options.forceLevel && status && !statuses.table(Value(*status)).absent();
    // Writes into the caller's monster, as the table is shared and not copied. Health that is not
    // stated counts as full.
    with(monster, {{"hp"_n, options.forceLevel ? maxHp : whole("hp"_n, 0, maxHp).value_or(maxHp)},
                   {"status"_n, ails ? Value(*status) : Value()},
                   {"nickname"_n, orAbsent(Wire::name(get("nickname"_n)))},
                   {"ot"_n, orAbsent(Wire::name(get("ot"_n)))},
                   {"otId"_n, orAbsent(whole("otId"_n, 0, HIGHEST_TRAINER_ID))},
                   {"extra"_n, Wire::plain(get("extra"_n))}});
  }
};

}  // namespace

// The experience travels as "exp" here and as "experience" in the second generation, so it is not
// among the common fields.
Table Protocol::packMon(const Monster& monster) {
  return with(packedCommon(monster), {{"exp"_n, monster.exp()}});
}

Result<Monster> Protocol::unpackMon(const Table& dataset, const Value& value, const UnpackOptions& options) {
  constexpr int LOWEST_LEVEL = 2;
  const Data data(dataset);
  const PackedMon packed(value);
  const Species species(data.species().get(Value(packed.species())));
  if (species.baseStats().absent()) return Failure{UNKNOWN_SPECIES};
  const Table moves = packed.moves(data, options, false);
  if (moves.empty()) return Failure{NO_SHARED_MOVES};

  // From here on nothing fails. The level and the experience are set, then the stats are worked
  // out, and only then does maxHp() hold what complete() needs.
  const int level = packed.level(LOWEST_LEVEL, options);
  Monster monster(Table::make({{"species"_n, packed.species()},
                               {"dvs"_n, packed.stats("dvs"_n, Stats::HIGHEST_DV)},
                               {"statExp"_n, packed.stats("statExp"_n, Stats::MOST_STAT_EXP)},
                               {"moves"_n, moves}}));
  monster.level(level);
  const auto exp = packed.whole("exp"_n, 0, Wire::MAX_INT);
  // Without a stated experience, the monster gets what its species needs for this level.
  monster.exp(exp ? *exp : Growth(dataset, species).expFor(level));
  monster.stats(Stats::calc(species, level, monster.dvs(), monster.statExp()));
  packed.complete(monster, monster.maxHp(), dataset.table("statuses"_n), options);
  return monster;
}

Table Protocol::packMon2(const gen2::Monster& monster) {
  Table packed = packedCommon(monster);
  // Takes the hp entry out of the packed copy only; packedStats() made a new table, so the monster
  // keeps its own.
  packed.table("dvs"_n).set("hp"_n, {});
  for (const Name& key : {"experience"_n, "item"_n, "happiness"_n, "voskrus"_n, "caughtLevel"_n})
    packed.set(key, monster.get(key));
  // Where the monster has no ot of its own, its otName is sent in that field.
  if (!monster.ot()) packed.set("ot"_n, orAbsent(monster.otName()));
  if (monster.isEgg()) with(packed, {{"isEgg"_n, true}, {"eggSteps"_n, monster.eggSteps()}});
  return packed;
}

Result<gen2::Monster> Protocol::unpackMon2(const Table& dataset, const Value& value, const UnpackOptions& options) {
  using gen2::Mon;
  constexpr int HIGHEST_BYTE = 255;
  const Data data(dataset);
  const PackedMon packed(value);
  // The table of species holds other lists too.
  if (gen2::Species::of(dataset, packed.species()).baseStats().absent()) return Failure{UNKNOWN_SPECIES};
  const gen2::MoveList moves(packed.moves(data, options, true));
  if (moves.empty()) return Failure{NO_SHARED_MOVES};
  // An item that this dataset lacks refuses the monster when strict, and is otherwise taken away
  // from it.
  auto item = Wire::str(packed.get("item"_n));
  if (item && data.items().table(Value(*item)).absent()) {
    if (options.strict) return Failure{"unknown item"};
    item.reset();
  }

  // The lowest level is 1 here, while unpackMon() starts at 2.
  const int level = packed.level(1, options);
  // What the peer left out gets a default: the base happiness, 0 for voskrus, and the monster's
  // present level as the one it was caught at.
  gen2::Monster monster =
      Mon::make(dataset, packed.species(), level,
                {.dvs = packed.stats("dvs"_n, Mon::MAX_DV),
                 .statExp = packed.stats("statExp"_n, Mon::MAX_STAT_EXP),
                 .moves = moves,
                 .item = item,
                 .happiness = packed.whole("happiness"_n, 0, HIGHEST_BYTE).value_or(gen2::Happiness::BASE),
                 .voskrus = packed.whole("voskrus"_n, 0, HIGHEST_BYTE).value_or(0),
                 .caught = {.level = packed.whole("caughtLevel"_n, 1, Mon::MAX_LEVEL).value_or(level)}});
  // Only a stated experience replaces the one that Mon::make() left.
  if (const auto experience = packed.whole("experience"_n, 0, Wire::MAX_INT)) monster.experience(*experience);
  packed.complete(monster, monster.maxHp(), dataset.table("gen2Statuses"_n), options);
  // Must follow complete(), which sets the ot that is copied here.
  monster.otName(monster.ot());
  if (packed.get("isEgg"_n).truthy()) monster.makeEgg(packed.whole("eggSteps"_n, 0, Wire::MAX_INT).value_or(0));
  return monster;
}

Table Protocol::packParty(const Party& party) {
  return listFrom(recordsOf<Monster>(party), packMon);
}

// The list follows the order of the slots, not that of the party; a slot named twice is packed
// twice.
Table Protocol::packParty(const Party& party, const std::vector<int>& slots) {
  return listFrom(slots, [&](int slot) { return packMon(party.at(slot)); });
}

// Sends the party through the same encoding and cleaning as a real message, without a peer. If the
// JSON cannot be read back, the result is an empty list.
Table Protocol::asReceived(const Table& packedParty) {
  const auto sent = Json::decode(Json::encode(PartyMessage::of(packedParty)));
  return sent ? PartyMessage(Wire::sanitize(*sent)).mons() : Table::make();
}

}  // namespace kirvane
