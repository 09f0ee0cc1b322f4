#include "world/field/Nurse.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Merge.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "kirvane/Kirvane.h"
#include "save/Save.h"
#include "ui/widgets/TextBox.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

constexpr int BALL_FRAMES = 30, FLASH_FRAMES = 10, FLASHES = 8, REST_FRAMES = 32;

void sayFarewell(Game& game, const Function& onDone) {
  TextBox::show(game, romText(game.data(), "_NurseFarewellText", "Take care!"), onDone);
}

void markHealPoint(OverworldController& world) {
  const Cell cell = world.player().cell();
  Table save = world.game().save(), point = Spot{world.map().id(), cell.x, cell.y}.record();
  if (const Table outdoor = world.face().table("lastOutdoor"_n); !outdoor.absent())
    point.set("outdoor"_n, Merge::shallowCopy(outdoor));
  save.set("lastHeal"_n, point);
  save.set("usedVoskcenter"_n, true);
}

void heal(OverworldController& world, Entity nurse, const Function& onDone) {
  Game& game = world.game();
  const Party party = Save(game.save()).party();
  Kirvane::heal(game.data(), party);
  markHealPoint(world);
  Music::stop();
  if (!nurse.absent()) nurse.face(Direction::left);
  const Function handBack = world.later([&world, nurse, onDone] {
    if (!nurse.absent()) Entity(nurse).facePlayer(world.player());
    TextBox::show(world.game(), romText(world.game().data(), "_NurseHealedText", "Your KIRVANE are\nwell again!"),
                  world.later([&world, onDone] { sayFarewell(world.game(), onDone); }));
  });
  world.face().set(
      "healAnim"_n,
      Table::make(
          {{"balls"_n, 0}, {"lit"_n, true}, {"t"_n, 0}, {"partySize"_n, party.length()}, {"onDone"_n, handBack}}));
}

void startJingle(const Table& data, const std::string& mapId) {
  if (!Music::playOnce(data, Music::special(data, "heal"))) Music::playMap(data, mapId);
}

}  // namespace

void Nurse::welcome(OverworldController& world, const Entity& nurse, const Function& onDone) {
  Game& game = world.game();
  std::string text = romText(game.data(), "_NurseWelcomeText", "Come in! This is\nthe VOSKCENTER.");
  // She explains herself only to a stranger.
  if (!game.save().get("usedVoskcenter"_n).truthy())
    text += "\f" + romText(game.data(), "_NurseAskText", "Do your KIRVANE\nneed a rest?");
  const Function answered = world.later([&world, nurse, onDone](const Values& yes) {
    if (!yes[0].truthy()) return sayFarewell(world.game(), onDone);
    TextBox::show(world.game(), romText(world.game().data(), "_NurseTakeText", "I'll take them\nfor a moment."),
                  world.later([&world, nurse, onDone] { heal(world, nurse, onDone); }));
  });
  TextBox::ask(game, text, answered,
               Table::make({{"choiceLabels"_n, Table::list({Strings::get("HEAL"), Strings::get("CANCEL")})},
                            {"choiceBox"_n, Table::make({{"tx"_n, 11}, {"ty"_n, 7}, {"tw"_n, 9}, {"th"_n, 5}})}}));
}

// The balls drop in one by one, then flash to the jingle.
void Nurse::runMachine(OverworldController& world) {
  Table machine = world.face().table("healAnim"_n);
  if (machine.absent()) return;
  const Table data = world.game().data();
  const int t = machine.get("t"_n).integer(), flashing = t - machine.get("partySize"_n).integer() * BALL_FRAMES;
  if (flashing == FLASHES * FLASH_FRAMES && Music::oneShotPlaying()) return;
  machine.set("t"_n, t + 1);
  if (flashing < 0 && t % BALL_FRAMES == 0) {
    machine.set("balls"_n, t / BALL_FRAMES + 1);
    Sound::play(data, "Healer_Ball");
  }
  if (flashing == 0) startJingle(data, world.map().id());
  if (flashing >= 0 && flashing < FLASHES * FLASH_FRAMES) machine.set("lit"_n, flashing / FLASH_FRAMES % 2 == 1);
  if (flashing < FLASHES * FLASH_FRAMES + REST_FRAMES) return;
  world.face().set("healAnim"_n, {});
  callBack(machine.get("onDone"_n));
}

}  // namespace kirvane
