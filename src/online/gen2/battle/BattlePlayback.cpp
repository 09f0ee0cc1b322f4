/*
 * Plays battle states one event at a time. take() begins a frame at once or queues it.
 * beginFrame() copies it into frame_, and beginEvent() sets up the event at eventIndex_ or, past
 * the last one, brings shown to the frame's final state and turns to the next waiting frame.
 * step() runs down the current event and goOn() leaves it. Events change only the copies in shown,
 * so the display trails frame_ until they have run out.
 */
#include "online/gen2/battle/BattlePlayback.h"

#include "audio/Sound.h"
#include "kirvane/gen2/Monster.h"
#include "map/gen2/Context.h"
#include "online/gen2/profile/SpeciesNumbers.h"

namespace kirvane::gen2::wire {

namespace {

constexpr int EVENT_HOLD_FRAMES = 12, SPECTATOR_TEXT_HOLD_FRAMES = 90;
constexpr size_t MAX_PENDING_FRAMES = 4, MAX_SPECTATED = 1;

constexpr Camp campOf(BattleSide side) {
  return side == BattleSide::player ? Camp::player : Camp::enemy;
}

// The dataset's own key for it; empty where it has none.
std::string speciesKey(const Table& data, const BattleMon& mon) {
  const Table all = data.table("kirvane"_n);
  if (!all.table(Value(mon.speciesKey)).absent()) return mon.speciesKey;
  return speciesNumbered(Data(data), mon.speciesId).id();
}

bool looksLike(const BattleMon& one, const BattleMon& other) {
  return one.speciesId == other.speciesId && one.speciesKey == other.speciesKey && one.shiny == other.shiny &&
         one.form == other.form;
}

const char* soundOf(BattleAnimation::HitSound hit) {
  switch (hit) {
    case BattleAnimation::HitSound::normal:
      return "Sfx_Damage";
    case BattleAnimation::HitSound::super:
      return "Sfx_SuperEffective";
    case BattleAnimation::HitSound::weak:
      return "Sfx_NotVeryEffective";
    default:
      return nullptr;
  }
}

}  // namespace

void BattlePlayback::take(const BattleState& frame) {
  // The first frame's monsters go up before its events run, since a BattleHp or BattleFaint for an
  // empty place changes nothing.
  if (!frame_) syncShown(frame);
  if (!isBusy()) return beginFrame(frame);
  const size_t most = isSpectator_ ? MAX_SPECTATED : MAX_PENDING_FRAMES;
  // Four frames may wait for a player. A fifth drops them all and waits alone; the flag stays up,
  // so a sixth replaces the fifth, until beginEvent() has emptied the queue. For an onlooker this
  // starts with the second.
  coalescingFrames_ |= pendingFrames_.size() >= most;
  if (coalescingFrames_) pendingFrames_.clear();
  pendingFrames_.push_back({frame, coalescingFrames_});
}

void BattlePlayback::beginFrame(const BattleState& frame) {
  frame_ = frame;
  framesBegun_++;
  if (frame_->kind == BattleState::Kind::rejected && frame_->events.empty())
    frame_->events.push_back(BattleText{"That choice is no longer available."});
  eventIndex_ = 0;
  beginEvent();
}

const BattleEvent* BattlePlayback::event() const {
  return frame_ && eventIndex_ < frame_->events.size() ? &frame_->events[eventIndex_] : nullptr;
}

const BattleEvent* BattlePlayback::eventBefore() const {
  return event() && eventIndex_ > 0 ? &frame_->events[eventIndex_ - 1] : nullptr;
}

// A blow is heard when it lands.
void BattlePlayback::goOn() {
  // Looked up before the index moves, while event() is still the animation being left.
  const auto* blow = event() ? std::get_if<BattleAnimation>(event()) : nullptr;
  if (const char* sound = blow ? soundOf(blow->hitSound) : nullptr) Sound::play(game_.data(), sound);
  eventIndex_++;
  beginEvent();
}

void BattlePlayback::beginEvent() {
  view.clear();
  if (const BattleEvent* next = event()) {
    eventFrames_ = EVENT_HOLD_FRAMES;
    return std::visit([this](const auto& each) { begin(each); }, *next);
  }
  syncShown(*frame_);
  if (pendingFrames_.empty()) return;
  // Moved out, because pop_front() destroys the element and its frame is still needed below.
  const Pending next = std::move(pendingFrames_.front());
  pendingFrames_.pop_front();
  // The events of dropped frames never reached shown, so it jumps to this frame's state before its
  // events play.
  if (next.resync) syncShown(next.frame);
  if (pendingFrames_.empty()) coalescingFrames_ = false;
  beginFrame(next.frame);
}

void BattlePlayback::step() {
  for (const Camp side : BOTH_CAMPS) shown[side].figure.picture.update();
  const BattleEvent* now = event();
  if (!now || (std::holds_alternative<BattleText>(*now) && !isSpectator_)) return;
  // A running animation sets its own length. Other events count down from 12, so the twelfth step
  // moves on.
  if (view.playing() ? !view.step() : --eventFrames_ <= 0) goOn();
}

Figure BattlePlayback::figureOf(const BattleMon& mon, Camp side, Side seen) const {
  const Table data = game_.data();
  const std::string species = speciesKey(data, mon);
  if (species.empty()) return {};
  // Form letters become numbers from 1: 'A' gives 1, and 'C' gives 'C' - 'A' + 1 = 3.
  const MonPicture::Look look{mon.shiny, mon.form ? std::optional(*mon.form - 'A' + 1) : std::nullopt};
  const Table record = Table::make({{"species"_n, species}, {"level"_n, mon.level}, {"hp"_n, mon.hp}});
  return Figure::ofSpecies(data, side, species, MonPicture::ofSpecies(data, species, "battle", look, seen, record));
}

Figure BattlePlayback::seenFromFront(Camp side) const {
  const auto& mon = shown[side].mon;
  return mon ? figureOf(*mon, side, Side::front) : Figure();
}

// A picture is made anew only for another look.
void BattlePlayback::show(Camp side, const BattleMon& mon) {
  Shown& place = shown[side];
  // Compared before place.mon is overwritten. A change of hp or level alone keeps the figure.
  if (!place.mon || !looksLike(*place.mon, mon)) place.figure = figureOf(mon, side, Figure::viewOf(side));
  place.mon = mon;
}

void BattlePlayback::syncShown(const BattleState& frame) {
  show(Camp::player, frame.player);
  show(Camp::enemy, frame.enemy);
}

void BattlePlayback::begin(const BattleText&) {
  if (isSpectator_) eventFrames_ = SPECTATOR_TEXT_HOLD_FRAMES;
}

// One that the dataset lacks, or that the player doesn't want to see, takes no time.
void BattlePlayback::begin(const BattleAnimation& event) {
  const Camp user = campOf(event.side);
  AnimView::Cue cue{event.moveKey, user, event.parameter};
  for (const Camp side : BOTH_CAMPS)
    if (shown[side].mon) cue.species[side] = speciesKey(game_.data(), *shown[side].mon);
  // With nothing playing, a count of 1 runs out at the next step().
  if (!Context(game_).options().battleScene() || !view.start(cue)) eventFrames_ = 1;
}

void BattlePlayback::begin(const BattleHp& event) {
  // Only the shown copy changes, so the hp moves at this event and not when the frame arrives.
  if (auto& mon = shown[campOf(event.side)].mon) {
    mon->hp = event.hp;
    mon->maxHp = event.maxHp;
  }
}

void BattlePlayback::begin(const BattleSwitch& event) {
  show(campOf(event.side), event.mon);
}

void BattlePlayback::begin(const BattleFaint& event) {
  if (auto& mon = shown[campOf(event.side)].mon) mon->hp = 0;
}

}  // namespace kirvane::gen2::wire
