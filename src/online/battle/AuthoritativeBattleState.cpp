/*
 * Runs the screen of a battle whose outcome comes from elsewhere. `apply` begins a boundary or
 * queues it, `beginBoundary` lays out its rows, `update` plays them through `present`, and
 * `finishBoundary` sets the view and the menu, from which `takeInput` sends a command.
 * `presentationBusy_` says that rows are playing and `pending_` that a command is unanswered.
 * `hasBegun_` decides how the screen may be left.
 */
#include "online/battle/AuthoritativeBattleState.h"

#include "audio/Sound.h"
#include "base/Logger.h"
#include "battle/flow/BattleEnding.h"
#include "battle/flow/BattleVoice.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/QueueRunner.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "hooks/Runtime.h"

namespace kirvane::online {

using Mode = CommandMenu::Mode;

AuthoritativeBattleState::AuthoritativeBattleState(Game& game, const Authority& authority,
                                                   const std::string& encounterId, bool isSpectator)
    : BattleState(game, true, type()),
      authority_(authority),
      encounterId_(encounterId),
      isSpectator_(isSpectator),
      view_(*this),
      menu_(game) {
  // Checked only here. The client may go later, so each use locks the pointer anew and does
  // without it if it is gone.
  if (authority.expired()) throw Error("authoritative battle requires an authority client");
}

const ObjectClass& AuthoritativeBattleState::type() {
  using B = AuthoritativeBattleState;
  static thread_local const ObjectClass shown(
      {{"vrPointerEnabled"_n, method(&B::vrPointerEnabled)}, {"onVRPointer"_n, method(&B::onVRPointer)}},
      &BattleState::type());
  return shown;
}

void AuthoritativeBattleState::apply(const BattleBoundary& boundary) {
  if (boundary.encounterId != encounterId_) throw Error("battle UI received a foreign encounter");
  // Any boundary counts as the answer to a command, even one that still has to wait in the queue.
  pending_ = false;
  // Others may be waiting though nothing plays, and a new one must not overtake them.
  if (presentationBusy_ || !inboundBoundaries_.empty()) return inboundBoundaries_.push_back(boundary);
  // Kept in a variable because `beginBoundary` fills `message_`. The intro is queued before that
  // call, so that it plays ahead of the boundary's own rows.
  const bool isFirst = !message_;
  if (isFirst) view_.reconcileView(boundary);
  if (isFirst && !view_.isBeyondUs()) view_.queueIntro(boundary, isSpectator_);
  beginBoundary(boundary);
  if (isFirst && !view_.isBeyondUs()) begin();
}

void AuthoritativeBattleState::begin() {
  // A battle that `view_` finds beyond us at its first boundary never gets here, and so leaves
  // without the usual ending.
  hasBegun_ = true;
  scenery().isOpaque(presentation().layout().isOpaque());
  course().musicKind(voice().computeMusicKind());
  voice().playBattleTheme();
  if (!Runtime::wants("battle.started"_n)) return;
  const Monster foe = enemy().mon();
  Runtime::emit("battle.started"_n, Table::make({{"battle"_n, face()},
                                                 {"kind"_n, battleKind()},
                                                 {"species"_n, foe.absent() ? Value() : foe.species()},
                                                 {"level"_n, foe.absent() ? Value() : foe.level()},
                                                 {"authoritative"_n, true}}));
}

void AuthoritativeBattleState::beginBoundary(const BattleBoundary& boundary) {
  message_ = boundary;
  textWindow().forget();
  if (!view_.isBeyondUs()) view_.queuePresentation(boundary);
  // With nothing to play, the boundary is finished within this call, without waiting for `update`.
  if (view_.isBeyondUs() || queueState().rows().length() == 0) return finishBoundary();
  presentationBusy_ = true;
  course().phase(BattlePhase::MESSAGES);
}

// Whatever the rows have shown, the screen is now as the server sees the battle.
void AuthoritativeBattleState::finishBoundary() {
  presentationBusy_ = false;
  textWindow().forget();
  view_.reconcileView(*message_);
  // A complete battle that names no result counts as a run.
  if (message_->kind == BattleBoundary::Kind::complete) course().result(message_->result.value_or(BattleResult::RUN));
  menu_.configureMode(*message_, isSpectator_);
  if (inboundBoundaries_.empty()) course().phase(BattlePhase::ONLINE_MENU);  // or the next one follows in a step
}

void AuthoritativeBattleState::update(double) {
  try {
    tickFx();
    // One thing at a step: rows, then the next boundary, and input only when neither is left, so
    // that the player never answers a state already overtaken.
    if (presentationBusy_) return present();
    if (inboundBoundaries_.empty()) return takeInput();
    const BattleBoundary next = std::move(inboundBoundaries_.front());
    // Off the queue before it begins, so that one that raises is not tried again.
    inboundBoundaries_.pop_front();
    beginBoundary(next);
  } catch (const std::exception& failure) {
    Logger::error("the battle's screen failed: %s", failure.what());
    if (const auto authority = authority_.lock()) authority->fail(failure.what());
  }
}

void AuthoritativeBattleState::present() {
  if (view_.isBeyondUs()) {
    // The rows left over are dropped, and the boundary is finished at once.
    queueState().dropAll();
  } else if (runner().updateQueue()) {
    return;
  }
  finishBoundary();
}

void AuthoritativeBattleState::takeInput() {
  if (closing_) return;
  const bool a = pressed(Button::a), b = pressed(Button::b);
  // Leaving is looked at before `pending_`, so an unanswered command cannot hold the player here.
  if (menu_.mode() == Mode::complete) return a || b ? leave(true) : void();
  if (menu_.mode() == Mode::spectating) return b ? leave(false) : void();
  if (pending_) return;
  if (pressed(Button::up)) return menu_.move(-1);
  if (pressed(Button::down)) return menu_.move(1);
  if (!a && !b) return;
  Sound::play(data(), "Press_AB");
  // With both buttons down, B wins.
  send(b ? menu_.back() : menu_.accept());
}

void AuthoritativeBattleState::send(const std::optional<outbound::BattleCommand>& command) {
  // The menu dealt with the press itself and has nothing for the server.
  if (!command) return;
  if (isSpectator_) throw Error("spectator battle cannot send commands");
  const auto authority = authority_.lock();
  // Stays false if the command did not go out, so the player can choose again.
  pending_ = authority && authority->sendBattleCommand(encounterId_, *command);
}

void AuthoritativeBattleState::leave(bool isOver) {
  closing_ = true;
  if (const auto authority = authority_.lock()) {
    // Goes before `battleLeft`, after which the session has forgotten the battle.
    if (isSpectator_) authority->sendPvpSpectateLeave(encounterId_);
    authority->battleLeft(encounterId_, isOver);
  }
  // Set before either way out below, so that both lead to the ceremony. It locks the authority
  // again because it runs later.
  if (isOver && !isSpectator_)
    course().onFinish(bound([this](const Values&) {
      if (const auto authority = authority_.lock()) authority->presentLeagueCeremony();
      return Values{};
    }));
  course().evolutionsChecked(true);  // the server has seen to them
  if (hasBegun_) return finish();
  // Without a beginning there is no ending to play: the state leaves the stack, and only then is
  // its `onFinish` called, here by hand.
  const Function onFinish = course().onFinish();
  game().stack().remove(face());
  onFinish({course().result().value_or(BattleResult::RUN)});
}

void AuthoritativeBattleState::dismiss() {
  // Stops input, as in `leave`, but the authority is told nothing.
  closing_ = true;
  if (hasBegun_)
    ending().breakOff();
  else
    game().stack().remove(face());
}

}  // namespace kirvane::online
