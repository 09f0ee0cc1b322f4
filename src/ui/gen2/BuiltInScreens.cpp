#include "ui/gen2/BuiltInScreens.h"

#include "ui/gen2/mail/MailCompose.h"
#include "ui/gen2/mail/MailMenu.h"
#include "ui/gen2/mail/MailRead.h"
#include "ui/gen2/mail/MailboxMenu.h"
#include "ui/gen2/naming/NamingScreen.h"
#include "ui/gen2/pack/PackMenu.h"
#include "ui/gen2/party/HeldItemMenu.h"
#include "ui/gen2/party/MoveDeleter.h"
#include "ui/gen2/party/MoveTutor.h"
#include "ui/gen2/party/PartyMenu.h"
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

std::span<const BuiltInScreen> builtInScreens() {
  static const std::vector<BuiltInScreen> SCREENS{
      // clang-format off
      {"Gen2BankOfMom", made<BankOfMom, Table>},
      {"Gen2BattleTowerMenu", made<BattleTowerMenu, Table>},
      {"Gen2BoxMenu", made<BoxMenu, Table>},
      {"Gen2CenterPcMenu", made<CenterPcMenu, Table>},
      {"Gen2ContestMenu", made<ContestMenu, Table>},
      {"Gen2DayCareMenu", made<DayCareMenu, Table>},
      {"Gen2DecorationMenu", made<DecorationMenu, Table>},
      {"Gen2EggHatchAnim", made<EggHatchAnim, Table>},
      {"Gen2ElevatorMenu", made<ElevatorMenu, Table>},
      {"Gen2EvolutionAnim", made<EvolutionAnim, Table>},
      {"Gen2HeldItemMenu", made<HeldItemMenu, Table>},
      {"Gen2ItemPcMenu", made<ItemPcMenu, Table>},
      {"Gen2MagnetTrainRide", made<MagnetTrainRide, Table>},
      {"Gen2MailCompose", made<MailCompose, Table>},
      {"Gen2MailMenu", made<MailMenu, Table>},
      {"Gen2MailRead", made<MailRead, Table>},
      {"Gen2MailboxMenu", made<MailboxMenu, Table>},
      {"Gen2MainMenu", made<MainMenu, Table>},
      {"Gen2MarivelPassword", made<MarivelPassword, Table>},
      {"Gen2MartMenu", made<MartMenu, Table>},
      {"Gen2MoveDeleter", made<MoveDeleter, Table>},
      {"Gen2MoveTutor", made<MoveTutor, Table>},
      {"Gen2NamingScreen", made<NamingScreen, Table>},
      {"Gen2OptionsMenu", made<OptionsMenu, Table>},
      {"Gen2PackMenu", made<PackMenu, Table>},
      {"Gen2PartyMenu", made<PartyMenu, Table>},
      {"Gen2PcMenu", made<PcMenu, Table>},
      {"Gen2SaveMenu", made<SaveMenu, Table>},
      {"Gen2ScriptMenu", made<ScriptMenu, Table>},
      {"Gen2StartMenu", made<StartMenu, Table>},
      {"Gen2SummaryMenu", made<SummaryMenu, Table>},
      {"Gen2TradeAnim", made<TradeScene, Table>},
      {"Gen2TradeMenu", made<TradeMenu, Table>},
  };
  // clang-format on
  return SCREENS;
}

}  // namespace kirvane::gen2
