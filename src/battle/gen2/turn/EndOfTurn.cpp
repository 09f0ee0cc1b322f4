/*
 * Works through everything that happens between two turns: weather, status, seeds, curses, traps,
 * held items, delayed attacks and counts that run down. run fixes the order, and each step acts on
 * whichever monsters are active at that moment. Since an earlier step can bring a monster down,
 * the later ones that hurt or heal check for fainting themselves. Nothing is drawn here; what
 * happens goes out through the battle and Hits as events and texts.
 */
#include "battle/gen2/turn/EndOfTurn.h"

#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "battle/gen2/rules/Statuses.h"

namespace kirvane::gen2 {

namespace {

// Both kinds of poisoning are cured by the same held effect.
constexpr struct {
  std::string_view id;
  const char* heldEffect;
} HELD_STATUS_CURES[] = {{Status::POISON, "HELD_HEAL_POISON"}, {Status::TOXIC, "HELD_HEAL_POISON"},
                         {Status::SLEEP, "HELD_HEAL_SLEEP"},   {Status::BURN, "HELD_HEAL_BURN"},
                         {Status::FREEZE, "HELD_HEAL_FREEZE"}, {Status::PARALYZE, "HELD_HEAL_PARALYZE"}};

}  // namespace

void EndOfTurn::run() {
  tickWeather();
  for (const Camp camp : BOTH_CAMPS) {
    // Status, seed and curse are finished for one camp before the other's turn. Each of the four
    // ticks after them covers both camps before the next begins, so changing the nesting would
    // change who faints first.
    Statuses(battle).tickStatus(battle.active(camp));
    tickSeedAndCurse(battle.active(camp));
  }
  for (const auto tick :
       {&EndOfTurn::tickWrap, &EndOfTurn::tickHeldItem, &EndOfTurn::tickFutureSight, &EndOfTurn::tickPerish})
    for (const Camp camp : BOTH_CAMPS) (this->*tick)(battle.active(camp));
  tickScreens();
  for (const Camp camp : BOTH_CAMPS) tickCounters(battle.active(camp));
}

void EndOfTurn::tickWeather() {
  const BattleFields facts = battle.fields();
  if (!facts.weather().present()) return;
  const auto* known = rowWithId(Effects::WEATHER, facts.weather().value());
  // Weather with 1 turn left ends here, so its last tick brings the end text but no sandstorm
  // damage. Weather without a row still counts down and ends, just without words.
  if (facts.weatherTurns().add(-1) <= 0) {
    battle.tell(BattleEvent::WEATHER, {{"text"_n, known ? Value(known->endText) : Value()}});
    return facts.weather().clear();
  }
  if (known) battle.say(known->turnText);
  if (!facts.weather().is(weathers::SANDSTORM)) return;
  for (const Camp camp : BOTH_CAMPS) {
    const Monster monster = battle.active(camp);
    const auto sheltered = [](const std::string& type) { return isAmong(type, {"ROCK", "GROUND", "STEEL"}); };
    // Rock, Ground and Steel types are spared, and so is one out of reach in the middle of its
    // move.
    if (monster.isFainted() || Volatile::peek(monster).vanished() ||
        std::ranges::any_of(battle.typesOf(monster), sheltered))
      continue;
    Hits(battle).hurt(monster, Effects::part(monster.maxHp(), 8),
                      Battle::monName(monster) + " is buffeted by the sandstorm!", {"ANIM_IN_SANDSTORM"});
  }
}

void EndOfTurn::tickSeedAndCurse(const Monster& monster) {
  const Volatile state = Volatile::peek(monster);
  const std::string name = Battle::monName(monster);
  Hits hits(battle);
  if (state.leechSeed() && !monster.isFainted()) {
    // No more is sapped than is left, and the foe gains just that: if an eighth is 10 but only 6
    // HP remain, the foe is healed by 6.
    const int sapped = std::min(Effects::part(monster.maxHp(), 8), monster.hp());
    hits.hurt(monster, sapped, "LEECH SEED saps " + name + "!", {"ANIM_SAP"});
    if (const Monster other = battle.foeOf(monster); !other.isFainted()) hits.heal(other, sapped);
  }
  // Asked again, because the seed may have taken the last HP just above.
  if (state.cursed() && !monster.isFainted())
    hits.hurt(monster, Effects::part(monster.maxHpOr(8), 4), name + "'s hurt by the CURSE!",
              {"ANIM_IN_NIGHTMARE", true});
}

void EndOfTurn::tickWrap(const Monster& monster) {
  const Volatile state = Volatile::peek(monster);
  // Behind a substitute the trap neither hurts nor counts down; its turns wait.
  if (!state.wrapCount().present() || monster.isFainted() || state.substitute().positive()) return;
  const std::string trap = state.wrapMove().value("the trap");
  // The tick on which the count runs out sets the monster free without hurting it.
  if (state.wrapCount().runsOut()) {
    state.endWrap();
    return battle.sayOf(monster, " was released from " + trap + "!");
  }
  Hits(battle).hurt(monster, Effects::part(monster.maxHp(), 16), Battle::monName(monster) + "'s hurt by " + trap + "!",
                    {.animMove = state.wrapMoveId().value()});
}

void EndOfTurn::tickHeldItem(const Monster& holder) {
  Monster monster = holder;
  if (monster.isFainted() || battle.itemDef(monster.item().value_or("")).absent()) return;
  const BattleStats stats(battle);
  const auto held = stats.heldEffect(monster, "residual");
  const int most = monster.maxHpOr(1);
  if (held.effect == "HELD_LEFTOVERS") {
    // Nothing is said when nothing was healed, as at full HP.
    if (Hits(battle).heal(monster, Effects::part(most, 16)) > 0)
      battle.sayOf(monster, "'s " + stats.heldItemName(monster, "item") + " restored health!");
  } else if (held.effect == "HELD_BERRY" && monster.hp() <= most / 2) {
    Hits(battle).heal(monster, held.parameter > 0 ? held.parameter : 10, "RECOVER");
    // Named before the item is taken away, since the name is looked up from what the monster
    // holds.
    battle.sayOf(monster, " ate the " + stats.heldItemName(monster, "BERRY") + "!");
    monster.item(std::nullopt);
  } else {
    cureByHeldItem(monster, held.effect);
  }
}

void EndOfTurn::cureByHeldItem(Monster monster, const std::string& effect) {
  const bool curesAll = effect == "HELD_HEAL_STATUS";
  // Kept as text up front, because both cures below remove the item and the second may still need
  // its name.
  const std::string itsItem = Battle::monName(monster) + "'s " + BattleStats(battle).heldItemName(monster, "item");
  const auto* cure = rowWithId(HELD_STATUS_CURES, monster.status().value_or(""));
  // The item is used up only if there is a status for it to cure.
  if (monster.status() && (curesAll || (cure && effect == cure->heldEffect))) {
    monster.cure();
    monster.item(std::nullopt);
    battle.tell(BattleEvent::STATUS, monster, {{"text"_n, itsItem + " cured its status!"}});
  }
  // Confusion is kept apart from the status, so an item that cures all can end both at once.
  CountSlot confusion = Volatile::peek(monster).confuseCount();
  if (confusion.present() && (curesAll || effect == "HELD_HEAL_CONFUSION")) {
    confusion.clear();
    monster.item(std::nullopt);
    battle.say(itsItem + " cured its confusion!");
  }
}

void EndOfTurn::tickFutureSight(const Monster& holder) {
  const Volatile state = Volatile::peek(holder);
  if (!state.futureSight().runsOut()) return;
  // The count sits with the user, but the blow falls on whoever is active now on the side noted,
  // even if another stood there when the move was used.
  const Monster target = battle.active(state.futureSightSide().is(wordOf(Camp::player)) ? Camp::player : Camp::enemy);
  const int damage = state.futureSightDamage().value(1);
  // Cleared before the check for fainting, so that an attack without a target leaves nothing
  // behind.
  state.futureSightDamage().clear();
  state.futureSightSide().clear();
  if (target.isFainted()) return;
  battle.sayOf(target, " took the FUTURE SIGHT attack!");
  Hits(battle).dealDamage(holder, target, damage);
}

void EndOfTurn::tickPerish(const Monster& monster) {
  CountSlot count = Volatile::peek(monster).perish();
  if (!count.present() || monster.isFainted()) return;
  if (!count.runsOut()) return battle.sayOf(monster, "'s PERISH count is " + std::to_string(count.value()) + "!");
  Monster{monster}.hp(0);
  // The HP is already 0; hurting by 0 sends the faint through Hits like other damage.
  Hits(battle).hurt(monster, 0);
}

void EndOfTurn::tickScreens() {
  // The check for a positive count comes first, so a screen that is not up is not counted down and
  // does not fall.
  const auto falls = [](CountSlot count) { return count.positive() && count.runsOut(); };
  for (const Camp camp : BOTH_CAMPS) {
    const SideScreens screens = battle.fields().screens(camp);
    const std::string whose = camp == Camp::player ? "Your" : "Enemy";
    if (falls(screens.lightScreen())) battle.say(whose + " KIRVANE's LIGHT SCREEN fell!");
    if (falls(screens.reflect())) battle.say(whose + " KIRVANE's REFLECT faded!");
    if (falls(screens.safeguard())) battle.sayOf(battle.active(camp), "'s SAFEGUARD faded!");
  }
}

void EndOfTurn::tickCounters(const Monster& monster) {
  // These come last in run, so the marks for protection, endurance and flinching last through the
  // whole end of the turn and are gone before the next one.
  const Volatile state = Volatile::of(monster);
  state.protect().clear();
  state.endure().clear();
  state.flinched().clear();
  if (state.encoreTurns().runsOut()) {
    state.endEncore();
    battle.sayOf(monster, "'s ENCORE ended!");
  }
  if (state.disabledTurns().runsOut()) {
    state.endDisable();
    battle.sayOf(monster, "'s move is no longer disabled!");
  }
}

}  // namespace kirvane::gen2
