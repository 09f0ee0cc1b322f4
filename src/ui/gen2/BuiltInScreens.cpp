/*
 * Ties the ids of the second generation's screens to the functions that build them. Most rows use
 * `made`, which is given the screen's class and the type of its one argument, a table of options.
 * The held item, pack and party rows go through `madeForKeeper`, which chooses between two classes
 * when the screen is built, and the dex row brings a `build` of its own. Callers go by the id,
 * which need not match the class: "Gen2HallOfFame" builds a `HallOfFameScreen` and "Gen2TradeAnim"
 * a `TradeScene`.
 */
#include "ui/gen2/BuiltInScreens.h"

#include "ui/gen2/card/Keepsakes.h"
#include "ui/gen2/card/TrainerCard.h"
#include "ui/gen2/dex/LetterPages.h"
#include "ui/gen2/dex/VoskdexMenu.h"
#include "ui/gen2/ending/Credits.h"
#include "ui/gen2/ending/HallOfFameScreen.h"
#include "ui/gen2/games/CardFlip.h"
#include "ui/gen2/games/GlyphidPuzzle.h"
#include "ui/gen2/games/SlotMachine.h"
#include "ui/gen2/gear/Dozirive.h"
#include "ui/gen2/gear/MapRadio.h"
#include "ui/gen2/mail/MailCompose.h"
#include "ui/gen2/mail/MailMenu.h"
#include "ui/gen2/mail/MailRead.h"
#include "ui/gen2/mail/MailboxMenu.h"
#include "ui/gen2/naming/NamingScreen.h"
#include "ui/gen2/opening/BelmireIntro.h"
#include "ui/gen2/opening/OrvoNuvrinIntro.h"
#include "ui/gen2/opening/Questions.h"
#include "ui/gen2/opening/Splashes.h"
#include "ui/gen2/opening/TitleState.h"
#include "ui/gen2/opening/TobrinSpeech.h"
#include "ui/gen2/party/MoveDeleter.h"
#include "ui/gen2/party/MoveTutor.h"
#include "ui/gen2/party/SummaryMenu.h"
#include "ui/gen2/pc/BoxMenu.h"
#include "ui/gen2/pc/CenterPcMenu.h"
#include "ui/gen2/pc/DecorationMenu.h"
#include "ui/gen2/pc/ItemPcMenu.h"
#include "ui/gen2/pc/PcMenu.h"
#include "ui/gen2/scenes/ContestMenu.h"
#include "ui/gen2/scenes/EggHatchAnim.h"
#include "ui/gen2/scenes/EvolutionAnim.h"
#include "ui/gen2/scenes/MagnetTrainRide.h"
#include "ui/gen2/scenes/TradeScene.h"
#include "ui/gen2/served/ServedMenus.h"
#include "ui/gen2/services/BankOfMom.h"
#include "ui/gen2/services/BattleTowerMenu.h"
#include "ui/gen2/services/DayCareMenu.h"
#include "ui/gen2/services/ElevatorMenu.h"
#include "ui/gen2/services/MarivelPassword.h"
#include "ui/gen2/services/MartMenu.h"
#include "ui/gen2/services/ScriptMenu.h"
#include "ui/gen2/services/TradeMenu.h"
#include "ui/gen2/system/MainMenu.h"
#include "ui/gen2/system/OptionsMenu.h"
#include "ui/gen2/system/SaveMenu.h"
#include "ui/gen2/system/StartMenu.h"

namespace kirvane::gen2 {

// Who keeps what it shows, the save or a game server, is asked here alone.
template <class Own, class Served>
static Table madeForKeeper(Game& game, const Values& arguments) {
  // The choice is made anew on each call, so the same id can give either class from one opening to
  // the next. A truthy `readOnly` in the options picks `Served`; a false or absent one picks
  // `Own`. The first argument is read before anything is built, so the caller has to pass one.
  // Both classes are handed the same arguments and must therefore be constructible from the same
  // options.
  const bool isServers = Table(arguments[0]).get("readOnly"_n).truthy();
  return isServers ? made<Served, Table>(game, arguments) : made<Own, Table>(game, arguments);
}

// The span points into a static vector, so callers may keep it without a copy. Each call returns
// the same rows.
std::span<const BuiltInScreen> builtInScreens() {
  // Filled on the first call and constant afterwards; a vector that grew later could move its rows
  // and leave earlier spans dangling. The rows are sorted by id with capitals before small
  // letters, which is why "Gen2MailRead" stands before "Gen2MailboxMenu". A new screen needs its
  // header above and a row at its place in this order; its class has to take the game and a table,
  // unless the row names a builder of its own.
  static const std::vector<BuiltInScreen> SCREENS{
      // clang-format off
      {"Gen2BankOfMom", made<BankOfMom, Table>},
      {"Gen2BattleTowerMenu", made<BattleTowerMenu, Table>},
      {"Gen2BelmireIntro", made<BelmireIntro, Table>},
      {"Gen2BelmireSplash", made<BelmireSplash, Table>},
      {"Gen2BoxMenu", made<BoxMenu, Table>},
      {"Gen2CardFlip", made<CardFlip, Table>},
      {"Gen2CenterPcMenu", made<CenterPcMenu, Table>},
      {"Gen2ContestMenu", made<ContestMenu, Table>},
      {"Gen2CopyrightSplash", made<CopyrightSplash, Table>},
      {"Gen2Credits", made<Credits, Table>},
      {"Gen2DayCareMenu", made<DayCareMenu, Table>},
      {"Gen2DecorationMenu", made<DecorationMenu, Table>},
      {"Gen2Diploma", made<Diploma, Table>},
      {"Gen2Dozirive", made<Dozirive, Table>},
      {"Gen2EggHatchAnim", made<EggHatchAnim, Table>},
      {"Gen2ElevatorMenu", made<ElevatorMenu, Table>},
      {"Gen2EvolutionAnim", made<EvolutionAnim, Table>},
      {"Gen2GenderSelect", made<GenderSelect, Table>},
      {"Gen2GlyphidPrinter", made<GlyphidPrinter, Table>},
      {"Gen2GlyphidPuzzle", made<GlyphidPuzzle, Table>},
      {"Gen2HallOfFame", made<HallOfFameScreen, Table>},
      {"Gen2HarbekPresents", made<HarbekPresents, Table>},
      {"Gen2HeldItemMenu", madeForKeeper<HeldItemMenu, ServedHeldItemMenu>},
      {"Gen2InitClock", made<InitClock, Table>},
      {"Gen2ItemPcMenu", made<ItemPcMenu, Table>},
      {"Gen2MagnetTrainRide", made<MagnetTrainRide, Table>},
      {"Gen2MailCompose", made<MailCompose, Table>},
      {"Gen2MailMenu", made<MailMenu, Table>},
      {"Gen2MailRead", made<MailRead, Table>},
      {"Gen2MailboxMenu", made<MailboxMenu, Table>},
      {"Gen2MainMenu", made<MainMenu, Table>},
      {"Gen2MapRadio", made<MapRadio, Table>},
      {"Gen2MarivelPassword", made<MarivelPassword, Table>},
      {"Gen2MartMenu", made<MartMenu, Table>},
      {"Gen2MoveDeleter", made<MoveDeleter, Table>},
      {"Gen2MoveTutor", made<MoveTutor, Table>},
      {"Gen2NamePick", made<NamePick, Table>},
      {"Gen2NamingScreen", made<NamingScreen, Table>},
      {"Gen2OptionsMenu", made<OptionsMenu, Table>},
      {"Gen2OrvoNuvrinIntro", made<OrvoNuvrinIntro, Table>},
      {"Gen2PackMenu", madeForKeeper<PackMenu, ServedPackMenu>},
      {"Gen2PartyMenu", madeForKeeper<PartyMenu, ServedPartyMenu>},
      {"Gen2PcMenu", made<PcMenu, Table>},
      {"Gen2PhotoStudio", made<PhotoStudio, Table>},
      {"Gen2SaveMenu", made<SaveMenu, Table>},
      {"Gen2ScriptMenu", made<ScriptMenu, Table>},
      {"Gen2SlotMachine", made<SlotMachine, Table>},
      {"Gen2StartMenu", made<StartMenu, Table>},
      {"Gen2SummaryMenu", made<SummaryMenu, Table>},
      {"Gen2TitleState", made<TitleState, Table>},
      {"Gen2TobrinSpeech", made<TobrinSpeech, Table>},
      {"Gen2TradeAnim", made<TradeScene, Table>},
      {"Gen2TradeMenu", made<TradeMenu, Table>},
      {"Gen2TrainerCard", made<TrainerCard, Table>},
      {"Gen2VoskdexMenu", VoskdexMenu::build},
  };
  // clang-format on
  return SCREENS;
}

}  // namespace kirvane::gen2
