/*
 * Keeps the table of Gen 1 module names that mods may ask for in the second generation, and
 * answers questions about it. A row joins a name to the function that builds its table, to the Gen
 * 2 module behind it if one is named, to three lists of members and to notes for mod authors. A
 * lookup by name yields a pointer into that table, and from such a row the members and the whole
 * coverage report can be made as script tables. The rows are constant and shared by all callers,
 * while the reports are built afresh at each call. The lists are plain text split at white space,
 * so a misplaced blank changes the names.
 */
#include "mods/gen2/Served.h"

#include <iterator>
#include <sstream>

#include "mods/sandbox/ModulePolicy.h"

namespace kirvane::gen2 {

namespace {

// clang-format off
const ServedName SERVED_NAMES[] = {
    {"src.core.Game", buildGame, ServedName::facade, nullptr,
     "overworld data data.sprites data.maps data.tilesets data.text data.encounters data.trainers data.palettes "
     "data.icons data.battle_anims data.kirvane data.moves data.items data.type_chart data.font data.audio save mods "
     "modStatus input touchControls stack fixedStep speedOverride modPointers capturePath audioAccum writeOptions "
     "logicSpeed applyOptions restoreSave restartWithMods recoverInput zoomStep joystickadded returnToTitle update "
     "draw wheelmoved keypressed keyreleased gamepadpressed gamepadreleased gamepadaxis joystickpressed "
     "joystickreleased joystickaxis joystickhat joystickremoved focus visible onResume pointerEvent touchpressed "
     "touchmoved touchreleased mousepressed mousemoved mousereleased cancelPointers adoptSave writeSave "
     "worldBgBattleDim worldBgBattleInStack fillScaleInStack wideBattleInStack uiAnchorsHeldInStack drawBaseInStack "
     "dynamicUI",
     "renderer load bootConfig makeTitleState step data.field data.constants data.text_pointers data.trainer_headers",
     "linkNet linkSession saveReport save.money save.player.map save.player.x save.player.y save.player.facing "
     "save.player.rival save.defeatedTrainers save.meta save.box",
     {{"identity", "it never equals the game that game.ready carries"},
      {"iteration", "pairs sees an empty table; walk the game of game.ready"},
      {"rawset", "a raw write stays on the facade, where the engine never looks"},
      {"save.money", "it is save.player.money"},
      {"save.player.map", "the position is save.position, with map, x, y and facing"},
      {"save.player.rival", "it is save.rival.name"},
      {"keypressed", "F10, F5, the backtick and, outside the world, 4 do nothing; 2 cycles the Gen 2 colour modes"},
      {"keyreleased", "no screen is told of it"}}},

    {"src.world.NPC", buildNpc, ServedName::alias, "src.world.gen2.Npc",
     "new __index facePlayer update walkPhase pose draw def id cellX cellY px py facing moving progress stepFlip "
     "frozen timer targetX targetY sprite spriteId passable stepFrames marching MOVE",
     "", "hopStep",
     {{"new", "WALK becomes pacing along its range or wandering, within a radius of 3 by 3 unless it has one (0 keeps "
              "it in place); STAY stands facing its range, and still turns to the player"},
      {"facePlayer", "does nothing for a fixed facing, the STILL movement or a sheet of one frame"},
      {"draw", "two arguments are a camera; three are an offset and a scale"},
      {"hopStep", "a hop is a target two cells away"},
      {"update", "wanders and roamDirs are not read: def.movement, one of MOVE, decides"}}},

    {"src.world.Collision", buildCollision, ServedName::facade, nullptr,
     "DELTA target occupied canMove", "load", "",
     {{"DELTA", "the very table of src.world.Map; a key added to it counts for target, but nobody walks that way"},
      {"target", "a direction that DELTA lacks gives the same cell"},
      {"canMove", "side walls refuse with \"tile\"; there are no tile pairs"},
      {"occupied", "the target cell of every entity counts, moving or not"}}},

    {"src.world.FieldDefaults", buildFieldDefaults, ServedName::facade, nullptr,
     "CONSTANTS CONSTANTS.world constant world fieldValue", "field seed",
     "FIELD CONSTANTS.encounterBuckets CONSTANTS.hmBadges",
     {{"CONSTANTS.world", "stepFrames, turnFrames, neighborHops and bikeStepFrames; nothing of poison, blackout or "
                          "the day care"},
      {"fieldValue", "only playerSprites.walk"},
      {"FIELD", "all of it is Gen 1 content"}}},

    {"src.kirvane.Boxes", buildBoxes, ServedName::facade, "src.core.gen2.Boxes",
     "COUNT CAPACITY ensure active deposit defaultName name rename box count isFull setCurrent healthyCount "
     "canDeposit canWithdraw withdraw release move canUsePc NUM_BOXES MONS_PER_BOX PARTY_SIZE",
     "", "",
     {{"COUNT", "14, while data.constants.boxCount reads nil"},
      {"ensure", "there is no single box of an older save to move over"}}},

    {"src.world.OverworldController", buildOverworld, ServedName::facade, "src.world.gen2.World",
     "npcAtCell pushableAtCell npcByIndex pooledNPC computeNeighbors setMap rebuildNeighbors reloadMap takeWarp "
     "startWarpTo canCollisionWarp refreshStandingOnWarp healPoint warpToHealPoint dirHeld handleInput "
     "stepForwardOrCrossEdge checkLedgeHop checkEdgeExit crossConnection connectionLanding checkBoulderPush "
     "checkForcedMovement scriptMove updateScriptMoves timeOfDay bikeAllowed replaceBlock addRuntimeObject "
     "removeRuntimeObject tryHiddenObject hasHiddenItemLeft facingIsShoreOrWater facingIsLandDismount tryCut "
     "partyKnows goFishing flyTo openPC nurseHeal trainerDefeated engageTrainer checkTrainerSight "
     "startTrainerApproach showMapText applyFieldPoison queueScript update interact talkTo map player npcs entities "
     "ghosts npcPool camera",
     "isOverworld setDark trySurf neighbors npcByIndex",
     "isOpaque objectVisible enter paletteNameFor sgbPalettes sgbWorldZones isDungeonTransitionMap pushBattle "
     "drainPendingScripts startParallel killParallel updateParallel startDustAnim startCutTreeAnim useSurfFieldMove "
     "useCutFieldMove beginTeleportOut syncSurfingBramblit tryBookshelf benchGuyText tryCardKeyDoor trashCanSwitch "
     "stampClosedDoors tavishsHousePC tavishsHouseKirvaneList tavishsHouseTavishExits tilesetHasWater "
     "surfBlockedHere checkWavrelCurrent wavrelHolesFor boulderIntoHole openTobrinsPC dexRating "
     "cableClubReceptionist finishNurseHeal stepHealAnim checkVictoryRewards offerGymTm runVictoryHook "
     "onStepComplete rollEncounter checkSpinner runSpinnerMoves rewrittenLastMap syncLastMapRewrite rememberOutdoor "
     "checkBadgeGate inSafariStepZone safariStep safariGameOver afterBattle draw drawWorld drawUI billboard "
     "captureSave marchInPlace runner scriptMoves marchers parallelRunners parallelQueue pendingScripts npcMoveLocks "
     "engaging lastOutdoor dark tod",
     {{"update", "called with the world and 1/60 after each of its steps, which it cannot hold back"},
      {"interact", "called with the world for a press of A, in place of world:interactBody()"},
      {"talkTo", "called with the world and the object; a true answer takes the place of the talk"},
      {"npcAtCell", "every cell of a big object counts, and none that somebody walks into"},
      {"player", "cellX, cellY, facing and surfing are there, the Gen 1 player's methods are not"},
      {"map", "a map as src.world.Map has them"},
      {"npcs", "those of the maps around are in ghosts"},
      {"neighbors", "the world's own have another shape: go by their id and world.maps"},
      {"npcByIndex", "indices begin at 1; anything else answers nil and warns"},
      {"scriptMove", "the player or an object of the map, one at a time; with collide it stops where it is blocked"},
      {"connectionLanding", "the five values of Gen 1; the connection has map or mapId, and an offset"},
      {"timeOfDay", "from the clock at each call; the world's daytime is what colours the map"},
      {"setDark", "only a dark map changes"},
      {"rollEncounter", "Gen 2 rolls by terrain and time of day; use the hook encounter.species"},
      {"runner", "the world's own runner answers isRunning"},
      {"tod", "the world's field is daytime"},
      {"onStepComplete", "use the event world.stepped"},
      {"afterBattle", "use the event battle.ended"},
      {"draw", "register a render pipeline"}}},

    {"src.ui.PartyMenu", buildPartyMenu, ServedName::facade, "src.ui.gen2.PartyMenu",
     "new close bottomMessage entryY update draw isOpaque __index PROMPTS index party submenu switchFrom clock "
     "onCancel",
     "keepOpen tmhm",
     "drawIcon frameFor mirrorsIcon iconFrames sgbPalettes animateTo heal vuzedarureFrom battle subItems subIndex "
     "swapFrom blink onSwitch pickOnly itemUse forceSwitch",
     {{"new", "takes the Gen 1 options; battle only counts as true or false"},
      {"index", "one past the last monster is CANCEL"},
      {"party", "always set, also when it is the save's"},
      {"swapFrom", "it is switchFrom"},
      {"subItems", "it is submenu.items, and subIndex is submenu.index"},
      {"blink", "it is clock, which never wraps"},
      {"onSwitch", "give it to new: the field is never read"},
      {"bottomMessage", "the words are those of Gen 2"},
      {"hook ui.party.submenu", "rows carry id in place of action, and the context's battle is true or false"}}},

    {"src.ui.StartMenu", buildStartMenu, ServedName::facade, "src.ui.gen2.StartMenu",
     "new items ITEMS lastIndex", "", "",
     {{"new", "supplies the callbacks that close the menu and open its rows"},
      {"index", "the cursor is list.index"},
      {"save.startMenuIndex", "copied into lastIndex by new, and never back"},
      {"tx", "the box is fixed: tx, ty, tw, th, anchor, maxVisible and startCloses are not read"},
      {"hook ui.start_menu.items", "as on Gen 1, with rows of label and onSelect"}}},

    {"src.ui.OptionsMenu", buildOptionsMenu, ServedName::facade, "src.ui.gen2.OptionsMenu",
     "new update draw isOpaque rows index scroll options", "", "sgbPalettes",
     {{"new", "leaving stores the options, pops the screen and calls opts.onCancel; opts.rows is not read"},
      {"index", "1 to the number of rows; a row with cancel is the way out"},
      {"rows", "what step answers is ignored: the options are written once, on leaving"},
      {"options", "the very table of game.save.options"},
      {"hook ui.options.rows", "as on Gen 1, with step, activate and value"},
      {"src.ui.OptionRows", "not served"}}},

    {"src.battle.BattleState", buildBattleState, ServedName::facade, "src.ui.gen2.BattleState",
     "update draw __index isOpaque openParty swapMoves lowHealthAlarmActive playVictoryMusic say sayAuto openItems "
     "openReplacementMenu finish playEntranceCry stampOT wantsFillScale bgMode askNicknameUI tryRun",
     "askNicknameUI tryRun",
     "newWild newTrainer makeSafari makeGhost makeBattler resolveTurn computeDamage catchAttempt runRoll enter exit "
     "sgbPalettes isWideBattleLayout wideLayout uiSize letterboxWhite holdsUIAnchors BG_WORLD_DIM trainerPalette "
     "trainerPicPath trainerTrueColor trainerSprite invalidate backPlacement frontPlacement StatBox drawClassic "
     "drawBallRow safariAction safariEnemyTurn throwBall storeCaughtMon field ruleset rng oppClass partyIndex aiUses "
     "introText dead",
     {{"newWild", "the world builds and pushes a battle at once; change the species with the hook encounter.species"},
      {"makeSafari", "there is no safari, and the contest has other rules"},
      {"openParty", "takes forced: a wrapper passes every argument on"},
      {"wantsFillScale", "always true"},
      {"swapMoves", "plays no sound, and moves no disabled slot"},
      {"sides", "battle.sides has the shape of Gen 1, the player's first"},
      {"say", "queues a message event; each goes on by itself, so sayAuto is the same"}}},

    {"src.script.ScriptRunner", buildScriptRunner, ServedName::facade, "src.script.gen2.Vm",
     "scanLabels validate new isRunning run game overworld co ctx waitingFrames",
     "resume update exec yield makeContext parallel waitingCheck", "__index",
     {{"validate", "without a lookup only the verbs that mods have registered are known"},
      {"new", "a handle on the world's one machine; it raises before there is a world"},
      {"run", "false while the machine is busy; extra is not read"},
      {"scanLabels", "as on Gen 1, though the machine has no labels"},
      {"src.script.Commands", "not served: Gen 2 runs none of those verbs"},
      {"events", "script.started, script.ended and the hook script.command work as on Gen 1"}}},

    {"src.world.BramblitFollower", buildFollower, ServedName::alias, "src.world.gen2.Follower",
     "setShouldSpawn current onMapEntered update rebase talk starterInParty setVisible at SPRITE", "",
     "shouldSpawn onStep bumpHappiness modifyHappiness picLift hopToCounter updateHop onTavishsHouseEnter "
     "onTavishWalksAroundPlayer onTavishEnteredMachine onTavishExitedMachine",
     {{"shouldSpawn", "give it to setShouldSpawn; it is called with the game and the world"},
      {"onMapEntered", "keepBramblit counts as keepFollower"},
      {"talk", "answers false, and never calls back"},
      {"ow.bramblitTrail", "the very table of the world's followerTrail"},
      {"bumpHappiness", "each monster has its own happiness"}},
     true},

    {"src.world.Map", buildMap, ServedName::alias, "src.world.gen2.Map",
     "new inBounds cellTile isWalkableCell isWaterCell isGrassCell isCounterCell warpAtCell blockAt setBlock tileAt "
     "isDoorTileCell isWarpTileCell signAtCell connection isOutdoor isOutside inRegion isPushable defCellTile "
     "defIsWalkableCell defIsWaterCell defPassable def tileset id widthCells heightCells DELTA warps",
     "cellTile defCellTile",
     "isFlyTown ghostBattles warpPadOrHoleAt walkable doorTiles warpTiles waterTiles renderer signAt",
     {{"warpAt", "a method, and no table; walk the list warps"},
      {"cellTile", "a collision byte, and no tile id"},
      {"isDoorTileCell", "a door that is walked into, and no mat"},
      {"signAtCell", "any background event there, whatever the facing; it has no text"},
      {"isOutdoor", "by the map's environment, and the same as isOutside"},
      {"isFlyTown", "see world.landmarks.spawns"},
      {"walkable", "use the hook movement.collision"},
      {"renderer", "use mod.world:replaceBlock"}},
     true},

    {"src.world.WorldAPI", buildWorldApi, ServedName::alias, "src.world.gen2.WorldAPI",
     "new __index overworld current mapOverview warpTo toggleObject replaceBlock spawnNpc removeNpc npc queueScript "
     "invalidateMap availableFieldActions useFieldAction",
     "setFlag getFlag", "",
     {{"overworld", "the world is no screen, so nothing hides it"},
      {"warpTo", "its options are not read: onDone is never called"},
      {"toggleObject", "only on the loaded map"},
      {"setFlag", "flags are numbers; a name is refused"},
      {"npc", "by index or name; marchInPlace is refused, and so is a scriptMove while another runs"},
      {"queueScript", "only show_text, set_flag, clear_flag, warp and start_battle; any other refuses the whole list"}},
     true},

    {"src.ui.BoxMenu", buildBoxMenu, ServedName::alias, "src.ui.gen2.PcMenu",
     "new", "", "",
     {{"new", "the storage system's menu of five rows, and no menu widget"},
      {"items", "they are entries of id and label; one with onSelect runs that"},
      {"th", "it covers the screen: th, tx, tw and scroll are not read"},
      {"hook ui.pc.items", "over the storage system's rows, and not the list of PCs"}},
     true},
};
// clang-format on

}  // namespace

// Splits at any run of white space, line breaks included, so double blanks give no empty words. An
// empty text gives an empty vector, which is how a row says that a list has no members. The text
// must not be null, as a stream cannot be made from that; rows therefore use "" and leave null to
// the target.
std::vector<std::string> wordsIn(const char* text) {
  std::istringstream words(text);
  // The empty braces stand for a default istream_iterator, which marks the end of the stream. Each
  // word is copied into a string of its own, so the result does not depend on the stream, which
  // ends with this function.
  return {std::istream_iterator<std::string>(words), {}};
}

// Lets a caller walk every row in the order of the table.
std::span<const ServedName> ServedName::all() {
  // A view and no copy. The array lives as long as the program, so the span and pointers to its
  // rows stay valid.
  return SERVED_NAMES;
}

// Finds the row for a module name, or null when none is served, which callers must check before
// using it. The rows are searched one after another, which a table of this size allows.
const ServedName* ServedName::named(std::string_view name) {
  // Both sides pass through policyName, so two spellings that it maps to the same text match.
  // Comparing the raw name would make this lookup disagree with the module policy's idea of a
  // name. The wanted form is worked out once, ahead of the loop.
  const std::string wanted = policyName(name);
  // The first match wins: should two rows come to the same policy name, the later one could never
  // be found. The loop takes references, so the address returned is that of the row in the table
  // and not of a copy.
  for (const ServedName& served : SERVED_NAMES)
    if (policyName(served.name) == wanted) return &served;
  // src.ui.OptionRows, for one, ends here: it occurs only as a note under src.ui.OptionsMenu and
  // has no row of its own.
  return nullptr;
}

// Maps each listed member to its status. A dotted name stays one flat key: for src.core.Game,
// "data" and "data.sprites" are two separate entries, and the second is not nested in the first.
Table ServedName::members() const {
  Table statuses = Table::make();
  // The order decides when a name stands in more than one list, as a later set replaces an earlier
  // one. In the row of src.battle.BattleState, askNicknameUI is listed as backed and again as
  // warned; it is set to BACKED first and ends as WARNED. With the warned list earlier, the plain
  // status would hide that the member behaves differently. Note that this order, with absent in
  // the middle, is not the one in which the rows give their lists.
  for (const auto& [names, status] : {std::pair{backed, BACKED}, {absent, ABSENT}, {warned, WARNED}})
    for (const std::string& member : wordsIn(names)) statuses.set(Value(member), status);
  // A name in none of the lists has no entry, so reading it gives nil and not a status; that
  // differs from ABSENT, which is stated on purpose.
  return statuses;
}

// Puts one row into a form that scripts can read. The tables are new at each call, so a caller
// that changes them alters neither the row nor what the next caller gets.
Table ServedName::coverage() const {
  Table texts = Table::make();
  // Notes are keyed by their subject, so two with the same key in one row would leave only the
  // last. A key need not be a member: "identity" under src.core.Game and "hook ui.pc.items" under
  // src.ui.BoxMenu stand in none of the lists, so notes cannot be found by walking the members
  // alone.
  for (const auto& [key, text] : notes) texts.set(Value(key), text);
  // A null target becomes nil, so the report for src.core.Game has no target, while that for
  // src.world.NPC gives "src.world.gen2.Npc". The target does not follow from the kind:
  // src.kirvane.Boxes is a facade and still names one. Any kind but alias is reported as "facade",
  // so a third kind would need its own case here.
  return Table::make({{"module"_n, name},
                      {"kind"_n, kind == alias ? "alias" : "facade"},
                      {"target"_n, target ? Value(target) : Value()},
                      {"members"_n, members()},
                      {"notes"_n, texts}});
}

}  // namespace kirvane::gen2
