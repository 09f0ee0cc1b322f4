#include "online/gen2/client/Projection.h"

#include "online/gen2/client/AuthoritativeClient2.h"

namespace kirvane::gen2::wire {

namespace {

using Mode = Player::Mode;

constexpr double STORY_SNAPSHOT_SECONDS = 30;

bool isAutomaticStory(const Interaction& interaction) {
  return interaction.kind == Interaction::Kind::storyEvent && !interaction.inputSeq;
}

}  // namespace

void Projection::begin(bool withPrologue) {
  prologue_ = withPrologue ? Prologue::pending : Prologue::over;
}

bool Projection::prologueEnded() {
  if (prologue_ != Prologue::shown) return false;
  prologue_ = Prologue::over;
  return true;
}

void Projection::interactionOpened() {
  const Interaction& opened = *client_.interactions().open();
  const Snapshot* snapshot = client_.snapshot();
  const Player* player = client_.localPlayer();
  if (!isAutomaticStory(opened)) {
    require(!snapshot || snapshot->zone == opened.mapId, "Gen 2 interaction map conflicts with the canonical snapshot");
  } else if (!player || player->zoneId != opened.mapId || player->mode != Mode::dialogue) {
    storyDeadline_ = client_.time() + STORY_SNAPSHOT_SECONDS;
  }
}

void Projection::snapshotTaken() {
  const Snapshot& snapshot = *client_.snapshot();
  const Player* player = client_.localPlayer();
  const auto& battle = client_.fights().battle();
  if (battle && battle->isClosing() && !battleProof_ && player && player->mode == Mode::world)
    battleProof_ = {battle->frame.encounterId, snapshot.zone, snapshot.field.epoch, battle->frame.revision,
                    snapshot.field.revision};
  if (!storyDeadline_) return;
  const std::string& mapId = client_.interactions().open()->mapId;
  require(snapshot.zone == mapId && player && player->zoneId == mapId,
          "Gen 2 pending story map conflicts with the canonical snapshot");
  require(player->mode == Mode::dialogue, "Gen 2 pending story did not enter authoritative dialogue mode");
  storyDeadline_.reset();
}

bool Projection::storyLeadsOn() const {
  const auto* story = client_.interactions().open(Interaction::Kind::storyEvent);
  const auto& result = client_.interactions().commandResult();
  return story && story->closeSent && result && result->applied();
}

// A battle is over, and the story goes on where the player stands.
bool Projection::battleLeadsToStory(const Player& player) const {
  const auto* story = client_.interactions().open();
  const auto& battle = client_.fights().battle();
  const Snapshot& snapshot = *client_.snapshot();
  return story && !story->presented && isAutomaticStory(*story) && battle && battle->isClosing() &&
         battle->frame.encounter != BattleState::Encounter::pvp && battleProof_ &&
         battleProof_->encounterId == battle->frame.encounterId && battleProof_->revision == battle->frame.revision &&
         battleProof_->mapId == story->mapId && story->mapId == snapshot.zone && player.zoneId == snapshot.zone &&
         battleProof_->fieldEpoch == snapshot.field.epoch && battleProof_->fieldRevision <= snapshot.field.revision;
}

void Projection::project(Presentation& stage) {
  require(!storyDeadline_ || client_.time() < *storyDeadline_, "Quenvik Gen 2 story snapshot timed out.");
  if (!client_.snapshot()) return;
  if (prologue_ != Prologue::over) {
    if (std::exchange(prologue_, Prologue::shown) == Prologue::pending) stage.showPrologue();
    return;
  }
  require(client_.localPlayer(), "Quenvik Gen 2 snapshot has no local player.");
  const Player player = *client_.localPlayer();
  const bool intoStory = battleLeadsToStory(player), intoBattle = client_.fights().battle() && storyLeadsOn();
  if (const auto withdrawn = client_.fights().takeWithdrawn()) stage.withdrawDuel(*withdrawn);
  if (client_.fights().incoming() && isTakenUp(player)) declineDuel(stage);
  requireOneMode(player, intoStory || intoBattle);
  if (storyDeadline_) return;  // the world stays as it was until the player is in that scene
  if (intoBattle && player.mode == Mode::dialogue) return;  // likewise until they are in the battle
  requireSoundInteraction(player);
  requireSoundBattle(player, intoStory);

  stage.showWorld(*client_.snapshot());
  if (intoStory) endBattle(stage);
  if (intoBattle) endInteraction(stage);
  projectLoot(stage, player);
  if (projectDuel(stage) || !projectFieldResult(stage, player)) return;
  if (client_.interactions().open())
    projectInteraction(stage, player);
  else if (client_.fights().battle())
    projectBattle(stage, player);
}

bool Projection::isTakenUp(const Player& player) const {
  const FieldRequests& field = client_.field();
  return player.mode != Mode::world || client_.interactions().open() || client_.fights().battle() ||
         client_.fights().watched() || field.result() || field.loot();
}

// Anyone near can send a challenge at any moment, so it gives way to whatever else the player is in.
void Projection::declineDuel(Presentation& stage) {
  const Fights::Incoming incoming = *client_.fights().incoming();
  const DuelChallenge& challenge = incoming.challenge;
  client_.send([&] { return client_.fights().respond(challenge.challengeId, false, challenge.style); });
  if (incoming.presented) stage.withdrawDuel(challenge.challengeId);
}

void Projection::requireOneMode(const Player& player, bool isLedOn) const {
  const bool inScene = client_.interactions().open(), inBattle = client_.fights().battle().has_value();
  const bool isWatching = client_.fights().watched().has_value();
  require(!inScene || !inBattle || isLedOn, "Quenvik Gen 2 authority opened dialogue and battle together.");
  require(!isWatching || (!inScene && !inBattle),
          "Quenvik Gen 2 spectator state collided with another authority mode.");
  require(inScene || player.mode != Mode::dialogue, "Quenvik Gen 2 dialogue snapshot has no matching interaction.");
  require(inBattle || player.mode != Mode::battle, "Quenvik Gen 2 battle snapshot has no matching battle state.");
  require(!isWatching || player.mode == Mode::world, "Quenvik Gen 2 PvP presentation left authoritative world mode.");
}

void Projection::requireSoundInteraction(const Player& player) const {
  const auto* opened = client_.interactions().open();
  if (!opened) return;
  const bool isLeft = !client_.fights().battle() && player.mode == Mode::world && storyLeadsOn();
  require(isLeft || (client_.snapshot()->zone == opened->mapId && player.zoneId == opened->mapId),
          "Quenvik Gen 2 interaction map changed unexpectedly.");
  if (opened->presented) return;
  const bool isAcknowledged = !opened->inputSeq || player.ackSeq >= *opened->inputSeq;
  require(player.mode != Mode::dialogue || isAcknowledged,
          "Quenvik Gen 2 dialogue preceded its authoritative input acknowledgement.");
  require(player.mode != Mode::world || !isAcknowledged,
          "Quenvik Gen 2 interaction did not enter authoritative dialogue mode.");
}

void Projection::requireSoundBattle(const Player& player, bool intoStory) const {
  const auto& battle = client_.fights().battle();
  if (!battle) return;
  require(player.mode != Mode::dialogue || intoStory, "Quenvik Gen 2 battle entered dialogue mode.");
  require(player.mode != Mode::battle || player.encounterId == battle->frame.encounterId,
          "Quenvik Gen 2 battle snapshot encounter does not match.");
  require(player.mode != Mode::world || !battle->presented ||
              (battle->frame.kind == BattleState::Kind::complete && battle->closeSent),
          "Quenvik Gen 2 battle returned to world before authority close.");
}

void Projection::endBattle(Presentation& stage) {
  const BattleState& frame = client_.fights().battle()->frame;
  stage.endBattle(frame.encounterId, frame.revision);
  client_.fights().battleEnded(client_.protocol());
  battleProof_.reset();
}

void Projection::endInteraction(Presentation& stage) {
  stage.endInteraction(client_.interactions().open()->interactionSeq);
  client_.interactions().ended();
}

void Projection::projectLoot(Presentation& stage, const Player& player) {
  const auto& loot = client_.field().loot();
  if (!loot) return;
  require(player.mode == Mode::world && !client_.interactions().open() && !client_.fights().battle(),
          "Quenvik Gen 2 field loot collided with another authority mode.");
  stage.showLoot(*loot);
  client_.field().lootShown();
}

bool Projection::projectDuel(Presentation& stage) {
  Fights& fights = client_.fights();
  if (const auto& incoming = fights.incoming()) {
    if (incoming->presented) return true;
    const auto asked = stage.askForDuel(incoming->challenge);
    if (asked == Presentation::Asked::now) fights.challengeShown();
    if (asked != Presentation::Asked::never) return true;
    declineDuel(stage);
  }
  const auto& watched = fights.watched();
  if (!watched) return false;
  if (watched->over) {
    if (watched->presented) stage.endSpectated(watched->encounterId);
    fights.watchingEnded();
  } else if (watched->duel && watched->duel->isNews()) {
    stage.showSpectated(watched->duel->frame);
    fights.duelShown();
  }
  return true;
}

// False while the player is still on the way to where it happens.
bool Projection::projectFieldResult(Presentation& stage, const Player& player) {
  const auto& result = client_.field().result();
  if (!result) return true;
  const bool inBattle = client_.fights().battle().has_value();
  if (!result->encounterPending || !inBattle) {
    require(player.mode == Mode::world && !client_.interactions().open() && !inBattle,
            "Quenvik Gen 2 field result collided with another authority mode.");
    const FieldState &seen = client_.snapshot()->field, &now = *client_.protocol().fieldState();
    const bool isThere = player.zoneId == now.mapId && seen.mapId == now.mapId && seen.epoch == now.epoch &&
                         seen.revision >= now.revision;
    const FieldAction action = result->asked.intent.action;
    if (result->applied() && leadsToAnotherMap(action) && !isThere) return false;
    stage.showFieldResult(action, *result, now);
  }
  client_.field().resultShown();
  return true;
}

void Projection::projectInteraction(Presentation& stage, const Player& player) {
  const auto& opened = *client_.interactions().open();
  if (opened.presented) {
    if (player.mode == Mode::world) endInteraction(stage);
  } else if (player.mode == Mode::dialogue) {
    stage.openInteraction(opened);
    client_.interactions().presented();
  }
}

void Projection::projectBattle(Presentation& stage, const Player& player) {
  const auto& battle = *client_.fights().battle();
  if (player.mode == Mode::battle && battle.isNews()) {
    stage.showBattle(battle.frame);
    client_.fights().battleShown();
  } else if (player.mode == Mode::world && battle.presented) {
    endBattle(stage);
  }
}

}  // namespace kirvane::gen2::wire
