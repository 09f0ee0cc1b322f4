#pragma once
#include "kirvane/gen2/Monster.h"
#include "map/gen2/FieldActions.h"

namespace kirvane {
class Game;
class Sequence;
}  // namespace kirvane

// What follows the pick of an item or a new move: chains of texts and screens over whatever is on the stack, which
// leave it as they found it. They work on the game's own save, and spend an item only at their end.
namespace kirvane::gen2 {

inline constexpr Name REGISTERED_ITEM{"registeredItem"};  // in the save: what SELECT uses

void useFieldItem(Game& game, const std::string& itemId);  // a machine teaches; all else is `usePartyItem`
void usePartyItem(Game& game, const std::string& itemId);

// With the questions for a monster that knows four. `onDone(learned)` comes once, and may come at once.
void learnMoveOn(Game& game, const Monster& monster, const std::string& moveId, const Value& onDone = {});
// Those questions alone. Gives the slot; nothing when the player has stopped, and then it has said no more.
std::optional<int> askWhichToForget(Sequence& then, const Monster& monster, const std::string& moveName);
bool candyWouldReplaceMove(const Table& data, const Monster& monster);

FieldActions* fieldActionsOf(const Game& game);  // null while it has no world
std::string notTheTimeText();
void tellItemUse(Game& game, const FieldActions::ItemUse& use);  // nothing for one that the world shows itself

}  // namespace kirvane::gen2
