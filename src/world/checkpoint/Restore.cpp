// Putting the game into a recorded state, as one step that is either taken whole or taken back.
#include <algorithm>

#include "base/BoundTo.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/SaveSerializer.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "hooks/Runtime.h"
#include "ui/field/Saving.h"
#include "world/checkpoint/BattleCheckpoint.h"
#include "world/checkpoint/Checkpoint.h"
#include "world/checkpoint/Checks.h"
#include "world/checkpoint/Plain.h"

namespace kirvane {

using namespace checkpoints;

namespace {

// Turns any standard exception into its text, and nothing means success. Refused is one of them,
// so its message arrives here too, but its code is lost.
std::optional<std::string> failureOf(const std::function<void()>& step) try {
  step();
  return std::nullopt;
} catch (const std::exception& failure) {
  return failure.what();
}

// Works on a copy, so that the record stays as it was for the comparison in verify. The
// playthrough must be taken over while game.save() is still the old save, before the hook puts the
// new one in place. In the overworld the random state comes last, because entering the map may
// draw numbers.
void apply(Game& game, const CheckpointRecord& record, const Table& options) {
  Save progress(copyOrRaise(record.save(), "checkpoint progress decode failed: "));
  progress.set("options"_n, options);
  Merge::layOver(progress.player(), record.position());
  Playthrough(progress).takeOverFrom(game.save());
  if (!ask(game.face(), "restoreCheckpointSave"_n, {progress}))
    throw Error("game has no checkpoint reconstruction path");
  if (record.kind().is(Checkpoint::BATTLE))
    BattleCheckpoint::restore(game, record);
  else
    Luck(record.rng()).restoreRng();
}

// Mods hear of the map's entry and of every screen meanwhile, and may have changed anything.
void verify(Game& game, const CheckpointRecord& record, const std::string& done) {
  const auto captured = Checkpoint::capture(&game);
  if (const auto* refusal = std::get_if<Refusal>(&captured))
    throw Error(done + " state could not be captured: " + refusal->code);
  CheckpointRecord reached(std::get<Table>(captured));
  if (record.rng().absent()) reached.dropRng();
  // A capture is stamped with the running engine's version, while the record may come from
  // another. Levelling this keeps it from counting as a difference.
  reached.identity().engineVersion(record.identity().engineVersion());
  // The encoded forms decide. If they differ but the field-by-field walk finds nothing, the
  // message names the encoding instead of a path.
  if (!SaveSerializer::equalData(record, reached))
    throw Error(done + " state differed at " + firstDifference(record, reached).value_or("canonical encoding"));
}

// What went wrong, if anything did.
std::optional<std::string> reach(Game& game, const CheckpointRecord& record, const std::string& done) {
  // The event goes out only after verification has passed, since anything a listener changed
  // before would count as a failed restore.
  const auto failure = failureOf([&] {
    apply(game, record, game.options());
    verify(game, record, done);
  });
  if (!failure && Runtime::wants("checkpoint.restored"_n))
    Runtime::emit("checkpoint.restored"_n, Table::make({{"game"_n, game.face()}, {"kind"_n, record.kind()}}));
  return failure;
}

// The running game is asked first whether a checkpoint is possible at all; its data and save are
// read only after that.
CheckpointRecord validatedDuringPlay(Game* game, const Value& record) {
  if (const auto refusal = Checkpoint::inspect(game).refusal) throw Refused(*refusal);
  return validated(record, game->data(), Identity::of(Save(game->save())));
}

bool isTitleSession(const Game& game) {
  return std::ranges::any_of(recordsOf(game.face().table("stack"_n).table("states"_n)),
                             [](const Table& screen) { return screen.get("screenId"_n).is("TitleState"); });
}

// Takes the game's face and the player's answer. After a no, nothing is written; after a yes, a
// failed write is shown to the player.
Function savingIfAllowed(const Game& game) {
  return boundTo(game.face(), [](const Values& given) {
    Game* running = objectOf<Game>(given[0]);
    if (running && given[1].truthy() && !running->writeSave()) tellSaveFailed(*running);
    return Values{};
  });
}

// The random state is put back last, so that numbers drawn on the way to the title don't shift it.
void rebuildTitle(Game& game, const Table& preserved, const Luck& luck) {
  game.stack().clear();
  game.face().set("save"_n, preserved);
  ask(game.face(), "adoptSave"_n, {preserved});
  // The game's own way there, so that it knows that nobody plays: the blank save must never be written.
  game.returnToTitle();
  luck.restoreRng();
}

}  // namespace

std::optional<Refusal> Checkpoint::restore(Game* game, const Value& given) try {
  // The present state is captured before anything changes, as it is the only way back. If it can't
  // be captured, the restore is refused with the game untouched.
  const CheckpointRecord record = validatedDuringPlay(game, given), present(granted(capture(game)));
  const Table options = game->options();
  const auto failure = reach(*game, record, "restored");
  if (!failure) return std::nullopt;
  // The way back uses the options from before and isn't verified; only an exception makes it count
  // as failed.
  if (const auto worse = failureOf([&] { apply(*game, present, options); }))
    return Refusal{"rollback_failed", "Checkpoint restore and rollback both failed: " + *worse};
  return Refusal{"restore_failed", "Checkpoint restoration failed: " + *failure};
} catch (const Refused& refused) {
  return refused.refusal;
}

std::optional<Refusal> Checkpoint::resume(Game* game, const Value& given) try {
  demand(game && isTitleSession(*game), "not_at_title", "Checkpoint resume is available only from the title session.");
  const Save blank(game->save());
  // The blank save at the title isn't the playthrough to continue, so the record is held against
  // the selected one.
  const std::string selected = granted(Playthrough(blank).selected()).id;
  const CheckpointRecord record = validated(given, game->data(), Identity::of(blank.version(), selected));
  // No checkpoint of the title is taken, so this copy and the random state are the way back. Both
  // must be taken before takeOverSelected, which acts on the blank save.
  const Table preserved = copyOrRefuse(blank, "title_recovery_unavailable", "Could not preserve the title session: ");
  const Luck luck = Luck::captureRng();
  Playthrough(blank).takeOverSelected();
  const auto failure = reach(*game, record, "resumed");
  if (!failure) return std::nullopt;
  if (const auto worse = failureOf([&] { rebuildTitle(*game, preserved, luck); }))
    return Refusal{"title_recovery_failed", "Checkpoint resume failed and title recovery failed: " + *worse};
  return Refusal{"resume_failed", "Checkpoint resume failed: " + *failure};
} catch (const Refused& refused) {
  return refused.refusal;
}

std::variant<Checkpoint::NormalSave, Refusal> Checkpoint::ensureNormalSave(Game* game, const Value& given) try {
  const CheckpointRecord record = validatedDuringPlay(game, given);
  const Playthrough playthrough(game->save());
  if (playthrough.isStored()) return NormalSave::alreadyExists;
  // Nothing is levelled out here as in verify: engine version and random state have to match as
  // well.
  demand(SaveSerializer::equalData(granted(capture(game)), record), "checkpoint_not_current",
         "The active runtime changed after this checkpoint was captured.");
  // This call is refused even if the player is asked and agrees. The save is then written by the
  // callback, and a later call finds it stored.
  if (playthrough.endangersOther()) {
    // Whoever has said NO isn't asked again and again.
    if (!playthrough.sparesOther()) mayReplaceSavedGame(*game, savingIfAllowed(*game));
    throw Refused({"save_failed", "Another playthrough is saved here, and only the player may give it up."});
  }
  bool written = false;
  // An exception and a plain false both leave `written` false, so they end in the same refusal.
  failureOf([&] { written = game->writeSave(); });
  demand(written, "save_failed", "Could not create the first ordinary progress save.");
  demand(playthrough.isStored(), "save_verify_failed", "The first ordinary progress save could not be verified.");
  return NormalSave::written;
} catch (const Refused& refused) {
  return refused.refusal;
}

}  // namespace kirvane
