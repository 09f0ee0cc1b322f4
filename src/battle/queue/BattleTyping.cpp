/*
 * Shows one message row at a time in the battle's text window. `startMessage` makes the row
 * current and loads its lines, and must come before `step`, which then does one small thing per
 * call: wait for a press, type, or go on to the next line. After the last line the row ends with a
 * question, by itself or by a press, and clearing the queue's current row is what marks that end.
 */
#include "battle/queue/BattleTyping.h"

#include <algorithm>

#include "battle/BattleState.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Timing.h"
#include "input/Input.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Typewriter.h"

namespace kirvane {

namespace {

ListOf<TextWindow::Line> messageLines(std::string_view text) {
  ListOf<TextWindow::Line> lines(Table::make());
  for (bool waits = false;;) {
    const size_t cut = text.find_first_of("\n\v");
    const std::string_view line = text.substr(0, cut);
    lines.append(TextWindow::Line::of(line, Typewriter::codesOf(line), waits));
    if (cut == text.npos) return lines;
    // The break belongs to the line after it: in "A\nB\vC" only C waits for a press. An empty text
    // still gives one empty line.
    waits = text[cut] == '\v';
    text.remove_prefix(cut + 1);
  }
}

}  // namespace

void BattleTyping::startMessage(const QueueRow& row) {
  battle_.queueState().current(row);
  TextWindow window = battle_.textWindow();
  window.load(messageLines(row.text()));
  window.beginMsgLine();
}

void BattleTyping::step() {
  TextWindow window = battle_.textWindow();
  // This comes first because the line before a waiting one is fully typed. Without it `step` would
  // fall through and set the wait again on each call, and the press would never be read.
  if (window.msgWaiting()) return awaitLine();
  if (!window.lineIsTyped()) return window.type(framesPerGlyph());

  if (const TextWindow::Line next = window.nextLine(); !next.absent()) {
    if (!next.waits()) return window.beginMsgLine();
    window.msgWaiting(true);
    window.msgPreWait(Timing::TEXT_PRE_ADVANCE);
    return;
  }

  const QueueRow row = battle_.queueState().current();
  if (!row.choice().absent() && !row.choiceOpen())
    ask(row);
  else if (row.isAuto())
    endByItself(row);
  else
    prompt(row);
}

int BattleTyping::framesPerGlyph() const {
  const Game& game = battle_.game();
  if (game.input().isDown(Button::a) || game.input().isDown(Button::b)) return 1;
  const int speed = Options(game.options()).textSpeed();
  // Only 1 and 5 are taken as they are; a stored 2, for example, types at 3.
  return speed == 1 || speed == 5 ? speed : 3;
}

void BattleTyping::awaitLine() {
  TextWindow window = battle_.textWindow();
  if (window.lineIsDeaf() || !battle_.pressedAOrB()) return;
  window.msgWaiting(false);
  window.beginMsgLine();
  battle_.queueState().waitFrames(Timing::TEXT_SCROLL_PAIR);
}

void BattleTyping::ask(QueueRow row) {
  row.choiceOpen(true);
  battle_.queueState().waitingUI(true);
  const Function answered = battle_.bound([this](const Values& given) {
    QueueState state = battle_.queueState();
    // The choice is read from the current row, so it must be fetched before that row is cleared.
    // Clearing comes before the call, so the row has ended by the time the choice runs.
    const Function choice = state.current().choice();
    state.current({});
    return choice({given[0].truthy()});
  });
  battle_.game().stack().push(Held<ChoiceBox>::make(battle_.game(), answered, row.choiceOpts()));
}

void BattleTyping::endByItself(const QueueRow& row) {
  TextWindow window = battle_.textWindow();
  // The first call takes the row's own delay, later ones what is left. A delay of 2 stores 1, then
  // 0, and the row ends on the third call; a delay of 0 ends it on the first.
  if (const int left = window.msgAutoWait().value_or(row.autoDelay()); left > 0) return window.msgAutoWait(left - 1);
  window.msgAutoWait({});
  window.msgHold(true);
  battle_.queueState().current({});
}

void BattleTyping::prompt(QueueRow row) {
  if (!row.startSound().absent() && !row.soundStarted()) {
    // Marked before the sound is started, so later calls pass on to the prompt and do not play it
    // again.
    row.soundStarted(true);
    return battle_.queueState().waitingSound(row.startSound()({})[0]);
  }
  TextWindow window = battle_.textWindow();
  // Set up once only, or the wait would begin anew with each call.
  if (!window.msgPrompt()) {
    window.msgPrompt(true);
    window.msgPromptWait(Timing::TEXT_PRE_ADVANCE);
  }
  if (window.promptIsDeaf() || !battle_.pressedAOrB()) return;
  window.msgPrompt(false);
  battle_.queueState().current({});
}

Table BattleTyping::visibleText() const {
  const QueueState state = battle_.queueState();
  // While an animation plays, the text still counts as visible even if no row is current.
  if (battle_.course().phase() != BattlePhase::MESSAGES || (state.current().absent() && !state.animPlaying()))
    return {};
  const TextWindow window = battle_.textWindow();
  const int last = std::clamp(window.lineIndex(), 0, window.lines().length());
  Table texts = Table::make();
  for (int line = std::max(1, last - window.shown().length() + 1); line <= last; line++)
    texts.append(window.lines().at(line).text());
  return texts.empty() ? Table() : texts;
}

}  // namespace kirvane
