/*
 * Decides whether a given record may be restored, and hands back the copy that passed. The format
 * and kind are looked at first, then the record is copied, and its identity, random state,
 * position and progress are checked on that copy. The battle comes last, so its checks can rely on
 * the rest. The first failed demand ends the process with its own code.
 */
#include "base/text/SaveSerializer.h"
#include "core/Data.h"
#include "map/Map.h"
#include "save/Validation.h"
#include "world/checkpoint/Checkpoint.h"
#include "world/checkpoint/Checks.h"
#include "world/checkpoint/Plain.h"

namespace kirvane::checkpoints {

namespace {

// The engine version only has to be text, as it isn't compared with the expected one. The game
// version and playthrough must match both the expected identity and the one inside the recorded
// save.
void checkIdentity(const CheckpointRecord& record, const Identity& expected) {
  const Identity own = record.identity();
  demand(isText(own.engineVersion()) && isText(own.gameVersion()) && isText(own.playthroughId()), CORRUPT,
         "Checkpoint identity is missing or corrupt.");
  demand(own.gameVersion().is(expected.gameVersion()), "wrong_game", "Checkpoint belongs to another game version.");
  demand(own.playthroughId().is(expected.playthroughId()), "wrong_playthrough",
         "Checkpoint belongs to another playthrough.");
  demand(!record.save().player().absent() && !record.position().absent(), CORRUPT,
         "Checkpoint progress or runtime data is missing.");
  const Identity stamped = Identity::of(record.save());
  demand(stamped.gameVersion().is(own.gameVersion()) && stamped.playthroughId().is(own.playthroughId()), CORRUPT,
         "Checkpoint progress identity is inconsistent.");
}

void checkPosition(const CheckpointRecord& record, const Table& data) {
  const Position at = record.position(), saved = Position::in(record.save());
  demand(isText(at.map()) && isWhole(at.x()) && isWhole(at.y()) && directionNamed(at.facing().text()) &&
             at.surfing().kind() == Kind::boolean,
         CORRUPT, "Overworld position is missing or corrupt.");
  // The position is stored twice, in the save and beside it. Restoring lays the second over the
  // first, so a disagreement would otherwise go unnoticed.
  demand(saved.map().is(at.map()) && saved.x().is(at.x()) && saved.y().is(at.y()) && saved.facing().is(at.facing()) &&
             saved.surfing().is(at.surfing()),
         CORRUPT, "Progress and runtime position disagree.");
  const Table map = Data(data).maps().table(at.map());
  demand(!map.absent(), "invalid_map", "Checkpoint references a map that is unavailable.");
  const Cell size = Map::sizeOf(map);
  // Cells count from 0: on a map 20 cells wide, x may be 0 to 19.
  demand(isWhole(at.x(), 0, size.x - 1) && isWhole(at.y(), 0, size.y - 1), "invalid_position",
         "Checkpoint position is outside the map.");
}

// A continued save is fitted to the dataset. A checkpoint is exact, so it must need no fitting.
bool fitsAsItIs(const Save& progress, const Table& data) try {
  // Comparing the text before and after catches a change that validation made without reporting
  // it. An exception counts as not fitting.
  const std::string before = SaveSerializer::encode(progress);
  return validate(progress, data).nothingToShow() && SaveSerializer::encode(progress) == before;
} catch (const std::exception&) {
  return false;
}

}  // namespace

CheckpointRecord validated(const Value& given, const Table& data, const Identity& expected) {
  CheckpointRecord record(given);
  demand(!record.absent(), CORRUPT, "Checkpoint root must be a table.");
  demand(record.format().is(Checkpoint::FORMAT), "unsupported_format", "This checkpoint format is not supported.");
  const bool ofBattle = record.kind().is(Checkpoint::BATTLE);
  demand(ofBattle || record.kind().is(Checkpoint::OVERWORLD), "unsupported_runtime_kind",
         "This checkpoint runtime kind is not supported.");
  record = CheckpointRecord(copyOrRefuse(given, CORRUPT, "Checkpoint is not data-only: "));

  checkIdentity(record, expected);
  // A record without a random state is allowed; restoring it leaves the generator as it is.
  demand(record.rng().absent() || !Luck(record.rng()).state().empty(), CORRUPT, "Checkpoint RNG state is corrupt.");
  checkPosition(record, data);
  demand(fitsAsItIs(record.save(), data), BAD_CONTENT, "Checkpoint references unavailable or invalid game content.");
  if (ofBattle)
    validateBattle(record, data);
  else
    demand(record.battle().absent(), CORRUPT, "Overworld checkpoint contains unexpected battle state.");
  return record;
}

}  // namespace kirvane::checkpoints
