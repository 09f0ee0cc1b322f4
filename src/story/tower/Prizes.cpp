// What coins buy next door to the game hall.
#include <array>
#include <string_view>

#include "base/text/Format.h"
#include "core/Data.h"
#include "core/GameVersion.h"
#include "core/NameBuffer.h"
#include "core/Strings.h"
#include "story/PlaceScripts.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

namespace {

// A monster at its level, or without a level an item.
struct Prize {
  // A species or an item, depending on the level beside it.
  const char* id;
  // Level 0 is what marks an item, so a monster must have a level above it. The cost is in coins.
  int level, cost;
};
using PrizeRow = std::array<Prize, 3>;
constexpr int WINDOWS = 3;

// Each edition has two rows, for windows 1 and 2; the machines of window 3 are the same in all.
constexpr PrizeRow OXA_PRIZES[] = {{{{"PONDRIL", 9, 180}, {"BRENNOCK", 8, 500}, {"NEEPLE", 17, 1200}}},
                                   {{{"WYRMLET", 18, 2800}, {"STAGGART", 25, 5500}, {"NUBBET", 26, 9999}}}};
constexpr PrizeRow TULM_PRIZES[] = {{{{"PONDRIL", 6, 120}, {"BRENNOCK", 12, 750}, {"SMOULT", 17, 1200}}},
                                    {{{"STAGGART", 20, 2500}, {"WYRMLET", 24, 4600}, {"NUBBET", 18, 6500}}}};
constexpr PrizeRow CORSEL_PRIZES[] = {{{{"PONDRIL", 15, 230}, {"SMOULT", 18, 1000}, {"BRENNOCK", 22, 2680}}},
                                      {{{"STAGGART", 30, 6500}, {"WYRMLET", 30, 6500}, {"NUBBET", 26, 9999}}}};
constexpr PrizeRow MACHINE_PRIZES{{{"TM_LONG_LEAP", 0, 3300}, {"TM_BLIZZARD", 0, 5500}, {"TM_ALL_OUT", 0, 7700}}};

PrizeRow prizesAt(std::string_view edition, int window) {  // from 1
  if (window == WINDOWS) return MACHINE_PRIZES;
  // Window 2 reads row 1. An edition that is neither tulm nor corsel gets the OXA rows, and a
  // window outside 1 to 3 would read past the table.
  return (edition == "tulm" ? TULM_PRIZES : edition == "corsel" ? CORSEL_PRIZES : OXA_PRIZES)[window - 1];
}

std::string prizeName(const Scene& scene, const Prize& prize) {
  return prize.level ? Data(scene.data()).speciesName(prize.id) : Data(scene.data()).itemName(prize.id);
}

// Gives the counter's last word, if it has one. The coins are taken only once the prize has found room.
std::string sellPrize(Scene& scene, const Prize& prize) {
  Save save = scene.save();
  if (!scene.ask(withNameBuffer(scene.line("_PrizeCounterConfirmText"), prizeName(scene, prize))))
    return "_PrizeCounterDeclinedText";
  // Having exactly the cost is enough, so a prize of 9999 can be bought with 9999 coins.
  if (save.coins() < prize.cost) return "_PrizeCounterNoCoinsText";
  // A monster goes through the script verb and an item through the bag; both report whether there
  // was room.
  const bool given =
      prize.level ? scene.verb("give_kirvane"_n, {prize.id, prize.level}).lastCheck() : scene.bag().add(prize.id);
  if (!given) return "_PrizeCounterNoRoomText";
  save.coins(save.coins() - prize.cost);
  return "";
}

void prizeCounter(Scene& scene, int window) {
  if (!scene.has("COIN_CASE")) return scene.say("_PrizeCounterNoCaseText");
  scene.say("_PrizeCounterText");
  // The menu is filled in the order of this array, so the chosen index also finds the prize.
  const PrizeRow prizes = prizesAt(GameVersion::active().id, window);
  Table items = Table::make();
  for (const Prize& prize : prizes) {
    const std::string name = prizeName(scene, prize);
    items.append(
        ListMenuItem::make(prize.level ? formatText("%s L%d", name, prize.level) : name, std::to_string(prize.cost)));
  }
  items.append(ListMenuItem::make(Strings::get("NO THANKS")));
  // The coin count is read once, when the list opens.
  const Table footer = Table::make({{"footer"_n, Strings::get("COINS %d", scene.save().coins())}});
  const Table list = scene.openList(Strings::source("PRIZES (COINS)"), items, footer);
  const auto chosen = scene.pick(list);
  // Leaves when nothing was picked or when the pick is index 3, the NO THANKS row after the three
  // prizes.
  if (!chosen || *chosen >= std::ssize(prizes)) return;
  const std::string lastWord = sellPrize(scene, prizes[*chosen]);
  // The list stays up behind the question and closes before the last word is spoken.
  scene.close(list);
  scene.say(lastWord);
}

}  // namespace

void addPrizes() {
  for (int window = 1; window <= WINDOWS; window++) {
    // The window is captured by value, since the talk runs long after the loop has ended.
    PlaceScripts("TESSOCH_PRIZE_ROOM").talk("TEXT_PRIZE_COUNTER_" + std::to_string(window), [window](Scene& scene) {
      prizeCounter(scene, window);
    });
  }
}

}  // namespace kirvane
