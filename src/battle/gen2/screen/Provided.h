#pragma once

namespace kirvane::gen2 {

void provideBattleScreens();  // under the ids of BattleSetting.h, once in a boot

}  // namespace kirvane::gen2
