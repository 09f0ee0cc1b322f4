/*
 * Copies one of the target's moves over a slot of the user, and keeps a record of every slot it
 * overwrites so that the copy can be undone. resolveMimic either picks at once or queues a row for
 * the player's choice; that row leads to openCopyList, then chooseMimic, and both ways meet in
 * applyMimic. The records lie in the tally's mimicRestores, oldest first. Undoing walks them from
 * the back, and withoutCopies lifts the copies only while its callback runs.
 */
#include "battle/flow/Mimic.h"

#include <algorithm>
#include <ranges>

#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/queue/BattleQueue.h"

namespace kirvane {

namespace {

constexpr int MIMIC_PAUSE = 50;

// A Mimic that waits for the player's pick.
struct Mimicry : Record {
  using Record::Record;
  static Mimicry of(const Battler& user, const Battler& target, const Table& moveInst) {
    return Mimicry(make({{"user"_n, user}, {"target"_n, target}, {"moveInst"_n, moveInst}}));
  }
  Battler user() const { return Battler(get("user"_n)); }
  Battler target() const { return Battler(get("target"_n)); }
  Table moveInst() const { return table("moveInst"_n); }
};

// Only a missing pp entry rules a slot out; one with 0 pp left can still be copied.
bool canBeCopied(const MoveSlot& slot) {
  return !slot.id().empty() && !slot.get("pp"_n).absent();
}

// Each row keeps the number of its move slot, for skipped slots make the two counts differ: if
// slot 2 of three has no pp entry, row 2 stands for slot 3.
ListOf<Cursors::CopyRow> copyRowsOf(const Battler& target) {
  ListOf<Cursors::CopyRow> rows(Table::make());
  const auto moves = target.curMoves();
  for (int slot = 1; slot <= moves.length(); slot++)
    if (canBeCopied(moves.at(slot))) rows.append(Cursors::CopyRow::of(slot, moves.at(slot).id()));
  return rows;
}

// Writes the id and the mark alone, so the slot keeps the pp it had.
void overwrite(MoveSlot slot, const std::string& id, bool asCopy) {
  slot.id(id);
  slot.mimic(asCopy);
}

}  // namespace

void Mimic::resolveMimic(const Battler& user, const Battler& target, const Table& move, const Table& moveInst) {
  BattleQueue& queue = battle_.queue();
  queue.waitNext(MIMIC_PAUSE);
  const bool reaches = !target.invulnerable() && battle_.rules().accuracyRoll(MoveDef(move), user, target);
  const auto rows = copyRowsOf(target);
  if (!reaches || rows.empty()) return queue.sayNext(moveFailsLine(battle_.data()));

  const Course course = battle_.course();
  if (!user.isPlayer() || course.isLink() || course.headlessAuthority())
    return applyMimic(user, target, moveInst, rows.at(battle_.roll(1, rows.length())).slot());

  // An answer that names a slot fit for copying does without the menu.
  const int chosen = battle_.cursors().mimicChoice()({target})[0].integer();
  if (canBeCopied(target.curMoves().at(chosen)))
    applyMimic(user, target, moveInst, chosen);
  else
    queue.insert(QueueRow::ofMimicChoice(Mimicry::of(user, target, moveInst)));
}

// The list cannot be left without a pick, so an empty one isn't opened.
void Mimic::openCopyList(const Table& mimicry) {
  // Built anew, since the target's moves may have changed while the row waited.
  const auto rows = copyRowsOf(Mimicry(mimicry).target());
  if (rows.empty()) return;
  battle_.cursors().copyList(rows, mimicry);
  battle_.cursors().mimicIndex(1);
  battle_.course().phase(BattlePhase::MIMIC_SELECT);
}

// Takes a row of the list, not a move slot. Both failures return before anything is changed, so
// the menu stays as it was.
Result<void> Mimic::chooseMimic(int row) {
  if (battle_.course().phase() != BattlePhase::MIMIC_SELECT) return Failure{"mimic menu is not active"};
  Cursors cursors = battle_.cursors();
  const Cursors::CopyRow pick = cursors.mimicMoves().at(row);
  const Mimicry mimicry(cursors.mimicCtx());
  if (pick.absent() || mimicry.absent()) return Failure{"invalid mimic slot"};
  cursors.mimicIndex(row);
  cursors.copyList({}, {});
  battle_.course().phase(BattlePhase::MESSAGES);
  // Puts the animation and the line that applyMimic adds ahead of the rows still waiting.
  battle_.queue().insertAtHead();
  applyMimic(mimicry.user(), mimicry.target(), mimicry.moveInst(), pick.slot());
  return {};
}

void Mimic::applyMimic(const Battler& user, const Battler& target, const Table& moveInst, int slot) {
  const std::string copied = target.curMoves().at(slot).id();
  const auto moves = user.curMoves();
  int position = positionIn(moves, moveInst);
  // Another move has called it, and gives up its own slot. A link's peer cannot see the cursor.
  const bool byCursor = user.isPlayer() && !battle_.course().isLink();
  // The cursor is held to the moves there are: at 4 with three moves, slot 3 is overwritten.
  if (!position) position = byCursor ? std::min(battle_.cursors().moveIndex(), moves.length()) : 1;
  const MoveSlot entry = moves.at(position);
  if (copied.empty() || entry.absent()) return;

  Tally tally = battle_.tally();
  if (tally.mimicRestores().absent()) tally.mimicRestores(Table::make());
  // The old id must be recorded before overwrite replaces it.
  tally.mimicRestores().append(Overwritten::of(user, entry, entry.id()));
  overwrite(entry, copied, true);

  battle_.queue().animNext("MIMIC", user.isPlayer());
  battle_.queue().sayNext(battle_.romText("_CopiedMoveText", "%s\nlearned\n%s!",
                                          {user.displayName(), MoveDef::nameIn(battle_.data(), copied)}));
}

void Mimic::restoreMimicked(const Battler& battler) {
  restoreThose([&](const Value& owner) { return owner.is(battler); });
}

void Mimic::restoreAll() {
  restoreThose([](const Value&) { return true; });
}

// The newest first: of two copies in one slot, what stood before the first is what stays.
void Mimic::restoreThose(const std::function<bool(const Value&)>& isDue) {
  ListOf<Overwritten> copies(battle_.tally().mimicRestores());
  if (copies.absent()) return;
  // Going backwards also keeps the positions still to come valid when a record is removed.
  for (int position = copies.length(); position >= 1; position--) {
    const Overwritten copy = copies.at(position);
    if (!isDue(copy.battler())) continue;
    if (!copy.entry().absent()) overwrite(copy.entry(), copy.id(), false);
    copies.remove(position);
  }
  if (copies.empty()) battle_.tally().mimicRestores({});
}

// The records stay in place meanwhile. If MIMIC became A and then B, undoing saves B and writes A,
// then saves A and writes MIMIC; afterwards A and then B are written back, so the slot ends as it
// began.
bool Mimic::withoutCopies(const std::function<bool()>& act) {
  const auto copies = recordsOf<Overwritten>(battle_.tally().mimicRestores());
  std::vector<std::pair<MoveSlot, std::string>> copied;
  for (const Overwritten& copy : copies | std::views::reverse) {
    if (copy.entry().absent()) continue;
    copied.emplace_back(copy.entry(), copy.entry().id());
    overwrite(copy.entry(), copy.id(), false);
  }
  const bool done = act();
  for (const auto& [slot, id] : copied | std::views::reverse) overwrite(slot, id, true);
  return done;
}

bool Mimic::knowsForGood(const Monster& mon, const std::string& move) const {
  const auto copies = recordsOf<Overwritten>(battle_.tally().mimicRestores());
  return std::ranges::any_of(recordsOf<MoveSlot>(mon.moves()), [&](const MoveSlot& slot) {
    // Records are appended in order, so the first match holds what the slot had before any copy.
    // With MIMIC overwritten by A and then B, only MIMIC counts as known.
    const auto oldest = std::ranges::find_if(copies, [&](const Overwritten& copy) { return copy.entry().is(slot); });
    return (oldest == copies.end() ? slot.id() : oldest->id()) == move;
  });
}

}  // namespace kirvane
