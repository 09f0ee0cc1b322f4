/*
 * Builds the save that a new game starts from. The answers of the opening and the fixed starting
 * values go into a table, repair adds the rest, mods shape the result, and the playthrough begins
 * on that. An answer not yet given is left absent.
 */
#include "save/gen2/NewGame.h"

#include "base/Tables.h"
#include "core/GameVersion.h"
#include "core/gen2/HostTime.h"
#include "save/NewGame.h"
#include "save/Playthrough.h"
#include "save/gen2/SaveRepair.h"

namespace kirvane::gen2 {

namespace {

constexpr int STARTING_MONEY = 3000;

}  // namespace

Save newGame(const NewGameOptions& options, SaveState& state) {
  // Taken once, so that day, hour and minute belong to the same moment.
  const LocalTime now = HostTime::local();
  const Save save(Table::make({
      {"createdAt"_n, HostTime::seconds()},
      {"player"_n, Table::make({{"name"_n, orAbsent(options.playerName)},
                                {"id"_n, orAbsent(options.trainerId)},
                                {"gender"_n, options.gender},
                                {"money"_n, STARTING_MONEY}})},
      {"rival"_n, Table::make({{"name"_n, options.rivalName}})},
      {"mom"_n, Table::make({{"name"_n, options.momName}})},
      {"spawn"_n, HOME_SPAWN},
      {"lastDexMode"_n, Save::DEX_MODES[0]},
      {"rtc"_n, Table::make({{"day"_n, now.dayOfYear}, {"hour"_n, now.hour}, {"minute"_n, now.minute}})},
  }));
  // Before the mods, so that they are handed a filled-in save. From the next step on, only the
  // shaped one counts.
  SaveRepair::fillIn(save);
  const Save shaped(shapedByMods(save));
  Playthrough(shaped, state).begin();
  return shaped;
}

// Gender matters for one edition only, and an edition not named here gets ORVO.
std::string defaultPlayerName(std::string_view edition, std::string_view gender) {
  if (edition.empty()) edition = GameVersion::active().id;
  if (edition == "belmire") return gender == FEMALE ? "MIRVA" : "TOVAL";
  return edition == "nuvrin" ? "NUVRIN" : "ORVO";
}

}  // namespace kirvane::gen2
