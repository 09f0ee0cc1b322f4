/*
 * Judges a monster against the evolution rows of its species and builds the record it turns into.
 * plan puts party members to checkMon, which takes the first row that fires. The method record
 * that a row names, a mod's or ours, gives the answer, and the hook "evolution.check" can overrule
 * it. plan itself changes no monster: a planned row goes to apply, which returns a new record and
 * leaves the party as it was. The flash functions time the change for the screen.
 */
#include "kirvane/gen2/Evolution.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

using Verdict = Evolution::Verdict;

// The context as methods and hooks get it. What one of them changes in it, the next ones see.
class Occasion : public Record {
 public:
  using Record::Record;
  // Makes a new table for each call, so what a method or hook writes there never reaches the
  // caller's context.
  static Occasion of(const EvolutionContext& context) {
    Occasion occasion(Table::make());
    occasion.put("timeOfDay"_n, context.timeOfDay);
    occasion.put("item"_n, context.item);
    occasion.mark("link"_n, context.link);
    occasion.mark("timeCapsule"_n, context.timeCapsule);
    occasion.mark("force"_n, context.force);
    return occasion;
  }
  bool link() const { return get("link"_n).truthy(); }
  bool timeCapsule() const { return get("timeCapsule"_n).truthy(); }
  bool force() const { return get("force"_n).truthy(); }
  std::optional<std::string> item() const { return optionalText("item"_n); }
  // Two spellings count as night. Any other text counts as day, which lets a MORNDAY row fire.
  bool night() const {
    const std::string time = get("timeOfDay"_n).text();
    return time == Evolution::NITE || time == "NITE_F";
  }
};

Verdict because(std::string reason) {
  return {.reason = std::move(reason)};
}

// Trade, level, friendship and stat rows all give way to this held item; byStone does not ask
// about it.
bool isStopped(const Monster& monster) {
  return monster.item() == roles::EVOLUTION_STOPPER;
}

Verdict stopped() {
  return because(lowerCase(roles::EVOLUTION_STOPPER));
}

// The order decides the reason given. A row that wants no item fires before the time capsule is
// looked at, so the capsule blocks only trades that need a held item. That item is used up when it
// matches.
Verdict byTrade(const EvolutionRow& row, const Monster& monster, const Occasion& occasion) {
  if (!occasion.link()) return because("not trading");
  if (isStopped(monster)) return stopped();
  if (!row.item()) return {true};
  if (occasion.timeCapsule()) return because("time capsule");
  return monster.item() == row.item() ? Verdict{.fires = true, .consumesHeldItem = true} : because("wrong item");
}

// A row without an item takes any stone. With the right stone but no force, the row still does not
// fire.
Verdict byStone(const EvolutionRow& row, const Monster&, const Occasion& occasion) {
  if (row.item() && occasion.item() != row.item()) return because("wrong item");
  return occasion.force() ? Verdict{true} : because("not forced");
}

// The row's level is the lowest that will do: for a row of level 16, 15 fails and 16 fires.
Verdict byLevel(const EvolutionRow& row, const Monster& monster, const Occasion&) {
  if (monster.level() < row.level()) return because("level");
  return isStopped(monster) ? stopped() : Verdict{true};
}

// A row with neither NITE nor MORNDAY as its time fires at any hour once happiness is 220 or more.
Verdict byFriendship(const EvolutionRow& row, const Monster& monster, const Occasion& occasion) {
  if (monster.happiness() < Evolution::HAPPINESS_TO_EVOLVE) return because("happiness");
  if (isStopped(monster)) return stopped();
  if (row.time() == Evolution::NITE && !occasion.night()) return because("daytime");
  return row.time() == Evolution::MORNDAY && occasion.night() ? because("night") : Verdict{true};
}

// The level and the held item are tested first and their reason is passed on; the stats matter
// only once those two agree.
Verdict byStats(const EvolutionRow& row, const Monster& monster, const Occasion& occasion) {
  const Verdict grown = byLevel(row, monster, occasion);
  return grown.fires && row.comparison() != Evolution::statComparison(monster) ? because("stats") : grown;
}

// Wraps one of the tests above in the form a mod's method has. The arguments are row, monster and
// occasion, and the results are fires, reason and consumed item; judgeRow relies on both orders.
Table methodRecord(Verdict (*test)(const EvolutionRow&, const Monster&, const Occasion&),
                   std::optional<Name> passesGate = {}) {
  Table record = Table::make(
      {{"check"_n, Function([test](const Values& given) {
          const Verdict verdict = test(EvolutionRow(given[0]), Monster(given[1]), Occasion(given[2]));
          return Values{verdict.fires, orAbsent(verdict.reason), verdict.consumesHeldItem ? Value(true) : Value()};
        })}});
  if (passesGate) record.set(*passesGate, true);
  return record;
}

// Nothing else evolves during a trade, and a stone sets off nothing but its own evolution.
Verdict judgeRow(const EvolutionRow& row, const Monster& monster, const Occasion& occasion, const Table& data) {
  if (row.method().absent() || row.into().empty()) return because("empty");
  const Table method = Evolution::methodFor(data, row.method());
  // A method without the mark is refused before its check runs, so a method for trades or stones
  // has to carry it to be asked at all.
  if (!method.get("requiresLink"_n).truthy()) {
    if (occasion.link()) return because("linked");
    if (occasion.force() && !method.get("requiresForce"_n).truthy()) return because("forced");
  }
  const auto answer = Evolution::methods().call(method, row.method().shown(), "check"_n, {row, monster, occasion});
  return answer ? Verdict{(*answer)[0].truthy(), (*answer)[1].text(), (*answer)[2].truthy()}
                : because("unknown method");
}

Verdict judgeWithMods(const EvolutionRow& row, const Monster& monster, const Occasion& occasion, const Table& data) {
  // Without a listener the verdict keeps its reason; the way through the hook drops it.
  if (!Runtime::wantsHook("evolution.check"_n)) return judgeRow(row, monster, occasion, data);
  // A link may keep `next` for longer than this call.
  const auto ours = std::make_shared<Verdict>();
  // The hook's answer carries only whether the row fires, so the built-in verdict is kept aside
  // for consumesHeldItem. If a mod answers without calling the built-in, that stays false.
  const auto builtIn = [=](const Values&) { return Values{(*ours = judgeRow(row, monster, occasion, data)).fires}; };
  const bool fires = askMods("evolution.check"_n, builtIn, {data, monster, row, occasion})[0].truthy();
  return {.fires = fires, .consumesHeldItem = ours->consumesHeldItem};
}

}  // namespace

// Built on the first call in each thread and kept from then on.
const BuiltInRecords& Evolution::methods() {
  static thread_local const BuiltInRecords METHODS = [] {
    BuiltInRecords records("evolution method");
    records.add(LEVEL, methodRecord(byLevel));
    records.add(ITEM, methodRecord(byStone, "requiresForce"_n));
    records.add(TRADE, methodRecord(byTrade, "requiresLink"_n));
    records.add(HAPPINESS, methodRecord(byFriendship));
    records.add(STAT, methodRecord(byStats));
    return records;
  }();
  return METHODS;
}

Table Evolution::methodFor(const Table& data, const Value& method) {
  return method.kind() == Kind::text ? methods().findOrOurs(Data(data).evolutionMethods(), method.text()) : Table();
}

// Compares the computed stats, not the DVs: attack 50 against defense 60 gives ATK_LT_DEF.
const char* Evolution::statComparison(const Monster& monster) {
  const int attack = monster.stats().attack(), defense = monster.stats().defense();
  return attack == defense ? ATK_EQ_DEF : attack < defense ? ATK_LT_DEF : ATK_GT_DEF;
}

// Does not go through "evolution.check", so mods' hooks have no say here, though their methods do.
Evolution::Verdict Evolution::rowMatches(const EvolutionRow& row, const Monster& monster,
                                         const EvolutionContext& context, const Table& data) {
  return judgeRow(row, monster, Occasion::of(context), data);
}

// The order of the species' rows is their priority: once one fires, the later ones are not asked.
std::optional<Evolution::Match> Evolution::check(const Species& species, const Monster& monster,
                                                 const EvolutionContext& context, const Table& data) {
  const Occasion occasion = Occasion::of(context);
  for (const EvolutionRow& row : species.evolutions())
    if (const Verdict verdict = judgeWithMods(row, monster, occasion, data); verdict.fires)
      return Match{row, verdict.consumesHeldItem};
  return std::nullopt;
}

std::optional<Evolution::Match> Evolution::checkMon(const Table& data, const Monster& monster,
                                                    const EvolutionContext& context) {
  return check(monster.speciesIn(data), monster, context, data);
}

// Positions count from 1. Without a set all members are asked; with an empty set, none.
std::vector<Evolution::Planned> Evolution::plan(const Table& data, const Party& party,
                                                const std::optional<std::set<int>>& eligible,
                                                const EvolutionContext& context) {
  std::vector<Planned> planned;
  for (int index = 1; index <= party.length(); index++) {
    if (eligible && !eligible->contains(index)) continue;
    const Monster member = party.at(index);
    if (const auto match = checkMon(data, member, context))
      planned.push_back({index, member, match->entry, match->entry.into(), match->consumesHeldItem});
  }
  return planned;
}

// Needs the monster as it was before evolving, since its old species and HP are read here.
Monster Evolution::apply(const Table& data, const Monster& monster, const EvolutionRow& row) {
  if (monster.absent()) return {};
  MonOptions options = MonOptions::of(monster);
  options.nickname = keptNickname(data, monster);
  // Decided by the row alone, not by consumesHeldItem of the match.
  if (row.method().text() == TRADE && row.item()) options.item = std::nullopt;
  Monster evolved = Mon::make(data, row.into(), monster.level(), options);
  if (evolved.absent()) return {};

  // A record without a maximum is taken to have had the new one, so it counts as not having grown.
  const int mostBefore = monster.maxHpOr(evolved.maxHp());
  // The named fields must stay as make set them, or the old species and the traded item would come
  // back.
  evolved.takeOver(monster, {"species", "nickname", "item", "shiny"});
  evolved.caught(monster.caught());
  // The old HP has to be in place before the growth is worked out. A record without HP counts as
  // full.
  evolved.hp(monster.hpOr(mostBefore));
  evolved.hpAfterGrowing(mostBefore);
  // Sent last, so listeners get the finished record.
  if (Runtime::wants("kirvane.evolved"_n))
    Runtime::emit("kirvane.evolved"_n, Table::make({{"mon"_n, evolved},
                                                    {"fromSpecies"_n, monster.species()},
                                                    {"toSpecies"_n, row.into()},
                                                    {"via"_n, row.method()}}));
  return evolved;
}

// A nickname equal to the old species' name is no real nickname; keeping it would leave the
// evolved monster under its former name.
std::optional<std::string> Evolution::keptNickname(const Table& data, const Monster& monster) {
  const auto nickname = monster.nickname();
  return nickname == "" || nickname == Data(data).speciesName(monster.species()) ? std::nullopt : nickname;
}

// Only lists the moves, without those already known or listed twice; the monster is not changed.
std::vector<std::string> Evolution::learnedOnEvolve(const Table& data, const std::string& species, int level,
                                                    const Monster& monster) {
  std::vector<std::string> learned;
  for (const std::string& move : Species::of(data, species).movesAt(level))
    if (!monster.moves().has(move) && !std::ranges::count(learned, move)) learned.push_back(move);
  return learned;
}

// Waits shrink as flashes grow: 16 frames and 1 flash in the first round, 2 frames and 8 flashes
// in the last.
std::vector<Evolution::FlashRound> Evolution::flashRounds() {
  std::vector<FlashRound> rounds;
  for (int round = 1; round <= 8; round++) rounds.push_back({18 - 2 * round, round});
  return rounds;
}

// A flash is two swaps, there and back. The waits add up to 72 frames and the 36 flashes to 72
// more, 144 in all.
int Evolution::flashFrames() {
  int frames = 0;
  for (const FlashRound& round : flashRounds()) frames += round.wait + round.flashes * 2 * SWAP_FRAMES;
  return frames;
}

}  // namespace kirvane::gen2
