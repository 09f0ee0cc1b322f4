/*
 * Registers the battle's wipe and the battle itself as screens, each under the id from its
 * setting.
 */
#include "battle/gen2/screen/Provided.h"

#include "battle/gen2/screen/BattleState.h"
#include "battle/gen2/screen/BattleTransition.h"
#include "ui/BuiltInScreens.h"

namespace kirvane::gen2 {

void provideBattleScreens() {
  Screens::provide(WipeSetting::SCREEN_ID, made<BattleTransition, Table>);
  Screens::provide(BattleSetting::SCREEN_ID, made<BattleState, Table>);
}

}  // namespace kirvane::gen2
