/*
 * Shows the catalogue's entry of one species: picture, name, kind, measures and a description in
 * pages. The constructor finds the species, stores it with its picture and page count in the
 * menu's face, and plays the cry; input and drawing later read these fields back. Measures and
 * description depend on whether the species counts as owned, which `forceOwned` can grant. The
 * same `render` draws one page or, for ALL_PAGES, a sheet that grows with the text.
 */
#include "ui/field/dex/DexEntryMenu.h"

#include <algorithm>
#include <cmath>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/Save.h"
#include "render/ImageHandle.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/widgets/Sheet.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

// In pixels: 72 + 80 = 152, which leaves one tile of 8 for the frame at the right edge of 20
// columns.
constexpr int MEASURES_LEFT = 72, MEASURES_WIDTH = 80;  // up to the frame

// What the catalogue knows of a species. An entry has either the imperial measures or both kinds.
class SpeciesEntryRecord : public Record {
 public:
  explicit SpeciesEntryRecord(const Species& species) : Record(species.get("dexEntry"_n)) {}
  std::string kind() const { return get("kind"_n).text("?"); }
  Value textLabel() const { return get("text"_n); }
  bool isMeasured() const { return get("heightFt"_n).truthy(); }
  std::string height() const {
    if (isMetric()) return withCommas(Strings::get("GR. %.1fm", get("heightM"_n).number()));
    return Strings::get("HT %d′%02d″", get("heightFt"_n).number(), get("heightIn"_n).number());
  }
  // Where the line would run into the frame, in whole units.
  std::string weight() const {
    // Pounds are stored in tenths, so 152 becomes 15.2; kilograms are stored as they are.
    const double amount = isMetric() ? get("weightKg"_n).number() : get("weight"_n).number() / 10;
    std::string text = weightText(amount);
    // 1014.1 is rounded to 1014, written as "1014.0lb" and cut to "1014lb".
    if (Font::width(text) > MEASURES_WIDTH) {
      text = weightText(std::round(amount));
      if (const size_t tenths = text.find(".0"); tenths != std::string::npos) text.erase(tenths, 2);
    }
    // The commas come last, because the search above looks for ".0" with a full stop.
    return isMetric() ? withCommas(text) : text;
  }

 private:
  bool isMetric() const { return get("heightM"_n).truthy(); }
  std::string weightText(double amount) const {
    return isMetric() ? Strings::get("GEW. %.1fkg", amount) : Strings::get("WT %.1flb", amount);
  }
  // Only a full stop between two digits is changed: "GEW. 6.9kg" becomes "GEW. 6,9kg". The loop's
  // bounds keep both neighbours inside the text, and an empty or very short one is left alone.
  static std::string withCommas(std::string text) {
    for (size_t at = 1; at + 1 < text.size(); at++)
      if (text[at] == '.' && isDigit(text[at - 1]) && isDigit(text[at + 1])) text[at] = ',';
    return text;
  }
};

using Lines = std::vector<std::string>;

bool countsAsOwned(const Game& game, const Species& species, bool forceOwned) {
  return forceOwned || Save(game.save()).owned().get(species.get("id"_n)).truthy();
}

// The cartridge leaves out the last full stop.
std::vector<Lines> descriptionOf(const Game& game, const Species& species, bool forceOwned) {
  // No pages at all mean that the species is not owned or has no text; `drawDescription` then says
  // that the data is unknown.
  if (!countsAsOwned(game, species, forceOwned)) return {};
  // Every page starts with one empty line, so there is a last line to append each letter to.
  std::vector<Lines> pages{{""}};
  for (const char letter : Data(game.data()).text().get(SpeciesEntryRecord(species).textLabel()).text()) {
    if (letter == '\f')
      pages.push_back({""});
    else if (letter == '\n' || letter == '\v')
      pages.back().emplace_back();
    else
      pages.back().back() += letter;
  }
  // Empty lines at a page's end go first, then pages left without lines, so that the full stop
  // lands on the last line with text. "A\nB\f" gives a single page with "A" and "B.".
  for (Lines& lines : pages)
    while (!lines.empty() && lines.back().empty()) lines.pop_back();
  std::erase(pages, Lines{});
  if (!pages.empty()) pages.back().back() += '.';
  return pages;
}

void drawDexFrame(const Table& data, double height) {
  // The sheet begins with the code $60.
  constexpr Sheet::Frame FRAME{0x3, 0x4, 0x5, 0x6, 0x7, 0xC, 0xF, 0xE};
  // One cell for each of the 20 columns, drawn at y = 72 between the measures and the description.
  constexpr int DIVIDER[] = {0x8, 0x9, 0xB, 0x9, 0xB, 0x9, 0xB, 0x9, 0xB, 0xB,
                             0xB, 0xB, 0x9, 0xB, 0x9, 0xB, 0x9, 0xB, 0x9, 0xA};
  const Sheet sheet(Data(data).field().table("overworldFx"_n).table("voskdexFrame"_n).get("path"_n).text());
  sheet.drawFrame(FRAME, {0, 0, 8.0 * TileBox::COLUMNS, height});
  for (int column = 0; column < TileBox::COLUMNS; column++) sheet.drawCell(DIVIDER[column], {8.0 * column, 72});
}

constexpr int LINE_HEIGHT = 16, LINES_OF_A_PAGE = 3;

Lines joined(const std::vector<Lines>& pages) {
  Lines all;
  for (const Lines& lines : pages) all.insert(all.end(), lines.begin(), lines.end());
  return all;
}

// `y` is raised before each line is drawn, so the lines stand at 88, 104, 120 and so on. A page
// out of range is clamped to the nearest one, and the arrow appears only if another page follows.
void drawDescription(const std::vector<Lines>& pages, int page) {
  if (pages.empty()) {
    Font::draw(Strings::get("Data unknown."), 8, 88);
    return;
  }
  const int count = static_cast<int>(pages.size());
  int y = 72;
  const Lines lines = page == DexEntryMenu::ALL_PAGES ? joined(pages) : pages[std::clamp(page, 1, count) - 1];
  for (const std::string& line : lines) Font::draw(line, 8, y += LINE_HEIGHT);
  if (page != DexEntryMenu::ALL_PAGES && page < count) Font::drawCode(Theme::moreArrow, 144, 128);
}

}  // namespace

Portrait DexEntryMenu::portraitOf(const Game& game, const std::string& species) {
  return Portrait::load(Sprites::path(game.data(), species, Side::front, "dex"));
}

DexEntryMenu::DexEntryMenu(Game& game, const Value& speciesOrOpts, const Value& onDone) : Page(game, onDone) {
  const Table options(speciesOrOpts);
  // The species may be given as a plain id, as the option `species`, or as the first element of
  // the table, tried in that order.
  const std::string id = speciesOrOpts.text(options.get("species"_n).text(options.get(1).text()));
  const Species species(Data(game.data()).species().get(Value(id)));
  if (species.absent()) throw Error(formatText("DexEntryMenu: unknown species '%s'", id));
  const bool forceOwned = options.get("forceOwned"_n).truthy();
  const Portrait portrait = portraitOf(game, id);
  // The page count is at least 1 even without a description, so the first press then closes the
  // entry.
  with(face(), {{"def"_n, species},
                {"forceOwned"_n, forceOwned},
                {"sprite"_n, ImageHandle::make(portrait.image)},
                {"spriteTrueColor"_n, portrait.trueColor},
                {"page"_n, 1},
                {"pageCount"_n, std::max<size_t>(1, descriptionOf(game, species, forceOwned).size())}});
  Sound::playCry(game.data(), id);
}

void DexEntryMenu::update(double) {
  if (!pressedAOrB()) return;
  page() < get("pageCount"_n).integer() ? set("page"_n, page() + 1) : finish();
}

void DexEntryMenu::draw() {
  render(game(), species(), {ImageHandle::imageOf(get("sprite"_n)), is("spriteTrueColor"_n)}, is("forceOwned"_n),
         page());
}

Size DexEntryMenu::sheetFor(const Game& game, const Species& species) {
  const int lines = joined(descriptionOf(game, species, false)).size();
  // A screen has room for three lines of text, and each further one adds 16 pixels: five lines
  // make the sheet 32 higher.
  return {8 * TileBox::COLUMNS, 8 * TileBox::ROWS + LINE_HEIGHT * std::max(lines - LINES_OF_A_PAGE, 0)};
}

void DexEntryMenu::render(const Game& game, const Species& species, const Portrait& portrait, bool forceOwned,
                          int page) {
  const Size sheet = page == ALL_PAGES ? sheetFor(game, species) : Size{8 * TileBox::COLUMNS, 8 * TileBox::ROWS};
  Graphics::fill(Rect::of(sheet), WHITE);
  Graphics::setColor(BLACK);
  drawDexFrame(game.data(), sheet.height);
  portrait.draw(portrait.standingIn({8, 8}), Portrait::mirrored);

  const SpeciesEntryRecord entry(species);
  Graphics::setColor(BLACK);
  Font::draw(species.name(), 72, 16);
  Font::draw(entry.kind(), 72, 32);
  Font::draw(Strings::get("No.") + catalogueNumber(game.data(), species), 16, 64);
  // Until the species counts as owned, only its picture, name, kind and number are shown.
  if (countsAsOwned(game, species, forceOwned) && entry.isMeasured()) {
    Font::draw(entry.height(), MEASURES_LEFT, 48);
    Font::draw(entry.weight(), MEASURES_LEFT, 64);
  }
  drawDescription(descriptionOf(game, species, forceOwned), page);
  Graphics::setColor(WHITE);
}

std::optional<PaletteZones> DexEntryMenu::sgbPalettes(Game& game) {
  std::optional<PaletteZones> zones = PaletteFX::wholeNamed(game.data(), "BROWNMON");
  // The picture's zone covers tiles 1 to 8 both ways, which ends at pixel 71, just before the text
  // at 72. It is added after the zones for the whole screen.
  const auto picture = PaletteFX::zone(PaletteFX::monPal(game.data(), species().get("id"_n).text()), 1, 1, 8, 8);
  if (zones && picture) zones->push_back(*picture);
  return zones;
}

}  // namespace kirvane
