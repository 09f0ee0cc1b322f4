/*
 * Dresses the player's save and options as the demonstrator's for one battle, and puts back
 * afterwards what the Bracket holds.
 */
#include "systems/gen2/CatchTutorial.h"

namespace kirvane::gen2 {

bool CatchTutorial::rearm(AutoInput& streams, std::string_view stream, bool skipIdle) {
  // Without a running stream nothing is started, so a live player's buttons stay his own.
  if (!streams.isActive() || !streams.start(stream)) return false;
  if (skipIdle) streams.skipIdle();
  return true;
}

Save CatchTutorial::demonstratorSave() {
  const Table pack = Table::make({{"POTION"_n, 1}, {Name(BALL), 5}});
  return Save(Table::make({{"player"_n, Table::make({{"name"_n, DEMONSTRATOR_NAME}})}, {"inventory"_n, pack}}));
}

CatchTutorial::Bracket CatchTutorial::begin(const Save& save, Table options) {
  // Both values must be read before the lines below overwrite them, since finish has no other
  // source.
  const Bracket bracket{save.player().name(), options.get("textSpeed"_n)};
  if (!save.player().absent()) save.player().name(DEMONSTRATOR_NAME);
  if (!options.absent()) options.set("textSpeed"_n, "MID");
  return bracket;
}

void CatchTutorial::finish(const Save& save, Table options, const Bracket& bracket) {
  if (bracket.name && !save.player().absent()) save.player().name(bracket.name);
  if (!bracket.textSpeed.absent() && !options.absent()) options.set("textSpeed"_n, bracket.textSpeed);
}

}  // namespace kirvane::gen2
