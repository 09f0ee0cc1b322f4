/*
 * Supplies the pictures of a second-generation cartridge, from three sources: its own drawings,
 * drawings borrowed from the first generation, and figures composed from models. A request to
 * sheet() goes through drawn(), which cuts species out of a strip of poses and lifts feet, down to
 * asDrawn(), which prefers a drawing to a model and notes that it was used. requireAllUsed() reads
 * those notes, so it makes sense only after all requests.
 */
#include "gen2/Gallery.h"

#include <algorithm>

#include "art/Feet.h"
#include "art/Figures.h"
#include "base/text/Format.h"
#include "core/GameVersion.h"

namespace kirvane::cartridge::gen2 {
namespace {

const std::string FRONTS = "battle/front/", POSES = "battle/anim/";

// Five rows of three pixels, a row to an octal digit.
constexpr int HEX_DIGITS[] = {075557, 026227, 071747, 071717, 055711, 074717, 074757, 071122,
                              075757, 075717, 025755, 065656, 034443, 065556, 074747, 074744};

// Measured in tiles, with every pixel of shade 0.
Picture blankTiles(int across, int down) {
  return {across * TILE_PIXELS, down * TILE_PIXELS, std::vector<uint8_t>(across * down * TILE_PIXELS * TILE_PIXELS)};
}

// Those of gen2/figures, and of the first generation's the ones that [shared figures] names. Both have its parts.
Pictures modelFigures(const Sources& sources, const Section& shared) {
  constexpr int MODELLED_BACK_SIDE = 48;
  std::set<std::string> wanted;
  for (const Line& line : shared.lines) wanted.insert(line.words.begin(), line.words.end());
  std::vector<Section> sections = sources.readAll("gen2/figures");
  for (Section& section : sources.readAll("figures")) {
    // Parts and other sections are all kept; a figure is kept only if it is wanted. Erasing
    // crosses its name off, so what remains in `wanted` afterwards was not found.
    if (section.name() != "figure" || wanted.erase(section.heading.word(1))) sections.push_back(std::move(section));
  }
  if (!wanted.empty()) shared.heading.fail("figures/ has no " + *wanted.begin());
  return composeFigures(sections, MODELLED_BACK_SIDE);
}

}  // namespace

// The last word of a wanted line names the section in the folder and the first the name it gets
// here: `a b` borrows b as a, and a single word serves as both.
std::map<std::string, Section> borrowSections(const Sources& sources, const std::string& folder,
                                              const std::vector<Line>& wanted) {
  std::set<std::string, std::less<>> names;
  for (const Line& line : wanted) names.insert(line.words.back());
  std::map<std::string, Section> found;
  for (const std::string& path : sources.list(folder)) {
    const std::string content = sources.content(path);
    bool needed = false;
    // Looks for wanted names between brackets in the raw text, so that files without one need not
    // be parsed. A bracket that is no heading costs a needless parse at worst, since only parsed
    // sections are borrowed.
    for (size_t at = content.find('['); !needed && at != content.npos; at = content.find('[', at + 1))
      needed = names.contains(std::string_view(content).substr(at + 1, content.find(']', at) - at - 1));
    if (!needed) continue;
    for (Section& section : parseSource(path, content, sources.edition().id))
      found[section.heading.text] = std::move(section);
  }
  std::map<std::string, Section> borrowed;
  for (const Line& line : wanted) {
    if (!found.contains(line.words.back())) line.fail(folder + "/ has no " + line.words.back());
    // Copied and not moved, because two lines may borrow the same section.
    borrowed[line.word(0)] = found.at(line.words.back());
  }
  return borrowed;
}

Gallery::Gallery(const Sources& sources) {
  std::vector<Section> own = sources.readAll("gen2/pictures");
  sections_ = borrowSections(sources, "pictures", sectionNamed(own, "shared").lines);
  modelled_ = modelFigures(sources, sectionNamed(own, "shared figures"));
  for (Section& section : own) {
    // A copy, since the section is moved into the map before the heading may be needed for the
    // failure. Borrowed sections are already there, so an own drawing with the name of one fails
    // as well.
    const Line heading = section.heading;
    if (heading.word(0) != "shared" && !sections_.emplace(heading.word(0), std::move(section)).second)
      heading.fail("drawn twice");
  }
}

// For a species 56 pixels wide with two more poses, the strip is 168 high: the front is its top 56
// rows and the animation the 112 below. Asking for either reads both and marks both as used.
Picture Gallery::drawn(const std::string& name) {
  const std::string figure = name.substr(name.rfind('/') + 1);
  if (name.starts_with(FRONTS)) {
    const Picture poses = posesOf(figure);
    return poses.part(0, 0, poses.width, poses.width);
  }
  if (name.starts_with(POSES)) {
    const Picture poses = posesOf(figure);
    return poses.part(0, poses.width, poses.width, poses.height - poses.width);
  }
  Picture picture = asDrawn(name);
  if (name.starts_with("battle/trainers/")) liftFeet(picture);
  return picture;
}

Picture Gallery::posesOf(const std::string& species) {
  Picture poses = asDrawn(FRONTS + species);
  if (poses.width != poses.height) throw Error(FRONTS + species + " must be a square");
  if (has(POSES + species)) {
    const Picture others = asDrawn(POSES + species);
    if (others.width != poses.width || others.height % poses.width != 0)
      throw Error(POSES + species + " must be as large as the front");
    // Appending is enough to put the poses below the front, as both are equally wide and stored
    // row by row.
    poses.shades.insert(poses.shades.end(), others.shades.begin(), others.shades.end());
    poses.height += others.height;
  }
  // Done on the whole strip, so that front and animation are cut from the same result.
  liftFeet(poses);
  return poses;
}

Picture Gallery::asDrawn(const std::string& name) {
  if (!has(name)) throw Error("gen2/pictures: nobody has drawn " + name);
  if (!sections_.contains(name)) return modelled_.at(name);
  used_.insert(name);
  return readPicture(sections_.at(name));
}

// Gives a picture of exactly the size asked for, in tiles. A drawing may also be a strip one tile
// wide with the right number of tiles, which is then laid out row by row; a model must fit as it
// is.
Picture Gallery::sheet(const std::string& name, int across, int down) {
  if (!has(name)) return numberedTiles(across, down);
  const Picture picture = drawn(name);
  Picture laid = blankTiles(across, down);
  if (picture.width == laid.width && picture.height == laid.height) return picture;
  if (!sections_.contains(name)) throw Error(formatText("%s must be %d x %d", name, laid.width, laid.height));
  if (picture.width != TILE_PIXELS || picture.shades.size() != laid.shades.size())
    sections_.at(name).heading.fail(formatText("%s must be %d x %d", name, laid.width, laid.height));
  // In a sheet 4 across, tile 5 of the strip lands at x = 8, y = 8.
  for (int tile = 0; tile < across * down; tile++) {
    paste(laid, picture.part(0, tile * TILE_PIXELS, TILE_PIXELS, TILE_PIXELS), tile % across * TILE_PIXELS,
          tile / across * TILE_PIXELS);
  }
  return laid;
}

void Gallery::requireAllUsed() const {
  for (const auto& [name, section] : sections_) {
    if (!used_.contains(name)) section.heading.fail("no table of the cartridge takes " + name);
  }
}

// Writes each tile's number on it as two hexadecimal digits: on tile 0x1A the 1 takes columns 0 to
// 2 and the A columns 4 to 6. The line below stops a pixel short, which keeps neighbours apart.
// Past 255 the numbers begin again at 00.
Picture numberedTiles(int across, int down) {
  Picture tiles = blankTiles(across, down);
  for (int tile = 0; tile < across * down; tile++) {
    uint8_t* const corner = &tiles.shades[(tile / across * tiles.width + tile % across) * TILE_PIXELS];
    for (int half = 0; half < 2; half++) {
      const int digit = HEX_DIGITS[tile >> (4 - 4 * half) & 15];
      for (int dot = 0; dot < 15; dot++)
        corner[(1 + dot / 3) * tiles.width + 4 * half + dot % 3] = 3 * (digit >> (14 - dot) & 1);
    }
    std::fill_n(corner + (TILE_PIXELS - 1) * tiles.width, TILE_PIXELS - 1, 1);
  }
  return tiles;
}

// The part must lie wholly within the target, as nothing is clipped.
void paste(Picture& into, const Picture& part, int x, int y) {
  for (int row = 0; row < part.height; row++)
    std::copy_n(&part.shades[row * part.width], part.width, &into.shades[(y + row) * into.width + x]);
}

}  // namespace kirvane::cartridge::gen2
