// What needs a second console or an adapter. The answers send scripts the way they go when nothing is plugged in.
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

void addUnpluggedSpecials(Specials& list) {
  constexpr std::optional<int> NONE;
  // The link cable: no partner ever comes, and every wait runs out.
  list.answer(
      {"WaitForLinkedFriend", "CheckBothSelectedSameRoom", "CheckTimeCapsuleCompatibility", "CableClubCheckWhichToval"},
      0);
  list.answer({"CheckLinkTimeout_Receptionist", "FailedLinkToPast"}, 1);
  list.answer(
      {"SetBitsForLinkTradeRequest", "SetBitsForBattleRequest", "SetBitsForTimeCapsuleRequest", "CloseLink",
       "WaitForOtherPlayerToExit", "EnterTimeCapsule", "TradeCenter", "Colosseum", "TimeCapsule", "DisplayLinkRecord"},
      NONE);
  // Infrared: no gift waits.
  list.answer({"CheckMysteryGift", "GetMysteryGiftItem"}, 0);
  list.answer({"UnlockMysteryGift"}, NONE);
  // The mobile adapter: each of its menus is left at once.
  list.answer(
      {"AskMobileOrCable", "Mobile_SelectThreeMons", "Function101225", "Function101231", "Function103780",
       "Function1037c2", "Function1037eb", "Function10383c", "Function11b879", "Function11ba38", "Function17d2ce"},
      0);
  list.answer(
      {"BattleTowerMobileError", "Function1700ba", "Function170114", "Function1704e1", "Function1011f1",
       "Function101220", "Function102142", "Function10387b", "TradeCornerHoldMon", "Function11ac3e", "Function11b5e8",
       "Function11b7e5", "Function11b920", "Function11b93b", "Function17d2b6", "Function11c1ab"},
      NONE);
  // No script of either cartridge reaches it.
  list.answer({"UnusedMemoryGame"}, NONE);
}

}  // namespace kirvane::gen2
