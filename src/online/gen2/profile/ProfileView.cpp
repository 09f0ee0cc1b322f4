/*
 * Turns a server profile into a save that offline menus can read. ProfileViews::of starts from the
 * save that progressView makes, adds player, party, items and boxes, and wraps it together with
 * the ids and revisions by which the server knows the party. MonProjection makes the monsters: the
 * cartridge's tables turn species and move numbers into keys, and the keys are then looked up in
 * the game's own data. A species, move or held item that can't be found raises, so no partial view
 * is handed out.
 */
#include "online/gen2/profile/ProfileView.h"

#include "core/gen2/Data.h"
#include "import/Gen2Dataset.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Mon.h"
#include "online/gen2/profile/ProgressView.h"
#include "online/gen2/profile/SpeciesNumbers.h"
#include "online/gen2/protocol/SharedItems.h"
#include "online/wire/PlainText.h"

namespace kirvane::gen2::wire {

namespace {

constexpr const char* STATUSES[] = {"sleep", "poison", "toxic", "burn", "freeze", "paralyze"};  // as Ailment has them

constexpr int MOST_PP_OF_AN_UP = 7;

// An empty name is treated as if none had been sent.
std::optional<std::string> shownName(const std::optional<std::string>& name) {
  return name && !name->empty() ? std::optional(boxText(*name)) : std::nullopt;
}

StatBlock statsOf(const std::array<int, StatBlock::KEYS.size()>& values) {  // in the order of Stat
  StatBlock stats(Table::make());
  for (size_t at = 0; at < values.size(); at++) stats.put(static_cast<Stat>(at), values[at]);
  return stats;
}

class MonProjection {
 public:
  MonProjection(const Table& data, const Table& cartridge)
      : data_(data), species_(speciesByNumber(cartridge)), moves_(Data(cartridge).moves()) {}

  Monster ofParty(const PartyMember& member) const {
    const MonState& state = member.gen2;
    Monster monster = Mon::make(data_, speciesOf(member.speciesId), member.level, optionsOf(state));
    require(!monster.absent(), "private Kirvane species is unavailable");
    monster.set("kirvane_id"_n, member.kirvaneId);
    monster.experience(state.experience);
    monster.otName(shownName(state.otName));
    monster.ot(monster.otName());
    monster.otId(state.otId);
    monster.set("traded"_n, state.traded ? Value(true) : Value());
    // Has to come before the lines below, which read maxHp and currentHp without a test: only a
    // ready state is taken to have them. A monster that isn't ready also shows no status.
    if (!state.runtimeReady) return onlyItsShare(monster, state.hpPercent);
    monster.set("maxHp"_n, *state.maxHp);
    monster.hp(*state.currentHp);
    if (!state.status) return monster;
    monster.status(STATUSES[static_cast<size_t>(*state.status)]);
    if (state.statusTurns > 0) monster.set("statusTurns"_n, state.statusTurns);
    if (state.toxicCounter) monster.set("toxicCounter"_n, *state.toxicCounter);
    return monster;
  }

  // Of these the server tells too little for a whole monster: one made of it would have a sex and colours of its own.
  Monster ofStorage(const StoredMon& stored) const {
    const std::string id = speciesOf(stored.speciesId);
    const Species species = Species::of(data_, id);
    require(!species.absent(), "private Kirvane species is unavailable");
    // A species without a name is shown by its key.
    Monster monster = bare(stored.kirvaneId, id, species.name().value_or(id));
    monster.nickname(shownName(stored.nickname));
    monster.level(stored.level);
    return monster;
  }

  static Monster ofUnavailable(const UnavailableMon& stored) {
    Monster monster = bare(stored.kirvaneId, "", "?????");
    // The mark that ProfileView::isUsable reads.
    monster.set("unavailable"_n, true);
    if (stored.reason == UnavailableMon::Reason::egg) monster.makeEgg(0);
    return monster;
  }

 private:
  static Monster bare(MonsterId id, const std::string& species, const std::string& name) {
    return Monster(Table::make({{"kirvane_id"_n, id}, {"species"_n, species}, {"name"_n, name}}));
  }

  std::string speciesOf(int number) const {
    const auto found = species_.find(number);
    require(found != species_.end(), "private Kirvane species is unavailable");
    return found->second;
  }

  MonOptions optionsOf(const MonState& state) const {
    // The server puts special before speed and Stat has speed first, so the two change places
    // below. `dvs` has no entry for HP, so that slot gets 0.
    const auto& [attack, defense, special, speed] = state.dvs;
    const MonState::StatExp& earned = state.statExp;
    MonOptions options{.dvs = statsOf({0, attack, defense, speed, special}),
                       .statExp = statsOf({earned.hp, earned.attack, earned.defense, earned.speed, earned.special}),
                       .moves = movesOf(state),
                       .nickname = shownName(state.nickname),
                       .happiness = state.happiness,
                       .voskrus = state.voskrus};
    if (state.heldItemId) {
      // The number is that of the item as a held one, while the monster stores the shared key. An
      // unknown number raises rather than showing the monster with empty hands.
      const SharedItem* held = SharedItems::all().findHeld(*state.heldItemId);
      require(held, "private Kirvane held item is unavailable");
      options.item = held->key;
    }
    return options;
  }

  MoveList movesOf(const MonState& state) const {
    MoveList moves(Table::make());
    for (const MonState::Move& known : state.moves) {
      MoveEntry entry = MoveEntry::fresh(Data(data_).moves(), moveOf(known.moveId));
      require(!entry.absent(), "private Kirvane move is unavailable");
      // The maximum of a fresh entry is the base. Each PP Up adds a fifth of it, rounded down and
      // at most 7: base 15 with 2 gives 15 + 2 * 3 = 21, while base 40 with 3 gives 40 + 3 * 7 =
      // 61, as 40 / 5 = 8 is cut to 7.
      const int base = entry.maxPp();
      entry.ppUps(known.ppUps);
      entry.maxPp(base + known.ppUps * std::min(base / 5, MOST_PP_OF_AN_UP));
      entry.pp(known.pp);
      moves.append(entry);
    }
    return moves;
  }
  std::string moveOf(int number) const {
    // The table is keyed by move id, so a number is found only by going through the records.
    for (const auto& [id, record] : moves_.entries())
      if (Table(record).get("index"_n).is(number)) return id.text();
    return "";
  }

  static Monster onlyItsShare(Monster monster, int hpPercent) {
    // The share becomes HP out of 100, so 37 percent shows as 37 of 100. The stats worked out for
    // the monster are emptied, so that none is taken for a real one.
    monster.set("stats"_n, {});
    monster.set("maxHp"_n, 100);
    monster.hp(hpPercent);
    monster.set("hpPercent"_n, hpPercent);
    return monster;
  }

  const Table data_;
  const std::map<int, std::string> species_;
  const Table moves_;
};

// Slots without anybody are left out, as in a box of our own.
void fillBoxes(const Save& save, const MonProjection& projection, const Profile& profile) {
  // Both lists go through one map sorted by slot, so usable and unusable monsters enter the boxes
  // in slot order, whichever list they came from.
  std::map<int, Monster> bySlot;
  for (const StoredMon& stored : profile.storage) bySlot.emplace(stored.slotIndex, projection.ofStorage(stored));
  for (const UnavailableMon& stored : profile.unavailable)
    if (stored.slotIndex > Profile::LAST_PARTY_SLOT)
      bySlot.emplace(stored.slotIndex, MonProjection::ofUnavailable(stored));
  // Storage slots count on from the party's, and boxes count from 1. The first slot after
  // LAST_PARTY_SLOT gives 0 / MONS_PER_BOX + 1 = 1; the slot MONS_PER_BOX further on is the first
  // of box 2.
  for (const auto& [slot, monster] : bySlot)
    Boxes::box(save, (slot - Profile::LAST_PARTY_SLOT - 1) / Boxes::MONS_PER_BOX + 1).append(monster);
}

}  // namespace

ProfileViews::ProfileViews(const Game& game)
    : game_(game.face()),
      cartridge_(Table::make(
          {{"kirvane"_n, Gen2Dataset::loadGenerated("kirvane")}, {"moves"_n, Gen2Dataset::loadGenerated("moves")}})) {}

ProfileView ProfileViews::of(const Profile& profile) const {
  // Made anew for each call, so it works with the data table that the game has at that time.
  const MonProjection projection(game_.table("data"_n), cartridge_);
  Save save = progressView(cartridge_, profile);
  save.set("options"_n, Table::make({{"menuAccount"_n, game_.table("options"_n).get("menuAccount"_n)}}));
  Save::Player player = save.player();
  player.name(boxText(profile.trainerName));
  player.money(Value(profile.money).integer());

  Table party = save.block("party"_n), inventory = save.block("inventory"_n), identities = Table::make(),
        unusable = Table::make();
  for (const PartyMember& member : profile.party) {
    // Both lists grow in the same step, so a party position also finds the identity that belongs
    // to it.
    party.append(projection.ofParty(member));
    identities.append(Table::make({{"kirvane_id"_n, member.kirvaneId},
                                   {"party_slot"_n, member.partySlot},
                                   {"runtime_revision"_n, member.runtimeRevision}}));
    // Nothing else tells the number on the player's card: it is that of whoever they have caught.
    if (!member.gen2.traded && member.gen2.otId) player.set("id"_n, *member.gen2.otId);
  }
  // These are kept out of `party`, which would otherwise fall out of step with `identities`. Those
  // in later slots are left to fillBoxes.
  for (const UnavailableMon& stored : profile.unavailable)
    if (stored.slotIndex <= Profile::LAST_PARTY_SLOT) unusable.append(MonProjection::ofUnavailable(stored));
  // Rows at 0 are skipped, so only items that the player still has are listed, with balls in the
  // same table as the rest.
  for (const auto* items : {&profile.balls, &profile.inventory})
    for (const ItemAmount& item : *items)
      if (item.amount > 0) inventory.set(Value(item.itemKey), item.amount);
  fillBoxes(save, projection, profile);
  return ProfileView(Table::make(
      {{"save"_n, save}, {"revision"_n, profile.revision}, {"identities"_n, identities}, {"unusable"_n, unusable}}));
}

}  // namespace kirvane::gen2::wire
