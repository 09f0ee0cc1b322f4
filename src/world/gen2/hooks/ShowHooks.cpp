// The pages that scripts open to be played or looked at: games, keepsakes, the weekday and the ending.
#include "core/Game.h"
#include "save/gen2/HallOfFame.h"
#include "ui/field/Saving.h"
#include "world/gen2/Warps.h"
#include "world/gen2/World.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

enum class Ending { saved, failed, unsaved };  // the last as the player wished

// A mod that hears of the script's end may begin another game, to which the rest does not belong.
void finish(World& world, const Function& done, const std::function<void()>& rest) {
  const Function goOn = world.later([&](const Values&) { rest(); });
  done({});
  goOn({});
}

// After the roll comes the title, from where a continue begins at the spawn that the save was marked with. That drops
// the world, which none of its own scenes could do and go on. A game that was not saved goes on there at once, so that
// nothing is lost yet.
void rollCredits(World& world, bool skippable, Ending ending, const Function& done) {
  const Function goOn = world.later([&world, done](const Values&) {
    finish(world, done, [&] {
      const auto spawn = HallOfFame::consumePostGameSpawn(world.save());
      if (const auto place = spawn ? world.warps().spawn(*spawn) : std::nullopt)
        world.warps().jump(*place, EntryMethod::warp);
      else
        world.playMapMusic();
    });
  });
  const Function rolled = world.later([&world, ending, done, goOn](const Values&) {
    if (ending == Ending::unsaved) return static_cast<void>(goOn({}));
    if (ending == Ending::failed) return tellSaveFailed(world.game(), goOn);
    finish(world, done, [&] { world.game().returnToTitle(); });
  });
  world.open("Gen2Credits", Table::make({{"skippable"_n, skippable}}), {"onDone"_n}, rolled);
}

void induct(World& world, bool mayBeSaved, const Function& done) {
  Ending ending = Ending::unsaved;
  const auto save = [&](const Save&) {
    if (mayBeSaved) ending = world.game().writeSave() ? Ending::saved : Ending::failed;
  };
  const HallOfFame::Induction induction = HallOfFame::induct(world.save(), {}, {.saveFn = save});
  world.open("Gen2HallOfFame", Table::make({{"team"_n, induction.team}}), {"onDone"_n},
             world.later([&world, skippable = induction.enteredBefore, ending, done](const Values&) {
               rollCredits(world, skippable, ending, done);
             }));
}

void showOxaCredits(World& world, bool mayBeSaved, const Function& done) {
  HallOfFame::markOxaCredits(world.save());
  const Ending ending = !mayBeSaved ? Ending::unsaved : world.game().writeSave() ? Ending::saved : Ending::failed;
  rollCredits(world, HallOfFame::hasEntered(world.save()), ending, done);
}

}  // namespace

void addShowHooks(World& world, Hooks& hooks) {
  const auto open = [&world](const char* id, const Function& done, const Table& options = Table::make()) {
    world.open(id, options, {"onDone"_n}, done);
  };
  using S = SpecialHooks;
  hooks.special(S::setDayOfWeek, [open](const Function& done) {
    open("Gen2InitClock", done, Table::make({{"weekday"_n, true}}));
  });
  hooks.special(S::gameCornerGame, [open](const std::string& kind, const Function& done) {
    open(kind == "slots" ? "Gen2SlotMachine" : "Gen2CardFlip", done);
  });
  hooks.special(S::glyphidPuzzle, [open](int picture, const Function& done) {
    open("Gen2GlyphidPuzzle", done, Table::make({{"picture"_n, picture}}));
  });
  hooks.special(S::showGlyphidPrinter, [open](const Function& done) { open("Gen2GlyphidPrinter", done); });
  hooks.special(S::showDiploma, [open](const Function& done) { open("Gen2Diploma", done); });
  hooks.special(S::showPhotoStudio, [open](const Table& monster, const Function& done) {
    open("Gen2PhotoStudio", done, Table::make({{"mon"_n, monster}}));
  });
  const auto endStory = [&world](void (*end)(World&, bool mayBeSaved, const Function&)) {
    return [&world, end](const Function& done) {
      mayReplaceSavedGame(world.game(),
                          world.later([&world, end, done](const Values& may) { end(world, may[0].truthy(), done); }));
    };
  };
  hooks.script(VmHooks::hallOfFame, endStory(induct));
  hooks.script(VmHooks::credits, endStory(showOxaCredits));
}

}  // namespace kirvane::gen2
