/*
 * Heals the party at the counter and runs the healing machine's animation. The two halves meet in
 * the `healAnim` table on the overworld's face: `heal` puts it there with a callback and waits,
 * and `runMachine` advances it one step per call until it removes the table and calls back. Only
 * then does the conversation go on.
 */
#include "world/field/Nurse.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Merge.h"
#include "core/Strings.h"
#include "kirvane/Kirvane.h"
#include "script/Scene.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

// With a party of three, balls drop at t = 0, 30 and 60, the lights flash from 90 to 169, and the
// rest ends at 202, if the jingle is over by 170.
constexpr int BALL_FRAMES = 30, FLASH_FRAMES = 10, FLASHES = 8, REST_FRAMES = 32;

void markHealPoint(Scene& scene) {
  const Cell cell = scene.player().cell();
  Table save = scene.save(), point = Spot{scene.world().map().id(), cell.x, cell.y}.record();
  // Copied, so that later changes to the overworld's own `lastOutdoor` table don't reach the saved
  // point. Without it the point names just the indoor spot, which Travel then uses as it is.
  if (const Table outdoor = scene.world().face().table("lastOutdoor"_n); !outdoor.absent())
    point.set("outdoor"_n, Merge::shallowCopy(outdoor));
  save.set("lastHeal"_n, point);
  save.set("usedVoskcenter"_n, true);
}

void heal(Scene& scene) {
  const Party party = scene.save().party();
  scene.say("_NurseTakeText");
  Kirvane::heal(scene.data(), party);
  markHealPoint(scene);
  Music::stop();
  scene.face(scene.npc(), Direction::left);
  scene.await([&](const Function& done) {
    scene.world().face().set(
        "healAnim"_n,
        Table::make(
            {{"balls"_n, 0}, {"lit"_n, true}, {"t"_n, 0}, {"partySize"_n, party.length()}, {"onDone"_n, done}}));
  });
  scene.facePlayer(scene.npc());
  scene.say("_NurseHealedText");
}

void startJingle(const Table& data, const std::string& mapId) {
  // `heal` has stopped the music, so when the jingle doesn't start, the map's own tune comes back
  // at once.
  if (!Music::playOnce(data, Music::special(data, "heal"))) Music::playMap(data, mapId);
}

}  // namespace

void Nurse::welcome(Scene& scene) {
  // She explains herself only to a stranger.
  const std::string greeting = scene.save().get("usedVoskcenter"_n).truthy()
                                   ? "_NurseWelcomeText"
                                   : scene.pages({"_NurseWelcomeText", "_NurseAskText"});
  const Table choice =
      Table::make({{"choiceLabels"_n, Table::list({Strings::get("HEAL"), Strings::get("CANCEL")})},
                   {"choiceBox"_n, Table::make({{"tx"_n, 11}, {"ty"_n, 7}, {"tw"_n, 9}, {"th"_n, 5}})}});
  if (scene.ask(greeting, choice)) heal(scene);
  scene.say("_NurseFarewellText");
}

// The balls drop in one by one, then flash to the jingle.
void Nurse::runMachine(OverworldController& world) {
  Table machine = world.face().table("healAnim"_n);
  if (machine.absent()) return;
  const Table data = world.game().data();
  const int t = machine.get("t"_n).integer(), flashing = t - machine.get("partySize"_n).integer() * BALL_FRAMES;
  // Leaves `t` as it is, which holds the machine at the end of the flashing until the jingle is
  // over.
  if (flashing == FLASHES * FLASH_FRAMES && Music::oneShotPlaying()) return;
  machine.set("t"_n, t + 1);
  if (flashing < 0 && t % BALL_FRAMES == 0) {
    machine.set("balls"_n, t / BALL_FRAMES + 1);
    Sound::play(data, "Healer_Ball");
  }
  if (flashing == 0) startJingle(data, world.map().id());
  // Starts dark and changes every ten steps, so the eighth stretch leaves the balls lit for the
  // rest.
  if (flashing >= 0 && flashing < FLASHES * FLASH_FRAMES) machine.set("lit"_n, flashing / FLASH_FRAMES % 2 == 1);
  if (flashing < FLASHES * FLASH_FRAMES + REST_FRAMES) return;
  world.face().set("healAnim"_n, {});
  callBack(machine.get("onDone"_n));
}

}  // namespace kirvane
