/*
 * Gets one decision for the player's side and hands it to the rules. It comes from the menu, from
 * a mod, from a move the monster is locked into, or from the lesson's recorded buttons. A turn is
 * worked out at once and its events are queued for the screen to show afterwards. Items take
 * effect while the pack is open, but what has to be seen in the battle is kept in afterPack_ until
 * the pack has closed.
 */
#include "battle/gen2/screen/Commands.h"

#include "battle/gen2/screen/Entrances.h"
#include "battle/gen2/screen/EventShow.h"
#include "battle/gen2/screen/Throws.h"
#include "battle/gen2/turn/Escape.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/ItemsInBattle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Switching.h"
#include "battle/gen2/turn/Turn.h"
#include "kirvane/gen2/ItemEffects.h"
#include "systems/gen2/BugContest.h"
#include "systems/gen2/CatchTutorial.h"

namespace kirvane::gen2 {

namespace {

constexpr const char* ESCAPE_DOLL = "VOSK_DOLL";
constexpr const char* NOT_IN_THIS_BATTLE = Strings::source("This isn't the\ntime to use that!");

}  // namespace

void Commands::takeOne() {
  using Choice = BattleMenu::Choice;
  // Has to come first: a lesson's party may be empty, and the check below would then ask for a
  // replacement.
  if (screen.setting().tutorial()) return demonstrate();
  if (!Battle::canFight(battle.player())) {
    screen.openParty(true);
    // Normally openParty has decided already. The wait is for a mod that shows its own list, and
    // it also ends if the monster is no longer fainted.
    if (!screen.menu.decided()) screen.until([&] { return screen.menu.decided() || !battle.player().isFainted(); });
    if (screen.menu.take()) replace();
    return;
  }
  // A locked monster gets no menu; its move is the turn.
  if (const std::string locked = MoveLocks::lockedInMove(battle.player()); !locked.empty())
    return takeTurn(BattleAction::attack(locked));
  // The rest after a great blow is not to be spent on anything else.
  if (const Volatile state = Volatile::peek(battle.player()); state.recharge())
    return takeTurn(BattleAction::attack(state.lastMove().value(knownMoves::STRUGGLE)));

  std::optional<Choice> choice = awaitChoice(false);
  // After a refusal the menu opens again at the moves, so the player can pick another one straight
  // away.
  for (; choice && choice->kind == Choice::refusal; choice = awaitChoice(true)) screen.say(choice->text);
  if (!choice) return;
  if (choice->kind == Choice::pack) return usePack();
  if (choice->kind == Choice::move) return takeTurn(BattleAction::attack(choice->text));
  if (choice->kind == Choice::run) return takeTurn(BattleAction::run());
  // Only the two kinds that change the fighter are left: a wanted switch costs the turn, a
  // replacement does not.
  choice->kind == Choice::party ? switchOut() : replace();
}

// None when a mod has something shown meanwhile, or has ended the battle.
std::optional<BattleMenu::Choice> Commands::awaitChoice(bool atMoves) {
  // A decision made before the menu opened, such as a mod's, is taken without showing it.
  if (screen.menu.decided()) return screen.menu.take();
  if (!screen.setting().tutorial()) screen.hush();
  screen.menu.open(atMoves);
  screen.until([&] {
    screen.menu.step();
    return screen.menu.decided() || !screen.events.empty() || battle.over();
  });
  // Closed however the wait ended. If events or the battle's end broke it off, there is no
  // decision to take and the caller gets none.
  screen.menu.close();
  return screen.menu.take();
}

// The recorded buttons come all at once, so each menu is left standing for the player to see what was done. Whatever
// they choose, the ball is thrown.
void Commands::demonstrate() {
  constexpr int LOOK = 40;
  AutoInput& streams = screen.context().autoInput();
  screen.menu.open(false);
  screen.pause(LOOK);
  CatchTutorial::rearm(streams, CatchTutorial::MENU_STREAM, true);
  if (!awaitChoice(false)) return;
  // awaitChoice has closed the menu, so it is opened once more to let the choice be seen.
  screen.menu.open(false);
  screen.pause(LOOK);
  screen.menu.close();

  CatchTutorial::rearm(streams, CatchTutorial::PACK_STREAM, true);
  const Table pack = Table::make({{"pickOnly"_n, true}, {"save"_n, CatchTutorial::demonstratorSave()}});
  screen.then().browse("Gen2PackMenu", pack, [&](const Values&) {
    const std::string owner = CatchTutorial::DEMONSTRATOR_NAME, ball = screen.data().itemName(CatchTutorial::BALL);
    screen.then().sequence().say(Strings::get("%s took out\na %s.", owner, ball),
                                 Table::make({{"auto"_n, Table::make({{"delay"_n, LOOK}})}}));
    // False ends the browsing after a single pick.
    return false;
  });
  Throws(screen).throwBall(CatchTutorial::BALL);
}

void Commands::takeTurn(const BattleAction& action) {
  // The rules play the whole turn here, before any of it is shown.
  screen.queue(Turn(battle).takeTurn(action));
}

// The order decides which reason is given: a fainted monster that is still out is refused for
// having fainted, not for being out. The lock on switching holds back only a wanted switch.
std::string Commands::whyNotToSend(int slot, Switch kind) const {
  const Monster picked = battle.party().at(slot);
  if (picked.isEgg()) return Strings::get("An EGG can't\nbattle!");
  if (picked.isFainted()) return Strings::get("There's no will\nto battle!");
  if (picked.is(battle.player())) return Strings::get("%s\nis already out.", Battle::monName(picked));
  if (kind == Switch::wanted && Switching(battle).switchLocked())
    return Strings::get("%s\ncan't come back!", Battle::monName(battle.player()));
  return "";
}

std::optional<int> Commands::pickFighter(Switch kind) {
  const Table options = Table::make({{"party"_n, battle.party()},
                                     {"prompt"_n, kind == Switch::wanted ? "choose" : "which"},
                                     {"battleSubmenu"_n, kind == Switch::wanted}});
  std::optional<int> slot;
  screen.hush();
  screen.then().browse("Gen2PartyMenu", options, [&](const Values& picked) {
    const std::string refusal = whyNotToSend(picked[0].integer(), kind);
    if (refusal.empty()) slot = picked[0].integer();
    screen.then().say(refusal);
    // Browsing goes on until a pick is accepted. If the player leaves the list instead, the slot
    // stays empty and the caller gets none.
    return !slot;
  });
  return slot;
}

void Commands::sayComeBack() {
  screen.announce(Strings::get("%s,\ncome back!", stage.sides.player.box.name));
  Entrances(screen).callBack(Camp::player);
}

void Commands::switchOut() {
  const auto slot = pickFighter(Switch::wanted);
  if (!slot) return;
  // Shown before the turn is worked out, while the box still has the name of the monster that
  // leaves.
  sayComeBack();
  takeTurn(BattleAction::switchTo(*slot));
}

// There is no way out of the list but to pick.
void Commands::replace() {
  std::optional<int> slot;
  for (int asked = 1; !slot && !battle.bench(Camp::player).empty(); asked++) {
    slot = pickFighter(Switch::forced);
    if (asked % 100 == 0) screen.pause(1);  // a mod's list may refuse at once, and would for ever
  }
  if (slot) Switching(battle).switchTo(*slot);
  // With no faint resolved and nobody healthy left, the battle is lost. Otherwise the screen would
  // keep asking for a replacement that does not exist.
  if (!Faints(battle).resolveFaints() && !Battle::firstHealthy(battle.party())) battle.endBattle(battleOutcome::LOSE);
}

void Commands::usePack() {
  if (screen.setting().contest()) return Throws(screen).throwBall(BugContest::BALL);
  if (battle.fields().inBattleTowerBattle()) return screen.say(Strings::get("Items can't be\nused here."));
  screen.hush();
  const Table options = Table::make({{"battle"_n, true}});
  // The pack stays open as long as useItem returns false, so each refusal leads back to it.
  screen.then().browse("Gen2PackMenu", options, [&](const Values& picked) { return !useItem(picked[0].text()); });
  // Empty when the pack was left without a choice or the item ended the battle itself.
  if (afterPack_) afterPack_();
}

bool Commands::refuse(const std::string& text) {
  screen.then().say(text);
  // The false is passed on by useItem, so that the item is kept and the pack stays open.
  return false;
}

bool Commands::useItem(const std::string& item) {
  if (battle.itemDef(item).get("pocket"_n).text() == "BALL") {
    if (const std::string refusal = Throws(screen).whyNot(); !refusal.empty()) return refuse(refusal);
    afterPack_ = [this, item] { Throws(screen).throwBall(item); };
  } else if (item == ESCAPE_DOLL) {
    // The doll works only in a wild battle that can be fled. It ends the battle here and leaves
    // nothing to do after the pack.
    if (!battle.wild() || Escape(battle).noEscapeBattleType()) return refuse(Strings::get(NOT_IN_THIS_BATTLE));
    battle.tell(BattleEvent::RUN, {{"text"_n, Strings::get("Got away safely!")}});
    battle.endBattle(battleOutcome::RUN);
  } else if (const Result<void> used = ItemsInBattle(battle).useBattleItem(item)) {
    // The item has already done its work at this point; what waits is the foe's part of the turn.
    afterPack_ = [this, item] { takeTurn(BattleAction::usedItem(item)); };
  } else if (used.message() == ItemsInBattle::NO_EFFECT) {
    return refuse(Strings::get(ItemEffects::TEXT_NO_EFFECT));
  } else if (!useOnParty(item)) {
    return false;
  }
  // Reached only when the use was accepted, so a refused item is not spent. A ball is used up
  // before it is thrown.
  screen.context().consumeItem(item);
  return true;
}

bool Commands::useOnParty(const std::string& item) {
  const Table data = battle.data();
  const std::string action = ItemEffects::partyAction(item, data).value_or("");
  if (action.empty() || isAmong(action, {ItemEffects::CANDY, ItemEffects::VITAMIN, ItemEffects::STONE}))
    return refuse(Strings::get(NOT_IN_THIS_BATTLE));

  const Table whom = Table::make({{"party"_n, battle.party()}, {"prompt"_n, "useItem"}});
  const Monster target = battle.party().at(screen.then().visit("Gen2PartyMenu", whom)[0].integer());
  if (target.absent()) return false;
  std::optional<int> slot;
  // Only an item that restores a single move needs to know which one. An egg skips the question
  // and is left to the item's own answer.
  if (action == ItemEffects::PP && !target.isEgg() && !ItemEffects::restoresEveryMove(item)) {
    const Table which = Table::make({{"mon"_n, target}, {"moves"_n, screen.data().moves()}});
    slot = screen.then().visit("Gen2MoveDeleter", which)[0].integer();
    if (slot == 0) return false;
  }
  const ItemUseResult result = action == ItemEffects::PP ? ItemEffects::usePpItem(item, target, slot, data)
                                                         : ItemEffects::useOnMon(item, target, data);
  CountSlot confusion = Volatile::peek(target).confuseCount();
  // Confusion is kept apart from the status. A confused fighter with full HP and no ailment gets
  // nothing from the item itself, yet the use counts because it clears its head.
  const bool clearsHead = confusion.present() && target.is(battle.player()) && ItemEffects::curesEveryAilment(item);
  if (!result.used() && !clearsHead) return refuse(result.text().value_or(Strings::get(ItemEffects::TEXT_NO_EFFECT)));
  if (clearsHead) confusion.clear();
  const std::string text =
      result.used() ? result.text().value_or("") : Strings::get("%s's\nconfused no more!", Battle::monName(target));

  // The target and text are copied, since this runs after the method has returned.
  afterPack_ = [this, item, target, text] {
    screen.playSound("Sfx_HealHp");
    // Goes before catchUp, which would set the bar to its new value at once and leave nothing to
    // move.
    if (target.is(battle.player())) EventShow(screen).moveHpTo(Camp::player, target.hp());
    stage.catchUp(Camp::player);
    screen.say(text);
    takeTurn(BattleAction::usedItem(item));
  };
  return true;
}

}  // namespace kirvane::gen2
