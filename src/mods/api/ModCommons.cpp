/*
 * Sets up the state that the mods of one boot share, clears one mod's part of it, and wraps mod
 * functions so that each call finds that state or raises. Buses that Runtime already has are taken
 * over instead of made anew.
 */
#include "mods/api/ModCommons.h"

#include "core/Game.h"
#include "hooks/Runtime.h"

namespace kirvane {

// A tool that has been listening since before the boot goes on hearing.
ModCommons::ModCommons(FileStore& files, ModTarget target, bool developer, Game* game)
    : files(files),
      target(std::move(target)),
      developer(developer),
      game(game),
      content(this->target.generation.value(), [this](const std::string& key) { return data.table(key); }),
      events(Runtime::events() ? Runtime::events() : std::make_shared<EventBus>()),
      hooks(Runtime::hooks() ? Runtime::hooks() : std::make_shared<HookBus>()),
      services(files, content.generation(), developer, errors, [game] { return game ? game->face() : Table(); }) {}

void ModCommons::rollback(const std::string& modId) {
  content.rollback(modId);
  events->removeOwner(modId);
  hooks->removeOwner(modId);
  input.releaseAll(modId);
  // The loop copies table handles, so setting an absent value here clears the mod's entry in the
  // shared tables themselves.
  for (Table byMod : {exports, optionSchemas, migrations, modSave}) byMod.set(modId, {});
  services.release(modId);
}

Function ModSeat::bindAll(std::function<Values(const Call&)> run) const {
  return Function([seat = *this, run = std::move(run)](const Values& given) {
    // Held weakly, or a function that a mod kept would keep the session alive. The lock comes
    // before `manifest_` is followed, since the roster that owns the manifest lives in the
    // commons.
    const auto commons = seat.commons_.lock();
    if (!commons) throw Error("the game that this mod ran in has ended");
    return run({*commons, *seat.manifest_, given});
  });
}

}  // namespace kirvane
