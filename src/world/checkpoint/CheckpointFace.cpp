/*
 * Wraps the five checkpoint operations as functions that mods can call, and turns their answers
 * into lists of values. A refusal becomes a leading false or absent value followed by its code and
 * message, except for inspect, which puts them into its table.
 */
#include "core/Game.h"
#include "world/checkpoint/Checkpoint.h"

namespace kirvane {

namespace {

// Mods call these as methods, with the game and then the record.
Function forwarder(Values (*operation)(Game*, const Value& record)) {
  // The first value given is the table that the method was called on, so the game is at 1 and the
  // record at 2. Anything but a game arrives as null, which the operations answer with a refusal.
  return Function([operation](const Values& given) { return operation(objectOf<Game>(given[1]), given[2]); });
}

Values outcome(const std::optional<Refusal>& refusal) {
  return refusal ? Values{false, refusal->code, refusal->message} : Values{true};
}

// Both abilities come from the same refusal, so they always agree.
Values inspectForMod(Game* game, const Value&) {
  const auto [kind, refusal] = Checkpoint::inspect(game);
  return {Table::make({{"canCapture"_n, !refusal},
                       {"canRestore"_n, !refusal},
                       {"kind"_n, kind},
                       {"reason"_n, refusal ? Value(refusal->code) : Value()},
                       {"message"_n, refusal ? Value(refusal->message) : Value()}})};
}

Values captureForMod(Game* game, const Value&) {
  const auto captured = Checkpoint::capture(game);
  if (const auto* refusal = std::get_if<Refusal>(&captured)) return {Value(), refusal->code, refusal->message};
  return {std::get<Table>(captured)};
}

// A save that already exists counts as success: the mod gets true, with "already_exists" as a
// second value to tell the cases apart.
Values ensureNormalSaveForMod(Game* game, const Value& record) {
  const auto answer = Checkpoint::ensureNormalSave(game, record);
  if (const auto* refusal = std::get_if<Refusal>(&answer)) return outcome(*refusal);
  const bool written = std::get<Checkpoint::NormalSave>(answer) == Checkpoint::NormalSave::written;
  return written ? Values{true} : Values{true, "already_exists"};
}

}  // namespace

Table Checkpoint::face() {
  return Table::make(
      {{"inspect"_n, forwarder(inspectForMod)},
       {"capture"_n, forwarder(captureForMod)},
       {"restore"_n, forwarder([](Game* game, const Value& record) { return outcome(restore(game, record)); })},
       {"resume"_n, forwarder([](Game* game, const Value& record) { return outcome(resume(game, record)); })},
       {"ensureNormalSave"_n, forwarder(ensureNormalSaveForMod)}});
}

}  // namespace kirvane
