// The verb that ends the story: hall of fame, credits, the last save, and back to the beginning.
#include <memory>

#include "core/Data.h"
#include "kirvane/Kirvane.h"
#include "map/Overworld.h"
#include "save/NewGame.h"
#include "save/ProgressFile.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"
#include "ui/Screens.h"
#include "ui/field/Saving.h"
#include "ui/widgets/Callback.h"

namespace kirvane {

namespace {

Table snapshotOf(const Party& party) {
  Table team = Table::make();
  for (const Monster& member : party)
    team.append(Table::make(
        {{"species"_n, member.species()}, {"level"_n, member.level()}, {"nickname"_n, member.get("nickname"_n)}}));
  return team;
}

// The game's own save writes where the player stands, which is the hall: a second one puts that right. Whoever comes to
// continue from the first is sent home as well. True when the credits may lead to the title, as also after a veto.
bool saveAtHome(const ScriptContext& ctx) {
  const Save save(ctx.save());
  Kirvane::heal(ctx.data(), save.party());
  continueAtHome(save);
  if (!ctx.game().writeSave()) return SaveState::shared().wasVetoed;
  applyPostGameHome(save, Data(ctx.data()).boot());
  static_cast<void>(ProgressFile().save(save));
  return true;
}

// For a champion whose game could not be saved, or was not to be. It goes on, so that nothing is lost yet.
void goHome(ScriptContext& ctx) {
  const Table data = ctx.data();
  const Save save(ctx.save());
  const Spot home = applyPostGameHome(save, Data(data).boot());
  Kirvane::heal(data, save.party());
  Overworld* world = ctx.overworld();
  if (!world) return;
  ctx.runner().await([&](const Function& done) { world->startWarpTo(home.map, {home.x, home.y}, {}, done); });
  ctx.table("overworld"_n).set("lastOutdoor"_n, save.lastOutdoor());
}

void recordHallOfFame(ScriptContext ctx) {
  Game& game = ctx.game();
  const bool mayBeSaved =
      ctx.runner().await([&](const Function& done) { mayReplaceSavedGame(game, done); })[0].truthy();
  ctx.save().ensure("hallOfFame"_n).append(snapshotOf(Save(ctx.save()).party()));
  ctx.runner().await([&](const Function& done) { Screens::push(game, "HallOfFame", {done}); });

  ctx.runner().await([&](const Function& done) {
    const auto saved = std::make_shared<bool>(false);
    const Function atTheEnd = action([ctx, saved, mayBeSaved] { *saved = mayBeSaved && saveAtHome(ctx); });
    const Function afterwards = action([ctx, saved, mayBeSaved, done] {
      if (*saved || (mayBeSaved && saveAtHome(ctx))) return ctx.game().returnToOpening();  // which ends this very run
      tellSaveFailed(ctx.game(), done);
    });
    Screens::push(game, "Credits", {afterwards, atTheEnd});
  });
  goHome(ctx);
}

}  // namespace

void addEndingVerbs(VerbList& verbs) {
  verbs.add("record_hall_of_fame"_n, recordHallOfFame, VerbList::foreground);
}

}  // namespace kirvane
