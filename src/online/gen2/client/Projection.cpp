#include "online/gen2/client/Projection.h"

#include "online/gen2/client/AuthoritativeClient2.h"

namespace kirvane::gen2::wire {

using Mode = Player::Mode;

void Projection::begin(bool withPrologue) {
  prologue_ = withPrologue ? Prologue::pending : Prologue::over;
}

bool Projection::prologueEnded() {
  if (prologue_ != Prologue::shown) return false;
  prologue_ = Prologue::over;
  return true;
}

void Projection::project(Presentation& stage, bool hasReadAll) {
  if (!client_.snapshot()) return;
  if (prologue_ != Prologue::over) {
    if (std::exchange(prologue_, Prologue::shown) == Prologue::pending) stage.showPrologue();
    return;
  }
  const Player player = *client_.localPlayer();
  stage.showWorld(*client_.snapshot());
  giveWay(stage, player);
  endWhatIsOver(stage, player);
  tellNews(stage, player);
  missing_ = missingFor(player);
  if (missing_) return;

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
  if (const auto& battle = fights.battle(); battle && battle->isClosing() && player.mode != Mode::battle) {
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
  const bool isThere =
      player.zoneId == now.mapId && seen.mapId == now.mapId && seen.epoch == now.epoch && seen.revision >= now.revision;
  if (result->applied() && leadsToAnotherMap(action) && !isThere) return;
  // Whoever has surfed, fished or shaken a tree sees the battle that has come of it.
  if (!result->encounterPending || !battle) stage.showFieldResult(action, *result, now);
  field.resultShown();
}

const char* Projection::missingFor(const Player& player) const {
  const auto* opened = client_.interactions().open();
  const auto& battle = client_.fights().battle();
  if (player.mode == Mode::dialogue) {
    const bool isThere = opened && client_.snapshot()->zone == opened->mapId && player.zoneId == opened->mapId &&
                         player.ackSeq >= opened->inputSeq.value_or(0);
    return isThere ? nullptr : "a dialogue snapshot has no matching interaction";
  }
  if (player.mode == Mode::battle) {
    const bool isThere = battle && battle->frame.encounterId == player.encounterId;
    return isThere ? nullptr : "a battle snapshot has no matching battle state";
  }
  if (opened) return "an interaction did not enter dialogue mode";
  if (battle && battle->frame.kind != BattleState::Kind::complete)
    return "a battle did not enter battle mode, or left it before its end";
  return client_.field().result() ? "a field move did not lead to its map" : nullptr;
}

void Projection::declineDuel(Presentation& stage) {
  const Fights::Incoming incoming = *client_.fights().incoming();
  const DuelChallenge& challenge = incoming.challenge;
  client_.send([&] { return client_.fights().respond(challenge.challengeId, false, challenge.style); });
  if (incoming.presented) stage.withdrawDuel(challenge.challengeId);
}

void Projection::askForDuel(Presentation& stage) {
  const auto& incoming = client_.fights().incoming();
  if (!incoming || incoming->presented) return;
  const auto asked = stage.askForDuel(incoming->challenge);
  if (asked == Presentation::Asked::now) client_.fights().challengeShown();
  if (asked == Presentation::Asked::never) declineDuel(stage);
}

}  // namespace kirvane::gen2::wire
