/*
 * Plays out a battle that is decided elsewhere and sends back the player's answers. Frames enter
 * through `apply` or `applySpectate`, which both end in `present`; the playback then works through
 * a frame's events while `update` steps it, starts the music and reads the buttons. `frameBegan`
 * has to follow whatever may start a new frame, because it resets the flags of the last one and
 * rebuilds the menus. Buttons and the headset's pointer meet in `activate`, which moves on,
 * closes, opens a list or sends a choice with the revision it answers.
 */
#include "online/gen2/battle/AuthoritativeBattleState2.h"

#include "audio/Music.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "battle/gen2/BattleMusic.h"
#include "core/gen2/Clock.h"
#include "map/gen2/Overworld.h"
#include "online/wire/Rules.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane::gen2::wire {

using online::require;

namespace {
constexpr const char* DUEL_CLASS = "PVP";
}

AuthoritativeBattleState2::AuthoritativeBattleState2(kirvane::Game& game, const Host& host,
                                                     const std::string& encounterId, bool isSpectator)
    : Page(game, Table::make(), type()),
      host_(host),
      encounterId_(encounterId),
      isSpectator_(isSpectator),
      playback_(game, isSpectator) {
  // Checked here for the start only. The host can go away later, so each use locks the weak
  // pointer again and does without when that gives nothing.
  require(!host.expired(), "authoritative Gen 2 battle requires a client");
  require(!encounterId.empty(), "authoritative Gen 2 battle encounter is invalid");
  with(face(), {{"isBattle"_n, true}, {"isAuthoritativeGen2BattleState"_n, true}});
}

const ObjectClass& AuthoritativeBattleState2::type() {
  using B = AuthoritativeBattleState2;
  // Built on the first call in each thread, so the reference handed out stays good for as long as
  // that thread runs.
  static thread_local const ObjectClass shown(
      {{"bgMode"_n, [](Object&, const Values&) { return Values{"white"}; }},
       {"wantsFillScale"_n, [](Object&, const Values&) { return Values{true}; }},
       {"vrPointerEnabled"_n, method(&B::vrPointerEnabled)},
       {"onVRPointer"_n, method(&B::onVRPointer)},
       {"onVRPointerClick"_n, method(&B::onVRPointerClick)}},
      &Page::type());
  return shown;
}

void AuthoritativeBattleState2::apply(const BattleState& frame) {
  // Both checks come before `present`, so a refused frame doesn't reach the playback and the
  // picture stays as it was.
  require(!isSpectator_, "spectator battle presentation requires a public spectator frame");
  require(frame.encounterId == encounterId_, "battle UI received a foreign encounter");
  present(frame);
}

// The host fights on the near side, and there is nothing to choose.
void AuthoritativeBattleState2::applySpectate(const SpectatorState& frame) {
  require(isSpectator_, "participant battle presentation cannot accept a spectator frame");
  require(frame.encounterId == encounterId_, "spectator UI requires a validated public PvP state");
  hostName_ = frame.host.trainer.name;
  guestName_ = frame.guest.trainer.name;
  // The host takes the player's place and the guest the enemy's, so `win` in a watched duel means
  // that the host won. The prompt is never one that asks for an answer, which keeps `mayChoose`
  // false for a watcher.
  present({.encounterId = frame.encounterId,
           .encounter = BattleState::Encounter::pvp,
           .revision = frame.revision,
           .kind = frame.complete ? BattleState::Kind::complete : BattleState::Kind::active,
           .prompt = frame.complete ? BattleState::Prompt::complete : BattleState::Prompt::wait,
           .trainer = frame.guest.trainer,
           .player = frame.host.activeKirvane,
           .enemy = frame.guest.activeKirvane,
           .events = frame.events,
           .result = frame.result});
}

void AuthoritativeBattleState2::present(const BattleState& frame) {
  playback_.take(frame);
  frameBegan();
}

void AuthoritativeBattleState2::frameBegan() {
  // The playback counts the frames it has begun. An unchanged count means that the same frame is
  // still on, and its flags and menu cursor must survive.
  if (playback_.framesBegun() == framesSeen_) return;
  framesSeen_ = playback_.framesBegun();
  beginMusic();
  // A new frame opens input again after a choice was sent. Dropping the latch as well keeps a
  // button still held from the last frame from answering this one.
  pending_ = closeRequested_ = releaseLatched_ = false;
  choices_.configureMenu(*playback_.frame());
}

void AuthoritativeBattleState2::beginMusic() {
  const Overworld* world = Overworld::of(game());
  // Without an overworld there is no landmark to choose a song by. The flag then stays false, and
  // the next frame that begins tries again.
  if (musicBegan_ || !world) return;
  const BattleState& frame = *playback_.frame();
  // Kept in a member because the victory song is chosen by the same class at the end. A battle
  // with neither a duel nor a trainer leaves it empty.
  musicClass_ = frame.encounter == BattleState::Encounter::pvp ? DUEL_CLASS
                : frame.trainer                                ? frame.trainer->classId
                                                               : "";
  const BattleMusic::Occasion occasion{
      .trainerClass = musicClass_, .landmark = world->landmark(), .daytime = Clock::daytime(save())};
  const std::string kind(BattleState::ENCOUNTERS[static_cast<size_t>(frame.encounter)]);
  Music::play(game().data(), BattleMusic::battleSong(occasion), true, {.reason = "battle", .kind = kind});
  musicBegan_ = true;
}

// An onlooker celebrates whoever has won.
void AuthoritativeBattleState2::finishMusic() {
  // Asked on each update, but it acts once: after the last frame is complete and its events have
  // been played. Earlier, the song would give the result away before the text does.
  if (!musicBegan_ || musicFinished_ || playback_.isBusy() || !isComplete()) return;
  musicFinished_ = true;
  const auto result = playback_.frame()->result;
  // For a watcher `lose` is the guest's victory, so both count as won. A draw, a flight or an
  // aborted battle keeps the battle's song.
  const bool isWon =
      result == BattleResult::win || result == BattleResult::caught || (isSpectator_ && result == BattleResult::lose);
  if (const auto song = BattleMusic::victorySong(musicClass_, false); isWon && song)
    Music::play(game().data(), *song, true, {.reason = "victory"});
}

void AuthoritativeBattleState2::exit() {
  playback_.view.clear();
  // If no battle song began, the map's music was not replaced here and needs no restart.
  if (!musicBegan_) return;
  const auto host = host_.lock();
  Overworld* world = Overworld::of(game());
  Music::stop();
  // After a failed or vanished session the music stays stopped, and whatever follows has to start
  // its own.
  if (world && host && !host->isFailed()) world->playMapMusic();
}

bool AuthoritativeBattleState2::canClose(const std::string& encounterId, int64_t revision) const {
  // The revision ties the permission to the very frame that the player closed. With revision 7 on
  // show, a question about 6 gets false.
  return !isSpectator_ && encounterId == encounterId_ && isComplete() && playback_.frame()->revision == revision &&
         closeRequested_ && !playback_.isBusy();
}

bool AuthoritativeBattleState2::isComplete() const {
  return playback_.frame() && playback_.frame()->kind == BattleState::Kind::complete;
}

bool AuthoritativeBattleState2::mayChoose() const {
  // The one gate for choosing, shared by buttons, pointer and drawing. The null check must stay
  // first, since the rest reads the frame.
  return playback_.frame() && !isComplete() && playback_.frame()->prompt != BattleState::Prompt::wait &&
         !playback_.isBusy() && !pending_;
}

void AuthoritativeBattleState2::update(double) {
  try {
    playback_.step();
    // Before the input, so that a press meets the new frame's menu and not the old one. The second
    // call below catches a frame that began while the input was handled.
    frameBegan();
    finishMusic();
    takeInput();
    frameBegan();
  } catch (const std::exception& failure) {
    Logger::error("the battle's screen failed: %s", failure.what());
    if (const auto host = host_.lock()) host->fail(failure.what());
  }
}

// A press counts only after the button has been up since the last one that did, so that nobody confirms unread.
void AuthoritativeBattleState2::takeInput() {
  // The update that sees A released only sets the latch. With A held in update 1 and up in update
  // 2, a press counts from update 3 on.
  if (!releaseLatched_) {
    releaseLatched_ = !held(Button::a);
    return;
  }
  const bool a = pressed(Button::a), b = pressed(Button::b), start = pressed(Button::start);
  // Stands ahead of the event branch, so a watcher can leave while events are still playing. A
  // watcher's A falls through and moves the text on.
  if (isSpectator_ && (b || start)) {
    releaseLatched_ = !close();
  } else if (playback_.event() || isComplete()) {
    if (!a && !b) return;
    activate();
    releaseLatched_ = false;
  } else if (!mayChoose()) {
    // `pressed` gives 0 or 1, so the differences below are -1, 0 or 1. Opposite directions pressed
    // together cancel out and fall through to the next test.
    return;
  } else if (const int down = pressed(Button::down) - pressed(Button::up); down) {
    choices_.menu() == BattleChoices::Menu::root ? choices_.moveRootCursor(0, down) : choices_.moveCursor(down);
  } else if (const int right = pressed(Button::right) - pressed(Button::left); right) {
    if (choices_.menu() == BattleChoices::Menu::root) choices_.moveRootCursor(right, 0);
  } else if (b || start) {
    // In many menus `back` has nothing to send; `send` then returns false and no command goes out.
    send(choices_.back());
  } else if (a) {
    activate();
    releaseLatched_ = false;
  }
}

bool AuthoritativeBattleState2::activate() {
  if (playback_.event()) {
    // Going on may start the next frame, hence the check right after it.
    playback_.goOn();
    frameBegan();
    return true;
  }
  if (isComplete()) return close();
  if (!mayChoose()) return false;
  const BattleChoices::Menu before = choices_.menu();
  const auto choice = choices_.accept();
  // Opening a group's list sends nothing, yet counts as a success because the menu changed.
  return choice ? send(choice) : choices_.menu() != before;
}

bool AuthoritativeBattleState2::send(const std::optional<BattleChoice>& choice) {
  const auto host = host_.lock();
  if (!choice || !host) return false;
  // Takes the host's answer, so a choice that didn't go out doesn't block the menu as pending.
  pending_ = host->sendBattleCommand(encounterId_, playback_.frame()->revision, choice->choiceId);
  return report(pending_, "Quenvik Gen 2 battle choice could not be sent.");
}

bool AuthoritativeBattleState2::close() {
  const auto host = host_.lock();
  if (closeRequested_ || !host) return false;
  // `canClose` reads this flag, so it must already be true if the host asks during the call below.
  closeRequested_ = true;  // leaving may take this screen down at once
  closeRequested_ = isSpectator_ ? host->sendPvpSpectateLeave(encounterId_)
                                 : host->closeBattle(encounterId_, playback_.frame()->revision);
  return report(closeRequested_, isSpectator_ ? "Quenvik Gen 2 spectator leave could not be sent."
                                              : "Quenvik Gen 2 battle could not close.");
}

bool AuthoritativeBattleState2::report(bool sent, const char* failure) {
  const auto host = host_.lock();
  // A session that has failed already is left alone, so this message doesn't follow the first
  // reason.
  if (!sent && host && !host->isFailed()) host->fail(failure);
  return sent;
}

bool AuthoritativeBattleState2::vrPointerEnabled() const {
  if (closeRequested_ || pending_) return false;
  return playback_.event() || isComplete() || mayChoose();
}

// The cell or the row there, whether or not it can be chosen.
std::optional<int> AuthoritativeBattleState2::placeUnder(double x, double y) const {
  constexpr Rect GRID{64, 104, 96, 32};
  constexpr double SECOND_COLUMN = 120, SECOND_ROW = 120;
  if (y < GRID.y || y >= GRID.bottom()) return std::nullopt;
  // In a list the whole width of a row counts, so x is not tested. The scroll turns the row in
  // view into an entry, which may lie past the end; `pointAt` refuses that.
  if (choices_.menu() != BattleChoices::Menu::root)
    return choices_.scroll() + rowUnderPointer(y, GRID.y, TileBox::SIDE) - 1;
  if (x < GRID.x || x >= GRID.right()) return std::nullopt;
  // The point (130, 125) gives 2 * 1 + 1 = 3, the last cell, and (70, 110) gives 0.
  return 2 * (y >= SECOND_ROW) + (x >= SECOND_COLUMN);
}

bool AuthoritativeBattleState2::onVRPointer(double x, double y) {
  if (!vrPointerEnabled()) return false;
  // With text or a result on show the whole screen is one button, so any point is a hit.
  if (!mayChoose()) return true;
  const auto place = placeUnder(x, y);
  if (place) choices_.pointAt(*place);
  return place.has_value();
}

bool AuthoritativeBattleState2::onVRPointerClick(double x, double y) {
  if (!vrPointerEnabled()) return false;
  if (!mayChoose()) return activate();
  const auto place = placeUnder(x, y);
  // `pointAt` must succeed first. Otherwise a click on a disabled entry would accept the one under
  // the cursor.
  return place && choices_.pointAt(*place) && activate();
}

}  // namespace kirvane::gen2::wire
