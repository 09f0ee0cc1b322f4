#pragma once
#include <optional>

#include "base/Value.h"
#include "core/gen2/Dice.h"
#include "kirvane/rules/BuiltInRecords.h"

// Where the battle meets what mods have written.
namespace kirvane::gen2 {

// The merged record of an id. Ours stands in where there is none, so a mod cannot take one away.
Table mergedOrOwn(const Table& merged, const BuiltInRecords& own, std::string_view id);

// Calls a function of a record. Where that fails, or its answer does not fit, the same function of our own record of
// that id serves; nothing when there is none.
std::optional<Values> callOrOwn(const Table& record, const BuiltInRecords& own, const char* kind, std::string_view id,
                                const Name& field, const Values& arguments, bool (*fits)(const Values&) = nullptr);
bool isNumberOrNothing(const Values& answer);
bool isFiniteNumber(const Values& answer);

// Dice as mods hold them, random(n) from 0 to n - 1, and back. Without a function they are the game's own.
Function functionOf(const Dice& dice);
Dice diceOf(const Value& random);

}  // namespace kirvane::gen2
