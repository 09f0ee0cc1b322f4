/*
 * Paints two full-screen pages, a diploma from the save's summary and a photo print from a
 * monster's data. Both inherit one update, which answers A or B by telling `onDone` and does not
 * call leave() itself. The photo's picture is loaded once in the constructor, while the words
 * beside it are read again at each draw.
 */
#include "ui/gen2/card/Keepsakes.h"

#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "save/gen2/SaveFile.h"
#include "ui/gen2/party/Marks.h"
#include "ui/gen2/show/Staging.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

void Keepsake::update(double) {
  if (!pressedAOrB()) return;
  beep();
  tell("onDone"_n);
}

void Diploma::draw() {
  const Table art = game().data().table("gen2Diploma"_n);
  const ShadePalette colors = Chrome::palette(art.table("palettes"_n).get(1));
  const TileSheet sheet(art.get("image"_n));
  Chrome::box(Chrome::SCREEN, colors);
  {
    // The colors are bound for this block only, and the prints below are handed theirs.
    const Chrome::Colors bound(colors);
    sheet.drawMap(art.table("page1"_n), Chrome::SCREEN);
  }
  const SaveSummary summary = SaveSummary::of(save());
  Chrome::printCentered(Strings::get("DIPLOMA"), 10, 2.5, colors);
  Chrome::printCentered(summary.name, 10, 5, colors);
  // It starts one step early, as the loop adds 1.375 before printing: the first line lands on
  // 6.875.
  double ty = 5.5;
  for (const std::string& line :
       wrapToColumns(Strings::get("has met every KIRVANE there is, and written them all down."), 16))
    Chrome::printCentered(line, 10, ty += 1.375, colors);
  Chrome::print(Strings::get("TIME %d:%02d", summary.hours, summary.minutes), 2.5, 13, colors);
  Chrome::print(Strings::get("PROF.TOBRIN"), 2.5, 14.5, colors);
}

// sitter() reads the options, so the base must be built before picture_.
PhotoStudio::PhotoStudio(Game& game, const Table& options)
    : Keepsake(game, options), picture_(MonPicture::of(game.data(), sitter(), "summary")) {}

// A print on a dark mount, held by its corners.
void PhotoStudio::draw() {
  constexpr ShadePalette MOUNT{{{255, 251, 239}, {214, 189, 148}, {107, 82, 66}, {41, 29, 24}}};
  const Monster monster = sitter();
  // Later fills cover earlier ones: backdrop, shadow two pixels down and right, mount, then the
  // print's border and its blank ground.
  Chrome::fill(Chrome::SCREEN.pixels(), MOUNT, 2);
  Chrome::fill({6, 6, 152, 136}, MOUNT, 3);
  Chrome::fill({4, 4, 152, 136}, MOUNT);
  Chrome::fill({9, 9, 62, 62}, MOUNT, 1);
  Chrome::fill({11, 11, 58, 58});
  picture_.draw(picture_.standingIn({12, 12}));
  // The corners go on after the picture, since they overlap the edge of the print.
  for (double x : {8, 67})
    for (double y : {8, 67}) Chrome::fill({x, y, 5, 5}, MOUNT, 2);

  Chrome::print(cutToColumns(Mon::displayName(monster), 10), 9.25, 1.5, MOUNT);
  // The species gets its own line only when the name above differs from it.
  if (const std::string species = data().speciesName(monster.species()); species != Mon::displayName(monster))
    Chrome::print(cutToColumns(species, 10), 9.25, 3, MOUNT);
  Chrome::print(Strings::get("LEVEL %d", monster.level()) + Marks::gender(monster), 9.25, 5, MOUNT);
  Chrome::print(Strings::get("HP %d", monster.maxHp()), 9.25, 6.5, MOUNT);
  Chrome::print(
      Strings::get("WITH %s %05d", cutToColumns(monster.otName().value_or("?"), 7), monster.otId().value_or(0)), 1, 9.5,
      MOUNT);
  Chrome::fill({8, 88, 144, 1}, MOUNT, 1);
  // Slots count from 1, which puts the first move on 11.625. The unary plus makes a plain value of
  // MAX, as std::min takes its arguments by reference.
  for (int slot = 1; slot <= std::min(monster.moves().length(), +MoveList::MAX); slot++)
    Chrome::print(cutToColumns(data().moveName(monster.moves().idAt(slot)), 16), 2, 10.25 + 1.375 * slot, MOUNT);
}

}  // namespace kirvane::gen2
