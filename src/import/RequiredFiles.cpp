// What a cache must hold, by edition. The order counts: players are told the first file that is missing.
#include "import/CacheContract.h"
#include "import/CacheLayout.h"

namespace kirvane {

namespace {

using List = std::vector<std::string>;

// The base for every edition whose generation is not 2. The data modules stand before the artwork,
// so a cache without constants.lua and font.png is reported by constants.lua.
const List REQUIRED_FILES = {
    "data/generated/constants.lua",
    "data/generated/maps.lua",
    "data/generated/text.lua",
    "data/generated/field.lua",
    "data/generated/battle_anims.lua",
    "assets/generated/title/kirvane_logo.png",
    "assets/generated/fonts/font.png",
    "assets/generated/battle/front/bramblit.png",
    "assets/generated/battle/anims/move_anim_0.png",
    "assets/generated/battle/anims/move_anim_1.png",
    "assets/generated/audio/programs.bin",
    "assets/generated/trade/game_boy.png",
};

// Appended behind the base list when the edition's id is "corsel", which makes 12 + 8 = 20 paths.
// A missing base file is therefore named before a missing one from here.
const List CORSEL_EXTRAS = {
    "assets/generated/battle/trainers/veska_dorrin.png",
    "assets/generated/battle/proftobrinb.png",
    "assets/generated/bramblit/brampic_1.png",
    "assets/generated/minigame/surf_1a.png",
    "assets/generated/minigame/surf_1b.png",
    "assets/generated/minigame/surf_1c.png",
    "assets/generated/minigame/title_bg.png",
    "assets/generated/minigame/intro_bram_0.png",
};

// Replaces REQUIRED_FILES for the second generation and does not extend it, so what both
// generations need, such as maps.lua, is written out in both. The font sheet and programs.bin are
// not here but in each of the two lists of extras below.
const List SECOND_GENERATION_FILES = {
    "data/generated/constants.lua", "data/generated/maps.lua",    "data/generated/roofs.lua",
    "data/generated/sprites.lua",   "data/generated/scripts.lua", "data/generated/text.lua",
    "data/generated/rom_text.lua",  "data/generated/kirvane.lua",
};

// Goes to every second-generation edition whose id is not "belmire". A further edition of that
// generation would get this list too, unless requiredFiles gains a case for it. With the base this
// makes 8 + 27 = 35 paths.
const List ORVO_NUVRIN_EXTRAS = {
    "data/generated/tilesets.lua",
    "data/generated/audio.lua",
    "data/generated/marts.lua",
    "assets/generated/fonts/font.png",
    "assets/generated/fonts/frames.png",
    "assets/generated/title/kirvane_logo.png",
    "assets/generated/title/title_screen.png",
    "assets/generated/title/pyrrow.png",
    "assets/generated/title/pyrrow_5.png",
    "assets/generated/title/clouds.png",
    "assets/generated/title/copyright_splash.png",
    "data/generated/tobrin_speech.lua",
    "assets/generated/intro/tobrin.png",
    "assets/generated/intro/dovin.png",
    "assets/generated/tilesets/nevra.png",
    "assets/generated/tilesets/roofs/fernwick.png",
    "assets/generated/sprites/toval.png",
    "assets/generated/battle/front/fernyx.png",
    "assets/generated/battle/front/bramblit.png",
    "assets/generated/battle/front/bubbit.png",
    "assets/generated/battle/trainers/kestrow.png",
    "assets/generated/battle/hud/balls.png",
    "assets/generated/audio/programs.bin",
    "assets/generated/slots/orvo_slots_1.png",
    "assets/generated/card_flip/card_flip_1.png",
    "assets/generated/pc/mail_item.png",
    "assets/generated/emotes/fishing.png",
};

// Complete in itself: it does not build on ORVO_NUVRIN_EXTRAS, so a change to a file that both
// share, such as nevra.png, has to be made in both lists. It names encounters.lua and
// landmarks.lua outright, which the other second-generation editions are asked for only through
// the semantic modules. With the base it makes 8 + 39 = 47 paths.
const List BELMIRE_EXTRAS = {
    "data/generated/encounters.lua",
    "data/generated/tilesets.lua",
    "data/generated/landmarks.lua",
    "data/generated/audio.lua",
    "data/generated/marts.lua",
    "data/generated/tobrin_speech.lua",
    "data/generated/title.lua",
    "data/generated/intro.lua",
    "assets/generated/fonts/font.png",
    "assets/generated/fonts/frames.png",
    "assets/generated/title/belmire_logo.png",
    "assets/generated/title/belmire_wordmark.png",
    "assets/generated/title/belmire_nymbrel.png",
    "assets/generated/title/copyright_splash.png",
    "assets/generated/splash/mimzel.png",
    "assets/generated/intro/toval.png",
    "assets/generated/intro/mirva.png",
    "assets/generated/intro/nymbrel_run_sprites.png",
    "assets/generated/intro/glyphids_tiles.png",
    "assets/generated/intro/tobrin.png",
    "assets/generated/tilesets/nevra.png",
    "assets/generated/tilesets/roofs/fernwick.png",
    "assets/generated/sprites/toval.png",
    "assets/generated/sprites/mirva.png",
    "assets/generated/battle/front/fernyx.png",
    "assets/generated/battle/front/glubbo.png",
    "assets/generated/battle/front/bramblit.png",
    "assets/generated/battle/trainers/kestrow.png",
    "assets/generated/battle/hud/balls.png",
    "assets/generated/audio/programs.bin",
    "assets/generated/slots/orvo_slots_1.png",
    "assets/generated/card_flip/card_flip_1.png",
    "assets/generated/pc/mail_item.png",
    "assets/generated/trainer_card/card_f.png",
    "data/generated/mobile_gfx.lua",
    "assets/generated/battle/player_back_female.png",
    "assets/generated/battle/trainers/mirva.png",
    "assets/generated/battle/trainers/toval.png",
    "assets/generated/emotes/fishing.png",
};

// Keeps the first place of a path that is already listed, so the order of reporting does not
// change. Paths are compared as plain text; two spellings of one file would both stay.
void addNew(List& list, const std::string& path) {
  if (std::ranges::find(list, path) == list.end()) list.push_back(path);
}

}  // namespace

// Works on a copy, so the constants above stay as they are. The order of the result is base, then
// extras, then semantic modules.
List CacheContract::requiredFiles(const EditionRecord& edition, bool semantic) {
  List files = edition.generation == 2 ? SECOND_GENERATION_FILES : REQUIRED_FILES;
  // Appends without looking for duplicates, so a base list and its extras must not overlap. Only
  // the modules below go through addNew.
  const auto add = [&](const List& extras) { files.insert(files.end(), extras.begin(), extras.end()); };
  if (edition.id == "corsel") add(CORSEL_EXTRAS);
  if (edition.generation == 2) add(edition.id == "belmire" ? BELMIRE_EXTRAS : ORVO_NUVRIN_EXTRAS);
  // Several modules, such as constants and maps, already stand in the base lists, hence addNew.
  // The remaining ones come last and are reported only when everything before them is present.
  if (semantic)
    for (const std::string& module : semanticModules(edition.generation)) addNew(files, modulePath(module));
  return files;
}

// Gives bare module names; requiredFiles turns them into paths with modulePath. Any generation
// other than 2 gets the list of the first.
List CacheContract::semanticModules(int generation) {
  if (generation == 2)
    return {"kirvane",  "moves",      "items",   "type_chart", "audio", "font",         "maps",      "tilesets", "text",
            "trainers", "encounters", "sprites", "palettes",   "icons", "battle_anims", "constants", "landmarks"};
  // Differs from the list above in both directions: text_pointers, trainer_headers and field are
  // asked for only here, landmarks only there. Audio, palettes and icons are missing here because
  // they are optional for this generation.
  return {"constants", "maps",  "tilesets", "text",       "text_pointers", "trainer_headers", "font",  "sprites",
          "kirvane",   "moves", "items",    "type_chart", "trainers",      "encounters",      "field", "battle_anims"};
}

// requiredFiles does not consult this list, so a module named here does not become a required file
// through it. The second generation has none, since the same three names are in its required list.
List CacheContract::optionalSemanticModules(int generation) {
  if (generation == 2) return {};
  return {"audio", "palettes", "icons"};
}

}  // namespace kirvane
