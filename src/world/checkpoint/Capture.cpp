// When a checkpoint may be taken, and taking it.
#include <algorithm>

#include "base/Merge.h"
#include "battle/BattleSafety.h"
#include "battle/BattleState.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "script/ScriptRunner.h"
#include "world/OverworldController.h"
#include "world/checkpoint/BattleCheckpoint.h"
#include "world/checkpoint/Checkpoint.h"
#include "world/checkpoint/Plain.h"
#include "world/field/FieldAnimation.h"

namespace kirvane {

using namespace checkpoints;

namespace {

// Tables of the overworld in which scripts wait or run beside the main runner. An entry in one of
// them makes the world busy.
constexpr Name SCRIPT_WORK[] = {"parallelRunners"_n, "pendingScripts"_n, "parallelQueue"_n, "scriptMoves"_n};
constexpr Name ANIMATION_FLAGS[] = {"engaging"_n, "emote"_n, "bramHop"_n, "healAnim"_n};  // beside a FieldAnimation

// Null unless there is an overworld with a map that has a text id and a player on it. Callers may
// follow the pointer without a test once inspect has passed.
OverworldController* overworldOf(const Game& game) {
  auto* world = objectOf<OverworldController>(game.face().get("overworld"_n));
  return world && isText(world->map().get("id"_n)) && !world->player().absent() ? world : nullptr;
}

// This can write to the save, although the game is const here: ensureId gives it an id if it has
// none.
void identify(const Game& game) {
  demand(!Playthrough(game.save()).ensureId().empty(), "not_in_playthrough",
         "The active playthrough could not be identified.");
}

bool scriptsBusy(const OverworldController& world) {
  return world.runner().isRunning() ||
         std::ranges::any_of(SCRIPT_WORK, [&](const Name& work) { return !world.face().table(work).empty(); });
}

// The first failed demand decides what the player is told, so the order is part of the behaviour.
// An open menu is reported before anything that goes on beneath it.
void inspectOverworld(const Game& game, const OverworldController& world) {
  const Table fields = world.face();
  const auto isSet = [&](const Name& field) { return fields.get(field).truthy(); };
  demand(game.stack().top().is(fields), "screen_busy", "Close the active menu or screen before creating a checkpoint.");
  identify(game);
  demand(!isSet("transitioning"_n), "transition_busy", "Wait for the map transition to finish.");
  demand(!scriptsBusy(world), "script_busy", "Wait for the active or queued script to finish.");
  demand(std::ranges::none_of(ANIMATION_FLAGS, isSet) && std::ranges::none_of(FieldAnimation::FIELDS, isSet),
         "animation_busy", "Wait for the overworld animation to finish.");
  // Both must be clear, because the record keeps a whole cell and a facing, and has no place for a
  // step halfway done.
  demand(!world.player().moving() && !world.player().target(), "movement_busy",
         "Wait for movement to settle on a tile.");
}

// Where quenvikBattleBoundary holds, the second inspection replaces the answer of the first, and
// may lift the refusal altogether. The id is ensured last, so a refused battle doesn't get that
// far.
void inspectBattle(const Game& game, const Table& battle) {
  auto refusal = BattleSafety::inspect(game, battle);
  if (refusal && BattleSafety::quenvikBattleBoundary(battle))
    refusal = BattleSafety::inspectQuenvikBattle(game, battle);
  if (refusal) throw Refused({refusal->reason, refusal->message});
  identify(game);
}

// Gives the save as it would be written now, without touching the live one. The shallow copy
// allows `options` to be cleared, since a checkpoint doesn't carry them. The full copy has to come
// before captureSave, which would otherwise write into tables that the live save shares.
Save progressOf(const Game& game, const OverworldController& world) {
  constexpr const char* FAILED = "capture_failed";
  Table live = Merge::shallowCopy(game.save());
  live.set("options"_n, {});
  const Result<Table> progress = dataCopy(live);
  demand(static_cast<bool>(progress), FAILED, "Progress contains non-serializable runtime data.");
  try {
    world.captureSave(*progress);
  } catch (const std::exception& failure) {
    // Turned into a refusal, since capture lets no other exception become an answer.
    throw Refused({FAILED, std::string("Could not synchronize overworld progress: ") + failure.what()});
  }
  // Copied once more, because captureSave may have put tables of the running world into the
  // progress.
  return Save(copyOrRefuse(*progress, FAILED, "Synchronized progress is not data-only: "));
}

}  // namespace

// The kind is set before the detailed inspection, so a battle that is refused is still reported as
// a battle. It stays unknown when there is no playthrough or overworld. The overworld is required
// under a battle too.
Checkpoint::Capability Checkpoint::inspect(Game* game) {
  const char* kind = UNKNOWN;
  try {
    demand(game && isText(game->save().get("version"_n)), "not_in_playthrough",
           "A checkpoint requires an identified active playthrough.");
    const OverworldController* world = overworldOf(*game);
    demand(world, "not_overworld", "Only a settled overworld can be checkpointed.");
    const Table top = game->stack().top();
    const bool inBattle = objectOf<BattleState>(top);
    kind = inBattle ? BATTLE : OVERWORLD;
    inBattle ? inspectBattle(*game, top) : inspectOverworld(*game, *world);
    return {kind};
  } catch (const Refused& refused) {
    return {kind, refused.refusal};
  }
}

// Inspects first, so the overworld is known to exist below. In a battle the position is read from
// the progress, which captureSave has just brought up to date; on the map it is read from the
// player.
std::variant<Table, Refusal> Checkpoint::capture(Game* game) try {
  const auto [kind, refusal] = inspect(game);
  if (refusal) return *refusal;
  const OverworldController& world = *overworldOf(*game);
  const Save progress = progressOf(*game, world);
  if (const auto* battle = objectOf<BattleState>(game->stack().top()))
    return CheckpointRecord::of(FORMAT, kind, progress, Position::in(progress), BattleCheckpoint::capture(*battle));
  const Entity player = world.player();
  const Position position = Position::of(world.map().id(), player.cell().x, player.cell().y,
                                         directionName(player.facing()), player.surfing());
  return CheckpointRecord::of(FORMAT, kind, progress, position, {});
} catch (const Refused& refused) {
  return refused.refusal;
}

}  // namespace kirvane
