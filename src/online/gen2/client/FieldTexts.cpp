/*
 * Picks the sentence that the player reads after a field action, a pickup or an intent that can't
 * be carried out. The tables pair a key with a line, and lineFor searches them and falls back to a
 * line that its caller names, so a key without a row needs no handling of its own. The public
 * functions choose the line first and pass it through Strings::get last, which is why the tables
 * and branches deal in source lines alone. Nothing is kept between calls.
 */
#include "online/gen2/client/FieldTexts.h"

#include "core/Strings.h"
#include "online/gen2/protocol/SharedItems.h"

namespace kirvane::gen2::wire {

namespace {

using Line = const char*;
// One row of a table, in spite of the plural.
template <class Key>
using Lines = std::pair<Key, Line>;

// The size is deduced from the array, so a table can grow without a count to keep in step. The
// search is linear and the first row with the key wins, so a second row for the same key would
// never be read.
template <class Key, size_t SIZE>
Line lineFor(const Lines<Key> (&lines)[SIZE], const Key& key, Line otherwise) {
  const auto* found = std::ranges::find(lines, key, &Lines<Key>::first);
  return found == std::end(lines) ? otherwise : found->second;
}

// The bike has no row, because outcomeText answers it before it looks here.
constexpr Lines<FieldAction> DONE[] = {
    {FieldAction::cut, Strings::source("CUT CLEARED THE WAY.")},
    {FieldAction::flash, Strings::source("FLASH LIT THE AREA.")},
    {FieldAction::surf, Strings::source("SURF IS ACTIVE.")},
    {FieldAction::fly, Strings::source("FLEW TO THE DESTINATION.")},
    {FieldAction::strength, Strings::source("STRENGTH IS ACTIVE.")},
    {FieldAction::whirlpool, Strings::source("THE WHIRLPOOL WAS CLEARED.")},
    {FieldAction::waterfall, Strings::source("WATERFALL IS ACTIVE.")},
    {FieldAction::rockSmash, Strings::source("THE ROCK WAS SMASHED.")},
    {FieldAction::headbutt, Strings::source("THE TREE SHOOK.")},
    {FieldAction::sweetScent, Strings::source("SWEET SCENT SPREAD THROUGH THE AIR.")},
    {FieldAction::vuzedarure, Strings::source("HP WAS SHARED.")},
    {FieldAction::milkDrink, Strings::source("HP WAS SHARED.")},
    {FieldAction::dig, Strings::source("RETURNED TO THE ENTRANCE.")},
    {FieldAction::teleport, Strings::source("RETURNED TO THE LAST HEAL POINT.")},
    {FieldAction::rope, Strings::source("USED AN ESCAPE ROPE.")}};

// The keys are compared as whole texts, case included. A reason without a row gets the general
// line that outcomeText passes.
constexpr Lines<std::string_view> REFUSED[] = {
    {"busy", Strings::source("YOU CANNOT USE THAT RIGHT NOW.")},
    {"stale_epoch", Strings::source("THE FIELD CHANGED.\nPLEASE TRY AGAIN.")},
    {"stale_revision", Strings::source("THE FIELD CHANGED.\nPLEASE TRY AGAIN.")},
    {"stale_map", Strings::source("THE MAP CHANGED.\nPLEASE TRY AGAIN.")},
    {"move_unavailable", Strings::source("THAT MOVE IS NOT AVAILABLE.")},
    {"invalid_state", Strings::source("YOU CANNOT USE THAT HERE.")},
    {"no_target", Strings::source("THERE IS NOTHING TO USE IT ON.")},
    {"blocked", Strings::source("THE WAY IS BLOCKED.")},
    {"persistence_failed", Strings::source("THE FIELD ACTION COULD NOT BE SAVED.")},
    {"item_unavailable", Strings::source("THE REQUIRED ITEM IS NOT AVAILABLE.")},
    {"destination_unavailable", Strings::source("THAT DESTINATION IS NOT AVAILABLE.")}};

using Reason = FieldIntent::Reason;
constexpr Lines<Reason> IMPOSSIBLE[] = {
    {Reason::badgeRequired, Strings::source("THE REQUIRED BADGE IS MISSING.")},
    {Reason::invalidState, Strings::source("YOU CANNOT USE THAT HERE.")},
    {Reason::noTarget, Strings::source("THERE IS NOTHING TO USE IT ON.")},
    {Reason::blocked, Strings::source("THE WAY IS BLOCKED.")},
    {Reason::itemRequired, Strings::source("THE REQUIRED ITEM IS NOT AVAILABLE.")},
    {Reason::destinationRequired, Strings::source("THAT DESTINATION IS NOT AVAILABLE.")}};

using LootReason = FieldLoot::Reason;
// The fallback for a pickup that failed for a reason without a row in LEFT_BEHIND.
constexpr Line NOT_SAVED = Strings::source("THE ITEM COULD NOT\nBE SAVED.\fPLEASE TRY AGAIN.");
constexpr Lines<LootReason> LEFT_BEHIND[] = {
    {LootReason::inventoryFull, Strings::source("THE PACK IS FULL.\fTHE ITEM WAS LEFT\nWHERE IT WAS.")},
    {LootReason::alreadyCollected, Strings::source("THERE IS NOTHING HERE.")},
    {LootReason::alreadyPicked, Strings::source("THERE IS NOTHING HERE.")},
    {LootReason::authorityLost, Strings::source("THE ITEM COULD NOT\nBE CLAIMED.\fPLEASE TRY AGAIN.")}};

// The order of the tests matters: a refusal is settled first, then the outcomes that need a line
// of their own, and DONE comes last. An applied surf thus runs through to "SURF IS ACTIVE.".
Line outcomeText(const FieldResult& result, TravelMode now) {
  using enum FieldResult::Outcome;
  // The key type is spelled out so that the reason converts to it instead of taking part in the
  // deduction.
  if (!result.applied())
    return lineFor<std::string_view>(REFUSED, result.reason, Strings::source("THE FIELD ACTION COULD NOT BE USED."));
  // The action is the same for getting on and off, so only the mode it has led to tells which line
  // is right.
  if (result.action == FieldAction::bike)
    return now == TravelMode::bike ? Strings::source("BICYCLE MODE ACTIVE.") : Strings::source("BICYCLE PUT AWAY.");
  // These outcomes also count as applied. Below DONE they would be hidden by the action's own
  // line: a headbutt that found nothing would read "THE TREE SHOOK.".
  if (result.outcome == nothingFound) return Strings::source("LOOKS LIKE THERE'S\nNOTHING HERE.");
  if (result.outcome == itemNearby) return Strings::source("THE FINDER REACTS!\nAN ITEM IS NEAR.");
  if (result.outcome == noBite) return Strings::source("NOT EVEN A NIBBLE!");
  constexpr Line APPLIED = Strings::source("FIELD ACTION APPLIED.");
  return result.action ? lineFor(DONE, *result.action, APPLIED) : APPLIED;
}

}  // namespace

std::string fieldText(const FieldResult& result, TravelMode now) {
  return Strings::get(outcomeText(result, now));
}

std::string lootText(const FieldLoot& loot) {
  if (loot.reason != LootReason::applied) return Strings::get(lineFor(LEFT_BEHIND, loot.reason, NOT_SAVED));
  // An item that the list doesn't have is shown by its key, so the pickup is still reported.
  const SharedItem* item = SharedItems::all().find(loot.itemKey);
  return Strings::get("YOU FOUND\n%s!\fIT WAS PUT IN\nTHE PACK.", item ? item->displayName : loot.itemKey);
}

std::string refusalText(FieldIntent::Reason reason) {
  return Strings::get(lineFor(IMPOSSIBLE, reason, ""));
}

}  // namespace kirvane::gen2::wire
