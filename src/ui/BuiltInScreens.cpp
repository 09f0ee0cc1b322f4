#include "ui/BuiltInScreens.h"

#include "ui/NamingScreen.h"
#include "ui/QuarantineReport.h"
#include "ui/ending/Credits.h"
#include "ui/ending/Diploma.h"
#include "ui/ending/HallOfFame.h"
#include "ui/field/PlayerPC.h"
#include "ui/field/ShopMenu.h"
#include "ui/field/StartMenu.h"
#include "ui/field/dex/DexEntryMenu.h"
#include "ui/field/growth/EvolutionState.h"
#include "ui/field/growth/MoveLearnMenu.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/field/party/SummaryMenu.h"
#include "ui/field/storage/BoxMenu.h"
#include "ui/field/storage/LeaguePC.h"
#include "ui/opening/IntroMovie.h"
#include "ui/opening/TitleState.h"
#include "ui/opening/TobrinSpeech.h"
#include "ui/options/BindingsMenu.h"
#include "ui/options/OptionsMenu.h"
#include "ui/options/PaletteScreen.h"

namespace kirvane {

std::span<const BuiltInScreen> builtInScreens() {
  static constexpr BuiltInScreen SCREENS[] = {
      {"NamingScreen",
       [](Game& game, const Values& given) { return NamingScreen::make(game, Table(given[0])).face(); }},
      {"ShopMenu",
       [](Game& game, const Values& given) { return ShopMenu::make(game, Table(given[0]), given[1]).face(); }},
      {"PlayerPC", [](Game& game, const Values& given) { return PlayerPC::make(game, Table(given[0])).face(); }},
      {"MoveLearnMenu",
       [](Game& game, const Values& given) {
         return Held<MoveLearnMenu>::make(game, Monster(given[0]), given[1].text(), given[2], given[3]).face();
       }},
      {"EvolutionState",
       [](Game& game, const Values& given) {
         return Held<EvolutionState>::make(game, Monster(given[0]), given[1].text(), given[2], given[3]).face();
       }},
      {"IntroMovie", [](Game& game, const Values& given) { return Held<IntroMovie>::make(game, given[0]).face(); }},
      {"TitleState",
       [](Game& game, const Values& given) { return Held<TitleState>::make(game, Table(given[0])).face(); }},
      {"TobrinSpeech", [](Game& game, const Values& given) { return Held<TobrinSpeech>::make(game, given[0]).face(); }},
      {"StartMenu", [](Game& game, const Values&) { return Held<StartMenu>::make(game).face(); }},
      {"PartyMenu", [](Game& game, const Values& given) { return PartyMenu::make(game, Table(given[0])).face(); }},
      {"SummaryMenu",
       [](Game& game, const Values& given) { return Held<SummaryMenu>::make(game, Monster(given[0])).face(); }},
      {"DexEntryMenu",
       [](Game& game, const Values& given) { return Held<DexEntryMenu>::make(game, given[0], given[1]).face(); }},
      {"BoxMenu", [](Game& game, const Values&) { return Held<BoxMenu>::make(game).face(); }},
      {"LeaguePC", [](Game& game, const Values& given) { return Held<LeaguePC>::make(game, given[0]).face(); }},
      {"HallOfFame", [](Game& game, const Values& given) { return Held<HallOfFame>::make(game, given[0]).face(); }},
      {"Credits", [](Game& game, const Values& given) { return Held<Credits>::make(game, given[0], given[1]).face(); }},
      {"Diploma", [](Game& game, const Values& given) { return Held<Diploma>::make(game, given[0]).face(); }},
      {"OptionsMenu",
       [](Game& game, const Values& given) { return Held<OptionsMenu>::make(game, Table(given[0])).face(); }},
      {"BindingsMenu", [](Game& game, const Values&) { return Held<BindingsMenu>::make(game).face(); }},
      {"PaletteScreen",
       [](Game& game, const Values& given) { return Held<PaletteScreen>::make(game, Table(given[0])).face(); }},
      {"QuarantineReport",
       [](Game& game, const Values& given) { return Held<QuarantineReport>::make(game, Table(given[0])).face(); }},
  };
  return SCREENS;
}

}  // namespace kirvane
