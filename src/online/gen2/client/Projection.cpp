/*
 * Turns the client's state into calls on the stage. interactionOpened and snapshotTaken keep a
 * deadline for a scene that the server has begun and no snapshot shows yet. project then checks
 * that deadline, shows the newest world, closes what is over, tells news and opens at most one
 * further thing. Scenes, battles and news that were shown are reported back to the client, whose
 * state decides what the next call does. A rule that doesn't hold raises through require, which
 * nothing here catches.
 */
#include "online/gen2/client/Projection.h"

#include "online/gen2/client/AuthoritativeClient2.h"

namespace kirvane::gen2::wire {

namespace {

using Mode = Player::Mode;

// Measured on client_.time(): a scene opened at 100 without its snapshot makes project raise from
// 130 on.
constexpr double STORY_SNAPSHOT_SECONDS = 30;

}  // namespace

void Projection::begin(bool withPrologue) {
  prologue_ = withPrologue ? Prologue::pending : Prologue::over;
}

bool Projection::prologueEnded() {
  // Gives true once for a prologue that was shown: the first call moves the state to over, and
  // only from then on does project show the world.
  if (prologue_ != Prologue::shown) return false;
  prologue_ = Prologue::over;
  return true;
}

void Projection::interactionOpened() {
  const Interaction& opened = *client_.interactions().open();
  const Snapshot* snapshot = client_.snapshot();
  const Player* player = client_.localPlayer();
  const bool isServers = opened.kind == Interaction::Kind::storyEvent && !opened.inputSeq;
  // Any other interaction must already be on the snapshot's map, if there is a snapshot. A scene
  // of the server's own gets time instead, unless the player is already in dialogue on its map.
  if (!isServers)
    require(!snapshot || snapshot->zone == opened.mapId, "Gen 2 interaction map conflicts with the canonical snapshot");
  else if (!player || player->zoneId != opened.mapId || player->mode != Mode::dialogue)
    storyDeadline_ = client_.time() + STORY_SNAPSHOT_SECONDS;
}

void Projection::snapshotTaken() {
  if (!storyDeadline_) return;
  const std::string& mapId = client_.interactions().open()->mapId;
  const Player* player = client_.localPlayer();
  // The first snapshot after the deadline was set has to fit; there is no second try. This check
  // also rules out a null player for the one below.
  require(client_.snapshot()->zone == mapId && player && player->zoneId == mapId,
          "Gen 2 pending story map conflicts with the canonical snapshot");
  require(player->mode == Mode::dialogue, "Gen 2 pending story did not enter authoritative dialogue mode");
  storyDeadline_.reset();
}

bool Projection::storyLeadsOn() const {
  const auto* story = client_.interactions().open(Interaction::Kind::storyEvent);
  const auto& result = client_.interactions().commandResult();
  return story && story->closeSent && result && result->applied();
}

void Projection::project(Presentation& stage, bool hasReadAll) {
  // Stands before the test for a snapshot, so that the wait ends even when none has ever come.
  require(!storyDeadline_ || client_.time() < *storyDeadline_, "Quenvik Gen 2 story snapshot timed out.");
  if (!client_.snapshot()) return;
  if (prologue_ != Prologue::over) {
    if (std::exchange(prologue_, Prologue::shown) == Prologue::pending) stage.showPrologue();
    return;
  }
  // A copy, so that all steps below judge by the same player, whatever the calls on the client and
  // the stage change.
  const Player player = *client_.localPlayer();
  stage.showWorld(*client_.snapshot());
  giveWay(stage, player);
  endWhatIsOver(stage, player);
  tellNews(stage, player);
  if (hasReadAll) requireSound(player);
  if (!isReady(player)) return;

  if (player.mode == Mode::dialogue) {
    if (const auto& opened = *client_.interactions().open(); !opened.presented) {
      stage.openInteraction(opened);
      client_.interactions().presented();
    }
  } else if (const auto& battle = client_.fights().battle(); battle && battle->isNews()) {
    stage.showBattle(battle->frame);
    client_.fights().battleShown();
  } else if (const auto& watched = client_.fights().watched(); watched && watched->duel && watched->duel->isNews()) {
    stage.showSpectated(watched->duel->frame);
    client_.fights().duelShown();
  } else if (hasReadAll) {
    askForDuel(stage);
  }
}

// Anyone near can send a challenge at any moment, and a duel of others can go on for long. Both give way to whatever
// else the player is in.
void Projection::giveWay(Presentation& stage, const Player& player) {
  Fights& fights = client_.fights();
  const FieldRequests& field = client_.field();
  const bool isTakenUp = player.mode != Mode::world || client_.interactions().open() || fights.battle();
  if (const auto withdrawn = fights.takeWithdrawn()) stage.withdrawDuel(*withdrawn);
  // Loot or a field result still to be shown makes a challenge give way, but a watched duel goes
  // on through them.
  if (fights.incoming() && (isTakenUp || fights.watched() || field.result() || field.loot())) declineDuel(stage);
  if (fights.watched() && isTakenUp)
    client_.send([&] { return fights.stopWatching(client_.protocol(), fights.watched()->encounterId); });
}

void Projection::endWhatIsOver(Presentation& stage, const Player& player) {
  Fights& fights = client_.fights();
  if (const auto* opened = client_.interactions().open();
      opened && opened->presented && player.mode != Mode::dialogue) {
    require(opened->closeSent || !fights.battle(), "Quenvik Gen 2 authority opened dialogue and battle together.");
    stage.endInteraction(opened->interactionSeq);
    client_.interactions().ended();
  }
  // isClosing alone isn't enough: the battle stays on the stage while the snapshot still has the
  // player in that same encounter.
  if (const auto& battle = fights.battle();
      battle && battle->isClosing() &&
      (player.mode != Mode::battle || player.encounterId != battle->frame.encounterId)) {
    stage.endBattle(battle->frame.encounterId, battle->frame.revision);
    fights.battleEnded(client_.protocol());
  }
  if (const auto& watched = fights.watched(); watched && watched->over) {
    if (watched->presented) stage.endSpectated(watched->encounterId);
    fights.watchingEnded();
  }
}

// What has come of the player's own steps and moves. They read it before anything else opens, or once it is over.
void Projection::tellNews(Presentation& stage, const Player& player) {
  const auto* opened = client_.interactions().open();
  const auto& battle = client_.fights().battle();
  const auto& watched = client_.fights().watched();
  if ((opened && opened->presented) || (battle && battle->presented) || (watched && watched->presented)) return;

  FieldRequests& field = client_.field();
  if (const auto& loot = field.loot()) {
    stage.showLoot(*loot);
    field.lootShown();
  }
  const auto& result = field.result();
  if (!result) return;
  const FieldState &seen = client_.snapshot()->field, &now = *client_.protocol().fieldState();
  const FieldAction action = result->asked.intent.action;
  // Revisions count only within one epoch of one map. With the field state at revision 8, a
  // snapshot at 7 isn't there yet, and one at 8 or 9 is.
  const bool isThere =
      player.zoneId == now.mapId && seen.mapId == now.mapId && seen.epoch == now.epoch && seen.revision >= now.revision;
  // Only an applied action that leads to another map waits. Meanwhile the result stays in place,
  // so isReady opens nothing in the world.
  if (result->applied() && leadsToAnotherMap(action) && !isThere) return;
  // Whoever has surfed, fished or shaken a tree sees the battle that has come of it.
  if (!result->encounterPending || !battle) stage.showFieldResult(action, *result, now);
  field.resultShown();
}

bool Projection::isReady(const Player& player) const {
  const auto* opened = client_.interactions().open();
  const auto& battle = client_.fights().battle();
  // An interaction opened by input 12 waits for an ackSeq of 12; one without an inputSeq counts as
  // 0.
  if (player.mode == Mode::dialogue)
    return opened && client_.snapshot()->zone == opened->mapId && player.zoneId == opened->mapId &&
           player.ackSeq >= opened->inputSeq.value_or(0);
  if (player.mode == Mode::battle) return battle && battle->frame.encounterId == player.encounterId;
  // A complete battle doesn't hold up the world, so project can still show its last frame there.
  return !opened && !(battle && battle->frame.kind != BattleState::Kind::complete) && !client_.field().result();
}

// A scene or a battle may come before the snapshot that shows the player in it, or behind it. But once both are there
// they must fit each other.
void Projection::requireSound(const Player& player) const {
  const auto* opened = client_.interactions().open();
  const auto& battle = client_.fights().battle();
  const bool isAwaited = storyDeadline_.has_value();  // by the next snapshot
  if (opened && !isAwaited) {
    const bool isLeft = player.mode == Mode::world && storyLeadsOn();
    require(isLeft || (client_.snapshot()->zone == opened->mapId && player.zoneId == opened->mapId),
            "Quenvik Gen 2 interaction map changed unexpectedly.");
    // For inputSeq 12 and nothing presented yet: the world at ackSeq 11 is fine, as the scene came
    // early; dialogue at 11 and the world at 12 both raise.
    const bool isAcknowledged = !opened->inputSeq || player.ackSeq >= *opened->inputSeq;
    require(opened->presented || player.mode != Mode::dialogue || isAcknowledged,
            "Quenvik Gen 2 dialogue preceded its authoritative input acknowledgement.");
    require(opened->presented || player.mode != Mode::world || !isAcknowledged,
            "Quenvik Gen 2 interaction did not enter authoritative dialogue mode.");
  }
  if (!battle) return;
  require(player.mode != Mode::dialogue || opened, "Quenvik Gen 2 battle entered dialogue mode.");
  require(player.mode != Mode::battle || player.encounterId == battle->frame.encounterId,
          "Quenvik Gen 2 battle snapshot encounter does not match.");
  require(player.mode != Mode::world || !battle->presented ||
              (battle->frame.kind == BattleState::Kind::complete && battle->closeSent),
          "Quenvik Gen 2 battle returned to world before authority close.");
}

void Projection::declineDuel(Presentation& stage) {
  // A copy, as its id and whether it was presented are still needed after respond has dealt with
  // the original.
  const Fights::Incoming incoming = *client_.fights().incoming();
  const DuelChallenge& challenge = incoming.challenge;
  client_.send([&] { return client_.fights().respond(challenge.challengeId, false, challenge.style); });
  if (incoming.presented) stage.withdrawDuel(challenge.challengeId);
}

void Projection::askForDuel(Presentation& stage) {
  const auto& incoming = client_.fights().incoming();
  if (!incoming || incoming->presented) return;
  // An answer that is neither now nor never changes nothing, so the next call that gets here asks
  // again.
  const auto asked = stage.askForDuel(incoming->challenge);
  if (asked == Presentation::Asked::now) client_.fights().challengeShown();
  if (asked == Presentation::Asked::never) declineDuel(stage);
}

}  // namespace kirvane::gen2::wire
