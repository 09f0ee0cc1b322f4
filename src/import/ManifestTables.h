#pragma once

// The keys under which the `symbols` of a first-generation import manifest tell where each table of the cartridge lies,
// as [bank, address]. Manifests, the extraction and the builder of the practice cartridge all take them from here.
// An optional table that an edition does not have is left out of its manifest; without any other the import fails.
// "2bpp" and "1bpp" tell how its tiles are stored; pictures are compressed. Pointers and words are little-endian.
namespace kirvane::tables {

// Not here, since the manifest itself names them: the picture tables of species and trainers, the type names, the
// texts, and the map headers, whose key is the map's label with this behind it.
inline constexpr auto MAP_HEADER_SUFFIX = "Header";

// The world
inline constexpr auto TILESET_HEADERS = "TilesetHeaders";    // 12 bytes a tileset
inline constexpr auto WARP_TILE_POINTERS = "WarpTileIndex";  // a pointer a tileset, to tile ids up to 0xFF
inline constexpr auto DOOR_TILES = "DoorTiles";       // rows of tileset and pointer, up to 0xFF; tile ids up to 0x00
inline constexpr auto FLOWER_TILE_1 = "FlowerTile1";  // one tile each, 2bpp
inline constexpr auto FLOWER_TILE_2 = "FlowerTile2";
inline constexpr auto FLOWER_TILE_3 = "FlowerTile3";
inline constexpr auto SPINNER_TILES = "SpinnerTiles";  // four arrows, 2bpp

// Fonts, sprites, icons
inline constexpr auto FONT = "Font";                                  // 128 glyphs, 1bpp
inline constexpr auto TEXT_BOX_TILES = "TextBoxTiles";                // 32 tiles, 2bpp
inline constexpr auto CATALOGUE_FRAME_TILES = "CatalogueFrameTiles";  // 2 tiles, 2bpp
inline constexpr auto SPRITE_SHEETS = "SpriteSheets";  // 4 bytes a sprite: pointer, bytes of the standing frames, bank
inline constexpr auto BIKE_SPRITE = "OxaBikeSprite";   // what `sprites.bike.label` names
inline constexpr auto SURFING_SPRITE = "SurfingBramblitSprite";  // optional; what `sprites.surfBramblit.label` names
inline constexpr auto ICON_KINDS = "IconKinds";                  // 4 bits a species, in catalogue order
inline constexpr auto BUG_ICON_1 = "BugIcon1";                   // the left half of a 16 x 16 frame each, 2bpp
inline constexpr auto BUG_ICON_2 = "BugIcon2";
inline constexpr auto PLANT_ICON_1 = "PlantIcon1";
inline constexpr auto PLANT_ICON_2 = "PlantIcon2";
inline constexpr auto SNAKE_ICON_1 = "SnakeIcon1";
inline constexpr auto SNAKE_ICON_2 = "SnakeIcon2";
inline constexpr auto QUADRUPED_ICON_1 = "QuadrupedIcon1";
inline constexpr auto QUADRUPED_ICON_2 = "QuadrupedIcon2";

// Moves and their animations
inline constexpr auto MOVES = "Moves";                           // 6 bytes a move
inline constexpr auto MOVE_NAMES = "MoveNames";                  // each up to 0x50
inline constexpr auto MOVE_SOUNDS = "MoveSounds";                // 3 bytes a move: sound, pitch, tempo
inline constexpr auto ANIMATION_POINTERS = "AnimationPointers";  // of the moves, then of `miscAnimations`
inline constexpr auto BASE_COORDS = "AnimationAnchors";          // 2 bytes each: y, x
inline constexpr auto FRAME_BLOCK_POINTERS = "AnimationFrameIndex";
inline constexpr auto SUBANIMATION_POINTERS = "AnimationPartIndex";
inline constexpr auto ANIMATION_TILE_SETS = "AnimationTileSets";  // three rows: tile count, pointer, 0xFF
inline constexpr auto ANIMATION_TILES_0 = "AnimationTiles0";      // where those rows point, 2bpp; two may be one place
inline constexpr auto ANIMATION_TILES_1 = "AnimationTiles1";
inline constexpr auto ANIMATION_TILES_2 = "AnimationTiles2";

// Items, types, colours
inline constexpr auto ITEM_NAMES = "ItemNames";          // each up to 0x50
inline constexpr auto ITEM_PRICES = "PriceList";         // 3 bytes an item, packed decimal
inline constexpr auto KEY_ITEM_FLAGS = "KeepsakeBits";   // a bit an item, the lowest first
inline constexpr auto MACHINE_PRICES = "MachinePrices";  // 4 bits a technical machine, in thousands
inline constexpr auto TYPE_MATCHUPS = "TypeMatchups";    // 3 bytes each, up to 0xFF: attacker, defender, tenfold effect
inline constexpr auto COLOR_PALETTES = "ColorPalettes";  // four words a palette, 5 bits a channel
inline constexpr auto HANDHELD_PALETTES = "HandheldPalettes";  // optional; the same for the colour handheld
inline constexpr auto SPECIES_PALETTES = "SpeciesPalettes";    // a palette number a catalogue number, from 0

// Species
inline constexpr auto SPECIES_NAMES = "SpeciesNames";     // 10 bytes each, in internal order
inline constexpr auto BASE_STATS = "BaseStats";           // 28 bytes each, in catalogue order
inline constexpr auto QUIB_BASE_STATS = "QuibBaseStats";  // optional; where that species' row lies apart
inline constexpr auto EVOLUTIONS_AND_LEARNSETS = "EvolutionsAndLearnsets";  // a pointer a species, in internal order
inline constexpr auto CATALOGUE_ENTRIES = "CatalogueEntries";               // the same
inline constexpr auto GHOST_PICTURE = "GhostPicture";
inline constexpr auto PLAYER_BACK_PICTURE = "PlayerBackPicture";
inline constexpr auto OLD_MAN_BACK_PICTURE = "OldManBackPicture";
inline constexpr auto PROFESSOR_BACK_PICTURE = "ProfessorBackPicture";  // optional
inline constexpr auto PLAYER_FRONT_PICTURE = "PlayerFrontPicture";
inline constexpr auto BALL_TILES = "BallTiles";                 // 32 x 8, 2bpp
inline constexpr auto TRAINER_INFO_TILES = "TrainerInfoTiles";  // 24 x 24, 2bpp
inline constexpr auto LEADERS_AND_BADGES = "LeadersAndBadges";  // 16 x 256, 2bpp
inline constexpr auto BADGE_NUMBERS = "BadgeNumerals";          // 16 x 32, 2bpp
inline constexpr auto CIRCLE_TILE = "CardRingTile";             // 8 x 8, 2bpp

// Trainers and wild monsters
inline constexpr auto TRAINER_NAMES = "ClassNames";                       // each up to 0x50
inline constexpr auto TRAINER_PICS_AND_MONEY = "ClassPicturesAndPrizes";  // 5 bytes a class: pointer, packed decimal
inline constexpr auto TRAINER_AI_MODIFIERS = "TrainerAiModifiers";        // a run a class, up to 0x00
inline constexpr auto TRAINER_PARTIES = "TrainerParties";                 // a pointer a class
inline constexpr auto TRAINER_AI = "TrainerAi";                           // where the last class's parties end
inline constexpr auto VILLAIN_DUO_PICTURE = "VillainDuoPicture";          // optional
inline constexpr auto WILD_DATA = "WildData";                             // a pointer a map
inline constexpr auto NO_WILD_DATA = "NoWildData";                        // where maps without wild monsters point

// Title screen
inline constexpr auto TITLE_LOGO = "TitleLogo";          // 128 x 56, 2bpp; with the mascot 115 tiles
inline constexpr auto TITLE_EDITION = "TitleEdition";    // 80 x 8, 1bpp
inline constexpr auto TITLE_PLAYER = "TitlePlayer";      // 40 x 56, 2bpp
inline constexpr auto COPYRIGHT_LINE = "CopyrightLine";  // 152 x 8, 2bpp
inline constexpr auto MAKER_NAME = "MakerName";          // 72 x 8, 2bpp; a further tile may lie behind it
inline constexpr auto MASCOT_TILES = "MascotTiles";      // optional, with the rest of this group; 64 tiles, 2bpp
inline constexpr auto MASCOT_OBJECT_TILES = "MascotObjectTiles";      // 12 tiles, 2bpp: the eyes
inline constexpr auto LOGO_CORNER_TILES = "LogoCornerTiles";          // 3 tiles, 2bpp
inline constexpr auto LOGO_TILEMAP = "LogoTilemap";                   // 16 x 7
inline constexpr auto SPEECH_BUBBLE_TILEMAP = "SpeechBubbleTilemap";  // 7 x 4
inline constexpr auto MASCOT_TILEMAP = "MascotTilemap";               // 12 x 9

// Opening
inline constexpr auto FALLING_STAR = "SplashSpark";                // 8 x 8, 2bpp
inline constexpr auto MAKER_INTRO_TILES = "MakerIntroTiles";       // 104 x 8, then 16 x 24, 2bpp
inline constexpr auto INTRO_BACK_TILES = "IntroBackTiles";         // optional, with its three tilemaps; 96 tiles, 2bpp
inline constexpr auto INTRO_BACK_TILEMAP_1 = "IntroBackTilemap1";  // 7 x 7
inline constexpr auto INTRO_BACK_TILEMAP_2 = "IntroBackTilemap2";
inline constexpr auto INTRO_BACK_TILEMAP_3 = "IntroBackTilemap3";
inline constexpr auto INTRO_FRONT_1 = "IntroFront1";  // optional, all three; 48 x 48, 2bpp, column by column
inline constexpr auto INTRO_FRONT_2 = "IntroFront2";
inline constexpr auto INTRO_FRONT_3 = "IntroFront3";
inline constexpr auto INTRO_SCENE_TILES_1 = "IntroSceneTiles1";  // optional; 128 x 64, 2bpp
inline constexpr auto INTRO_SCENE_TILES_2 = "IntroSceneTiles2";  // optional; 128 x 128, 2bpp
inline constexpr auto CLOUD_TILES = "CloudTiles";                // optional; 32 x 16, 2bpp
inline constexpr auto SHRINKING_PICTURE_1 = "ShrinkingPicture1";
inline constexpr auto SHRINKING_PICTURE_2 = "ShrinkingPicture2";

// Slot machines and emotes
inline constexpr auto SLOT_TILES_1 = "SlotTiles1";  // 37 tiles, 2bpp
inline constexpr auto SLOT_TILES_2 = "SlotTiles2";  // 32 x 48, 2bpp
inline constexpr auto EXCLAMATION_EMOTE =
    "ExclamationEmote";  // 16 x 16 each, 2bpp; needed where `emotionBubbles` has it
inline constexpr auto QUESTION_EMOTE = "QuestionEmote";
inline constexpr auto SMILE_EMOTE = "SmileEmote";
inline constexpr auto SKULL_EMOTE = "SkullEmote";
inline constexpr auto HEART_EMOTE = "HeartEmote";
inline constexpr auto BOLT_EMOTE = "BoltEmote";
inline constexpr auto SLEEP_EMOTE = "SleepEmote";
inline constexpr auto FISH_EMOTE = "FishEmote";

// Trades over the link cable
inline constexpr auto TRADE_TILES = "TradeTiles";  // 49 tiles, 2bpp, numbered from 0x31 in the tilemaps
inline constexpr auto TRADE_HANDHELD_TILEMAP = "TradeHandheldTilemap";  // 6 x 8
inline constexpr auto TRADE_CABLE_TILEMAP = "TradeCableTilemap";        // 12 x 3
inline constexpr auto TRADE_BALL_TILES = "TradeBallTiles";              // 16 x 16, 2bpp
inline constexpr auto TRADE_BUBBLE = "TradeBubble";                     // 16 x 32, 2bpp

// The surfing minigame and the follower's portraits, all optional
inline constexpr auto MINIGAME_TILES_1 = "MinigameTiles1";              // 40 x 104, 2bpp
inline constexpr auto MINIGAME_TILES_2 = "MinigameTiles2";              // 128 x 128, 2bpp
inline constexpr auto MINIGAME_TILES_3 = "MinigameTiles3";              // 96 x 96, 2bpp
inline constexpr auto MINIGAME_BEACH_TILEMAP = "MinigameBeachTilemap";  // 20 x 12
inline constexpr auto MINIGAME_TITLE_TILEMAP = "MinigameTitleTilemap";  // 12 x 6
inline constexpr auto MINIGAME_LINE_1 = "MinigameLine1";                // 15 tile numbers
inline constexpr auto MINIGAME_LINE_2 = "MinigameLine2";                // 13 tile numbers
// With 1 to 28 behind it. Pictures, but 18, 22, 23 and 24 are 40 x 40, 2bpp; 26 is the same picture as 11.
inline constexpr auto PORTRAIT = "Portrait";

// The field and the battle screen
inline constexpr auto LEDGE_SHADOW = "HopShadow";    // 8 x 8, 1bpp
inline constexpr auto FISHING_ROD = "FishingRod";    // 8 x 24, 2bpp
inline constexpr auto FISHING_SIDE = "FishingSide";  // 16 x 8, 2bpp, as the next two
inline constexpr auto FISHING_FRONT = "FishingFront";
inline constexpr auto FISHING_BACK = "FishingBack";
inline constexpr auto HEALING_MACHINE = "HealingMachine";         // 8 x 16, 2bpp
inline constexpr auto SMOKE_PUFF = "SmokePuff";                   // 8 x 8, 2bpp
inline constexpr auto BATTLE_TRANSITION = "BattleTransition";     // 8 x 8, 2bpp
inline constexpr auto CATALOGUE_TILES = "CatalogueTiles";         // 24 x 48, 2bpp
inline constexpr auto BATTLE_STATUS_TILES = "BattleStatusTiles";  // 120 x 16, 2bpp
inline constexpr auto BATTLE_HUD_1 = "BattleHud1";                // 24 x 8 each, 1bpp
inline constexpr auto BATTLE_HUD_2 = "BattleHud2";
inline constexpr auto BATTLE_HUD_3 = "BattleHud3";
inline constexpr auto THE_END = "TheEnd";                  // 40 x 16, 2bpp, column by column
inline constexpr auto WORLD_MAP_TILES = "WorldMapTiles";   // 32 x 32, 2bpp
inline constexpr auto TOWN_MAP_CURSOR = "WorldMapMarker";  // 16 x 16, 1bpp

// Sound. The cries lie where `audio.cryData` tells, and the programs in `audio.programBanks`.
inline constexpr auto VOICE_CLIPS = "VoiceClips";  // optional; 42 rows: bank, pointer

}  // namespace kirvane::tables
