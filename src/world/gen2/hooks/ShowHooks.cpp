// The pages that scripts open to be played or looked at: games, keepsakes, the weekday and the ending.
#include "core/Game.h"
#include "save/gen2/HallOfFame.h"
#include "ui/field/SaveFailure.h"
#include "world/gen2/World.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

// After the roll comes the title, from where a continue begins at the spawn that the save was marked with. That drops
// the world, which none of its own scenes could do and go on.
void rollCredits(World& world, bool skippable, bool saved, const Function& done) {
  const Function rolled = world.later([&world, saved, done](const Values&) {
    if (!saved) {
      world.playMapMusic();
      return tellSaveFailed(world.game(), done);
    }
    done({});
    world.game().returnToTitle();
  });
  world.open("Gen2Credits", Table::make({{"skippable"_n, skippable}}), {"onDone"_n}, rolled);
}

void induct(World& world, const Function& done) {
  bool saved = false;
  const HallOfFame::Induction induction =
      HallOfFame::induct(world.save(), {}, {.saveFn = [&](const Save&) { saved = world.game().writeSave(); }});
  world.open("Gen2HallOfFame", Table::make({{"team"_n, induction.team}}), {"onDone"_n},
             world.later([&world, skippable = induction.enteredBefore, saved, done](const Values&) {
               rollCredits(world, skippable, saved, done);
             }));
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
  hooks.script(VmHooks::hallOfFame, [&world](const Function& done) { induct(world, done); });
  hooks.script(VmHooks::credits, [&world](const Function& done) {
    HallOfFame::markOxaCredits(world.save());
    rollCredits(world, HallOfFame::hasEntered(world.save()), world.game().writeSave(), done);
  });
}

}  // namespace kirvane::gen2
