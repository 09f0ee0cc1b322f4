/*
 * Pays experience for a beaten or caught foe and carries the growth through to new levels and
 * moves. An award collects those who fought and those who hold the sharing item, then pays the two
 * groups one after the other, directly or from inside a mod's hook. A payment works out the
 * amount, adds stat experience, levels the monster up and offers what it can learn. When its moves
 * are full, an event asks which to forget, and the answer comes back later through the resolve or
 * decline method. The participants are reset at the end of an award, so it must run before the
 * next foe is met.
 */
#include "battle/gen2/turn/Experience.h"

#include "base/Tables.h"
#include "battle/gen2/moves/Transformation.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/turn/Switching.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Roles.h"
#include "kirvane/gen2/Voskrus.h"

namespace kirvane::gen2 {

constexpr const char* LEVEL_FANFARE = "Sfx_DexFanfare5079";

// Needs both ids to compare them: when either is missing, only the traded flag can make the
// monster an outsider.
bool Experience::isOutsider(const Monster& monster) const {
  const auto owner = monster.otId(), player = battle.save().player().id();
  return monster.traded() || (owner && player && owner != player);
}

void Experience::awardExperience(const Monster& loser) {
  if (battle.byMod("awardExperience"_n, loser)) return;
  std::vector<int> fighters, holders;
  for (const auto& [index, took] : battle.fields().participants().entries())
    if (took.truthy()) fighters.push_back(index.integer());
  // The participants are keyed by party index; sorting makes the payments and their messages
  // follow the party's order, whatever order the entries come in.
  std::ranges::sort(fighters);
  const Party party = battle.party();
  for (int index = 1; index <= party.length(); index++)
    if (Battle::canFight(party.at(index)) && party.at(index).item() == roles::EXPERIENCE_SHARER)
      holders.push_back(index);

  // With fighters 1 and 2 and holder 2, monster 1 is paid as one of two, monster 2 likewise, and
  // then monster 2 again as the only holder, all three halved. One that can't fight is skipped by
  // the payment but still counts in the size of its group.
  const auto bothPasses = [&] {
    for (const std::vector<int>* pass : {&fighters, &holders})
      for (const int index : *pass) pay(index, {loser, static_cast<int>(pass->size()), !holders.empty()});
  };
  Runtime::wantsHook("battle.exp_award"_n) ? awardWithMods(loser, fighters, holders, bothPasses) : bothPasses();
  Switching(battle).resetParticipants();
}

void Experience::awardWithMods(const Monster& loser, const std::vector<int>& fighters, const std::vector<int>& holders,
                               const std::function<void()>& builtIn) {
  const Party party = battle.party();
  const bool halved = !holders.empty();
  Table alive = Table::make();
  for (const int index : fighters)
    if (!party.at(index).isFainted()) alive.append(party.at(index));
  // The function handed to mods captures this call's locals by reference. A mod may keep it past
  // the award, so its weak pointer expires when this method returns, and a late call throws
  // instead of reading dead variables.
  const auto awarding = std::make_shared<bool>();
  const Function applyShare([&, still = std::weak_ptr(awarding)](const Values& given) {
    if (still.expired()) throw Error("applyShare serves only while its award runs");
    // Takes the monster, the number to share among and an optional flag. Only a third argument
    // that is given and false silences the message; leaving it out tells the gain as usual. A
    // number below one is raised to one.
    const bool silent = given.size() >= 3 && !given[2].truthy();
    pay(positionIn(party, given[0]), {loser, std::max(1, amountOf(given[1])), halved, silent});
    return Values{};
  });
  // The built-in award ignores its arguments, so changing the lists in the payload doesn't alter
  // who is paid by it. A mod that wants other recipients has to pay them through the function
  // above.
  const auto award = [&](const Values&) { return builtIn(), Values{}; };
  Runtime::call("battle.exp_award"_n, award,
                {battle.payload({{"participants"_n, fighters.size()},
                                 {"alive"_n, alive},
                                 {"recipients"_n, listFrom(fighters)},
                                 {"holders"_n, listFrom(holders)},
                                 {"halved"_n, halved},
                                 {"loser"_n, loser},
                                 {"applyShare"_n, applyShare}})});
}

// Both paths end in the same formula. With a hook, its inputs are read back from the context, so a
// mod can change the level, the count or a boost and still leave the sum to the built-in code.
int Experience::amountFor(const Monster& monster, const Share& share) const {
  const Species defeated = battle.speciesDef(share.loser);
  const Mon::Boosts boosts{share.halved, isOutsider(monster), monster.item() == roles::EXPERIENCE_RAISER};
  if (!Runtime::wantsHook("exp.gain"_n))
    return Mon::experienceGain(defeated, share.loser.level(), share.count, !battle.wild(), boosts);
  const auto gain = [](const Values& given) {
    const Table context(given[0]);
    const auto on = [&](const Name& key) { return context.get(key).truthy(); };
    return Values{Mon::experienceGain(Species(context.get("defeatedDef"_n)), context.get("level"_n).integer(1),
                                      context.get("participants"_n).integer(1), on("isTrainer"_n),
                                      {on("halved"_n), on("traded"_n), on("luckyEgg"_n)})};
  };
  const Table context = battle.payload({{"defeatedDef"_n, defeated},
                                        {"level"_n, share.loser.level()},
                                        {"isTrainer"_n, !battle.wild()},
                                        {"participants"_n, share.count},
                                        {"traded"_n, boosts.traded},
                                        {"mon"_n, monster},
                                        {"halved"_n, boosts.halved},
                                        {"luckyEgg"_n, boosts.luckyEgg},
                                        {"loser"_n, share.loser}});
  return amountOf(askMods("exp.gain"_n, gain, {context}, isFiniteNumber)[0]);
}

void Experience::pay(int index, const Share& share) {
  const Monster monster = battle.party().at(index);
  if (!Battle::canFight(monster)) return;
  // Held until the method returns, so the stat experience, the level-up and the moves offered at
  // the end all happen under it.
  const Transformation::AsItself itself(monster);
  const int amount = amountFor(monster, share);
  // Stat experience first, so that a new level counts it.
  Mon::gainStatExp(monster, battle.speciesDef(share.loser), share.count, Voskrus::doublesStatExp(monster),
                   share.halved);
  const Mon::LevelUp growth = Mon::gainExperience(monster, amount, battle.data());
  if (Runtime::wants("battle.exp_gained"_n)) {
    Table levels = Table::make();
    // Starts one above the old level: growth from 5 to 7 lists 6 and 7, and a gain without a new
    // level sends an empty list.
    for (int level = growth.from + 1; level <= growth.to; level++) levels.append(level);
    Runtime::emit("battle.exp_gained"_n,
                  battle.payload({{"mon"_n, monster}, {"gained"_n, amount}, {"levels"_n, levels}, {"index"_n, index}}));
  }

  const std::string name = Battle::monName(monster);
  if (!share.silent)
    battle.tell(BattleEvent::EXPERIENCE, {{"index"_n, index},
                                          {"amount"_n, amount},
                                          {"text"_n, name + " gained " + (isOutsider(monster) ? "a boosted " : "") +
                                                         std::to_string(amount) + " EXP. Points!"}});
  // Happiness, the level message and new moves belong to a rise in level, so a plain gain stops
  // here. A silent share hides only the gain itself; a level reached by it is still told.
  if (growth.levels() <= 0) return;
  Happiness::change(monster, Happiness::GAINLEVEL);
  battle.tell(BattleEvent::LEVEL, {{"index"_n, index},
                                   {"level"_n, growth.to},
                                   {"stats"_n, monster.stats()},
                                   {"text"_n, name + " grew to level " + std::to_string(growth.to) + "!"},
                                   {"sfx"_n, LEVEL_FANFARE},
                                   {"waitSfx"_n, true}});
  for (const std::string& move : growth.learned) offerMove(index, move);
}

// A free slot is filled at once and told. A full list changes nothing yet and asks the player
// through an event, which carries the index and the entry that the answer has to hand back. Other
// outcomes pass without a message.
void Experience::offerMove(int index, const std::string& move) {
  const Monster monster = battle.party().at(index);
  const std::string name = Data(battle.data()).moveName(move);
  const Mon::Learning learning = Mon::learnMove(monster, move, battle.data());
  if (learning.outcome == Mon::Learning::Outcome::learned) tellLearned(monster, name);
  if (learning.outcome == Mon::Learning::Outcome::full)
    battle.tell(BattleEvent::CHOOSE_FORGET, {{"index"_n, index}, {"move"_n, learning.entry}, {"moveName"_n, name}});
}

void Experience::tellLearned(const Monster& monster, const std::string& moveName) {
  battle.tell(BattleEvent::MESSAGE, {{"text"_n, Battle::monName(monster) + " learned " + moveName + "!"},
                                     {"sfx"_n, LEVEL_FANFARE},
                                     {"waitSfx"_n, true}});
}

// Checks again on arrival, since the answer comes later than the question: an empty slot, an
// absent entry or a move known by now returns false and changes nothing.
bool Experience::resolveForget(int index, int slot, const MoveEntry& entry, const std::string& moveName) {
  const Monster monster = battle.party().at(index);
  const Transformation::AsItself itself(monster);
  MoveList moves = monster.moves();
  if (moves.at(slot).absent() || entry.absent() || moves.has(entry.id())) return false;
  // Read before the slot is overwritten, or the message would name the new move as the forgotten
  // one.
  const std::string forgotten = Data(battle.data()).moveName(moves.idAt(slot));
  moves.set(slot, entry);
  battle.say("1, 2 and… " + Battle::monName(monster) + " forgot " + forgotten + "!");
  tellLearned(monster, moveName.empty() ? entry.get("id"_n).text("?") : moveName);
  Mon::tellMoveLearned(monster, entry.id());
  return true;
}

void Experience::declineForget(int index, const std::string& moveName) {
  const Monster monster = battle.party().at(index);
  battle.say((monster.absent() ? "It" : Battle::monName(monster)) + " did not learn " +
             (moveName.empty() ? "the move" : moveName) + ".");
}

Monster Experience::caught(const Monster& given) {
  const Monster monster = given.absent() ? battle.enemy() : given;
  // The mark is set before anything is undone or paid, so a second call for the same battle just
  // returns the monster and can't award it twice.
  if (battle.fields().caughtHandled()) return monster;
  battle.fields().caughtHandled() = true;
  Transformation::undo(monster);
  // The built-in answer is no, so a catch pays only when a mod hooks in and returns something
  // true.
  const auto no = [](const Values&) { return Values{false}; };
  if (Runtime::wantsHook("battle.catch_exp"_n) &&
      Runtime::call("battle.catch_exp"_n, no, {battle.payload({})})[0].truthy())
    awardExperience(monster);
  return monster;
}

}  // namespace kirvane::gen2
