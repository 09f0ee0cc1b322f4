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
#include "ui/field/SaveFailure.h"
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

// The game's own save writes where the player stands, which is the hall: a second one puts that right. Whoever comes
// to continue from the first is sent home as well.
bool saveAtHome(const ScriptContext& ctx) {
  const Save save(ctx.save());
  const Table boot = Data(ctx.data()).boot();
  Kirvane::heal(ctx.data(), save.party());
  applyPostGameHome(save, boot);
  if (ctx.overworld()) ctx.table("overworld"_n).set("lastOutdoor"_n, save.lastOutdoor());
  askForPostGameRescue(save);
  const bool written = ctx.game().writeSave();
  applyPostGameHome(save, boot);
  return written && ProgressFile().save(save);
}

void recordHallOfFame(ScriptContext ctx) {
  Game& game = ctx.game();
  ctx.save().ensure("hallOfFame"_n).append(snapshotOf(Save(ctx.save()).party()));
  ctx.runner().await([&](const Function& done) { Screens::push(game, "HallOfFame", {done}); });

  // The reset ends this very run with the overworld, so it is the credits that bring it about.
  ctx.runner().await([&](const Function& done) {
    const auto saved = std::make_shared<bool>(false);
    const Function reset = action([ctx, done] {
      ctx.game().returnToOpening();
      done({});
    });
    const Function atTheEnd = action([ctx, saved] { *saved = saveAtHome(ctx); });
    const Function afterwards = action([ctx, saved, reset] {
      if (*saved || saveAtHome(ctx))
        reset({});
      else
        tellSaveFailed(ctx.game(), reset);
    });
    Screens::push(game, "Credits", {afterwards, atTheEnd});
  });
}

}  // namespace

void addEndingVerbs(VerbList& verbs) {
  verbs.add("record_hall_of_fame"_n, recordHallOfFame, VerbList::foreground);
}

}  // namespace kirvane
