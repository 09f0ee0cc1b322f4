/*
 * Turns what a battle wants to show into queue rows, placed either at the end through `append` or
 * behind the running row through `insert`. Many of the calls first offer themselves to a mod with
 * `byMod`, and queue nothing of their own once a mod has taken the call. Plain lambdas are bound
 * to the battle and passed on to the overload that takes a Function. The rows, the insertion point
 * `nextInsert` and the announced move's animation `moveAnimRow` are shared through the battle's
 * QueueState, so whatever adds or removes a row ahead of the insertion point must move that point
 * too.
 */
#include "battle/queue/BattleQueue.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/picture/Presentation.h"
#include "ui/Screens.h"

namespace kirvane {

namespace {

Function boundStep(const BattleState& battle, BattleQueue::Step run) {
  return battle.bound([run = std::move(run)](const Values&) {
    run();
    return Values{};
  });
}

Function boundGetter(const BattleState& battle, BattleQueue::Getter get) {
  return battle.bound([get = std::move(get)](const Values&) { return Values{get()}; });
}

}  // namespace

std::vector<std::string> BattleQueue::pagesOf(std::string_view text) {
  std::vector<std::string> pages;
  // `to` is the next page break or the end of the text. "A\f\fB" gives "A" for 0 to 1, nothing for
  // the empty stretch at 2, then "B" for 3 to 4; `from` becomes 5 and the loop ends.
  for (size_t from = 0, to; from < text.size(); from = to + 1) {
    to = std::min(text.find('\f', from), text.size());
    if (to > from) pages.emplace_back(text.substr(from, to - from));
  }
  return pages;
}

void BattleQueue::append(const QueueRow& row) {
  battle_.queueState().ensureRows().append(row);
}

void BattleQueue::say(const std::string& text) {
  if (battle_.byMod("say"_n, text)) return;
  append(QueueRow::ofText(text));
}

void BattleQueue::sayAuto(const std::string& text, int delay) {
  if (battle_.byMod("sayAuto"_n, text, delay)) return;
  append(QueueRow::ofAutoText(text, delay));
}

void BattleQueue::sayChoice(const std::string& text, const Function& onChoose, const Table& options) {
  if (battle_.byMod("sayChoice"_n, text, onChoose, options)) return;
  append(QueueRow::ofChoice(text, onChoose, options));
}

void BattleQueue::act(const Function& run) {
  if (battle_.byMod("act"_n, run)) return;
  append(QueueRow::ofFunction(run));
}

// A mod is asked only in the overload called here, so it is asked once and sees the bound
// function.
void BattleQueue::act(Step run) {
  act(boundStep(battle_, std::move(run)));
}

void BattleQueue::ui(const Function& factory) {
  if (battle_.byMod("ui"_n, factory)) return;
  append(QueueRow::ofScreen(factory));
}

void BattleQueue::ui(Getter factory) {
  ui(boundGetter(battle_, std::move(factory)));
}

void BattleQueue::wait(int frames) {
  append(QueueRow::ofWait(frames));
}

void BattleQueue::waitSfx(Getter sound) {
  append(QueueRow::ofSoundWait(boundGetter(battle_, std::move(sound))));
}

QueueRow BattleQueue::insert(const QueueRow& row) {
  QueueState state = battle_.queueState();
  Table rows = state.ensureRows();
  // `nextInsert` counts the rows that stay ahead of the new one, and positions start at 1. From 0,
  // two calls take positions 1 and 2 and so keep their order. A count of 9 with only 3 rows left
  // is cut to 3, and the row goes to the end at 4.
  const int position = std::clamp(state.nextInsert(), 0, rows.length()) + 1;
  rows.insert(position, row);
  state.nextInsert(position);
  return row;
}

void BattleQueue::sayNext(const std::string& text) {
  if (battle_.byMod("sayNext"_n, text)) return;
  insert(QueueRow::ofText(text));
}

void BattleQueue::sayNextAuto(const std::string& text, int delay) {
  if (battle_.byMod("sayNextAuto"_n, text, delay)) return;
  insert(QueueRow::ofAutoText(text, delay));
}

void BattleQueue::sayNextWaitSfx(const std::string& text, const std::string& sound) {
  // The sound starts only when the row calls this getter, long after this method has returned, so
  // the lambda holds its own copy of the name.
  insert(QueueRow::ofSoundedText(
      text, boundGetter(battle_, [this, sound] { return Sound::play(battle_.data(), sound).face(); })));
}

void BattleQueue::actNext(const Function& run) {
  if (battle_.byMod("actNext"_n, run)) return;
  insert(QueueRow::ofFunction(run));
}

void BattleQueue::actNext(Step run) {
  actNext(boundStep(battle_, std::move(run)));
}

void BattleQueue::uiNext(const Function& factory, const Table& authorityChoice, bool authorityPresentation) {
  if (battle_.byMod("uiNext"_n, factory, authorityChoice, authorityPresentation)) return;
  insert(QueueRow::ofScreen(factory, authorityChoice, authorityPresentation));
}

void BattleQueue::uiNext(Getter factory, const Table& authorityChoice, bool authorityPresentation) {
  uiNext(boundGetter(battle_, std::move(factory)), authorityChoice, authorityPresentation);
}

void BattleQueue::waitNext(int frames) {
  if (battle_.byMod("waitNext"_n, frames)) return;
  // A wait of zero or less leaves no row, though a mod has been asked about it by then.
  if (frames > 0) insert(QueueRow::ofWait(frames));
}

void BattleQueue::waitSfxNext(const Value& soundOrGetter) {
  const bool isGetter = soundOrGetter.kind() == Kind::function;
  // The row is given a function in both cases; a sound that is already known is wrapped in a
  // getter that returns it.
  insert(QueueRow::ofSoundWait(isGetter ? soundOrGetter : boundGetter(battle_, [=] { return soundOrGetter; })));
}

void BattleQueue::waitSfxNext(Getter sound) {
  waitSfxNext(boundGetter(battle_, std::move(sound)));
}

void BattleQueue::drainNext(const Table& battler, std::optional<int> stopAt) {
  if (battle_.byMod("drainNext"_n, battler, stopAt)) return;
  insert(QueueRow::ofDrain(battler, stopAt));
}

// Callers write into the row, so they get one even from a mod that has queued none.
QueueRow BattleQueue::animNext(const std::string& id, bool attackerIsPlayer, std::optional<int> shakes,
                               const std::optional<std::string>& ball) {
  // There are three outcomes: no mod took the call, and our row is queued; a mod gave a row, and
  // that one is returned; or a mod took the call without giving a row, and ours is returned but
  // stays out of the queue.
  const auto theirs = battle_.byMod<QueueRow>("animNext"_n, id, attackerIsPlayer, shakes, ball);
  if (theirs && !theirs->absent()) return *theirs;
  const QueueRow row = QueueRow::ofAnimation(id, attackerIsPlayer, shakes, ball);
  return theirs ? row : insert(row);
}

void BattleQueue::insertAtHead() {
  // With no row counted as ahead, the next insertion lands at position 1.
  battle_.queueState().nextInsert(0);
}

void BattleQueue::animBeforeMove(const std::string& id, bool attackerIsPlayer) {
  QueueRow row = QueueRow::ofAnimation(id, attackerIsPlayer);
  row.animDelayed(true);
  row.hit(Hit::make(Hit::harmless(attackerIsPlayer)));
  QueueState state = battle_.queueState();
  // Position 0 means that the move's animation is not in the queue, and the row goes in like any
  // other. Otherwise it takes that animation's place and pushes it back. With the animation at 2
  // and `nextInsert` at 2, they become 3 and 3, so later rows still land behind the move.
  if (const int position = positionIn(state.rows(), state.moveAnimRow())) {
    state.rows().insert(position, row);
    state.nextInsert(state.nextInsert() + 1);
  } else {
    insert(row);
  }
}

void BattleQueue::cancelMoveAnim() {
  QueueState state = battle_.queueState();
  const QueueRow row = state.moveAnimRow();
  if (row.absent()) return;
  // Forgotten before anything else is done, so a second call finds no row and returns at once.
  state.moveAnimRow({});
  // These two have hidden their user while it charged, and only their animation would have brought it back.
  if (row.anim() == "DIG" || row.anim() == "FLY")
    battle_.presentation().effects().bringBack(battle_.lineup().battler(row.attackerIsPlayer()));
  // The row may have left the queue already; then nothing is removed and the insertion point
  // stays.
  const int position = positionIn(state.rows(), row);
  if (!position) return;
  state.rows().remove(position);
  // Removing a row ahead of the insertion point shifts the rest forward. With the row at 1, a
  // count of 3 becomes 2; with the row at 4 it stays 3.
  if (position <= state.nextInsert()) state.nextInsert(state.nextInsert() - 1);
}

Table BattleQueue::buildScreen(const std::string& id, const Values& arguments) {
  if (const auto screen = battle_.byMod<Table>("buildScreen"_n, id, arguments)) return *screen;
  return Screens::build(battle_.game(), id, arguments);
}

}  // namespace kirvane
