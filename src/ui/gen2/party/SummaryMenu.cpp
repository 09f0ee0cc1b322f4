/*
 * Shows one monster of a list at a time, on coloured sheets that share a heading and a picture.
 * `present` has to run whenever another monster comes up, as `enter` and `update` see to, because
 * it renews the stats, the picture and the cry. `draw` then reads the monster afresh from the face
 * and picks the drawing methods by `sheet_`. An egg branches off before the heading, so neither
 * its number nor its species is printed.
 */
#include "ui/gen2/party/SummaryMenu.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "kirvane/gen2/Voskrus.h"
#include "kirvane/rules/TypeChart.h"
#include "ui/gen2/dex/Catalogue.h"
#include "ui/gen2/hud/HpBar.h"
#include "ui/gen2/party/Marks.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

namespace {

// The cartridge's tiles. Each tab is two by two.
constexpr int DIVIDER_TILE = 0x31, RULE_TILE = 0x32, SMALL_TAB = 0x36, LARGE_TAB = 0x3A, IMMUNE_TILE = 0x3E,
              SHINY_TILE = 0x3F;
constexpr TileBox LOWER_HALF{0, 8, 20, 10};
constexpr ShadePalette SHINY_COLORS{{{255, 255, 255}, {255, 222, 107}, {230, 148, 25}, {148, 82, 8}}};

// The bounds are exclusive: 5 gives the first text, 6 the second, 11 the third and 41 the last.
// The text comes back untranslated, and `drawEgg` looks it up.
const char* eggForecast(int rounds) {
  if (rounds < 6) return Strings::source("Something knocks inside. It will hatch very soon!");
  if (rounds < 11) return Strings::source("It stirs now and then. It can't be much longer.");
  if (rounds < 41) return Strings::source("What could be inside? It needs more time.");
  return Strings::source("It is cold and quiet. This EGG needs a lot more time.");
}

}  // namespace

// A single `mon` wins over `party` and becomes a list of one, so that the rest of the class knows
// only lists. The index is clamped last, when the list is settled. For an empty list it becomes 1,
// where no monster is, and both `present` and `draw` check for that.
SummaryMenu::SummaryMenu(Game& game, const Table& options) : Page(game, options) {
  if (is("mon"_n))
    with(face(), {{"party"_n, Table::list({get("mon"_n)})}, {"index"_n, 1}});
  else if (list().absent())
    set("party"_n, save().party());
  set("index"_n, std::clamp(index(), 1, std::max(1, list().length())));
}

void SummaryMenu::present() {
  const Monster shown = monster();
  if (shown.absent()) return;
  // An egg has no stats to show, and those of a server's monster are left as they came.
  if (!shown.isEgg() && !Marks::isServers(shown)) Mon::refreshStats(shown, game().data());
  picture_ = MonPicture::of(game().data(), shown, "summary");
  // Eggs and monsters that are fainted, asleep or frozen keep a still picture and make no sound.
  if (shown.isEgg() || shown.isFainted() || shown.status() == "sleep" || shown.status() == "freeze") return;
  picture_.animate(MonAnim::Scene::menu);
  Sound::playCry(game().data(), shown.species());
}

void SummaryMenu::update(double) {
  picture_.update();
  // A turns the page until there is none left, then closes like B. For an egg it closes at once.
  const bool last = sheet_ == SHEETS || monster().isEgg();
  if (pressed(Button::b) || (pressed(Button::a) && last)) {
    // The caller learns which monster was shown last and can put its own cursor there, as BoxMenu
    // does.
    tell("onClose"_n, {index()});
  } else if (const int way = pressed(Button::down) - pressed(Button::up)) {
    // Leafing stops at both ends of the list instead of going round. The sheet stays as it is, so
    // the same page can be compared from one monster to the next.
    if (list().at(index() + way).absent()) return;
    set("index"_n, index() + way);
    present();
  } else if (!monster().isEgg()) {
    // RIGHT on sheet 3 asks for 4 and LEFT on sheet 1 asks for 0. `wrapped` has to bring both back
    // into 1 to 3, since `colorsOf` indexes with the result.
    sheet_ = wrapped(sheet_ + (pressed(Button::right) || pressed(Button::a)) - pressed(Button::left), SHEETS);
  }
}

TileSheet SummaryMenu::tiles() const {
  const Table art = game().data().table("gen2MenuGfx"_n).table("stats"_n);
  return TileSheet(art.get("sheet"_n), art.get("firstTile"_n).integer());
}

// Sheets count from 1, the array from 0. Nothing checks the range, so a new sheet needs its
// palette here too.
ShadePalette SummaryMenu::colorsOf(int sheet) {
  static constexpr ShadePalette COLORS[] = {{{{255, 226, 230}, {255, 181, 197}, {222, 99, 132}, {0, 0, 0}}},
                                            {{{222, 247, 206}, {165, 226, 140}, {74, 165, 74}, {0, 0, 0}}},
                                            {{{214, 236, 255}, {156, 206, 247}, {74, 132, 214}, {0, 0, 0}}}};
  return COLORS[sheet - 1];
}

void SummaryMenu::drawHeading() const {
  const Monster shown = monster();
  // A species without a number in the catalogue is shown as No.000.
  Chrome::print(formatText("No.%03d", Catalogue::numberOf(shown.speciesIn(game().data())).value_or(0)), 8, 0.5);
  Marks::drawLevel(shown.level(), 14.375, 0.5);
  Chrome::print(Marks::gender(shown), 18.625, 0.5);
  Chrome::print(Marks::name(shown), 8, 2.25);
  Chrome::print("/" + data().speciesName(shown.species()), 8.5, 3.5);
  if (shown.shiny()) {
    const Chrome::Colors gold(SHINY_COLORS);
    tiles().draw(SHINY_TILE, 8.5, 5.5);
  }
  // The tabs stand at columns 13, 15 and 17, and the open sheet has the large one. The lightest
  // colour gives way to that of the default box, so that a tab doesn't bring a tinted ground into
  // the heading.
  for (int sheet = 1; sheet <= SHEETS; sheet++) {
    ShadePalette colors = colorsOf(sheet);
    colors[0] = Chrome::DEFAULT_BOX_PALETTE[0];
    const Chrome::Colors colored(colors);
    tiles().drawRun(sheet == sheet_ ? LARGE_TAB : SMALL_TAB, {11 + 2 * sheet, 5, 2, 2});
  }
}

void SummaryMenu::drawCondition() const {
  const Monster shown = monster();
  Marks::drawHealth(game().data(), shown, {6, 71});
  Chrome::printRight(Marks::health(shown), 8.5, 10.125);

  const std::string status = Marks::status(game().data(), shown);
  Chrome::print(Strings::get("STATUS/"), 0.5, 11.75);
  // A status comes before the infection, which shows only while the status is empty. OK means
  // neither.
  Chrome::printRight(!status.empty() ? status : Strings::get(Voskrus::isInfected(shown) ? "#RUS" : "OK"), 8.5, 12.875);
  Chrome::print(Strings::get("TYPE/"), 0.5, 14.25);
  const ListOf<Value> types = shown.types();
  // A monster of one type may list it twice, so a second entry equal to the first is skipped.
  for (int at = 1; at <= std::min(2, types.length()); at++)
    if (at == 1 || !types.at(at).is(types.at(1)))
      Chrome::printRight(TypeChart::displayName(types.at(at).text()), 8.5, 14.25 + 1.125 * at);

  const Chrome::Colors colored(colorsOf(sheet_));
  tiles().fill(DIVIDER_TILE, {9, LOWER_HALF.ty, 1, LOWER_HALF.th});
  if (Voskrus::isImmune(shown)) tiles().draw(IMMUNE_TILE, 0.5, 12.875);
}

void SummaryMenu::drawExperience() const {
  const Monster shown = monster();
  const GrowthCurve growth = Mon::growthOf(game().data(), shown);
  // The level is capped one below the maximum before the 1 is added: level 24 aims for 25, while
  // the highest level aims for itself.
  const int next = std::clamp(shown.level(), 0, Mon::MAX_LEVEL - 1) + 1;
  Chrome::print(Strings::get("EXP.POINTS"), 9.875, 9);
  Chrome::printRight(std::to_string(shown.experience()), 19.5, 10.125);
  Chrome::print(Strings::get("LEVEL UP"), 9.875, 11.75);
  // The difference is taken in 64 bits and held at 0, so that experience beyond the goal doesn't
  // show as a negative number.
  Chrome::printRight(
      std::to_string(std::max<int64_t>(0, int64_t{Mon::experienceForLevel(growth, next)} - shown.experience())), 19.5,
      12.875);
  Chrome::print(Strings::get("TO"), 13.5, 14.25);
  Marks::drawLevel(next, 16.5, 14.25);
  HpBar::drawExp(game().data().table("gen2Palettes"_n), HpBar::expFraction(shown, growth), 106, 130);
}

void SummaryMenu::drawMoves() const {
  const Monster shown = monster();
  Chrome::print(Strings::get("ITEM"), 0.5, 8.625);
  Chrome::printRight(shown.item() ? data().itemName(*shown.item()) : "---", 19.5, 8.625);
  Chrome::fill({4, 80, 152, 1}, colorsOf(sheet_), 2);
  Chrome::print(Strings::get("MOVES"), 0.5, 10.625);
  Chrome::printRight(Strings::get("PP"), 19.5, 10.625);
  // All slots get a line, the empty ones just a dash. The entry is fetched for those too, but its
  // PP are read only when the move is known.
  for (int slot = 1; slot <= MoveList::MAX; slot++) {
    const double ty = 10.625 + 1.5 * slot;
    const bool known = slot <= shown.moves().length();
    Chrome::print(known ? data().moveName(shown.moves().idAt(slot)) : "-", 1.5, ty);
    const MoveEntry move = shown.moves().at(slot);
    if (known) Chrome::printRight(formatText("%d/%d", move.pp(), move.maxPp()), 19.5, ty);
  }
}

void SummaryMenu::drawStats() const {
  const Monster shown = monster();
  Chrome::print(Strings::get("ID No."), 0.5, 9);
  Chrome::printRight(formatText("%05d", shown.otId().value_or(0)), 8.5, 10.125);
  Chrome::print(Strings::get("TRAINER/"), 0.5, 12.25);
  // `otName` comes first, then `ot`, then dashes. Eight columns are what fits left of the divider.
  Chrome::printRight(cutToColumns(shown.otName().value_or(shown.ot().value_or("---")), 8), 8.5, 13.375);

  // Without stats each label still stands, with dashes for its value. The five lines run from 9 to
  // 16 in steps of 1.75.
  const StatSet stats = shown.stats();
  double ty = 9;
  for (const auto& [label, value] : {std::pair{Strings::source("ATK"), stats.attack()},
                                     {Strings::source("DEF"), stats.defense()},
                                     {Strings::source("SP.ATK"), stats.specialAttack()},
                                     {Strings::source("SP.DEF"), stats.specialDefense()},
                                     {Strings::source("SPEED"), stats.speed()}}) {
    Chrome::print(Strings::get(label), 10, ty);
    Chrome::printRight(stats.absent() ? "---" : std::to_string(value), 19.625, ty);
    ty += 1.75;
  }
  // Set only after the text, because these colours hold until the end of the scope and are meant
  // for the divider alone.
  const Chrome::Colors colored(colorsOf(sheet_));
  tiles().fill(DIVIDER_TILE, {9, LOWER_HALF.ty, 1, LOWER_HALF.th});
}

void SummaryMenu::drawEgg() const {
  Chrome::print(Strings::get("EGG"), 8, 1);
  Chrome::print(Strings::get("ID No.") + "?????", 8, 3);
  Chrome::print(Strings::get("OT/") + "?????", 8, 5);
  Chrome::printWrapped(Strings::get(eggForecast(monster().eggSteps())), 1, 9, 18, 4, 2);
}

// The lower half is filled first, since everything on a sheet is printed over it.
void SummaryMenu::draw() {
  Chrome::clear();
  if (monster().absent()) return;
  Chrome::fill(LOWER_HALF.pixels(), colorsOf(sheet_));
  {
    // The block ends the rule's colours before the picture is drawn.
    ShadePalette colors = colorsOf(sheet_);
    colors[0] = Chrome::DEFAULT_BOX_PALETTE[0];
    const Chrome::Colors colored(colors);
    tiles().fill(RULE_TILE, {0, LOWER_HALF.ty - 1, LOWER_HALF.tw, 1});
  }
  picture_.draw(picture_.standingIn({2, 2}), monster().species() != roles::LETTER_SPECIES);
  if (monster().isEgg()) return drawEgg();
  drawHeading();
  if (sheet_ == MOVES) return drawMoves();
  if (sheet_ == STATS) return drawStats();
  drawCondition();
  drawExperience();
}

}  // namespace kirvane::gen2
