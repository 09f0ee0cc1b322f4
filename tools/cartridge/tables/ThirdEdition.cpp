// What only the third edition's cartridge holds: its title, the ride over the waves, and its follower's faces and
// voice.
#include <cmath>

#include "PictureFormats.h"
#include "TileStock.h"

namespace kirvane::cartridge {
namespace {

constexpr int PORTRAITS = 28, VOICE_CLIPS = 42, SAMPLES_A_SECOND = 22050;

// The order matters: fixed tiles come first, then the maps, which take the lowest free numbers,
// and only then are the runs read out. The maps have 112 + 28 + 108 = 248 places for 115 + 64 + 3
// = 182 numbers, so they depend on repeated tiles being shared.
void writeMascotTitle(Build& build) {
  constexpr TileStock::Run LOGO{0x00, 115}, MASCOT{0x80, 64}, CORNER{0xFD, 3};
  TileStock stock(build, {LOGO, MASCOT, CORNER});
  // 16 by 8 pixels are two tiles, so this takes 0x64 and 0x65 out of the logo's run.
  stock.fix(0x64, tilesOrBlank(build, "title/bubble_tail", 16, 8));
  // An import adds these to the mascot's right, for a tail that ours keeps behind it.
  for (int number : {0x96, 0x9D, 0xA7, 0xB1}) stock.fix(number, Bytes(TILE_BYTES));
  stock.putMap(tables::LOGO_TILEMAP, "title/kirvane_logo", 128, 56);
  stock.putMap(tables::SPEECH_BUBBLE_TILEMAP, "title/bubble", 56, 32);
  stock.putMap(tables::MASCOT_TILEMAP, "title/bramblit", 96, 72);
  build.putTiles(tables::TITLE_LOGO, stock.tiles(LOGO));
  build.putTiles(tables::MASCOT_TILES, stock.tiles(MASCOT));
  build.putTiles(tables::LOGO_CORNER_TILES, stock.tiles(CORNER));
  build.putTiles(tables::MASCOT_OBJECT_TILES, tilesOrBlank(build, "title/eyes", 16, 48));
  build.putTiles(tables::CLOUD_TILES, tilesOrBlank(build, "intro/clouds", 32, 16));
}

void writeSurfing(Build& build) {
  // The run wraps: 0x80 to 0xFF are 128 tiles, and the other 16 are 0x00 to 0x0F. As low numbers
  // are given out first, new tiles of the maps fill those 16 before they go on behind the rider,
  // whose 48 tiles end at 0xAF.
  constexpr TileStock::Run SHEET{0x80, 144};
  constexpr int WHITE_TILE = 0xFF;
  TileStock stock(build, {SHEET});
  stock.fix(SHEET.first, tilesOrBlank(build, "minigame/rider", 128, 24));
  stock.fix(WHITE_TILE, Bytes(TILE_BYTES));
  stock.putMap(tables::MINIGAME_BEACH_TILEMAP, "minigame/beach", 160, 96);
  stock.putMap(tables::MINIGAME_TITLE_TILEMAP, "minigame/title", 96, 48);
  stock.putMap(tables::MINIGAME_LINE_1, "minigame/line_1", 120, 8);
  stock.putMap(tables::MINIGAME_LINE_2, "minigame/line_2", 104, 8);
  build.putTiles(tables::MINIGAME_TILES_3, stock.tiles(SHEET));
  build.putTiles(tables::MINIGAME_TILES_1, tilesOrBlank(build, "minigame/sea", 40, 104));
  Bytes sprites = tilesOrBlank(build, "minigame/splash", 128, 16);
  // The splash is only 32 tiles; zeros fill the table up to 256.
  sprites.resize(256 * TILE_BYTES);
  build.putTiles(tables::MINIGAME_TILES_2, sprites);
}

// No screen shows them, so the mascot's picture of the battles serves for all.
void writePortraits(Build& build) {
  constexpr auto PICTURE = "battle/front/bramblit", PACKED = "PackedPortrait", PLAIN = "PlainPortrait";
  build.putCompressed(PACKED, PICTURE);
  build.putTiles(PLAIN, tilesOrBlank(build, PICTURE, 40, 40));
  for (int number = 1; number <= PORTRAITS; number++) {
    const bool isPlain = number == 18 || (number >= 22 && number <= 24);
    build.cartridge.share(tables::PORTRAIT + std::to_string(number), isPlain ? PLAIN : PACKED);
  }
}

// One bit a sample. A pulse that opens and closes again is as near to a vowel as that comes.
Bytes spoken(const Section& call) {
  std::vector<bool> bits;
  for (const Line& syllable : call.lines) {
    // The first number is in milliseconds: 100 gives 100 * 22050 / 1000 = 2205 samples.
    const int samples = syllable.number(0, 1, 1000) * SAMPLES_A_SECOND / 1000;
    const int from = syllable.number(1, 0, 4000), to = syllable.number(2, 0, 4000);
    double phase = 0;
    for (int at = 0; at < samples; at++) {
      const double part = double(at) / samples;
      // The phase counts cycles and is summed sample by sample, so the pitch glides from one
      // frequency to the other without a jump in the wave.
      phase += (from + (to - from) * part) / SAMPLES_A_SECOND;
      // The share of a cycle that is on grows from 0 to 0.35 at the middle (1.4 * 0.5 * 0.5) and
      // shrinks again. A starting frequency of 0 makes the whole syllable silent.
      bits.push_back(from > 0 && std::fmod(phase, 1) < 1.4 * part * (1 - part));
    }
  }
  // Rounded up to whole bytes, with the first sample in the highest bit: 2205 bits take 276 bytes,
  // and the last three bits stay 0.
  Bytes packed((bits.size() + 7) / 8);
  for (size_t at = 0; at < bits.size(); at++) packed[at / 8] |= bits[at] << (7 - at % 8);
  return packed;
}

void writeVoice(Build& build) {
  const std::vector<Section> calls = build.sources.read("sound/voice.txt");
  // Clips that no call claims get the first call, so the file needs at least one.
  std::vector<std::string> clips(VOICE_CLIPS, "voice." + calls.front().name());
  for (const Section& call : calls) {
    const Bytes bits = spoken(call);
    build.pictureBank(bits.size() + 2).label("voice." + call.name()).word(bits.size()).bytes(bits);
    // The words after the name are clip numbers from 1; a number claimed twice goes to the later
    // call.
    for (size_t at = 1; at < call.heading.size(); at++)
      clips[call.heading.number(at, 1, VOICE_CLIPS) - 1] = "voice." + call.name();
  }
  Bank& bank = build.pictureBank(3 * VOICE_CLIPS).table(tables::VOICE_CLIPS);
  for (const std::string& clip : clips) bank.bankOf(clip).farPointer(clip);
}

}  // namespace

void writeThirdEdition(Build& build) {
  if (!build.isThirdEdition()) return;
  writeMascotTitle(build);
  writeSurfing(build);
  writePortraits(build);
  writeVoice(build);
  build.putCompressed(tables::VILLAIN_DUO_PICTURE, "battle/trainers/veska_dorrin");
  build.putCompressed(tables::PROFESSOR_BACK_PICTURE, "battle/proftobrinb");
  for (auto [table, name] : {std::pair{tables::SKULL_EMOTE, "skull"},
                             {tables::HEART_EMOTE, "heart"},
                             {tables::BOLT_EMOTE, "bolt"},
                             {tables::SLEEP_EMOTE, "sleep"},
                             {tables::FISH_EMOTE, "fish"}})
    build.putTiles(table, tilesOrBlank(build, std::string("emotes/") + name, CELL_PIXELS, CELL_PIXELS));
}

}  // namespace kirvane::cartridge
