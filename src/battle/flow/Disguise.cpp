/*
 * Hides a wild monster behind a ghost's name and picture, and later queues its unveiling. The real
 * name and sprite are kept in the variant, which the reveal draws on.
 */
#include "battle/flow/Disguise.h"

#include "battle/BattleState.h"
#include "battle/flow/BattleVoice.h"
#include "battle/picture/BattleEffects.h"
#include "battle/picture/BattlePictures.h"
#include "battle/queue/BattleQueue.h"
#include "core/Strings.h"

namespace kirvane {

void Disguise::putOn() {
  Battler enemy = battle_.enemy();
  // Must come before the two setters below, or the ghost's own name and picture would be kept as
  // the real ones.
  battle_.variant().ghostReal(enemy.name(), enemy.sprite());
  enemy.name("GHOST");
  // The picture is the ghost's, but the palette is still that of the real species.
  enemy.sprite(BattlePictures::getImage("assets/generated/battle/front/ghost.png",
                                        BattlePictures::monPalette(battle_.data(), enemy.mon().species())));
  battle_.course().introText(Strings::get("The GHOST\nappeared!"));
}

void Disguise::queueScopeReveal() {
  if (battle_.byMod("queueScopeReveal"_n)) return;
  BattleQueue& queue = battle_.queue();
  queue.say(battle_.romText("_ScopeUnveilsText", "STELLICO SCOPE\nunveiled the\vGHOST's identity!"));
  // Starts the reveal at 0 when the queue gets here, after the text. The wait then holds back the
  // next line until the reveal's frames have passed.
  queue.act([this] { battle_.variant().ghostReveal(0); });
  queue.wait(BattleEffects::GHOST_REVEAL_FRAMES);
  // The real name is looked up now, while queueing, with the enemy's current name as the fallback.
  queue.say(battle_.voice().appearedText(battle_.variant().ghostReal().name().value_or(battle_.enemy().name())));
}

}  // namespace kirvane
