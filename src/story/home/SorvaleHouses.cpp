#include "story/Talks.h"

namespace kirvane {

void addSorvaleHouses() {
  PlaceScripts("SORVALE_VOSKCENTER").talk("TEXT_SORVALE_VOSKCENTER_TRADER", inGameTrade(1, "EVENT_SORVALE_TRADE_MADE"));
}

}  // namespace kirvane
