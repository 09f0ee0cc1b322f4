/*
 * Keeps the overworld's dark field in step with the map and with the use of FLASH. On arrival it
 * is worked out from the list of dark maps and the saved flashLit, while useFlash sets that mark
 * and lights the map at once. Both go through setDark, where a mod may handle the change instead.
 */
#include "world/field/Darkness.h"

#include "base/Tables.h"
#include "core/FieldDefaults.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "display/transitions/Transition.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"

namespace kirvane {

void Darkness::useFlash(const Function& onDone) {
  if (world_.byMod("useFlashFieldMove"_n, onDone)) return;
  world_.play([this, onDone](Sequence& then) {
    Game& game = then.game();
    then.say(romText(game.data(), "_FlashLightsText", "A bright FLASH\nlights the area!"));
    game.save().set("flashLit"_n, true);
    setDark(false);
    callBack(onDone);
    game.stack().push(Transition::whiteFlash(game, std::nullopt, {}));
  });
}

void Darkness::setDark(bool on) {
  if (!world_.byMod("setDark"_n, on)) world_.face().set("dark"_n, on);
}

void Darkness::arrive(bool fromAnotherMap) {
  Table save = world_.game().save();
  // Has to come before the test below, or a FLASH used on the last map would light this one too.
  if (fromAnotherMap) save.set("flashLit"_n, {});
  const Table darkMaps(FieldDefaults::field(world_.game().data(), "darkMaps"_n));
  setDark(isListed(darkMaps, world_.map().id()) && !save.get("flashLit"_n).truthy());
}

}  // namespace kirvane
