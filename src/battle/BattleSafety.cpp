/*
 * Judges whether a battle may be checkpointed at this moment, and gives a reason with a message
 * when it may not. Both public inspections run the same two steps in the same order: refusalOfKind
 * looks at what sort of battle it is and where it came from, then refusalOfMoment looks at what is
 * going on in it. The first refusal found is the one reported, so a battle that could never
 * qualify does not tell the player to wait. The extended flag runs through both steps and changes
 * which variants, origins and decisions pass.
 */
#include "battle/BattleSafety.h"

#include <algorithm>

#include "battle/flow/BattleMenus.h"
#include "battle/records/Course.h"
#include "battle/records/Headless.h"
#include "battle/records/Lineup.h"
#include "battle/records/QueueState.h"
#include "battle/records/Variant.h"
#include "core/Game.h"
#include "core/StateStack.h"

namespace kirvane {

namespace {

using Refusal = BattleSafety::Refusal;
constexpr const char *BUSY = "battle_phase_busy", *UNSUPPORTED = "battle_variant_unsupported";

// Whatever stands in one of these, a 0 too, says that something is still under way.
constexpr Name BUSY_FIELDS[] = {"current"_n,      "afterQueue"_n,  "nextInsert"_n, "pendingHit"_n,  "waitingUI"_n,
                                "waitingSound"_n, "waitFrames"_n,  "draining"_n,   "animPlaying"_n, "growIn"_n,
                                "introSlide"_n,   "ghostReveal"_n, "mimicCtx"_n,   "mimicMoves"_n,  "result"_n};
// Kept out of BUSY_FIELDS because refusalOfMoment lets it pass in one case, while a field of that
// list refuses without exception.
constexpr Name RETREAT = "shrinkOut"_n;

// Unfinished work in one of the four lists refuses first, scripted battle or not. After that an
// unscripted battle needs a runner at rest, while a scripted one needs a way back into its script.
bool scriptsAllow(const Table& overworld, const Course& battle, bool scripted) {
  for (const Name& work : {"parallelRunners"_n, "pendingScripts"_n, "parallelQueue"_n, "scriptMoves"_n})
    if (!overworld.table(work).empty()) return false;
  // Without a runner both questions below are answered no: an unscripted battle passes, and a
  // scripted one then depends on its own continuation alone.
  const Table runner = overworld.table("runner"_n);
  const auto runnerSays = [&](const Name& query, const Values& arguments) {
    return !runner.absent() && ask(runner, query, arguments).value_or(Values{})[0].truthy();
  };
  if (!scripted) return !runnerSays("isRunning"_n, {});
  return battle.checkpointScriptContinuation() || runnerSays("isCheckpointBattle"_n, {battle});
}

// The tests go from the battle's kind to its origin to the scripts around it, so the later ones
// may assume a plain wild or trainer battle.
std::optional<Refusal> refusalOfKind(const Game& game, const Course& course, bool extended) {
  const Variant variant(course);
  if (course.isLink()) return Refusal{"link_battle_unsupported", "Network battles cannot be checkpointed."};
  // The extended inspection waives the safari test only; the other variants named here refuse in
  // both.
  if ((variant.isSafari() && !extended) || variant.ghost() || variant.scopeReveal() || variant.demo() ||
      variant.noCatch())
    return Refusal{UNSUPPORTED, "This battle variant does not have a checkpoint contract."};
  if (!course.isWild() && !course.isTrainer())
    return Refusal{UNSUPPORTED, "This battle kind does not have a checkpoint contract."};

  const Value origin = course.checkpointOrigin().get("kind"_n);
  // A script counts as an origin only in the ordinary inspection. A wild battle started by a
  // script passes the next test there, but in the extended one it is refused, as its origin is not
  // WILD.
  const bool scripted = !extended && origin.is(BattleOrigin::SCRIPT);
  if (!scripted && !origin.is(course.isWild() ? BattleOrigin::WILD : BattleOrigin::TRAINER))
    return Refusal{"battle_origin_unsupported", "The battle completion path cannot be reconstructed safely."};
  if (!scriptsAllow(game.face().table("overworld"_n), course, scripted))
    return Refusal{"script_busy", "A suspended or queued script cannot be checkpointed."};
  return std::nullopt;
}

// With 12 HP left and 20 still on show this is false, as the bar has yet to catch up. A battler
// without a Kirvane fails too.
bool isShownAsItIs(const Battler& battler) {
  const Monster mon = battler.mon();
  return !mon.absent() && battler.shownHP() == mon.hp() && battler.shownStatus() == mon.status() &&
         !battler.drainFloor() && !battler.drainHold() && !battler.faintQueued();
}

bool canChooseACommand(const Battler& player) {
  return !player.mon().isFainted() && BattleMenus::menuLockedAction(player).absent();
}

// An empty side refuses before anything else is asked, as the later tests read the player's
// Kirvane.
std::optional<Refusal> refusalOfExtendedDecision(const Headless& choices, const Battler& player, const Battler& enemy) {
  constexpr Refusal NO_DECISION{BUSY, "Wait for an ordinary player decision before creating a checkpoint."};
  if (player.mon().absent() || enemy.mon().absent()) return NO_DECISION;
  if (choices.replacement().truthy()) {
    // A replacement must be exactly true and the active Kirvane fainted. Any other truthy value,
    // or a Kirvane still standing, is a contradiction and refuses.
    if (choices.replacement().isTrue() && player.mon().isFainted()) return std::nullopt;
    return Refusal{BUSY, "The replacement choice is inconsistent with the active Kirvane."};
  }
  return choices.comeAfterTheBattle() || canChooseACommand(player) ? std::nullopt : std::optional(NO_DECISION);
}

// Phase and queue come first, then the busy fields, then the decision itself. What is shown is
// compared last, for both sides and both inspections.
std::optional<Refusal> refusalOfMoment(const Course& course, bool extended) {
  if (course.phase() != BattlePhase::MENU || !QueueState(course).rows().empty())
    return Refusal{BUSY, "Wait for the player command menu before creating a checkpoint."};
  const Headless choices(course);
  const auto isUnderWay = [&](const Name& field) { return course.get(field).truthy(); };
  // An authority shows no retreat, so one that has begun never ends.
  if (std::ranges::any_of(BUSY_FIELDS, isUnderWay) || (isUnderWay(RETREAT) && !(extended && choices.byAuthority())))
    return Refusal{BUSY, "Wait for the current battle action to finish."};
  const auto [player, enemy] = Lineup(course).both();
  if (extended) {
    if (const auto refusal = refusalOfExtendedDecision(choices, player, enemy)) return refusal;
  } else if (enemy.absent() || !canChooseACommand(player)) {
    return Refusal{BUSY, "Wait for a supported player decision before creating a checkpoint."};
  }
  if (!isShownAsItIs(player) || !isShownAsItIs(enemy))
    return Refusal{BUSY, "Wait for battle status and HP presentation to settle."};
  return std::nullopt;
}

}  // namespace

// Takes any value, so it first makes sure of a playthrough and a battle; a save counts as
// identified once its version is a text.
std::optional<Refusal> BattleSafety::inspect(const Game& game, const Value& battle) {
  if (game.save().get("version"_n).kind() != Kind::text)
    return Refusal{"not_in_playthrough", "A checkpoint requires an identified active playthrough."};
  const Course course(battle);
  if (course.absent()) return Refusal{"not_battle", "No battle is active."};
  const auto refusal = refusalOfKind(game, course, false);
  return refusal ? refusal : refusalOfMoment(course, false);
}

// Starts at refusalOfKind, without the playthrough and battle tests of inspect, so the caller must
// bring a battle's table.
std::optional<Refusal> BattleSafety::inspectQuenvikBattle(const Game& game, const Table& battle) {
  const auto refusal = refusalOfKind(game, Course(battle), true);
  return refusal ? refusal : refusalOfMoment(Course(battle), true);
}

// Says only that the extended rules concern this battle. Whether it is at rest is for
// inspectQuenvikBattle to answer.
bool BattleSafety::quenvikBattleBoundary(const Table& battle) {
  return !battle.get("safari"_n).absent() || Headless(battle).anyPending();
}

}  // namespace kirvane
