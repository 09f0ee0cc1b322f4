// What comes before a new game: the maker's splash, and the professor's speech.
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"
#include "import/gen2/scripts/TextStream.h"

namespace kirvane::gen2::stages {

namespace {

// Gathers what is shown before a new game starts into one table. The speech's texts and portraits
// come first, then the splash with its logo, stars and creature, which is built separately and put
// in as one value. Which pictures must be there depends on the edition. The table of species has
// to be filled beforehand, because the picture of the demonstrated one is looked up in it.
constexpr int SPEECH_TEXTS = 7, PERSON_SIDE = 7;
constexpr auto OLDER_LOGO_FILE = "intro/harbek_logo.png";

// Gives an empty value when an earlier edition lacks the logo's symbol. The third edition goes on
// without that test, so there the symbol is taken as present.
Value splashGfx(const RomExtractorGen2& in) {
  constexpr int PRESENTS_TILES = 13, STAR_TILES = 2;
  if (!in.thirdEdition() && !in.hasSymbol("HarbekLogoGFX")) return {};
  // The logo follows the 13 tiles of "presents" directly. With one bit to a pixel a tile takes
  // half the usual 16 bytes, so the logo starts 13 x 8 = 104 bytes further on.
  const RomPlace presents = in.symbol("HarbekLogoGFX"), logo = presents + PRESENTS_TILES * TILE_BYTES / 2;
  Table splash = Table::make({
      {"presents"_n, copySheet(in, presents, {"splash/presents.png", PRESENTS_TILES, PRESENTS_TILES, ONE_BIT | INK})},
      {"logo"_n, copySheet(in, logo, {"splash/logo.png", 3, 15, ONE_BIT | INK})},
      {"obPalette"_n, predefPal(in, 77)},
      {"bgPalette"_n, predefPal(in, 78)},
  });
  // The same logo once more, under the path that the speech's table gives as harbekLogo.
  copySheet(in, logo, {OLDER_LOGO_FILE, 3, 15, ONE_BIT | INK});
  if (in.hasSymbol("HarbekLogoStarsGFX")) {
    // The sparkle starts right after the star's two tiles. These are full tiles of 16 bytes, so
    // the offset is 32 with no halving.
    const RomPlace star = in.symbol("HarbekLogoStarsGFX");
    add(splash,
        {{"star"_n, copySheet(in, star, {"splash/star.png", 1, STAR_TILES, SEE_THROUGH})},
         {"sparkle"_n, copySheet(in, star + STAR_TILES * TILE_BYTES, {"splash/sparkle.png", 3, 3, SEE_THROUGH})}});
  }
  if (in.thirdEdition() || in.hasSymbol("HarbekMimzelGFX")) {
    // The stream's unpacked length gives the number of tiles, so nothing here fixes how many there
    // are.
    const Bytes tiles = in.decompressLz3Symbol("HarbekMimzelGFX");
    add(splash,
        {{"mimzel"_n, writeSheet(in, tiles, {"splash/mimzel.png", SHEET_TILES, Sheet::ALL, SEE_THROUGH | NOT_CUT})},
         {"mimzelTiles"_n, count(tiles) / TILE_BYTES},
         {"mimzelTilesWide"_n, SHEET_TILES}});
  }
  if (const std::string fade = "HarbekMimzelPaletteFade"; in.hasSymbol(fade))
    splash.set("mimzelFade"_n, colors(in, in.symbol(fade), 16));
  if (const std::string own = "_CGB_HarbekLogo.HarbekMimzelPalette"; in.hasSymbol(own))
    splash.set("mimzelPalette"_n, palette(in, own));
  return splash;
}

}  // namespace

void extractTobrinSpeech(const RomExtractorGen2& in, const Table& species) {
  Table out = moduleFrom("ROM:TobrinSpeech (_TobrinText1-7, KirvaneProfPic, DovinPic)"), texts = out.ensure("text"_n);
  // The labels count from 1, and the full label is also the key of its text.
  for (int number = 1; number <= SPEECH_TEXTS; number++) {
    const std::string label = formatText("_TobrinText%d", number);
    texts.set(Value(label), decodeGen2Text(in, in.symbol(label)));
  }
  // The two players' pictures must exist in the third edition, while the others go on without
  // them.
  const Art::Need ofTheThird = in.thirdEdition() ? Art::required : Art::optional;
  const auto person = [](const char* file, unsigned form) { return squareSheet(file, PERSON_SIDE, form); };
  // Two rows have the key playerPic, so their order matters: the third edition's row has to stay
  // after the older one.
  copyArt(in, out,
          {{"tobrinPic"_n, "KirvaneProfPic", person("intro/tobrin.png", PICTURE)},
           {"playerPic"_n, "DovinPic", person("intro/dovin.png", PICTURE)},
           {"shrink1"_n, "Shrink1Pic", person("intro/shrink1.png", PICTURE), Art::expendable},
           {"shrink2"_n, "Shrink2Pic", person("intro/shrink2.png", PICTURE), Art::expendable},
           // The third edition's two players take the place of the one above.
           {"playerPic"_n, "TovalPic", person("intro/toval.png", BY_COLUMNS), ofTheThird},
           {"playerPicFemale"_n, "MirvaPic", person("intro/mirva.png", BY_COLUMNS), ofTheThird}});
  // The key bubbitPic stays the same in all editions, even where it holds the picture of GLUBBO.
  const std::string shown = in.thirdEdition() ? "GLUBBO" : "BUBBIT";
  // Stands in when the species' row has no spriteFront of its own, for example
  // battle/front/glubbo.png.
  const std::string usualFront = assetPath(formatText("battle/front/%s.png", lowerCase(shown)));
  // Comes after copyArt so that the shrinking pictures' paths are set here even if copying them
  // yielded nothing.
  add(out, {{"splash"_n, splashGfx(in)},
            {"music"_n, in.manifest().speechMusic()},
            {"demoSpecies"_n, shown},
            {"bubbitPic"_n, species.table(Value(shown)).get("spriteFront"_n).text(usualFront)},
            // These three are named whether or not they were written.
            {"shrink1"_n, assetPath("intro/shrink1.png")},
            {"shrink2"_n, assetPath("intro/shrink2.png")},
            {"harbekLogo"_n, assetPath(OLDER_LOGO_FILE)}});
  in.write("tobrin_speech", out);
}

}  // namespace kirvane::gen2::stages
