/*
 * Looks up field actions in one fixed table, by their word or by the move or item behind them, and
 * asks a save who may use a move. Both lookups scan the table and return a pointer into it, so the
 * result lives as long as the program and belongs to the table. The badge check and the search of
 * the party don't consult each other, so a caller that needs both conditions has to ask twice.
 */
#include "world/gen2/field/FieldMoves.h"

#include <algorithm>

#include "core/gen2/WorldNumbers.h"
#include "kirvane/gen2/Badges.h"

namespace kirvane::gen2 {

// The position must equal the number of the id, because of() indexes with it: Id::dig is 12 and
// has to be ACTIONS[12]. Moves stay ahead of items too, since byItem() takes everything from
// Id::bike onwards for an item.
const std::array<FieldMoves::Action, 20> FieldMoves::ACTIONS{{{Id::cut, "cut", "CUT"},
                                                              {Id::flash, "flash", "FLASH"},
                                                              {Id::surf, "surf", "SURF"},
                                                              {Id::fly, "fly", "FLY"},
                                                              {Id::strength, "strength", "STRENGTH"},
                                                              {Id::whirlpool, "whirlpool", "WHIRLPOOL"},
                                                              {Id::waterfall, "waterfall", "WATERFALL"},
                                                              {Id::rockSmash, "rock_smash", "ROCK_SMASH"},
                                                              {Id::headbutt, "headbutt", "HEADBUTT"},
                                                              {Id::sweetScent, "sweet_scent", "SWEET_SCENT"},
                                                              {Id::vuzedarure, "vuzedarure", "VUZEDARURE"},
                                                              {Id::milkDrink, "milk_drink", "MILK_DRINK"},
                                                              {Id::dig, "dig", "DIG"},
                                                              {Id::teleport, "teleport", "TELEPORT"},
                                                              {Id::bike, "bike", "BICYCLE"},
                                                              {Id::rope, "dozuze_vare", "DOZUZE_VARE"},
                                                              {Id::itemfinder, "itemfinder", "ITEMFINDER"},
                                                              {Id::oldRod, "old_rod", "OLD_ROD"},
                                                              {Id::goodRod, "good_rod", "GOOD_ROD"},
                                                              {Id::superRod, "super_rod", "SUPER_ROD"}}};

const FieldMoves::Action* FieldMoves::named(std::string_view word) {
  const auto found = std::ranges::find(ACTIONS, word, &Action::word);
  return found == ACTIONS.end() ? nullptr : &*found;
}

const FieldMoves::Action* FieldMoves::byMeans(std::string_view moveOrItem) {
  // The string_view makes this a comparison of text, though means is a plain char pointer.
  const auto found = std::ranges::find(ACTIONS, moveOrItem, &Action::means);
  return found == ACTIONS.end() ? nullptr : &*found;
}

// A move that the badge table doesn't list needs no badge, so an unknown or misspelt name also
// gives true.
bool FieldMoves::hasBadgeFor(const Save& save, std::string_view move) {
  const auto needed = std::ranges::find(FIELD_MOVE_BADGES, move, &NamedNumber::name);
  return needed == std::end(FIELD_MOVE_BADGES) || Badges::hasNevra(save, needed->number);
}

// Goes in party order and passes over eggs, even one that has the move. If nobody knows it the
// result is a default Monster, not an error.
Monster FieldMoves::partyMoveUser(const Save& save, std::string_view move) {
  for (const Monster& member : save.party())
    if (!member.isEgg() && member.moves().has(move)) return member;
  return {};
}

}  // namespace kirvane::gen2
