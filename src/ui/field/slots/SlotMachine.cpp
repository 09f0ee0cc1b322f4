/*
 * Runs a slot machine in phases, of which update() serves one each frame. A bet is paid and handed
 * to `works_`, which decides where each reel rests, while the reels here only carry the moving
 * picture there. Once the last stands, settle() pays a win and its coins are counted out; a loss
 * leads straight back to betting, or to the end when no coins are left.
 */
#include "ui/field/slots/SlotMachine.h"

#include <algorithm>

#include "audio/Sound.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "kirvane/Save.h"
#include "ui/widgets/Phases.h"

namespace kirvane {

namespace {

constexpr Phases<SlotMachine::Phase, 4> SLOT_PHASES{{"betting", "spinning", "paying", "broke"}};
constexpr int REEL_SPEED = 4, USUAL_COIN_CAP = 9999;
constexpr int STEPS_FOR_A_COIN = 4, BIG_PRIZE = 100;

}  // namespace

SlotMachine::SlotMachine(Game& game, const Table& options) : Page(game, options.get("onDone"_n)) {
  copy(options, {"lucky"_n});
  set("isMinigame"_n, true);
  set("bet"_n, Reels::MOST_COINS);
  begin(coins() > 0 ? Phase::betting : Phase::broke);
}

SlotMachine::Phase SlotMachine::phase() const {
  return SLOT_PHASES.named(get("phase"_n), Phase::betting);
}

void SlotMachine::begin(Phase phase) {
  set("phase"_n, SLOT_PHASES.nameOf(phase));
}

int SlotMachine::coins() const {
  return std::max(0, Save(game().save()).coins());
}

int SlotMachine::bet() const {
  // Coins limit the bet only before it is paid. Whoever stakes their last 3 has 0 during the spin,
  // and the bet must still read 3. takeBet() also stores its raw sum and reads it back through
  // here to bring it into range.
  const int most = phase() == Phase::betting ? std::clamp(coins(), 1, Reels::MOST_COINS) : Reels::MOST_COINS;
  return std::clamp(get("bet"_n).integer(1), 1, most);
}

void SlotMachine::update(double) {
  steps_++;
  switch (phase()) {
    case Phase::betting:
      return takeBet();
    case Phase::spinning:
      return spin();
    case Phase::paying:
      return countOut();
    case Phase::broke:
      if (!pressedAOrB()) return;
      beep();
      return finish();
  }
}

void SlotMachine::takeBet() {
  if (coins() == 0) return begin(Phase::broke);
  if (pressed(Button::b)) {
    beep();
    return finish();
  }
  set("bet"_n, bet() + pressed(Button::up) - pressed(Button::down));
  set("bet"_n, bet());
  if (!pressed(Button::a)) return;
  const int stake = bet();
  Save(game().save()).coins(coins() - stake);
  works_.begin(stake, is("lucky"_n), gameRandom());
  // Clears the old resting place but keeps the picture: whole turns of the strip are taken off,
  // and the reel starts from the symbols it stood on.
  for (Reel& reel : reels_) reel = {reel.offset % (Reels::LENGTH * SYMBOL)};
  played_ = true;
  Sound::play(game().data(), "Reel_Turn");
  begin(Phase::spinning);
}

// A reel can be stopped once the one before it stands.
void SlotMachine::spin() {
  const int next = works_.stopped();
  // `stopped()` counts a reel as soon as it is told to stop, though it may still be slipping,
  // hence the wait for isStill(). The position is rounded up to the next, as a reel can't turn
  // back: at two and a half symbols, 3 is asked for.
  if (pressed(Button::a) && next < Reels::COUNT && (next == 0 || reels_[next - 1].isStill()))
    reels_[next].rest = SYMBOL * works_.stop(reels_[next].offset / SYMBOL + 1);
  for (Reel& reel : reels_) {
    if (reel.isStill()) continue;
    reel.offset += REEL_SPEED;
    // Wraps only while no rest is set. That may lie past the end of the strip, and a wrapped
    // offset would fall short of it.
    if (!reel.rest) reel.offset %= Reels::LENGTH * SYMBOL;
    if (reel.isStill()) Sound::play(game().data(), "Tink");
  }
  if (reels_.back().isStill()) settle();
}

// The prize is the player's at once, whatever ends the counting.
void SlotMachine::settle() {
  const std::optional<Reels::Win> win = works_.win();
  if (!win) return begin(coins() > 0 ? Phase::betting : Phase::broke);
  const int cap = Data(game().data()).constants().get("coinCap"_n).integer(USUAL_COIN_CAP);
  // Only what fits under the cap is paid: with a cap of 9999 and 9950 coins, a prize of 100 adds
  // 49. Coins already above the cap stay as they are.
  uncounted_ = std::clamp<long long>(1LL * cap - coins(), 0, win->coins());
  Save(game().save()).coins(coins() + uncounted_);
  if (win->coins() >= BIG_PRIZE) Sound::play(game().data(), "Get_Item2");
  begin(Phase::paying);
}

void SlotMachine::countOut() {
  if (uncounted_ > 0 && steps_ % STEPS_FOR_A_COIN == 0) {
    uncounted_--;
    Sound::play(game().data(), "Reel_Prize");
  }
  if (!pressedAOrB()) return;
  // A press during the count drops the rest of it; only one that finds nothing left to count goes
  // back to betting.
  if (std::exchange(uncounted_, 0) == 0) begin(Phase::betting);
}

std::string SlotMachine::message() const {
  const Table data = game().data();
  if (phase() == Phase::broke) return romText(data, "_SlotsBrokeText", "That was your\nlast coin!");
  if (phase() == Phase::spinning) return romText(data, "_SlotsSpinningText", "Press A to stop\neach reel!");
  const std::optional<Reels::Win> win = works_.win();
  if (phase() == Phase::paying && win)
    return romText(data, "_SlotsWonText", "Three in a line!\n%d coins!", {win->coins()});
  // Before the first game there is no win either, so `played_` keeps the losing text from greeting
  // a new player.
  if (played_ && !win) return romText(data, "_SlotsLostText", "Not this time.\nBet how many?");
  return romText(data, "_SlotsBetText", "Bet how many\ncoins?");
}

}  // namespace kirvane
