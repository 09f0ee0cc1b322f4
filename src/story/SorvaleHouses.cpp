/*
 * Builds a talk table whose trader faces the player and then runs trade 1.
 */
#include "story/BaseScripts.h"

namespace kirvane {

Table sorvaleVoskcenterScripts() {
  const Table trader = rows({{"face_player"}, {"trade", 1, "EVENT_SORVALE_TRADE_MADE"}});
  return Table::make({{"talk"_n, Table::make({{"TEXT_SORVALE_VOSKCENTER_TRADER"_n, trader}})}});
}

}  // namespace kirvane
