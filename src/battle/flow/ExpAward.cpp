/*
 * Divides the experience for a beaten enemy among the party and queues the news of it. The tally
 * says who took part, the context carries that to the built-in split or to a mod, and each share
 * is applied to its monster at once. The texts, stat boxes and move screens that follow play later
 * from the queue. The record of who took part is cleared at the end, so it has to be complete
 * before the award is called.
 */
#include "battle/flow/ExpAward.h"

#include <algorithm>

#include "base/BoundForMods.h"
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/flow/Mimic.h"
#include "battle/queue/BattleQueue.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "inventory/Bag.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Kirvane.h"
#include "kirvane/rules/Experience.h"
#include "kirvane/rules/MoveDef.h"
#include "ui/field/growth/StatBox.h"

namespace kirvane {

namespace {

constexpr const char* LEVEL_JINGLE = "Level_Up";

// Who shares an award. Mods may hand on another.
struct Shares : Record {
  using Record::Record;
  int participants() const { return get("participants"_n).integer(1); }  // those who have fainted since count too
  Table alive() const { return table("alive"_n); }
};

}  // namespace

void ExpAward::awardExp() {
  static constexpr Name HOOK{"battle.exp_award"};
  if (battle_.byMod("awardExp"_n)) return;
  Table context = awardContext();
  if (Runtime::wantsHook(HOOK)) {
    // Lets a mod pay single shares by the built-in rules: the second argument is the monster, the
    // third the divisor, and the fourth chooses the announcement, with "expAll" as a special case
    // of true.
    context.set("applyShare"_n, boundForMods(battle_.face(), [this](const Values& given) {
                  const Announce announce = given[3].is("expAll") ? Announce::expAll
                                            : given[3].truthy()   ? Announce::plain
                                                                  : Announce::no;
                  applyShare(Monster(given[1]), given[2].integer(1), announce);
                  return Values{};
                }));
    const auto builtIn = [&](const Values& given) {
      // A mod may pass on a changed context. If it passes something other than a table, the one
      // made above is used.
      vanillaExpAward(given[0].kind() == Kind::table ? Table(given[0]) : context);
      return Values{};
    };
    Runtime::call(HOOK, builtIn, {context});
  } else {
    vanillaExpAward(context);
  }
  // The next enemy starts with a clean count. When a mod has replaced the whole award, this is not
  // reached.
  battle_.tally().forgetParticipants();
}

// Fainted participants raise the count but stay out of the list, so their part of the award is
// lost and not spread over the others.
Table ExpAward::awardContext() const {
  int count = 0;
  Table alive = Table::make();
  for (const Monster& mon : recordsOf<Monster>(battle_.playerPartyView())) {
    if (!battle_.tally().participates(mon)) continue;
    count++;
    if (!mon.isFainted()) alive.append(mon);
  }
  // With nobody on record, the monster in play is taken as the sole participant, provided it still
  // stands.
  if (const Monster inPlay = battle_.player().mon(); count == 0 && !inPlay.isFainted()) {
    count = 1;
    alive.append(inPlay);
  }
  return Table::make({{"battle"_n, battle_.face()}, {"participants"_n, count}, {"alive"_n, alive}});
}

// With the item that shares, one half goes to those who fought and the other to the whole party.
void ExpAward::vanillaExpAward(const Table& context) {
  const Shares shares(context);
  const bool sharesAll = Bag(battle_.save(), battle_.data()).count("EXP_ALL") > 0;
  const double participants = shares.participants();
  // The divisor grows as the share shrinks. With two participants and no sharing item it is 2.
  // With the item in a party of three, fighters get 2 * 2 = 4 in the first round, and each
  // standing member gets 2 * 3 * 2 = 12 in the second, so a standing fighter is paid twice.
  const auto whole = [](double split) { return Value(split).integer(1); };
  for (const Monster& mon : recordsOf<Monster>(shares.alive()))
    applyShare(mon, whole(participants * (sharesAll ? 2 : 1)), Announce::plain);
  if (!sharesAll) return;
  const Party party = battle_.playerPartyView();
  // The floor of 1 keeps the divisor from becoming 0 when no participant was counted. Fainted
  // members still count in the party's length, though they are paid nothing.
  for (const Monster& mon : recordsOf<Monster>(party))
    if (!mon.isFainted()) applyShare(mon, whole(std::max(1.0, participants) * party.length() * 2), Announce::expAll);
}

void ExpAward::applyShare(const Monster& mon, int split, Announce announce) {
  if (mon.speciesIn(battle_.data()).absent() || mon.stats().absent()) return;  // a mod may name anything
  const Battler enemy = battle_.enemy();
  const bool traded = isTraded(mon);
  // Changes the monster right here. Only the display waits in the queue, and the gain tells how
  // many points were paid and which levels were reached.
  const Experience::Gain gain = Experience::apply(
      battle_.data(), mon, {enemy.def(), enemy.mon().level(), battle_.course().isTrainer(), split, traded});
  if (!gain.levels.empty()) battle_.tally().leveledUp().set(mon, true);
  if (Runtime::wants("battle.exp_gained"_n)) {
    Table levels = Table::make();
    for (const int level : gain.levels) levels.append(level);
    Runtime::emit(
        "battle.exp_gained"_n,
        Table::make({{"battle"_n, battle_.face()}, {"mon"_n, mon}, {"gained"_n, gain.points}, {"levels"_n, levels}}));
  }

  // The shared line wins over the one for traded monsters, so a traded monster paid through the
  // item gets no mention of a bonus.
  if (announce != Announce::no) {
    const char* line = announce == Announce::expAll ? Strings::source("%s earned\nthrough EXP.ALL\v%d EXP. points!")
                       : traded                     ? Strings::source("%s earned\na handsome\v%d EXP. points!")
                                                    : Strings::source("%s earned\n%d EXP. points!");
    battle_.queue().sayNext(Strings::get(line, mon.displayName(battle_.data()), gain.points));
  }
  // Goes level by level, so a jump from 12 to 14 shows 13 and 14 in turn and offers the moves of
  // both.
  for (const int level : gain.levels) showLevel(mon, level);
}

bool ExpAward::isTraded(const Monster& mon) const {
  const auto player = battle_.save().player().id();
  // A recorded owner decides by comparison with the player. The traded flag counts when there is
  // no such record, and a save without a player id treats nobody as traded.
  return player && (mon.otId() ? mon.otId() != player : mon.traded());
}

void ExpAward::showLevel(const Monster& mon, int level) {
  BattleQueue& queue = battle_.queue();
  BramblitFollower::modifyHappiness(battle_.save(), BramblitFollower::Reason::levelUp, mon);
  queue.sayNextWaitSfx(Strings::get("%s rose\nto level %d!", mon.displayName(battle_.data()), level), LEVEL_JINGLE);
  queue.uiNext([this, mon] { return Held<StatBox>::make(battle_.game(), mon).face(); }, {}, true);
  // Only the monster in play carries these boosts in its battler, so for the others there is
  // nothing to clear.
  if (Battler player = battle_.player(); mon.is(player.mon())) {
    player.badgeExtraBoosts({});
    queue.drainNext();
  }
  for (const std::string& move : Experience::movesLearnedAt(mon.speciesIn(battle_.data()), level)) learnMove(mon, move);
}

void ExpAward::learnMove(const Monster& mon, const std::string& move) {
  if (battle_.byMod("learnMove"_n, mon, move)) return;
  const Table data = battle_.data();
  // Leaves out a monster without a move list, a move the data does not know, and a move the
  // monster already has for good.
  if (mon.moves().absent() || MoveDef::in(data, move).absent() || battle_.mimic().knowsForGood(mon, move)) return;

  // With a free slot the move is added at once, before its text has played. A full list is left
  // alone here and goes to the menu, where the choice is made.
  if (mon.moves().length() < Monster::MOST_MOVES) {
    mon.moves().append(Kirvane::freshSlot(data, move));
    if (Runtime::wants("kirvane.move_learned"_n))
      Runtime::emit("kirvane.move_learned"_n, Table::make({{"mon"_n, mon}, {"moveId"_n, move}}));
    battle_.queue().sayNextWaitSfx(
        battle_.romText("_LearnsInBattleText", "%s learned\n%s!", {mon.displayName(data), MoveDef::nameIn(data, move)}),
        LEVEL_JINGLE);
    return;
  }

  // Positions start at 1, so 0 means the monster is not in the save's party. The menu then opens
  // with an empty decision record.
  const int slot = positionIn(battle_.save().party(), mon);
  const Table decision =
      slot ? Table::make({{"kind"_n, "learn_move"}, {"party_slot"_n, slot}, {"move_key"_n, move}}) : Table();
  battle_.queue().uiNext(
      [this, mon, move] {
        return battle_.queue().buildScreen("MoveLearnMenu", {mon, move, {}, LEVEL_JINGLE});
      },
      decision);
}

}  // namespace kirvane
