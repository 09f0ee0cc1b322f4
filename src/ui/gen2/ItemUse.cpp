/*
 * Runs the questions, texts and screens that follow when an item is used or a move is learned. A
 * field item takes the machine path or the party path; both push the party list, and a pick there
 * starts a Sequence that applies the item to the chosen monster. The Sequence waits on each pushed
 * screen through a callback, and since those screens do not pop themselves, the code here pops
 * them after the wait. Machines and candies teach through learnMoveOn, the same entry that outside
 * callers have, so a mod that replaces it is heeded in each case.
 */
#include "ui/gen2/ItemUse.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/ItemEffects.h"
#include "kirvane/gen2/Mon.h"
#include "map/gen2/Context.h"
#include "map/gen2/Overworld.h"
#include "ui/Screens.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

namespace {

constexpr const char* LEARNING_FANFARE = "Sfx_DexFanfare5079";
constexpr std::string_view HM_MOVES[] = {"CUT", "FLY", "SURF", "STRENGTH", "FLASH", "WATERFALL", "WHIRLPOOL"};

// Its slot; nothing when the player backs out.
std::optional<int> pickMoveOf(Sequence& then, const Monster& monster) {
  Game& game = then.game();
  const Value slot = then.await([&](const Function& done) {
    const Table options = Table::make({{"mon"_n, monster}, {"moves"_n, game.data().get("moves"_n)}});
    Screens::push(game, "Gen2MoveDeleter", {with(options, {{"onChoose"_n, done}, {"onCancel"_n, done}})});
  })[0];
  game.stack().pop();
  // A choice and a cancel come through the same callback, so they are told apart by the value: one
  // that finds no move in the monster's list counts as backing out.
  return monster.moves().get(slot).absent() ? std::nullopt : std::optional(slot.integer());
}

std::optional<int> pickMoveToForget(Sequence& then, const Monster& monster) {
  // Waits only until the text has been shown, not until it is dismissed, so that the question
  // stays in view beneath the move list. The pop at the end of this function takes it off.
  then.await([&](const Function& shown) {
    TextBox::show(then.game(), Strings::get("Which move should\nbe forgotten?"), {},
                  Table::make({{"stay"_n, Table::make({{"onShown"_n, shown}})}}));
  });
  std::optional<int> slot;
  // An HM move brings a refusal and then the list again; backing out ends the loop with an empty
  // slot. The slot is read only after the first condition has found one there.
  while ((slot = pickMoveOf(then, monster)) && std::ranges::count(HM_MOVES, monster.moves().idAt(*slot)))
    then.say(Strings::get("HM moves can't be\nforgotten now."));
  then.game().stack().pop();
  return slot;
}

// Gives true only when the monster has the move as a result of this call. A move it already knew
// and a player who declined both give false, so callers cannot tell the two apart.
bool teach(Sequence& then, Monster monster, const std::string& moveId) {
  const Data data(then.game().data());
  const std::string name = Mon::displayName(monster), move = data.moveName(moveId);
  const Mon::Learning learning = Mon::learnMove(monster, moveId, then.game().data());
  if (learning.outcome == Mon::Learning::Outcome::known) return false;
  if (learning.outcome == Mon::Learning::Outcome::learned) {
    then.sayWithJingle(Strings::get("%s learned\n%s!", name, move), LEARNING_FANFARE);
    return true;
  }
  // Reached only when the move was neither known nor learned at once, which is the case of a full
  // list. The entry made by learnMove is kept until the player has named a slot for it.
  const auto slot = askWhichToForget(then, monster, move);
  if (!slot) {
    then.say(Strings::get("%s\ndid not learn\v%s.", name, move));
    return false;
  }
  // Has to be read before the slot is overwritten, since the closing text names both the old move
  // and the new one.
  const std::string old = data.moveName(monster.moves().idAt(*slot));
  monster.moves().set(*slot, learning.entry);
  Mon::tellMoveLearned(monster, moveId);
  then.sayWithJingle(Strings::get("1, 2 and… Poof!\f%s forgot\n%s.\fAnd…\f%s learned\n%s!", name, old, name, move),
                     LEARNING_FANFARE);
  return true;
}

// Goes through learnMoveOn and not straight to teach, so that a mod's version is used here too.
// Such a version must call `done` itself, or the waiting sequence does not go on.
bool awaitLearning(Sequence& then, const Monster& monster, const std::string& moveId) {
  return then.await([&](const Function& done) { learnMoveOn(then.game(), monster, moveId, done); })[0].truthy();
}

// Each pick begins a sequence of its own, which takes the list off the stack when it is done with it.
void pickMonsterFor(Game& game, const Table& options, std::function<void(Sequence&, Monster)> use) {
  // Bound to the game's face, from which the Game is looked up again when the pick comes, so no
  // reference to it is kept in the callback. If it is not found, or no monster is given, nothing
  // happens.
  const Function picked = boundTo(game.face(), [use = std::move(use)](const Values& given) {
    const Monster monster(given[2]);
    if (Game* live = objectOf<Game>(given[0]); live && !monster.absent())
      Sequence::run(*live, [use, monster](Sequence& then) { use(then, monster); });
    return Values{};
  });
  // No sequence has begun when the player cancels, so the list is popped right here.
  const Function cancelled = boundTo(game.stack().face(), [](const Values& given) {
    if (auto* stack = objectOf<StateStack>(given[0])) stack->pop();
    return Values{};
  });
  Screens::push(game, "Gen2PartyMenu", {with(options, {{"onChoose"_n, picked}, {"onCancel"_n, cancelled}})});
}

void useMachine(Sequence& then, Monster monster, const std::string& itemId, const std::string& moveId) {
  const Context context(then.game());
  const std::string name = Mon::displayName(monster), move = context.data().moveName(moveId);
  // The list goes before any of the checks, so each refusal below can simply say its text and
  // return.
  context.stack().pop();
  if (monster.isEgg()) return then.say(Strings::get(ItemEffects::TEXT_CANT_USE_ON_EGG));
  if (!isListed(monster.speciesIn(then.game().data()).machineMoves(), moveId))
    return then.say(Strings::get("%s can't learn %s!", name, move));
  if (monster.moves().has(moveId)) return then.say(Strings::get("%s already knows %s!", name, move));
  // The order of the two conditions matters: the learning runs for HMs as well, and only then does
  // the prefix stop them. An HM is therefore not used up, and brings no change of happiness; nor
  // does a machine whose move was declined.
  if (!awaitLearning(then, monster, moveId) || itemId.starts_with("HM_")) return;
  Happiness::change(monster, Happiness::LEARNMOVE);
  context.consumeItem(itemId);
}

bool showEvolution(Sequence& then, const Monster& monster, const EvolutionRow& row, bool force) {
  const Save save = Context(then.game()).save();
  // Searches from the last member down and settles on 1 without comparing it. In a party of three
  // it compares 3, then 2, and otherwise gives 1; an empty party gives 0.
  int index = save.party().length();
  while (index > 1 && !save.party().at(index).is(monster)) index--;
  const Table outcome(then.await([&](const Function& done) {
    const Table options = Table::make({{"mon"_n, monster}, {"entry"_n, row}, {"index"_n, index}, {"force"_n, force}});
    Screens::push(then.game(), "Gen2EvolutionAnim",
                  {with(options, {{"party"_n, save.party()}, {"save"_n, save}, {"onDone"_n, done}})});
  })[0]);
  then.game().stack().pop();
  return outcome.get("evolved"_n).truthy();
}

void followCandy(Sequence& then, const Monster& monster, const ItemUseResult& result) {
  // One move at a time, each with its own questions, and the evolution is looked up only when all
  // are settled. The candy has been spent by then, so the result of the evolution is not asked
  // for.
  for (const Value& move : result.learned()) awaitLearning(then, monster, move.text());
  const EvolutionContext now{.timeOfDay = daytimeWord(Clock::daytime(then.game().save()))};
  if (const auto match = Evolution::checkMon(then.game().data(), monster, now))
    showEvolution(then, monster, match->entry, false);
}

void useOnMember(Sequence& then, const Monster& monster, const std::string& itemId, const std::string& action) {
  const Context context(then.game());
  const Table data = then.game().data();
  std::optional<int> slot;
  // Only a PP item that restores a single move needs a slot. The party list is still on the stack
  // here, so backing out of the move list returns the player to it with nothing spent.
  if (action == ItemEffects::PP && !ItemEffects::restoresEveryMove(itemId) && !monster.isEgg())
    if (!(slot = pickMoveOf(then, monster))) return;
  context.stack().pop();
  const ItemUseResult result = action == ItemEffects::PP ? ItemEffects::usePpItem(itemId, monster, slot, data)
                                                         : ItemEffects::useOnMon(itemId, monster, data);
  const std::string text = result.text().value_or("");
  if (!result.used()) return then.say(text);
  if (action == ItemEffects::STONE) {
    // A stone is spent only if the animation reports that the monster evolved. The other items
    // have taken effect by this point and are spent before their text.
    if (showEvolution(then, monster, result.evolution(), true)) context.consumeItem(itemId);
    return;
  }
  context.consumeItem(itemId);
  if (action != ItemEffects::CANDY) return then.say(text);
  result.sfx() ? then.sayWithJingle(text, *result.sfx()) : then.say(text);
  followCandy(then, monster, result);
}

}  // namespace

std::optional<int> askWhichToForget(Sequence& then, const Monster& monster, const std::string& moveName) {
  const std::string name = Mon::displayName(monster);
  const std::string question =
      Strings::get("%s is\ntrying to learn\v%s.\fBut %s\ncan't learn more\vthan four moves.", name, moveName, name) +
      Strings::get("\fDelete an older\nmove to make room\vfor %s?", moveName);
  // Declining the question and backing out of the move list both lead to the second question. A no
  // to that starts again from the top, so the loop ends only with a slot or with a yes to
  // stopping.
  do {
    if (const auto slot = then.ask(question) ? pickMoveToForget(then, monster) : std::nullopt) return slot;
  } while (!then.ask(Strings::get("Stop learning\n%s?", moveName)));
  return std::nullopt;
}

void learnMoveOn(Game& game, const Monster& monster, const std::string& moveId, const Value& onDone) {
  if (game.byMod("learnMoveOn"_n, monster, moveId, onDone)) return;
  // The values are captured by copy because the sequence may still be waiting for the player after
  // this function has returned.
  Sequence::run(game, [monster, moveId, onDone = Function(onDone)](Sequence& then) {
    // An absent monster counts as not having learned, so a caller that waits for `onDone` still
    // gets its answer.
    const bool learned = !monster.absent() && teach(then, monster, moveId);
    if (!onDone.absent()) onDone({learned});
  });
}

void useFieldItem(Game& game, const std::string& itemId) {
  if (game.byMod("useFieldItem"_n, itemId)) return;
  const std::string move = Data(game.data()).items().table(Value(itemId)).get("teaches"_n).text();
  if (move.empty()) return usePartyItem(game, itemId);
  // The label that the party list shows beside a monster. A move that it already knows still reads
  // as able; useMachine turns that down after the pick.
  const Function ability([data = game.data(), move](const Values& given) {
    const Monster monster(given[0]);
    const bool able = !monster.isEgg() && isListed(monster.speciesIn(data).machineMoves(), move);
    return Values{Strings::get(able ? "ABLE" : "NOT ABLE")};
  });
  pickMonsterFor(game, Table::make({{"prompt"_n, "choose"}, {"note"_n, ability}}),
                 [itemId, move](Sequence& then, Monster monster) { useMachine(then, monster, itemId, move); });
}

void usePartyItem(Game& game, const std::string& itemId) {
  if (game.byMod("usePartyItem"_n, itemId)) return;
  const auto action = ItemEffects::partyAction(itemId, game.data());
  // An item without a party action ends here in silence, before the party is looked at.
  if (!action) return;
  if (Context(game).save().party().length() == 0)
    return void(TextBox::show(game, Strings::get("You don't have a\n#MON!")));
  pickMonsterFor(game, Table::make({{"prompt"_n, "useItem"}}),
                 [itemId, action](Sequence& then, Monster monster) { useOnMember(then, monster, itemId, *action); });
}

// Asks about the next level only. A monster at level 15 with a full list gives true if its species
// has a move at 16 that it does not know yet; with a free slot the answer is false, as nothing
// needs to go.
bool candyWouldReplaceMove(const Table& data, const Monster& monster) {
  const auto isNew = [&](const std::string& move) { return !monster.moves().has(move); };
  return monster.moves().length() >= MoveList::MAX &&
         std::ranges::any_of(monster.speciesIn(data).movesAt(monster.level() + 1), isNew);
}

FieldActions* fieldActionsOf(const Game& game) {
  const Overworld* world = objectOf<Overworld>(game.face().get("world"_n));
  return world ? world->fieldActions() : nullptr;
}

std::string notTheTimeText() {
  return Strings::get("TOBRIN: {PLAYER}!\nThis isn't the\vtime to use that!");
}

void tellItemUse(Game& game, const FieldActions::ItemUse& use) {
  using Use = FieldActions::ItemUse;
  if (use.outcome == Use::NOT_REGISTERED)
    TextBox::show(game, Strings::get("An item in your\nPACK may be\fregistered for use\non SELECT Button."));
  else if (use.outcome == Use::CANT_USE || use.outcome == Use::NOWHERE)
    TextBox::show(game, notTheTimeText());
  else if (use.outcome == Use::REPEL_ACTIVE)
    TextBox::show(game, Strings::get("The REPEL from\nbefore has not\vworn off yet."));
  else if (use.outcome == Use::REPEL_USED)
    TextBox::show(game, Strings::get("{PLAYER} used the\n%s.", Data(game.data()).itemName(use.item)));
  else if (use.outcome == Use::TROPHY_SENT)
    TextBox::show(game, Strings::get("There was a trophy\ninside!\fThe trophy was\nsent home."), {},
                  TextBox::soundOpts(game, LEARNING_FANFARE));
}

}  // namespace kirvane::gen2
