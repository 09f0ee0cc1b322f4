/*
 * Carries out the steps of a boot, a frame and a save that all games share, and takes everything
 * down again in `reset`. The steps pass some of their state on through fields of the face:
 * `loadMods` leaves the status there that `activeMods` reads, and `announceCreated` the start time
 * that `stampMeta` hands on. Where an operation asks `byMod` first, a mod that answers replaces it
 * altogether.
 */
#include "app/game/GameOwner.h"

#include "app/Sessions.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "carts/CartSession.h"
#include "core/Strings.h"
#include "display/GameViewport.h"
#include "display/Pipelines.h"
#include "display/Tilt.h"
#include "display/transitions/WipeOrder.h"
#include "hooks/Runtime.h"
#include "host/Clock.h"
#include "host/FolderLock.h"
#include "host/system/HostShell.h"
#include "mods/loader/Loader.h"
#include "mods/manager/ManagerState.h"
#include "online/launch/OnlineRuntime.h"
#include "render/font/Font.h"
#include "save/PersistenceRoot.h"
#include "save/Playthrough.h"
#include "save/SaveMeta.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

// Both pointers lead to members of this same object, so they hold as long as it does.
GameOwner::GameOwner(const ObjectClass& type, bool developer) : Game(type), developer_(developer) {
  input_ = &ownInput_;
  stack_ = &ownStack_;
}

GameOwner::~GameOwner() = default;

void GameOwner::startInput() {
  input().init();
  input().serve(face());
  face().set("input"_n, input().face());
  touchControls_.init(*this);
}

void GameOwner::loadMods() {
  ManagerState::provide();
  mods_ = std::make_unique<Loader>(LoaderOptions{
      .game = this, .developer = developer_, .reviewedOnly = isOnlineLaunch(), .readCart = CartSession::pinsOf});
  // The field is there before `load` runs the loader; the status follows only when `load` has
  // returned.
  face().set("mods"_n, mods_->face());
  mods_->load(data());
  face().set("modStatus"_n, mods_->status());
}

void GameOwner::readLooksAndWords() {
  Font::load(data());
  Theme::load(data());
  Strings::load(data());
}

void GameOwner::announceReady() {
  Runtime::emit("game.ready"_n, Table::make({{"game"_n, face()}}));
}

void GameOwner::restartWithMods() {
  if (byMod("restartWithMods"_n)) return;
  HostShell::restart();
}

void GameOwner::forgetMods() {
  Music::reload();  // a song that failed as one mod had it may be sound in the next session
  Sound::invalidate();
  Pipelines::install({});
  WipeOrder::forget();
  Strings::load({});
  mods_.reset();
}

void GameOwner::reset() {
  closeAuthority();
  despiteFailure("leaving the chat", [this] { chat_.close(); });
  online::OnlineRuntime::finish();
  despiteFailure("letting go of the pad", [this] { touchControls_.end(); });
  // One by one: a screen whose exit fails has left the stack all the same.
  for (int left = stack().count(); left > 0; left--) despiteFailure("leaving a screen", [this] { stack().pop(); });
  endOwnServices();
  input().reset();
  Music::follow(nullptr);
  GameViewport::reset();
  playing_ = false;
  SaveSync::end();
  forgetMods();
  // Comes last, as the exits of screens and the services above may still look up fields.
  for (const auto& [field, value] : face().entries()) face().set(field, {});
}

void GameOwner::stepInputOfMods(double seconds) {
  // The fallback does nothing and the answer is dropped, so mods can act here but not hold up the
  // step.
  if (Runtime::wantsHook("input.step"_n))
    Runtime::call("input.step"_n, [](const Values&) { return Values{}; }, {face(), seconds});
}

void GameOwner::letGoOfButtons() {
  input().reset();
  touchControls_.reset();
}

void GameOwner::advanceRealTime(double realSeconds) {
  constexpr double LONGEST_MUSIC_BACKLOG = 0.25;
  // After a stall of 2 seconds only 0.25 are worked off and the rest is dropped, so the music
  // doesn't race to catch up. What is left below one step waits in the face for the next frame.
  double waiting = std::min(face().get("audioAccum"_n).number() + realSeconds, LONGEST_MUSIC_BACKLOG);
  for (; waiting >= FixedStep::STEP; waiting -= FixedStep::STEP) Music::update(data());
  face().set("audioAccum"_n, waiting);
  Tilt::update(realSeconds);
  Pipelines::update(realSeconds);
  notice_.update(realSeconds);
  saveSync_.update(realSeconds);
  collectGarbage(1);
}

void GameOwner::adoptSave(Table save, bool seedBuckets) const {
  if (byMod("adoptSave"_n, save, seedBuckets) || save.absent()) return;
  // The save gets its `modData` even when there is no loader to adopt it.
  const Table buckets = save.ensure("modData"_n);
  if (mods_) mods_->adoptBuckets(buckets, seedBuckets);
}

Table GameOwner::activeMods() const {
  return face().table("modStatus"_n).table("loaded"_n);
}

void GameOwner::announceCreated(bool atBoot) {
  face().set("sessionStartedAt"_n, wallClockSeconds());
  // The buckets are in place before mods hear of the save, so a listener can already use them.
  adoptSave(save(), atBoot);
  Runtime::emit("save.created"_n, Table::make({{"save"_n, save()}}));
}

void GameOwner::stampMeta(Table save) const {
  save.set("meta"_n, SaveMeta::build(activeMods(), save.table("meta"_n), face().get("sessionStartedAt"_n)));
}

void GameOwner::announceLoaded(const Table& modsDiff) {
  if (!Runtime::wants("save.loaded"_n)) return;
  Runtime::emit("save.loaded"_n,
                Table::make({{"save"_n, save()}, {"meta"_n, save().get("meta"_n)}, {"modsDiff"_n, modsDiff}}));
}

bool GameOwner::writeSave() {
  // Cleared before the first return, so a veto of an earlier attempt can't be taken for the reason
  // of this one.
  bool& wasVetoed = SaveState::shared().wasVetoed = false;
  if (const auto answer = byMod<bool>("writeSave"_n)) return *answer;
  if (!playing_ || isOnlineLaunch()) return false;
  const FolderLock otherWindowsWait(persistenceFolder());  // or one might save between the look and the write
  if (Playthrough(save()).endangersOther()) return false;
  // A mod may begin another game meanwhile. It is not what was to be saved, and must not pass for this one later.
  const auto nameOfGame = [this] { return Save(save()).stamp().get("playthroughId"_n).text(); };
  // Either the same table or the same id will do, since a mod may put a copy of the save in its
  // place.
  const auto goesOn = [&, begun = save(), name = nameOfGame()] { return save().is(begun) || nameOfGame() == name; };
  // Only a false answer is a veto; the fallback says true.
  wasVetoed = Runtime::call("save.write"_n, [](const Values&) { return Values{true}; }, {face()})[0].isFalse();
  if (wasVetoed || !goesOn()) return false;
  saveSync_.beforeWrite();
  // Captured after the hook, so it includes what mods changed there. Listeners of "save.writing"
  // then get the same table that is stored.
  const Table live = capturedSave();
  if (Runtime::wants("save.writing"_n))
    Runtime::emit("save.writing"_n, Table::make({{"save"_n, live}, {"meta"_n, live.get("meta"_n)}}));
  // Those listeners may have begun another game too, so this is asked again. What was captured is
  // stored all the same, but the save now in play takes over from it only if it is still the same
  // game.
  const bool isSameGame = goesOn();
  if (!store(live)) return false;
  if (isSameGame) Playthrough(save()).takeOverFrom(live);  // a mod may have given a copy
  saveSync_.afterWrite();
  return true;
}

bool GameOwner::writeOptions() {
  if (const auto answer = byMod<bool>("writeOptions"_n)) return *answer;
  if (storeOptions()) return true;
  notice_.show(Strings::get("Options not saved!"));
  return false;
}

}  // namespace kirvane
