// Fronts and backs, the 26 forms of the letter species, and how the third edition's fronts move.
#include <algorithm>

#include "gen2/tables/Species.h"

namespace kirvane::cartridge::gen2 {
namespace {

// Packs each species' front and back and, where there are several poses, stores the animation as
// changed tiles, masks and scripts. writeSpeciesPictures() sends each species to writeOrdinary()
// or, for the letter species, to writeLetters(), which draws every letter onto a common body. Both
// get their poses from posesOf() and pass them to writePoses(), which writes the labels of the
// animation. The pointer tables come last, because they test which of those labels exist.
constexpr int BACK_SIDE = 6, FIRST_LATE_SPECIES = 152, LETTERS = 26;
constexpr int SET_REPEAT = 0xFE, REPEAT_FROM = 0xFD, SCRIPT_END = 0xFF;
constexpr auto LETTER_SPECIES = "GLYPHID";
constexpr int CARVING_LEFT = 12, CARVING_TOP = 17;  // where a letter, twice its size, stands on their body
constexpr std::pair<const char*, const char*> ANIMATION_TABLES[] = {{"AnimationPointers", "Animation"},
                                                                    {"AnimationIdlePointers", "AnimationIdle"},
                                                                    {"BitmasksPointers", "Bitmasks"},
                                                                    {"FramesPointers", "Frames"}};

// The standing picture, then those of "battle/anim/...", which only the third edition has.
std::vector<Picture> posesOf(Build& build, const Section& species) {
  std::vector<Picture> poses{frontOf(build, species)};
  const std::string name = "battle/anim/" + lowerCase(species.name());
  if (!build.gallery.has(name)) return poses;
  const Picture frames = build.gallery.drawn(name);
  // The sheet is a column of square pictures as wide as itself: 56 by 168 pixels make three poses.
  for (int top = 0; top < frames.height; top += frames.width)
    poses.push_back(frames.part(0, top, frames.width, frames.width));
  return poses;
}

// "POSE:FRAMES" for each, and "( ... )3" around what is repeated.
void writePoseScript(Bank& bank, const Line& line, int lastPose) {
  Bytes rows;
  size_t opened = 0;
  for (const std::string& word : line.from(1)) {
    const size_t colon = word.find(':');
    if (word == "(") {
      opened = rows.size();
      // The 0 holds the place of the count, which is known only at the closing bracket. Just one
      // opening is remembered, so brackets cannot be nested.
      rows.insert(rows.end(), {SET_REPEAT, 0});
    } else if (word.starts_with(')')) {
      if (rows.empty() || rows[opened] != SET_REPEAT) line.fail("a ) has no (");
      rows[opened + 1] = line.numberIn(word.substr(1), 2);
      rows.insert(rows.end(), {REPEAT_FROM, static_cast<uint8_t>(opened / 2 + 1)});
    } else {
      rows.push_back(line.numberIn(word.substr(0, colon), 0, lastPose));
      rows.push_back(line.numberIn(word.substr(colon + 1), 1));
    }
  }
  bank.bytes(rows).byte(SCRIPT_END);
}

// A pose is stored as the tiles in which it differs from the first. Gives all tiles, those of the first in front.
Bytes writePoses(const Build& build, const std::string& label, const Section& species,
                 const std::vector<Picture>& poses, int framesBank) {
  Bytes tiles = twoBitTiles(poses[0], TileOrder::columns);
  // A picture that stands still gets no scripts, masks or frames, and so none of their labels.
  // writeOrdinary() and writePoseTables() count on that.
  if (poses.size() == 1) return tiles;
  // Taken before tiles grows: it is the number of tiles in one pose. Every pose must have as many
  // as the first.
  const size_t positions = tiles.size() / TILE_BYTES;
  Bank &scripts = build.bank(banks::PICTURE_SCRIPTS), &frames = build.bank(framesBank).label(label + "Frames");
  // The first pose needs no frame, so pose 1 has the first pointer.
  for (size_t pose = 1; pose < poses.size(); pose++) frames.pointer(label + ".frame" + std::to_string(pose));
  std::vector<Bytes> masks;
  for (size_t pose = 1; pose < poses.size(); pose++) {
    const Bytes posed = twoBitTiles(poses[pose], TileOrder::columns);
    Bytes mask((positions + 7) / 8), replaced;
    for (size_t at = 0; at < positions; at++) {
      const auto tile = posed.begin() + at * TILE_BYTES;
      // tiles still begins with the first pose, however much has been added behind it.
      if (std::equal(tile, tile + TILE_BYTES, tiles.begin() + at * TILE_BYTES)) continue;
      mask[at / 8] |= 1 << at % 8;
      // Tile numbers are stored in one byte. The added ones continue after the first pose: with 49
      // positions the first changed tile is number 49.
      if (tiles.size() / TILE_BYTES > 0xFF) species.heading.fail("its poses need too many tiles");
      replaced.push_back(tiles.size() / TILE_BYTES);
      tiles.insert(tiles.end(), tile, tile + TILE_BYTES);
    }
    // Poses that change the same positions share a mask. A frame is the number of its mask, then
    // one tile number for each bit set in it, in rising order of position.
    const size_t known = std::ranges::find(masks, mask) - masks.begin();
    if (known == masks.size()) masks.push_back(mask);
    frames.label(label + ".frame" + std::to_string(pose)).byte(known).bytes(replaced);
  }
  scripts.label(label + "Bitmasks");
  for (const Bytes& mask : masks) scripts.bytes(mask);
  writePoseScript(scripts.label(label + "Animation"), species.line("moves"), poses.size() - 1);
  writePoseScript(scripts.label(label + "AnimationIdle"), species.line("idles"), poses.size() - 1);
  return tiles;
}

// The frames of the later species lie in the bank of the letters' table.
void writePoseTables(const Build& build, const std::string& prefix, const std::vector<std::string>& labels,
                     int framesBank) {
  for (auto [table, suffix] : ANIMATION_TABLES) {
    Bank& bank =
        build.bank(std::string_view(suffix) == "Frames" ? framesBank : banks::PICTURE_SCRIPTS).table(prefix + table);
    for (const std::string& label : labels)
      build.cartridge.has(label + suffix) ? bank.farPointer(label + suffix) : bank.word(0);
  }
}

void writeOrdinary(Build& build, const Section& species, int number) {
  const std::string label = labelOf(species.name()), stem = lowerCase(species.name());
  const std::vector<Picture> poses = posesOf(build, species);
  const int framesBank = number < FIRST_LATE_SPECIES ? banks::EARLY_FRAMES : banks::LATE_FRAMES;
  build.put(label + "Frontpic", compressLz3(writePoses(build, label, species, poses, framesBank)));
  build.put(label + "Backpic", build.packedPicture("battle/back/" + stem, BACK_SIDE));
  Table assets = build.cartridge.section("kirvaneAssets." + species.name());
  assets.set("front"_n, stem);
  assets.set("back"_n, stem);
  assets.set("frontLabel"_n, label + "Frontpic");
  assets.set("backLabel"_n, label + "Backpic");
  // The labels published below exist only if there was more than one pose.
  if (poses.size() == 1) return;
  for (const auto& table : ANIMATION_TABLES) build.cartridge.publish(label + table.second);
  assets.set("animLabel"_n, label + "Animation");
  assets.set("idleLabel"_n, label + "AnimationIdle");
  assets.set("bitmaskLabel"_n, label + "Bitmasks");
  assets.set("framesLabel"_n, label + "Frames");
}

// The dark pixels of a letter of their font, twice as large. From behind it shines through, mirrored and faint.
Picture carved(Picture body, const Picture& font, int letter, bool fromBehind) {
  const int across = font.width / TILE_PIXELS, shift = fromBehind ? 4 : 0;
  const Picture glyph =
      font.part(letter % across * TILE_PIXELS, letter / across * TILE_PIXELS, TILE_PIXELS, TILE_PIXELS);
  for (int y = 0; y < CELL_PIXELS; y++) {
    for (int x = 0; x < CELL_PIXELS; x++) {
      // Halving the coordinates doubles the size. Seen from behind, x runs backwards, so x = 0
      // reads the glyph's column 7.
      if (glyph.at((fromBehind ? CELL_PIXELS - 1 - x : x) / 2, y / 2) == 3)
        body.shades[(CARVING_TOP + shift + y) * body.width + CARVING_LEFT + shift + x] = fromBehind ? 2 : 3;
    }
  }
  return body;
}

void writeLetters(Build& build, const Section& species) {
  const Picture font = build.gallery.sheet("fonts/glyphid_font", 3, 9);
  const Picture back = build.gallery.sheet("battle/back/" + lowerCase(species.name()), BACK_SIDE, BACK_SIDE);
  const std::vector<Picture> body = posesOf(build, species);
  std::vector<std::string> labels;
  Bytes rows;
  for (int letter = 0; letter < LETTERS; letter++) {
    labels.push_back(labelOf(species.name()) + static_cast<char>('A' + letter));
    std::vector<Picture> poses;
    // The letter is drawn into every pose, so that it stays on the body while that moves.
    for (const Picture& pose : body) poses.push_back(carved(pose, font, letter, false));
    // For each letter the front's entry comes first, then the back's; the list is evaluated from
    // left to right.
    for (const Bytes& tiles : {writePoses(build, labels.back(), species, poses, banks::LATE_FRAMES),
                               twoBitTiles(carved(back, font, letter, true), TileOrder::columns)}) {
      std::ranges::copy(build.putBanked(compressLz3(tiles)), std::back_inserter(rows));
    }
  }
  build.put("GlyphidPicPointers", rows);
  if (build.third) writePoseTables(build, "Glyphid", labels, banks::LATE_FRAMES);
}

}  // namespace

Picture frontOf(Build& build, const Section& species) {
  const std::string name = "battle/front/" + lowerCase(species.name());
  const Picture front = build.gallery.drawn(name);
  // writeBaseData() packs this width into half a byte, through this same function.
  if (front.width < 5 * TILE_PIXELS || front.width > 7 * TILE_PIXELS)
    species.heading.fail(name + " must have 5 to 7 tiles to a side");
  return front;
}

void writeSpeciesPictures(Build& build) {
  std::vector<std::string> labels;
  for (size_t number = 1; number < build.species.size(); number++) {
    const std::optional<Section>& species = build.species[number];
    const bool isLetters = species && species->name() == LETTER_SPECIES;
    // The letter species and the gaps keep their place under UNUSED, so that a row still matches
    // its species number. The letters have pointer tables of their own.
    labels.push_back(species && !isLetters ? labelOf(species->name()) : UNUSED);
    if (species) isLetters ? writeLetters(build, *species) : writeOrdinary(build, *species, number);
  }
  if (build.third) writePoseTables(build, "", labels, banks::EARLY_FRAMES);
}

}  // namespace kirvane::cartridge::gen2
