/*
 * Lists the screens that can be opened by id, together with the function that builds them from a
 * list of loose values. A caller finds a row by its id and hands `construct` the game and the
 * arguments; `made` passes them to the screen's constructor and gives back the new screen's face.
 * To add a screen takes its include and a row here.
 */
#include "ui/BuiltInScreens.h"

#include "ui/NamingScreen.h"
#include "ui/QuarantineReport.h"
#include "ui/ending/Credits.h"
#include "ui/ending/Diploma.h"
#include "ui/ending/HallOfFame.h"
#include "ui/field/PlayerPC.h"
#include "ui/field/ShopMenu.h"
#include "ui/field/StartMenu.h"
#include "ui/field/bag/BagMenu.h"
#include "ui/field/card/TrainerCard.h"
#include "ui/field/dex/DexEntryMenu.h"
#include "ui/field/dex/VoskdexMenu.h"
#include "ui/field/growth/EvolutionState.h"
#include "ui/field/growth/MoveLearnMenu.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/field/party/SummaryMenu.h"
#include "ui/field/slots/SlotMachine.h"
#include "ui/field/storage/BoxMenu.h"
#include "ui/field/storage/LeaguePC.h"
#include "ui/field/surfing/SurfingMinigame.h"
#include "ui/field/trade/TradeAnim.h"
#include "ui/field/travel/FlyMenu.h"
#include "ui/field/travel/TownMap.h"
#include "ui/opening/CorselIntro.h"
#include "ui/opening/IntroMovie.h"
#include "ui/opening/TitleState.h"
#include "ui/opening/TobrinSpeech.h"
#include "ui/options/BindingsMenu.h"
#include "ui/options/OptionsMenu.h"
#include "ui/options/PaletteScreen.h"
#include "ui/options/ShaderFXParamsScreen.h"
#include "ui/options/ShaderFXScreen.h"

namespace kirvane {

// The span points into a static array, so it stays valid after the call and nobody has to free it.
std::span<const BuiltInScreen> builtInScreens() {
  // The types after the class are those of the constructor's arguments behind the game, in order:
  // MoveLearnMenu takes a monster, a string and two values, StartMenu nothing more. The ids are a
  // contract with callers, as Nickname pushes "NamingScreen" by that text. The rows are not
  // sorted, with BagMenu after LeaguePC, so a lookup must not count on order.
  static constexpr BuiltInScreen SCREENS[] = {
      {"BindingsMenu", made<BindingsMenu>},
      {"BoxMenu", made<BoxMenu>},
      {"CorselIntro", made<CorselIntro, Value>},
      {"Credits", made<Credits, Value, Value>},
      {"DexEntryMenu", made<DexEntryMenu, Value, Value>},
      {"Diploma", made<Diploma, Value>},
      {"EvolutionState", made<EvolutionState, Monster, std::string, Value, Value>},
      {"FlyMenu", made<FlyMenu>},
      {"HallOfFame", made<HallOfFame, Value>},
      {"IntroMovie", made<IntroMovie, Value>},
      {"LeaguePC", made<LeaguePC, Value>},
      {"BagMenu", made<BagMenu, Table>},
      {"MoveLearnMenu", made<MoveLearnMenu, Monster, std::string, Value, Value>},
      {"NamingScreen", made<NamingScreen, Table>},
      {"OptionsMenu", made<OptionsMenu, Table>},
      {"PaletteScreen", made<PaletteScreen, Table>},
      {"PartyMenu", made<PartyMenu, Table>},
      {"PlayerPC", made<PlayerPC, Table>},
      {"QuarantineReport", made<QuarantineReport, Table>},
      {"ShaderFXParamsScreen", made<ShaderFXParamsScreen, Table>},
      {"ShaderFXScreen", made<ShaderFXScreen, std::string>},
      {"ShopMenu", made<ShopMenu, Table, Value>},
      {"SlotMachine", made<SlotMachine, Table>},
      {"StartMenu", made<StartMenu>},
      {"SummaryMenu", made<SummaryMenu, Monster>},
      {"SurfingMinigame", made<SurfingMinigame, Value>},
      {"TitleState", made<TitleState, Table>},
      {"TobrinSpeech", made<TobrinSpeech, Value>},
      {"TownMap", made<TownMap, Table>},
      {"TradeAnim", made<TradeAnim, Table>},
      {"TrainerCard", made<TrainerCard>},
      {"VoskdexMenu", made<VoskdexMenu, Table>},
  };
  return SCREENS;
}

}  // namespace kirvane
