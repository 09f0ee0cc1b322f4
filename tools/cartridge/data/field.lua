-- What the overworld and the screens are told besides the tables. It goes into the manifest as it stands; ledges,
-- water, computers, bookshelves and the maps' palettes are added from the tilesets and maps.
return {
  boot = {
    startMap = "OXAS_ATTIC", startX = 3, startY = 6, startFacing = "down",
  },
  presetNames = {
    player = { "OXA", "WREN", "PERRY" },
    rival = { "TULM", "CRISPIN", "BAZ" },
  },
  title = {
    logo = { path = "assets/generated/title/kirvane_logo.png" },
    version = { path = "assets/generated/title/oxa_version.png" },
    player = { path = "assets/generated/title/player.png" },
    copyright = { path = "assets/generated/title/copyright.png" },
    harbekInc = { path = "assets/generated/title/harbek_inc.png" },
    cycleSpecies = { "KINDLET", "RIPPLIN", "SPRIGGLE", "BRAMBLIT", "PECKIT", "NIBBIN", "COBBIN", "BRANNIK", "FINNOCK" },
  },
  intro = {
    harbekLogo = { path = "assets/generated/intro/harbek_logo.png" },
    harbekText = { path = "assets/generated/intro/harbek_text.png" },
    bigStar = { path = "assets/generated/intro/big_star.png" },
    fallingStar = { path = "assets/generated/intro/falling_star.png" },
    fallingStarBlink = { path = "assets/generated/intro/falling_star_blink.png" },
    shadrel = {
      frame1 = { path = "assets/generated/intro/shadrel_1.png" },
      frame2 = { path = "assets/generated/intro/shadrel_2.png" },
      frame3 = { path = "assets/generated/intro/shadrel_3.png" },
    },
    brannik = {
      frame1 = { path = "assets/generated/intro/oxa_brannik_1.png" },
      frame2 = { path = "assets/generated/intro/oxa_brannik_2.png" },
      frame3 = { path = "assets/generated/intro/oxa_brannik_3.png" },
    },
  },
  tobrinSpeech = { demoSpecies = "BRANNIK", music = "Music_MeadowRoute" },
  oldManBattle = { species = "NIBBIN", level = 5 },
  trades = {
    { give = "PECKIT", get = "COBBIN", nickname = "DOORSTOP", dialogset = 1 },
    { give = "NIBBIN", get = "FINNOCK", nickname = "ADMIRAL", dialogset = 2 },
    { give = "BRAMBLIT", get = "BRENNOCK", nickname = "ENCORE", dialogset = 3 },
  },
  flyOrder = { "WISKET_TOWN", "SORVALE_CITY" },
  townMap = {
    cursorOrder = { "WISKET_TOWN", "CRESS_LANE", "SORVALE_CITY" },
    locations = {
      WISKET_TOWN = { x = 11, y = 13, name = "WISKET TOWN" },
      CRESS_LANE = { x = 11, y = 11, name = "CRESS LANE" },
      SORVALE_CITY = { x = 10, y = 9, name = "SORVALE CITY" },
    },
  },
  overworldFx = {
    shadow = { path = "assets/generated/fx/shadow.png" },
    healMachine = { path = "assets/generated/fx/heal_machine.png" },
    voskdexFrame = { path = "assets/generated/fx/voskdex.png" },
  },
  emotionBubbles = {
    bubbles = { { name = "EXCLAMATION_BUBBLE" }, { name = "QUESTION_BUBBLE" }, { name = "SMILE_BUBBLE" } },
  },
  hiddenItems = {
    SORVALE_CITY = { { x = 11, y = 13, item = "SODA_POP" } },
  },
  hiddenExtras = { trashCans = { adjacent = {} } },
  slotSymbols = {
    order = { "STAR", "ACORN", "BELL" },
    symbols = { STAR = { tiles = 0x0002 }, ACORN = { tiles = 0x0406 }, BELL = { tiles = 0x080A } },
  },
}
