#include "app/Sessions.h"
#include "app/gen1/Gen1Game.h"
#include "battle/BattleState.h"
#include "battle/flow/Mimic.h"
#include "core/Strings.h"
#include "display/headset/OpenXR.h"
#include "host/Clock.h"
#include "link/GameLink.h"
#include "mods/loader/Loader.h"
#include "save/Continue.h"
#include "save/NewGame.h"
#include "ui/Screens.h"

namespace kirvane {

void Gen1Game::beginWithBlankSave(bool atBoot) {
  face().set("save"_n, newGame(bootConfig()));
  announceCreated(atBoot);
  applyOptions();
}

void Gen1Game::enterWorld(const Table& arrival) {
  stack().clear();
  playing_ = true;
  notice().hide();
  if (isOnlineLaunch()) notice().show(Strings::get("Nothing is saved\nuntil the program\nis started anew."));
  const Player player = Save(save()).player();
  const Spot spot = player.spot();
  stack().push(world_.face(), {spot.map, spot.x, spot.y, directionName(player.facing()), arrival});
}

Table Gen1Game::capturedSave() const {
  Save live(save());
  world_.captureSave(live);
  stampMeta(live);
  return live;
}

// A mod may save during a battle, where a copied move stands in the monster's own slot.
bool Gen1Game::store(const Table& save) {
  const auto write = [&] { return bool(ProgressFile().save(Save(save))); };
  for (const Table& screen : ListOf<Table>(stack().states()))
    if (auto* battle = objectOf<BattleState>(screen)) return battle->mimic().withoutCopies(write);
  return write();
}

void Gen1Game::continueGame() {
  ProgressFile file;
  // A trade that both have agreed to is saved as its page leaves. A mod's screen above it may open others as it goes.
  for (int at = stack().count(); at > 1 && GameLink(*this).linkSession() && !file.peek().absent(); at--)
    stack().remove(stack().at(at));
  if (const auto loaded = file.load()) restoreSave(*loaded, true);
}

void Gen1Game::restoreSave(const ProgressFile::Loaded& loaded, bool freshBoot) {
  if (byMod("restoreSave"_n, loaded.save, loaded.recovered, Table::make({{"freshBoot"_n, freshBoot}}))) return;
  if (loaded.save.absent()) throw Error("a save is needed");
  face().set("sessionStartedAt"_n, wallClockSeconds());
  const LoadReport report = prepareToContinue(loaded, data(), {activeMods(), mods_->migrations()});
  // Before the save changes hands: what screens write as they leave belongs to the game that is given up.
  stack().clear();
  face().set("save"_n, loaded.save);
  adoptSave(loaded.save);
  applyOptions();
  if (headset().requested()) renderer().resetVRTransition();
  headset().invalidateWorldRenderer();
  const Table arrival = Table::make({{"via"_n, "boot"}, {"freshBoot"_n, freshBoot}});
  enterWorld(arrival);
  // Into a wall came whoever was put there by hand, by another cartridge's map or by a mod that has changed this one.
  // Only the entered map tells, as its scripts may have opened a door there.
  if (world_.isWalledIn()) {
    const std::string lost = world_.map().id();
    report.addRemapped(lost, wakeWhereHealed(Save(save()), bootConfig()).map, "player");
    enterWorld(arrival);
  }
  face().set("saveReport"_n, report);
  if (!report.nothingToShow()) Screens::push(*this, "QuarantineReport", {report});
  announceLoaded(report.modsDiff());
}

void Gen1Game::restoreCheckpointSave(const Table& loaded) {
  if (byMod("restoreCheckpointSave"_n, loaded)) return;
  if (loaded.absent()) throw Error("a save is needed");
  stack().clear();
  face().set("save"_n, loaded);
  adoptSave(loaded);
  enterWorld(Table::make({{"via"_n, "checkpoint"}, {"checkpoint"_n, true}, {"freshBoot"_n, true}}));
}

// It is not pushed: its entry, and all that mods do at one, have happened before the checkpoint.
void Gen1Game::restoreCheckpointBattle(const Table& battle) {
  if (byMod("restoreCheckpointBattle"_n, battle)) return;
  if (!stack().top().is(world_.face())) throw Error("battle checkpoint requires a reconstructed overworld base");
  stack().states().append(battle);
  ask(battle, "resumeCheckpoint"_n);
}

}  // namespace kirvane
