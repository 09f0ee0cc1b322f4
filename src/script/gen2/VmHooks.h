#pragma once
#include "base/Name.h"

namespace kirvane::gen2 {

// The keys of the table through which scripts reach the world, each with what it is given and, after "->", what it
// answers. Any may be missing: a script runs to its end all the same. `done` may be called at once or later.
struct VmHooks {
  // Texts, pictures and names.
  static constexpr Name showText{"showText"};  // text, done, stay, hold: one that stays is done once it is all shown
  static constexpr Name yesorno{"yesorno"};    // done(yes); without it the answer is no
  static constexpr Name waitButton{"waitButton"};  // done
  static constexpr Name facePlayer{"facePlayer"};
  static constexpr Name showPic{"showPic"};  // species
  static constexpr Name hidePic{"hidePic"};
  static constexpr Name setStringBuffer{"setStringBuffer"};          // text
  static constexpr Name getMonName{"getMonName"};                    // species -> name
  static constexpr Name getItemName{"getItemName"};                  // item -> name
  static constexpr Name getItemPocket{"getItemPocket"};              // item -> "ITEM", "KEY_ITEM", "BALL" or "TM_HM"
  static constexpr Name getTrainerName{"getTrainerName"};            // class, member -> name
  static constexpr Name getTrainerClassName{"getTrainerClassName"};  // class -> name
  static constexpr Name getName{"getName"};                          // kind, id -> name
  static constexpr Name getLandmarkName{"getLandmarkName"};          // landmark, or none for the map's -> name
  static constexpr Name showEmote{"showEmote"};                      // emote, object, length; the machine waits
  static constexpr Name loadEmote{"loadEmote"};                      // emote

  // Objects. Their numbers come as the row has them; only the first two never get 0xfe.
  static constexpr Name turnObject{"turnObject"};          // object, direction
  static constexpr Name disappear{"disappear"};            // object
  static constexpr Name appear{"appear"};                  // object: at once
  static constexpr Name applyMovement{"applyMovement"};    // object, bytes, done; see Movement.h
  static constexpr Name moveObject{"moveObject"};          // object, x, y
  static constexpr Name variableSprite{"variableSprite"};  // slot, sprite
  static constexpr Name faceObject{"faceObject"};          // object, whom to face
  static constexpr Name follow{"follow"};                  // leader, follower
  static constexpr Name stopFollow{"stopFollow"};
  static constexpr Name trainerApproach{"trainerApproach"};  // done
  static constexpr Name earthquake{"earthquake"};            // displacement, frames; the machine waits

  // Flags and scenes.
  static constexpr Name onFlagsChanged{"onFlagsChanged"};  // after an event flag was written
  static constexpr Name getEngineFlag{"getEngineFlag"};    // flag -> set
  static constexpr Name setEngineFlag{"setEngineFlag"};    // flag, on
  static constexpr Name getScene{"getScene"};              // -> scene
  static constexpr Name setScene{"setScene"};              // scene
  static constexpr Name getMapScene{"getMapScene"};        // group, map -> scene, or nothing for a map without
  static constexpr Name setMapScene{"setMapScene"};        // group, map, scene

  // What the player owns.
  static constexpr Name giveVosk{"giveVosk"};  // species, level, item, {nickname, otName} or none -> the monster
  static constexpr Name hasVosk{"hasVosk"};    // species -> in the party
  static constexpr Name giveEgg{"giveEgg"};    // species, level -> it fitted
  static constexpr Name giveVoskMail{"giveVoskMail"};    // {item, message}, for the last of the party
  static constexpr Name checkVoskMail{"checkVoskMail"};  // {message}, done(0 wrong, 1 right, 2 refused, 3 none, 4 last)
  static constexpr Name giveItem{"giveItem"};            // item, quantity -> false when it does not fit
  static constexpr Name hasItem{"hasItem"};              // item -> in the bag
  static constexpr Name takeItem{"takeItem"};            // item, quantity -> there were so many
  static constexpr Name getMoney{"getMoney"};            // account -> amount
  static constexpr Name setMoney{"setMoney"};            // account, amount
  static constexpr Name getCoins{"getCoins"};            // -> count
  static constexpr Name setCoins{"setCoins"};            // count
  static constexpr Name openMart{"openMart"};            // type, mart, done
  static constexpr Name npcTrade{"npcTrade"};            // trade, done

  // Sound.
  static constexpr Name cry{"cry"};              // species
  static constexpr Name playSound{"playSound"};  // effect
  static constexpr Name playMusic{"playMusic"};  // song
  static constexpr Name playMapMusic{"playMapMusic"};
  static constexpr Name fadeOutMusic{"fadeOutMusic"};                // the next song, frames for each step down
  static constexpr Name dontRestartMapMusic{"dontRestartMapMusic"};  // at the next reload
  static constexpr Name warpSound{"warpSound"};                      // by the cell under the player
  static constexpr Name specialSound{"specialSound"};                // item: the jingle of its pocket
  static constexpr Name waitSfx{"waitSfx"};                          // -> no effect sounds any more
  static constexpr Name encounterMusic{"encounterMusic"};            // trainer class

  // Battles. A whiteout is over by the time that "lose" is answered.
  static constexpr Name startBattle{"startBattle"};      // trainer, wild, done("win", "lose", "draw" or "caught")
  static constexpr Name lookupTrainer{"lookupTrainer"};  // class, member -> trainer
  static constexpr Name rollWild{"rollWild"};            // -> {species, level}
  static constexpr Name setWildEncounters{"setWildEncounters"};  // on
  static constexpr Name setSwarm{"setSwarm"};                    // group, map, kind
  static constexpr Name catchTutorial{"catchTutorial"};          // wild, battle type, done
  static constexpr Name autoInputStream{"autoInputStream"};      // name
  static constexpr Name autoInput{"autoInput"};                  // bank, address
  static constexpr Name stopAutoInput{"stopAutoInput"};

  // The map. Who loads one may run its callbacks before returning.
  static constexpr Name warpTo{"warpTo"};                    // group, map or its id, x, y, direction or none
  static constexpr Name badWarp{"badWarp"};                  // enters the present map anew
  static constexpr Name reloadMap{"reloadMap"};              // with its setup
  static constexpr Name warpCheck{"warpCheck"};              // a warp underfoot is taken after the script
  static constexpr Name setWarpMod{"setWarpMod"};            // warp, group, map
  static constexpr Name setBlackoutMap{"setBlackoutMap"};    // group, map
  static constexpr Name newLoadMap{"newLoadMap"};            // entry method
  static constexpr Name changeBlock{"changeBlock"};          // x and y in blocks, block
  static constexpr Name changeMapBlocks{"changeMapBlocks"};  // bank, address
  static constexpr Name writeCmdQueue{"writeCmdQueue"};      // pointer, the row's `queue`
  static constexpr Name delCmdQueue{"delCmdQueue"};          // type -> there was one
  static constexpr Name mapId{"mapId"};                      // -> the map's label
  static constexpr Name rowsOfVerb{
      "rowsOfVerb"};  // a row that begins with a verb -> rows of the machine's own, or none

  // Menus.
  static constexpr Name openMenu{"openMenu"};  // header, "vertical" or "2d", done(choice from 1, or 0)
  static constexpr Name elevator{"elevator"};  // floors, done(the floor ridden to, or none)

  // The phone.
  static constexpr Name addCell{"addCell"};                // contact
  static constexpr Name delCell{"delCell"};                // contact
  static constexpr Name hasCell{"hasCell"};                // contact -> listed
  static constexpr Name addPhoneNumber{"addPhoneNumber"};  // contact -> it went in
  static constexpr Name phoneCall{"phoneCall"};            // caller, done
  static constexpr Name hangUp{"hangUp"};
  static constexpr Name setSpecialCall{"setSpecialCall"};  // call
  static constexpr Name getSpecialCall{"getSpecialCall"};  // -> call

  // Variables and memory.
  static constexpr Name readVar{"readVar"};    // variable -> value
  static constexpr Name writeVar{"writeVar"};  // variable, byte
  static constexpr Name readMem{"readMem"};    // address -> byte, or nothing for one that is not the world's
  static constexpr Name writeMem{"writeMem"};  // address, byte -> it is the world's

  // Fruit trees and decorations.
  static constexpr Name fruitTreeItem{"fruitTreeItem"};  // tree -> item
  static constexpr Name fruitTreeReset{"fruitTreeReset"};
  static constexpr Name fruitTreePicked{"fruitTreePicked"};        // tree -> picked today
  static constexpr Name fruitTreePick{"fruitTreePick"};            // tree
  static constexpr Name describeDecoration{"describeDecoration"};  // kind
  static constexpr Name decorationSlot{"decorationSlot"};          // description -> decoration, its name

  // The game.
  static constexpr Name callAsm{"callAsm"};            // label, bank, address -> byte or nothing; see CallAsm.h
  static constexpr Name checkSave{"checkSave"};        // -> there is a sound one
  static constexpr Name oznVersion{"oznVersion"};      // -> 1 in the second edition
  static constexpr Name getTimeOfDay{"getTimeOfDay"};  // -> 0 morning, 1 day, 2 night, 3 darkness
  static constexpr Name hallOfFame{"hallOfFame"};      // done
  static constexpr Name credits{"credits"};            // done

  // For specials only.
  static constexpr Name healParty{"healParty"};
  static constexpr Name healAnim{"healAnim"};  // 0 centre, 1 lab or 2 hall of fame; done
  static constexpr Name openPc{"openPc"};
  static constexpr Name warpToSpawn{"warpToSpawn"};
  static constexpr Name nameRival{"nameRival"};  // done
  static constexpr Name showMoney{"showMoney"};  // "money" or "moneycoins"
  static constexpr Name showCoins{"showCoins"};

  // These are no hooks.
  static constexpr Name movements{"movements"};  // for scripts that bring none
  static constexpr Name eventTables{"eventTables"};
  static constexpr Name commands{
      "commands"};  // the verbs of mods: the merged registry, or a function that gives a record
  static constexpr Name SPECIALS{"SPECIALS"};  // the session's `Specials::all()`; without it the machine makes its own
};

}  // namespace kirvane::gen2
