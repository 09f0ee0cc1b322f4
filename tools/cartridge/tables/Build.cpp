/*
 * Reads the sources that the table writers share and gives them the means to put pictures and
 * texts into the cartridge. A picture is looked up by name, checked for its size and remembered as
 * used, so that those nobody asked for can be reported once all writers are done. Pictures and
 * texts go to whichever bank in their range has room. Tables without a drawing point to a blank
 * that the constructor has stored beforehand.
 */
#include "Build.h"

#include "PictureFormats.h"
#include "core/GameVersion.h"

namespace kirvane::cartridge {
namespace {

constexpr auto BLANK_AREA = "BlankArea";
constexpr auto BLANK_PICTURE = "BlankPicture";
constexpr size_t BLANK_AREA_SIZE = 0x1000;  // no sheet is larger
constexpr int BLANK_PICTURE_SIDE = 5;

Picture blankPicture() {
  constexpr int PIXELS = BLANK_PICTURE_SIDE * TILE_PIXELS;
  return {PIXELS, PIXELS, Bytes(PIXELS * PIXELS)};
}

}  // namespace

// The members are set in the order of their declaration, and parties needs the maps of art, so art
// must stay declared before it. Both blanks are labelled here because putBlank() and
// putCompressed() share them by name.
Build::Build(const Sources& from, Cartridge& into)
    : sources(from),
      ids(from.read("ids.txt")),
      charmap(from.read("charmap.txt")),
      art(readArt(from)),
      parties(from.read("data/trainers.txt"), art.maps),
      cartridge(into),
      manifest(into.manifest()) {
  pictureBank(BLANK_AREA_SIZE).label(BLANK_AREA).bytes(Bytes(BLANK_AREA_SIZE));
  Bytes blank = compressPicture(blankPicture());
  pictureBank(blank.size()).label(BLANK_PICTURE).bytes(blank);
}

bool Build::isThirdEdition() const {
  return sources.edition().id == "corsel";
}

const Picture* Build::picture(const std::string& name, int width, int height) {
  auto found = art.pictures.find(name);
  if (found == art.pictures.end()) return nullptr;
  const Picture& drawn = found->second;
  // A column is accepted when its pixels add up to the size asked for. If either side is left at 0
  // the product is 0 and this cannot apply, so a side that is given must then match.
  bool isColumnOfTiles = drawn.width == TILE_PIXELS && std::ssize(drawn.shades) == width * height;
  bool fits = (width == 0 || drawn.width == width) && (height == 0 || drawn.height == height);
  if (!fits && !isColumnOfTiles)
    throw Error(name + " must be " + std::to_string(width) + " x " + std::to_string(height));
  usedPictures_.insert(name);
  return &drawn;
}

// Only tells the truth after all writers have run, since picture() is what marks a picture as
// used.
void Build::requireEveryPictureUsed() const {
  std::string unused;
  for (const auto& [name, drawn] : art.pictures) {
    if (!usedPictures_.contains(name)) unused += " " + name;
  }
  if (!unused.empty()) throw Error("no table of the cartridge takes these pictures:" + unused);
}

Bank& Build::pictureBank(size_t size) const {
  return cartridge.bankWithRoom(size, banks::FIRST_OF_PICTURES, banks::LAST_OF_PICTURES);
}

void Build::putTiles(const std::string& table, const Bytes& tiles) {
  pictureBank(tiles.size()).table(table).bytes(tiles);
}

void Build::putBlank(const std::string& table) {
  cartridge.share(table, BLANK_AREA);
}

// The caller gets 5 for a missing picture, the side of the blank, so that the size it records
// matches the data that the table points to.
int Build::putCompressed(const std::string& table, const std::string& pictureName) {
  const Picture* drawn = picture(pictureName);
  if (!drawn) {
    cartridge.share(table, BLANK_PICTURE);
    return BLANK_PICTURE_SIDE;
  }
  if (drawn->width != drawn->height) throw Error(pictureName + " must be square");
  putTiles(table, compressPicture(*drawn));
  return drawn->width / TILE_PIXELS;
}

void Build::putText(const std::string& label, const std::vector<Line>& pages, Layout layout) {
  if (cartridge.has(label)) pages.front().fail(label + " is written twice");
  Dialogue text = composeDialogue(pages, charmap, layout);
  cartridge.bankWithRoom(text.commands.size(), banks::FIRST_OF_TEXTS, banks::LAST_OF_TEXTS)
      .table(label)
      .bytes(text.commands);
  cartridge.section("text.labels").append(label);
  // Only texts of the box layout are kept as words for the manifest's user. The label and the
  // slots are recorded for every layout.
  if (layout == Layout::box) lines.set(Value(label), text.words);
  if (text.slots.empty()) return;
  Table slots = Table::make();
  for (const Dialogue::Slot& slot : text.slots) slots.append(Table::list({slot.command, slot.token}));
  cartridge.section("text.dynamic").set(Value(label), slots);
}

Bytes packNibbles(const std::vector<int>& values) {
  Bytes packed((values.size() + 1) / 2);
  // Values 1, 2, 3 become 0x12 0x30: an odd count leaves the last low half at zero. Each value
  // must be 0 to 15, or it spills into its neighbour.
  for (size_t at = 0; at < values.size(); at++) packed[at / 2] |= values[at] << (at % 2 == 0 ? 4 : 0);
  return packed;
}

std::vector<Section> rowsOf(const Section& table) {
  std::vector<Section> rows;
  for (const Line& line : table.lines) rows.push_back({line, {}});
  return rows;
}

}  // namespace kirvane::cartridge
