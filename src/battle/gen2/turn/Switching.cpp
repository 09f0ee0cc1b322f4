/*
 * Puts a monster onto the field in place of the one that stands there, and queues the events that
 * tell of it. Ordinary switches, enemy sends and dragging out go through exchange, which wipes
 * what is bound to the monster leaving and to the side's stages, and then through arrive, which
 * ends traps and applies spikes. The baton takes its own path, as its volatile state must outlive
 * the passer. Along the way the record of who shares in the next award is kept up to date.
 */
#include "battle/gen2/turn/Switching.h"

#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Roles.h"

namespace kirvane::gen2 {

// The leaving monster is read and wiped before makeActive, since battle.active(camp) means the
// newcomer afterwards. A newcomer of the player joins the participants, while a new enemy starts
// the list again with only the player's active monster.
Monster Switching::exchange(Camp camp, int index) {
  const Monster previous = battle.active(camp);
  battle.clearVolatile(previous);
  battle.makeActive(camp, index);
  battle.clearVolatile(battle.active(camp));
  battle.fields().resetStages(camp);
  camp == Camp::player ? joinIn() : resetParticipants();
  return previous;
}

BattleEvent Switching::tellSend(const Monster& monster, const std::string& text) {
  return battle.tell(BattleEvent::SEND, monster,
                     {{"mon"_n, monster},
                      {"hp"_n, monster.hp()},
                      {"status"_n, monster.status() ? Value(*monster.status()) : Value(false)},
                      {"level"_n, monster.level()},
                      {"experience"_n, monster.experience()},
                      {"text"_n, text}});
}

void Switching::tellSwitched(const Monster& incoming, const Monster& previous) {
  Runtime::emit(
      "battle.battler_switched"_n,
      battle.payload({{"side"_n, battle.sideRecord(incoming)}, {"battler"_n, incoming}, {"previous"_n, previous}}));
}

void Switching::arrive(const Monster& monster) {
  breakTrapsOnSend(monster);
  spikesDamage(monster);
}

// Mods may answer for the whole switch. A fainted monster or the one already active gives false
// before anything has changed.
bool Switching::switchTo(int index) {
  if (const auto theirs = battle.byMod<bool>("switch"_n, index)) return *theirs;
  const Monster incoming = battle.party().at(index);
  if (incoming.isFainted() || incoming.is(battle.player())) return false;
  const Monster previous = exchange(Camp::player, index);
  const BattleFields facts = battle.fields();
  facts.faintAnnounced().clear();
  facts.participantsCleared().clear();
  facts.pendingSwitch().clear();
  tellSend(incoming, "Go! " + Battle::monName(incoming) + "!");
  tellSwitched(incoming, previous);
  arrive(incoming);
  return true;
}

// The list is emptied first, so that joinIn inside the switch adds the newcomer alone. If the
// switch is refused, the monster that stays is put back as the only participant.
bool Switching::shiftSwitch(int index) {
  battle.fields().clearParticipants();
  if (switchTo(index)) return true;
  resetParticipants();
  return false;
}

bool Switching::isPinned(const Monster& monster) const {
  return Volatile::peek(monster).wrapCount().positive() || Volatile::peek(battle.foeOf(monster)).trapsTarget();
}

bool Switching::switchLocked() const {
  return isPinned(battle.player());
}

void Switching::sendEnemy(int index, bool afterFaint) {
  const std::string trainer = battle.trainer().nameOr(afterFaint ? "Foe" : "TRAINER");
  // The order of these two declarations counts: exchange has to run before battle.enemy() can give
  // the newcomer.
  const Monster previous = exchange(Camp::enemy, index), incoming = battle.enemy();
  if (!afterFaint) battle.say(trainer + " withdrew " + Battle::monName(previous) + "!");
  BattleEvent sent = tellSend(incoming, trainer + " sent out " + Battle::monName(incoming) + "!");
  if (afterFaint) sent.set("replacement"_n, true);
  tellSwitched(incoming, previous);
  arrive(incoming);
}

void Switching::dragOut(Camp camp, int index) {
  exchange(camp, index);
  const Monster incoming = battle.active(camp);
  tellSend(incoming, Battle::monName(incoming) + " was dragged out!");
  arrive(incoming);
}

// The passer's state is taken before it is wiped and goes to the heir once makeActive has run.
// Disable, encore, the last move, nightmare and attract are dropped first. Using exchange here
// would reset the stages and clear the heir.
void Switching::passBaton(Camp camp, int index) {
  const Monster passer = battle.active(camp);
  Volatile carried = Volatile::of(passer);
  battle.clearVolatile(passer);
  carried.endDisable();
  carried.endEncore();
  carried.lastMove().clear();
  for (const Name& ofMods : {"nightmare"_n, "attract"_n}) carried.set(ofMods, {});
  battle.tell(BattleEvent::BATON_PASS, passer,
              {{"index"_n, index}, {"text"_n, Battle::monName(passer) + " passed the baton!"}});
  battle.makeActive(camp, index);
  Monster heir = battle.active(camp);
  heir.set(Volatile::FIELD, carried);
  camp == Camp::player ? battle.fields().participants().set(index, true) : resetParticipants();
  tellSend(heir, "Go! " + Battle::monName(heir) + "!");
}

void Switching::joinIn() {
  battle.fields().participants().set(battle.activeIndex(Camp::player), true);
  checkAmuletCoin(battle.player());
}

void Switching::checkAmuletCoin(const Monster& monster) {
  if (monster.item() == roles::PRIZE_DOUBLER) battle.fields().amuletCoin() = true;
}

void Switching::resetParticipants() {
  battle.fields().clearParticipants();
  battle.fields().participants().set(battle.activeIndex(Camp::player), true);
}

// The foe's trapsTarget has to go as well, or isPinned would hold the newcomer for a trap laid on
// its predecessor.
void Switching::breakTrapsOnSend(const Monster& incoming) {
  for (const Camp camp : BOTH_CAMPS) Volatile::of(battle.active(camp)).endWrap();
  Volatile::of(battle.foeOf(incoming)).trapsTarget().clear();
}

void Switching::spikesDamage(const Monster& monster) {
  if (!battle.fields().spikes(battle.sideOf(monster)) || monster.isFainted() || battle.hasType(monster, "FLYING"))
    return;
  Hits(battle).hurt(monster, Effects::part(monster.maxHp(), 8), Battle::monName(monster) + " is hurt by SPIKES!");
}

}  // namespace kirvane::gen2
