/*
 * Turns the rows of a text file into numbered lists of sheets, shapes, framesets and objects, and
 * later writes these lists as tables of a bank. A thing's number is its place in its list, so the
 * lists only grow at the end and references are looked up by name. The constructor does the
 * reading, in an order that lets each kind name those before it, then hands the four orders to the
 * build's constants. Pictures fill the sheets and become shapes in one go.
 */
#include "gen2/tables/AnimationCast.h"

#include <algorithm>
#include <sstream>

namespace kirvane::cartridge::gen2 {
namespace {

constexpr int MIRRORED_FOR_THE_ENEMY = 0x01, ACROSS = 0x20, UPSIDE_DOWN = 0x40, BEHIND_THE_MONSTERS = 0x80;
// Frame codes share the byte that holds a shape's number, so shape numbers stop at 0xFB. A frame's
// time shares its byte with two flip bits, which leaves it six bits, or 63.
constexpr int FIRST_FRAME_CODE = 0xFC, FRAME_WAIT = 0xFD, LONGEST_SHOWING = 63, USUAL_MIRROR = 0x90;

int flipsOf(const std::string& letters) {
  return (letters.find('x') != letters.npos ? ACROSS : 0) | (letters.find('y') != letters.npos ? UPSIDE_DOWN : 0);
}

template <class Thing>
std::optional<int> placeAmong(const std::vector<Thing>& things, const std::string& name) {
  const auto found = std::ranges::find(things, name, &Thing::name);
  return found == things.end() ? std::nullopt : std::optional(static_cast<int>(found - things.begin()));
}

// Every list keeps to the shapes' limit. fail must not return for a missing name, since place is
// then empty.
template <class Thing>
int castNumber(const std::vector<Thing>& things, const std::string& name, const Line& user) {
  const auto place = placeAmong(things, name);
  if (!place || *place >= FIRST_FRAME_CODE)
    user.fail(place ? "there are too many before " + name : "there is no " + name);
  return *place;
}

template <class Thing>
Table orderOf(const std::string& prefix, const std::vector<Thing>& things) {
  Table order = Table::make();
  for (const Thing& thing : things) {
    std::string id = upperCase(thing.name);
    std::ranges::replace(id, '-', '_');
    order.append(prefix + id);
  }
  return order;
}

Line castRow(const Line& blamed, std::vector<std::string> words) {
  return {blamed.file, blamed.place, blamed.text, std::move(words)};
}

}  // namespace

AnimationCast::AnimationCast(Build& build) : build_(build), sheets_{{"NONE"}, {"PLAYERHEAD"}, {"ENEMYFEET"}} {
  const std::vector<Section> source = build.read("data/animation-cast.txt");
  for (const Line& row : sectionNamed(source, "sheets").lines) addSheet(row);
  for (const Line& row : sectionNamed(source, "shapes").lines) addShape(row);
  for (const Line& row : sectionNamed(source, "framesets").lines) addFrameset(row);
  for (const Line& row : sectionNamed(source, "objects").lines) addObject(row);
  // The cartridge loads each monster's rows under the other one's name.
  addLiftedRows("PLAYERHEAD", "ENEMYFEET", 6, "PLAYER");
  // Both calls follow the file's own rows, which so keep the numbers that their order gives them.
  addLiftedRows("ENEMYFEET", "PLAYERHEAD", 7, "ENEMY");

  Table constants = build.constants();
  constants.set("battleAnimGfxOrder"_n, orderOf("BATTLE_ANIM_GFX_", sheets_));
  constants.set("battleAnimOamsetOrder"_n, orderOf("BATTLE_ANIM_OAMSET_", shapes_));
  constants.set("battleAnimFramesetOrder"_n, orderOf("BATTLE_ANIM_FRAMESET_", framesets_));
  constants.set("battleAnimObjectOrder"_n, orderOf("BATTLE_ANIM_OBJ_", objects_));
}

int AnimationCast::sheetNumber(const std::string& name, const Line& user) const {
  return castNumber(sheets_, name, user);
}

int AnimationCast::objectNumber(const std::string& name, const Line& user) const {
  return castNumber(objects_, name, user);
}

// A sprite's position is its top left corner, so mirroring also takes off one tile: with tiles of
// 8 pixels, x 0 becomes -8 and -8 becomes 0. The xor lets a second flip undo the first.
AnimationCast::Sprite AnimationCast::flipped(Sprite sprite, int flips) {
  if (flips & ACROSS) sprite.x = -sprite.x - TILE_PIXELS;
  if (flips & UPSIDE_DOWN) sprite.y = -sprite.y - TILE_PIXELS;
  sprite.flips ^= flips;
  return sprite;
}

void AnimationCast::addSheet(const Line& row) {
  sheets_.push_back({row.word(0)});
  for (const std::string& word : row.from(1)) addPicture(word, row);
}

// Its tiles go onto the last sheet, but for those that are empty, and it becomes a shape about its middle.
void AnimationCast::addPicture(const std::string& word, const Line& row) {
  const bool quarter = word.ends_with('+'), half = quarter || word.ends_with('|');
  const std::string name = word.substr(0, word.size() - half);
  if (placeAmong(shapes_, name)) row.fail(name + " is on another sheet already");
  const Picture picture = build_.gallery.drawn("moves/" + name);
  Bytes& tiles = sheets_.back().bytes;
  Shape shape{name, static_cast<int>(sheets_.size() - 1)};
  for (int y = 0; y < picture.height; y += TILE_PIXELS) {
    for (int x = 0; x < picture.width; x += TILE_PIXELS) {
      const Bytes tile = twoBitTiles(picture.part(x, y, TILE_PIXELS, TILE_PIXELS));
      // An empty tile gets neither bytes nor a sprite, so tile numbers count only the kept ones.
      if (tile == Bytes(TILE_BYTES)) continue;
      // A whole picture is centred, while a half ends at the middle and its mirror image fills the
      // rest: 16 pixels wide, it has x -16 and -8, mirrored to 8 and 0. The tile number is the
      // count so far, so it must be taken before the insert.
      const Sprite sprite{x - picture.width / (half ? 1 : 2), y - picture.height / (quarter ? 1 : 2),
                          static_cast<int>(tiles.size() / TILE_BYTES), 0};
      tiles.insert(tiles.end(), tile.begin(), tile.end());
      // Steps through 0 for a whole picture, 0 and 0x20 for a half, and 0, 0x20, 0x40 and 0x60 for
      // a quarter. The copies share one tile.
      for (int flips = 0; flips <= (half ? ACROSS : 0) + (quarter ? UPSIDE_DOWN : 0); flips += ACROSS)
        shape.sprites.push_back(flipped(sprite, flips));
    }
  }
  shapes_.push_back(shape);
}

void AnimationCast::addShape(const Line& row) {
  Shape shape{row.word(0), 0};
  for (const std::string& word : row.from(1)) {
    std::istringstream parts(word);
    std::array<std::string, 4> part;
    for (std::string& each : part) std::getline(parts, each, ',');
    const Shape& drawn = shapes_[castNumber(shapes_, part[0], row)];
    if (!shape.sprites.empty() && drawn.sheet != shape.sheet) row.fail(part[0] + " is on another sheet");
    shape.sheet = drawn.sheet;
    for (const Sprite& own : drawn.sprites) {
      // The part flips about its own middle before it moves: x 0 flipped and then moved by 16 ends
      // at 8, where moving first would give -24.
      Sprite& sprite = shape.sprites.emplace_back(flipped(own, flipsOf(part[3])));
      sprite.x += row.numberIn(part[1], -128, 127), sprite.y += row.numberIn(part[2], -128, 127);
    }
  }
  shapes_.push_back(shape);
}

void AnimationCast::addFrameset(const Line& row) {
  Named frameset{row.word(0)};
  for (size_t at = 1; at + 1 < row.size(); at++) {
    const std::string& word = row.word(at);
    // Looks for flips only past the colon, as names may hold x or y. In "spark:4xy" the colon is
    // at 5 and the flips at 7, which leaves "4" between them.
    const size_t colon = word.find(':'), flips = std::min(word.find_first_of("xy", colon), word.size());
    const int frames = row.numberIn(word.substr(colon + 1, flips - colon - 1), 0, LONGEST_SHOWING);
    const int shape = word.starts_with('-') ? FRAME_WAIT : castNumber(shapes_, word.substr(0, colon), row);
    // Sheet 0 means that no shape has set the frameset's sheet yet. Waits leave it as it is.
    if (shape != FRAME_WAIT && frameset.sheet != 0 && frameset.sheet != shapes_[shape].sheet)
      row.fail(word + " is on another sheet");
    if (shape != FRAME_WAIT) frameset.sheet = shapes_[shape].sheet;
    frameset.bytes.push_back(shape);
    // Shifted by one, the flips take bits 6 and 7 above the time: 4 frames with xy make 0xC4.
    frameset.bytes.push_back(frames | flipsOf(word.substr(flips)) << 1);
  }
  frameset.bytes.push_back(std::array{0xFC, 0xFE, 0xFF}[row.choice(row.size() - 1, {"delete", "restart", "end"})]);
  framesets_.push_back(frameset);
}

void AnimationCast::addObject(const Line& row) {
  const std::string& shown = row.word(1);
  // An object may name a shape directly: "spark" gets a frameset SPARK that shows it for 8 frames
  // and ends. Later objects with that shape find the same frameset.
  if (!placeAmong(framesets_, upperCase(shown))) addFrameset(castRow(row, {upperCase(shown), shown + ":8", "end"}));
  const int frameset = castNumber(framesets_, upperCase(shown), row);
  int flags = MIRRORED_FOR_THE_ENEMY, mirror = USUAL_MIRROR;
  // Each word toggles its bits, so "fixed" clears the mirroring that is on at first, and "behind"
  // alone gives 0x81.
  for (size_t at = 4; at < row.size(); at++) {
    if (row.word(at).starts_with('$'))
      mirror = row.number(at);
    else
      flags ^= std::array{ACROSS, ACROSS | UPSIDE_DOWN, BEHIND_THE_MONSTERS,
                          MIRRORED_FOR_THE_ENEMY}[row.choice(at, {"x", "xy", "behind", "fixed"})];
  }
  Named& object = objects_.emplace_back(Named{row.word(0)});
  for (const int byte :
       {flags, mirror, frameset, build_.names["animMotions"].number("BATTLE_ANIM_FUNC_" + row.word(2), row),
        build_.names["animPalettes"].number("PAL_BATTLE_OB_" + row.word(3), row), framesets_[frameset].sheet})
    object.bytes.push_back(byte);
}

// Their tiles lie column by column. The player's hang from the line that the enemy's last row begins on.
void AnimationCast::addLiftedRows(const std::string& name, const std::string& sheet, int columns,
                                  const std::string& palette) {
  for (const int rows : {1, 2}) {
    Shape shape{name + "_" + std::to_string(rows) + "ROW", sheetNumber(sheet, {})};
    for (int tile = 0; tile < columns * rows; tile++) {
      // With two rows, tile 3 is in column 1, row 1. The enemy's rows are then -1 and 0, the
      // player's 0 and 1.
      const int row = tile % rows - (palette == "ENEMY" ? rows - 1 : 0);
      shape.sprites.push_back({tile / rows * TILE_PIXELS - columns * TILE_PIXELS / 2, row * TILE_PIXELS, tile, 0});
    }
    // Must come before addObject, which finds the shape by name to make its frameset.
    shapes_.push_back(shape);
    addObject(castRow({}, {shape.name, shape.name, "NULL", palette, "fixed"}));
  }
}

void AnimationCast::write(Bank& bank) const {
  bank.table("BattleAnimObjects");
  for (const Named& object : objects_) bank.bytes(object.bytes);

  for (const Named& frameset : framesets_) bank.label("Frameset." + frameset.name).bytes(frameset.bytes);
  bank.table("BattleAnimFrameData");
  for (const Named& frameset : framesets_) bank.pointer("Frameset." + frameset.name);

  for (const Shape& shape : shapes_) {
    bank.label("Shape." + shape.name);
    for (const Sprite& sprite : shape.sprites) bank.row({sprite.y, sprite.x, sprite.tile, sprite.flips});
  }
  bank.table("BattleAnimOAMData");
  for (const Shape& shape : shapes_) bank.byte(0).byte(shape.sprites.size()).pointer("Shape." + shape.name);

  bank.table("AnimObjGFX");
  for (const Named& sheet : sheets_) {
    const std::string label = "Sheet." + sheet.name;
    // A sheet without tiles still takes a row, so those after it keep their numbers.
    if (sheet.bytes.empty()) {
      bank.row({0, 0, 0, 0});
      continue;
    }
    const Bytes packed = compressLz3(sheet.bytes);
    // The packed tiles go to the bank that room picks, so the row has to give the bank as well as
    // the address. Its count is of unpacked tiles.
    build_.room(packed.size()).label(label).bytes(packed);
    bank.byte(sheet.bytes.size() / TILE_BYTES).bankOf(label).farPointer(label);
  }
}

}  // namespace kirvane::cartridge::gen2
