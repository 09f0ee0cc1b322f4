#pragma once
#include "base/Name.h"

namespace kirvane::gen2 {

// The keys of the machine's `specials`: what specials ask of the world, written as in VmHooks.h. Any may be missing.
struct SpecialHooks {
  // The game.
  static constexpr Name save{"save"};            // -> the save
  static constexpr Name party{"party"};          // -> its party
  static constexpr Name data{"data"};            // -> the dataset
  static constexpr Name world{"world"};          // no function: it has `hour()`, `tod` or `daytime`, and `encounters`
  static constexpr Name monIndex{"monIndex"};    // species id -> number
  static constexpr Name monName{"monName"};      // species id or number -> name
  static constexpr Name itemIndex{"itemIndex"};  // item id -> number
  static constexpr Name itemName{"itemName"};    // item id -> name
  static constexpr Name hasItem{"hasItem"};      // item -> in the bag
  static constexpr Name takeItem{"takeItem"};    // item, count
  static constexpr Name money{"money"};          // 0 the wallet, or 1 the savings -> amount
  static constexpr Name setMoney{"setMoney"};    // account, amount
  static constexpr Name coins{"coins"};          // -> count
  static constexpr Name healParty{"healParty"};
  static constexpr Name setEngineFlag{"setEngineFlag"};                        // name, value
  static constexpr Name setPemmickNuttelQuantity{"setPemmickNuttelQuantity"};  // 0 or 1
  static constexpr Name setTamselBreak{"setTamselBreak"};                      // days
  static constexpr Name phoneContact{"phoneContact"};                          // contact -> its row of PhoneContacts
  static constexpr Name hasCustomTrainer{"hasCustomTrainer"};        // the save -> the trainer house has a guest
  static constexpr Name colorMode{"colorMode"};                      // -> "gbc", "dmg", "classic" or "custom"
  static constexpr Name saveFileState{"saveFileState"};              // -> there is a file, it is this player's
  static constexpr Name mayReplaceSavedGame{"mayReplaceSavedGame"};  // another player's: question, done(may)
  static constexpr Name writeSave{"writeSave"};                      // -> false when it was refused or has failed
  static constexpr Name softReset{"softReset"};                      // may close the machine

  // The map. None of these waits.
  static constexpr Name playerCell{"playerCell"};        // -> x, y
  static constexpr Name rareWildMon{"rareWildMon"};      // -> a rare species of this map's grass
  static constexpr Name wallOpened{"wallOpened"};        // "PYRROW" or "FOSSIL" -> that chamber of the ruins is open
  static constexpr Name openWall{"openWall"};            // the same
  static constexpr Name surfStartStep{"surfStartStep"};  // the party's first
  static constexpr Name fade{"fade"};                    // "outWhite", "outBlack", "inWhite" or "inBlack"
  static constexpr Name reloadSprites{"reloadSprites"};  // with the palettes
  static constexpr Name updatePlayerSprite{"updatePlayerSprite"};
  static constexpr Name setPlayerPalette{"setPlayerPalette"};  // 0 to 7
  static constexpr Name setObjectSprite{"setObjectSprite"};    // object, sprite
  static constexpr Name toggleDecorationsVisibility{"toggleDecorationsVisibility"};
  static constexpr Name toggleMaptileDecorations{"toggleMaptileDecorations"};

  // Sound.
  static constexpr Name playSfxNamed{"playSfxNamed"};  // label, the number to play where there is no such label
  static constexpr Name currentMusic{"currentMusic"};  // -> label
  static constexpr Name playMapMusic{"playMapMusic"};
  static constexpr Name restartMapMusic{"restartMapMusic"};
  static constexpr Name fadeOutMusic{"fadeOutMusic"};
  static constexpr Name stopMusic{"stopMusic"};

  // Screens.
  static constexpr Name pushScreen{"pushScreen"};                  // id, arguments -> it was pushed
  static constexpr Name selectPartyMon{"selectPartyMon"};          // prompt, done(slot, monster)
  static constexpr Name renameMon{"renameMon"};                    // monster, done(name), perhaps {blank = true}
  static constexpr Name chooseMoveToDelete{"chooseMoveToDelete"};  // monster, done(slot)
  static constexpr Name scriptMenu{"scriptMenu"};                  // header, done(row, or 0)
  static constexpr Name dayCare{"dayCare"};  // "man", "lady" or "outside"; done(1 when the egg stays there)
  static constexpr Name playersHousePc{"playersHousePc"};    // done(a decoration has moved)
  static constexpr Name bankOfMomAmount{"bankOfMomAmount"};  // "withdraw" or "deposit", savings, wallet, done(amount)
  static constexpr Name setDayOfWeek{"setDayOfWeek"};        // done(weekday)
  static constexpr Name gameCornerGame{"gameCornerGame"};    // "slots" or "cardflip", done
  static constexpr Name glyphidPuzzle{"glyphidPuzzle"};      // picture, done(solved)
  static constexpr Name magnetTrain{"magnetTrain"};          // towards the big city, done
  static constexpr Name showWall{"showWall"};        // wall, done: its words; done at once for one that there is not
  static constexpr Name showDiploma{"showDiploma"};  // done
  static constexpr Name showGlyphidPrinter{"showGlyphidPrinter"};  // done
  static constexpr Name showPhotoStudio{"showPhotoStudio"};        // monster, done
  static constexpr Name startTowerBattle{"startTowerBattle"};      // opponent, done(outcome) -> it has begun
};

}  // namespace kirvane::gen2
